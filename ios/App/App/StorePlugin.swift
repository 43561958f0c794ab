import Capacitor
import Foundation
import StoreKit

/// Apple's App Store for `src/bridge/native/phoneStore.ts`. Nothing is finished here but at the page's word: until then
/// Apple keeps a purchase in its list, over restarts, too.
@objc(StorePlugin)
class StorePlugin: CAPPlugin, CAPBridgedPlugin {
    let identifier = "StorePlugin"
    let jsName = "Store"
    let pluginMethods: [CAPPluginMethod] = ["products", "buy", "unfinished", "finish"].map {
        CAPPluginMethod(name: $0, returnType: CAPPluginReturnPromise)
    }

    private var news: Task<Void, Never>?

    override func load() {
        // Approved later, left from an earlier start, or given back. It may be told before the page listens.
        news = Task { [weak self] in
            for await result in Transaction.updates {
                self?.notifyListeners("purchase", data: result.transaction.facts, retainUntilConsumed: true)
                await result.transaction.finishIfRefunded()
            }
        }
    }

    deinit {
        news?.cancel()
    }

    @objc func products(_ call: CAPPluginCall) {
        guard AppStore.canMakePayments else { return call.reject("This device may not buy in the App Store.") }
        let ids = call.getArray("ids", String.self) ?? []
        Task {
            do {
                let products = try await Product.products(for: ids).map { product -> [String: Any] in
                    [
                        "id": product.id,
                        "title": product.displayName,
                        // By way of the text: the direct one makes 24.990000000000002 of 24.99.
                        "price": Double("\(product.price)") ?? 0,
                        "currency": product.priceFormatStyle.currencyCode,
                        "priceText": product.displayPrice
                    ]
                }
                call.resolve(["products": products])
            } catch {
                call.reject(error.localizedDescription)
            }
        }
    }

    @objc func buy(_ call: CAPPluginCall) {
        var options: Set<Product.PurchaseOption> = [.quantity(call.getInt("quantity", 1))]
        if let account = UUID(uuidString: call.getString("account", "")) { options.insert(.appAccountToken(account)) }
        Task { @MainActor in
            do {
                guard let product = try await Product.products(for: [call.getString("id", "")]).first else {
                    return call.resolve(["outcome": "unavailable"])
                }
                switch try await product.purchase(options: options) {
                case .success(let result):
                    call.resolve(["outcome": "bought", "purchase": result.transaction.facts])
                case .pending:
                    call.resolve(["outcome": "waiting"])
                case .userCancelled:
                    call.resolve(["outcome": "canceled"])
                @unknown default:
                    call.resolve(["outcome": "failed"])
                }
            } catch {
                call.resolve(["outcome": "failed", "reason": error.localizedDescription])
            }
        }
    }

    @objc func unfinished(_ call: CAPPluginCall) {
        Task {
            var purchases: [[String: Any]] = []
            for await result in Transaction.unfinished {
                purchases.append(result.transaction.facts)
                await result.transaction.finishIfRefunded()
            }
            call.resolve(["purchases": purchases])
        }
    }

    /// Succeeds, too, when it was done before.
    @objc func finish(_ call: CAPPluginCall) {
        let charge = call.getString("charge")
        Task {
            for await result in Transaction.unfinished where String(result.transaction.id) == charge {
                await result.transaction.finish()
            }
            call.resolve()
        }
    }
}

private extension VerificationResult where SignedType == Transaction {
    /// Whether it is genuine is for the game's server to say.
    var transaction: Transaction {
        switch self {
        case .verified(let transaction), .unverified(let transaction, _): return transaction
        }
    }
}

private extension Transaction {
    var facts: [String: Any] {
        [
            "product": productID,
            "charge": String(id),
            "receipt": String(id),
            "quantity": purchasedQuantity,
            "canceled": revocationDate != nil,
            "account": appAccountToken?.uuidString ?? ""
        ]
    }

    /// Nothing is owed for it any more, and it would stand in the way of the next one.
    func finishIfRefunded() async {
        if revocationDate != nil { await finish() }
    }
}
