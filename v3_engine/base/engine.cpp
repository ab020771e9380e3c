#include "v3_engine/base/engine.h"

#include <atomic>
#include <vector>

#include "common/language/language_files.h"
#include "platform/base/exported.h"
#include "platform/base/places.h"
#include "platform/objects/component.h"
#include "platform/windows/resources.h"

namespace {
struct Row {
    CLSID id;
    EngineClass::Make make;
};
std::vector<Row>& table() {
    static std::vector<Row> rows;
    return rows;
}

std::atomic<int> locks = 0;

class ClassFactory final : public Component<IClassFactory> {
public:
    explicit ClassFactory(const CLSID& id)
        : id(id) {}

    HRESULT CreateInstance(IUnknown* outer, const IID& interfaceId, void** out) override {
        if (!out) return E_INVALIDARG;
        *out = nullptr;
        if (outer) return interfaceId == IUnknown::iid ? E_FAIL : E_NOINTERFACE; // nothing here becomes part of others
        return exported(
            [&] {
                for (const Row& row : table())
                    if (row.id == id)
                        if (const auto made = Holder<IUnknown>::take(row.make()))
                            return made->QueryInterface(interfaceId, out);
                return E_FAIL;
            },
            E_OUTOFMEMORY);
    }
    HRESULT LockServer(bool lock) override {
        locks += lock ? 1 : -1;
        return S_OK;
    }

private:
    const CLSID id;
};
} // namespace

EngineClass::EngineClass(const CLSID& id, Make make) { table().push_back({id, make}); }

std::string engineText(uint32_t id) {
    static const HMODULE texts = [] {
        const auto file = LanguageFiles(programFolder()).find("Ie5kmf3xRes");
        return file ? LoadResourceLibrary(*file) : nullptr;
    }();
    return texts ? LoadString(texts, id) : std::string();
}

#pragma GCC visibility push(default)
extern "C" {
// Every identifier gets a factory; that of an unknown class makes nothing.
HRESULT DllGetClassObject(const CLSID* id, const IID* interfaceId, void** out) {
    if (!id || !interfaceId || !out) return E_INVALIDARG;
    *out = nullptr;
    if (*interfaceId != IClassFactory::iid) return E_FAIL;
    return exported(
        [&] {
            *out = static_cast<IClassFactory*>(new ClassFactory(*id));
            ++locks; // objects and callbacks may live anywhere from now on
            return S_OK;
        },
        E_OUTOFMEMORY);
}

HRESULT DllCanUnloadNow() { return locks == 0 ? S_OK : S_FALSE; }
}
#pragma GCC visibility pop
