// A drawing with its pages and objects. A document is one object with several interfaces; this one edits it. Query it
// for IVnxDocumentViews (views.h) and IVnxDocumentFile (files.h).
#pragma once

#include "common/drawing/draw_device.h"
#include "platform/objects/unknown.h"

struct METAFILEPICT;
struct ObjectsRemoval; // objects that were removed from a document and can be restored
struct PageRemoval;
struct PrintRequest; // defined in printing.h, like the next one
struct SheetGrid;
struct tagCOLORDATALITE; // defined in colors.h
struct tagOBJECTDATA;    // defined in objects.h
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

// For KceCreateInstance().
constexpr CLSID CLSID_VnxDocument = {0xBF2E0E26, 0x0910, 0x11D0, {0x94, 0x72, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};

struct tagVNXDOCSTATISTICS {
    uint32_t size = 60;
    int32_t pages = 0;
    int32_t layers = 0;
    int32_t kindCount = 0;    // always 11
    int32_t objects[11] = {}; // the number of objects of each kind, on all pages and layers
};
static_assert(sizeof(tagVNXDOCSTATISTICS) == 60);

// The part of a page to be drawn, and its options.
struct DrawRequest {
    int page = 1;
    RECT source; // in document units
    DrawDevice device = {};
    const tagCOLORDATALITE* background = nullptr; // null: draws over the existing background
    bool onlySelected = false;
    bool onlyPrintable = false;       // as on paper: leaves out layers that aren't to be printed
    bool showProgress = false;        // shows the progress in the host's status bar
    IVnxProgress* progress = nullptr; // reports the progress here; if that stops the drawing, the result is S_FALSE
};

// Where HitTest() searches.
struct HitPlace {
    POINT point; // in document units, like the tolerance
    int tolerance = 0;
    int page = 1;
    uint32_t flags = 0; // WalkFlags that select the objects
};

// What points snap to while the user draws.
struct SnapRules {
    IVnxMapper* mapper = nullptr; // the mapper of the view in which the user draws
    int page = 1;
    uint32_t flags = 0; // an IVnxDocument::SnapFlags
};

#pragma GCC visibility push(default)

// Pages and layers are numbered from 0. Page 0 is the master page, which is shown behind the objects of all other
// pages.
class IVnxDocument : public IUnknown {
public:
    static constexpr IID iid = {0x99CB2611, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    // To be called once before anything else. Creates the pages, a first layer, and guidelines along the margins. Unit
    // and page size may be null.
    virtual HRESULT InitNew(int pages, bool baseLayer, bool marginGuidelines, const CLSID* unit,
                            const SIZE* pageSize) = 0;
    virtual HRESULT Activate() = 0; // makes it the active document of the library
    virtual HRESULT Deactivate() = 0;
    virtual HRESULT GetOwnerThread(uint32_t* thread) = 0;
    // Assigns the document to the calling thread. To be called after taking over a document from another thread, and
    // before releasing it.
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
    virtual int GetPageCount() = 0;         // excluding the master page; -1 while the document isn't ready
    virtual HRESULT AddPage(int after) = 0; // inserts the page behind `after`
    // After -1: as the first page.
    virtual HRESULT InsertPageFromRecord(int after, int* index, const tagVNXTRANSPORTHEADER* record) = 0;
    virtual HRESULT AddPageGuidelines(int page, const tagVNXTRANSPORTHEADER* record) = 0;
    virtual HRESULT DeletePage(int page) = 0;
    // The caller owns what Remove... returns, until it restores or frees it.
    virtual HRESULT RestorePage(PageRemoval* removal) = 0;
    virtual HRESULT RemovePage(int page, PageRemoval** removal) = 0;
    virtual HRESULT FreePageRecord(PageRemoval* removal) = 0;
    virtual HRESULT GetPageRect(RECT* rect) = 0; // all pages have the same size

    // ---- pictures of pages ----
    virtual HRESULT DrawPage(HDC dc, const RECT& target, const DrawRequest& request) = 0;
    // Returns E_ABORT if the user has cancelled.
    virtual HRESULT PrintPages(HDC printer, const PrintRequest& request) = 0;
    // The number of sheets when a page is spread over several.
    virtual HRESULT GetSheetGrid(HDC printer, SheetGrid* grid) = 0;
    // One of the bitmaps may be null. The mask is black where the picture is opaque.
    virtual HRESULT DrawPageToBitmaps(HBITMAP image, HBITMAP mask, const RECT& target, const DrawRequest& request) = 0;
    virtual HRESULT GetPageMetafile(METAFILEPICT* out, const DrawRequest& request) = 0; // draws no background
    virtual HRESULT GetPageEnhMetafile(HENHMETAFILE* out, const DrawRequest& request) = 0;

    // ---- changes ----
    using ModifiedCallback = void (*)(int modified, intptr_t value);
    // The callback is called when SetModified() is.
    virtual HRESULT UpdateDocument(ModifiedCallback callback, intptr_t value) = 0;
    virtual HRESULT SetModified(bool modified) = 0;

    // ---- objects ----
    enum Place : int { before = 0, after = 1 };
    // Stores the position of the new object in *out, which may be null, like in the next two functions.
    virtual HRESULT InsertCustomObject(IVnxDrawObject* object, int page, int layer, tagOBJECTDATA* out) = 0;
    virtual HRESULT InsertCustomObjectAt(IVnxDrawObject* object, const tagOBJECTDATA* reference, int place,
                                         tagOBJECTDATA* out) = 0;
    // Selects the new object.
    virtual HRESULT InsertObjectInView(IVnxDrawObject* object, IVnxView* view, tagOBJECTDATA* out) = 0;
    virtual HRESULT MoveObject(tagOBJECTDATA* object, const tagOBJECTDATA* target, int place) = 0;
    virtual HRESULT MoveObjectToLayer(tagOBJECTDATA* object, int layer) = 0;
    virtual HRESULT DeleteObjects(const tagOBJECTDATA* objects, uint32_t count) = 0;
    virtual HRESULT RestoreObjects(ObjectsRemoval* removal) = 0;
    virtual HRESULT RemoveObjects(const tagOBJECTDATA* objects, uint32_t count, ObjectsRemoval** removal) = 0;
    virtual HRESULT FreeRemovedObjects(ObjectsRemoval* removal) = 0;
    // Returns S_FALSE if the object isn't in a group.
    virtual HRESULT GetTopLevelGroup(const tagOBJECTDATA* object, tagOBJECTDATA* group) = 0;
    // Dissolves the group if it has less than two members.
    virtual HRESULT SimplifyGroup(const tagOBJECTDATA* group, uint32_t* members) = 0;
    virtual HRESULT Ungroup(const tagOBJECTDATA* group) = 0;

    // ---- questions ----
    enum SnapFlags : uint32_t { notToGuidelines = 1, notToGrid = 2, notToPixels = 4 };
    static constexpr int notSnapped = 0x7FFFFFFF; // value of a distance
    // Returns the new point and the distance that each coordinate was moved; `distances` may be null. S_FALSE: the
    // point hasn't snapped.
    virtual HRESULT SnapPoint(const SnapRules& rules, const POINT* in, POINT* out, POINT* distances) = 0;
    // Suspends snapping to the given targets. Calls come in pairs and may be nested. The document's settings don't
    // change.
    virtual HRESULT PauseSnapping(uint32_t flags, bool pause) = 0;
    // The point stays on the line through the two points of `line`.
    virtual HRESULT SnapPointOnLine(const SnapRules& rules, const POINT (&line)[2], const POINT* in, POINT* out,
                                    POINT* offset) = 0;
    // Returns the topmost object at the place. A text without letters counts only if it is selected, if there is
    // nothing else, or with unseenTexts. With behindGiven, returns the next object below *object, whatever it is.
    // `detail` receives what was hit and may be null.
    virtual HRESULT HitTest(const HitPlace& place, tagOBJECTDATA* object, intptr_t* detail) = 0;
    // Each rectangle may be null. `contents` can be used as the source of DrawPage(). S_FALSE for an empty page.
    virtual HRESULT GetPageBounds(int page, uint32_t flags, RECT* visual, RECT* bounds, RECT* contents) = 0;
    virtual HRESULT GetObjectBounds(const tagOBJECTDATA* object, RECT* own, RECT* withPen, RECT* withShadow) = 0;
    virtual HRESULT GetObjectImplementation(const tagOBJECTDATA* object, IUnknown** implementation) = 0;
    virtual HRESULT GetStatistics(tagVNXDOCSTATISTICS* statistics) = 0;
    virtual HRESULT CreateObjectEnum(int page, int layer, IVnxEnumObjects** objects) = 0;

    virtual HRESULT RefreshTools() = 0; // makes tools complete their current operation
    virtual HRESULT OnCoreNotify(uint32_t code, const void* record) = 0;
};

#pragma GCC visibility pop
