// The interfaces for other programs to show a document in windows. Query the document for IV3Views.
//
// A window that shows a view must pass its messages to IV3View::ProcessMessage() and call IV3View::Update() to paint.
// Positions in a window are in pixels; for positions on the rulers a mapper must be given. All calls must be made on
// the main thread, which also receives the notifications.
#pragma once

#include "common/drawing/draw_device.h"
#include "platform/base/message.h"
#include "platform/graphics/gdi.h"
#include "platform/objects/unknown.h"
#include "v3_engine/geometry/mapper.h"

// The parts of a view besides the objects.
namespace V3Draw {
enum Flag : uint32_t {
    frame = 0x10,
    registrationMarks = 0x20, // these marks and the colour bars are printer's marks around the page
    cropMarks = 0x40,
    pageInformation = 0x80,
    dateAndTime = 0x100,
    gridDots = 0x200,
    gridLines = 0x400,
    guides = 0x800,
    masterGuides = 0x1000,
    colorBars = 0x2000,
    selection = 0x4000,
    handles = 0x8000, // the marks of the editor
    usual = 0x1 | frame | masterGuides | selection,
};
}

struct V3DrawState { // when read, each field is 0 or the value of its flag
    int32_t selection = 0, frame = 0, registration = 0, crop = 0, information = 0, date = 0, dots = 0, guides = 0;
    int32_t colors = 0;
};

// The steps are set by the caller, in pixels; 0: default. All other fields are returned in document units.
struct V3ScrollData {
    struct Steps {
        int32_t page = 0, line = 0;
    };
    Steps verticalPixels, horizontalPixels;
    int32_t scrollsHorizontally = 0, scrollsVertically = 0;
    struct Axis {
        int32_t first = 0, last = 0, page = 1, line = 1, visible = 1;
    };
    Axis horizontal, vertical;
    POINT position;
};
static_assert(sizeof(V3ScrollData) == 18 * 4);

struct V3ZoomPlace { // each zoom code uses one of the fields, or none
    RECT rect;       // pixels
    POINT point;
};
struct V3ZoomRecord {
    uint32_t reserved = 0;
    V3ZoomPlace place;
    uint32_t reserved2 = 0;
    RulerRect ruler;
    uint32_t reserved3[4] = {};
    int32_t unit = 0; // CV3Unit::Code
};

// Notified of the activities of a view. Regions are in pixels, and valid during the call only.
class IV3ViewSink : public IUnknown {
public:
    virtual void OnAreaQueued(HRGN) {}   // the area will be drawn
    virtual void OnAreaRequeued(HRGN) {} // the area will be drawn again, since it has changed while it was being drawn
    virtual void OnPauseRequested() {}
    virtual void OnResumeRequested() {}
    // Called before and after each change of the window, for hosts that draw over it. "Quick": shows what is already
    // drawn; the other two: shows new contents.
    virtual void OnBeginQuickFlush(HRGN) {}
    virtual void OnEndQuickFlush(HRGN) {}
    virtual void OnBeginFlush(HRGN) {}
    virtual void OnEndFlush(HRGN) {}
    virtual void OnThreadPaused() {}
    virtual void OnThreadResumed() {}
    virtual void OnDrawingDone(HRGN) {}
};

class IV3View : public IUnknown {
public:
    // The drawing library has other interfaces with the same two identifiers. That causes no conflict, since its
    // objects are never queried for these.
    static constexpr IID iid = {0x99CB2616, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    static constexpr IID secondIid = {0x99CB2621, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};

    enum ZoomCode : int {
        zoomAll = 0,
        zoomPage = 1, // like zoomAll, it adapts to the size of the window
        zoomPageObjects = 2,
        zoomSelection = 3,
        zoomIn = 4,
        zoomInAt = 5,
        zoomOut = 6,
        zoomOutAt = 7,        // zooms out, but returns E_NOTIMPL
        zoomRectWithEdge = 8, // with a margin
        zoomRect = 9,
        zoomBack = 10, // switches between the last two places
        zoomRulerRect = 12,
        zoomIn4At = 13,
        zoomPageOnce = 14, // doesn't adapt when the window's size changes
    };

    virtual HRESULT SetCurrentPage(int page) = 0; // 0 is the master page
    virtual HRESULT SetClient(const RECT* client) = 0;
    virtual HRESULT ScrollBy(const SIZE* way, bool inDocumentUnits) = 0;
    virtual HRESULT ScrollEnd() = 0;
    virtual HRESULT GetScrollData(V3ScrollData* data) = 0;
    virtual HRESULT Zoom(int code, const V3ZoomPlace* place) = 0; // code: up to zoomBack
    virtual HRESULT Update(const RECT* area, HRGN region) = 0;    // paints what is already drawn; null: the whole view
    virtual HRESULT UpdateAll(const RECT* area, HRGN region) = 0; // the same, and draws the page again
    virtual HRESULT SetDrawState(const V3DrawState* state) = 0;
    virtual HRESULT GetDrawState(V3DrawState* state) = 0;
    enum Pause : int { pause = 1, resume = 2 };
    virtual HRESULT PauseDrawing(int kind, int reserved) = 0; // calls are counted
    virtual HRESULT GetCurrentPage(int* page) = 0;
    virtual HRESULT SetDrawFlags(uint32_t flags) = 0; // V3Draw::Flag; only flags in the mask are changed
    virtual HRESULT GetDrawFlags(uint32_t* flags) = 0;
    virtual HRESULT SetDrawFlagsMask(uint32_t mask) = 0;
    virtual HRESULT GetDrawFlagsMask(uint32_t* mask) = 0;
    virtual HRESULT SetDeviceParams(const DrawDevice* device) = 0;
    virtual HRESULT GetDeviceParams(DrawDevice* device) = 0;
    // Draws the page again, and shows it when that is done. A rectangle requires the mapper for its coordinates.
    virtual HRESULT Redraw(const CV3Mapper* mapper, const RulerRect* rect, HRGN region) = 0;
    // Invalidates the window. update: paints it at once; redraw: also draws the page again.
    struct Invalidation {
        bool update = false, erase = false, redraw = false;
    };
    virtual HRESULT InvalidateSelection(bool onlySelection, Invalidation how) = 0;
    virtual HRESULT InvalidateWindow(const CV3Mapper* mapper, const RulerRect* rect, Invalidation how) = 0;
    virtual HRESULT ZoomCommand(int code, const V3ZoomRecord* record) = 0;
    virtual HRESULT Advise(IV3ViewSink* sink, uint32_t* cookie) = 0; // only one sink at a time
    virtual HRESULT Unadvise(uint32_t cookie) = 0;
    // Convert between pixels and the coordinates of the mapper's rulers. Sizes are independent of the rulers' origin.
    virtual HRESULT MapRulerPoint(POINT* pixel, double (*point)[2], const CV3Mapper* mapper, bool toRuler) = 0;
    virtual HRESULT MapRulerRect(RECT* pixels, RulerRect* rect, const CV3Mapper* mapper, bool toRuler) = 0;
    virtual HRESULT MapUnitPoint(SIZE* pixels, double (*size)[2], const CV3Mapper* mapper, bool toUnits) = 0;
    // The edges of the window that the view doesn't use.
    virtual HRESULT SetMargins(const RECT& margins, bool apply) = 0;
    virtual HRESULT SetScrollBars(HWND horizontal, int horizontalBar, HWND vertical, int verticalBar) = 0;
    virtual HRESULT ProcessMessage(const MSG* message) = 0; // S_FALSE: the window must handle the message as usual
};

// The views of a document.
class IV3Views : public IUnknown {
public:
    static constexpr IID iid = {0x99CB2622, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};

    // Null starts with the first one. Returns S_FALSE and null behind the last one.
    virtual HRESULT GetNextView(IV3View* current, IV3View** next, bool forward) = 0;
    virtual HRESULT RedrawAll(const CV3Mapper* mapper, const RulerRect* rect) = 0;
    virtual HRESULT InvalidatePageViews(bool onlyCurrentPage, IV3View::Invalidation how) = 0;
    virtual HRESULT InvalidateViewsOfPage(const CV3Mapper* mapper, const RulerRect* rect, int page,
                                          IV3View::Invalidation how) = 0;
    virtual HRESULT NotifyOthers(IV3View* sender, int kind) = 0; // kind: IV3View::Pause
    virtual HRESULT CreateView(IV3View** view, HWND window) = 0;
    virtual HRESULT SetDrawFlagsAll(uint32_t flags) = 0;
    virtual HRESULT ClearDrawFlagsAll(uint32_t flags) = 0;
};
