/*
 * Creates component objects by asking the registered modules in turn until one of them can make
 * the object. addComponentModule() fills a list under a lock, and CoCreateInstance() works through
 * a copy of it.
 */
#include "platform/objects/classes.h"

#include <algorithm>
#include <mutex>
#include <vector>

#include "platform/base/module.h"
#include "platform/base/text.h"

namespace {
std::mutex lock;
// The list is never destroyed, so it can still be used while the program exits.
std::vector<std::string>& modules() {
    static auto* names = new std::vector<std::string>;
    return *names;
}

using GetClassObject = HRESULT(const CLSID*, const IID*, void**);
} // namespace

void addComponentModule(std::string_view module) {
    std::lock_guard guard(lock);
    auto& all = modules();
    if (std::none_of(all.begin(), all.end(), [&](const std::string& name) { return equalNoCase(name, module); }))
        all.emplace_back(module);
}

HRESULT CoCreateInstance(const CLSID& classId, IUnknown* outer, const IID& interfaceId, void** out) {
    if (!out) return E_POINTER;
    *out = nullptr;
    // The copy lets the lock go before modules are loaded: their code may call
    // addComponentModule(), which would deadlock on this mutex.
    std::vector<std::string> names;
    {
        std::lock_guard guard(lock);
        names = modules();
    }
    for (const std::string& name : names) {
        auto module = loadModule(name);
        auto* getClassObject = module ? procAddress<GetClassObject>(*module, "DllGetClassObject") : nullptr;
        Holder<IClassFactory> factory;
        if (!getClassObject || FAILED(getClassObject(&classId, &IClassFactory::iid, factory.outVoid())) || !factory)
            continue;
        // Modules return a factory for any identifier, so only creating the object tells whether they know the class.
        if (SUCCEEDED(factory->CreateInstance(outer, interfaceId, out)) && *out) return S_OK;
        *out = nullptr;
    }
    return CLASS_E_CLASSNOTAVAILABLE;
}
