// Views in windows of a desktop in memory. They must show the same as a picture of the page, follow changes, and not
// read the document while it is being changed.
#include <random>

#include "drawing/painting/canvas.h"
#include "platform/base/thread.h"
#include "platform/windows/test_window.h"
#include "v3_engine/conversion/test_conversion.h"
#include "v3_engine/document/change.h"
#include "v3_engine/painting/page_painter.h"
#include "v3_engine/views/interfaces.h"

namespace {
constexpr COLORREF red = RGB(255, 0, 0);
constexpr int width = 400, around = 15; // width of the page in a view's window, and the margin around it

// Keeps the notifications of a view as words in one string, in the order they arrive. rest() waits
// until the last word is "done", and a test can clear the string to look only at what follows.
struct Listener final : Component<IV3ViewSink> {
    void note(const char* what) { heard += std::string(heard.empty() ? "" : " ") + what; }
    // The notifications without repetitions, since the number of updates depends on the time that drawing takes.
    std::string heardOnce() const {
        std::string once = heard;
        const std::string piece = " shows shown";
        // Erasing one of two neighbours until no pair is left turns "queued shows shown shows
        // shown done" into "queued shows shown done".
        for (size_t at; (at = once.find(piece + piece)) != once.npos;)
            once.erase(at, piece.size());
        return once;
    }
    void OnAreaQueued(HRGN) override { note("queued"); }
    void OnPauseRequested() override { note("pause"); }
    void OnResumeRequested() override { note("resume"); }
    void OnThreadPaused() override { note("paused"); }
    void OnThreadResumed() override { note("resumed"); }
    void OnBeginFlush(HRGN) override { note("shows"); }
    void OnEndFlush(HRGN) override { note("shown"); }
    void OnDrawingDone(HRGN) override { note("done"); }
    std::string heard;
};

// Loads a drawing, opens views of it in windows and compares these with expected pixels. The
// windows and their views go before the document: load() clears them first, and members are
// destroyed in reverse order, so shown must stay the last one.
class OldViews : public testing::Test {
protected:
    // The window has the proportions of the page plus the margin: a page of 200 by 100 gets 430 by
    // 230 pixels. The width is multiplied before the division, since whole numbers would turn 100
    // / 200 into 0.
    struct Shown {
        explicit Shown(const CV3Document& document)
            : window("view",
                     {0, 0, width + 2 * around,
                      width * document.GetData()->GetMeasure().page.height() /
                              document.GetData()->GetMeasure().page.width() +
                          2 * around},
                     {.style = WS_VISIBLE | WS_POPUP}) {}
        TestWindow window;
        Holder<IV3View> view;
        Holder<Listener> listener = Holder<Listener>::take(new Listener);
    };

    void load(const char* name) {
        shown.clear();
        document = loadOldDrawing(name);
        views = Holder<IV3Views>::query(document.get());
        ASSERT_TRUE(views);
    }
    // The returned reference stays valid when more views are opened, because the vector holds
    // pointers. The listener is connected first, so it also hears what setting the flags and the
    // page causes.
    Shown& open(int page, uint32_t flags = 0) {
        Shown& added = *shown.emplace_back(std::make_unique<Shown>(*document));
        EXPECT_EQ(views->CreateView(added.view.out(), added.window), S_OK);
        uint32_t cookie = 1;
        EXPECT_EQ(added.view->Advise(added.listener.get(), &cookie), S_OK);
        EXPECT_EQ(added.view->SetDrawFlags(flags), S_OK);
        EXPECT_EQ(added.view->SetCurrentPage(page), S_OK);
        return added;
    }
    // Returns at once if the last word is already "done", so a change must have been reported
    // before this is called. Otherwise it handles messages for up to 12,000 times 5 ms, about a
    // minute, and then fails the test.
    static void rest(const Shown& seen) {
        for (int i = 0; i < 12'000 && !seen.listener->heard.ends_with("done"); ++i) {
            memoryHost().pump();
            Sleep(5);
        }
        EXPECT_TRUE(seen.listener->heard.ends_with("done")) << seen.listener->heard;
    }
    // Waits until everything is drawn. Returns "" if the window shows the same as a picture of the page.
    std::string differsFromPage(const Shown& seen, int page) const {
        rest(seen);
        const CV3DocData& data = *document->GetData();
        const RECT client = GetClientRect(seen.window),
                   place = {around, around, client.right - around, client.bottom - around};
        const Canvas wanted(client.right, client.bottom);
        // The same choice of objects as in V3ViewScene::draw(). The page is fitted between the
        // margins without any marks, so the comparison is meant for a view that shows the whole
        // page and has no draw flags.
        V3PagePass pass{data, *data.pages.GetAt(size_t(page)), {.quality = DrawDevice::smooth}};
        pass.onlyPrintable = false;
        pass.onlyVisible = true;
        FillSolidRect(wanted.dc(), client, RGB(255, 255, 255));
        paintPage(pass, wanted.dc(), PagePlace::fit(data.GetMeasure().page, place), client);
        const std::vector<COLORREF> found = picture(seen);
        int different = 0;
        for (int i = 0; i < client.right * client.bottom; ++i)
            different += !isLike(found[size_t(i)], GetPixel(wanted.dc(), i % client.right, i / client.right));
        return different == 0 ? "" : std::to_string(different) + " pixels differ";
    }
    static bool isLike(COLORREF a, COLORREF b) { // gradients differ slightly when they are drawn in parts
        constexpr int close = 4;
        return std::abs(GetRValue(a) - GetRValue(b)) <= close && std::abs(GetGValue(a) - GetGValue(b)) <= close &&
               std::abs(GetBValue(a) - GetBValue(b)) <= close;
    }
    static COLORREF pixel(const Shown& seen, POINT at) { return memoryHost().pixel(seen.window, at); }

    // Reads the window as it is now, without waiting; a test that expects a finished view calls
    // rest() first.
    static std::vector<COLORREF> picture(const Shown& seen) {
        const RECT client = GetClientRect(seen.window);
        std::vector<COLORREF> pixels;
        const HDC dc = GetDC(seen.window);
        for (int y = 0; y < client.bottom; ++y)
            for (int x = 0; x < client.right; ++x)
                pixels.push_back(GetPixel(dc, x, y));
        ReleaseDC(seen.window, dc);
        return pixels;
    }
    // With a page 20000 wide from 0, the zoom is 400 / 20000 = 0.02, and a shape from 4000 to 6000
    // has its middle at 5000 * 0.02 + 15 = 115. One zoom serves both directions, as the page keeps
    // its proportions.
    POINT middleOf(const CV3Object& shape) const { // its position in a view of the whole page
        const RECT& page = document->GetData()->GetMeasure().page;
        const CV3Bounds& box = shape.GetBounds();
        const double zoom = double(width) / page.width();
        return {int(((box.left + box.right) / 2 - page.left) * zoom) + around,
                int(((box.top + box.bottom) / 2 - page.top) * zoom) + around};
    }

    // Takes the object from the first layer. Nothing is checked, so the drawing must have the
    // page, a layer and enough objects.
    CV3Object& object(int page, size_t index = 0) const {
        return *(*document->GetData()->pages.GetAt(size_t(page)))
                    ->layers.GetFirst()
                    ->object->objects.GetAt(index)
                    ->object;
    }
    void paint(CV3Object& shape, COLORREF color) const {
        const CV3Change change(*document->GetData());
        CV3Fill fill;
        fill.kind = CV3Fill::solid;
        fill.color = CV3Color(color);
        shape.SetFill(fill, nullptr);
    }

    Holder<CV3Document> document;
    Holder<IV3Views> views;
    std::vector<std::unique_ptr<Shown>> shown;
};

TEST_F(OldViews, showWhatPicturesOfTheirPagesShow) {
    for (const char* name : {"shapes", "texts", "groups", "pages"}) {
        load(name);
        EXPECT_EQ(differsFromPage(open(1), 1), "") << name;
    }
}

TEST_F(OldViews, followTheDocument) {
    load("pages");
    CV3DocData& data = *document->GetData();
    const Shown &first = open(1), &second = open(2), &last = open(int(data.GetPageCount()));
    EXPECT_EQ(differsFromPage(first, 1), "");
    EXPECT_EQ(differsFromPage(second, 2), "");
    paint(object(1), red);
    EXPECT_EQ(differsFromPage(first, 1), "");
    EXPECT_EQ(pixel(first, middleOf(object(1))), red);
    EXPECT_EQ(differsFromPage(second, 2), "");

    // If a page is removed, another one is shown.
    const CV3PageNode* third = data.pages.GetAt(3);
    // The pages behind the removed one move up, so the view should go on with the former page 3.
    // If there was none, it should show the last page.
    data.RemovePage(*data.pages.GetAt(2));
    int page = 0;
    second.view->GetCurrentPage(&page);
    EXPECT_EQ(data.pages.GetAt(size_t(page)), third ? third : data.pages.GetLast());
    while (data.GetPageCount() > 1)
        data.RemovePage(*data.pages.GetLast());
    last.view->GetCurrentPage(&page);
    EXPECT_EQ(page, 1);
    EXPECT_EQ(differsFromPage(last, 1), "");
}

TEST_F(OldViews, areFoundThroughTheDocument) {
    load("pages");
    IV3View* const first = open(1).view.get();
    IV3View* const second = open(1).view.get();
    Holder<IV3View> found;
    EXPECT_EQ(views->GetNextView(nullptr, found.out(), true), S_OK);
    EXPECT_EQ(found.get(), first);
    EXPECT_EQ(views->GetNextView(first, found.out(), true), S_OK);
    EXPECT_EQ(found.get(), second);
    EXPECT_EQ(views->GetNextView(second, found.out(), true), S_FALSE);
    EXPECT_EQ(found.get(), nullptr);
    EXPECT_EQ(views->GetNextView(nullptr, found.out(), false), S_OK);
    EXPECT_EQ(found.get(), second);
    found.reset();

    uint32_t flags = 0;
    views->SetDrawFlagsAll(V3Draw::gridLines);
    first->GetDrawFlags(&flags);
    EXPECT_EQ(flags, uint32_t(V3Draw::gridLines));
    // From now on only the bit of frame may change, so clearing gridLines for all views leaves it
    // set in this one.
    first->SetDrawFlagsMask(V3Draw::frame);
    views->ClearDrawFlagsAll(V3Draw::gridLines);
    first->GetDrawFlags(&flags);
    EXPECT_EQ(flags, uint32_t(V3Draw::gridLines)) << "the mask keeps it";

    // This reference keeps the second view in the list although its window is destroyed, so
    // GetNextView() must still find it.
    const Holder<IV3View> gone(shown.back()->view);
    shown.pop_back(); // destroys its window
    EXPECT_EQ(views->GetNextView(first, found.out(), true), S_OK) << "somebody has it still";
    found.reset();
    Holder<IV3View>(gone).reset();

    const auto empty = Holder<CV3Document>::take(new CV3Document);
    const auto none = Holder<IV3Views>::query(empty.get());
    EXPECT_EQ(none->GetNextView(nullptr, found.out(), true), E_UNEXPECTED);
    EXPECT_EQ(none->SetDrawFlagsAll(V3Draw::gridLines), E_UNEXPECTED);
}

TEST_F(OldViews, zoom) {
    load("shapes");
    const Shown& seen = open(1);
    const CV3Measure& measure = document->GetData()->GetMeasure();
    const CV3Mapper rulers(measure, CV3Unit::Of(CV3Unit::millimetres));
    // Measures 100 and divides by ten, so that rounding to whole pixels costs a tenth of a pixel
    // at most.
    const auto pixelsOf10mm = [&] {
        SIZE pixels;
        double size[2] = {100, 100};
        seen.view->MapUnitPoint(&pixels, &size, &rulers, false);
        return pixels.cx / 10.0;
    };
    const RECT client = GetClientRect(seen.window);
    const double whole = pixelsOf10mm();
    V3ZoomRecord record;
    record.place = {{around, around, around + width / 4, client.bottom - around}, {100, 80}};
    // Each zoom follows from the steps before it. zoomOutAt halves the zoom from 1 to 0.5 although
    // it answers E_NOTIMPL. zoomBack then returns to 1, and a second one to 0.5, so it swaps the
    // last two places rather than going further back. Code 11 is refused and leaves the zoom at 4.
    const struct {
        int code;
        double zoom; // relative to that of the whole page
        HRESULT answer = S_OK;
    } steps[] = {{IV3View::zoomIn, 2},   {IV3View::zoomOut, 1},      {IV3View::zoomOutAt, 0.5, E_NOTIMPL},
                 {IV3View::zoomBack, 1}, {IV3View::zoomBack, 0.5},   {IV3View::zoomPage, 1},
                 {IV3View::zoomInAt, 2}, {IV3View::zoomPageOnce, 1}, {IV3View::zoomIn4At, 4},
                 {11, 4, E_NOTIMPL},     {IV3View::zoomPage, 1}};
    for (const auto& [code, zoom, answer] : steps) {
        EXPECT_EQ(seen.view->ZoomCommand(code, &record), answer) << code;
        EXPECT_NEAR(pixelsOf10mm(), whole * zoom, 0.2) << code;
    }
    EXPECT_EQ(seen.view->ZoomCommand(IV3View::zoomRect, nullptr), E_INVALIDARG);
    EXPECT_EQ(differsFromPage(seen, 1), "");
    // The zoom commands also leave the area in the settings of the document: after zoomPage it is
    // the rectangle of the page, with the flag set.
    const CV3DocumentSettings& saved = document->GetData()->settings;
    EXPECT_TRUE(saved.hasArea && saved.areaPage == 1 && saved.area.flag);
    EXPECT_EQ(saved.area.rect, measure.page);

    // The point under the pointer becomes the centre.
    double there[2], middle[2];
    // The pointer's position is converted before zooming and the centre after it; both must give
    // the same place within 1 mm.
    POINT at = record.place.point, center = {client.right / 2, client.bottom / 2};
    seen.view->MapRulerPoint(&at, &there, &rulers, true);
    seen.view->ZoomCommand(IV3View::zoomInAt, &record);
    seen.view->MapRulerPoint(&center, &middle, &rulers, true);
    EXPECT_NEAR(there[0], middle[0], 1);
    EXPECT_NEAR(there[1], middle[1], 1);

    // A fitted page adapts to the size of the window.
    const RECT half = {0, 0, client.right / 2, client.bottom / 2};
    for (const auto& [code, follows] : {std::pair(IV3View::zoomPage, true), std::pair(IV3View::zoomPageOnce, false)}) {
        // Each round starts with a fitted page in the full window. Half of the window leaves (215
        // - 30) / 400, about 0.46 of the earlier width, which is below 0.6; a page that doesn't
        // follow keeps its zoom.
        seen.view->SetClient(&client);
        seen.view->Zoom(IV3View::zoomPage, nullptr);
        seen.view->ZoomCommand(code, nullptr);
        seen.view->SetClient(&half);
        EXPECT_EQ(pixelsOf10mm() < whole * 0.6, follows);
    }
}

TEST_F(OldViews, scrollWithoutSeams) {
    load("shapes");
    const Shown& seen = open(1);
    const TestWindow framed("bars", {0, 0, 300, 300}, {.style = WS_VISIBLE | WS_POPUP | WS_HSCROLL | WS_VSCROLL});
    seen.view->SetScrollBars(framed, SB_HORZ, framed, SB_VERT);
    seen.view->Zoom(IV3View::zoomIn, nullptr);
    rest(seen);
    V3ScrollData before, after;
    seen.view->GetScrollData(&before);
    EXPECT_TRUE(before.scrollsHorizontally && before.scrollsVertically);
    const COLORREF color = pixel(seen, {200, 150});
    // The steps add up to 0 in both directions: 30 - 7 - 23 and 20 - 5 - 15.
    for (const SIZE way : {SIZE{30, 0}, {0, 20}, {-7, -5}, {-23, -15}}) {
        EXPECT_EQ(seen.view->ScrollBy(&way, false), S_OK);
        memoryHost().pump();
    }
    EXPECT_EQ(pixel(seen, {200, 150}), color) << "there and back";
    seen.view->GetScrollData(&after);
    EXPECT_EQ(after.position, before.position);
    const auto send = [&](UINT message, int request) {
        const MSG sent = {seen.window, message, WPARAM(request)};
        return seen.view->ProcessMessage(&sent);
    };
    send(WM_HSCROLL, SB_LINEDOWN);
    send(WM_VSCROLL, SB_PAGEDOWN);
    seen.view->GetScrollData(&after);
    EXPECT_NEAR(after.position.x - before.position.x, before.horizontal.line, before.horizontal.line / 5);
    EXPECT_NEAR(after.position.y - before.position.y, before.vertical.page, before.vertical.line / 5);
    EXPECT_NEAR(GetScrollPos(framed, SB_VERT), after.position.y, 1);

    rest(seen);
    // What was put together by scrolling must equal a complete redraw to the pixel, since a seam
    // may be narrow. Both pictures come from the view itself, so the tolerance of isLike() isn't
    // needed.
    const std::vector<COLORREF> scrolled = picture(seen);
    seen.view->UpdateAll(nullptr, nullptr);
    rest(seen);
    EXPECT_EQ(scrolled, picture(seen));

    send(WM_VSCROLL, SB_BOTTOM);
    seen.view->GetScrollData(&after);
    EXPECT_NEAR(after.position.y + after.vertical.visible, after.vertical.last, after.vertical.line / 5);
}

TEST_F(OldViews, goOnWhenAllPausesHaveEnded) {
    load("pages");
    const Shown& seen = open(1);
    rest(seen);
    const POINT at = middleOf(object(1));
    const COLORREF before = pixel(seen, at);
    seen.listener->heard.clear();
    EXPECT_EQ(seen.view->PauseDrawing(IV3View::pause, 0), S_OK);
    // Pauses are counted, so two of them need two resumes. The invalid kind 3 must not count.
    EXPECT_EQ(seen.view->PauseDrawing(IV3View::pause, 0), S_OK);
    EXPECT_EQ(seen.view->PauseDrawing(3, 0), E_INVALIDARG);
    paint(object(1), red);
    EXPECT_EQ(seen.view->PauseDrawing(IV3View::resume, 0), S_OK);
    // No notification can be awaited here, as nothing should happen; 20 rounds of 5 ms give an
    // early update the time to show.
    for (int i = 0; i < 20; ++i) {
        memoryHost().pump();
        Sleep(5);
    }
    EXPECT_EQ(pixel(seen, at), before);
    EXPECT_EQ(seen.view->PauseDrawing(IV3View::resume, 0), S_OK);
    rest(seen);
    EXPECT_EQ(pixel(seen, at), red);
    // The first pause stops the thread, the second is only noted. The change of colour is queued
    // meanwhile, and only the second resume brings "resumed" and the drawing.
    EXPECT_EQ(seen.listener->heardOnce(), "pause paused pause queued resume resume resumed shows shown done");
}

TEST_F(OldViews, marksComeAndGoWithoutATrace) {
    load("shapes");
    const Shown& seen = open(1);
    CV3DocData& data = *document->GetData();
    rest(seen);
    const std::vector<COLORREF> plain = picture(seen);
    std::vector<COLORREF> last = plain;
    // Compares with the previous picture and not the plain one, since SetDrawFlags() replaces the
    // flag of the round before.
    const auto changes = [&](const char* what) {
        rest(seen);
        const std::vector<COLORREF> now = picture(seen);
        EXPECT_NE(now, last) << what;
        last = now;
    };
    for (const uint32_t flag :
         {V3Draw::frame, V3Draw::gridDots, V3Draw::gridLines, V3Draw::masterGuides, V3Draw::cropMarks}) {
        seen.view->SetDrawFlags(flag);
        changes(std::to_string(flag).c_str());
    }
    seen.view->SetDrawFlags(V3Draw::selection);
    rest(seen);
    EXPECT_EQ(picture(seen), plain) << "nothing is selected";
    data.selection.SelectAll(data.pages.GetAt(1)->shared_from_this());
    // There is no rest() here: the marks of the selection must appear and vanish at once, with no
    // drawing of the page to wait for.
    EXPECT_NE(picture(seen), plain);
    data.selection.Clear();
    EXPECT_EQ(picture(seen), plain);
}

// Random changes of everything: when a view has nothing left to draw, it must show its page.
TEST_F(OldViews, stayWholeWhileAllChanges) {
    load("groups");
    CV3DocData& data = *document->GetData();
    std::mt19937 random(35);
    const auto below = [&](int end) { return int(random() % uint32_t(end)); };
    open(1);
    for (int step = 0; step < 400; ++step) {
        // At least one view has to remain in the list, as below(0) would divide by zero.
        const Shown& seen = *shown[size_t(below(int(shown.size())))];
        const SIZE way = {below(200) - 100, below(200) - 100};
        const V3ZoomPlace place = {{10, 10, 20 + below(300), 20 + below(200)}, {below(400), below(300)}};
        const RECT client = {0, 0, 50 + below(400), 50 + below(300)};
        CV3Object& shape = object(1, size_t(below(4)));
        switch (below(12)) {
        case 0: paint(shape, RGB(below(256), below(256), below(256))); break;
        case 1: {
            const CV3Change change(data);
            shape.Move({below(20000) - 10000, below(20000) - 10000}, nullptr);
            break;
        }
        // Codes 0 to 10, which leaves out 11, the one that the zoom test expects to be refused.
        case 2: seen.view->Zoom(below(11), &place); break;
        case 3: seen.view->ScrollBy(&way, false); break;
        case 4: seen.view->PauseDrawing(IV3View::pause, 0); break;
        // Resuming is twice as likely as pausing, so that views draw now and then. It may also
        // come without a pause before.
        case 5:
        case 6: seen.view->PauseDrawing(IV3View::resume, 0); break;
        case 7: seen.view->SetClient(&client); break;
        case 8: seen.view->SetCurrentPage(below(2)); break;
        case 9:
            if (shown.size() < 4) open(1);
            break;
        case 10:
            // Often while the view is drawing.
            if (shown.size() > 1) shown.erase(shown.begin() + below(int(shown.size())));
            break;
        default: Sleep(uint32_t(below(4))); memoryHost().pump();
        }
    }
    for (const auto& seen : shown) {
        // There were 400 steps with at most one pause each, so this ends them all. The window's
        // real size, page 1 and the fitted zoom are then what differsFromPage() needs.
        for (int i = 0; i < 400; ++i)
            seen->view->PauseDrawing(IV3View::resume, 0);
        const RECT client = GetClientRect(seen->window);
        seen->view->SetClient(&client);
        seen->view->SetCurrentPage(1);
        seen->view->Zoom(IV3View::zoomPage, nullptr);
        EXPECT_EQ(differsFromPage(*seen, 1), "");
    }
}
} // namespace
