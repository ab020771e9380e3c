// The document component: one object with several interfaces. Callers get at its parts through QueryInterface(); code
// in this folder uses the members of CDocUnknown.
#pragma once

#include <array>
#include <atomic>
#include <memory>
#include <vector>

#include "common/drawing/files.h"
#include "common/drawing/selection.h"
#include "drawing/document/document_data.h"
#include "drawing/document/document_members.h"
#include "drawing/document/document_part.h"
#include "drawing/document/document_views.h"
#include "drawing/document/named_views.h"
#include "drawing/document/notifications.h"
#include "drawing/document/style.h"
#include "drawing/document/tool_host.h"
#include "drawing/document/undo.h"
#include "drawing/document/view_list.h"
#include "drawing/document/virtual_layers.h"
#include "drawing/services/open_documents.h"
#include "drawing/services/ui_manager.h"

// A node that was removed from a list of the document, with its predecessor, so that it can be restored to its
// position.
struct RemovedNode {
    CServer* list;
    Holder<CStdNode> owner; // the page or layer with the list, which may be deleted meanwhile; null: the document
    Holder<CStdNode> node, before;
    static RemovedNode take(CStdNode* node, CStdNode* owner);
    CStdNode* place() const; // the predecessor or, if that has been removed, the last node
    void restore() const { list->Attach(Holder<CStdNode>(node).release(), place()); }
};
struct PageRemoval {
    int index;
    RemovedNode page;
};
struct LayerRemoval {
    int index;
    std::vector<RemovedNode> layers; // one for each page
};
struct ObjectsRemoval {
    std::vector<RemovedNode> nodes; // in the order of their removal
};

// Creates the part for files and the clipboard, which a higher folder implements. If null, documents exist in memory
// only.
using MakeDocumentFile = std::shared_ptr<IVnxDocumentFile> (*)(CDocUnknown& document);
inline MakeDocumentFile makeDocumentFile = nullptr;

class XVnxDocument final : public DocumentPart<IVnxDocument> {
public:
    explicit XVnxDocument(CDocUnknown& document);

    HRESULT InitNew(int pages, bool baseLayer, bool marginGuidelines, const CLSID* unit, const SIZE* pageSize) override;
    HRESULT Activate() override;
    HRESULT Deactivate() override;
    HRESULT GetGuidelines(IVnxGuidelines** out) override;
    HRESULT GetVirtualLayers(IVnxVirtualLayers** out) override;
    HRESULT GetStyleTable(IVnxStyleList** out) override;
    HRESULT GetUIManager(IVnxUIManager** out) override;
    HRESULT GetSelection(IVnxSelection** out) override;
    HRESULT GetNamedViews(IVnxNamedViews** out) override;
    HRESULT GetPageActivation(IVnxPageActivation** out) override;
    HRESULT GetUndoManager(IVnxUndoManager** out) override;
    HRESULT GetOwnerThread(uint32_t* thread) override;
    HRESULT SetOwnerThread() override;
    HRESULT UpdateDocument(ModifiedCallback callback, intptr_t value) override;
    HRESULT SetModified(bool modified) override;
    HRESULT GetUnit(IVnxUnit** unit) override;
    HRESULT GetPageRect(RECT* rect) override;
    HRESULT RefreshTools() override;
    HRESULT OnCoreNotify(uint32_t code, const void* record) override;

    // ---- pages ----
    int GetPageCount() override;
    HRESULT AddPage(int after) override;
    HRESULT InsertPageFromRecord(int after, int* index, const tagVNXTRANSPORTHEADER* record) override;
    HRESULT AddPageGuidelines(int page, const tagVNXTRANSPORTHEADER* record) override;
    HRESULT DeletePage(int page) override;
    HRESULT RemovePage(int page, PageRemoval** removal) override;
    HRESULT RestorePage(PageRemoval* removal) override;
    HRESULT FreePageRecord(PageRemoval* removal) override;

    // ---- objects ----
    HRESULT InsertCustomObject(IVnxDrawObject* object, int page, int layer, tagOBJECTDATA* out) override;
    HRESULT InsertCustomObjectAt(IVnxDrawObject* object, const tagOBJECTDATA* reference, int place,
                                 tagOBJECTDATA* out) override;
    HRESULT InsertObjectInView(IVnxDrawObject* object, IVnxView* view, tagOBJECTDATA* out) override;
    HRESULT MoveObject(tagOBJECTDATA* object, const tagOBJECTDATA* target, int place) override;
    HRESULT MoveObjectToLayer(tagOBJECTDATA* object, int layer) override;
    HRESULT DeleteObjects(const tagOBJECTDATA* objects, uint32_t count) override;
    HRESULT RemoveObjects(const tagOBJECTDATA* objects, uint32_t count, ObjectsRemoval** removal) override;
    HRESULT RestoreObjects(ObjectsRemoval* removal) override;
    HRESULT FreeRemovedObjects(ObjectsRemoval* removal) override;
    HRESULT GetTopLevelGroup(const tagOBJECTDATA* object, tagOBJECTDATA* group) override;
    HRESULT SimplifyGroup(const tagOBJECTDATA* group, uint32_t* count) override;
    HRESULT Ungroup(const tagOBJECTDATA* group) override;

    // ---- queries ----
    HRESULT SnapPoint(const SnapRules& rules, const POINT* in, POINT* out, POINT* distances) override;
    HRESULT PauseSnapping(uint32_t flags, bool pause) override;
    HRESULT SnapPointOnLine(const SnapRules& rules, const POINT (&line)[2], const POINT* in, POINT* out,
                            POINT* offset) override;
    HRESULT HitTest(const HitPlace& place, tagOBJECTDATA* object, intptr_t* detail) override;
    HRESULT GetPageBounds(int page, uint32_t flags, RECT* visual, RECT* bounds, RECT* contents) override;
    HRESULT GetObjectBounds(const tagOBJECTDATA* object, RECT* own, RECT* withPen, RECT* withShadow) override;
    HRESULT GetObjectImplementation(const tagOBJECTDATA* object, IUnknown** implementation) override;
    HRESULT GetStatistics(tagVNXDOCSTATISTICS* statistics) override;
    HRESULT CreateObjectEnum(int page, int layer, IVnxEnumObjects** objects) override;

    // ---- pictures: passed on to the renderer ----
    HRESULT DrawPage(HDC dc, const RECT& target, const DrawRequest& request) override;
    HRESULT PrintPages(HDC printer, const PrintRequest& request) override;
    HRESULT GetSheetGrid(HDC printer, SheetGrid* grid) override;
    HRESULT DrawPageToBitmaps(HBITMAP image, HBITMAP mask, const RECT& target, const DrawRequest& request) override;
    HRESULT GetPageMetafile(METAFILEPICT* out, const DrawRequest& request) override;
    HRESULT GetPageEnhMetafile(HENHMETAFILE* out, const DrawRequest& request) override;

private:
    HRESULT deleteAnywhere(const tagOBJECTDATA* objects, uint32_t count); // group members too
    HRESULT canRemovePage(int page) const;
    HRESULT insert(IVnxDrawObject* drawn, tagOBJECTDATA place, CStdNode* after, tagOBJECTDATA* out);
    HRESULT move(tagOBJECTDATA& object, CStdNode* layer, CStdNode* reference, int place);
    RECT areaInViews(const tagOBJECTDATA* objects, uint32_t count) const; // empty if no view shows the document

    CDocUnknown& document;
    std::array<int, 3> snapPauses{}; // nested pauses of each SnapFlags bit, from the lowest one
};

class CDocUnknown final : public IDocumentData {
public:
    CDocUnknown();

    HRESULT QueryInterface(const IID& id, void** out) override;
    uint32_t AddRef() override { return ++references; }
    uint32_t Release() override;
    bool TryAddRef() override;
    CKWDoc* GetData() override { return kwdoc.get(); }
    CServer* GetPaletteServer() override { return kwdoc ? kwdoc->GetPaletteServer() : nullptr; }
    CKWPalette* GetActivePalette() override;

    CKWDoc* data() const { return kwdoc.get(); } // null before InitNew()
    CPaintServer* views() const;                 // borrowed; null before InitNew()
    IVnxDocumentViews& viewsPart() { return allViews; }

    // Sends a notification to the tools, the host, the selection and the views. Document's thread only.
    template <typename Record>
    void notify(uint32_t code, Record&& record) {
        send(code, &record);
    }
    void notify(uint32_t code) { send(code, nullptr); }
    void markModified();

    tagVNXDOCSETTINGS settings;
    std::atomic<uint32_t> ownerThread;
    bool isStarting = false; // during InitNew(): changes don't mark the document as modified

    XVnxDocument part{*this};
    XVnxDocumentViews allViews{*this, [this] { return views(); }};
    CToolHost tools{*this};
    CVirtualLayers layers{*this};
    CGuidelines guidelines{*this};
    CPageActivation pageActivation{*this};
    Holder<CKWDoc> kwdoc;
    Holder<IVnxStyleList> styles;
    Holder<IVnxUIManager> ui;
    Holder<IVnxSelection> selection;
    Holder<IVnxNamedViews> namedViews;
    Holder<IVnxUndoManager> undo;
    const std::shared_ptr<IVnxDocumentFile> file = makeDocumentFile ? makeDocumentFile(*this) : nullptr;

private:
    ~CDocUnknown();
    void send(uint32_t code, void* record);
    void finish();

    std::atomic<uint32_t> references = 1;
};
