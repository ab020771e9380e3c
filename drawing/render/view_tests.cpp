// Views in windows of the desktop in memory: they show the page, follow changes, and keep off what changes.
#include <gtest/gtest.h>

#include "common/drawing/mapper.h"
#include "drawing/document/view_list.h"
#include "drawing/render/test_sheet.h"
#include "platform/windows/test_window.h"

namespace {
constexpr uint32_t white = 0xFFFFFF, red = 0x0000FF, blue = 0xFF0000;
constexpr int side = 200;

class Viewing : public testing::Test {
protected:
    Viewing() {
        views = Holder<IVnxDocumentViews>::query(sheet.document.get());
        EXPECT_EQ(views->CreateView(view.out(), window, 0), S_OK);
        view->SetDrawState(0);
        RECT shown = at(0, 0, side, side);
        view->Zoom(IVnxView::zoomToRectangle, &shown);
    }
    // By pixels of the view, which shows 1000 units in each.
    RECT at(int left, int top, int right, int bottom) const {
        const RECT& page = *sheet.data().GetPageRect();
        return {page.left + left * 1000, page.top + top * 1000, page.left + right * 1000, page.top + bottom * 1000};
    }
    uint32_t pixel(int x, int y) const {
        const HDC dc = GetDC(window);
        const uint32_t color = GetPixel(dc, x, y);
        ReleaseDC(window, dc);
        return color;
    }
    // As the drawing thread gets to it.
    bool becomes(int x, int y, uint32_t color) const {
        for (int i = 0; i < 500 && pixel(x, y) != color; ++i) {
            memoryHost().pump();
            Sleep(10);
        }
        return pixel(x, y) == color;
    }
    void update() const { views->UpdatePage(1, nullptr); }

    TestSheet sheet;
    TestWindow window{"view", {0, 0, side, side}, {.style = WS_VISIBLE | WS_POPUP}};
    Holder<IVnxDocumentViews> views;
    Holder<IVnxView> view;
};

TEST_F(Viewing, FollowsChangesOfTheDocument) {
    EXPECT_TRUE(becomes(50, 50, white));
    sheet.rectangle(at(20, 20, 80, 80), {sheet.solid(red)});
    const RECT changed = at(20, 20, 80, 80);
    views->UpdatePage(1, &changed);
    EXPECT_TRUE(becomes(50, 50, red));
    EXPECT_EQ(pixel(100, 100), white);

    // Nothing is drawn while several changes belong together.
    view->Command(IVnxView::beginUpdate, nullptr);
    sheet.rectangle(at(20, 20, 80, 80), {sheet.solid(blue)});
    update();
    memoryHost().pump();
    Sleep(30);
    memoryHost().pump();
    EXPECT_EQ(pixel(50, 50), red);
    view->Command(IVnxView::endUpdate, nullptr);
    EXPECT_TRUE(becomes(50, 50, blue));

    int page = 0;
    sheet.document->AddPage(1);
    sheet.rectangle(at(0, 0, side, side), {sheet.solid(red)}, 2);
    EXPECT_EQ(view->SetCurrentPage(2), S_OK);
    EXPECT_TRUE(becomes(50, 50, red));
    EXPECT_EQ(view->SetCurrentPage(7), E_INVALIDARG);
    sheet.document->DeletePage(1);
    view->GetCurrentPage(&page);
    EXPECT_EQ(page, 1) << "the page that it shows is the first one now";
    EXPECT_TRUE(becomes(50, 50, red));
}

TEST_F(Viewing, ZoomsScrollsAndMapsPoints) {
    sheet.rectangle(at(20, 20, 80, 80), {sheet.solid(red)});
    update();
    EXPECT_TRUE(becomes(50, 50, red));
    const SIZE way = {30, 0};
    EXPECT_EQ(view->ScrollBy(&way, 0), S_OK);
    EXPECT_EQ(pixel(52, 50), white) << "what is in sight moves at once";
    EXPECT_EQ(pixel(0, 50), red);
    Holder<IVnxMapper> mapper;
    view->GetDefaultMapper(mapper.out());
    const RECT place = at(80, 80, 80, 80);
    POINT corner = {place.left, place.top}, pixels;
    mapper->TransformPoints(&corner, &pixels, 1);
    EXPECT_EQ(pixels, (POINT{50, 80}));

    tagVNXZOOMSTATE before, after;
    view->GetZoomState(&before);
    EXPECT_EQ(view->Zoom(IVnxView::zoomInAt, &corner), S_OK);
    mapper->TransformPoints(&corner, &pixels, 1);
    EXPECT_EQ(pixels, (POINT{50, 80})) << "the place under the pointer stays, and mappers follow";
    EXPECT_EQ(view->Zoom(IVnxView::previousZoom, nullptr), S_OK);
    view->GetZoomState(&after);
    EXPECT_EQ(before.shown, after.shown);
    EXPECT_EQ(view->Zoom(IVnxView::pageContents, nullptr), S_OK);
    EXPECT_TRUE(becomes(5, 5, red));
    EXPECT_TRUE(becomes(195, 195, red));
    EXPECT_EQ(view->Zoom(99, nullptr), E_INVALIDARG);
}

TEST_F(Viewing, ScrollsWithTheBarsOfItsWindow) {
    const TestWindow framed("framed", {0, 0, side, side}, {.style = WS_VISIBLE | WS_POPUP | WS_HSCROLL | WS_VSCROLL});
    EXPECT_EQ(view->EnableScroll(framed, SB_HORZ, framed, SB_VERT), S_OK);
    tagVNXZOOMSTATE before, after;
    view->GetZoomState(&before);
    auto send = [&](UINT message, int request) {
        const MSG sent = {window, message, WPARAM(request)};
        return view->ProcessMessage(&sent);
    };
    EXPECT_EQ(send(WM_VSCROLL, SB_PAGEDOWN), S_OK);
    EXPECT_EQ(send(WM_HSCROLL, SB_LINEDOWN), S_OK);
    view->GetZoomState(&after);
    EXPECT_GT(after.shown.top, before.shown.top + side * 500);
    EXPECT_GT(after.shown.left, before.shown.left);
    EXPECT_LT(after.shown.left, before.shown.left + side * 500);
    EXPECT_EQ(send(WM_HSCROLL, SB_LINEUP), S_OK);
    view->GetZoomState(&after);
    EXPECT_EQ(after.shown.left, before.shown.left);
    EXPECT_EQ(send(WM_CLOSE, 0), S_FALSE);
}

TEST_F(Viewing, StaysWholeWhileTheDocumentChangesAllTheTime) {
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
        if (i + 1 < changes) {
            sheet.document->DeleteObjects(&added, 1);
            views->UpdatePage(1, &r);
        }
    }
    EXPECT_TRUE(becomes(changes + 5, 195, red));
    EXPECT_TRUE(becomes(24, 24, blue));
    EXPECT_EQ(view->Synchronize(), S_OK);
}

TEST_F(Viewing, LeavesTheDocumentWithItsLastUser) {
    Holder<IVnxView> found;
    EXPECT_EQ(views->FindViewByWindow(window, found.out()), S_OK);
    EXPECT_EQ(found.get(), view.get());
    found.reset();
    EXPECT_EQ(views->FindViewByWindow(window, found.out()), S_OK) << "somebody has it still";
    found.reset();
    view.reset();
    EXPECT_EQ(views->FindViewByWindow(window, found.out()), S_FALSE);
}
} // namespace
