/*
 * Maps class ids to factory functions for the whole process and creates objects through that map.
 * Tables add their rows from their constructors; createObject later looks an id up and passes it
 * to the suite, returns a shared stock object or calls the factory.
 */
#include "drawing/services/class_table.h"

#include <unordered_map>

#include "common/components/component_calls.h"
#include "drawing/services/stock_objects.h"

struct ClassIdHash {
    size_t operator()(const CLSID& id) const { return id.Data1; }
};

// Filled by static objects while the library is loaded, in any order.
static std::unordered_map<CLSID, LibraryClass, ClassIdHash>& allClasses() {
    // Never deleted, so lookups still work while static objects are destroyed at exit.
    static auto* classes = new std::unordered_map<CLSID, LibraryClass, ClassIdHash>;
    return *classes;
}

LibraryClasses::LibraryClasses(std::initializer_list<LibraryClass> classes) {
    // A second row with the same id is ignored; the first one stays.
    for (const LibraryClass& each : classes)
        allClasses().emplace(each.id, each);
}

const LibraryClass* LibraryClasses::find(const CLSID& id) {
    const auto found = allClasses().find(id);
    return found == allClasses().end() ? nullptr : &found->second;
}

HRESULT createObject(const CLSID& id, const IID& interfaceId, void** out) {
    if (!out) return E_INVALIDARG;
    *out = nullptr;
    const LibraryClass* known = LibraryClasses::find(id);
    if (!known) return KceCreateInstance(id, nullptr, 1, interfaceId, out);
    // If no stock object comes back, the factory below is used instead.
    if (known->kind == LibraryClass::stock && (*out = KmfGetStockClassObject(id, interfaceId, false))) return S_OK;
    const auto made = Holder<IUnknown>::take(known->make());
    return made ? made->QueryInterface(interfaceId, out) : E_FAIL;
}
