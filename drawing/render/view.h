// A view: one page of a document in a window. A thread of its own draws what has changed into memory; the window shows
// it when it is complete, so that nothing flickers.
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

// On the document's thread, as the document itself.
class CPaint final : public Component<IVnxView> {
public:
    CPaint(CKWDoc& document, HWND window, const RECT* area);

    CMapper* GetCMapper() const { return mapper.get(); } // borrowed
    uint32_t Release() override;                         // leaves the document's list with the last user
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
        std::shared_ptr<Canvas> canvas; // null: it was stopped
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
    void holdTools(uint32_t code); // off the view, until request() finds that all is shown
    void mapPlace();
    void moveTo(const ViewPlace& next);
    bool scrollPicture(const SIZE& pixels); // false: there is none
    void drawAgain(const RECT* part);       // in pixels; null: all
    void request();
    bool canDraw() const;
    void drawNext();
    void stopDrawing(); // it is still to be done
    HRESULT drawAtOnce();
    static Drawn draw(const ViewScene& scene, const RECT& part, DatabaseGate& gate, const std::stop_token& stop);
    bool take(const Drawn& drawn);
    void showNews();
    void show(HDC dc, const RECT& part);
    void drawFeedback(HDC dc);
    RECT toView(const RECT& area) const;
    RECT boundsOf(int walkFlags) const; // of the objects on the page
    void updateScrollBars();
    HRESULT scrollTo(const ScrollBar& bar, bool isVertical, int request);

    CKWDoc& document;
    const Holder<IUnknown> owner; // keeps the document
    const HWND window;
    DrawDevice device;
    uint32_t drawState = usualDrawState;
    uint32_t settingsBits = ~0u; // of it, that follow the document
    int page = 1;
    ViewPlace view;
    const std::unique_ptr<CMapper> mapper;
    Holder<IVnxUIManager> manager;
    ScrollBar bars[2];

    int updates = 0; // open pairs of commands: nothing is drawn before their end, and what comes late isn't shown
    bool isClosed = false, isLeaving = false;
    bool isAway = false; // the document is changing
    bool holdsTools = false;
    std::unique_ptr<Canvas> picture; // with the size of the client area
    DirtyAreas dirty;                // of it, not drawn yet
    DirtyAreas news;                 // of it, not shown yet
    RECT underway;                   // what the thread is drawing
    static constexpr int allRows = 1 << 20;
    int mostRows = allRows; // that are drawn at a time
    DatabaseGate gate;
    WorkQueue queue{"DrawingView", 1};
    LatestRequest latest{queue};
};
