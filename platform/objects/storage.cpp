#include "platform/objects/storage.h"

#include "platform/base/file.h"
#include "platform/base/numbers.h"
#include "platform/objects/compound_reader.h"
#include "platform/objects/compound_storage.h"

namespace {

bool wantsToWrite(uint32_t mode) { return mode & (STGM_WRITE | STGM_READWRITE); }

std::shared_ptr<CompoundNode> emptyRoot() {
    auto root = std::make_shared<CompoundNode>();
    root->isStorage = true;
    return root;
}

IStorage* storageFor(std::shared_ptr<CompoundNode> root, std::unique_ptr<CompoundTarget> target, uint32_t mode,
                     bool changed) {
    auto layer = CompoundLayer::forFile(std::move(root), std::move(target), mode & STGM_TRANSACTED);
    if (changed) layer->setChanged();
    return newLayerStorage(std::move(layer), wantsToWrite(mode));
}

HRESULT readAll(ILockBytes* bytes, std::vector<uint8_t>& all) {
    STATSTG status;
    if (HRESULT result = bytes->Stat(&status, STATFLAG_NONAME); FAILED(result)) return result;
    if (status.cbSize > compoundFileLimit) return STG_E_DOCFILETOOLARGE;
    if (!tryResize(all, size_t(status.cbSize))) return STG_E_INSUFFICIENTMEMORY;
    uint32_t read = 0;
    const HRESULT result = bytes->ReadAt(0, all.data(), uint32_t(all.size()), &read);
    return SUCCEEDED(result) && read != all.size() ? STG_E_READFAULT : result;
}

} // namespace

HRESULT StgCreateDocfile(const std::string& path, uint32_t mode, IStorage** out) {
    if (!out) return STG_E_INVALIDPOINTER;
    *out = nullptr;
    const bool deleteAtEnd = mode & STGM_DELETEONRELEASE;
    mode |= STGM_READWRITE;
    if (path.empty() && deleteAtEnd) {
        *out = storageFor(emptyRoot(), nullptr, mode, false);
        return S_OK;
    }

    std::string file = path;
    if (path.empty()) {
        auto made = createTempFile(tempPath(), "doc");
        if (!made) return storageResult(made.error());
        file = *made;
    }
    const bool exists = !path.empty() && fileExists(file);
    if (exists && !(mode & STGM_CREATE)) return STG_E_FILEALREADYEXISTS;
    std::unique_ptr<CompoundTarget> target;
    if (HRESULT result = lockFileTarget(file, deleteAtEnd, target); FAILED(result)) return result;
    // A new file is created immediately, which also checks that it can be written. An existing one stays unchanged
    // until the first save.
    auto root = emptyRoot();
    if (!exists)
        if (HRESULT result = target->save(*root); FAILED(result)) return result;
    *out = storageFor(std::move(root), std::move(target), mode, exists);
    return S_OK;
}

HRESULT StgOpenStorage(const std::string& path, uint32_t mode, IStorage** out) {
    if (!out) return STG_E_INVALIDPOINTER;
    *out = nullptr;
    if (path.empty()) return STG_E_INVALIDNAME;
    std::unique_ptr<CompoundTarget> target;
    if (wantsToWrite(mode)) {
        if (auto writable = openFileStore(path, STGM_READWRITE); !writable) return storageResult(writable.error());
        if (HRESULT result = lockFileTarget(path, false, target); FAILED(result)) return result;
    }
    auto source = openFileStore(path, STGM_READ);
    if (!source) return storageResult(source.error());
    std::shared_ptr<CompoundNode> root;
    if (HRESULT result = readCompoundFile(*source, root); FAILED(result)) return result;
    *out = storageFor(std::move(root), std::move(target), mode, false);
    return S_OK;
}

HRESULT StgIsStorageFile(const std::string& path) {
    auto source = openFileStore(path, STGM_READ);
    if (!source) return storageResult(source.error());
    return isCompoundFile(**source) ? S_OK : S_FALSE;
}

HRESULT StgCreateDocfileOnILockBytes(ILockBytes* bytes, uint32_t mode, IStorage** out) {
    if (!out || !bytes) return STG_E_INVALIDPOINTER;
    *out = nullptr;
    auto target = lockBytesTarget(bytes);
    auto root = emptyRoot();
    if (HRESULT result = target->save(*root); FAILED(result)) return result;
    *out = storageFor(std::move(root), std::move(target), mode | STGM_READWRITE, false);
    return S_OK;
}

HRESULT StgOpenStorageOnILockBytes(ILockBytes* bytes, uint32_t mode, IStorage** out) {
    if (!out || !bytes) return STG_E_INVALIDPOINTER;
    *out = nullptr;
    // Written to a copy, since the tree still reads from the original bytes.
    std::vector<uint8_t> all;
    if (HRESULT result = readAll(bytes, all); FAILED(result)) return result;
    std::shared_ptr<CompoundNode> root;
    if (HRESULT result = readCompoundFile(memoryStore(std::move(all)), root); FAILED(result)) return result;
    *out = storageFor(std::move(root), wantsToWrite(mode) ? lockBytesTarget(bytes) : nullptr, mode, false);
    return S_OK;
}

HRESULT ReadClassStg(IStorage* storage, CLSID* classId) {
    if (!storage || !classId) return E_INVALIDARG;
    STATSTG status;
    const HRESULT result = storage->Stat(&status, STATFLAG_NONAME);
    *classId = status.clsid;
    return result;
}

HRESULT WriteClassStg(IStorage* storage, const CLSID& classId) {
    return storage ? storage->SetClass(classId) : E_INVALIDARG;
}
