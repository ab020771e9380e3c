/*
 * Runs the life of a document object and answers the calls that concern it as a whole. The
 * constructor creates the helpers such as undo, styles and selection, but the page data in kwdoc
 * exists only after InitNew(), and calls that need it return E_UNEXPECTED before. XVnxDocument is
 * a member of CDocUnknown and works directly on its fields. The last Release() takes the document
 * out of the list of open documents, then detaches its helpers in finish() and deletes it.
 */
#include "drawing/document/document.h"

#include "common/drawing/units.h"
#include "drawing/document/units.h"
#include "drawing/services/class_table.h"
#include "drawing/services/stock_objects.h"
#include "platform/base/exported.h"
#include "platform/base/thread.h"

namespace {
// Hands out a member with a reference of its own, which the caller must release. For a null member
// the caller gets null and E_FAIL.
template <typename Interface>
HRESULT handOut(Interface* member, Interface** out) {
    if (!out) return E_INVALIDARG;
    *out = member;
    if (!member) return E_FAIL; // null: its creation has failed
    member->AddRef();
    return S_OK;
}

const LibraryClasses classes{{CLSID_VnxDocument, makeComponent<CDocUnknown>}};
} // namespace

// The list and the predecessor are read before Detach(), because the node's links tell its place
// only while it is in the list. From A, B, C, taking B stores A as its predecessor.
RemovedNode RemovedNode::take(CStdNode* node, CStdNode* owner) {
    RemovedNode removed{node->server(), owner, {}, node->previous()};
    removed.node = Holder<CStdNode>::take(removed.list->Detach(node));
    return removed;
}
// If A has left the list since, B goes behind the last node. A null predecessor is returned as it
// is: the node was the first one.
CStdNode* RemovedNode::place() const { return before && before->server() != list ? list->GetLast() : before.get(); }

// ---- the component --------------------------------------------------------------------------------------------------

CDocUnknown::CDocUnknown()
    : ownerThread(GetCurrentThreadId()) {
    // A constructor can't return a failure, so a helper that couldn't be created stays null. Hence
    // the null checks before their use and the E_FAIL from handOut().
    undo = makeUndoManager(this);
    namedViews = makeNamedViews();
    styles = createObject<IVnxStyleList>(CLSID_VnxStyleTable);
    ui = createObject<IVnxUIManager>(CLSID_VnxUIManager);
    selection = createObject<IVnxSelection>(CLSID_VnxSelection);
    if (ui) ui->SetContext(0, nullptr, &tools);
    AdjustObjectCount(true);
    // Comes last, because from here on others can find the document and its helpers must be in
    // place.
    RegisterDocument(this);
}

CDocUnknown::~CDocUnknown() { AdjustObjectCount(false); }

HRESULT CDocUnknown::QueryInterface(const IID& id, void** out) {
    if (!out) return E_POINTER;
    *out = nullptr;
    // Compares the id with that of one interface and stores the pointer of exactly this type. The
    // casts below matter, since each interface has its own address within the document.
    auto offer = [&]<typename Interface>(Interface* part) {
        if (id == Interface::iid) *out = part;
    };
    offer(static_cast<IUnknown*>(this));
    offer(static_cast<IDocumentData*>(this));
    offer(static_cast<IVnxDocument*>(&part));
    offer(static_cast<IVnxDocumentViews*>(&allViews));
    offer(static_cast<IVnxToolHost*>(&tools));
    offer(&tools.asTool());
    // May be null if no file part was created. A match then leaves *out null, which ends in
    // E_NOINTERFACE like an unknown id.
    offer(file.get());
    if (!*out) return E_NOINTERFACE;
    AddRef();
    return S_OK;
}

uint32_t CDocUnknown::Release() {
    // The result of the decrement is kept, since other threads may change the count before it
    // could be read again.
    const uint32_t left = --references;
    if (left > 0) return left;
    UnregisterDocument(this); // afterwards the document can't be found any more
    references = 1;           // the destructor may call code that adds and releases references
    exported([&] { finish(); });
    delete this;
    return 0;
}

// Takes a reference only while the count isn't zero, for callers that hold no reference yet. A
// failed exchange reloads held: if it was 1 and another thread drops the count to 0, the loop ends
// and the result is false. Release() sets the count back to 1 while it cleans up, so it must
// unregister the document before that.
bool CDocUnknown::TryAddRef() {
    uint32_t held = references;
    while (held > 0 && !references.compare_exchange_weak(held, held + 1)) {
    }
    return held > 0;
}

void CDocUnknown::finish() {
    // The last reference may be released on another thread than the document's, and the cleanup
    // runs here.
    ownerThread = GetCurrentThreadId();
    tools.RemoveAllTools();
    if (undo) undo->Close();
    if (selection) {
        selection->DeselectAll();
        // Takes back the document pointer that InitNew() gave to the selection, which others may
        // still hold.
        selection->Init(nullptr);
    }
    // The tools are a member and die with the document, so the UI manager must drop its pointer to
    // them.
    if (ui) ui->SetContext(0, nullptr, nullptr);
}

CKWPalette* CDocUnknown::GetActivePalette() { return kwdoc ? kwdoc->GetPalette(kwdoc->GetActivePalette()) : nullptr; }
CPaintServer* CDocUnknown::views() const { return kwdoc ? kwdoc->views() : nullptr; }

void CDocUnknown::send(uint32_t code, void* record) { KmfToolSendEvent(&tools, nullptr, code, record); }

// Does nothing before there is data or during InitNew(), so a new document starts unmodified.
void CDocUnknown::markModified() {
    if (kwdoc && !isStarting) kwdoc->SetDirty(true);
}

// ---- XVnxDocument ---------------------------------------------------------------------------------------------------

XVnxDocument::XVnxDocument(CDocUnknown& document)
    : DocumentPart(document)
    , document(document) {}

HRESULT XVnxDocument::InitNew(int pages, bool baseLayer, bool marginGuidelines, const CLSID* unit,
                              const SIZE* pageSize) {
    // Works once per document: as soon as there is data, a further call is refused.
    if (document.data()) return E_UNEXPECTED;
    if (pages < 0) return E_INVALIDARG;
    // Covers the whole setup, so that the user can't undo the creation of the first pages and
    // layers.
    const UndoPause pause(&document);
    document.isStarting = true;
    const HRESULT result = exported(
        [&] {
            // CKWDoc adds its pages in its constructor, while document.kwdoc is still null. The
            // steps below need the data and must follow.
            document.kwdoc = Holder<CKWDoc>::take(new CKWDoc(&document, pages, marginGuidelines));
            if (document.selection) {
                document.selection->Init(this);
                document.selection->Control(IVnxSelection::ready);
            }
            // With 0 pages there is nothing to hold a layer.
            if (baseLayer && pages > 0) document.layers.AddBaseLayer();
            if (unit) document.settings.unit = *unit;
            return pageSize ? document.layers.special.setPageSize(*pageSize) : S_OK;
        },
        E_OUTOFMEMORY);
    // Stands outside the lambda, so that a failure in there, such as a refused page size, also
    // ends the starting state.
    document.isStarting = false;
    return result;
}

HRESULT XVnxDocument::Activate() { return SetActiveDocument(&document); }
HRESULT XVnxDocument::Deactivate() {
    DeactivateDocument(&document);
    return S_OK;
}

// The template argument is spelled out because the member has a derived type, from which Interface
// couldn't be deduced consistently.
HRESULT XVnxDocument::GetGuidelines(IVnxGuidelines** out) { return handOut<IVnxGuidelines>(&document.guidelines, out); }
HRESULT XVnxDocument::GetVirtualLayers(IVnxVirtualLayers** out) {
    return handOut<IVnxVirtualLayers>(&document.layers, out);
}
HRESULT XVnxDocument::GetPageActivation(IVnxPageActivation** out) {
    return handOut<IVnxPageActivation>(&document.pageActivation, out);
}
HRESULT XVnxDocument::GetStyleTable(IVnxStyleList** out) { return handOut(document.styles.get(), out); }
HRESULT XVnxDocument::GetUIManager(IVnxUIManager** out) { return handOut(document.ui.get(), out); }
HRESULT XVnxDocument::GetSelection(IVnxSelection** out) { return handOut(document.selection.get(), out); }
HRESULT XVnxDocument::GetNamedViews(IVnxNamedViews** out) { return handOut(document.namedViews.get(), out); }
HRESULT XVnxDocument::GetUndoManager(IVnxUndoManager** out) { return handOut(document.undo.get(), out); }

HRESULT XVnxDocument::GetOwnerThread(uint32_t* thread) {
    if (!thread) return E_INVALIDARG;
    *thread = document.ownerThread;
    return S_OK;
}
HRESULT XVnxDocument::SetOwnerThread() {
    document.ownerThread = GetCurrentThreadId();
    // From now on, its listeners are called on this thread.
    if (document.ui) document.ui->SetContext(0, nullptr, &document.tools);
    return S_OK;
}

HRESULT XVnxDocument::UpdateDocument(ModifiedCallback callback, intptr_t value) {
    if (!document.data()) return E_UNEXPECTED;
    // Replaces the previous callback; SetDirty() calls it with value.
    document.data()->SetUpdateCallback(callback, value);
    return S_OK;
}
HRESULT XVnxDocument::SetModified(bool modified) {
    if (!document.data()) return E_UNEXPECTED;
    // During InitNew() the request is dropped, yet still reported as a success.
    if (!document.isStarting) document.data()->SetDirty(modified);
    return S_OK;
}

HRESULT XVnxDocument::GetUnit(IVnxUnit** unit) {
    if (!document.data()) return E_UNEXPECTED;
    if (!unit) return E_INVALIDARG;
    const auto units = stockObject<IVnxUnitManager>(CLSID_VnxUnitManager);
    // The settings store only the id of the unit; the object comes from the shared unit manager,
    // without which the call fails.
    return units ? units->FindUnit(document.settings.unit, unit) : E_FAIL;
}
HRESULT XVnxDocument::GetPageRect(RECT* rect) {
    if (!document.data()) return E_UNEXPECTED;
    if (!rect) return E_INVALIDARG;
    *rect = *document.data()->GetPageRect();
    return S_OK;
}

HRESULT XVnxDocument::RefreshTools() {
    constexpr uint32_t refresh = 14;
    return KmfToolSendEventToDocument(&document, nullptr, refresh, nullptr);
}

HRESULT XVnxDocument::OnCoreNotify(uint32_t code, const void* record) {
    using namespace CoreNotify;
    switch (code) {
    case objectsPostAdd: {
        // The type of record depends on code alone, so the sender must pair them correctly.
        const auto& added = *static_cast<const Objects*>(record);
        for (uint32_t i = 0; i < added.count; ++i)
            pageOf(added.objects[i].page)->OfferActivation(added.objects[i].object);
        break;
    }
    case layerChange:
    case layerPreDelete:
    case objectsPreDelete:
    case objectsChange:
    case objectsPostMove:
    case settingsChange:
    case layerPostAdd:
    case layerPostDelete:
    case layerPostMove:
    case pagePostAdd:
    case pagePreDelete:
    case pagePostDelete:
        // These codes go on to the selection with their record unchanged. Added objects don't:
        // they are only offered to their page for activation above.
        if (document.selection) document.selection->OnDocumentEvent(code, record);
        break;
    default: break;
    }
    return S_OK;
}
