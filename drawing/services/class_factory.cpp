// Serves the library's classes to the suite's component host.
#include <atomic>

#include "drawing/services/class_table.h"
#include "platform/base/exported.h"
#include "platform/objects/component.h"

namespace {
std::atomic<int> objectCount = 0;

class CLibraryClassFactory final : public Component<IClassFactory> {
public:
    explicit CLibraryClassFactory(const CLSID& id)
        : id(id) {
        AdjustObjectCount(true);
    }

    HRESULT CreateInstance(IUnknown* outer, const IID& interfaceId, void** out) override {
        if (!out) return E_INVALIDARG;
        *out = nullptr;
        if (outer) return interfaceId == IUnknown::iid ? E_FAIL : E_NOINTERFACE; // nothing here becomes part of others
        if (!LibraryClasses::find(id)) return E_FAIL;
        return exported([&] { return createObject(id, interfaceId, out); }, E_OUTOFMEMORY);
    }
    HRESULT LockServer(bool lock) override {
        AdjustObjectCount(lock);
        return S_OK;
    }

private:
    ~CLibraryClassFactory() override { AdjustObjectCount(false); }
    const CLSID id;
};
} // namespace

void AdjustObjectCount(bool up) { objectCount += up ? 1 : -1; }

#pragma GCC visibility push(default)
extern "C" {
HRESULT DllGetClassObject(const CLSID* id, const IID* interfaceId, void** out) {
    if (!id || !interfaceId || !out) return E_INVALIDARG;
    *out = nullptr;
    if (*interfaceId != IClassFactory::iid) return E_FAIL;
    return exported(
        [&] {
            *out = static_cast<IClassFactory*>(new CLibraryClassFactory(*id));
            return S_OK;
        },
        E_OUTOFMEMORY);
}

HRESULT DllCanUnloadNow() { return objectCount == 0 ? S_OK : S_FALSE; }
}
#pragma GCC visibility pop
