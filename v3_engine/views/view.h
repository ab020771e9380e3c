// A view shows one page of a document in a window. Its thread draws what has changed into memory. The window shows the
// result when it is complete, or in pieces if that takes long.
#pragma once

#include <memory>

#include "drawing/painting/canvas.h"
#include "drawing/painting/dirty_areas.h"
#include "drawing/render/database_gate.h"
#include "platform/base/latest_request.h"
#include "platform/objects/component.h"
#include "v3_engine/document/document.h"
#include "v3_engine/editing/edit_input.h"
#include "v3_engine/painting/page_painter.h"
#include "v3_engine/views/interfaces.h"

class V3ViewScene;

// Used on the same thread as the document.
class CV3View final : public Component<IV3View>, public CV3DocumentListener, public V3EditView {
public:
    // Adds itself to `views`, and removes itself in the destructor.
    CV3View(CV3Document& document, std::vector<CV3View*>& views, HWND window);

    HRESULT QueryInterface(const IID& id, void** out) override;
    HRESULT SetCurrentPage(int number) override;
    HRESULT GetCurrentPage(int* number) override;
    HRESULT SetDrawState(const V3DrawState* state) override;
    HRESULT GetDrawState(V3DrawState* state) override;
    HRESULT SetDrawFlags(uint32_t to) override;
    HRESULT GetDrawFlags(uint32_t* out) override;
    HRESULT SetDrawFlagsMask(uint32_t mask) override;
    HRESULT GetDrawFlagsMask(uint32_t* mask) override;
    HRESULT SetDeviceParams(const DrawDevice* record) override;
    HRESULT GetDeviceParams(DrawDevice* record) override;
    HRESULT PauseDrawing(int kind, int reserved) override;
    HRESULT Advise(IV3ViewSink* to, uint32_t* cookie) override;
    HRESULT Unadvise(uint32_t cookie) override;

    HRESULT Update(const RECT* area, HRGN region) override;
    HRESULT UpdateAll(const RECT* area, HRGN region) override;
    HRESULT Redraw(const CV3Mapper* unit, const RulerRect* rect, HRGN region) override;
    HRESULT InvalidateSelection(bool onlySelection, Invalidation how) override;
    HRESULT InvalidateWindow(const CV3Mapper* unit, const RulerRect* rect, Invalidation how) override;

    HRESULT SetClient(const RECT* client) override;
    HRESULT SetMargins(const RECT& to, bool apply) override;
    HRESULT SetScrollBars(HWND horizontal, int horizontalBar, HWND vertical, int verticalBar) override;
    HRESULT ScrollBy(const SIZE* way, bool inDocumentUnits) override;
    HRESULT ScrollEnd() override;
    HRESULT GetScrollData(V3ScrollData* data) override;
    HRESULT Zoom(int code, const V3ZoomPlace* at) override;
    HRESULT ZoomCommand(int code, const V3ZoomRecord* record) override;
    HRESULT MapRulerPoint(POINT* pixel, double (*point)[2], const CV3Mapper* unit, bool toRuler) override;
    HRESULT MapRulerRect(RECT* pixels, RulerRect* rect, const CV3Mapper* unit, bool toRuler) override;
    HRESULT MapUnitPoint(SIZE* pixels, double (*size)[2], const CV3Mapper* unit, bool toUnits) override;
    HRESULT ProcessMessage(const MSG* message) override;

    HWND GetWindow() const override { return window; }
    const CV3Mapper& GetMapper() const override { return mapper; }
    const std::shared_ptr<CV3PageNode>& GetPage() const override { return page; }
    void ScrollPixels(const SIZE& way) override { ScrollBy(&way, false); }

private:
    struct Drawn {
        std::shared_ptr<Canvas> canvas; // null if it was stopped
        uint32_t time = 0;              // milliseconds
    };
    struct ScrollBar {
        HWND window = nullptr;
        int bar = 0;
    };

    ~CV3View() override;
    void OnGridShown(bool shown, uint32_t style) override;
    void OnChanging() override;
    void OnChanged(const CV3PageNode* changed, const CV3Bounds& area) override;
    void OnMarksChanged() override { Update(nullptr, nullptr); }
    void stopOwnEditing();
    void stayOnPages();
    void pause();
    void resume();
    template <typename... Values>
    void tell(void (IV3ViewSink::*event)(Values...), const RECT& area = {}) const;

    V3ViewScene scene() const;
    void drawAgain(const RECT& part); // part: in pixels
    void request();
    void drawNext();
    static Drawn draw(const V3ViewScene& scene, const RECT& part, DatabaseGate& gate, const std::stop_token& stop);
    void take(const Result<Drawn>& drawn);
    void stopDrawing(); // the interrupted part is drawn later
    void showNews();
    void show(const RECT& part, HRGN region) const;
    // Converts an area of the document, with a margin for smooth edges and hairlines.
    RECT toPixels(const RECT& area) const;

    enum class Before { forget, keep }; // whether zoomBack returns to the place before the move
    template <typename Move>
    void moveTo(const Move& move, Before before = Before::keep);
    void followPlace(); // scrolls the mapper to `place`
    void makePicture(const PagePlace* former, const RECT& formerArea);
    void scrollPixels(const SIZE& way);
    void updateScrollBars();
    void scrollTo(bool isVertical, int request);

    const Holder<IUnknown> owner; // the document
    std::vector<CV3View*>& views; // all views of the document
    CV3DocData& data;
    const HWND window;
    DrawDevice device{.quality = DrawDevice::smooth};
    uint32_t flags = V3Draw::usual, flagsMask = ~0u;
    std::shared_ptr<CV3PageNode> page; // null until a page is set
    size_t pageIndex = 0;              // index of `page` before the present change of the document
    Holder<IV3ViewSink> sink;
    RECT margins;
    ScrollBar bars[2]; // the horizontal one first

    V3EditInput input;
    CV3Mapper mapper;
    PagePlace place; // the position of `mapper`, exact to the pixel also after many scrolls
    std::optional<CV3Mapper::ViewState> saved;

    int pauses = 0;
    bool isAway = false;             // the document is being changed, so it must not be read
    std::unique_ptr<Canvas> picture; // the drawn page, as large as the client area
    DirtyAreas dirty;                // parts of the picture that aren't drawn yet
    DirtyAreas news;                 // parts of the picture that the window doesn't show yet
    RECT underway;                   // the part that the thread is drawing
    RECT pass;                       // bounds of all parts that were requested since everything was drawn
    uint32_t lastShown = 0;          // GetTickCount() when the window was updated last
    int mostRows = 128;              // of the parts that are drawn at a time
    DatabaseGate gate;
    WorkQueue queue{"OldDrawingView", 1};
    LatestRequest latest{queue};
};
