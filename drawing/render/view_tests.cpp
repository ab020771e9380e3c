// Tests for views in windows: they show the page, update it after changes, and don't read a document that is changing.
#include <gtest/gtest.h>

#include "common/drawing/layers.h"
#include "common/drawing/mapper.h"
#include "drawing/document/guidelines.h"
#include "drawing/document/notifications.h"
#include "drawing/document/undo.h"
#include "drawing/document/view_list.h"
#include "drawing/render/test_sheet.h"
#include "drawing/services/tool_events.h"
#include "platform/objects/component.h"
#include "platform/windows/test_window.h"

namespace {
// As in a COLORREF, red is in the lowest byte and blue in the highest of the three.
constexpr uint32_t white = 0xFFFFFF, red = 0x0000FF, blue = 0xFF0000;
constexpr int side = 200;

// Opens a view of page 1 in a real window and reads the results from the screen. All draw state
// bits are off at first, so an empty page is plain paper without grid, marks or guidelines.
class Viewing : public testing::Test {
protected:
    Viewing() {
        views = Holder<IVnxDocumentViews>::query(sheet.document.get());
        EXPECT_EQ(views->CreateView(view.out(), window, 0), S_OK);
        view->SetDrawState(0);
        // 200 pixels times 1000 units on a client area of 200 pixels gives the scale on which at()
        // relies. A test that zooms or scrolls can still use at() for places in the document, but
        // they no longer match the pixels of the same numbers.
        RECT shown = at(0, 0, side, side);
        view->Zoom(IVnxView::zoomToRectangle, &shown);
    }
    // Converts pixels of the view, which shows 1000 units per pixel.
    RECT at(int left, int top, int right, int bottom) const {
        // Counts from the page's corner, which needn't be 0, 0 in the document. at(20, 20, 80, 80)
        // is a square of 60,000 units whose corner is 20,000 units inside the page.
        const RECT& page = *sheet.data().GetPageRect();
        return {page.left + left * 1000, page.top + top * 1000, page.left + right * 1000, page.top + bottom * 1000};
    }
    uint32_t pixel(int x, int y) const {
        const HDC dc = GetDC(window);
        const uint32_t color = GetPixel(dc, x, y);
        ReleaseDC(window, dc);
        return color;
    }
    // Waits until the drawing thread has changed the pixel.
    bool becomes(int x, int y, uint32_t color) const {
        // Gives up after 6000 turns of 10 ms, about a minute, so a failure is slow but doesn't
        // hang. Messages are pumped in each turn, as the test occupies the thread that would
        // otherwise handle them.
        for (int i = 0; i < 6000 && pixel(x, y) != color; ++i) {
            memoryHost().pump();
            Sleep(10);
        }
        return pixel(x, y) == color;
    }
    void update() const { views->UpdatePage(1, nullptr); }

    // Members are destroyed in reverse order: the view is released first, then the list of views,
    // and the window and the document go last.
    TestSheet sheet;
    TestWindow window{"view", {0, 0, side, side}, {.style = WS_VISIBLE | WS_POPUP}};
    Holder<IVnxDocumentViews> views;
    Holder<IVnxView> view;
};

// Records the notifications about views.
class Listening final : public Component<IVnxTool> {
public:
    HRESULT OnEvent(IVnxTool*, uint32_t code, void* data) override {
        // The type of `data` depends on the code, so it may be cast only after this check.
        if (code == CoreNotify::viewPageChange) page = static_cast<CoreNotify::View*>(data)->page;
        // Relies on the codes for views being consecutive; whatever lies between the two is
        // recorded as well.
        if (code >= ToolEvent::viewMoves && code <= ToolEvent::viewIsShown) codes.push_back(code);
        return code == ToolEvent::attach ? S_OK : S_FALSE;
    }
    std::vector<uint32_t> codes;
    int page = 0;
};

TEST_F(Viewing, FollowsChangesOfTheDocument) {
    EXPECT_TRUE(becomes(50, 50, white));
    sheet.rectangle(at(20, 20, 80, 80), {sheet.solid(red)});
    const RECT changed = at(20, 20, 80, 80);
    views->UpdatePage(1, &changed);
    EXPECT_TRUE(becomes(50, 50, red));
    EXPECT_EQ(pixel(100, 100), white);

    // Nothing is drawn during an update.
    view->Command(IVnxView::beginUpdate, nullptr);
    // The blue square covers the red one exactly, so the pixel tells which state of the document
    // was drawn last.
    sheet.rectangle(at(20, 20, 80, 80), {sheet.solid(blue)});
    update();
    memoryHost().pump();
    // That nothing happens can't be waited for. The pause gives a drawing that was started by
    // mistake the time to finish, and the second pump lets it show up.
    Sleep(30);
    memoryHost().pump();
    EXPECT_EQ(pixel(50, 50), red);
    view->Command(IVnxView::endUpdate, nullptr);
    EXPECT_TRUE(becomes(50, 50, blue));

    int page = 0;
    const auto tool = Holder<Listening>::take(new Listening);
    Holder<IVnxToolHost>::query(sheet.document.get())->StartTool(tool.get(), {}, nullptr, {}, nullptr);
    sheet.document->AddPage(1);
    // Page 2 is red all over, while page 1 has a blue square at 50, 50. The pixel thus shows which
    // page is in the view, even after the numbers have changed.
    sheet.rectangle(at(0, 0, side, side), {sheet.solid(red)}, 2);
    EXPECT_EQ(view->SetCurrentPage(2), S_OK);
    // Checked without pumping: the notification must have arrived when SetCurrentPage() returns.
    EXPECT_EQ(tool->page, 2);
    EXPECT_TRUE(becomes(50, 50, red));
    EXPECT_EQ(view->SetCurrentPage(7), E_INVALIDARG);
    sheet.document->DeletePage(1);
    view->GetCurrentPage(&page);
    EXPECT_EQ(page, 1) << "the page that it shows is the first one now";
    EXPECT_TRUE(becomes(50, 50, red));
}

TEST_F(Viewing, ShowsWhatComesAndGoesWithItsShadow) {
    EXPECT_TRUE(becomes(50, 50, white));
    tagVNXSHADOWSTYLEDATA cast;
    // 40,000 units are 40 pixels, so the shadow of the square from 20 to 80 reaches from 60 to
    // 120. The pixel 110, 110 lies in the shadow alone, and 50, 50 in the square alone.
    cast.x.units = cast.y.units = 40'000;
    cast.color.color = blue;
    const int32_t shadow = sheet.add(makeStyle(CLSID_VnxShadowStyle, &cast, sizeof cast));
    sheet.rectangle(at(20, 20, 80, 80), {sheet.solid(red), -1, shadow});
    EXPECT_TRUE(becomes(50, 50, red));
    EXPECT_TRUE(becomes(110, 110, blue));
    Holder<IVnxUndoManager> undo;
    sheet.document->GetUndoManager(undo.out());
    // The test itself doesn't call UpdatePage(). The area to be drawn anew must include the
    // shadow, or blue would remain at 110, 110.
    EXPECT_EQ(undo->Undo(), S_OK);
    EXPECT_TRUE(becomes(50, 50, white));
    EXPECT_TRUE(becomes(110, 110, white));
}

TEST_F(Viewing, ShowsThePrintersMarksAroundThePage) {
    // Moves the page's corner to pixel 20, 20, which leaves a margin for the marks. The pixels at
    // x = 14 are left of the page, and the one at y = 13 is above it.
    RECT shown = at(-20, -20, side - 20, side - 20);
    view->Zoom(IVnxView::zoomToRectangle, &shown);
    const struct {
        uint32_t bit;
        POINT mark;
    } marks[] = {{showCropMarks, {14, 20}}, {showRegistrationMarks, {14, 168}}, {showColorBars, {27, 13}}};
    for (const auto& [bit, mark] : marks) {
        view->SetDrawState(bit);
        EXPECT_EQ(view->Synchronize(), S_OK);
        // Checks all three pixels for each bit, so a mark must appear with its own bit and stay
        // away with the other two.
        for (const auto& other : marks)
            EXPECT_EQ(pixel(other.mark.x, other.mark.y) != white, other.bit == bit) << bit << ' ' << other.bit;
    }
}

TEST_F(Viewing, ZoomsScrollsAndMapsPoints) {
    sheet.rectangle(at(20, 20, 80, 80), {sheet.solid(red)});
    update();
    EXPECT_TRUE(becomes(50, 50, red));
    const SIZE way = {30, 0};
    // Scrolling by 30 moves the picture to the left: the square from 20 to 80 is now at -10 to 50.
    // Therefore pixel 0 is red and 52 is white.
    EXPECT_EQ(view->ScrollBy(&way, 0), S_OK);
    EXPECT_EQ(pixel(52, 50), white) << "what is in sight moves at once";
    EXPECT_EQ(pixel(0, 50), red);
    Holder<IVnxMapper> mapper;
    view->GetDefaultMapper(mapper.out());
    // The lower right corner of the square, which is at 80 - 30 = 50 horizontally after scrolling.
    const RECT place = at(80, 80, 80, 80);
    POINT corner = {place.left, place.top}, pixels;
    mapper->TransformPoints(&corner, &pixels, 1);
    EXPECT_EQ(pixels, (POINT{50, 80}));

    tagVNXZOOMSTATE before, after;
    // Taken after scrolling, so previousZoom has to bring back the scrolled place and not the one
    // that the fixture had set.
    view->GetZoomState(&before);
    EXPECT_EQ(view->Zoom(IVnxView::zoomInAt, &corner), S_OK);
    mapper->TransformPoints(&corner, &pixels, 1);
    EXPECT_EQ(pixels, (POINT{50, 80})) << "the place under the pointer stays, and mappers follow";
    EXPECT_EQ(view->Zoom(IVnxView::previousZoom, nullptr), S_OK);
    view->GetZoomState(&after);
    EXPECT_EQ(before.shown, after.shown);
    EXPECT_EQ(view->Zoom(IVnxView::pageContents, nullptr), S_OK);
    // The square is all that the page contains, so it fills the window nearly to its corners.
    EXPECT_TRUE(becomes(5, 5, red));
    EXPECT_TRUE(becomes(195, 195, red));
    EXPECT_EQ(view->Zoom(99, nullptr), E_INVALIDARG);
}

TEST_F(Viewing, ScrollsWithTheBarsOfItsWindow) {
    const TestWindow framed("framed", {0, 0, side, side}, {.style = WS_VISIBLE | WS_POPUP | WS_HSCROLL | WS_VSCROLL});
    // The bars belong to another window than the view, while the messages below name the view's
    // own window.
    EXPECT_EQ(view->EnableScroll(framed, SB_HORZ, framed, SB_VERT), S_OK);
    tagVNXZOOMSTATE before, after;
    view->GetZoomState(&before);
    auto send = [&](UINT message, int request) {
        const MSG sent = {window, message, WPARAM(request)};
        return view->ProcessMessage(&sent);
    };
    EXPECT_EQ(send(WM_VSCROLL, SB_PAGEDOWN), S_OK);
    // SB_LINEDOWN and SB_LINEUP have the same values as SB_LINERIGHT and SB_LINELEFT, so they
    // serve for the horizontal bar too.
    EXPECT_EQ(send(WM_HSCROLL, SB_LINEDOWN), S_OK);
    view->GetZoomState(&after);
    // side * 500 is 100,000 units, half of the view. A page must move it by more than that, and a
    // line by less.
    EXPECT_GT(after.shown.top, before.shown.top + side * 500);
    EXPECT_GT(after.shown.left, before.shown.left);
    EXPECT_LT(after.shown.left, before.shown.left + side * 500);
    EXPECT_EQ(send(WM_HSCROLL, SB_LINEUP), S_OK);
    view->GetZoomState(&after);
    EXPECT_EQ(after.shown.left, before.shown.left);
    // S_FALSE says that the view has no use for the message.
    EXPECT_EQ(send(WM_CLOSE, 0), S_FALSE);
}

TEST_F(Viewing, StaysWholeWhileTheDocumentChangesAllTheTime) {
    // Fills the window with 20 rows of 20 ellipses, each 9 pixels wide in a cell of 10. Number 23,
    // for example, is in column 3 of row 1 and starts at 30, 10. So many objects make it likely
    // that a drawing is still under way when the document changes.
    for (int i = 0; i < 400; ++i)
        sheet.ellipse(at(i % 20 * 10, i / 20 * 10, i % 20 * 10 + 9, i / 20 * 10 + 9), {sheet.solid(blue), thinPen});
    constexpr int changes = 150;
    for (int i = 0; i < changes; ++i) {
        tagOBJECTDATA added;
        const auto shape = createObject<IVnxDrawObject>(CLSID_VnxRectangle);
        shape->Init(sheet.document.get());
        const RECT r = at(i, 0, i + 20, side);
        const POINT corners[] = {{r.left, r.top}, {r.right, r.top}, {r.right, r.bottom}, {r.left, r.bottom}};
        shape->SetFrame(corners);
        shape->SetStyle(fillRole, sheet.solid(red));
        sheet.document->InsertCustomObject(shape.get(), 1, 0, &added);
        views->UpdatePage(1, &r);
        memoryHost().pump();
        // Each rectangle goes before the next one comes, but the last one stays. It covers 149 to
        // 169, where the pixel at 155 is checked below.
        if (i + 1 < changes) {
            sheet.document->DeleteObjects(&added, 1);
            views->UpdatePage(1, &r);
        }
    }
    EXPECT_TRUE(becomes(changes + 5, 195, red));
    // Rectangles 5 to 24 have covered this pixel for a while. The ellipse from 20 to 29 must be
    // whole again after them.
    EXPECT_TRUE(becomes(24, 24, blue));
    EXPECT_EQ(view->Synchronize(), S_OK);
}

TEST_F(Viewing, LeavesNoTraceOfWhatIsDraggedWhileThePageIsDrawn) {
    EXPECT_TRUE(becomes(50, 50, white));
    // A hundred ellipses on top of each other look like one but take longer to draw.
    for (int i = 0; i < 100; ++i)
        sheet.ellipse(at(0, 0, side, side), {sheet.solid(red), thinPen});
    update(); // starts drawing
    // From here on, the drawing that has just started mustn't reach the window, as the inverted
    // line would be lost under it.
    views->SendCommand(nullptr, IVnxView::beginUpdate, nullptr);
    const HDC dc = GetDC(window);
    // Inverting twice restores the pixels only if nobody has painted there in between. Each call
    // must therefore have its counterpart while the picture is the same.
    const auto invert = [&] { PatBlt(dc, 90, 90, 20, 1, DSTINVERT); };
    invert();
    for (int i = 0; i < 30; ++i) {
        memoryHost().pump();
        Sleep(10);
    }
    EXPECT_EQ(pixel(100, 90), white ^ 0xFFFFFF) << "nothing lies on top of it";
    invert();
    EXPECT_EQ(pixel(100, 90), white);

    // The newly visible part is drawn immediately, and the mark is drawn again.
    const SIZE way = {0, 150};
    view->ScrollBy(&way, 0);
    // After scrolling by 150, this pixel shows what was at y = 170, inside the ellipse, and y =
    // 150 shows 300, below it. Neither is waited for, although the update hasn't ended.
    EXPECT_EQ(pixel(100, 20), red);
    EXPECT_EQ(pixel(100, 150), white);
    const SIZE back = {0, -150};
    view->ScrollBy(&back, 0);
    EXPECT_EQ(pixel(100, 20), red);
    invert();
    sheet.rectangle(at(80, 80, 120, 120), {sheet.solid(blue)});
    update();
    // Takes the line away before the update ends. Had the blue square been drawn already, this
    // would leave an inverted line in it instead.
    invert();
    ReleaseDC(window, dc);
    views->SendCommand(nullptr, IVnxView::endUpdate, nullptr);
    EXPECT_TRUE(becomes(100, 90, blue));
    EXPECT_EQ(pixel(100, 20), red);
}

TEST_F(Viewing, TellsToolsWhenItsPictureGoesAndWhenItIsBack) {
    const auto tool = Holder<Listening>::take(new Listening);
    const auto host = Holder<IVnxToolHost>::query(sheet.document.get());
    EXPECT_TRUE(becomes(50, 50, white));
    ASSERT_EQ(host->StartTool(tool.get(), {}, nullptr, {}, nullptr), S_OK);
    using Codes = std::vector<uint32_t>;
    // Waits for the event that ends a sequence and empties the list, so that the next check starts
    // afresh.
    const auto heard = [&] {
        for (int i = 0; i < 6000 && (tool->codes.empty() || tool->codes.back() != ToolEvent::viewIsShown); ++i) {
            memoryHost().pump();
            Sleep(10);
        }
        return std::exchange(tool->codes, {});
    };
    const Codes moved = {ToolEvent::viewMoves, ToolEvent::viewIsShown};
    const Codes drawn = {ToolEvent::viewDraws, ToolEvent::viewIsShown};
    const SIZE way = {10, 10};
    const RECT none, all = {0, 0, side, side};

    update();
    EXPECT_EQ(heard(), drawn);
    view->Zoom(IVnxView::zoomIn, nullptr);
    view->Zoom(IVnxView::zoomOut, nullptr); // cancels the first drawing
    // Two zooms give a single pair, because the picture isn't back between them.
    EXPECT_EQ(heard(), moved);
    view->ScrollBy(&way, 0);
    EXPECT_EQ(heard(), moved);
    view->Command(IVnxView::beginUpdate, nullptr);
    view->ScrollBy(&way, 0);
    // Read without waiting: scrolling is complete when it returns, even during an update.
    EXPECT_EQ(std::exchange(tool->codes, {}), moved);
    update();
    // Synchronize() draws although the update is still open, so both events are there when it
    // returns.
    EXPECT_EQ(view->Synchronize(), S_OK);
    EXPECT_EQ(std::exchange(tool->codes, {}), drawn);
    view->Command(IVnxView::endUpdate, nullptr);
    view->SetClient(&none); // the client area is empty
    // Even a view without any area reports both events, so a tool isn't left waiting for the
    // second one.
    EXPECT_EQ(std::exchange(tool->codes, {}), moved);
    view->SetClient(&all);
    view.reset(); // closes the view while it is drawing
    // A tool that has heard viewMoves must hear viewIsShown too, even if the view closes before
    // its drawing is finished.
    EXPECT_EQ(std::exchange(tool->codes, {}), moved);
}

TEST_F(Viewing, ShowsTheGridToWhichPointsSnap) {
    sheet.data().SetGridStep(20000, 20000);
    sheet.data().SetGridVisible(true);
    view->SetDrawState(showLines);
    EXPECT_EQ(view->Synchronize(), S_OK);
    int lines = 0;
    for (int x = 0; x < side; ++x)
        if (pixel(x, 10) != white || pixel(x, 11) != white) {
            EXPECT_EQ(x % 20, 0);
            ++lines;
        }
    EXPECT_EQ(lines, side / 20);

    Holder<IVnxMapper> mapper;
    view->GetDefaultMapper(mapper.out());
    // One pixel beside the crossing at 40, 80, so the point has to move in both directions to
    // reach the visible grid.
    const RECT near = at(41, 79, 0, 0), line = at(40, 80, 0, 0);
    const POINT point = {near.left, near.top};
    POINT snapped;
    EXPECT_EQ(sheet.document->SnapPoint({mapper.get(), 1}, &point, &snapped, nullptr), S_OK);
    EXPECT_EQ(snapped, (POINT{line.left, line.top}));
}

TEST_F(Viewing, KeepsTheGridWhereOnlyAPartIsDrawnAnew) {
    sheet.data().SetGridStep(7300, 7300);
    sheet.data().SetGridVisible(true);
    // The view now shows 730 units per pixel, and the step of 7300 units is 10 pixels.
    RECT shown = {0, 0, side * 730, side * 730};
    view->Zoom(IVnxView::zoomToRectangle, &shown);
    const auto pixels = [this] {
        std::vector<uint32_t> all;
        for (int y = 0; y < side; ++y)
            for (int x = 0; x < side; ++x)
                all.push_back(pixel(x, y));
        return all;
    };
    for (const uint32_t look : {showDots, showLines}) {
        view->SetDrawState(look);
        EXPECT_EQ(view->Synchronize(), S_OK);
        const auto whole = pixels();
        // at() still counts 1000 units per pixel, so 31 becomes 31000 / 730 = 42.47 pixels. The
        // parts thus begin inside a pixel and at different distances from the grid's lines.
        for (const int from : {31, 47, 58}) {
            const RECT part = at(from, from + 4, from + 60, from + 50);
            views->UpdatePage(1, &part);
            EXPECT_EQ(view->Synchronize(), S_OK);
            EXPECT_TRUE(pixels() == whole) << look << ", from " << from;
        }
    }
}

TEST_F(Viewing, FollowsSettingsOnlyAsFarAsItWants) {
    uint32_t state = 0;
    view->SetDrawStateBitsCtrlFilter(showGeometry);
    // The filter lets only showGeometry through, so showLines has no effect.
    views->SetDrawStateBits(showGeometry | showLines);
    view->GetDrawState(&state);
    EXPECT_EQ(state, uint32_t(showGeometry));
    view->SetDrawState(showGeometry | showDots); // SetDrawState() isn't filtered
    // The filter applies to clearing as well: showGeometry goes, but showDots stays.
    views->ClearDrawStateBits(showGeometry | showDots);
    view->GetDrawState(&state);
    EXPECT_EQ(state, uint32_t(showDots));
}

TEST_F(Viewing, LosesADeletedGuideline) {
    view->SetDrawState(showGuidelines);
    EXPECT_EQ(view->Synchronize(), S_OK);
    Holder<IVnxGuidelines> lines;
    sheet.document->GetGuidelines(lines.out());
    GuidelineCursor* cursor = nullptr;
    CStdNode* line = nullptr;
    lines->OpenPageCursor(1, &cursor);
    // The position is the y coordinate of pixel 50, so the line crosses the pixel that is checked.
    // The test doesn't ask for an update after adding or deleting it.
    lines->AddGuideline(cursor, true, at(0, 50, 0, 0).top, &line);
    EXPECT_TRUE(becomes(50, 50, blue));
    lines->DeleteGuideline(cursor, line);
    EXPECT_TRUE(becomes(50, 50, white));
    lines->CloseCursor(cursor);
}

TEST_F(Viewing, LeavesTheDocumentWithItsLastUser) {
    Holder<IVnxView> found;
    EXPECT_EQ(views->FindViewByWindow(window, found.out()), S_OK);
    EXPECT_EQ(found.get(), view.get());
    // Gives back the second reference only. The view must remain findable as long as the fixture
    // holds its own.
    found.reset();
    EXPECT_EQ(views->FindViewByWindow(window, found.out()), S_OK) << "somebody has it still";
    found.reset();
    view.reset();
    // The list doesn't keep a view alive: with the last reference gone, the window has no view any
    // more.
    EXPECT_EQ(views->FindViewByWindow(window, found.out()), S_FALSE);
}
} // namespace
