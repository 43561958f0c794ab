import Capacitor

/// Shows the page and adds the app's own plug-ins. Capacitor finds those that come as packages by itself.
class PageViewController: CAPBridgeViewController {
    override func instanceDescriptor() -> InstanceDescriptor {
        let descriptor = super.instanceDescriptor()
        // For Android only. On iOS a page also counts as failed when the next one replaces it, as a live update does.
        descriptor.errorPath = nil
        return descriptor
    }

    override func capacitorDidLoad() {
        bridge?.registerPluginInstance(StorePlugin())
        bridge?.registerPluginInstance(AttributionPlugin())
    }
}
