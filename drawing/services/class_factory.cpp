// Provides the library's classes to the suite's component host.
#include "drawing/services/class_table.h"
#include "platform/objects/class_server.h"

namespace {
class LibraryServer final : public ClassServer {
    Holder<IUnknown> make(const CLSID& id) const override {
        return LibraryClasses::find(id) ? createObject<IUnknown>(id) : Holder<IUnknown>();
    }
};

LibraryServer& server() {
    static auto* classes = new LibraryServer; // never freed, as documents may be destroyed after static objects
    return *classes;
}
} // namespace

void AdjustObjectCount(bool up) { server().count(up); }

#pragma GCC visibility push(default)
extern "C" {
HRESULT DllGetClassObject(const CLSID* id, const IID* interfaceId, void** out) {
    return server().getClassObject(id, interfaceId, out);
}
HRESULT DllCanUnloadNow() { return server().canUnload(); }
}
#pragma GCC visibility pop
