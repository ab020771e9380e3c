// The views of a drawing. Each shows one page in a window and has its own drawing thread.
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

// What a view shows besides the objects. It is derived from the document's settings and changed in all views together.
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
    showToolMarks = 0x20000, // separate for each view
    usualDrawState = 0x1 | showGeometry | showGuidelines | showMasterPage | showToolMarks,
};

#pragma GCC visibility push(default)

class IVnxView : public IUnknown {
public:
    static constexpr IID iid = {0x99CB2616, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    virtual HRESULT GetDocument(IVnxDocument** document) = 0;
    // With `create`, it is created if necessary.
    virtual HRESULT GetViewUIManager(IVnxUIManager** manager, bool create) = 0;
    // S_OK: the view has handled the message; otherwise S_FALSE.
    virtual HRESULT ProcessMessage(const MSG* message) = 0;
    enum CommandCode : int {
        // From beginUpdate to endUpdate, changes are collected, and the view paints only on request, so that tools can
        // draw over it and remove that again; these pairs may be nested. From leaveDatabase to enterDatabase, the view
        // doesn't access the document.
        beginUpdate = 1,
        endUpdate = 2,
        leaveDatabase = 8,
        enterDatabase = 9,
        // applies to the document's pages on paper and in metafiles
        drawTextAsCurves = 13,
        drawTextAsText = 14
    };
    virtual HRESULT Command(int code, void* data) = 0;
    virtual HRESULT OnCoreNotify(uint32_t code, const void* record) = 0;

    // ---- how it is drawn ----
    virtual HRESULT GetDeviceType(DrawDevice* device) = 0;
    virtual HRESULT SetDeviceType(const DrawDevice* device) = 0;
    virtual HRESULT SetDrawState(uint32_t state) = 0; // DrawStateBit flags
    virtual HRESULT GetDrawState(uint32_t* state) = 0;
    // The bits that the document's settings control from now on; initially all.
    virtual HRESULT SetDrawStateBitsCtrlFilter(uint32_t bits) = 0;
    virtual HRESULT GetDrawStateBitsCtrlFilter(uint32_t* bits) = 0;
    virtual HRESULT SetRedrawQuality(int quality) = 0; // a DrawDevice::Quality

    // ---- what it shows ----
    virtual HRESULT SetCurrentPage(int page) = 0; // 1 is the first page
    virtual HRESULT GetCurrentPage(int* page) = 0;
    virtual HRESULT GetHWND(HWND* window) = 0;
    virtual HRESULT SetClient(const RECT* client) = 0; // the part of the window that the view covers
    virtual HRESULT GetClient(RECT* client) = 0;
    virtual HRESULT SetOrigin(const POINT* origin) = 0; // in absolute coordinates of the document
    enum ZoomMode : int {
        wholeSheet = 0,
        wholePage = 1,
        allObjects = 3,
        pageContents = 4, // the whole page if it is empty
        selectedObjects = 5,
        zoomIn = 6,
        zoomOut = 7,
        previousZoom = 8,
        zoomInAt = 9, // at a point of the document, like the next one
        zoomOutAt = 11,
        zoomToRectangle = 13, // with a RECT
        fourTimesAt = 14,     // at a point; the second time it shows the page again, like the next one
        twiceAt = 15,
        zoomToState = 16, // with a tagVNXZOOMSTATE
    };
    virtual HRESULT Zoom(int mode, void* data) = 0;
    virtual HRESULT GetZoomState(tagVNXZOOMSTATE* state) = 0;
    // Between beginUpdate and endUpdate, the uncovered area is drawn immediately.
    virtual HRESULT ScrollBy(const SIZE* pixels, uint32_t flags) = 0;
    virtual HRESULT ScrollEnd() = 0;
    // The windows with the scroll bars, and which of their bars scroll the view. A window may be null.
    virtual HRESULT EnableScroll(HWND horizontal, int horizontalBar, HWND vertical, int verticalBar) = 0;
    virtual HRESULT GetDefaultMapper(IVnxMapper** mapper) = 0;
    // If `follows` is false, the mapper keeps the current state of the view.
    virtual HRESULT CreateViewMapper(IVnxMapper** mapper, bool follows) = 0;

    // ---- drawing ----
    // Copies the last drawing to the window; in pixels; null: everything.
    virtual HRESULT Update(const RECT* area, HRGN region) = 0;
    // Draws again in the background; in document units; null: everything.
    virtual HRESULT DrawDocument(const RECT* area) = 0;
    virtual HRESULT Synchronize() = 0;        // returns when everything was drawn and is visible
    virtual HRESULT GetDeviceDC(HDC* dc) = 0; // a context of its window, to draw over the view
    virtual HRESULT ReleaseDeviceDC(HDC dc) = 0;
    virtual HRESULT GetDrawContext(IVnxDrawContext** context, uint32_t kind, HDC dc) = 0;
    virtual HRESULT ReleaseDrawContext(IVnxDrawContext* context) = 0;
};

// All views of a document.
class IVnxDocumentViews : public IUnknown {
public:
    static constexpr IID iid = {0x99CB2622, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    // `view` may be null. At the end it returns S_FALSE, position 0 and no view.
    virtual HRESULT GetFirstView(uint32_t* position, IVnxView** view) = 0;
    virtual HRESULT GetNextView(uint32_t* position, IVnxView** view) = 0;
    // Code: IVnxView::CommandCode; `skip` may be null.
    virtual HRESULT SendCommand(IVnxView* skip, int code, void* data) = 0;
    virtual HRESULT CreateView(IVnxView** view, HWND window, int flags) = 0;
    // Also applies to views that are created later, like the next function.
    virtual HRESULT SetDrawStateBits(uint32_t bits) = 0;
    virtual HRESULT ClearDrawStateBits(uint32_t bits) = 0;
    virtual HRESULT SetViewsRedrawQuality(int quality) = 0;
    virtual HRESULT FindViewByWindow(HWND window, IVnxView** view) = 0; // S_FALSE if there is none
    virtual HRESULT UpdatePage(int page, const RECT* area) = 0; // page -1: in all views; area null: the whole page
    virtual HRESULT UpdateAllViews() = 0;
    virtual HRESULT BroadcastCoreNotify(uint32_t code, const void* record) = 0;
};

#pragma GCC visibility pop
