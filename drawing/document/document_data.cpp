/*
 * Holds the pages of a document and gives access to its settings. The page list starts with the
 * master page, whose layers serve as the model for each page added later. Edits of the page and
 * object lists happen under a DatabaseLock on the view list, and AddPage() then records an undo
 * step and notifies the owner. Most settings live in the owner and are reached through its virtual
 * layers, so without an owner the getters return defaults and the setters do nothing.
 */
#include "drawing/document/document_data.h"

#include <fmt/format.h>

#include "KVect5Res_documents_ids.h"
#include "drawing/document/document.h"
#include "drawing/document/document_mapper.h"
#include "drawing/document/guideline.h"
#include "drawing/document/notifications.h"
#include "drawing/services/node_calls.h"

using Layers = IVnxVirtualLayers;

CKWDoc::CKWDoc(CDocUnknown* owner, int pageCount, bool marginGuidelines)
    : mapper(std::make_unique<CMapper>())
    , viewList(Holder<CPaintServer>::take(new CPaintServer(this))) {
    // The member owner is still null here, so these are the default settings.
    const tagVNXDOCSETTINGS settings = GetSettings();
    sheet.desktop = {settings.desktop.width(), settings.desktop.height()};
    sheet.page = settings.pageRect;
    // Runs once more than pageCount, for the master page: 3 pages make 4 nodes. With 0 there is no
    // master page either, which the check for the margin guidelines below allows for.
    for (int i = 0; pageCount > 0 && i <= pageCount; ++i)
        AddPage(nullptr, false);
    mapper->OInit(sheet, unit, {});
    if (marginGuidelines && GetMasterPage())
        for (const tagVNXGUIDELINE& line : guidelinesAround(settings.innerPage()))
            guidelineOf(pageOf(GetMasterPage())->AddGuideline(0, false))->SetData(line);
    // Set last, so that AddPage() neither records undo steps nor sends notifications for the
    // initial pages.
    this->owner = owner;
}

CKWDoc::~CKWDoc() = default;

// ---- pages ----------------------------------------------------------------------------------------------------------

CStdNode* CKWDoc::AddPage(CStdNode* where, bool after) {
    const auto page = Holder<CPageData>::take(new CPageData);
    page->SetParent(this);
    // Gives the new page the layers of the master page before anyone can see it in the list. The
    // first page of all has no model yet.
    if (CStdNode* master = GetMasterPage()) MatchLayers(*page, *pageOf(master));
    // The node takes over a reference. The temporary holder supplies one, while page keeps its
    // own.
    auto* node = new CStdNode(Holder<CPageData>(page).release());
    {
        // Held for the insertion only, so that undo recording and listeners run without the lock.
        const DatabaseLock lock(*viewList);
        (after ? KDBEAddAfter : KDBEAddBefore)(pages.get(), where, node);
    }
    if (!owner) return node;
    // Asked for after the insertion, since the number depends on the place in the list.
    const uint32_t number = GetPageNum(node);
    {
        // The inner block ends the step before listeners hear of the page.
        const UndoStep step(owner, KVect5Res_ids::AddPageStep);
        KmfUndoRecord_AddDelPage(owner, number, true);
    }
    owner->notify(CoreNotify::pagePostAdd, CoreNotify::Page(int(number)));
    return node;
}

// Makes the layers of page agree with those of model in number, order and properties, and keeps
// existing layers where it can. Up to last, the list already matches. For layers 3, 1, 5 and the
// model 1, 2, 3: layer 1 moves to the front, a new layer is put behind it, layer 3 then stands
// right and stays, and 5 is deleted as surplus.
void CKWDoc::MatchLayers(CPageData& page, const CPageData& model) {
    CStdServer& layers = *page.layers();
    CStdNode* last = nullptr;
    for (const CStdNode* other = model.layers()->GetFirst(); other; other = other->next()) {
        CStdNode* same = layers.GetFirst();
        while (same && layerOf(same)->number != layerOf(other)->number)
            same = same->next();
        if (!same)
            same = AddLayer(page, last);
        else if (same->previous() != last)
            layers.Attach(layers.Detach(same), last);
        layerOf(same)->copyProperties(*layerOf(other));
        last = same;
    }
    // The next node is read anew each time because the previous one is gone. If the model has no
    // layers, last is null and deletion starts at the first node.
    while (CStdNode* surplus = last ? last->next() : layers.GetFirst())
        KDBEDelete(surplus);
}

// A null behind puts the layer in front of all others. The node takes over the only reference to
// the new layer.
CStdNode* CKWDoc::AddLayer(CPageData& page, CStdNode* behind) {
    auto* layer = new CLayerData;
    layer->SetParent(this);
    return page.layers()->Attach(new CStdNode(layer), behind);
}

// The master page precedes the numbered pages, so the first of these is its successor.
CStdNode* CKWDoc::GetFirstPage() const { return KDBEGetNextNode(GetMasterPage()); }
CStdNode* CKWDoc::GetPrevPage(CStdNode* page) const {
    CStdNode* previous = pages->GetPrev(page);
    // Hides the master page, so that walking backwards ends at the first page.
    return previous == GetMasterPage() ? nullptr : previous;
}

// ---- objects --------------------------------------------------------------------------------------------------------

CStdNode* CKWDoc::AddObject(CStdNode* page, CStdNode* layer, CCustomObject* object, CStdNode* where, bool after) {
    const DatabaseLock lock(*viewList);
    object->SetParent(this);
    // New nodes go behind a given node. In a list A, B, "before B" therefore becomes "behind A";
    // without where and with after false, the object goes behind the last one.
    CStdServer& objects = *layerOf(layer)->objects();
    auto* node = new CStdNode(object);
    // Tells the object its place before it is attached, so that it knows its page and layer by
    // then.
    object->SetPlace({layer, page, node, object});
    attachObject(objects, Holder<CStdNode>::take(node), after ? where : where ? where->previous() : objects.GetLast());
    return node;
}
void CKWDoc::DeleteObject2(CStdNode* node) {
    const DatabaseLock lock(*viewList);
    KDBEDelete(node);
}
CObjBase* CKWDoc::RemoveObject(CStdNode* node) {
    // Takes a reference of its own, because deleting the node gives up the node's. The caller
    // receives this reference and must release it.
    Holder<CObjBase> object(node->data());
    DeleteObject2(node);
    return object.release();
}

int CKWDoc::CountPageObjects(int page) const {
    int count = 0;
    // Without data for the page the loops don't run and the count is 0. Objects with a container,
    // such as members of a group, are left out.
    const CPageData* data = pageOf(GetPage(page));
    for (CStdNode* layer = data ? data->layers()->GetFirst() : nullptr; layer; layer = layer->next())
        for (CStdNode* node = layerOf(layer)->objects()->GetFirst(); node; node = node->next())
            count += !objectOf(node)->container;
    return count;
}

// ---- settings -------------------------------------------------------------------------------------------------------

intptr_t CKWDoc::property(int layer, int id) const {
    // Stays 0 without an owner.
    intptr_t value = 0;
    if (owner) owner->layers.AccessLayerProperties(false, layer, &id, &value, 1);
    return value;
}
int CKWDoc::setProperty(int layer, int id, intptr_t value) {
    // Reads and writes share one function, which the first argument tells apart. The result of the
    // write is dropped and the setters return 0 in either case.
    if (owner) owner->layers.AccessLayerProperties(true, layer, &id, &value, 1);
    return 0;
}

POINT CKWDoc::GetOrigin() const { return owner ? owner->settings.absoluteOrigin : POINT(); }
void CKWDoc::SetOrigin(const POINT& origin) {
    // The property takes the address of the point as its value, so the point must live until the
    // call returns.
    setProperty(Layers::documentGeometry, Layers::absoluteOrigin, reinterpret_cast<intptr_t>(&origin));
}
tagVNXDOCSETTINGS CKWDoc::GetSettings() const { return owner ? owner->settings : tagVNXDOCSETTINGS(); }
// This pointer and the next lead into the owner's settings: they are borrowed and show later
// changes.
const tagCOLORDATALITE* CKWDoc::GetPaperColor() const { return owner ? &owner->settings.paper : nullptr; }
const tagVNXGRIDSETTINGS* CKWDoc::GetGuidelineData() const { return owner ? &owner->settings.grid : nullptr; }

int CKWDoc::SetMPVisible(int shown) { return setProperty(Layers::masterPage, Layers::visible, shown); }
int CKWDoc::GetMPVisible() const { return int(property(Layers::masterPage, Layers::visible)); }
int CKWDoc::GetMPPrintable() const { return int(property(Layers::masterPage, Layers::printable)); }
int CKWDoc::SetGridVisible(int shown) { return setProperty(Layers::grid, Layers::visible, shown); }
int CKWDoc::GetGridVisible() const { return int(property(Layers::grid, Layers::visible)); }
int CKWDoc::SetGridSnap(int snaps) { return setProperty(Layers::grid, Layers::snap, snaps); }
int CKWDoc::GetGridSnap() const { return int(property(Layers::grid, Layers::snap)); }
int CKWDoc::SetGridType(int type) { return setProperty(Layers::grid, Layers::gridType, type); }
int CKWDoc::GetGridType() const { return int(property(Layers::grid, Layers::gridType)); }
int CKWDoc::SetGridStep(int x, int y) {
    // Ids and values belong together by index. Both steps go into one call, so they change
    // together instead of in two separate accesses.
    const int ids[] = {Layers::gridStepX, Layers::gridStepY};
    intptr_t values[] = {x, y};
    if (owner) owner->layers.AccessLayerProperties(true, Layers::grid, ids, values, 2);
    return 0;
}
void CKWDoc::GetGridStep(int& x, int& y) const {
    x = int(property(Layers::grid, Layers::gridStepX));
    y = int(property(Layers::grid, Layers::gridStepY));
}
int CKWDoc::SetGLVisible(int shown) { return setProperty(Layers::pageGuidelines, Layers::visible, shown); }
int CKWDoc::GetGLVisible() const { return int(property(Layers::pageGuidelines, Layers::visible)); }
int CKWDoc::SetGLLock(int locked) { return setProperty(Layers::pageGuidelines, Layers::locked, locked); }
int CKWDoc::GetGLLock() const { return int(property(Layers::pageGuidelines, Layers::locked)); }
int CKWDoc::SetGLSnap(int snaps) { return setProperty(Layers::pageGuidelines, Layers::snap, snaps); }
int CKWDoc::GetGLSnap() const { return int(property(Layers::pageGuidelines, Layers::snap)); }
int CKWDoc::SetGLSnapRange(int range) { return setProperty(Layers::pageGuidelines, Layers::snapRange, range); }
int CKWDoc::GetGLSnapRange() const { return int(property(Layers::pageGuidelines, Layers::snapRange)); }
int CKWDoc::SetMPGLVisible(int shown) { return setProperty(Layers::masterGuidelines, Layers::visible, shown); }
int CKWDoc::GetMPGLVisible() const { return int(property(Layers::masterGuidelines, Layers::visible)); }

// ---- state ----------------------------------------------------------------------------------------------------------

void CKWDoc::SetComment(const char* text) {
    // Null keeps the previous comment, while an empty text replaces it.
    if (text) comment = std::make_unique<std::string>(text);
}
void CKWDoc::SetDirty(bool changed) {
    // Only ever cleared here: saving, or any other SetDirty(false), doesn't make the document
    // pristine again.
    if (changed) pristine = false;
    dirty = changed;
    // Called each time, even if the state is the same as before, and after the fields are set, so
    // the callback can already read them.
    if (updated) updated(changed, updateValue);
}
void CKWDoc::SetUpdateCallback(IVnxDocument::ModifiedCallback callback, intptr_t value) {
    // Null turns the callback off, as SetDirty() checks for it.
    updated = callback;
    updateValue = value;
}
// Adds a reference that the caller must release; null without an owner.
IUnknown* CKWDoc::GetKWDocIUnknown() const { return Holder<IUnknown>(owner).release(); }
// Also adds a reference, unlike views(), which lends the same object.
CPaintServer* CKWDoc::GetPaintServer() const { return Holder<CPaintServer>(viewList).release(); }
