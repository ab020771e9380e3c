// Windows on a document of the earlier version, for callers from outside. Ask the document for IV3Views.
//
// A window that shows a view passes its messages to IV3View::ProcessMessage() and its paints to IV3View::Update().
// Places in a window are pixels; a mapper brings the rulers on which lengths are told. Everything is for the main
// thread, and so is what a sink hears.
#pragma once

#include "common/drawing/draw_device.h"
#include "platform/base/message.h"
#include "platform/graphics/gdi.h"
#include "platform/objects/unknown.h"
#include "v3_engine/geometry/mapper.h"

// What a view shows beside the objects.
namespace V3Draw {
enum Flag : uint32_t {
    frame = 0x10,
    registrationMarks = 0x20, // these and the colour bars are for printers, around the page
    cropMarks = 0x40,
    pageInformation = 0x80,
    dateAndTime = 0x100,
    gridDots = 0x200,
    gridLines = 0x400,
    guides = 0x800,
    masterGuides = 0x1000,
    colorBars = 0x2000,
    selection = 0x4000,
    handles = 0x8000, // of the object that is being edited
    usual = 0x1 | frame | masterGuides | selection,
};
}

struct V3DrawState { // switches; they are read back as their flags
    int32_t selection = 0, frame = 0, registration = 0, crop = 0, information = 0, date = 0, dots = 0, guides = 0;
    int32_t colors = 0;
};

// The steps are given in pixels, 0 for the usual ones; the rest is found, in document units.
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

struct V3ZoomPlace { // each for the codes that want it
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

// Hears what a view does. Regions are in pixels, and the view's.
class IV3ViewSink : public IUnknown {
public:
    virtual void OnAreaQueued(HRGN) {}   // it will be drawn
    virtual void OnAreaRequeued(HRGN) {} // again: it was being drawn when something in it changed
    virtual void OnPauseRequested() {}
    virtual void OnResumeRequested() {}
    // Around each change of the window, for those that draw over it: first what is there already, then what is new.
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
    // The drawing library knows other interfaces by the same two identifiers; its objects never come here.
    static constexpr IID iid = {0x99CB2616, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    static constexpr IID secondIid = {0x99CB2621, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};

    enum ZoomCode : int {
        zoomAll = 0,
        zoomPage = 1, // follows the window's size, as zoomAll
        zoomPageObjects = 2,
        zoomSelection = 3,
        zoomIn = 4,
        zoomInAt = 5,
        zoomOut = 6,
        zoomOutAt = 7,        // zooms out, and answers E_NOTIMPL
        zoomRectWithEdge = 8, // with room around it
        zoomRect = 9,
        zoomBack = 10, // to the place before, and there again
        zoomRulerRect = 12,
        zoomIn4At = 13,
        zoomPageOnce = 14, // and stays when the window's size changes
    };

    virtual HRESULT SetCurrentPage(int page) = 0; // 0 is the master page, 1 the first one
    virtual HRESULT SetClient(const RECT* client) = 0;
    virtual HRESULT ScrollBy(const SIZE* way, bool inDocumentUnits) = 0;
    virtual HRESULT ScrollEnd() = 0;
    virtual HRESULT GetScrollData(V3ScrollData* data) = 0;
    virtual HRESULT Zoom(int code, const V3ZoomPlace* place) = 0; // up to 10
    virtual HRESULT Update(const RECT* area, HRGN region) = 0;    // what is drawn already; null: everything
    virtual HRESULT UpdateAll(const RECT* area, HRGN region) = 0; // and draws it anew
    virtual HRESULT SetDrawState(const V3DrawState* state) = 0;
    virtual HRESULT GetDrawState(V3DrawState* state) = 0;
    enum Pause : int { pause = 1, resume = 2 };
    virtual HRESULT PauseDrawing(int kind, int reserved) = 0; // counted
    virtual HRESULT GetCurrentPage(int* page) = 0;
    virtual HRESULT SetDrawFlags(uint32_t flags) = 0; // V3Draw::Flag; only those of the mask change
    virtual HRESULT GetDrawFlags(uint32_t* flags) = 0;
    virtual HRESULT SetDrawFlagsMask(uint32_t mask) = 0;
    virtual HRESULT GetDrawFlagsMask(uint32_t* mask) = 0;
    virtual HRESULT SetDeviceParams(const DrawDevice* device) = 0;
    virtual HRESULT GetDeviceParams(DrawDevice* device) = 0;
    // Draws anew and shows it when it is done. Rectangles want a mapper, whose rulers they lie on.
    virtual HRESULT Redraw(const CV3Mapper* mapper, const RulerRect* rect, HRGN region) = 0;
    // Has the window painted, at once with "update"; with "redraw" the page is drawn anew there.
    struct Invalidation {
        bool update = false, erase = false, redraw = false;
    };
    virtual HRESULT InvalidateSelection(bool onlySelection, Invalidation how) = 0;
    virtual HRESULT InvalidateWindow(const CV3Mapper* mapper, const RulerRect* rect, Invalidation how) = 0;
    virtual HRESULT ZoomCommand(int code, const V3ZoomRecord* record) = 0;
    virtual HRESULT Advise(IV3ViewSink* sink, uint32_t* cookie) = 0; // one at a time
    virtual HRESULT Unadvise(uint32_t cookie) = 0;
    // Between pixels and the mapper's rulers; sizes don't know an origin.
    virtual HRESULT MapRulerPoint(POINT* pixel, double (*point)[2], const CV3Mapper* mapper, bool toRuler) = 0;
    virtual HRESULT MapRulerRect(RECT* pixels, RulerRect* rect, const CV3Mapper* mapper, bool toRuler) = 0;
    virtual HRESULT MapUnitPoint(SIZE* pixels, double (*size)[2], const CV3Mapper* mapper, bool toUnits) = 0;
    virtual HRESULT SetMargins(const RECT& margins, bool apply) = 0; // that the window keeps for itself
    virtual HRESULT SetScrollBars(HWND horizontal, int horizontalBar, HWND vertical, int verticalBar) = 0;
    virtual HRESULT ProcessMessage(const MSG* message) = 0; // S_FALSE: the window does what it always does
};

// All views of a document.
class IV3Views : public IUnknown {
public:
    static constexpr IID iid = {0x99CB2622, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};

    // From null on; S_FALSE and null behind the last one.
    virtual HRESULT GetNextView(IV3View* current, IV3View** next, bool forward) = 0;
    virtual HRESULT RedrawAll(const CV3Mapper* mapper, const RulerRect* rect) = 0;
    virtual HRESULT InvalidatePageViews(bool onlyCurrentPage, IV3View::Invalidation how) = 0;
    virtual HRESULT InvalidateViewsOfPage(const CV3Mapper* mapper, const RulerRect* rect, int page,
                                          IV3View::Invalidation how) = 0;
    virtual HRESULT NotifyOthers(IV3View* sender, int kind) = 0; // IV3View::Pause
    virtual HRESULT CreateView(IV3View** view, HWND window) = 0;
    virtual HRESULT SetDrawFlagsAll(uint32_t flags) = 0;
    virtual HRESULT ClearDrawFlagsAll(uint32_t flags) = 0;
};
