// What hosts and plug-ins reach without a document: making and opening documents, hearing what happens in them.
#include <memory>

#include "drawing/document/document_data.h"
#include "drawing/document/notifications.h"
#include "drawing/services/class_table.h"
#include "drawing/services/host.h"
#include "drawing/services/open_documents.h"
#include "platform/base/exported.h"
#include "platform/base/guarded_list.h"
#include "platform/objects/component.h"

namespace {
constexpr uint32_t feedback = 12, firstNotification = 400, lastNotification = 599;

struct ListenerEntry {
    IVnxLibraryServices::Listener listener;
    void* context;
    uint32_t flags;
};
using Listeners = CFlagList<ListenerEntry>;

// Each thread hears only what is told on it.
struct ThreadRecord {
    int attached = 0;
    std::shared_ptr<Listeners> listeners; // held by those who walk them: a listener may detach its thread
};
thread_local ThreadRecord thisThread;

enum Route { toNobody, toDocument, toViews, toDocumentThenViews, toViewsThenDocument };
Route routeOf(uint32_t code) {
    using namespace CoreNotify;
    switch (code) {
    case layerChange: return toDocumentThenViews;
    case layerPreDelete:
    case pagePostAdd: return toViewsThenDocument;
    case layerPostDelete:
    case layerPostMove:
    case pagePostDelete:
    case guidelinePostAdd:
    case guidelinePreDelete:
    case guidelinePreChange:
    case guidelinePostChange: return toViews;
    case viewPageChange:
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
    const auto document = Holder<IVnxDocument>::query(source);
    const auto views = Holder<IVnxDocumentViews>::query(source);
    if (!document || !views) return;
    if (route == toDocument || route == toDocumentThenViews) document->OnCoreNotify(code, data);
    if (route != toDocument) views->BroadcastCoreNotify(code, data);
    if (route == toViewsThenDocument) document->OnCoreNotify(code, data);
}

class CLibraryServices final : public Component<IVnxLibraryServices> {
public:
    HRESULT ThreadAttach() override {
        return exported(
            [] {
                if (!thisThread.listeners) thisThread.listeners = std::make_shared<Listeners>();
                ++thisThread.attached;
                return S_OK;
            },
            E_OUTOFMEMORY);
    }
    HRESULT ThreadDetach() override {
        if (thisThread.attached == 0) return E_UNEXPECTED;
        if (--thisThread.attached == 0) thisThread.listeners.reset();
        return S_OK;
    }

    // No format is registered yet.
    HRESULT GetExtensionList(int, uint32_t, uint32_t, char* text, uint32_t* size) override {
        if (!text || !size || *size == 0) return E_INVALIDARG;
        *text = 0;
        *size = 1;
        return S_OK;
    }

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

    HRESULT OpenDocument(intptr_t, const char* path, IUnknown** out, intptr_t unit, intptr_t pageSize, intptr_t,
                         intptr_t, intptr_t) override {
        if (!out) return E_INVALIDARG;
        *out = nullptr;
        if (!path) return E_INVALIDARG;
        if (IsNativeDocumentFile(path))
            return CreateDocument(out, reinterpret_cast<const CLSID*>(unit), reinterpret_cast<const SIZE*>(pageSize));
        return E_NOTIMPL; // documents have no file part yet
    }

    HRESULT Notify(IUnknown* source, uint32_t code, void* data) override {
        notifyParts(source, code, data);
        const auto listeners = thisThread.listeners;
        if (!listeners) return S_FALSE;
        const bool isNotification = code >= firstNotification && code <= lastNotification;
        listeners->forEach([&](const ListenerEntry& entry) {
            if (isNotification || (code == feedback && entry.flags & hearsFeedback))
                entry.listener(entry.context, source, code, data);
        });
        return S_OK;
    }

    HRESULT AddListener(Listener listener, void* context, ListenerHandle* handle) override {
        return AddListenerEx(listener, context, 0, handle);
    }
    HRESULT AddListenerEx(Listener listener, void* context, uint32_t flags, ListenerHandle* handle) override {
        if (!listener) return E_INVALIDARG;
        if (!thisThread.listeners) return E_UNEXPECTED;
        return exported(
            [&] {
                Listeners::Node* added = thisThread.listeners->append({listener, context, flags});
                if (handle) *handle = reinterpret_cast<ListenerHandle>(added);
                return S_OK;
            },
            E_OUTOFMEMORY);
    }
    HRESULT RemoveListener(ListenerHandle handle) override {
        if (!handle) return E_INVALIDARG;
        if (!thisThread.listeners) return E_UNEXPECTED;
        Listeners::Node* node = thisThread.listeners->GetFirst();
        while (node && node != reinterpret_cast<Listeners::Node*>(handle))
            node = thisThread.listeners->GetNext(node);
        thisThread.listeners->remove(node);
        return node ? S_OK : E_INVALIDARG;
    }

    HRESULT ResolveSpecialName(const char* name, const char** text) override { return GetSpecialNameText(name, text); }
};

const LibraryClasses classes{{CLSID_VnxLibraryServices, makeComponent<CLibraryServices>, LibraryClass::stock}};
} // namespace
