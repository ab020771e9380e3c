/*
 * Hands out class factories and creates objects from the registered rows. A factory remembers its
 * class identifier and asks the server for the object only when one is requested, so an unknown
 * class shows up at that point. Factories and their locks are counted in the server, which must
 * outlive them.
 */
#include "platform/objects/class_server.h"

#include "platform/base/exported.h"
#include "platform/objects/component.h"

namespace {
class ServedFactory final : public Component<IClassFactory> {
public:
    ServedFactory(ClassServer& server, const CLSID& id)
        : server(server)
        , id(id) {
        // Balanced by the destructor, so canUnload() refuses as long as a factory exists.
        server.count(true);
    }

    HRESULT CreateInstance(IUnknown* outer, const IID& interfaceId, void** out) override {
        if (!out) return E_INVALIDARG;
        *out = nullptr;
        if (outer) return interfaceId == IUnknown::iid ? E_FAIL : E_NOINTERFACE; // aggregation isn't supported
        return exported(
            [&] {
                // `made` holds the reference from creation and releases it on return. Only the
                // reference from QueryInterface() remains for the caller; if the interface isn't
                // supported, the object goes away again.
                const auto made = server.make(id);
                return made ? made->QueryInterface(interfaceId, out) : E_FAIL;
            },
            E_OUTOFMEMORY);
    }
    HRESULT LockServer(bool lock) override {
        server.count(lock);
        return S_OK;
    }

private:
    ~ServedFactory() override { server.count(false); }

    ClassServer& server;
    const CLSID id;
};
} // namespace

Holder<IUnknown> ClassServer::make(const CLSID& id) const {
    // If an identifier was added twice, the first row wins. take() adopts the reference that the
    // new object already has.
    for (const Row& row : rows)
        if (row.id == id) return Holder<IUnknown>::take(row.make());
    return {};
}

HRESULT ClassServer::getClassObject(const CLSID* id, const IID* interfaceId, void** out) {
    if (!id || !interfaceId || !out) return E_INVALIDARG;
    *out = nullptr;
    if (*interfaceId != IClassFactory::iid) return E_FAIL;
    return exported(
        [&] {
            *out = static_cast<IClassFactory*>(new ServedFactory(*this, *id));
            return S_OK;
        },
        E_OUTOFMEMORY);
}
