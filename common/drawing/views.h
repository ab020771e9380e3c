// The views of a drawing: each shows one of its pages in a window, drawn by a thread of its own.
#pragma once

#include "platform/objects/unknown.h"

struct DrawDevice;
struct MSG;
class IVnxDocument;
class IVnxDrawContext;
class IVnxMapper;
class IVnxUIManager;

struct tagVNXZOOMSTATE {
    uint32_t flags = 0;
    RECT shown;
};
static_assert(sizeof(tagVNXZOOMSTATE) == 20);

// What a view shows besides the objects: it follows from the document's settings and is switched in all views at once.
enum DrawStateBit : uint32_t {
    showGeometry = 0x10, // the edge of the page
    showRegistrationMarks = 0x20,
    showCropMarks = 0x40,
    showPageInformation = 0x80,
    showDateAndTime = 0x100,
    showDots = 0x200,
    showLines = 0x400,
    showGuidelines = 0x800,
    showMasterGuidelines = 0x1000,
    showColorBars = 0x2000,
    showMasterPage = 0x10000,
    showToolMarks = 0x20000, // of each view alone
    usualDrawState = 0x1 | showGeometry | showGuidelines | showMasterPage | showToolMarks,
};

#pragma GCC visibility push(default)

class IVnxView : public IUnknown {
public:
    static constexpr IID iid = {0x99CB2616, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    virtual HRESULT GetDocument(IVnxDocument** document) = 0;
    virtual HRESULT GetViewUIManager(IVnxUIManager** manager, bool create) = 0; // make one when there is none yet
    virtual HRESULT ProcessMessage(const MSG* message) = 0; // S_OK: it was for the view; else S_FALSE
    enum CommandCode : int {
        // Pairs, which may nest: changes that are shown together, and the time that a view keeps off the document.
        // Before endUpdate a view paints only what somebody asks for, so tools can draw over it and take that away.
        beginUpdate = 1,
        endUpdate = 2,
        leaveDatabase = 8,
        enterDatabase = 9,
        // Of the document's pages on paper and in metafiles.
        drawTextAsCurves = 13,
        drawTextAsText = 14
    };
    virtual HRESULT Command(int code, void* data) = 0;
    virtual HRESULT OnCoreNotify(uint32_t code, const void* record) = 0;

    // ---- how it is drawn ----
    virtual HRESULT GetDeviceType(DrawDevice* device) = 0;
    virtual HRESULT SetDeviceType(const DrawDevice* device) = 0;
    virtual HRESULT SetDrawState(uint32_t state) = 0; // DrawStateBit
    virtual HRESULT GetDrawState(uint32_t* state) = 0;
    // The bits that the document's settings switch from now on. At first all.
    virtual HRESULT SetDrawStateBitsCtrlFilter(uint32_t bits) = 0;
    virtual HRESULT GetDrawStateBitsCtrlFilter(uint32_t* bits) = 0;
    virtual HRESULT SetRedrawQuality(int quality) = 0; // DrawDevice::Quality

    // ---- what it shows ----
    virtual HRESULT SetCurrentPage(int page) = 0; // 1 is the first page
    virtual HRESULT GetCurrentPage(int* page) = 0;
    virtual HRESULT GetHWND(HWND* window) = 0;
    virtual HRESULT SetClient(const RECT* client) = 0; // the part of the window that it covers
    virtual HRESULT GetClient(RECT* client) = 0;
    virtual HRESULT SetOrigin(const POINT* origin) = 0; // of the document, absolute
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
    virtual HRESULT GetZoomState(tagVNXZOOMSTATE* state) = 0;
    virtual HRESULT ScrollBy(const SIZE* pixels, uint32_t flags) = 0; // inside of an update all is there at once
    virtual HRESULT ScrollEnd() = 0;
    // The windows, and which of their bars scroll the view; a window may be null.
    virtual HRESULT EnableScroll(HWND horizontal, int horizontalBar, HWND vertical, int verticalBar) = 0;
    virtual HRESULT GetDefaultMapper(IVnxMapper** mapper) = 0;
    virtual HRESULT CreateViewMapper(IVnxMapper** mapper, bool follows) = 0; // or stays as the view is now

    // ---- drawing ----
    virtual HRESULT Update(const RECT* area, HRGN region) = 0; // shows what was drawn last. In pixels; null: everything
    virtual HRESULT DrawDocument(const RECT* area) = 0; // anew, in the background; in document units; null: everything
    virtual HRESULT Synchronize() = 0;                  // returns when everything is drawn and shown
    virtual HRESULT GetDeviceDC(HDC* dc) = 0;           // of its window, to draw over it
    virtual HRESULT ReleaseDeviceDC(HDC dc) = 0;
    virtual HRESULT GetDrawContext(IVnxDrawContext** context, uint32_t kind, HDC dc) = 0;
    virtual HRESULT ReleaseDrawContext(IVnxDrawContext* context) = 0;
};

// All views of a document.
class IVnxDocumentViews : public IUnknown {
public:
    static constexpr IID iid = {0x99CB2622, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    // Each result may be null. S_FALSE, position 0 and no view behind the last one.
    virtual HRESULT GetFirstView(uint32_t* position, IVnxView** view) = 0;
    virtual HRESULT GetNextView(uint32_t* position, IVnxView** view) = 0;
    virtual HRESULT SendCommand(IVnxView* skip, int code, void* data) = 0; // IVnxView::CommandCode; skip may be null
    virtual HRESULT CreateView(IVnxView** view, HWND window, int flags) = 0;
    virtual HRESULT SetDrawStateBits(uint32_t bits) = 0; // also of views that are made later, as the next one
    virtual HRESULT ClearDrawStateBits(uint32_t bits) = 0;
    virtual HRESULT SetViewsRedrawQuality(int quality) = 0;
    virtual HRESULT FindViewByWindow(HWND window, IVnxView** view) = 0; // S_FALSE: there is none
    virtual HRESULT UpdatePage(int page, const RECT* area) = 0;         // -1: whatever they show; null: all of it
    virtual HRESULT UpdateAllViews() = 0;
    virtual HRESULT BroadcastCoreNotify(uint32_t code, const void* record) = 0;
};

#pragma GCC visibility pop
