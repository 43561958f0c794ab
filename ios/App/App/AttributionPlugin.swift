import AdServices
import Capacitor
import Foundation

/// Tells `src/bridge/native/attribution.ts` which search ad in the App Store led to this installation.
@objc(AttributionPlugin)
class AttributionPlugin: CAPPlugin, CAPBridgedPlugin {
    let identifier = "AttributionPlugin"
    let jsName = "Attribution"
    let pluginMethods: [CAPPluginMethod] = [CAPPluginMethod(name: "read", returnType: CAPPluginReturnPromise)]

    /// Codes by which `CampaignTrackingService` decides whether to ask again.
    private enum Failure: String {
        case noConnection = "0"
        /// This device never tells.
        case notSupported = "1"
        /// Apple needs some time after the installation, or has trouble.
        case noAnswerYet = "2"
    }

    /// Resolves with an empty record when no ad led here.
    @objc func read(_ call: CAPPluginCall) {
        Task {
            do {
                var request = URLRequest(url: URL(string: "https://api-adservices.apple.com/api/v1/")!)
                request.httpMethod = "POST"
                request.setValue("text/plain", forHTTPHeaderField: "Content-Type")
                request.httpBody = Data(try AAAttribution.attributionToken().utf8)
                let (data, response) = try await URLSession.shared.data(for: request)
                guard (response as? HTTPURLResponse)?.statusCode == 200,
                      let answer = try JSONSerialization.jsonObject(with: data) as? [String: Any] else {
                    return call.reject("Apple has no answer yet.", Failure.noAnswerYet.rawValue)
                }
                call.resolve(answer["attribution"] as? Bool == true ? named(answer) : [:])
            } catch {
                call.reject(error.localizedDescription, failure(of: error as NSError).rawValue)
            }
        }
    }

    /// Apple's "campaignId" becomes "iad-campaign-id", the name that the game knows from Apple's former service.
    private func named(_ answer: [String: Any]) -> [String: Any] {
        var details: [String: Any] = [:]
        for (name, value) in answer {
            let words = name.replacingOccurrences(of: "adGroup", with: "adgroup")
                .replacingOccurrences(of: "([A-Z])", with: "-$1", options: .regularExpression)
            details["iad-" + words.lowercased()] = value
        }
        return details
    }

    private func failure(of error: NSError) -> Failure {
        // The numbers are those of AdServices: 1 for a network error, 3 for a platform without attribution.
        switch (error.domain, error.code) {
        case (NSURLErrorDomain, _), (_, 1): return .noConnection
        case (_, 3): return .notSupported
        default: return .noAnswerYet
        }
    }
}
