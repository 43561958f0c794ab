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
import java.util.concurrent.atomic.AtomicBoolean;
import java.util.concurrent.atomic.AtomicReference;
import org.json.JSONException;

/**
 * Google Play for `src/bridge/native/phoneStore.ts`. Nothing is finished here but at the page's word: until then a
 * purchase is in the list, and after three days Google gives the money back.
 */
@CapacitorPlugin(name = "Store")
public class StorePlugin extends Plugin implements PurchasesUpdatedListener {

    private interface ProductsFound {
        void run(List<ProductDetails> products);
    }

    private BillingClient store;
    /** The call that waits while the member answers Google's questions. */
    private final AtomicReference<PluginCall> buying = new AtomicReference<>();

    @Override
    protected void handleOnDestroy() {
        if (store != null) store.endConnection();
    }

    @PluginMethod
    public void products(PluginCall call) throws JSONException {
        find(call, call.getArray("ids").toList(), (found) -> {
            JSArray products = new JSArray();
            for (ProductDetails product : found) {
                OneTimePurchaseOfferDetails offer = offerOf(product);
                products.put(
                    new JSObject()
                        .put("id", product.getProductId())
                        .put("title", product.getTitle())
                        .put("price", offer.getPriceAmountMicros() / 1e6)
                        .put("currency", offer.getPriceCurrencyCode())
                        .put("priceText", offer.getFormattedPrice())
                );
            }
            call.resolve(new JSObject().put("products", products));
        });
    }

    @PluginMethod
    public void buy(PluginCall call) {
        find(call, Collections.singletonList(call.getString("id")), (found) -> {
            if (found.isEmpty()) {
                call.resolve(new JSObject().put("outcome", "unavailable"));
                return;
            }
            ProductDetails product = found.get(0);
            ProductDetailsParams.Builder item = ProductDetailsParams.newBuilder().setProductDetails(product);
            String offer = offerOf(product).getOfferToken();
            if (offer != null && !offer.isEmpty()) item.setOfferToken(offer);
            BillingFlowParams.Builder order = BillingFlowParams.newBuilder()
                .setProductDetailsParamsList(Collections.singletonList(item.build()));
            String account = call.getString("account");
            if (account != null) order.setObfuscatedAccountId(account);
            getActivity().runOnUiThread(() -> {
                buying.set(call);
                BillingResult result = store.launchBillingFlow(getActivity(), order.build());
                if (!isFine(result)) endWith(result);
            });
        });
    }

    /** Also what was approved later, or paid for on another phone. */
    @Override
    public void onPurchasesUpdated(BillingResult result, List<Purchase> purchases) {
        if (!isFine(result) || purchases == null) {
            endWith(result);
            return;
        }
        for (Purchase purchase : purchases) {
            PluginCall call = buying.get();
            if (call != null && purchase.getProducts().contains(call.getString("id")) && buying.compareAndSet(call, null)) {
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

    @PluginMethod
    public void unfinished(PluginCall call) {
        QueryPurchasesParams all = QueryPurchasesParams.newBuilder().setProductType(ProductType.INAPP).build();
        connected(call, () ->
            store.queryPurchasesAsync(all, (result, found) -> {
                if (isRefused(call, result)) return;
                JSArray purchases = new JSArray();
                for (Purchase purchase : found) if (isPaid(purchase)) purchases.put(facts(purchase));
                call.resolve(new JSObject().put("purchases", purchases));
            })
        );
    }

    @PluginMethod
    public void finish(PluginCall call) {
        ConsumeParams purchase = ConsumeParams.newBuilder().setPurchaseToken(call.getString("receipt")).build();
        connected(call, () ->
            store.consumeAsync(purchase, (result, token) -> {
                // Done before, when the answer to an earlier try was lost.
                boolean isGone = result.getResponseCode() == BillingResponseCode.ITEM_NOT_OWNED;
                if (isGone || !isRefused(call, result)) call.resolve();
            })
        );
    }

    /** Google ends the connection whenever it updates its store. A client that has lost it doesn't recover reliably. */
    private void connected(PluginCall call, Runnable task) {
        if (store != null && store.isReady()) {
            task.run();
            return;
        }
        if (store != null) store.endConnection();
        store = BillingClient.newBuilder(getContext())
            .setListener(this)
            .enablePendingPurchases(PendingPurchasesParams.newBuilder().enableOneTimeProducts().build())
            .build();
        // Called again whenever the connection comes back, but nobody wants to buy twice.
        AtomicBoolean isOver = new AtomicBoolean();
        store.startConnection(
            new BillingClientStateListener() {
                @Override
                public void onBillingSetupFinished(BillingResult result) {
                    if (!isOver.getAndSet(true) && !isRefused(call, result)) task.run();
                }

                @Override
                public void onBillingServiceDisconnected() {
                    if (!isOver.getAndSet(true)) call.reject("Google Play is gone.");
                }
            }
        );
    }

    private void find(PluginCall call, List<String> ids, ProductsFound then) {
        List<QueryProductDetailsParams.Product> wanted = new ArrayList<>();
        for (String id : ids) {
            wanted.add(
                QueryProductDetailsParams.Product.newBuilder().setProductId(id).setProductType(ProductType.INAPP).build()
            );
        }
        QueryProductDetailsParams query = QueryProductDetailsParams.newBuilder().setProductList(wanted).build();
        connected(call, () ->
            store.queryProductDetailsAsync(query, (result, found) -> {
                if (!isRefused(call, result)) then.run(found.getProductDetailsList());
            })
        );
    }

    /** With several prices on offer, such as a sale, the first holds. */
    private static OneTimePurchaseOfferDetails offerOf(ProductDetails product) {
        List<OneTimePurchaseOfferDetails> offers = product.getOneTimePurchaseOfferDetailsList();
        return offers == null || offers.isEmpty() ? product.getOneTimePurchaseOfferDetails() : offers.get(0);
    }

    private static JSObject facts(Purchase purchase) {
        String order = purchase.getOrderId();
        String token = purchase.getPurchaseToken();
        JSObject facts = new JSObject()
            .put("product", purchase.getProducts().get(0))
            // What a promotion gave away has no order.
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

    private static boolean isFine(BillingResult result) {
        return result.getResponseCode() == BillingResponseCode.OK;
    }

    private static boolean isRefused(PluginCall call, BillingResult result) {
        if (isFine(result)) return false;
        call.reject(result.getDebugMessage(), String.valueOf(result.getResponseCode()));
        return true;
    }

    /** Google tells of some refusals twice. */
    private void endWith(BillingResult result) {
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
