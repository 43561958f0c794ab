package com.qorvanta.golf.razevivez;

import com.amazon.device.drm.LicensingService;
import com.amazon.device.iap.PurchasingListener;
import com.amazon.device.iap.PurchasingService;
import com.amazon.device.iap.model.FulfillmentResult;
import com.amazon.device.iap.model.Product;
import com.amazon.device.iap.model.ProductDataResponse;
import com.amazon.device.iap.model.PurchaseResponse;
import com.amazon.device.iap.model.PurchaseUpdatesResponse;
import com.amazon.device.iap.model.Receipt;
import com.amazon.device.iap.model.RequestId;
import com.amazon.device.iap.model.UserData;
import com.amazon.device.iap.model.UserDataResponse;
import com.getcapacitor.JSArray;
import com.getcapacitor.JSObject;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;
import java.util.HashMap;
import java.util.HashSet;
import java.util.Map;
import java.util.function.Supplier;
import org.json.JSONException;

/**
 * Amazon's Appstore for `src/bridge/native/phoneStore.ts`. A purchase stays in Amazon's list of purchases until the page
 * calls `finish`.
 */
@CapacitorPlugin(name = "Store")
public class StorePlugin extends Plugin implements PurchasingListener {

    /** By the number of the request that Amazon has yet to answer. */
    private final Map<String, PluginCall> calls = new HashMap<>();

    @Override
    public void load() {
        // While the activity is created: registered later, Amazon's purchase window doesn't open.
        PurchasingService.registerListener(getActivity(), this);
        PurchasingService.enablePendingPurchases();
    }

    /** The store that this build sells through, and the store that has installed the app. */
    @PluginMethod
    @SuppressWarnings("deprecation") // Its successor needs Android 11.
    public void about(PluginCall call) {
        String installer = getContext().getPackageManager().getInstallerPackageName(getContext().getPackageName());
        call.resolve(new JSObject().put("store", "Amazon").put("installer", installer));
    }

    @PluginMethod
    public void products(PluginCall call) throws JSONException {
        HashSet<String> ids = new HashSet<>(call.getArray("ids").toList());
        request(call, () -> PurchasingService.getProductData(ids));
    }

    @Override
    public void onProductDataResponse(ProductDataResponse response) {
        PluginCall call = callFor(response.getRequestId());
        if (call == null) return;
        switch (response.getRequestStatus()) {
            case SUCCESSFUL:
                JSArray products = new JSArray();
                for (Product product : response.getProductData().values()) {
                    products.put(
                        new JSObject()
                            .put("id", product.getSku())
                            .put("title", product.getTitle())
                            .put("priceText", product.getPrice())
                    );
                }
                JSObject answer = new JSObject().put("products", products);
                String mode = LicensingService.getAppstoreSDKMode();
                if (!"UNKNOWN".equals(mode)) answer.put("sandbox", "SANDBOX".equals(mode));
                call.resolve(answer);
                break;
            case NOT_SUPPORTED:
                // Tells the page that this device has no billing at all; after other failures it asks again.
                call.unavailable("NOT_SUPPORTED");
                break;
            default:
                call.reject("Amazon's Appstore has no list of products.");
        }
    }

    @PluginMethod
    public void buy(PluginCall call) {
        request(call, () -> PurchasingService.purchase(call.getString("id")));
    }

    @Override
    public void onPurchaseResponse(PurchaseResponse response) {
        PluginCall call = callFor(response.getRequestId());
        if (call == null) return;
        JSObject answer = new JSObject().put("reason", response.getRequestStatus().toString());
        switch (response.getRequestStatus()) {
            case SUCCESSFUL:
                answer.put("outcome", "bought").put("purchase", facts(response.getReceipt(), response.getUserData()));
                break;
            case PENDING:
                answer.put("outcome", "waiting");
                break;
            case ALREADY_PURCHASED:
                answer.put("outcome", "owned");
                break;
            case INVALID_SKU:
                answer.put("outcome", "unavailable");
                break;
            default:
                // Amazon reports a closed window and a refused payment alike.
                answer.put("outcome", "canceled");
        }
        call.resolve(answer);
    }

    /** Everything that is paid for and not finished, one page a call; `next` asks for the page after the last one. */
    @PluginMethod
    public void unfinished(PluginCall call) {
        boolean isFirst = !call.getBoolean("next", false);
        request(call, () -> PurchasingService.getPurchaseUpdates(isFirst));
    }

    @Override
    public void onPurchaseUpdatesResponse(PurchaseUpdatesResponse response) {
        PluginCall call = callFor(response.getRequestId());
        if (call == null) return;
        if (response.getRequestStatus() != PurchaseUpdatesResponse.RequestStatus.SUCCESSFUL) {
            call.reject("Amazon's Appstore has no list of purchases.");
            return;
        }
        JSArray purchases = new JSArray();
        for (Receipt receipt : response.getReceipts()) purchases.put(facts(receipt, response.getUserData()));
        call.resolve(new JSObject().put("purchases", purchases).put("hasMore", response.hasMore()));
    }

    /** The game has recorded the purchase: the same product can be bought again. */
    @PluginMethod
    public void finish(PluginCall call) {
        String receipt = call.getString("receipt");
        String id = receipt.substring(receipt.indexOf('|') + 1);
        PurchasingService.notifyFulfillment(id, FulfillmentResult.FULFILLED);
        call.resolve();
    }

    @Override
    public void onUserDataResponse(UserDataResponse response) {}

    /** Locked, like `callFor`: Amazon may answer on another thread before the call is in the map. */
    private synchronized void request(PluginCall call, Supplier<RequestId> send) {
        calls.put(send.get().toString(), call);
    }

    private synchronized PluginCall callFor(RequestId request) {
        return calls.remove(request.toString());
    }

    /** The game's server checks a receipt with the number of the buyer's account. */
    private static JSObject facts(Receipt receipt, UserData user) {
        String id = receipt.getReceiptId();
        return new JSObject()
            .put("product", receipt.getSku())
            // The game keeps 39 characters of a charge. Longer ones may begin alike, so the date (ms) goes first.
            .put("charge", id.length() > 39 ? receipt.getPurchaseDate().getTime() + "-" + id : id)
            .put("receipt", user.getUserId() + "|" + id)
            .put("quantity", 1)
            .put("canceled", receipt.isCanceled());
    }
}
