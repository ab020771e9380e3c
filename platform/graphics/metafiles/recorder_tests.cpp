// What recorders receive when a picture is drawn on their context, or played from both kinds of metafiles.
#include <algorithm>
#include <gtest/gtest.h>

#include "platform/base/bytes.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"
#include "platform/graphics/metafiles/test_shapes.h"

namespace {
// Writes down what it hears: calls with numbers or points by their kind, the rest as words in
// `others` in the order of arrival. A test compares that text as a whole, so a new word or a lost
// blank changes its result. Pens, fonts and solid brushes leave no trace, which keeps restored
// initial objects out of it.
class Notes : public Recorder {
public:
    std::vector<DrawCall> calls;
    std::string others, comments;
    int turned = 0;

    void numbers(DrawCall call, std::span<const int>) override { calls.push_back(call); }
    void points(DrawCall call, std::span<const POINT>, std::span<const int>) override { calls.push_back(call); }
    void select(const Pen&) override {}
    void select(const Brush& brush) override {
        if (brush.kind == Brush::Hatch) others += "hatch ";
        if (brush.kind == Brush::Pattern) others += "pattern ";
    }
    void select(const LOGFONT&) override {}
    void selectClip(std::span<const RECT>, int) override { others += "region "; }
    void fill(const RECT&, const Brush&, DWORD rop) override { others += rop == PATINVERT ? "invert " : "fill "; }
    void fill(std::span<const RECT>, const Brush&) override { others += "area "; }
    void gradient(std::span<const TRIVERTEX>, std::span<const DWORD>, UINT) override { others += "gradient "; }
    void text(const RecordedText& text) override { others += std::string(text.text) + " "; }
    void copy(const RecordedCopy& copy) override {
        others += copy.rop == SRCAND ? "and " : "copy ";
        turned += copy.to.turned();
    }
    void comment(std::span<const uint8_t> data) override { comments.append(data.begin(), data.end()); }
    bool heard(DrawCall call) const { return std::ranges::find(calls, call) != calls.end(); }
};

HBITMAP checks(int size) {
    const Pixels pixels = createPixels({size, size, 32, true});
    // Adding the row number shifts the pattern by one in each row, which gives a chessboard for an
    // even size. With size 8, pixel 7 is white (7 + 0 is odd), and so is pixel 8 at the start of
    // the next row (8 + 1).
    for (int i = 0; i < size * size; ++i)
        reinterpret_cast<uint32_t*>(pixels->bits)[i] = (i + i / size) % 2 ? 0xFFFFFFFF : 0xFF2050C0;
    return bitmapFromPixels(pixels);
}

// Draws one picture with a path, clips, brushes, a gradient, a bitmap, text and a comment. The
// order matters: Notes turns it into "hatch pattern invert gradient and Hello ", which the test
// expects.
void drawAll(HDC dc) {
    SaveDC(dc);
    BeginPath(dc);
    // Belongs to the path and isn't painted; it becomes the clip two calls later.
    Ellipse(dc, 0, 0, 100, 60);
    EndPath(dc);
    SelectClipPath(dc, RGN_AND);
    IntersectClipRect(dc, 0, 0, 90, 60);
    ExcludeClipRect(dc, 20, 20, 30, 30);
    SelectObject(dc, CreateHatchBrush(HS_CROSS, 0xFF));
    Ellipse(dc, 10, 10, 90, 50);
    const HBITMAP tile = checks(8);
    SelectObject(dc, CreatePatternBrush(tile));
    PatBlt(dc, 0, 0, 50, 50, PATINVERT);
    const TRIVERTEX corners[] = {{0, 0, 0xFF00}, {100, 60, 0, 0xFF00}};
    GradientFill(dc, corners, std::vector<DWORD>{0, 1}, GRADIENT_FILL_RECT_V);
    const HDC source = CreateCompatibleDC(dc);
    SelectObject(source, tile);
    StretchBlt(dc, 10, 10, 40, 40, source, 0, 0, 8, 8, SRCAND);
    // The tile is still selected in this context, so the context must go before the bitmap.
    DeleteDC(source);
    DeleteObject(tile);
    // Ends the clips and brings back the first brush, so the text is drawn unclipped.
    RestoreDC(dc, -1);
    TextOut(dc, 5, 5, "Hello");
    GdiComment(dc, std::vector<uint8_t>{'n', 'o', 't', 'e'});
}

// The frame is in hundredths of a millimetre, so the picture measures 50 mm on each side. The
// caller must delete the result.
HENHMETAFILE enhanced(void (*draw)(HDC)) {
    const RECT frame{0, 0, 5000, 5000};
    const HDC dc = CreateEnhMetaFile(nullptr, &frame);
    draw(dc);
    return CloseEnhMetaFile(dc);
}

TEST(Recorder, HearsTheSameCallsFromEachSource) {
    Notes direct, played, old;
    const HDC dc = CreateRecordingDC(direct, {1000, 1000});
    drawAll(dc);
    DeleteDC(dc);
    const HENHMETAFILE metafile = enhanced(drawAll);
    EXPECT_TRUE(RecordEnhMetaFile(played, metafile, {60000, 60000}));
    DeleteEnhMetaFile(metafile);
    for (const Notes* notes : {&direct, &played}) {
        for (const DrawCall call : {DrawCall::BeginPath, DrawCall::SelectClipPath, DrawCall::IntersectClipRect,
                                    DrawCall::ExcludeClipRect, DrawCall::Ellipse, DrawCall::RestoreDC})
            EXPECT_TRUE(notes->heard(call)) << int(call);
        EXPECT_EQ(notes->others, "hatch pattern invert gradient and Hello ");
        EXPECT_EQ(notes->comments, "note");
    }
    // Old metafiles store paths as regions and gradients as bands.
    const HDC writer = CreateMetaFile();
    // The old format has no frame, so the drawing states its own extent; the size {1000, 600}
    // below keeps its proportions.
    SetWindowExtEx(writer, 100, 60);
    drawAll(writer);
    const HMETAFILE oldMetafile = CloseMetaFile(writer);
    EXPECT_TRUE(RecordMetaFile(old, oldMetafile, {1000, 600}));
    DeleteMetaFile(oldMetafile);
    // Just the start and the end are compared, because the gradient arrives as a number of bands.
    // The clip path has become a region, which is why that word comes before the hatch.
    EXPECT_TRUE(old.others.starts_with("region hatch ")) << old.others;
    EXPECT_TRUE(old.others.ends_with("and Hello ")) << old.others;
    EXPECT_EQ(old.comments, "note");
}

TEST(Recorder, SymbolFontsKeepSignsAndLettersApart) {
    // Each text must come back as it was drawn, from both kinds of metafiles. Letters in a symbol
    // font are the difficult case, since the same byte can mean either: 0x61 is "a" or, in Symbol,
    // "α".
    static constexpr std::tuple<const char*, BYTE, const char*> texts[] = {
        {"Symbol", 2, "Δα"},  {"Symbol", 2, "abc"},  {"Symbol", 0, "Δα"},
        {"Symbol", 1, "abc"}, {"Wingdings", 1, "✈"}, {"Wingdings", 0, "abc"}};
    const auto draw = [](HDC dc) {
        for (const auto& [face, charset, text] : texts) {
            SelectObject(dc, CreateFontIndirect({.lfHeight = -10, .lfCharSet = charset, .lfFaceName = face}));
            TextOut(dc, 5, 5, text);
        }
    };
    HeardShapes played, old;
    const HENHMETAFILE metafile = enhanced(draw);
    RecordEnhMetaFile(played, metafile, {1000, 1000});
    DeleteEnhMetaFile(metafile);
    const HDC writer = CreateMetaFile();
    SetWindowExtEx(writer, 100, 100);
    draw(writer);
    const HMETAFILE oldMetafile = CloseMetaFile(writer);
    RecordMetaFile(old, oldMetafile, {1000, 1000});
    DeleteMetaFile(oldMetafile);
    for (const HeardShapes* heard : {&played, &old}) {
        ASSERT_EQ(heard->texts.size(), std::size(texts));
        for (size_t i = 0; i < std::size(texts); ++i)
            EXPECT_EQ(heard->texts[i].text, std::get<2>(texts[i])) << i;
    }
}

TEST(Recorder, SignsAndAsianTextsAreLetters) {
    for (const auto& [file, text] :
         {std::pair("wmf_fuzz/symbol.wmf", "Δαβπ"), std::pair("emf_fuzz/symbol.emf", "χΔ"),
          std::pair("wmf_fuzz/japanese.wmf", "日本"), std::pair("emf_fuzz/single_bytes.emf", "5 €")}) {
        const std::string bytes = readTextFile(std::string("platform/graphics/metafiles/fixtures/") + file).valueOr("");
        const std::span<const uint8_t> bits = asBytes(bytes);
        HeardShapes heard;
        // The kind isn't known beforehand: bits that can't be read as an enhanced metafile are
        // taken as an old one.
        if (const HENHMETAFILE enhanced = SetEnhMetaFileBits(bits)) {
            RecordEnhMetaFile(heard, enhanced, {1000, 1000});
            DeleteEnhMetaFile(enhanced);
        } else {
            const HMETAFILE old = SetMetaFileBitsEx(bits);
            RecordMetaFile(heard, old, {1000, 1000});
            DeleteMetaFile(old);
        }
        ASSERT_EQ(heard.texts.size(), 1u) << file;
        EXPECT_EQ(heard.texts[0].text, text);
    }
}

TEST(Recorder, HatchesAreAsCoarseAsInThePicture) {
    const HENHMETAFILE metafile = enhanced([](HDC dc) { // 50 mm wide
        SelectObject(dc, CreateHatchBrush(HS_CROSS, 0xFF));
        Rectangle(dc, 0, 0, 100, 100);
    });
    HeardShapes heard;
    RecordEnhMetaFile(heard, metafile, {19200, 19200});
    DeleteEnhMetaFile(metafile);
    ASSERT_EQ(heard.shapes.size(), 1u);
    // 50 mm are 1.97 inches or 189 pixels at 96 dots per inch, so one pattern pixel covers 19200 /
    // 189 = 101.6 units. The tolerance allows for the resolution being rounded to a whole number.
    EXPECT_NEAR(heard.shapes[0].inside->patternPixel, 19200 / (50 / 25.4 * 96), 0.1);
}

TEST(Recorder, TellsFinishedShapesInOneSystemOfUnits) {
    HeardShapes heard;
    const HDC dc = CreateRecordingDC(heard, {10000, 10000});
    SetMapMode(dc, MM_ANISOTROPIC);
    // One logical unit becomes 100 units of the recording, so the coordinates expected below are
    // 100 times the drawn ones.
    SetWindowExtEx(dc, 100, 100);
    SetViewportExtEx(dc, 10000, 10000);
    SetBkMode(dc, TRANSPARENT);
    Ellipse(dc, 10, 20, 50, 40);
    MoveToEx(dc, 0, 0);
    LineTo(dc, 10, 0);
    LineTo(dc, 10, 10); // continues the line
    SaveDC(dc);
    BeginPath(dc);
    MoveToEx(dc, 0, 0);
    PolyBezierTo(dc, std::vector<POINT>{{50, 0}, {50, 50}, {0, 50}});
    EndPath(dc);
    SelectClipPath(dc, RGN_COPY);
    Rectangle(dc, 0, 0, 99, 99);
    RestoreDC(dc, -1);
    SetTextAlign(dc, TA_BASELINE);
    // A negative height is the size of the em: 10 units become the expected 1000.
    SelectObject(dc, CreateFontIndirect({.lfHeight = -10, .lfFaceName = "Inter"}));
    TextOut(dc, 5, 70, "Hello");
    // From here on, text arrives as outlines, so this "o" is a shape and not a second text.
    heard.wantsLetters = false;
    TextOut(dc, 5, 70, "o");
    // This mode leaves the target unchanged, so the next rectangle must not appear among the
    // shapes.
    SetROP2(dc, R2_NOP);
    Rectangle(dc, 0, 0, 99, 99);
    SetROP2(dc, R2_WHITE);
    Rectangle(dc, 0, 0, 99, 99);
    DeleteDC(dc);

    // The ellipse, the joined lines, the clipped rectangle, the letter "o" and the white
    // rectangle.
    ASSERT_EQ(heard.shapes.size(), 5u);
    using enum Outline::Step;
    const Outline& ellipse = heard.shapes[0].outline;
    EXPECT_EQ(ellipse.steps, (std::vector{Move, Curve, Curve, Curve, Curve, Close}));
    // The outline starts at the rightmost point: x = 50 and y = (20 + 40) / 2 = 30.
    EXPECT_EQ(ellipse.points[0], (RealPoint{5000, 3000}));
    EXPECT_TRUE(heard.shapes[0].inside && heard.shapes[0].line);
    EXPECT_EQ(heard.shapes[1].outline.steps, (std::vector{Move, Line, Line}));
    ASSERT_EQ(heard.shapes[2].clips.size(), 1u);
    EXPECT_TRUE(heard.shapes[2].clips[0]->outline.hasCurves());
    // The clip was set between SaveDC and RestoreDC, so shapes drawn before and after have none.
    EXPECT_TRUE(heard.shapes[0].clips.empty() && heard.shapes[3].clips.empty());
    ASSERT_EQ(heard.texts.size(), 1u);
    EXPECT_EQ(heard.texts[0].text, "Hello");
    EXPECT_EQ(heard.texts[0].start, (RealPoint{500, 7000}));
    EXPECT_DOUBLE_EQ(heard.texts[0].em, 1000);
    EXPECT_EQ(heard.shapes[3].outline.countContours(), 2u); // the letter's two rings
    EXPECT_EQ(heard.shapes[4].inside->color, 0xFFFFFFu);
}
} // namespace
