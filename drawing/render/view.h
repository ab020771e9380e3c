// A view shows a page of a document in a window. A thread of its own draws changed parts into a bitmap. The window is
// updated when these are complete, so that it doesn't flicker.
#pragma once

#include <memory>

#include "drawing/document/view_list.h"
#include "drawing/painting/canvas.h"
#include "drawing/painting/dirty_areas.h"
#include "drawing/render/database_gate.h"
#include "drawing/render/view_place.h"
#include "platform/base/latest_request.h"
#include "platform/objects/component.h"

class CMapper;
struct ViewScene;

// To be used on the document's thread only.
class CPaint final : public Component<IVnxView> {
public:
    CPaint(CKWDoc& document, HWND window, const RECT* area);

    CMapper* GetCMapper() const { return mapper.get(); } // borrowed
    uint32_t Release() override; // removes the view from the document's list when its last user releases it
    HRESULT Command(int code, void* data) override;
    HRESULT GetDocument(IVnxDocument** out) override;
    HRESULT GetHWND(HWND* out) override;
    HRESULT GetDeviceType(DrawDevice* device) override;
    HRESULT SetDeviceType(const DrawDevice* device) override;
    HRESULT SetDrawState(uint32_t state) override;
    HRESULT GetDrawState(uint32_t* state) override;
    HRESULT SetDrawStateBitsCtrlFilter(uint32_t bits) override;
    HRESULT GetDrawStateBitsCtrlFilter(uint32_t* bits) override;
    HRESULT SetRedrawQuality(int quality) override;
    HRESULT SetCurrentPage(int page) override;
    HRESULT GetCurrentPage(int* page) override;
    HRESULT SetClient(const RECT* client) override;
    HRESULT GetClient(RECT* client) override;
    HRESULT SetOrigin(const POINT* origin) override;
    HRESULT GetViewUIManager(IVnxUIManager** out, bool create) override;

    HRESULT Zoom(int mode, void* data) override;
    HRESULT GetZoomState(tagVNXZOOMSTATE* state) override;
    HRESULT ScrollBy(const SIZE* pixels, uint32_t flags) override;
    HRESULT ScrollEnd() override;
    HRESULT EnableScroll(HWND horizontal, int horizontalBar, HWND vertical, int verticalBar) override;
    HRESULT GetDefaultMapper(IVnxMapper** out) override;
    HRESULT CreateViewMapper(IVnxMapper** out, bool follows) override;

    HRESULT Update(const RECT* area, HRGN region) override;
    HRESULT DrawDocument(const RECT* area) override;
    HRESULT Synchronize() override;
    HRESULT GetDeviceDC(HDC* dc) override;
    HRESULT ReleaseDeviceDC(HDC dc) override;
    HRESULT GetDrawContext(IVnxDrawContext** out, uint32_t kind, HDC dc) override;
    HRESULT ReleaseDrawContext(IVnxDrawContext* context) override;
    HRESULT OnCoreNotify(uint32_t code, const void* record) override;
    HRESULT ProcessMessage(const MSG* message) override;

private:
    struct Drawn {
        std::shared_ptr<Canvas> canvas; // null: drawing was cancelled
        RECT part;
    };
    struct ScrollBar {
        HWND window = nullptr;
        int bar = 0;
    };

    ~CPaint() override;
    void activatePage(bool on);
    void tellClosed();
    void tell(uint32_t code);
    // Keeps tools from drawing on the view, until request() finds that everything is shown.
    void holdTools(uint32_t code);
    void mapPlace();
    void moveTo(const ViewPlace& next);
    bool scrollPicture(const SIZE& pixels); // false: there is no picture yet
    void drawAgain(const RECT* part);       // in pixels; null: everything
    void request();
    bool canDraw() const;
    void drawNext();
    void stopDrawing(); // the cancelled part remains in `dirty`
    HRESULT drawAtOnce();
    static Drawn draw(const ViewScene& scene, const RECT& part, DatabaseGate& gate, const std::stop_token& stop);
    bool take(const Drawn& drawn);
    void showNews();
    void show(HDC dc, const RECT& part);
    void drawFeedback(HDC dc);
    RECT toView(const RECT& area) const;
    RECT boundsOf(int walkFlags) const; // bounds of the page's objects
    void updateScrollBars();
    HRESULT scrollTo(const ScrollBar& bar, bool isVertical, int request);

    CKWDoc& document;
    const Holder<IUnknown> owner; // keeps the document alive
    const HWND window;
    DrawDevice device;
    uint32_t drawState = usualDrawState;
    uint32_t settingsBits = ~0u; // the bits of drawState that document settings control
    int page = 1;
    ViewPlace view;
    const std::unique_ptr<CMapper> mapper;
    Holder<IVnxUIManager> manager;
    ScrollBar bars[2];

    int updates = 0; // nesting of beginUpdate; above 0 nothing is drawn or shown
    bool isClosed = false, isLeaving = false;
    bool isAway = false; // the document is changing; it mustn't be read
    bool holdsTools = false;
    std::unique_ptr<Canvas> picture; // has the size of the client area
    DirtyAreas dirty;                // parts of it that must be drawn
    DirtyAreas news;                 // parts of it that are drawn, but not yet shown
    RECT underway;                   // the part that the thread is drawing
    static constexpr int allRows = 1 << 20;
    int mostRows = allRows; // maximum number of rows to draw at once
    DatabaseGate gate;
    WorkQueue queue{"DrawingView", 1};
    LatestRequest latest{queue};
};
