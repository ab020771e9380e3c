/*
 * Keeps the storages of embedded objects in one working storage, apart from the document's file.
 * Load() fills it from the file, or the first Create() makes it empty, and until then Open() and
 * Destroy() find nothing. Save() copies back just the storages in use, so those that no object
 * refers to any longer vanish from the file.
 */
#include "v3_engine/document/embedded_storages.h"

namespace {
constexpr uint32_t writeMode = STGM_READWRITE | STGM_SHARE_EXCLUSIVE;

HRESULT makeStorage(Holder<IStorage>& storage) {
    return StgCreateDocfile("", STGM_CREATE | STGM_DELETEONRELEASE | writeMode, storage.out());
}
} // namespace

HRESULT CV3EmbeddedStorages::Create(Holder<IStorage>& storage, std::string& name) {
    HRESULT result = all ? S_OK : makeStorage(all);
    if (FAILED(result)) return result;
    do { // the header of a damaged file may contain a number that is in use
        // The number goes up even if the name is taken: with nextNumber 3 and an existing OleObj3,
        // the new storage is OleObj4 and nextNumber ends as 5.
        name = "OleObj" + std::to_string(nextNumber++);
        result = all->CreateStorage(name, writeMode, storage.out());
    } while (result == STG_E_FILEALREADYEXISTS);
    return result;
}

HRESULT CV3EmbeddedStorages::Open(std::string_view name, Holder<IStorage>& storage) const {
    return all ? all->OpenStorage(name, writeMode, storage.out()) : STG_E_FILENOTFOUND;
}

HRESULT CV3EmbeddedStorages::Destroy(std::string_view name) {
    return all ? all->DestroyElement(name) : STG_E_FILENOTFOUND;
}

HRESULT CV3EmbeddedStorages::Load(IStorage& from, uint32_t next) {
    nextNumber = next;
    const HRESULT result = makeStorage(all);
    return SUCCEEDED(result) ? from.CopyTo(all.get()) : result;
}

HRESULT CV3EmbeddedStorages::Save(IStorage& to, std::string_view name, const std::set<std::string>& used) const {
    if (!all || used.empty()) {
        // The result is ignored, since the file may have no such element.
        to.DestroyElement(name);
        return S_OK;
    }
    Holder<IStorage> storage;
    // STGM_CREATE replaces the element that an earlier save left under this name.
    HRESULT result = to.CreateStorage(name, STGM_CREATE | writeMode, storage.out());
    Holder<IEnumSTATSTG> elements;
    if (SUCCEEDED(result)) result = all->EnumElements(elements.out());
    for (STATSTG element; SUCCEEDED(result) && elements->Next(1, &element, nullptr) == S_OK;) {
        // Damaged files may contain other elements.
        if (element.type != STGTY_STORAGE || !used.contains(element.name)) continue;
        Holder<IStorage> from, copy;
        result = all->OpenStorage(element.name, writeMode, from.out());
        if (SUCCEEDED(result)) result = storage->CreateStorage(element.name, writeMode, copy.out());
        if (SUCCEEDED(result)) result = from->CopyTo(copy.get());
    }
    // The first error ends the loop and skips the commit. The caller has to commit `to` itself.
    return SUCCEEDED(result) ? storage->Commit(0) : result;
}
