package com.qorvanta.golf.razevivez;

import com.android.billingclient.api.BillingClient;
import com.android.billingclient.api.BillingClient.BillingResponseCode;
import com.android.billingclient.api.BillingClient.ProductType;
import com.android.billingclient.api.BillingClientStateListener;
import com.android.billingclient.api.BillingFlowParams;
import com.android.billingclient.api.BillingFlowParams.ProductDetailsParams;
import com.android.billingclient.api.BillingResult;
import com.android.billingclient.api.ConsumeParams;
import com.android.billingclient.api.PendingPurchasesParams;
import com.android.billingclient.api.ProductDetails;
import com.android.billingclient.api.ProductDetails.OneTimePurchaseOfferDetails;
import com.android.billingclient.api.Purchase;
import com.android.billingclient.api.PurchasesUpdatedListener;
import com.android.billingclient.api.QueryProductDetailsParams;
import com.android.billingclient.api.QueryPurchasesParams;
import com.getcapacitor.JSArray;
import com.getcapacitor.JSObject;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;
import java.util.ArrayList;
import java.util.Collections;
import java.util.List;
import java.util.Map;
import java.util.concurrent.ConcurrentHashMap;
import java.util.concurrent.atomic.AtomicBoolean;
import java.util.concurrent.atomic.AtomicReference;
import org.json.JSONException;

/**
 * Google Play's billing for `src/bridge/native/phoneStore.ts`. A purchase stays in Google's list of purchases until the
 * page calls `finish`. Google refunds it if that takes longer than three days.
 */
@CapacitorPlugin(name = "Store")
public class StorePlugin extends Plugin implements PurchasesUpdatedListener {

    private volatile BillingClient client;
    /** By id. Google sells a product only by the record that the last query returned. */
    private final Map<String, ProductDetails> products = new ConcurrentHashMap<>();
    /** The call of `buy` that is waiting while Google's purchase window is open. */
    private final AtomicReference<PluginCall> buying = new AtomicReference<>();

    @Override
    protected void handleOnDestroy() {
        if (client != null) client.endConnection();
    }

    /** The store that this build sells through, and the store that has installed the app. */
    @PluginMethod
    @SuppressWarnings("deprecation") // Its successor needs Android 11.
    public void about(PluginCall call) {
        String installer = getContext().getPackageManager().getInstallerPackageName(getContext().getPackageName());
        call.resolve(new JSObject().put("store", "Google").put("installer", installer));
    }

    @PluginMethod
    public void products(PluginCall call) throws JSONException {
        List<QueryProductDetailsParams.Product> wanted = new ArrayList<>();
        for (String id : call.getArray("ids").<String>toList()) {
            wanted.add(
                QueryProductDetailsParams.Product.newBuilder().setProductId(id).setProductType(ProductType.INAPP).build()
            );
        }
        QueryProductDetailsParams query = QueryProductDetailsParams.newBuilder().setProductList(wanted).build();
        whenConnected(call, () ->
            client.queryProductDetailsAsync(query, (result, found) -> {
                if (rejectIfFailed(call, result)) return;
                JSArray answer = new JSArray();
                for (ProductDetails product : found.getProductDetailsList()) {
                    products.put(product.getProductId(), product);
                    OneTimePurchaseOfferDetails offer = offerOf(product);
                    answer.put(
                        new JSObject()
                            .put("id", product.getProductId())
                            .put("title", product.getTitle())
                            .put("price", offer.getPriceAmountMicros() / 1e6)
                            .put("currency", offer.getPriceCurrencyCode())
                            .put("priceText", offer.getFormattedPrice())
                    );
                }
                call.resolve(new JSObject().put("products", answer));
            })
        );
    }

    /** Sells a product that `products` has found before. */
    @PluginMethod
    public void buy(PluginCall call) {
        ProductDetails product = products.get(call.getString("id"));
        if (product == null) {
            call.resolve(new JSObject().put("outcome", "unavailable"));
            return;
        }
        ProductDetailsParams.Builder item = ProductDetailsParams.newBuilder().setProductDetails(product);
        String offer = offerOf(product).getOfferToken();
        if (offer != null && !offer.isEmpty()) item.setOfferToken(offer);
        BillingFlowParams.Builder order = BillingFlowParams.newBuilder()
            .setProductDetailsParamsList(Collections.singletonList(item.build()));
        String account = call.getString("account");
        if (account != null) order.setObfuscatedAccountId(account);
        getActivity().runOnUiThread(() -> {
            buying.set(call);
            BillingResult result = client.launchBillingFlow(getActivity(), order.build());
            if (!isOk(result)) endPurchase(result);
        });
    }

    /** Google reports here how a purchase ended, but also purchases that were approved later or made on another phone. */
    @Override
    public void onPurchasesUpdated(BillingResult result, List<Purchase> purchases) {
        if (!isOk(result) || purchases == null) {
            endPurchase(result);
            return;
        }
        for (Purchase purchase : purchases) {
            PluginCall call = buying.get();
            boolean isAnswer = call != null && purchase.getProducts().contains(call.getString("id"));
            if (isAnswer && buying.compareAndSet(call, null)) {
                call.resolve(
                    isPaid(purchase)
                        ? new JSObject().put("outcome", "bought").put("purchase", facts(purchase))
                        : new JSObject().put("outcome", "waiting")
                );
            } else if (isPaid(purchase)) {
                notifyListeners("purchase", facts(purchase), true);
            }
        }
    }

    /** Everything that is paid for and not finished. */
    @PluginMethod
    public void unfinished(PluginCall call) {
        QueryPurchasesParams query = QueryPurchasesParams.newBuilder().setProductType(ProductType.INAPP).build();
        whenConnected(call, () ->
            client.queryPurchasesAsync(query, (result, found) -> {
                if (rejectIfFailed(call, result)) return;
                JSArray purchases = new JSArray();
                for (Purchase purchase : found) if (isPaid(purchase)) purchases.put(facts(purchase));
                call.resolve(new JSObject().put("purchases", purchases));
            })
        );
    }

    /** The game has recorded the purchase: the same product can be bought again. */
    @PluginMethod
    public void finish(PluginCall call) {
        ConsumeParams purchase = ConsumeParams.newBuilder().setPurchaseToken(call.getString("receipt")).build();
        whenConnected(call, () ->
            client.consumeAsync(purchase, (result, token) -> {
                // An earlier call has finished it, but its answer was lost.
                boolean isDone = result.getResponseCode() == BillingResponseCode.ITEM_NOT_OWNED;
                if (isDone || !rejectIfFailed(call, result)) call.resolve();
            })
        );
    }

    /** Google ends the connection whenever Google Play is updated. A new client is safer than reconnecting the old one. */
    private void whenConnected(PluginCall call, Runnable task) {
        if (client != null && client.isReady()) {
            task.run();
            return;
        }
        if (client != null) client.endConnection();
        client = BillingClient.newBuilder(getContext())
            .setListener(this)
            .enablePendingPurchases(PendingPurchasesParams.newBuilder().enableOneTimeProducts().build())
            .build();
        // The library may call the listener again when a lost connection returns. The task must not run twice.
        AtomicBoolean isAnswered = new AtomicBoolean();
        client.startConnection(
            new BillingClientStateListener() {
                @Override
                public void onBillingSetupFinished(BillingResult result) {
                    if (!isAnswered.getAndSet(true) && !rejectIfFailed(call, result)) task.run();
                }

                @Override
                public void onBillingServiceDisconnected() {
                    if (!isAnswered.getAndSet(true)) call.reject("Google Play has ended the connection.");
                }
            }
        );
    }

    /** Where a product has several offers, such as a sale, the first one counts. */
    private static OneTimePurchaseOfferDetails offerOf(ProductDetails product) {
        List<OneTimePurchaseOfferDetails> offers = product.getOneTimePurchaseOfferDetailsList();
        return offers == null || offers.isEmpty() ? product.getOneTimePurchaseOfferDetails() : offers.get(0);
    }

    private static JSObject facts(Purchase purchase) {
        String order = purchase.getOrderId();
        String token = purchase.getPurchaseToken();
        JSObject facts = new JSObject()
            .put("product", purchase.getProducts().get(0))
            // Purchases with a promotion code have no order number.
            .put("charge", order == null || order.isEmpty() ? token : order)
            .put("receipt", token)
            .put("quantity", purchase.getQuantity())
            .put("canceled", false);
        if (purchase.getAccountIdentifiers() != null) {
            facts.put("account", purchase.getAccountIdentifiers().getObfuscatedAccountId());
        }
        return facts;
    }

    private static boolean isPaid(Purchase purchase) {
        return purchase.getPurchaseState() == Purchase.PurchaseState.PURCHASED;
    }

    private static boolean isOk(BillingResult result) {
        return result.getResponseCode() == BillingResponseCode.OK;
    }

    /** "Unavailable" tells the page that this phone has no billing at all; after other failures it asks again. */
    private static boolean rejectIfFailed(PluginCall call, BillingResult result) {
        int code = result.getResponseCode();
        String reason = code + " " + result.getDebugMessage();
        boolean hasNoBilling =
            code == BillingResponseCode.BILLING_UNAVAILABLE || code == BillingResponseCode.FEATURE_NOT_SUPPORTED;
        if (hasNoBilling) call.unavailable(reason);
        else if (!isOk(result)) call.reject(reason);
        return !isOk(result);
    }

    /** Nothing was sold. Google may report the same failure twice: as the result of the call and to the listener. */
    private void endPurchase(BillingResult result) {
        PluginCall call = buying.getAndSet(null);
        if (call == null) return;
        String outcome;
        switch (result.getResponseCode()) {
            case BillingResponseCode.USER_CANCELED:
                outcome = "canceled";
                break;
            case BillingResponseCode.ITEM_ALREADY_OWNED:
                outcome = "owned";
                break;
            case BillingResponseCode.ITEM_UNAVAILABLE:
                outcome = "unavailable";
                break;
            default:
                outcome = "failed";
        }
        call.resolve(
            new JSObject().put("outcome", outcome).put("reason", result.getResponseCode() + " " + result.getDebugMessage())
        );
    }
}
