// A drawing: its pages and what stands on them. It is one object that answers several interfaces; this is the one by
// which everybody edits it. Ask it for IVnxDocumentViews (views.h) and IVnxDocumentFile (files.h).
#pragma once

#include "common/drawing/draw_device.h"
#include "platform/objects/unknown.h"

struct METAFILEPICT;
struct ObjectsRemoval; // what was taken out of a document, so that it can be put back
struct PageRemoval;
struct PrintRequest; // printing.h, as the next one
struct SheetGrid;
struct tagCOLORDATALITE; // colors.h
struct tagOBJECTDATA;    // objects.h
struct tagVNXTRANSPORTHEADER;
class IVnxDrawObject;
class IVnxEnumObjects;
class IVnxGuidelines;
class IVnxMapper;
class IVnxNamedViews;
class IVnxPageActivation;
class IVnxProgress;
class IVnxSelection;
class IVnxStyleList;
class IVnxUIManager;
class IVnxUndoManager;
class IVnxUnit;
class IVnxView;
class IVnxVirtualLayers;

// For KceCreateInstance.
constexpr CLSID CLSID_VnxDocument = {0xBF2E0E26, 0x0910, 0x11D0, {0x94, 0x72, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};

struct tagVNXDOCSTATISTICS {
    uint32_t size = 60;
    int32_t pages = 0;
    int32_t layers = 0;
    int32_t kindCount = 0;    // always 11
    int32_t objects[11] = {}; // of each object kind, over all pages and layers
};
static_assert(sizeof(tagVNXDOCSTATISTICS) == 60);

// What of a page is drawn, and how.
struct DrawRequest {
    int page = 1;
    RECT source; // in document units
    DrawDevice device = {};
    const tagCOLORDATALITE* background = nullptr; // null: it is drawn over what is there
    bool onlySelected = false;
    bool showProgress = false;        // in the host's bar
    IVnxProgress* progress = nullptr; // or here; S_FALSE is the answer when it stops the drawing
};

// Where something is looked for.
struct HitPlace {
    POINT point; // in document units, as the tolerance
    int tolerance = 0;
    int page = 1;
    uint32_t flags = 0; // WalkFlags: which objects are looked at
};

// What draws points to itself.
struct SnapRules {
    IVnxMapper* mapper = nullptr; // of the view in which it happens
    int page = 1;
    uint32_t flags = 0; // IVnxDocument::SnapFlags
};

#pragma GCC visibility push(default)

// Pages and layers are numbered from 0; page 0 is the master page, which all others show behind their own objects.
class IVnxDocument : public IUnknown {
public:
    static constexpr IID iid = {0x99CB2611, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    // Once, before anything else: pages, a first layer, guidelines along the margins; unit and page size may be null.
    virtual HRESULT InitNew(int pages, bool baseLayer, bool marginGuidelines, const CLSID* unit,
                            const SIZE* pageSize) = 0;
    virtual HRESULT Activate() = 0; // the library's active document
    virtual HRESULT Deactivate() = 0;
    virtual HRESULT GetOwnerThread(uint32_t* thread) = 0;
    // The calling thread becomes the document's: call it after taking a document over and before releasing it.
    virtual HRESULT SetOwnerThread() = 0;

    // ---- its parts ----
    virtual HRESULT GetGuidelines(IVnxGuidelines** guidelines) = 0;
    virtual HRESULT GetVirtualLayers(IVnxVirtualLayers** layers) = 0;
    virtual HRESULT GetStyleTable(IVnxStyleList** styles) = 0;
    virtual HRESULT GetUIManager(IVnxUIManager** manager) = 0;
    virtual HRESULT GetSelection(IVnxSelection** selection) = 0;
    virtual HRESULT GetNamedViews(IVnxNamedViews** views) = 0;
    virtual HRESULT GetPageActivation(IVnxPageActivation** activation) = 0;
    virtual HRESULT GetUndoManager(IVnxUndoManager** undo) = 0;
    virtual HRESULT GetUnit(IVnxUnit** unit) = 0;

    // ---- pages ----
    virtual int GetPageCount() = 0;         // without the master page; -1 while the document isn't ready
    virtual HRESULT AddPage(int after) = 0; // behind that one
    virtual HRESULT InsertPageFromRecord(int after, int* index, const tagVNXTRANSPORTHEADER* record) = 0; // -1: first
    virtual HRESULT AddPageGuidelines(int page, const tagVNXTRANSPORTHEADER* record) = 0;
    virtual HRESULT DeletePage(int page) = 0;
    // What Remove... hands out belongs to the caller until he restores or frees it.
    virtual HRESULT RestorePage(PageRemoval* removal) = 0;
    virtual HRESULT RemovePage(int page, PageRemoval** removal) = 0;
    virtual HRESULT FreePageRecord(PageRemoval* removal) = 0;
    virtual HRESULT GetPageRect(RECT* rect) = 0; // of all pages

    // ---- pictures of pages ----
    virtual HRESULT DrawPage(HDC dc, const RECT& target, const DrawRequest& request) = 0;
    virtual HRESULT PrintPages(HDC printer, const PrintRequest& request) = 0; // E_ABORT: the user stopped it
    virtual HRESULT GetSheetGrid(HDC printer, SheetGrid* grid) = 0; // that a page takes when it is spread over sheets
    // One of the bitmaps may be null. The mask is black where the picture is covered.
    virtual HRESULT DrawPageToBitmaps(HBITMAP image, HBITMAP mask, const RECT& target, const DrawRequest& request) = 0;
    virtual HRESULT GetPageMetafile(METAFILEPICT* out, const DrawRequest& request) = 0; // without a background
    virtual HRESULT GetPageEnhMetafile(HENHMETAFILE* out, const DrawRequest& request) = 0;

    // ---- changes ----
    using ModifiedCallback = void (*)(int modified, intptr_t value);
    virtual HRESULT UpdateDocument(ModifiedCallback callback, intptr_t value) = 0; // called when SetModified() is
    virtual HRESULT SetModified(bool modified) = 0;

    // ---- objects ----
    enum Place : int { before = 0, after = 1 };
    // Gives the object's place; the result may be null, as in the next two.
    virtual HRESULT InsertCustomObject(IVnxDrawObject* object, int page, int layer, tagOBJECTDATA* out) = 0;
    virtual HRESULT InsertCustomObjectAt(IVnxDrawObject* object, const tagOBJECTDATA* reference, int place,
                                         tagOBJECTDATA* out) = 0;
    virtual HRESULT InsertObjectInView(IVnxDrawObject* object, IVnxView* view, tagOBJECTDATA* out) = 0; // selected
    virtual HRESULT MoveObject(tagOBJECTDATA* object, const tagOBJECTDATA* target, int place) = 0;
    virtual HRESULT MoveObjectToLayer(tagOBJECTDATA* object, int layer) = 0;
    virtual HRESULT DeleteObjects(const tagOBJECTDATA* objects, uint32_t count) = 0;
    virtual HRESULT RestoreObjects(ObjectsRemoval* removal) = 0;
    virtual HRESULT RemoveObjects(const tagOBJECTDATA* objects, uint32_t count, ObjectsRemoval** removal) = 0;
    virtual HRESULT FreeRemovedObjects(ObjectsRemoval* removal) = 0;
    virtual HRESULT GetTopLevelGroup(const tagOBJECTDATA* object, tagOBJECTDATA* group) = 0; // S_FALSE: in none
    virtual HRESULT SimplifyGroup(const tagOBJECTDATA* group, uint32_t* members) = 0;        // ungroups less than two
    virtual HRESULT Ungroup(const tagOBJECTDATA* group) = 0;

    // ---- questions ----
    enum SnapFlags : uint32_t { notToGuidelines = 1, notToGrid = 2, notToPixels = 4 };
    static constexpr int notSnapped = 0x7FFFFFFF; // a distance
    // Gives the point and how far each axis moved; the distances may be null. S_FALSE: nothing snapped.
    virtual HRESULT SnapPoint(const SnapRules& rules, const POINT* in, POINT* out, POINT* distances) = 0;
    // Pairs, which may nest: nobody snaps to these meanwhile. The document's settings stay as they are.
    virtual HRESULT PauseSnapping(uint32_t flags, bool pause) = 0;
    // The point stays on the line between two points.
    virtual HRESULT SnapPointOnLine(const SnapRules& rules, const POINT (&line)[2], const POINT* in, POINT* out,
                                    POINT* offset) = 0;
    // The topmost object, or with behindGiven the next one under the given object; what of it was hit may be null.
    virtual HRESULT HitTest(const HitPlace& place, tagOBJECTDATA* object, intptr_t* detail) = 0;
    // Each rectangle may be null. The last one is the source of DrawPage. S_FALSE for an empty page.
    virtual HRESULT GetPageBounds(int page, uint32_t flags, RECT* visual, RECT* bounds, RECT* contents) = 0;
    virtual HRESULT GetObjectBounds(const tagOBJECTDATA* object, RECT* own, RECT* withPen, RECT* withShadow) = 0;
    virtual HRESULT GetObjectImplementation(const tagOBJECTDATA* object, IUnknown** implementation) = 0;
    virtual HRESULT GetStatistics(tagVNXDOCSTATISTICS* statistics) = 0;
    virtual HRESULT CreateObjectEnum(int page, int layer, IVnxEnumObjects** objects) = 0;

    virtual HRESULT RefreshTools() = 0; // they finish what they are at
    virtual HRESULT OnCoreNotify(uint32_t code, const void* record) = 0;
};

#pragma GCC visibility pop
