/*
 * Runs a picture view inside a test editor on a simulated desktop and checks what it paints,
 * reports and hands over. The tests open generated pictures, send commands or mouse and key input,
 * and pump the desktop so that waiting work and painting are done before anything is compared.
 * Pictures are built so that errors show: noise reveals shifts, and colours made from the
 * coordinates tell where a pixel came from. The desktop is shared by the tests, while each has its
 * own editor.
 */
#include <cmath>
#include <cstring>

#include "browser_core/thumbnails/test_pictures.h"
#include "imaging/core/pages.h"
#include "imaging/effects/transparency.h"
#include "interface/transparent_pictures.h"
#include "photo_browser/editor_views/test_editor.h"
#include "platform/base/memory_block.h"
#include "platform/objects/stored_data.h"

#include <gtest/gtest.h>

namespace {
// Random pixels, so that any shift is visible.
OwnedImage noise(int width, int height) {
    OwnedImage image(KBLCreateImageFast(width, height, 24, 0));
    uint8_t* bits = KBLGetBits(image.get());
    // The fixed start gives the same noise in each run, so a failure can be repeated. The upper
    // eight bits are taken because the lower bits of such a generator repeat after few steps.
    uint32_t grain = 1;
    for (int i = 0, size = KBLGetScanBytes(image.get()) * height; i < size; ++i)
        bits[i] = uint8_t((grain = grain * 1664525 + 1013904223) >> 24);
    return image;
}

// The view is a reference into the editor, so the editor must be declared before it. page() asks
// anew each time, because a change can replace the image.
struct BitmapViewTest : testing::Test {
    MemoryHost& desktop = memoryHost();
    TestEditor editor;
    CKpxEditorViewBmp& view = editor.view;

    HIMAGE page() { return view.GetImage(); }
    void run(ViewCommand command, intptr_t argument = 0) {
        view.DoCommand(command, argument);
        desktop.pump();
    }
};

TEST_F(BitmapViewTest, ChangesOnePageAndTakesTheChangeBack) {
    OwnedImage document = placeImage(60, 40, 1);
    for (const int number : {2, 3})
        KblAddPage(document.get(), placeImage(60, 40, number).release(), number - 1);
    // Positions for adding count from 0, but pages are fetched from 1. The handle is kept to prove
    // later that changes to other pages neither copy nor replace this one.
    const HIMAGE third = KblGetPage(document.get(), 3);
    ASSERT_TRUE(view.OpenImage(std::move(document)));
    EXPECT_EQ(editor.status[1], "60 x 40 x 24 (page 1/3)");
    EXPECT_FALSE(view.IsCommandEnabled(ViewCommand::Undo));
    EXPECT_FALSE(editor.isModified);

    for (const int number : {1, 2}) {
        view.SetCurrentPage(number);
        run(ViewCommand::Transform, 3);
        EXPECT_EQ(KBLHeight(page()), 60) << number;
        EXPECT_EQ(view.GetPageCount(), 3) << number;
        // There is one step to take back, and undo swaps it with the present picture. After the
        // turn to height 60, three undos give 40, 60 and 40 again.
        for (const int height : {40, 60, 40}) {
            run(ViewCommand::Undo);
            EXPECT_EQ(KBLHeight(page()), height) << number;
            // The picture holds x in red, y in green and the page number in blue, the third byte
            // of a COLORREF. This shows that undo brought back the right page.
            EXPECT_EQ(colorAt(page(), 0, 0) >> 16, COLORREF(number));
        }
        EXPECT_EQ(view.GetPageCount(), 3);
    }
    EXPECT_TRUE(editor.isModified);
    // Undo while another page is shown.
    view.SetCurrentPage(3);
    EXPECT_EQ(page(), third) << "pages that nobody changed are still the same";
    // The last change was made on page 2, which was left at height 40. This undo turns it again to
    // 60 and must leave page 3 to show it.
    run(ViewCommand::Undo);
    EXPECT_EQ(view.GetCurrentPage(), 2) << "the user sees what he changes";
    EXPECT_EQ(KBLHeight(page()), 60);

    OwnedImage scans(KBLCreateImage(9, 8, 1));
    KblAddPage(scans.get(), KBLCreateImage(9, 8, 8), 1);
    ASSERT_TRUE(view.OpenImage(std::move(scans)));
    EXPECT_EQ(editor.status[1], "9 x 8 x 1 (page 1/2)") << "not as it is painted";
    // Cleared by hand, so that only the replacement below could set it again. A true colour copy
    // of a page with 1 bit has another format but the same look.
    editor.isModified = false;
    EXPECT_TRUE(view.ReplaceImage(InTrueColors(page())));
    EXPECT_FALSE(editor.isModified) << "it looks the same";
}

TEST_F(BitmapViewTest, CommandsWithoutEffectBringNoChangeBack) {
    ASSERT_TRUE(view.OpenImage(placeImage(60, 40)));
    // Replaces the page with an equal copy, as a command does that has no effect. It must succeed
    // without becoming a step for undo.
    const auto changeNothing = [&] { EXPECT_TRUE(view.ReplaceImage(OwnedImage(KBLCreateImageFrom(page(), true)))); };
    run(ViewCommand::Transform, 3);
    changeNothing();
    run(ViewCommand::Undo);
    EXPECT_EQ(KBLHeight(page()), 40) << "an ordinary step stays";
    // The picture is back at 40, and another undo would normally turn it to 60 again. After a
    // command without effect, that must no longer happen.
    changeNothing();
    run(ViewCommand::Undo);
    EXPECT_EQ(KBLHeight(page()), 40) << "the user takes back the last command, not what he has taken back already";
}

TEST_F(BitmapViewTest, ScrollsWithoutSeams) {
    // Odd sizes make the reduced picture end between screen pixels: 1501 * 0.37 is 555.37. Errors
    // in rounding while scrolling would show as seams.
    ASSERT_TRUE(view.OpenImage(noise(1501, 1203)));
    for (const int mode : {0, 1, 3}) {
        editor.context.SetEditorImageMode(mode);
        for (const float zoom : {0.5F, 0.37F, 1.F, 4.F}) {
            view.SetZoom(zoom);
            desktop.pump();
            // Small steps reuse nearly all kept pixels. The step of 1000 is larger than the
            // window, so nothing can be reused, and at small zooms it runs into the edge.
            for (const POINT step : {POINT{7, 0}, {0, 15}, {-3, 11}, {40, -33}, {1000, 1000}, {-250, -11}}) {
                view.ScrollBy(step);
                desktop.pump();
            }
            const Pixels scrolled = desktop.picture(view);
            view.OnImageReplaced(false);
            // One pixel less and back again: each time the area differs from the kept view, so
            // OnPaint() marks the kept pixels as stale. The size ends as it began, which makes
            // both pictures comparable.
            MoveWindow(view, 0, 0, 400, 299, true); // resizing paints everything anew
            MoveWindow(view, 0, 0, 400, 300, true);
            desktop.pump();
            const Pixels fresh = desktop.picture(view);
            int worst = 0;
            // Each pixel has 4 bytes. A strip of 20 pixels at the right and bottom is left out.
            // The limit of 1 allows for rounding.
            for (int y = 0; y < 280; ++y)
                for (int x = 0; x < 380 * 4; ++x)
                    worst = std::max(worst, std::abs(scrolled->row(y)[x] - fresh->row(y)[x]));
            EXPECT_LE(worst, 1) << zoom << ", mode " << mode;
        }
    }
}

TEST_F(BitmapViewTest, ShowsPhotographsReducedUntilAllPixelsAreThere) {
    const TestFolder folder;
    const std::string path = folder.path + "/photograph.jpg";
    savePicture(path, RGB(200, 100, 50), 1600, 1200);
    ASSERT_TRUE(view.OpenFile(path));
    // The status shows the full size at once, although the first painting uses pixels read in
    // reduced size. page() then waits for the whole file.
    EXPECT_EQ(editor.status[1], "1600 x 1200 x 24");
    EXPECT_TRUE(isNear(desktop.pixel(view, {200, 150}), RGB(200, 100, 50)));
    EXPECT_EQ(KBLWidth(page()), 1600);
    desktop.pump();
    EXPECT_EQ(KBLWidth(page()), 1600);

    // A new window appears at once, its picture when it is read.
    editor.isSeen = false;
    const std::string other = folder.path + "/other.jpg";
    savePicture(other, RGB(50, 100, 200), 1600, 1200);
    ASSERT_TRUE(view.OpenFile(other));
    // While the window isn't seen, OpenFile() returns before the picture is there, so the test
    // pumps until its colour arrives.
    EXPECT_TRUE(pumpUntil([&] { return desktop.pump(), isNear(desktop.pixel(view, {200, 150}), RGB(50, 100, 200)); }));
    EXPECT_EQ(editor.status[1], "1600 x 1200 x 24");
    editor.isSeen = true;

    // After a change, the pixels that were read in reduced size mustn't be used.
    OwnedImage black(KBLCreateImage(1600, 1200, 24));
    // page() comes first, so that the whole file has been read before the change. The black image
    // has the same size, so only its pixels can show whether old ones are still used.
    ASSERT_TRUE(page() && view.ReplaceImage(std::move(black)));
    desktop.pump();
    EXPECT_EQ(desktop.pixel(view, {200, 150}), 0u);

    // If a picture can't be read, the open one stays.
    desktop.later([&] { desktop.press(VK_RETURN); });
    // The failure shows a message that waits for the user. The key that closes it must therefore
    // be queued before this call.
    EXPECT_FALSE(view.OpenFile(folder.path + "/missing.jpg"));
    EXPECT_EQ(KBLWidth(page()), 1600);
}

TEST_F(BitmapViewTest, LooksTheSameWhenLessIsReadForDistantViews) {
    OwnedImage image(KBLCreateImageFast(3001, 2001, 24, 0));
    uint8_t* bits = KBLGetBits(image.get());
    // Goes row by row, because 3001 * 3 = 9003 bytes are padded to 9004. The waves are smooth and
    // stay between 7 and 247, so different ways of reducing them differ only a little.
    for (int y = 0; y < 2001; ++y, bits += KBLGetScanBytes(image.get()))
        for (int x = 0; x < 3001 * 3; ++x)
            bits[x] = uint8_t(127 + 120 * std::sin(x / 90.0) * std::sin(y / 25.0));
    ASSERT_TRUE(view.OpenImage(std::move(image)));
    for (const float zoom : {0.F, 0.5F, 0.25F}) {
        view.SetZoom(zoom);
        view.OpenImage(OwnedImage(KBLCreateImageFrom(page(), true))); // starts without the copy in half size
        view.SetZoom(zoom);
        // Paints at once without pumping, so the first picture is taken before the one for distant
        // views is ready. The loop below then pumps until it is.
        UpdateWindow(view);
        const Pixels first = desktop.picture(view);
        ASSERT_TRUE(pumpUntil([&] { return desktop.pump(), view.IsReadyForDistantViews(); }));
        const Pixels next = desktop.picture(view);
        int worst = 0;
        for (int y = 0; y < 280; ++y)
            for (int x = 0; x < 380 * 4; ++x)
                worst = std::max(worst, std::abs(first->row(y)[x] - next->row(y)[x]));
        EXPECT_LE(worst, 4) << zoom;
    }
}

// Nothing is compared: the test passes if each tool survives painting and dragging in a window
// with no area, hardly any, and the usual one.
TEST_F(BitmapViewTest, DrawsNothingWithoutRoom) {
    ASSERT_TRUE(view.OpenImage(placeImage(60, 40)));
    for (int tool = ZoomTool; tool <= RedEyeTool; ++tool) {
        editor.SelectTool(tool);
        for (const SIZE size : {SIZE{0, 0}, {3, 3}, {400, 300}}) {
            MoveWindow(view, 0, 0, size.cx, size.cy, true);
            desktop.pump();
            desktop.drag(view, {1, 1}, {30, 20});
        }
    }
}

TEST_F(BitmapViewTest, HandsOnWhatIsSelectedAndTakesWhatIsWhole) {
    const auto data = Holder<IDataObject>::take(new StoredData);
    EXPECT_FALSE(CKpxEditorViewBmp::CanPasteDataObject(data.get()));
    EXPECT_FALSE(view.CopyToDataObject(data.get(), true)) << "there is nothing yet";
    ASSERT_TRUE(view.OpenImage(placeImage(200, 100)));
    editor.SelectTool(SelectionTool);
    editor.drag({20, 10}, {80, 50});
    // Enter belongs to the selection until it is used. Copying marks it as used, so the same
    // question gives false below, though the step for the right button remains open.
    EXPECT_TRUE(view.KeepsKey(VK_RETURN, true));
    ASSERT_TRUE(view.CopyToDataObject(data.get(), true));
    EXPECT_NE(view.GetOpenStep(), 0u) << "the right button still crops";
    EXPECT_FALSE(view.KeepsKey(VK_RETURN, true))
        << "Enter, meant for leaving, would crop the picture to what was copied";
    ASSERT_TRUE(CKpxEditorViewBmp::CanPasteDataObject(data.get()));
    ASSERT_TRUE(view.OpenImage(CKpxEditorViewBmp::ImageIn(*data)));
    // The drag from (20, 10) to (80, 50) selects 60 x 40 pixels, and the first pixel still has the
    // colour of its old place.
    EXPECT_EQ(KBLWidth(page()), 60);
    EXPECT_EQ(KBLHeight(page()), 40);
    EXPECT_EQ(colorAt(page(), 0, 0), RGB(20, 10, 0));

    // The data are shorter than the header says.
    const FORMATETC format{.cfFormat = CF_DIB};
    STGMEDIUM medium;
    medium.tymed = TYMED_HGLOBAL;
    medium.hGlobal = GlobalAlloc(0, sizeof(BITMAPINFOHEADER) + 8);
    // This header promises 5000 * 5000 * 3 = 75,000,000 bytes, but only 8 follow it.
    const BITMAPINFOHEADER header{.biWidth = 5000, .biHeight = 5000, .biBitCount = 24};
    std::memcpy(GlobalLock(medium.hGlobal), &header, sizeof header);
    GlobalUnlock(medium.hGlobal);
    ASSERT_TRUE(SUCCEEDED(data->SetData(&format, &medium, true)));
    EXPECT_FALSE(CKpxEditorViewBmp::ImageIn(*data));

    OwnedImage clear = placeImage(200, 100);
    ASSERT_TRUE(KBLSetImageTransparentEx(clear.get(), KBLCreateImage(200, 100, 8)));
    ASSERT_TRUE(view.OpenImage(std::move(clear)));
    ASSERT_TRUE(view.CopyToDataObject(data.get(), true));
    // The data now hold an opaque and a transparent form, and ImageIn() must choose the
    // transparent one. OverWhite() would give nothing for an opaque picture.
    EXPECT_TRUE(OverWhite(CKpxEditorViewBmp::ImageIn(*data).get())) << "it is still transparent";
}

TEST_F(BitmapViewTest, MovesAndZoomsWithTheMouse) {
    ASSERT_TRUE(view.OpenImage(noise(1000, 800)));
    editor.SelectTool(SelectionTool);
    view.SetZoom(1);
    desktop.pump();
    const POINT corner{view.GetGeometry().display.left, view.GetGeometry().display.top};
    desktop.drag(view, {100, 100}, {80, 130}, 3);
    EXPECT_EQ(view.GetGeometry().display.left, corner.x - 20);
    EXPECT_EQ(view.GetGeometry().display.top, corner.y + 30);
    EXPECT_EQ(view.GetCurrentTool(), SelectionTool) << "the middle button lends the hand only";

    const POINT pointer{300, 50}, under = view.GetGeometry().ScreenToImage(pointer);
    desktop.wheel(view, pointer, 120, MK_CONTROL | MK_SHIFT);
    EXPECT_EQ(editor.zoom, 2);
    // Zooming with the wheel keeps the pixel under the pointer in place.
    EXPECT_EQ(view.GetGeometry().ScreenToImage(pointer), under);
    const int top = view.GetGeometry().display.top;
    desktop.wheel(view, pointer, -120, MK_CONTROL);
    EXPECT_EQ(view.GetGeometry().display.top, top - 15);
    takeHeard();
    desktop.wheel(view, pointer, -120);
    EXPECT_EQ(takeHeard(), "20118:0") << "the next picture";

    editor.SelectTool(ZoomTool);
    desktop.click(view, pointer, 2);
    EXPECT_EQ(editor.zoom, 1);
    // The dragged area of 90 x 70 pixels fits about four times into the window, so the zoom goes
    // from 1 to 4.
    desktop.drag(view, {100, 100}, {190, 170});
    EXPECT_EQ(editor.zoom, 4);
    view.ToggleFitToWindow();
    EXPECT_EQ(editor.zoom, 0);
    view.ToggleFitToWindow();
    EXPECT_EQ(editor.zoom, 4);
    // Turning changes the size and fits the picture again, but the zoom that the toggle remembers
    // must survive this.
    run(ViewCommand::Transform, 3);
    EXPECT_EQ(editor.zoom, 0) << "another size";
    view.ToggleFitToWindow();
    EXPECT_EQ(editor.zoom, 4);
}
} // namespace
