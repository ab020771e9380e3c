#include "drawing/services/class_table.h"

#include <algorithm>
#include <vector>

#include "common/components/component_calls.h"
#include "drawing/services/stock_objects.h"

// Filled while the library is loaded, from tables in no particular order.
static std::vector<LibraryClass>& allClasses() {
    static auto* classes = new std::vector<LibraryClass>;
    return *classes;
}

LibraryClasses::LibraryClasses(std::initializer_list<LibraryClass> classes) {
    allClasses().insert(allClasses().end(), classes);
}

const LibraryClass* LibraryClasses::find(const CLSID& id) {
    const auto found = std::ranges::find(allClasses(), id, &LibraryClass::id);
    return found == allClasses().end() ? nullptr : &*found;
}

HRESULT createObject(const CLSID& id, const IID& interfaceId, void** out) {
    if (!out) return E_INVALIDARG;
    *out = nullptr;
    const LibraryClass* known = LibraryClasses::find(id);
    if (!known) return KceCreateInstance(id, nullptr, 1, interfaceId, out);
    if (known->kind == LibraryClass::stock && (*out = KmfGetStockClassObject(id, interfaceId, false))) return S_OK;
    const auto made = Holder<IUnknown>::take(known->make());
    return made ? made->QueryInterface(interfaceId, out) : E_FAIL;
}
