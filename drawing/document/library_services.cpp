// Services for hosts and plug-ins that don't need a document: creating and opening documents, and listening to
// notifications.
#include <memory>

#include "common/drawing/files.h"
#include "common/drawing/layers.h"
#include "common/drawing/library.h"
#include "common/drawing/views.h"
#include "drawing/document/document_data.h"
#include "drawing/document/document_filter.h"
#include "drawing/document/notifications.h"
#include "drawing/document/undo.h"
#include "drawing/plugins/plugin_files.h"
#include "drawing/services/class_table.h"
#include "drawing/services/format_registry.h"
#include "drawing/services/host.h"
#include "drawing/services/open_documents.h"
#include "platform/base/exported.h"
#include "platform/base/guarded_list.h"
#include "platform/objects/component.h"

namespace {
// Codes from 400 to 599 go to each listener of the thread; feedback goes only to those that asked
// for it.
constexpr uint32_t feedback = 12, firstNotification = 400, lastNotification = 599;

struct ListenerEntry {
    IVnxLibraryServices::Listener listener;
    void* context;
    uint32_t flags;
};
using Listeners = CFlagList<ListenerEntry>;

// Listeners receive only the notifications that are sent on their own thread.
struct ThreadRecord {
    // Number of ThreadAttach() calls not yet matched by ThreadDetach(); the list of listeners
    // lives until it returns to 0.
    int attached = 0;
    std::shared_ptr<Listeners> listeners; // shared with running notifications, as a listener may detach the thread
};
thread_local ThreadRecord thisThread;

enum Route { toNobody, toDocument, toViews, toDocumentThenViews, toViewsThenDocument };
// Decides which parts of a document hear a code, and in which order. Codes that aren't listed
// reach neither the document nor its views, but listeners may still receive them.
Route routeOf(uint32_t code) {
    using namespace CoreNotify;
    switch (code) {
    case layerChange: return toDocumentThenViews;
    case layerPreDelete:
    case pagePostAdd: return toViewsThenDocument;
    case layerPostDelete:
    case layerPostMove:
    case pagePostDelete: return toDocumentThenViews;
    case guidelinePostAdd:
    case guidelinePreDelete:
    case guidelinePreChange:
    case guidelinePostChange: return toViews;
    case settingsChange:
    case viewPageChange:
    case layerPostAdd:
    case objectsPostAdd:
    case objectsPreDelete:
    case objectsChange:
    case objectsPostMove:
    case pagePreDelete: return toDocument;
    default: return toNobody;
    }
}

void notifyParts(IUnknown* source, uint32_t code, const void* data) {
    const Route route = routeOf(code);
    if (route == toNobody || !source) return;
    // The source must offer both interfaces; otherwise neither part is notified, even if the route
    // needs only one of them.
    const auto document = Holder<IVnxDocument>::query(source);
    const auto views = Holder<IVnxDocumentViews>::query(source);
    if (!document || !views) return;
    // At most one of the two calls to the document runs, either before or after the views,
    // depending on the route.
    if (route == toDocument || route == toDocumentThenViews) document->OnCoreNotify(code, data);
    if (route != toDocument) views->BroadcastCoreNotify(code, data);
    if (route == toViewsThenDocument) document->OnCoreNotify(code, data);
}

// Fills a newly created document from a file. On failure the document may be partly filled, so the
// caller must drop it.
HRESULT readWhole(IVnxDocument& document, const char* path, const OpenOptions& options) {
    const auto file = Holder<IVnxDocumentFile>::query(&document);
    // Starts without pages, since the import adds them; CreateDocument() asks for one page
    // instead.
    HRESULT result = document.InitNew(0, false, false, nullptr, nullptr);
    if (!file || FAILED(result)) return file ? result : E_NOTIMPL;
    tagVNXOPENRECORD record;
    result = file->OpenFile(options.owner, path, options.progress, &record, IVnxDocumentFile::toOpen);
    // The caller tests only for failure, so a success code other than S_OK, such as S_FALSE, must
    // become an error here.
    if (result != S_OK) return FAILED(result) ? result : E_FAIL;
    if (record.flags & tagVNXOPENRECORD::noDocument) {
        // No import follows on this path, so the opened record is closed here.
        file->CloseRead(&record);
        return E_FAIL;
    }
    record.flags |= tagVNXOPENRECORD::wholeDocument;
    record.page = -1;
    record.wantedPage = 1;
    record.keepsLayers = record.allPages = true;
    result = file->ImportPages(&record, nullptr, options.filter);
    if (FAILED(result)) return result;
    if (document.GetPageCount() < 1) return E_FAIL; // there is no page to show
    Holder<IVnxVirtualLayers> layers;
    document.GetVirtualLayers(layers.out());
    layers->SetActiveLayer(0);
    // Defaults are set only after the import has succeeded, on the filled document.
    KmfGetKWDocFromIUnknownNR(&document)->InitDefaults();
    return S_OK;
}

class CLibraryServices final : public Component<IVnxLibraryServices> {
public:
    HRESULT ThreadAttach() override {
        return exported(
            [] {
                // The list is made before the count goes up, so a failed allocation leaves the
                // thread unattached. Further calls keep the list and its listeners.
                if (!thisThread.listeners) thisThread.listeners = std::make_shared<Listeners>();
                ++thisThread.attached;
                return S_OK;
            },
            E_OUTOFMEMORY);
    }
    HRESULT ThreadDetach() override {
        if (thisThread.attached == 0) return E_UNEXPECTED;
        // The last detachment drops the list with its listeners, and their handles become invalid.
        // A notification that is running keeps the list alive through its own reference.
        if (--thisThread.attached == 0) thisThread.listeners.reset();
        return S_OK;
    }

    HRESULT RegisterFormat(IVnxFormat* format, void** handle) override { return ieRegisterFormat(format, handle); }
    HRESULT GetExtensionList(int subIndex, uint32_t categories, uint32_t flags, char* text, uint32_t* size) override {
        return ieGetExtensionList(uint32_t(subIndex), categories, flags, text, size);
    }
    HRESULT GetFilterList(int subIndex, uint32_t categories, uint32_t flags, char* text, uint32_t* size) override {
        return ieGetFilterList(uint32_t(subIndex), categories, flags, text, size);
    }
    HRESULT GetNativeFormatClsid(CLSID* id) override { return ieGetNativeFormatClsid(id); }
    HRESULT EnumFormats(int type, const CSourceRef* source, IVnxEnumFilterClsid** ids,
                        IVnxEnumFormat** formats) override {
        return ieEnumFormats(type, source, ids, formats);
    }

    // The result is cleared first and set only at the end, so after a failure the caller finds
    // null. On success the caller owns the reference.
    HRESULT CreateDocument(IUnknown** out, const CLSID* unit, const SIZE* pageSize) override {
        if (!out) return E_INVALIDARG;
        *out = nullptr;
        return exported(
            [&] {
                auto document = createObject<IVnxDocument>(CLSID_VnxDocument);
                if (!document) return E_OUTOFMEMORY;
                const HRESULT result = document->InitNew(1, true, true, unit, pageSize);
                if (FAILED(result)) return result;
                KmfGetKWDocFromIUnknownNR(document.get())->InitDefaults();
                *out = document.release();
                return S_OK;
            },
            E_OUTOFMEMORY);
    }

    HRESULT OpenDocument(const char* path, IUnknown** out, const OpenOptions& options) override {
        if (!out) return E_INVALIDARG;
        *out = nullptr;
        // Checked after the result was cleared, so it is null for a missing path too.
        if (!path) return E_INVALIDARG;
        if (IsNativeDocumentFile(path)) return CreateDocument(out, options.unit, options.pageSize);
        return exported(
            [&] {
                auto document = createObject<IVnxDocument>(CLSID_VnxDocument);
                if (!document) return E_OUTOFMEMORY;
                // Recording of undo steps is paused during the whole import. Being declared after
                // the document, the pause ends before this function's own reference is given up.
                const UndoPause pause(document.get());
                const HRESULT result = readWhole(*document, path, options);
                if (FAILED(result)) return result;
                // Reading fills the document, but that isn't a change to be saved. The caller then
                // gets a reference of its own, besides the local one.
                document->SetModified(false);
                *out = Holder<IVnxDocument>(document).release();
                return S_OK;
            },
            E_OUTOFMEMORY);
    }

    // The document and its views are notified first, then the listeners of the calling thread.
    // S_FALSE means only that this thread isn't attached; the parts have been notified even then.
    HRESULT Notify(IUnknown* source, uint32_t code, void* data) override {
        notifyParts(source, code, data);
        // This copy keeps the list alive if a listener detaches the thread during the loop.
        const auto listeners = thisThread.listeners;
        if (!listeners) return S_FALSE;
        // For example, 450 reaches each listener and 12 only those with hearsFeedback, while 600
        // reaches none.
        const bool isNotification = code >= firstNotification && code <= lastNotification;
        listeners->forEach([&](const ListenerEntry& entry) {
            if (isNotification || (code == feedback && entry.flags & hearsFeedback))
                entry.listener(entry.context, source, code, data);
        });
        return S_OK;
    }

    HRESULT AddListener(Listener listener, void* context, ListenerHandle* handle) override {
        // Without flags the listener doesn't receive feedback.
        return AddListenerEx(listener, context, 0, handle);
    }
    HRESULT AddListenerEx(Listener listener, void* context, uint32_t flags, ListenerHandle* handle) override {
        if (!listener) return E_INVALIDARG;
        // The thread must have called ThreadAttach() before; otherwise it has no list.
        if (!thisThread.listeners) return E_UNEXPECTED;
        return exported(
            [&] {
                Listeners::Node* added = thisThread.listeners->append({listener, context, flags});
                // The handle is the address of the list's node, valid until the listener is
                // removed or the list is dropped.
                if (handle) *handle = reinterpret_cast<ListenerHandle>(added);
                return S_OK;
            },
            E_OUTOFMEMORY);
    }
    HRESULT RemoveListener(ListenerHandle handle) override {
        if (!handle) return E_INVALIDARG;
        if (!thisThread.listeners) return E_UNEXPECTED;
        // The handle is only compared with the nodes of this thread's list, never dereferenced, so
        // an outdated one or one from another thread usually ends in E_INVALIDARG. Listeners must
        // therefore be removed on the thread that added them.
        Listeners::Node* node = thisThread.listeners->GetFirst();
        while (node && node != reinterpret_cast<Listeners::Node*>(handle))
            node = thisThread.listeners->GetNext(node);
        // If nothing matched, the node is null here, so remove() is called with null too.
        thisThread.listeners->remove(node);
        return node ? S_OK : E_INVALIDARG;
    }

    HRESULT LoadPluginCategory(const char* name) override { return name ? loadPluginCategory(name) : E_INVALIDARG; }
    HRESULT ResolveSpecialName(const char* name, const char** text) override { return GetSpecialNameText(name, text); }
};

// A static object, so the class id is tied to its maker when the library's static objects are
// initialized, without a call from elsewhere.
const LibraryClasses classes{{CLSID_VnxLibraryServices, makeComponent<CLibraryServices>, LibraryClass::stock}};
} // namespace
