/*
 * Tests the colour conversion, the chain of corrections, the two drawn controls, the zooming
 * picture view and the whole dialog. The fixtures create real windows on a simulated desktop, send
 * mouse and keyboard input through it, and compare pixels, texts and the notifications that the
 * parent heard. Dialog tests queue their input before they open the dialog, because the call
 * returns only after it has closed. Expected pictures come from MakeCorrected itself, so these
 * tests check that the dialog passes on the right settings, not what an effect does.
 */
#include "imaging_dialogs/corrections/auto_correct_dialog.h"

#include <cmath>
#include <numbers>

#include "KXL5Res_corrections_ids.h"
#include "imaging/core/image_sources.h"
#include "imaging/effects/enhancement.h"
#include "interface/test_ground.h"
#include "interface/test_image.h"

namespace ids = KXL5Res_ids;

namespace {
using Bytes = std::vector<uint8_t>;

// Copies the rows with their padding, so two results are comparable only for pictures of the same
// size and format.
Bytes bitsOf(HIMAGE image) {
    const uint8_t* const bits = KBLGetBits(image);
    return {bits, bits + size_t(KBLGetScanBytes(image)) * size_t(KBLHeight(image))};
}

// A picture with all brightness levels in several tints.
OwnedImage photograph(int width = 256, int height = 120) {
    // With the default size, the three channels reach 199, 218 and 219 at the right edge, so no
    // value wraps around in its byte.
    OwnedImage image = placeImage(width, height);
    for (int y = 0; y < height; ++y) {
        uint8_t* pixel = KBLGetBits(image.get()) + size_t(y) * size_t(KBLGetScanBytes(image.get()));
        for (int x = 0; x < width; ++x, pixel += 3)
            pixel[0] = uint8_t(x * 200 / width), pixel[1] = uint8_t(x * (y + 100) / width),
            pixel[2] = uint8_t(40 + x * 180 / width);
    }
    return image;
}

TEST(Hsl, AgreesWithTheDefinition) {
    // On each side of the colour hexagon, one channel rises or falls.
    for (int side = 0; side < 6; ++side)
        for (int step = 0; step < 255; step += 17) {
            // A step of 255 is left out because it would repeat the first colour of the next side.
            // Example: side 1 with step 51 is RGB(204, 255, 0), whose hue is (1 + 0.2) / 6 = 0.2.
            const int up = step, down = 255 - step;
            const int channels[6][3] = {{255, up, 0},   {down, 255, 0}, {0, 255, up},
                                        {0, down, 255}, {up, 0, 255},   {255, 0, down}};
            const int* const c = channels[side];
            const COLORREF color = RGB(c[0], c[1], c[2]);
            const Hsl hsl = RgbToHsl(color);
            EXPECT_NEAR(hsl.hue, (side + step / 255.0) / 6, 1e-9);
            EXPECT_NEAR(hsl.saturation, 1, 1e-9);
            EXPECT_NEAR(hsl.lightness, 0.5, 1e-9);
            EXPECT_EQ(HslToColour(hsl), color);
        }
    for (const COLORREF color :
         {RGB(0, 0, 0), RGB(255, 255, 255), RGB(128, 128, 128), RGB(12, 200, 77), RGB(250, 240, 9)})
        EXPECT_EQ(HslToColour(RgbToHsl(color)), color);
    // A hue of 1 is the same as 0. The reach is 0.25, so red gets 0.75 + 0.25 = 1, while green and
    // blue get 0.5, which is 127.5 and is rounded up to 128.
    EXPECT_EQ(HslToColour({1, 1, 0.75}), RGB(255, 128, 128));
    EXPECT_EQ(RgbToHsl(RGB(7, 7, 7)).saturation, 0);
}

TEST(Corrections, LeaveAPictureAloneThatNeedsNone) {
    const OwnedImage picture = photograph();
    const Bytes before = bitsOf(picture.get());
    // With default settings only the balance step runs, and the empty token never requests a stop.
    const OwnedImage same = MakeCorrected(picture.get(), {}, {});
    EXPECT_EQ(bitsOf(same.get()), before);
    // Without highlights and shadows, the function must not change anything.
    const OwnedImage copy(KBLCreateImageFrom(picture.get(), false));
    // These are the values that the luminosity step would pass with default settings: 0.015 is
    // half of the default dark amount.
    KblAIPEnhanceExposure(copy.get(), 0, 0, 40, 0.015, 5);
    EXPECT_EQ(bitsOf(copy.get()), before);

    bool Corrections::*const switches[] = {&Corrections::enhancesFirst, &Corrections::shiftsTemperature,
                                           &Corrections::lightensCorners, &Corrections::stretchesTones};
    // Each switch is set alone in fresh settings, so a step that did nothing couldn't hide behind
    // another one.
    for (const auto each : switches) {
        Corrections wanted;
        wanted.*each = true;
        EXPECT_NE(bitsOf(MakeCorrected(picture.get(), wanted, {}).get()), before);
    }
    std::stop_source stop;
    // The request comes before the call, so the function returns null before its first step.
    stop.request_stop();
    EXPECT_FALSE(MakeCorrected(picture.get(), {}, stop.get_token()));
    EXPECT_EQ(bitsOf(picture.get()), before);
}

// Puts a wheel and a bar on two static frames, as in a dialog. Both frames have the same parent,
// whose received commands are read with takeHeard.
struct Wheel : testing::Test {
    Wheel() {
        frame =
            CreateWindowEx(0, "Static", "", WS_CHILD | WS_VISIBLE | SS_ETCHEDFRAME, 0, 0, 150, 180, ground, 7, nullptr);
        other = CreateWindowEx(0, "Static", "", WS_CHILD | WS_VISIBLE | SS_ETCHEDFRAME, 200, 0, 120, 190, ground, 8,
                               nullptr);
        wheel.Attach(frame);
        bar.Attach(other);
    }
    std::string shares() const {
        return GetDlgItemText(wheel, 1) + " " + GetDlgItemText(wheel, 2) + " " + GetDlgItemText(wheel, 3);
    }
    MemoryHost& desktop = memoryHost();
    ControlGround ground;
    HWND frame = nullptr, other = nullptr;
    CColorBalanceWheel wheel;
    CLuminanceBar bar;
};

TEST_F(Wheel, TurnsAPlaceIntoAColour) {
    EXPECT_EQ(shares(), "100.0 100.0 100.0");
    desktop.drag(wheel, {75, 75}, {75, 1}); // beyond the rim
    EXPECT_EQ(shares(), "124.9 74.9 74.9");
    EXPECT_EQ(wheel.GetColor(), RGB(255, 0, 0));
    // The number before the colon is the command ID `dragEnded`. A whole drag sends it once,
    // however often the mouse moved.
    EXPECT_EQ(takeHeard(), "1044:0");
    // A click in the corner misses the disc. The colour stays, but the parent is still notified.
    desktop.click(wheel, {3, 3});
    EXPECT_EQ(takeHeard(), "1044:0");
    EXPECT_EQ(wheel.GetColor(), RGB(255, 0, 0)) << "beside the disc";
    for (const COLORREF color : {RGB(0, 255, 255), RGB(128, 0, 255), RGB(191, 64, 64)}) {
        wheel.SetColor(color);
        EXPECT_EQ(wheel.GetColor(), color);
        desktop.pump();
    }
    wheel.SetColor(RGB(0, 255, 0)); // the disc must have this hue at the position of the marker
    desktop.pump();
    // Red is at the top and the hue runs clockwise, so green is 120 degrees further, at the lower
    // right. With a radius of 62 around (75, 75), this is the pixel (128, 106).
    const Hsl there = RgbToHsl(
        pixelAt(wheel, int(75 + 62 * std::sin(std::numbers::pi / 3)), int(75 + 62 * std::cos(std::numbers::pi / 3))));
    EXPECT_NEAR(there.hue, 1.0 / 3, 0.02);
    wheel.SetColor(RGB(128, 128, 128));
    EXPECT_EQ(shares(), "100.0 100.0 100.0");
    desktop.pump();
    // Discards what was heard so far, so that the last check sees only the notification of the
    // next click.
    takeHeard();
    desktop.click(wheel, {75, 40}, 3); // picks the colour of the wheel at this point
    EXPECT_EQ(wheel.GetColor(), RGB(255, 0, 0));
    // The drag to the rim lowered green and blue to 74.9, whereas this click raises red alone.
    EXPECT_EQ(shares(), "124.9 100.0 100.0");
    EXPECT_EQ(takeHeard(), "1044:0");
}

TEST_F(Wheel, BarGoesFromHalfToDouble) {
    const auto at = [&](POINT point) {
        desktop.click(bar, point);
        return bar.GetValue();
    };
    // A click takes the middle of its pixel row. At 96 dpi the bar begins at row 10 and is 170
    // high, so the top row gives 1 - 0.5 / 170 = 0.997 and not exactly 1.
    EXPECT_NEAR(at({30, 10}), 1, 0.01);
    EXPECT_NEAR(at({30, 179}), 0, 0.01);
    // The triangles cover the columns 65 to 75, and the one for 0.5 points at row 95. A click
    // there sets its exact value, which a click on the bar itself would miss.
    EXPECT_EQ(at({70, 95}), 0.5) << "its mark";
    EXPECT_EQ(at({70, 10}), 1);
    // Row 189 is below the bar and would give a negative value, which is limited to 0.
    desktop.drag(bar, {30, 100}, {30, 189});
    EXPECT_EQ(bar.GetValue(), 0);
    // Four clicks and one drag. The clicks on the marks start no drag and are notified when the
    // button is released.
    EXPECT_EQ(takeHeard(), "1044:0 1044:0 1044:0 1044:0 1044:0");
    desktop.moveTo(bar, {30, 100});
    desktop.buttonDown();
    // Takes the capture away in the middle of a drag, as another window could do. This must count
    // as its end.
    ReleaseCapture();
    EXPECT_EQ(takeHeard(), "1044:0") << "the picture must get the value that is shown";
    // Releases the button away from the bar, so that the pressed state doesn't reach the next
    // test.
    desktop.moveTo(nullptr, {1279, 799});
    desktop.buttonUp();
    bar.SetValue(1.7);
    EXPECT_EQ(bar.GetValue(), 1);
}

struct Zoomed : testing::Test {
    Zoomed() {
        // The class must be known before CreateWindowEx asks for it by name.
        CPaletteImageWnd::RegisterWindowClass();
        view.Attach(
            CreateWindowEx(0, "DLGPALETTEIMAGEWND", "", WS_CHILD | WS_VISIBLE, 0, 0, 200, 200, ground, 9, nullptr));
    }
    // Returns the position in the picture that is shown at this point.
    POINT pixelUnder(POINT point) const {
        // The test picture holds its own coordinates as colours, the column in red and the row in
        // green. This works for up to 256 columns and rows.
        const COLORREF color = pixelAt(view, point.x, point.y);
        return {GetRValue(color), GetGValue(color)};
    }
    MemoryHost& desktop = memoryHost();
    ControlGround ground;
    CPaletteImageWnd view;
};

TEST_F(Zoomed, ClicksAndRectanglesKeepTheirPlace) {
    desktop.click(view, {5, 5}); // no picture yet
    view.SetImage(placeImage(250, 250));
    EXPECT_EQ(view.GetZoom(), 78);
    takeHeard();
    desktop.click(view, {100, 100}); // twice the zoom is 157 %; the nearest step is 100 %
    EXPECT_EQ(view.GetZoom(), 100);
    EXPECT_EQ(takeHeard(), "1231:0");
    const POINT aimed = pixelUnder({60, 70});
    desktop.click(view, {60, 70});
    EXPECT_EQ(view.GetZoom(), 200);
    desktop.pump();
    // The client area is read after zooming, because scroll bars may have made it smaller. The
    // point that was clicked must now be in its middle, give or take a pixel of rounding.
    const RECT client = GetClientRect(view);
    const POINT now = pixelUnder({client.right / 2, client.bottom / 2});
    EXPECT_NEAR(now.x, aimed.x, 1);
    EXPECT_NEAR(now.y, aimed.y, 1);
    desktop.click(view, {60, 70}, 1, MK_SHIFT);
    EXPECT_EQ(view.GetZoom(), 100);
    desktop.drag(view, {80, 80}, {90, 120});
    EXPECT_EQ(view.GetZoom(), 400) << "a narrow strip: 200 / 40, and the step below";
    // Four clicks lead from 400 over 200, 100 and 50 to 25, and the others must change nothing.
    for (int i = 0; i < 9; ++i)
        desktop.click(view, {60, 70}, 1, MK_SHIFT);
    EXPECT_EQ(view.GetZoom(), 25);
    view.ShowWhole();
    EXPECT_EQ(view.GetZoom(), 78);
    // The steps are 100, 200, 400, 800 and 1600; the last four clicks stay at the limit.
    for (int i = 0; i < 9; ++i)
        desktop.click(view, {60, 70});
    EXPECT_EQ(view.GetZoom(), 1600);
}

TEST_F(Zoomed, ScrollsWithinThePicture) {
    view.SetImage(placeImage(40, 40));
    EXPECT_EQ(view.GetZoom(), 100) << "small ones aren't enlarged";
    view.SetImage(placeImage(250, 250));
    view.SetZoom(100);
    const POINT before = pixelUnder({10, 10});
    SendMessage(view, WM_VSCROLL, SB_LINEDOWN);
    desktop.pump();
    // At 100 %, a line of ten screen pixels is also ten rows of the picture.
    EXPECT_EQ(pixelUnder({10, 10}), (POINT{before.x, before.y + 10}));
    for (int i = 0; i < 9; ++i)
        SendMessage(view, WM_VSCROLL, SB_PAGEDOWN);
    desktop.pump();
    // Nine pages are more than the picture has, so scrolling must stop with its last row, 249, at
    // the lower edge.
    EXPECT_EQ(pixelUnder({10, GetClientRect(view).bottom - 1}).y, 249);
}

TEST_F(Zoomed, StandsInTheMiddleInsideItsBorder) {
    SetWindowLong(view, GWL_STYLE, GetWindowLong(view, GWL_STYLE) | WS_BORDER);
    MoveWindow(view, 0, 0, 204, 204, true);
    view.SetImage(placeImage(250, 250));
    desktop.pump();
    const int side = GetClientRect(view).right;
    // The border takes one pixel from each side of the 204.
    ASSERT_EQ(side, 202);
    // Column 198 of the picture has the same red as the background. This does no harm, because
    // both searches come from outside and stop at the first pixel of the picture.
    const auto isPicture = [&](int at) { return pixelUnder({at, at}).x != 198; }; // 198 is the background
    int first = 0, last = side - 1;
    while (first < side && !isPicture(first))
        ++first;
    while (last > 0 && !isPicture(last))
        --last;
    EXPECT_EQ(first, side - 1 - last);
}

struct Dialog : testing::Test {
    Dialog() { memoryHost(); }
    // Dispatches messages until the condition holds, so that timers and results of the calculation
    // can arrive. It gives up after 30,000 rounds of 2 ms, about a minute, without reporting a
    // failure itself; the checks that follow must notice it.
    void until(const std::function<bool()>& done) {
        for (int i = 0; i < 30'000 && !done(); ++i) {
            Sleep(2);
            MSG message;
            while (PeekMessage(&message, nullptr, 0, 0, PM_REMOVE))
                DispatchMessage(message);
        }
    }
    std::string status() const { return GetDlgItemText(GetActiveWindow(), ids::CorrectionStatus); }
    void click(int id) { SendMessage(GetDlgItem(GetActiveWindow(), id), BM_CLICK); }
    bool isChecked(int id) { return IsDlgButtonChecked(GetActiveWindow(), id); }
    MemoryHost& desktop = memoryHost();
    const OwnedImage picture = photograph();
    const Bytes before = bitsOf(picture.get());
};

TEST_F(Dialog, ChangesThePictureOnlyWhenTheUserAgrees) {
    EXPECT_EQ(KxlDlgsFilter1(0), 0);
    desktop.later([&] { click(IDOK); });
    // The result is 1 after OK as well as after Cancel, so only the bits show whether the picture
    // was changed.
    EXPECT_EQ(KxlDlgsFilter1(picture.get()), 1);
    EXPECT_EQ(bitsOf(picture.get()), before);

    desktop.later([&] {
        click(ids::CorrectFirst);
        // Waits for a finished result, so that Cancel has something to discard.
        until([&] { return status() == "Ready"; });
        click(IDCANCEL);
    });
    EXPECT_EQ(KxlDlgsFilter1(picture.get()), 1);
    EXPECT_EQ(bitsOf(picture.get()), before);

    Corrections wanted;
    // The clicks below must end with the highlights alone being spread, although `SpreadAll` was
    // clicked first.
    wanted.enhancesFirst = wanted.spread.highlights = true;
    const Bytes corrected = bitsOf(MakeCorrected(picture.get(), wanted, {}).get());
    desktop.later([&] {
        click(ids::CorrectFirst); // restarts the calculation while it is running, and presses OK before it is ready
        click(ids::SpreadAll);
        click(ids::SpreadHighlights);
        click(IDOK);
    });
    EXPECT_EQ(KxlDlgsFilter1(picture.get()), 1);
    EXPECT_EQ(bitsOf(picture.get()), corrected);
}

TEST_F(Dialog, TakesTheTemperatureThatIsStillTypedIn) {
    const Corrections wanted{.shiftsTemperature = true, .toKelvin = 9000};
    const Bytes corrected = bitsOf(MakeCorrected(picture.get(), wanted, {}).get());
    desktop.later([&] {
        click(ids::ShiftTemperature);
        // The result that is ready here belongs to the default of 5600 K. Return must not accept
        // it for the new number.
        until([&] { return status() == "Ready"; });
        SetFocus(GetDlgItem(GetActiveWindow(), ids::TargetKelvin));
        // Selects the old text, so that the typed digits replace it.
        desktop.press('A', MK_CONTROL);
        desktop.type("9000");
        desktop.press(VK_RETURN);
    });
    EXPECT_EQ(KxlDlgsFilter1(picture.get()), 1);
    EXPECT_EQ(bitsOf(picture.get()), corrected);
}

TEST_F(Dialog, KeepsItsSettingsWithinTheirRules) {
    desktop.later([&] {
        const HWND dialog = GetActiveWindow();
        // Both switches are on at first. Turning off the second one must turn the first one on
        // again.
        click(ids::BalanceHighlights);
        EXPECT_TRUE(isChecked(ids::BalanceShadows));
        click(ids::BalanceShadows);
        EXPECT_TRUE(isChecked(ids::BalanceHighlights)) << "one of them stays";

        // The text is only tidied when the field loses the focus, so the focus moves to OK before
        // the text is read back.
        const auto type = [&](int id, const char* text) {
            SetFocus(GetDlgItem(dialog, id));
            SetDlgItemText(dialog, id, text);
            SetFocus(GetDlgItem(dialog, IDOK));
            return GetDlgItemText(dialog, id);
        };
        // A source below the least value of 2500 becomes 0, while a target above 9300 is limited
        // to 9300.
        EXPECT_EQ(type(ids::SourceKelvin, "1000"), "0 K");
        EXPECT_EQ(type(ids::TargetKelvin, "9900"), "9300 K");
        EXPECT_EQ(type(ids::TargetKelvin, "5000"), "5000 K");

        const RECT place = GetWindowRect(dialog);
        const int fieldWidth = GetWindowRect(GetDlgItem(dialog, ids::SourceKelvin)).width();
        MoveWindow(dialog, 0, 0, place.width() + 60, place.height() + 30, true);
        EXPECT_EQ(GetWindowRect(GetDlgItem(dialog, ids::SourceKelvin)).width(), fieldWidth) << "beside its arrows";

        click(ids::TakeAwayTint);
        click(ids::ShiftTemperature);
        click(ids::ResetCorrections);
        EXPECT_TRUE(isChecked(ids::TakeAwayTint));
        EXPECT_FALSE(isChecked(ids::ShiftTemperature));
        EXPECT_EQ(GetDlgItemText(dialog, ids::TargetKelvin), "5600 K");
        until([&] { return status() == "Ready"; });
        click(IDCANCEL);
    });
    EXPECT_EQ(KxlDlgsFilter1(picture.get()), 1);

    const OwnedImage grey(KBLCreateImageFast(30, 30, 8, 1));
    desktop.later([&] {
        // An 8-bit picture can't be enhanced first, so the dialog must open with this switch
        // disabled.
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(GetActiveWindow(), ids::CorrectFirst)));
        click(IDCANCEL);
    });
    EXPECT_EQ(KxlDlgsFilter1(grey.get()), 1);
}
} // namespace
