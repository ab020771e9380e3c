/*
 * Records small metafiles, plays them through ImportFile() into devices that listen or fail, and
 * checks the operations, the error returned and the look of the result. pageOf() and pixelsOf()
 * lead from drawing calls to a metafile and on to pixels. RecordingDevice keeps what it hears and
 * also turns it back into pages, so the pixels before and after the round trip can be compared
 * with some tolerance. A device's abilities have to be chosen before ImportFile() is called.
 */
#include "graphic_filters/import/wmfimport/picture_player.h"

#include <gtest/gtest.h>

#include "common/picture_marks.h"
#include "graphic_filters/framework/export_run.h"
#include "graphic_filters/framework/picture_recorder.h"
#include "graphic_filters/import/wmfimport/font_use.h"
#include "platform/graphics/test_canvas.h"

namespace {
constexpr int side = 240;

struct RecordingDevice : DeviceDriver {
    DeviceAbilities can;
    PictureRecorder recorder;
    std::vector<Operation> heard;
    DeviceAbilities abilities() const override { return can; }
    int perform(const Operation& operation) override {
        // Noted before it is performed, so an operation that the recorder refuses counts as heard
        // too.
        heard.push_back(operation);
        return recorder.perform(operation);
    }
    bool hears(Element element) const { return std::ranges::find(heard, element, &Operation::element) != heard.end(); }
};

GraphicPage pageOf(const std::function<void(HDC)>& draw) {
    // The frame is in hundredths of a millimetre: 240 pixels at 96 per inch are 2.5 inches, and
    // 240 * 2540 / 96 = 6350.
    const RECT frame{0, 0, side * 2540 / 96, side * 2540 / 96};
    const HDC dc = CreateEnhMetaFile(nullptr, &frame);
    draw(dc);
    return {CloseEnhMetaFile(dc), {0, 0, side, side}, 96, "page"};
}

std::vector<uint32_t> pixelsOf(const GraphicPage& page) {
    const TestCanvas canvas(side, side);
    PlayEnhMetaFile(canvas.dc, page.picture, {0, 0, side, side});
    const auto* first = reinterpret_cast<const uint32_t*>(canvas.pixels->bits);
    // Copies the pixels, because the canvas ends with this function.
    return {first, first + side * side};
}

// Compares the three colour bytes one by one and ignores the highest: 0 and 96 are alike, 0 and 97
// aren't.
bool alike(uint32_t a, uint32_t b) {
    constexpr int near = 96; // large, because edges of letters are smoothed
    for (int shift = 0; shift < 24; shift += 8)
        if (std::abs(int(a >> shift & 0xFF) - int(b >> shift & 0xFF)) > near) return false;
    return true;
}

// Counts pixels whose colour is missing at the same position and beside it, since edges may differ by one pixel.
int difference(const std::vector<uint32_t>& a, const std::vector<uint32_t>& b) {
    int count = 0;
    // Leaves out the outermost pixels, so that all nine positions looked at below exist.
    for (int y = 1; y < side - 1; ++y)
        for (int x = 1; x < side - 1; ++x) {
            bool isThere = false;
            // Runs through the square of 3 by 3 pixels around the position: near = 5 gives row 5 /
            // 3 - 1 = 0 and column 5 % 3 - 1 = 1, the pixel to the right.
            for (int near = 0; near < 9 && !isThere; ++near)
                isThere = alike(a[size_t(y * side + x)], b[size_t((y + near / 3 - 1) * side + x + near % 3 - 1)]);
            count += !isThere;
        }
    return count;
}

template <typename Handle>
void with(HDC dc, Handle object, const std::function<void()>& draw) {
    // The order matters: `selected` is destroyed first, so the object has left the context before
    // its owner deletes it.
    const Owned<Handle> owner = object;
    const Selected<Handle> selected(dc, object);
    draw();
}

HBITMAP checks(int bits) {
    const Pixels pixels = createPixels({8, 8, bits, true});
    for (int y = 0; y < 8; ++y)
        for (int x = 0; x < 8; ++x) {
            uint8_t* pixel = pixels->row(y) + x * bits / 8;
            // Squares of 4 by 4 pixels alternate between the first two colour bytes, blue and
            // green: x = 5, y = 2 gives (1 + 0) % 2 = 1, green. `bits` must be 24 or 32, since two
            // or more whole bytes a pixel are expected.
            pixel[(x / 4 + y / 4) % 2] = 200;
            if (bits == 32) pixel[3] = 200; // colours must not exceed the alpha
        }
    return bitmapFromPixels(pixels);
}

void copyChecks(HDC dc, int bits, const std::function<void(HDC)>& copy) {
    const HDC source = CreateCompatibleDC(dc);
    with(source, checks(bits), [&] { copy(source); });
    DeleteDC(source);
}

// Angles are in tenths of a degree, counted anticlockwise, so -300 turns the text 30 degrees
// clockwise. Without `advances` the font's own widths apply; otherwise there must be one for each
// character.
void text(HDC dc, const char* face, const char* words, int angle = 0, const int* advances = nullptr) {
    LOGFONT font{.lfHeight = -30, .lfEscapement = angle, .lfOrientation = angle, .lfFaceName = face};
    with(dc, CreateFontIndirect(font), [&] {
        SetBkMode(dc, TRANSPARENT);
        ExtTextOut(dc, 20, 60, 0, nullptr, words, advances);
    });
}

struct Case {
    const char* name;
    std::function<void(HDC)> draw;
    Element has; // an element that the operations must contain
};
const Case cases[] = {
    {"a thick dashed curve",
     [](HDC dc) {
         const DWORD dashes[] = {20, 10};
         const POINT points[] = {{20, 200}, {60, 0}, {180, 240}, {220, 20}};
         with(dc, ExtCreatePen(PS_GEOMETRIC | PS_USERSTYLE | PS_ENDCAP_FLAT, 8, RGB(0, 0, 200), dashes),
              [&] { PolyBezier(dc, points); });
     },
     Element::Primitive},
    {"a filled ellipse with an edge",
     [](HDC dc) { with(dc, CreateSolidBrush(RGB(250, 200, 0)), [&] { Ellipse(dc, 20, 40, 200, 180); }); },
     Element::BeginFigure},
    {"a clip through another one",
     [](HDC dc) {
         BeginPath(dc);
         Ellipse(dc, 20, 20, 200, 200);
         EndPath(dc);
         SelectClipPath(dc, RGN_COPY);
         IntersectClipRect(dc, 60, 0, 240, 240);
         FillSolidRect(dc, {0, 0, 240, 120}, RGB(200, 0, 0));
         // Without clips again, the blue bar shows whether the old regions were switched off: it
         // lies below the ellipse and would vanish otherwise.
         SelectClipRgn(dc, nullptr);
         FillSolidRect(dc, {0, 220, 240, 230}, RGB(0, 0, 200));
     },
     Element::RegionIndicator},
    {"a pattern",
     [](HDC dc) {
         const CBitmap tile = checks(24);
         // The rectangle begins at 30, which isn't a multiple of the tile's 8 pixels, so a pattern
         // aligned to the shape instead of the page would look different.
         with(dc, CreatePatternBrush(tile), [&] { Rectangle(dc, 30, 30, 210, 100); });
     },
     Element::CellArray},
    {"text", [](HDC dc) { text(dc, "Arial", "Word by word"); }, Element::Text},
    {"turned text of a narrow face", [](HDC dc) { text(dc, "Liberation Sans Narrow", "Narrow", -300); }, Element::Text},
    {"a justified line",
     [](HDC dc) {
         // The two spaces take 50 and the letters 17, as in a line stretched to a margin.
         const int advances[] = {17, 50, 17, 50, 17, 17};
         text(dc, "Arial", "a b cd", 0, advances);
     },
     Element::Text},
    {"spaced letters",
     [](HDC dc) {
         const int advances[] = {35, 35, 35, 35, 35};
         text(dc, "Arial", "pilot", 0, advances);
     },
     Element::Text},
    {"letters that targets don't have", [](HDC dc) { text(dc, "Arial", "Łódź"); }, Element::BeginFigure},
    {"letters from right to left, with figures", [](HDC dc) { text(dc, "DejaVu Sans", "ם 26 אב"); },
     Element::BeginFigure},
    {"a stretched picture",
     [](HDC dc) {
         // Scales by 15 across and 10 down, so that mixed-up axes would be noticed.
         copyChecks(dc, 24, [&](HDC source) { StretchBlt(dc, 40, 40, 120, 80, source, 0, 0, 8, 8, SRCCOPY); });
     },
     Element::CellArray},
    {"a picture that lets something through",
     [](HDC dc) {
         FillSolidRect(dc, {0, 60, 240, 120}, RGB(0, 160, 0));
         // The constant 160 multiplies the picture's own alpha of 200, which leaves about 125 of
         // 255. The picture lies partly on the green bar and partly on paper, so mixing with both
         // is compared.
         copyChecks(dc, 32, [&](HDC source) { AlphaBlend(dc, 40, 40, 120, 160, source, 0, 0, 8, 8, 160); });
     },
     Element::CellArray},
    {"a text below something translucent",
     [](HDC dc) {
         // The text comes first, because the target without alpha gets it again within the mixed
         // picture.
         text(dc, "Liberation Mono", "Wide letters");
         copyChecks(dc, 32, [&](HDC source) { AlphaBlend(dc, 10, 55, 220, 50, source, 0, 0, 8, 8, 60); });
     },
     Element::CellArray},
    {"inverted areas",
     [](HDC dc) {
         FillSolidRect(dc, {0, 60, 240, 120}, RGB(0, 160, 0));
         // The area covers both paper and bar: white has to turn black, and the green has to
         // become RGB(255, 95, 255).
         InvertRect(dc, {40, 40, 160, 200});
     },
     Element::CellArray},
};
} // namespace

TEST(PicturePlayer, whatItPlaysLooksTheSame) {
    for (const Case& each : cases) {
        std::vector<GraphicPage> pages;
        pages.push_back(pageOf(each.draw));
        const auto before = pixelsOf(pages[0]);
        // A case that draws nothing would pass all the comparisons below, so each must differ
        // clearly from an empty white page.
        EXPECT_GT(difference(before, std::vector<uint32_t>(before.size(), 0xFFFFFF)), 300) << each.name;
        for (const bool canAll : {false, true}) {
            RecordingDevice device;
            device.can = {canAll, canAll, canAll};
            ASSERT_EQ(ImportFile(pages, device, nullptr), 0) << each.name;
            const auto again = device.recorder.takePages();
            ASSERT_EQ(again.size(), 1u);
            const auto after = pixelsOf(again[0]);
            // Both directions are needed: a thin line that is only in the second picture goes
            // unnoticed from the first, whose white pixels find white beside it.
            EXPECT_LE(difference(before, after) + difference(after, before), 120) << each.name << canAll;
            // Able targets may get other operations for the same look, so the element is required
            // only of the first round.
            EXPECT_TRUE(canAll || device.hears(each.has)) << each.name;
        }
    }
}

// Letters with combining accents are exported as outlines, so they must not be exported as text, too. So are letters
// that the font lacks, since targets would show nothing. They would show soft hyphens.
TEST(PicturePlayer, textsHoldOnlyLettersThatAreSeen) {
    struct Case {
        const char *face, *words, *expected;
    };
    // In the first case both letters with accents become outlines and only "t" is left; in the
    // last, the symbol font lacks "a" and "b" but has the space and the digits.
    for (const auto& [face, words, expected] :
         {Case{"DejaVu Sans", "e\u0301te\u0301", "t"}, Case{"DejaVu Sans", "so\u00ADft\u00AD", "soft"},
          Case{"Standard Symbols PS", "ab 12", " 12"}}) {
        std::vector<GraphicPage> pages;
        pages.push_back(pageOf([face = face, words = words](HDC dc) { text(dc, face, words); }));
        RecordingDevice device;
        ASSERT_EQ(ImportFile(pages, device, nullptr), 0);
        // Joined, because a text may arrive in several pieces.
        std::string written;
        for (const Operation& operation : device.heard)
            if (operation.element == Element::Text) written += std::get<TextPiece>(operation.payload).text;
        EXPECT_EQ(written, expected);
    }
}

TEST(PicturePlayer, whatMixesInARowIsOnePicture) {
    std::vector<GraphicPage> pages;
    pages.push_back(pageOf([](HDC dc) {
        SetROP2(dc, R2_NOT);
        // Draws 40 lines that all pass through (100, 100), so their areas touch and can become
        // one.
        for (int x = 0; x < 200; x += 5) {
            MoveToEx(dc, x, 0);
            LineTo(dc, 200 - x, 200);
        }
        SetROP2(dc, R2_COPYPEN);
        // An object that needs no mixing makes the waiting area go out before it. It must not
        // become a second picture itself.
        FillSolidRect(dc, {0, 210, 200, 220}, 0);
    }));
    RecordingDevice device;
    ASSERT_EQ(ImportFile(pages, device, nullptr), 0);
    EXPECT_EQ(std::ranges::count(device.heard, Element::CellArray, &Operation::element), 1);
}

TEST(PicturePlayer, whatMixesHasThePaperBelowItThatTheTargetPaints) {
    std::vector<GraphicPage> pages;
    pages.push_back(pageOf([](HDC dc) { InvertRect(dc, {40, 40, 160, 200}); }));
    pages[0].paper = RGB(0, 0, 255);
    for (const bool isPainted : {false, true}) {
        RecordingDevice device;
        device.can = {.paper = isPainted};
        ASSERT_EQ(ImportFile(pages, device, nullptr), 0);
        // The paper's colour is announced to both targets, whether they paint it or not.
        const auto background = std::ranges::find(device.heard, Element::BackgroundColor, &Operation::element);
        EXPECT_EQ(std::get<ColorValue>(background->payload), ColorValue::rgb(RGB(0, 0, 255)));
        const auto again = device.recorder.takePages();
        ASSERT_EQ(again.size(), 1u);
        // Inverted blue paper is yellow, 0xFFFF00. A target that doesn't paint the paper gets the
        // inverse of white, which is black.
        EXPECT_EQ(pixelsOf(again[0])[100 * side + 100] & 0xFFFFFF, isPainted ? 0xFFFF00u : 0u);
    }
}

TEST(PicturePlayer, aPictureThatNobodyCanHearIsNoSuccess) {
    std::vector<GraphicPage> pages;
    pages.push_back(pageOf([](HDC dc) {
        // With one bit a pixel this takes 72 MB, but with four bytes it would be about 2.3 GB. The
        // loss has to come back as an error, since the page would otherwise just lack its picture.
        const CBitmap plan = bitmapFromPixels(createPixels({24000, 24000, 1}));
        const HDC from = CreateCompatibleDC(nullptr);
        SelectObject(from, HBITMAP(plan));
        StretchBlt(dc, 0, 0, 200, 200, from, 0, 0, 24000, 24000, SRCCOPY);
        DeleteDC(from);
    }));
    RecordingDevice device;
    EXPECT_EQ(ImportFile(pages, device, nullptr), pictureTooLarge);
}

TEST(PicturePlayer, targetsHearTheOrderThatTheyNeed) {
    std::vector<GraphicPage> pages;
    for (int i = 0; i < 2; ++i)
        pages.push_back(pageOf([](HDC dc) { text(dc, "Times New Roman", "x"); }));
    RecordingDevice device;
    ASSERT_EQ(ImportFile(pages, device, nullptr), 0);
    // What describes the whole metafile comes before the first picture, and what describes the
    // picture before its body.
    const std::vector<Element> head{Element::BeginMetafile,      Element::FontList,        Element::BeginPicture,
                                    Element::ColorSelectionMode, Element::VdcExtent,       Element::ViewportMode,
                                    Element::DeviceViewport,     Element::BackgroundColor, Element::BeginPictureBody};
    ASSERT_GT(device.heard.size(), head.size());
    for (size_t i = 0; i < head.size(); ++i)
        EXPECT_EQ(device.heard[i].element, head[i]) << i;
    EXPECT_EQ(device.heard.back().element, Element::EndMetafile);
    EXPECT_EQ(device.heard[device.heard.size() - 2].element, Element::EndPicture);
    // The head and the end are checked only once, so this shows that the second page has arrived
    // as well.
    EXPECT_EQ(device.recorder.pageCount(), 2u);
}

TEST(PicturePlayer, targetsHearGradientsOrBands) {
    std::vector<GraphicPage> pages;
    pages.push_back(pageOf([](HDC dc) {
        (PictureMark(PictureMark::LayerBegins) << 3 << PictureMark::Visible << "Sky").write(dc);
        (PictureMark(PictureMark::GradientStops) << 0 << 1 << 65536 << RGB(255, 0, 0) << RGB(0, 0, 255)).write(dc);
        (PictureMark(PictureMark::GradientKind) << 1).write(dc);
        FillSolidRect(dc, {0, 0, 200, 100}, RGB(255, 0, 0));
        FillSolidRect(dc, {100, 0, 200, 100}, RGB(0, 0, 255));
        (PictureMark(PictureMark::GradientKind) << 0).write(dc);
        // Comes after the end of the gradient, so it must be drawn again and not be dropped like a
        // band.
        FillSolidRect(dc, {0, 200, 200, 210}, RGB(0, 0, 0));
        PictureMark(PictureMark::LayerEnds).write(dc);
    }));
    for (const bool canGradients : {false, true}) {
        RecordingDevice device;
        device.can = {.gradients = canGradients};
        ASSERT_EQ(ImportFile(pages, device, nullptr), 0);
        // Without gradients these are the red area, the blue band and the black bar. With them the
        // blue band is dropped, as the gradient fills the area.
        EXPECT_EQ(std::ranges::count(device.heard, Element::Polygon, &Operation::element), canGradients ? 2 : 3);
        EXPECT_EQ(device.hears(Element::GradientStops), canGradients);
        const auto layer = std::ranges::find(device.heard, Element::BeginLayer, &Operation::element);
        ASSERT_NE(layer, device.heard.end());
        EXPECT_EQ(std::get<Layer>(layer->payload).name, "Sky");
    }
}

TEST(PicturePlayer, whatLiesOverTheFirstGradientMixesWithIt) {
    std::vector<GraphicPage> pages;
    pages.push_back(pageOf([](HDC dc) {
        (PictureMark(PictureMark::GradientStops) << 0 << 1 << 65536 << RGB(200, 0, 0) << RGB(200, 0, 0)).write(dc);
        (PictureMark(PictureMark::GradientKind) << 1).write(dc);
        FillSolidRect(dc, {0, 0, 200, 200}, RGB(200, 0, 0));
        FillSolidRect(dc, {0, 0, 200, 200}, RGB(200, 0, 0));
        (PictureMark(PictureMark::GradientKind) << 0).write(dc);
        // Hardly visible, with an alpha of about 200 * 20 / 255 = 16, so the red of 200 below it
        // should fall only to about 187.
        copyChecks(dc, 32, [&](HDC source) { AlphaBlend(dc, 0, 0, 200, 200, source, 0, 0, 8, 8, 20); });
    }));
    RecordingDevice device;
    device.can = {.gradients = true};
    ASSERT_EQ(ImportFile(pages, device, nullptr), 0);
    const auto again = device.recorder.takePages();
    ASSERT_EQ(again.size(), 1u);
    EXPECT_GT(pixelsOf(again[0])[100 * side + 100] >> 16 & 0xFF, 150u);
}

TEST(FontUse, namesTellWhatLettersLookLike) {
    // The upper four bits hold the family, the lower ones the pitch, as in LOGFONT.
    constexpr BYTE roman = 0x12, swiss = 0x22, modern = 0x31;
    FontUse fonts;
    fonts.add({.lfPitchAndFamily = roman, .lfFaceName = "Georgia"});
    // The family is left over from another font.
    fonts.add({.lfWeight = 700, .lfItalic = 1, .lfPitchAndFamily = roman, .lfFaceName = "Arial"});
    fonts.add({.lfPitchAndFamily = swiss, .lfFaceName = "Courier New"});
    fonts.add({.lfPitchAndFamily = modern, .lfFaceName = "DejaVu Sans Mono"});
    // Georgia and the last face get their family as a prefix. Arial and Courier New go without
    // one, although a family was given for both; weight and slant follow the name as words.
    EXPECT_EQ(fonts.names(), (Names{"Roman:Georgia", "Arial Bold Italic", "Courier New", "Modern:DejaVu Sans Mono"}));
}

TEST(PicturePlayer, onlyALackOfMemoryIsToldAsOne) {
    struct Throwing : DeviceDriver {
        bool lacksMemory = false;
        int perform(const Operation&) override {
            if (lacksMemory) throw std::bad_alloc();
            throw std::out_of_range("a fault of the driver");
        }
    } device;
    // No pages are needed, because the device is called, and throws, even for an empty list.
    EXPECT_EQ(ImportFile({}, device, nullptr), unknownFailure);
    device.lacksMemory = true;
    EXPECT_EQ(ImportFile({}, device, nullptr), noMemory);
}

TEST(PicturePlayer, endsWithTheFirstError) {
    struct Failing : DeviceDriver {
        int calls = 0;
        int perform(const Operation& operation) override {
            ++calls;
            // Fails at the first line and accepts everything else, so the error comes from the
            // middle of a page.
            return operation.element == Element::Polyline ? int(driverFile) : 0;
        }
    } device;
    std::vector<GraphicPage> pages;
    pages.push_back(pageOf([](HDC dc) {
        for (int i = 0; i < 100; ++i) {
            MoveToEx(dc, i, 0);
            LineTo(dc, i, 100);
        }
    }));
    EXPECT_EQ(ImportFile(pages, device, nullptr), driverFile);
    // Playing on would take at least one call for each of the 100 lines, so fewer than 50 show
    // that the rest was skipped.
    EXPECT_LT(device.calls, 50);
}
