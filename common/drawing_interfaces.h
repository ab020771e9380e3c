// What the imaging library, the browser core and the browser ask of a drawing: its document, views and mapper.
// The drawing library implements these interfaces; it is opened by name, so they lie below it.
// Operations stand in their fixed order. One that only the drawing library itself calls is added when it is built.
#pragma once

#include "platform/objects/unknown.h"

struct LOGFONT;
struct METAFILEPICT;
struct MSG;
struct tagFPOINT;
struct tagFRECT;
struct tagMEGAPPLINE;
struct tagFMEGAPPLINE;
struct tagTRANSFORMMATRIX2D;

// What documents are made of; their headers stand in drawing/document.
struct tagOBJECTDATA;
struct tagVNXDOCSETTINGS;
struct tagVNXTRANSPORTHEADER;
struct PageRemoval; // what was taken out of a document, so that it can be put back
struct LayerRemoval;
struct ObjectsRemoval;
struct CSourceRef;
struct tagVNXOPENRECORD;
struct tagVNXWRITERECORD;
class CRecordTarget;
class IDataObject;
class IVnxDrawContext;
class IVnxDrawObject;
class IVnxEnumFilterClsid;
class IVnxEnumFormat;
class IVnxEnumObjects;
class IVnxFormat;
class IVnxGuidelines;
class IVnxMapper;
class IVnxNamedViews;
class IVnxPageActivation;
class IVnxProgress;
class IVnxRecordSink;
class IVnxSelection; // common/drawing_selection.h
class IVnxStyleList;
class IVnxUIManager;
class IVnxUndoManager;

#pragma GCC visibility push(default)

// Classes for KceCreateInstance.
constexpr CLSID CLSID_VnxDocument = {0xBF2E0E26, 0x0910, 0x11D0, {0x94, 0x72, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
constexpr CLSID CLSID_VnxLibraryServices = {
    0x83D40FC6, 0x18B7, 0x11D2, {0x9F, 0xDB, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
// Holding one object of this class keeps the drawing library started.
constexpr CLSID CLSID_VnxLibraryLifetime = {
    0xF49B545D, 0x0938, 0x462B, {0x8F, 0xAD, 0xB4, 0xD4, 0x46, 0x26, 0x93, 0x58}};

class IVnxDocument;
class IVnxView;

// The device that a page is drawn for: the low byte of the first value is its kind, 0x200 and 0x400 are flags of views.
struct tagVNXDEVICERECORD {
    int32_t values[4] = {0, 1, 4, 0};
};

struct tagVNXDOCSTATISTICS {
    uint32_t size = 60;
    int32_t pages = 0;
    int32_t secondCount = 0;
    int32_t kindCount = 0;    // always 11
    int32_t objects[11] = {}; // of each object kind, over all pages and layers
};
static_assert(sizeof(tagVNXDOCSTATISTICS) == 60);

struct tagVNXPRINTREQUEST {
    enum Flags : uint32_t { onlySelected = 0x20, measure = 0x30000 };
    uint32_t size = 52;
    uint32_t flags = 0;
    float scale = 100;
    int32_t extra = 0; // not 0: the last value of the device record
    int32_t firstPage = 1, lastPage = 1;
    int32_t answers[2] = {}; // of a run that only measures: the first one tells how often pages are drawn
    int32_t reserved[5] = {};
};
static_assert(sizeof(tagVNXPRINTREQUEST) == 52);

struct tagVNXCOPYOPTIONS {
    int32_t size = 36;
    int32_t native = 1, keepLayers = 1;
    int32_t metafile = 1, metafileFlagA = 0, metafileFlagB = 0;
    int32_t bitmap = 1, bitmapDpi = 96;
    int32_t enhancedMetafile = 0;
};
static_assert(sizeof(tagVNXCOPYOPTIONS) == 36);

struct tagCOLORDATALITE {
    int32_t model = 0; // 0 red, green and blue
    uint32_t color = 0;
    uint32_t palette = 0; // the id of a living palette, for colours that are an entry of one; else 0
};

class IVnxLibraryServices : public IUnknown {
public:
    static constexpr IID iid = {0x7C0FE423, 0x1733, 0x11D2, {0x9F, 0xD6, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    // The calling thread uses the drawing library from here to its ThreadDetach; the pairs nest.
    virtual HRESULT ThreadAttach() = 0;
    virtual HRESULT ThreadDetach() = 0;
    virtual HRESULT RegisterFormat(IVnxFormat*, void**) { return E_NOTIMPL; } // on the library's main thread
    // Extensions of the registered formats, each followed by ";". E_INVALIDARG when the text doesn't fit.
    virtual HRESULT GetExtensionList(int subIndex, uint32_t categories, uint32_t flags, char* text, uint32_t* size) = 0;
    virtual HRESULT GetFilterList(int, uint32_t, uint32_t, char*, uint32_t*) { return E_NOTIMPL; } // with "|" instead
    virtual HRESULT GetNativeFormatClsid(CLSID*) { return E_NOTIMPL; } // of the filter for the library's own files
    virtual HRESULT EnumFormats(int, const CSourceRef*, IVnxEnumFilterClsid**, IVnxEnumFormat**) { return E_NOTIMPL; }
    virtual HRESULT CreateDocument(IUnknown** document, const CLSID* unit, const SIZE* pageSize) = 0;
    virtual HRESULT OpenDocument(intptr_t context, const char* path, IUnknown** document, intptr_t option1,
                                 intptr_t option2, intptr_t option3, intptr_t option4, intptr_t option5) = 0;
    // To the source's own parts, then to the listeners of the calling thread. S_FALSE: it never attached.
    virtual HRESULT Notify(IUnknown*, uint32_t, void*) { return E_NOTIMPL; } // source, event code, its data

    using Listener = void (*)(void* context, IUnknown* source, uint32_t code, void* data);
    using ListenerHandle = struct ListenerHandleTag*;
    enum ListenerFlags : uint32_t { hearsFeedback = 1 }; // event 12 too
    virtual HRESULT AddListener(Listener, void*, ListenerHandle*) { return E_NOTIMPL; }
    virtual HRESULT AddListenerEx(Listener, void*, uint32_t, ListenerHandle*) { return E_NOTIMPL; }
    virtual HRESULT RemoveListener(ListenerHandle) { return E_NOTIMPL; }
    virtual HRESULT ResolveSpecialName(const char*, const char**) { return E_NOTIMPL; } // S_FALSE: it is a plain one
    virtual HRESULT LoadPluginCategory(const char*) { return E_NOTIMPL; }
};

// The layers, which all pages have alike, and the document's settings as properties of special layers below 0.
class IVnxVirtualLayers : public IUnknown {
public:
    static constexpr IID iid = {0x99CB262C, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    enum SpecialLayer : int {
        documentGeometry = -6,
        pageDisplay = -5,
        masterPage = -4,
        masterGuidelines = -3,
        pageGuidelines = -2,
        grid = -1,
    };
    enum Property : int { // a value is a number, or the address of what the comment tells
        name = 0,         // const char*
        visible = 1,
        printable = 2,
        locked = 3,
        snap = 4,
        gridType = 5, // 1 dots, 2 lines
        gridStepX = 6,
        gridStepY = 7,
        dotMultiplier = 8,
        lineMultiplier = 9,
        displayElements = 10,
        snapRange = 11, // in pixels of a view
        userValue = 12,
        unit = 13,             // CLSID
        paperColor = 14,       // tagCOLORDATALITE
        pageSize = 15,         // SIZE, in document units
        margins = 16,          // RECT: right and bottom are offsets from the page's right and bottom edge
        origin = 17,           // POINT, from the page's corner
        absoluteOrigin = 18,   // POINT
        pagePosition = 19,     // POINT in the desktop; read only, as the next two
        unitsPerInch = 20,     // a number
        desktopRectangle = 21, // RECT
    };
    struct LayerProperties {
        int layer;
        int count;
        const int* ids;
        intptr_t* values;
    };
    virtual HRESULT AccessLayerProperties(bool set, int layer, const int* ids, intptr_t* values, int count) = 0;
    virtual HRESULT GetActiveLayer(int*) { return E_NOTIMPL; }
    // Behind the layer with that number; where there is none, at the front. Gives the new number.
    virtual HRESULT AddLayer(int, int*, const int*, intptr_t*, int) { return E_NOTIMPL; }
    virtual HRESULT AddLayerFromRecord(int, int*, const tagVNXTRANSPORTHEADER*) { return E_NOTIMPL; }
    virtual HRESULT DeleteLayer(int) { return E_NOTIMPL; }
    virtual HRESULT MoveLayer(int, int) { return E_NOTIMPL; } // which one, behind which one
    virtual HRESULT GetLayerRange(int*, int*) { return E_NOTIMPL; }
    virtual HRESULT IsPropertySupported(int, int, int*) { return E_NOTIMPL; } // tells too whether it can be set
    virtual HRESULT AccessLayerPropertiesBatch(bool, const LayerProperties*, int) { return E_NOTIMPL; }
    virtual HRESULT SetActiveLayer(int) { return E_NOTIMPL; }
    virtual HRESULT GetSettings(tagVNXDOCSETTINGS*) { return E_NOTIMPL; }
    virtual HRESULT SetSettings(const tagVNXDOCSETTINGS*) { return E_NOTIMPL; }
    virtual HRESULT RestoreLayer(LayerRemoval*) { return E_NOTIMPL; } // takes the record, as the next but one
    virtual HRESULT RemoveLayer(int, LayerRemoval**) { return E_NOTIMPL; }
    virtual HRESULT FreeLayerRecord(LayerRemoval*) { return E_NOTIMPL; }
    virtual HRESULT SuspendNotifications(bool) { return E_NOTIMPL; } // true and false nest
};

class IVnxUnit : public IUnknown {
public:
    static constexpr IID iid = {0xC5AFE463, 0x5203, 0x11D2, {0x99, 0x7E, 0x00, 0x4F, 0x49, 0x03, 0xAB, 0x62}};
    virtual HRESULT GetClassId(CLSID* id) = 0;
    virtual HRESULT GetUnitName(const char** name) = 0;
    virtual HRESULT GetAbbreviation(const char** text) = 0;
    // With an origin the values are coordinates: the flags are IVnxMapper::firstIsY and alternateXY.
    virtual HRESULT ToUnits(const int32_t* lengths, double* out, int count, const POINT* origin, uint32_t flags) = 0;
    virtual HRESULT FromUnits(const double* values, int32_t* out, int count, const POINT* origin, uint32_t flags) = 0;
    // The next good distance of ruler marks that isn't below the value, and how it is divided, three times over.
    virtual HRESULT GetRulerSteps(double value, double* step, double* first, double* second, double* third) = 0;
    virtual HRESULT IsImperial(int* imperial) = 0;
    enum Use { fine = 1, coarse = 2 };
    virtual HRESULT GetPrecision(int use, float* increment, int* decimals) = 0; // of number fields; each may be null
};

constexpr CLSID CLSID_VnxFontManager = {0x83D40FB4, 0x18B7, 0x11D2, {0x9F, 0xDB, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};

class IVnxFontChanges : public IUnknown { // what the font manager calls
public:
    static constexpr IID iid = {0x7C0FE425, 0x1733, 0x11D2, {0x9F, 0xD6, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    virtual HRESULT FontsChanged() = 0;
};

// The fonts for texts in drawings, by index. Has the same identifier as the library services; no object answers both.
class IVnxFontManager : public IUnknown {
public:
    static constexpr IID iid = {0x7C0FE423, 0x1733, 0x11D2, {0x9F, 0xD6, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    virtual int GetFontCount() = 0;
    virtual HRESULT GetFontName(int index, std::string* name) = 0;
    virtual HRESULT GetTypeSymbol(int index, HBITMAP* symbol) = 0; // a small picture on white; stays the manager's
    virtual HRESULT FillLogFont(int index, int reserved1, int reserved2, float size, int charSet, int reserved3,
                                LOGFONT* font) = 0;
    virtual HRESULT Advise(IVnxFontChanges* changes, int* cookie) = 0;
    virtual HRESULT Unadvise(int cookie) = 0;
    virtual HRESULT RegisterProvider(const CLSID&) { return E_NOTIMPL; } // a class that brings fonts
};

// Pages and layers are numbered from 0; page 0 is the master page, which all others show behind their own objects.
class IVnxDocument : public IUnknown {
public:
    static constexpr IID iid = {0x99CB2611, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    virtual HRESULT GetVirtualLayers(IVnxVirtualLayers** layers) = 0;
    virtual HRESULT GetSelection(IVnxSelection** selection) = 0;
    // The calling thread becomes the document's: call it after taking a document over and before releasing it.
    virtual HRESULT SetOwnerThread() = 0;
    virtual HRESULT GetOwnerThread(uint32_t*) { return E_NOTIMPL; }
    virtual int GetPageCount() = 0; // without the master page; -1 while the document isn't ready
    virtual HRESULT DrawPage(HDC dc, int reserved, const RECT* target, int page, const RECT* source, const RECT* sheet,
                             intptr_t extra, const tagVNXDEVICERECORD* device, uint32_t drawFlags, uint32_t objectFlags,
                             const tagCOLORDATALITE* background, int reserved2, bool showProgress) = 0;
    virtual HRESULT GetPageMetafile(METAFILEPICT* out, int page, const RECT* source, const RECT* sheet, intptr_t extra,
                                    const tagVNXDEVICERECORD* device, uint32_t drawFlags, uint32_t objectFlags,
                                    int reserved, bool showProgress) = 0;
    virtual HRESULT GetPageEnhMetafile(HENHMETAFILE*, int, const RECT*, const RECT*, intptr_t,
                                       const tagVNXDEVICERECORD*, uint32_t, uint32_t, int, bool) {
        return E_NOTIMPL;
    }
    virtual HRESULT DrawPageToBitmaps(HBITMAP, HBITMAP, const RECT*, int, const RECT*, const RECT*, intptr_t,
                                      const tagVNXDEVICERECORD*, uint32_t, uint32_t, const tagCOLORDATALITE*, int,
                                      bool) { // the picture, its mask (one of them may be null), then as DrawPage
        return E_NOTIMPL;
    }
    virtual HRESULT PrintPages(HDC, const tagVNXDEVICERECORD*, tagVNXPRINTREQUEST*, intptr_t, bool) {
        return E_NOTIMPL;
    }
    virtual HRESULT GetUnit(IVnxUnit** unit) = 0;
    // Each rectangle may be null. The last one is the source of DrawPage. S_FALSE for an empty page.
    virtual HRESULT GetPageBounds(int page, uint32_t flags, RECT* visual, RECT* bounds, RECT* contents) = 0;
    virtual HRESULT GetStatistics(tagVNXDOCSTATISTICS* statistics) = 0;

    // Once, before anything else: pages, a first layer, guidelines along the margins; unit and page size may be null.
    virtual HRESULT InitNew(int, bool, bool, const CLSID*, const SIZE*) { return E_NOTIMPL; }
    virtual HRESULT Activate() { return E_NOTIMPL; } // the library's active document
    virtual HRESULT Deactivate() { return E_NOTIMPL; }
    virtual HRESULT GetGuidelines(IVnxGuidelines**) { return E_NOTIMPL; }
    virtual HRESULT GetStyleTable(IVnxStyleList**) { return E_NOTIMPL; }
    virtual HRESULT GetUIManager(IVnxUIManager**) { return E_NOTIMPL; }
    virtual HRESULT GetNamedViews(IVnxNamedViews**) { return E_NOTIMPL; }
    virtual HRESULT GetPageActivation(IVnxPageActivation**) { return E_NOTIMPL; }
    virtual HRESULT GetUndoManager(IVnxUndoManager**) { return E_NOTIMPL; }

    virtual HRESULT AddPage(int) { return E_NOTIMPL; } // behind which one; -1 in the next one: before all
    virtual HRESULT InsertPageFromRecord(int, int*, const tagVNXTRANSPORTHEADER*) { return E_NOTIMPL; }
    virtual HRESULT AddPageGuidelines(int, const tagVNXTRANSPORTHEADER*) { return E_NOTIMPL; }
    virtual HRESULT DeletePage(int) { return E_NOTIMPL; }
    // What Remove... hands out belongs to the caller until he restores or frees it.
    virtual HRESULT RemovePage(int, PageRemoval**) { return E_NOTIMPL; }
    virtual HRESULT RestorePage(PageRemoval*) { return E_NOTIMPL; }
    virtual HRESULT FreePageRecord(PageRemoval*) { return E_NOTIMPL; }

    using ModifiedCallback = void (*)(int modified, intptr_t value);
    virtual HRESULT UpdateDocument(ModifiedCallback, intptr_t) { return E_NOTIMPL; } // called when SetModified() is
    virtual HRESULT SetModified(bool) { return E_NOTIMPL; }

    enum Place : int { before = 0, after = 1 };
    virtual HRESULT InsertCustomObject(IVnxDrawObject*, int, int, tagOBJECTDATA*) { return E_NOTIMPL; } // page, layer
    virtual HRESULT InsertCustomObjectAt(IVnxDrawObject*, const tagOBJECTDATA*, int, tagOBJECTDATA*) {
        return E_NOTIMPL;
    }
    virtual HRESULT InsertObjectInView(IVnxDrawObject*, IVnxView*, tagOBJECTDATA*) { return E_NOTIMPL; }
    virtual HRESULT MoveObject(tagOBJECTDATA*, const tagOBJECTDATA*, int) { return E_NOTIMPL; } // next to which, place
    virtual HRESULT MoveObjectToLayer(tagOBJECTDATA*, int) { return E_NOTIMPL; }
    virtual HRESULT DeleteObjects(const tagOBJECTDATA*, uint32_t) { return E_NOTIMPL; }
    virtual HRESULT RemoveObjects(const tagOBJECTDATA*, uint32_t, ObjectsRemoval**) { return E_NOTIMPL; }
    virtual HRESULT RestoreObjects(ObjectsRemoval*) { return E_NOTIMPL; }
    virtual HRESULT FreeRemovedObjects(ObjectsRemoval*) { return E_NOTIMPL; }
    virtual HRESULT GetTopLevelGroup(const tagOBJECTDATA*, tagOBJECTDATA*) { return E_NOTIMPL; } // S_FALSE: in none
    virtual HRESULT SimplifyGroup(const tagOBJECTDATA*, uint32_t*) { return E_NOTIMPL; } // ungroups less than two
    virtual HRESULT Ungroup(const tagOBJECTDATA*) { return E_NOTIMPL; }

    enum SnapFlags : uint32_t { notToGuidelines = 1, notToGrid = 2, notToPixels = 4 };
    static constexpr int notSnapped = 0x7FFFFFFF; // a distance
    // Gives the point and how far each axis moved; the distances may be null. S_FALSE: nothing snapped.
    virtual HRESULT SnapPoint(IVnxMapper*, int, const POINT*, POINT*, POINT*, uint32_t) { return E_NOTIMPL; }
    virtual HRESULT SnapPointOnLine(IVnxMapper*, int, const POINT*, POINT*, POINT*, uint32_t, POINT, POINT) {
        return E_NOTIMPL;
    }
    virtual HRESULT GetPageRect(RECT*) { return E_NOTIMPL; }
    // Point, tolerance, page, WalkFlags (with nextHit: behind the given object), the object, what of it was hit.
    virtual HRESULT HitTest(const POINT*, int, int, uint32_t, tagOBJECTDATA*, intptr_t*) { return E_NOTIMPL; }
    virtual HRESULT GetObjectBounds(const tagOBJECTDATA*, RECT*, RECT*, RECT*) { return E_NOTIMPL; }
    virtual HRESULT GetObjectImplementation(const tagOBJECTDATA*, IUnknown**) { return E_NOTIMPL; }
    virtual HRESULT RefreshTools() { return E_NOTIMPL; }
    virtual HRESULT OnCoreNotify(uint32_t, const void*) { return E_NOTIMPL; }
    virtual HRESULT CreateObjectEnum(int, int, IVnxEnumObjects**) { return E_NOTIMPL; } // page, layer
};

// How a document meets files, streams and data objects. Filters read and write them; their records pass through
// targets, which number styles anew on the way.
class IVnxDocumentFile : public IUnknown {
public:
    static constexpr IID iid = {0x0099CBF1, 0x343F, 0x11D3, {0x95, 0x38, 0x00, 0x4F, 0x4E, 0x01, 0xA5, 0x2F}};
    virtual HRESULT PutRecord(tagVNXTRANSPORTHEADER*, uint32_t, CRecordTarget*) { return E_NOTIMPL; }
    enum TargetOptions : uint32_t { mapped = 1, fetching = 2, renumbering = 4, knowsBuiltIn = 8 };
    virtual HRESULT CreateTarget(IVnxRecordSink*, IVnxStyleList*, CRecordTarget**, uint32_t) { return E_NOTIMPL; }
    virtual HRESULT CreateImportTarget(CRecordTarget**) { return E_NOTIMPL; }
    virtual HRESULT CreateWriteTarget(IVnxRecordSink*, CRecordTarget**) { return E_NOTIMPL; }
    virtual HRESULT CreateMappedImportTarget(CRecordTarget**) { return E_NOTIMPL; }
    virtual HRESULT FreeTarget(CRecordTarget*) { return E_NOTIMPL; }
    virtual HRESULT SetTargetOption(CRecordTarget*, int, intptr_t) { return E_NOTIMPL; }
    virtual HRESULT GetCurrentRecord(CRecordTarget*, tagVNXTRANSPORTHEADER**) { return E_NOTIMPL; }

    // S_FALSE, and nothing is open: an empty drawing file, which stands for a new document.
    enum OpenMode : uint32_t { toImport = 0, toOpen = 1 };
    virtual HRESULT OpenFile(intptr_t, const char*, IVnxProgress*, tagVNXOPENRECORD*, uint32_t) { return E_NOTIMPL; }
    virtual HRESULT OpenStream(intptr_t, IUnknown*, IVnxProgress*, tagVNXOPENRECORD*, intptr_t) { return E_NOTIMPL; }
    // Closes it too. The sink may be null, for the document itself; then ids and values of options for the filter.
    virtual HRESULT ImportPages(tagVNXOPENRECORD*, IVnxRecordSink*, const int*, const intptr_t*, int) {
        return E_NOTIMPL;
    }
    virtual HRESULT CloseRead(tagVNXOPENRECORD*) { return E_NOTIMPL; }
    // What is written takes its place with EndWrite, whose failure leaves the old file.
    virtual HRESULT BeginWriteFile(const CLSID&, intptr_t, const char*, IVnxProgress*, tagVNXWRITERECORD*, int,
                                   const SIZE*, bool) {
        return E_NOTIMPL;
    }
    virtual HRESULT BeginWriteStream(const CLSID&, intptr_t, IUnknown*, IVnxProgress*, tagVNXWRITERECORD*, int,
                                     const SIZE*, bool) {
        return E_NOTIMPL;
    }
    virtual HRESULT EndWrite(tagVNXWRITERECORD*) { return E_NOTIMPL; }
    virtual HRESULT CloseWrite(tagVNXWRITERECORD*) { return E_NOTIMPL; }

    // The selection. Options may be null everywhere: then they are the user's.
    virtual HRESULT CopyToClipboard(const tagVNXCOPYOPTIONS* options) = 0;
    virtual HRESULT CreateDataObject(IDataObject**, const tagVNXCOPYOPTIONS*) { return E_NOTIMPL; } // or adds to one
    virtual HRESULT CanPaste(IDataObject*) { return E_NOTIMPL; }                                    // S_FALSE: no
    // To a page and a layer (-1: the active one), or where a view shows that point. A failure leaves nothing behind.
    virtual HRESULT Paste(int, int, IDataObject*, intptr_t, const tagVNXCOPYOPTIONS*) { return E_NOTIMPL; }
    virtual HRESULT PasteIntoView(IVnxView*, IDataObject*, const POINT*, intptr_t, const tagVNXCOPYOPTIONS*) {
        return E_NOTIMPL;
    }
    virtual HRESULT ImportFileAt(intptr_t, const char*, IVnxProgress*, CRecordTarget*, const RECT*,
                                 const tagVNXOPENRECORD*) {
        return E_NOTIMPL;
    }
    virtual HRESULT ExportFile(const char*, int, bool, intptr_t, const int*, const intptr_t*, int) { return E_NOTIMPL; }
    // The view and the point may be null. S_FALSE for an empty drawing file: the document stays empty.
    virtual HRESULT ImportFileIntoView(IVnxView* view, const char* path, const POINT* at, bool keepLayers,
                                       int reserved) = 0;
    virtual HRESULT SaveFile(const char*, bool, const int*, const intptr_t*, int) {
        return E_NOTIMPL;
    } // clears "modified"
};

class IVnxDocumentViews : public IUnknown {
public:
    static constexpr IID iid = {0x99CB2622, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    virtual HRESULT CreateView(IVnxView** view, HWND window, int flags) = 0;
    enum Command { beginUpdate = 1, endUpdate = 2, leaveDatabase = 8, enterDatabase = 9 }; // pairs, which may nest
    virtual HRESULT SendCommand(IVnxView*, int, void*) { return E_NOTIMPL; } // to all but this view: code, data
    virtual HRESULT SetViewsRedrawQuality(int) { return E_NOTIMPL; }
    // Each result may be null. S_FALSE, position 0 and no view behind the last one.
    virtual HRESULT GetFirstView(uint32_t*, IVnxView**) { return E_NOTIMPL; }
    virtual HRESULT GetNextView(uint32_t*, IVnxView**) { return E_NOTIMPL; }
    virtual HRESULT FindViewByWindow(HWND, IVnxView**) { return E_NOTIMPL; } // S_FALSE: there is none
    // Of all views, also of those that are made later.
    virtual HRESULT SetDrawStateBits(uint32_t) { return E_NOTIMPL; }
    virtual HRESULT ClearDrawStateBits(uint32_t) { return E_NOTIMPL; }
    virtual HRESULT UpdatePage(int, const RECT*) { return E_NOTIMPL; } // -1: whatever they show; null: all of it
    virtual HRESULT UpdateAllViews() { return E_NOTIMPL; }
    virtual HRESULT BroadcastCoreNotify(uint32_t, const void*) { return E_NOTIMPL; }
};

struct tagVNXZOOMSTATE {
    uint32_t flags = 0;
    RECT shown;
};
static_assert(sizeof(tagVNXZOOMSTATE) == 20);

// Shows one page of a document in a window, drawn by a thread of its own.
class IVnxView : public IUnknown {
public:
    static constexpr IID iid = {0x99CB2616, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    virtual HRESULT Command(int code, void* data) = 0; // 1 and 2 bracket a set of changes
    virtual HRESULT GetDeviceType(tagVNXDEVICERECORD* device) = 0;
    virtual HRESULT SetDeviceType(const tagVNXDEVICERECORD* device) = 0;
    virtual HRESULT SetDrawState(uint32_t state) = 0;
    virtual HRESULT SetCurrentPage(int page) = 0; // 1 is the first page
    virtual HRESULT GetCurrentPage(int* page) = 0;
    virtual HRESULT SetClient(const RECT* client) = 0;
    enum ZoomMode : int {
        wholeSheet = 0,
        wholePage = 1,
        allObjects = 3,
        pageContents = 4, // the page when it has none
        selectedObjects = 5,
        zoomIn = 6,
        zoomOut = 7,
        previousZoom = 8,
        zoomInAt = 9, // with a point of the document, as the next one
        zoomOutAt = 11,
        zoomToRectangle = 13, // RECT
        fourTimesAt = 14,     // with a point; a second time the page again, as the next one
        twiceAt = 15,
        zoomToState = 16, // tagVNXZOOMSTATE
    };
    virtual HRESULT Zoom(int mode, void* data) = 0;
    // Shows again what was drawn last. In pixels; null: everything.
    virtual HRESULT Update(const RECT* area, HRGN region) = 0;
    virtual HRESULT GetZoomState(tagVNXZOOMSTATE*) { return E_NOTIMPL; }
    virtual HRESULT GetDrawState(uint32_t*) { return E_NOTIMPL; }
    virtual HRESULT SetRedrawQuality(int) { return E_NOTIMPL; }
    virtual HRESULT SetOrigin(const POINT*) { return E_NOTIMPL; } // of the document, absolute
    virtual HRESULT OnCoreNotify(uint32_t, const void*) { return E_NOTIMPL; }

    virtual HRESULT GetDocument(IVnxDocument**) { return E_NOTIMPL; }
    virtual HRESULT GetHWND(HWND*) { return E_NOTIMPL; }
    virtual HRESULT GetClient(RECT*) { return E_NOTIMPL; }
    virtual HRESULT GetViewUIManager(IVnxUIManager**, bool) { return E_NOTIMPL; } // make one when there is none yet
    virtual HRESULT GetDefaultMapper(IVnxMapper**) { return E_NOTIMPL; }
    virtual HRESULT CreateViewMapper(IVnxMapper**, bool) { return E_NOTIMPL; } // one that follows the view, or not
    virtual HRESULT GetDeviceDC(HDC*) { return E_NOTIMPL; }
    virtual HRESULT ReleaseDeviceDC(HDC) { return E_NOTIMPL; }
    virtual HRESULT GetDrawContext(IVnxDrawContext**, uint32_t, HDC) { return E_NOTIMPL; }
    virtual HRESULT ReleaseDrawContext(IVnxDrawContext*) { return E_NOTIMPL; }
    // Draws that part of the document again, in the background; null: all that is shown.
    virtual HRESULT DrawDocument(const RECT*) { return E_NOTIMPL; }
    virtual HRESULT Synchronize() { return E_NOTIMPL; }                   // returns when everything is drawn and shown
    virtual HRESULT ScrollBy(const SIZE*, uint32_t) { return E_NOTIMPL; } // pixels
    virtual HRESULT ScrollEnd() { return E_NOTIMPL; }
    // The windows, and which of their bars scroll the view; a window may be null.
    virtual HRESULT EnableScroll(HWND, int, HWND, int) { return E_NOTIMPL; }
    virtual HRESULT ProcessMessage(const MSG*) { return E_NOTIMPL; } // S_OK: it was for the view; else S_FALSE
};

// Maps between document units (1/25400 inch) and the pixels of a view. The matrices may be null; "before" acts first.
class IVnxMapper : public IUnknown {
public:
    static constexpr IID iid = {0xC5AFE461, 0x5203, 0x11D2, {0x99, 0x7E, 0x00, 0x4F, 0x49, 0x03, 0xAB, 0x62}};
    using Matrix = tagTRANSFORMMATRIX2D;
    enum Flags : uint32_t {
        toDocument = 1,     // else from document to view
        vectors = 2,        // without the origins
        boundingBox = 4,    // the first rectangle only: the box around its four mapped corners
        enlarge = 8,        // with toDocument: the first rectangle grows by 1 on every side
        firstIsY = 0x10,    // of coordinates: the first value is a y, else an x
        alternateXY = 0x20, // of coordinates: x and y take turns
    };
    virtual HRESULT CreateChildMapper(IVnxMapper** child, bool independent) = 0;
    virtual HRESULT TransformPoints(const POINT* source, POINT* target, uint32_t count, const Matrix* before,
                                    const Matrix* after, uint32_t flags) = 0;
    virtual HRESULT TransformPointsToFloat(const POINT* source, tagFPOINT* target, uint32_t count, const Matrix* before,
                                           const Matrix* after, uint32_t flags) = 0;
    virtual HRESULT TransformRects(const RECT* source, RECT* target, uint32_t count, const Matrix* before,
                                   const Matrix* after, uint32_t flags) = 0;
    virtual HRESULT TransformRectsToFloat(const RECT* source, tagFRECT* target, uint32_t count, const Matrix* before,
                                          const Matrix* after, uint32_t flags) = 0;
    virtual HRESULT TransformMegaline(const tagMEGAPPLINE* source, tagMEGAPPLINE** copy, const Matrix* before,
                                      const Matrix* after, uint32_t flags) = 0;
    virtual HRESULT TransformMegalineInplace(tagMEGAPPLINE* outline, const Matrix* before, const Matrix* after,
                                             uint32_t flags) = 0;
    virtual HRESULT TransformMegalineToFloat(const tagMEGAPPLINE* source, tagFMEGAPPLINE** copy, const Matrix* before,
                                             const Matrix* after, uint32_t flags) = 0;
    virtual HRESULT TransformFMegalineInplace(tagFMEGAPPLINE* outline, const Matrix* before, const Matrix* after,
                                              uint32_t flags) = 0;
    virtual HRESULT FreeMegaline(tagMEGAPPLINE* copy) = 0;
    virtual HRESULT FreeMegaline(tagFMEGAPPLINE* copy) = 0;
    virtual HRESULT ScaleCoordinates(const int32_t* source, int32_t* target, uint32_t count, uint32_t flags) = 0;
    virtual HRESULT ScaleCoordinatesToFloat(const int32_t* source, float* target, uint32_t count, uint32_t flags) = 0;
    // Moves the point to the next step of the rounding grid. S_FALSE when nothing was to be rounded.
    virtual HRESULT RoundPoint(const POINT* in, POINT* out, POINT* delta, bool roundX, bool roundY) = 0;
    virtual HRESULT GetRoundingOrigin(POINT* origin) = 0;
    virtual HRESULT ModifyMapping(const Matrix* before, const Matrix* after, const POINT* documentShift,
                                  const POINT* viewShift, float factor) = 0;
    virtual HRESULT SaveRestoreState(bool push) = 0;
};

#pragma GCC visibility pop
