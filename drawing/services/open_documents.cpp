/*
 * Tracks the open documents and which of them is active or used for transport. One lock guards
 * this state; it isn't held while events are sent or the input host is changed, so these may call
 * back into the functions here. Activating a document first deactivates the old one, then stores
 * the new one, sets its input host and sends the event.
 */
#include "drawing/services/open_documents.h"

#include <algorithm>
#include <mutex>

#include "drawing/plugins/tool_input.h"
#include "drawing/services/clipboard_watch.h"
#include "drawing/services/tool_events.h"
#include "platform/base/exported.h"

namespace {
// Locked, since threads for previews create and destroy documents at any time.
struct OpenDocuments {
    std::mutex lock;
    // The newest first; not owning: each document removes itself before it is destroyed.
    std::vector<IDocumentData*> all;
    Holder<IUnknown> active, transport;
};
OpenDocuments& documents() {
    // Never deleted, so documents destroyed while the process ends can still remove themselves.
    static auto* open = new OpenDocuments;
    return *open;
}

Holder<IUnknown> activeDocument() {
    std::lock_guard guard(documents().lock);
    return documents().active;
}

// `document` may be any interface of the document.
auto placeOf(IUnknown* document) {
    // The list holds IDocumentData pointers, so another interface must be converted before
    // addresses can be compared. The caller must hold the lock.
    const auto data = Holder<IDocumentData>::query(document);
    return std::ranges::find(documents().all, data.get());
}
} // namespace

HRESULT RegisterDocument(IDocumentData* document) {
    if (!document) return E_INVALIDARG;
    watchClipboard();
    std::lock_guard guard(documents().lock);
    documents().all.insert(documents().all.begin(), document);
    return S_OK;
}
HRESULT UnregisterDocument(IDocumentData* document) {
    if (!document) return E_INVALIDARG;
    std::lock_guard guard(documents().lock);
    return std::erase(documents().all, document) ? S_OK : E_FAIL;
}

std::vector<Holder<IUnknown>> openDocuments() {
    std::vector<Holder<IUnknown>> held;
    std::lock_guard guard(documents().lock);
    // A document whose last reference has gone stays in the list until its destructor removes it.
    // TryAddRef refuses it, and the references taken here keep the others alive after unlocking.
    for (IDocumentData* document : documents().all)
        if (document->TryAddRef()) held.push_back(Holder<IUnknown>::take(document));
    return held;
}

HRESULT SetActiveDocument(IUnknown* document) {
    if (const auto old = activeDocument()) DeactivateDocument(old.get());
    if (!document) return S_OK;
    watchClipboard(); // not done yet if the document was registered on a background thread, which can't create windows
    {
        std::lock_guard guard(documents().lock);
        documents().active = document;
    }
    setInputHost(Holder<IVnxToolHost>::query(document).get());
    KmfToolSendEventToDocument(document, nullptr, ToolEvent::activateDocument, nullptr);
    return S_OK;
}
HRESULT DeactivateDocument(IUnknown* document) {
    const auto active = activeDocument();
    if (!active || !KmfCompareCOMObject(active.get(), document)) return S_FALSE;
    dropInputHost(Holder<IVnxToolHost>::query(active.get()).get());
    KmfToolSendEventToDocument(active.get(), nullptr, ToolEvent::deactivateDocument, nullptr);
    // Compared again below, since another document may have become active during the event.
    // `active` still holds a reference, so the reset can't destroy the document under the lock,
    // which its destructor needs too.
    std::lock_guard guard(documents().lock);
    if (documents().active.get() == active.get()) documents().active.reset();
    return S_OK;
}
void SetTransportDocument(Holder<IUnknown> document) {
    std::unique_lock guard(documents().lock);
    std::swap(documents().transport, document);
    guard.unlock(); // unlocked before the old document is destroyed, as it removes itself from the list
}

IUnknown* KmfDocGetFirst() {
    std::lock_guard guard(documents().lock);
    return documents().all.empty() ? nullptr : documents().all.front();
}
IUnknown* KmfDocGetNext(IUnknown* document) {
    std::lock_guard guard(documents().lock);
    const auto place = placeOf(document), end = documents().all.end();
    // The next document is the one registered before this one; the oldest and unregistered ones
    // give null.
    return place == end || place + 1 == end ? nullptr : place[1];
}
int KmfOpenDocumentCount() {
    std::lock_guard guard(documents().lock);
    // The transport document is in the list like the others: three entries, one of them for
    // transport, count as 2.
    return int(documents().all.size()) - (documents().transport ? 1 : 0);
}
IUnknown* KmfGetTransportDocumentNR() {
    std::lock_guard guard(documents().lock);
    return documents().transport.get();
}

HRESULT KmfGetHostObject(IUnknown** document) {
    if (!document) return E_INVALIDARG;
    *document = activeDocument().release();
    return *document ? S_OK : S_FALSE;
}
HRESULT KmfGetActiveDocument2(void** out, const IID& interfaceId) {
    if (!out) return E_INVALIDARG;
    *out = nullptr;
    const auto active = activeDocument();
    return active ? active->QueryInterface(interfaceId, out) : S_FALSE;
}

CKWDoc* KmfGetKWDocFromIUnknownNR(IUnknown* document) {
    const auto data = Holder<IDocumentData>::query(document);
    return data ? data->GetData() : nullptr;
}
int KmfCompareCOMObject(IUnknown* a, IUnknown* b) {
    if (!a || !b) return a == b;
    // COM requires an object to return the same IUnknown pointer at each query, while its other
    // interfaces may have different addresses.
    const auto one = Holder<IUnknown>::query(a), other = Holder<IUnknown>::query(b);
    return one && one.get() == other.get();
}
