/*
 * Opens, saves and pastes on behalf of other programs, and passes their process-wide sinks on to
 * the engine. Opening ends either in start(), which makes a new document, or in load(); saving
 * always goes through save(). A file is written by write() and, if it becomes the document's own,
 * taken over by finishSaving(), while a caller's storage is exchanged through copies in memory.
 * The document's file name decides where saveOwn writes, so it is changed only after a step has
 * succeeded.
 */
#include "v3_engine/interfaces/application_interface.h"

#include "Ie5kmf3xRes_engine_ids.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "v3_engine/base/engine.h"
#include "v3_engine/editing/editor.h"
#include "v3_engine/interfaces/call_part.h"
#include "v3_engine/interfaces/document_storage.h"
#include "v3_engine/interfaces/paste.h"
#include "v3_engine/views/interfaces.h"

namespace {
constexpr uint32_t createMode = STGM_CREATE | STGM_READWRITE | STGM_SHARE_EXCLUSIVE;
constexpr uint32_t readMode = STGM_READ | STGM_SHARE_DENY_WRITE;

bool endsLike(std::string_view path, std::string_view end) {
    return path.size() >= end.size() && equalAsciiNoCase(path.substr(path.size() - end.size()), end);
}
// Only the last three characters count, in upper or lower case: "PLAN.KMF" is native.
bool isNative(std::string_view path) { return endsLike(path, "kmf") || endsLike(path, "kcl") || endsLike(path, "~km"); }

// Collects all names before the caller acts on them, so replaceContent() doesn't delete elements
// during an enumeration. If the enumeration can't start, the list is empty, as for an empty
// storage.
std::vector<std::string> elementsOf(IStorage& storage) {
    std::vector<std::string> names;
    Holder<IEnumSTATSTG> elements;
    if (FAILED(storage.EnumElements(elements.out()))) return names;
    for (STATSTG element; elements->Next(1, &element, nullptr) == S_OK;)
        names.push_back(element.name);
    return names;
}

// Stops at the first error, which can leave the storage partly emptied; SaveToStorage() therefore
// holds a copy of the old contents. The elements must go first, because CopyTo() merges and would
// keep old ones that the new contents lack.
HRESULT replaceContent(IStorage& storage, IStorage& with) {
    for (const std::string& name : elementsOf(storage))
        if (const HRESULT result = storage.DestroyElement(name); FAILED(result)) return result;
    const HRESULT result = with.CopyTo(&storage);
    return SUCCEEDED(result) ? storage.Commit(0) : result;
}

template <typename Interface>
HRESULT give(Interface** out, const Holder<Interface>& made) {
    if (!out) return E_INVALIDARG;
    *out = Holder<Interface>(made).release();
    return S_OK;
}

class Application final : public CallPart<IV3Application> {
public:
    using CallPart::CallPart;

    HRESULT SetNotifySink(IV3Notify* sink) override {
        setNotifySink(sink);
        return S_OK;
    }
    HRESULT ClearNotifySink() override { return SetNotifySink(nullptr); }
    HRESULT CreateNotifyForwarder(IV3Notify** out) override { return give(out, createNotifyForwarder()); }
    HRESULT AttachProgressSink(IV3Progress* sink) override {
        setProgressSink(sink);
        return S_OK;
    }
    // Ownership of the detached sink passes to the caller. Without `out` the holder releases it
    // here.
    HRESULT DetachProgressSink(IV3Progress** out) override {
        Holder<IV3Progress> sink = setProgressSink({});
        const HRESULT result = sink ? S_OK : E_FAIL;
        if (out) *out = sink.release();
        return result;
    }
    HRESULT CreateProgressRange(IV3ProgressRange** out) override { return give(out, createProgressRange()); }

    HRESULT OpenFile(const char* path, uint32_t flags, IStorage** outStorage, Event* cancel, void*) override {
        if (outStorage) *outStorage = nullptr;
        return exported(
            [&] {
                // The order of these tests ranks the flags: newFile wins over openFile, and
                // openFile over probeFile. Only newFile accepts a null path, which gives an empty
                // name.
                if (flags & newFile) return start(path ? path : "", outStorage);
                if (!(flags & (openFile | probeFile))) return E_NOTIMPL;
                if (!path) return E_INVALIDARG;
                if (flags & openFile) {
                    if (!isNative(path) || flags & onlyForeign) return E_FAIL;
                    const V3CancelScope scope(cancel);
                    return open(path, outStorage);
                }
                // A probe judges by the name alone and doesn't touch the file. For "a.kmf"
                // onlyForeign is tested, for "a.txt" onlyNative; if that flag is set, the answer
                // is S_FALSE.
                return flags & (isNative(path) ? onlyForeign : onlyNative) ? S_FALSE : S_OK;
            },
            E_OUTOFMEMORY);
    }
    HRESULT ImportForeignFile(const char*) override { return E_FAIL; }

    HRESULT SaveFile(const char* path, uint32_t flags, IStorage** outStorage) override {
        // `outStorage` must point to null or to a storage whose reference the caller gives up,
        // even if saving then fails. A storage still open on the target would keep the file from
        // being written, as readMode denies that.
        if (outStorage && *outStorage) std::exchange(*outStorage, nullptr)->Release();
        if (!document.GetData()) return E_UNEXPECTED;
        return with([&](CV3DocData& data) {
            std::string target = flags & saveOwn ? document.fileName : path ? path : "";
            if (target.empty()) return flags & saveOwn ? V3_E_NONAME : E_INVALIDARG;
            if (!(flags & (saveOwn | saveAs | saveBackup))) return E_NOTIMPL;
            // saveBackup combined with saveOwn or saveAs counts as a normal save, so the name
            // isn't changed.
            const bool isBackup = !(flags & (saveOwn | saveAs));
            constexpr std::string_view backupEnd = "~km";
            if (isBackup && target.size() < backupEnd.size()) return E_INVALIDARG;
            // "plan.kmf" becomes "plan.~km".
            if (isBackup) target.replace(target.size() - backupEnd.size(), backupEnd.size(), backupEnd);
            if (data.editor) data.editor->OnSaving();
            const HRESULT result = write(data, target, flags);
            if (FAILED(result)) return result;
            if (!isBackup && !(flags & saveSelection)) finishSaving(data, target);
            // After a backup or a saved selection this isn't the file just written, since
            // finishSaving() didn't run.
            if (outStorage) *outStorage = document.GetStorage().release();
            return S_OK;
        });
    }

    HRESULT Paste(IDataObject* from, uint32_t page, const char* layerName, const CV3Mapper* mapper,
                  const RulerRect* target, const RealPoint* drop, const FORMATETC* format) override {
        return PasteEx(from, page, layerName, mapper, target, drop, format, nullptr);
    }
    HRESULT PasteEx(IDataObject* from, uint32_t page, const char* layerName, const CV3Mapper* mapper,
                    const RulerRect* target, const RealPoint* drop, const FORMATETC* format, IV3View* view) override {
        if (!from) return E_INVALIDARG;
        // A mere query ends here, before with(), so it needs no loaded document.
        if (!mapper || !target) return exported([&] { return hasPasteFormat(*from, format) ? S_OK : S_FALSE; }, E_FAIL);
        return with([&](CV3DocData& data) {
            CV3PageNode* found = data.pages.GetAt(page);
            if (!found) return E_INVALIDARG;
            CV3LayerNode* layer = layerName ? (*found)->FindLayer(layerName) : nullptr;
            // A name that the page doesn't have falls back to the current layer too, rather than
            // failing.
            if (!layer) layer = (*found)->FindLayer(data.GetCurrentLayer());
            if (!layer) return E_FAIL;
            // The request only borrows this pointer, so the holder must live until paste() has
            // returned.
            const auto objects = Holder<IV3Objects>::query(this);
            V3PasteRequest request{.data = from,
                                   .layer = {found->shared_from_this(), layer->shared_from_this(), nullptr},
                                   .mapper = *mapper,
                                   .target = mapper->FromRulerRect(*target),
                                   .only = format,
                                   .view = view,
                                   .objects = objects.get()};
            if (drop) request.drop = POINT{mapper->FromRulerX(drop->x), mapper->FromRulerY(drop->y)};
            return paste(data, request);
        });
    }
    HRESULT NotifyViews(IV3View* sender, int kind) override {
        const auto views = Holder<IV3Views>::query(this);
        return views ? views->NotifyOthers(sender, kind) : E_NOINTERFACE;
    }

    HRESULT LoadFromStorage(IStorage* storage, Event* cancel, int32_t) override {
        return exported(
            [&] {
                constexpr size_t fewest = 2; // a storage with fewer elements is no drawing
                if (!storage || elementsOf(*storage).size() < fewest) return start("", nullptr);
                const V3CancelScope scope(cancel);
                // The document is read from a copy in memory, so that it doesn't depend on the
                // caller's storage afterwards.
                Holder<IStorage> copy;
                HRESULT result = makeMemoryStorage(copy);
                if (SUCCEEDED(result)) result = storage->CopyTo(copy.get());
                if (SUCCEEDED(result)) result = load(*copy);
                // Without this, saveOwn would overwrite the file of the drawing that was open
                // before.
                if (SUCCEEDED(result)) document.fileName.clear();
                return result;
            },
            E_OUTOFMEMORY);
    }
    // The new contents and a copy of the old ones are both complete in memory before the caller's
    // storage is touched, so an earlier failure leaves it as it was.
    HRESULT SaveToStorage(IStorage* storage) override {
        if (!storage) return E_INVALIDARG;
        return with([&](CV3DocData& data) {
            if (data.editor) data.editor->OnSaving();
            data.ClearUndo();
            Holder<IStorage> made, old;
            HRESULT result = makeMemoryStorage(made);
            if (SUCCEEDED(result)) result = save(*made, false);
            if (SUCCEEDED(result)) result = makeMemoryStorage(old);
            if (SUCCEEDED(result)) result = storage->CopyTo(old.get());
            if (FAILED(result)) return result;
            result = replaceContent(*storage, *made);
            // The caller gets the first error, whatever becomes of the restoring.
            if (FAILED(result)) replaceContent(*storage, *old);
            return result;
        });
    }

private:
    HRESULT start(const std::string& name, IStorage** outStorage) {
        Holder<IStorage> storage;
        HRESULT result = makeMemoryStorage(storage);
        if (SUCCEEDED(result)) result = document.InitNew(storage.get());
        if (FAILED(result)) return result;
        document.fileName = name;
        if (outStorage) *outStorage = storage.release();
        return S_OK;
    }

    HRESULT open(const std::string& path, IStorage** outStorage) {
        constexpr uint64_t largestEmpty = 2048;
        // The path stays the document's name, so saveOwn later writes the drawing there. A missing
        // file has no info and fails in StgOpenStorage() instead.
        if (const auto info = fileInfo(path); info && info->size <= largestEmpty) return start(path, outStorage);
        Holder<IStorage> file;
        HRESULT result = StgOpenStorage(path, readMode, file.out());
        if (SUCCEEDED(result)) result = load(*file);
        if (FAILED(result)) return result;
        document.fileName = path;
        if (outStorage) *outStorage = file.release();
        return S_OK;
    }

    HRESULT load(IStorage& from) {
        V3ProgressPass progress(engineText(Ie5kmf3xRes_ids::Opening), 100);
        document.context.progress = [&](double done) { return progress.SetDone(done); };
        const HRESULT result = document.Load(&from);
        // The callback refers to the local `progress`, so it must not outlast this method.
        document.context.progress = nullptr;
        return result;
    }
    HRESULT save(IStorage& to, uint32_t flags) {
        V3ProgressPass progress(engineText(Ie5kmf3xRes_ids::Saving), 100);
        // The whole context is put back after saving, so the flags and the callback apply to this
        // one save.
        const ArchiveContext usual = document.context;
        document.context.progress = [&](double done) { return progress.SetDone(done); };
        document.context.selectedOnly = flags & saveSelection;
        document.context.neutralNames = flags & neutralNames;
        document.context.keepsPreview = flags & saveBackup;
        const HRESULT result = document.Save(&to, false);
        document.context = usual;
        return result;
    }

    HRESULT write(CV3DocData& data, const std::string& target, uint32_t flags) {
        // Data of the old file that couldn't be read would be lost.
        if (data.file.isIncomplete && path::sameFile(target, document.fileName)) return STG_E_ACCESSDENIED;
        data.ClearUndo();
        Holder<IStorage> file;
        // Until Commit() an existing file keeps its contents. If save() fails, the holder drops
        // the uncommitted storage and the old file remains.
        HRESULT result = StgCreateDocfile(target, createMode | STGM_TRANSACTED, file.out());
        if (SUCCEEDED(result)) result = save(*file, flags);
        return SUCCEEDED(result) ? file->Commit(0) : result;
    }
    // From now on the document uses its new file. If that can't be opened again, nothing is lost, since all data are in
    // memory.
    void finishSaving(CV3DocData& data, const std::string& target) {
        document.fileName = target;
        Holder<IStorage> file;
        // This works only after write() has returned, as its storage is opened with
        // STGM_SHARE_EXCLUSIVE.
        if (SUCCEEDED(StgOpenStorage(target, readMode, file.out()))) document.SaveCompleted(file.get());
        data.SetModified(false);
    }
};
const CallPartClass<IV3Application, Application> applications;
} // namespace
