import Capacitor
import Foundation
import StoreKit

/// Apple's App Store for `src/bridge/native/phoneStore.ts`. A purchase stays in Apple's list of unfinished ones, over
/// restarts, too, until the page calls `finish`.
@objc(StorePlugin)
class StorePlugin: CAPPlugin, CAPBridgedPlugin {
    let identifier = "StorePlugin"
    let jsName = "Store"
    let pluginMethods: [CAPPluginMethod] = ["about", "products", "buy", "unfinished", "finish"].map {
        CAPPluginMethod(name: $0, returnType: CAPPluginReturnPromise)
    }

    private var updates: Task<Void, Never>?
    /// By id, as the last query returned them.
    @MainActor private var knownProducts: [String: Product] = [:]

    /// Listens for purchases that no call of `buy` answers: approved later, left from an earlier start, or refunded. They
    /// may come before the page listens, so they are kept for it.
    override func load() {
        updates = Task { [weak self] in
            for await result in Transaction.updates {
                self?.notifyListeners("purchase", data: result.transaction.facts, retainUntilConsumed: true)
                await result.transaction.finishIfRefunded()
            }
        }
    }

    deinit {
        updates?.cancel()
    }

    @objc func about(_ call: CAPPluginCall) {
        call.resolve(["store": "iOS"])
    }

    @objc func products(_ call: CAPPluginCall) {
        guard AppStore.canMakePayments else {
            return call.unavailable("The settings of this device don't allow purchases.")
        }
        let ids = call.getArray("ids", String.self) ?? []
        Task { @MainActor in
            do {
                let found = try await Product.products(for: ids)
                for product in found { knownProducts[product.id] = product }
                call.resolve(["products": found.map(\.facts)])
            } catch {
                call.reject(error.localizedDescription)
            }
        }
    }

    /// Sells a product that `products` has found before.
    @objc func buy(_ call: CAPPluginCall) {
        var options: Set<Product.PurchaseOption> = [.quantity(call.getInt("quantity", 1))]
        if let account = UUID(uuidString: call.getString("account", "")) { options.insert(.appAccountToken(account)) }
        Task { @MainActor in
            guard let product = knownProducts[call.getString("id", "")] else {
                return call.resolve(["outcome": "unavailable"])
            }
            do {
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

    /// Everything that is paid for and not finished.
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

    /// The game has recorded the purchase. Succeeds also if an earlier call has finished it.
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

private extension Product {
    var facts: [String: Any] {
        [
            "id": id,
            "title": displayName,
            // Read from its text: converted directly, 24.99 becomes 24.990000000000002.
            "price": Double("\(price)") ?? 0,
            "currency": priceFormatStyle.currencyCode,
            "priceText": displayPrice
        ]
    }
}

private extension VerificationResult where SignedType == Transaction {
    /// The game's server checks whether the purchase is genuine, so an unverified one is passed on as well.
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

    /// The game owes nothing for a refunded purchase, so nobody else will finish it.
    func finishIfRefunded() async {
        if revocationDate != nil { await finish() }
    }
}
