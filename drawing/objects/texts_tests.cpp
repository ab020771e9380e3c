// Tests for texts in frames and along paths.
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "drawing/document/object_records.h"
#include "drawing/geometry/bounds.h"
#include "drawing/geometry/path.h"
#include "drawing/objects/built_in_styles.h"
#include "drawing/objects/styles.h"
#include "drawing/objects/test_objects.h"
#include "drawing/objects/test_paper.h"
#include "drawing/objects/text_carets.h"
#include "drawing/objects/text_layout.h"
#include "drawing/objects/text_placement.h"
#include "drawing/objects/text_style.h"
#include "platform/base/text.h"
#include "platform/geometry/plane.h"

namespace {
using Alignment = tagVNXPARAGRAPHSTYLEDATA;

struct Texts : testing::Test {
    // Must be declared before `styles`, which points into it without holding it.
    Holder<StylesOnly> document = Holder<StylesOnly>::take(new StylesOnly);
    IVnxStyleList* const styles = document->styles.get();

    int32_t add(const Holder<IVnxStyle>& style) const {
        int32_t id = -1;
        EXPECT_EQ(styles->AddStyle(style.get(), &id), S_OK);
        return id;
    }
    int32_t paragraph(uint32_t alignment, float spacing = 1) const {
        // 12 points of Liberation Sans: the widths and line heights that the tests expect depend
        // on this font.
        const StyleReference references[] = {{}, {add(makeFont({"Liberation Sans", 0, 12, 1, blackFill, -1})), 1}};
        const tagVNXPARAGRAPHSTYLEDATA data = {alignment, spacing};
        return add(makeStyle(CLSID_VnxParagraphStyle, &data, sizeof data, references));
    }
    // The height is so large that the width alone limits a text, unless a test sets it. The matrix
    // is left as it is, so own units are document units.
    TextLayout set(uint32_t alignment, const char* text, double width, double height = 1e6,
                   uint32_t flags = TextPlace::inFrame) const {
        return setText(styles, {{paragraph(alignment), {{text}}}}, {flags, width, height, nullptr, {}});
    }

    // A record like those of other programs, with the path in the frame's own units.
    Bytes record(uint32_t kind, uint32_t flags, const POINT (&corners)[4], const Path& path, int32_t text) const {
        const OutlineHolder outline = toOutline(path);
        const auto size = uint32_t(mpplMegaPackCalcSizeFromMPPL(outline.get()));
        // A head of 28 bytes, two sizes, four corners of 8 bytes each and the flags make 28 + 8 +
        // 32 + 4 = 72. The path follows, then three references.
        Bytes made(72 + size + 3 * referenceSize);
        RecordWriter writer(made.data(), kind, uint32_t(made.size()));
        // The length of the side, not its extent along an axis, so that a turned frame gets the
        // same size in own units.
        writer.put(28, int32_t(std::hypot(corners[1].x - corners[0].x, corners[1].y - corners[0].y)));
        writer.put(32, int32_t(std::hypot(corners[3].x - corners[0].x, corners[3].y - corners[0].y)));
        writer.put(36, corners);
        writer.put(68, flags);
        mpplMegaPackInitFromMPPL(reinterpret_cast<mpplMegaPack*>(made.data() + 72), outline.get(), 1);
        putReferences(writer, 72 + size,
                      std::vector<StyleReference>{{text, textRole}, {-1, transparencyRole}, {-1, shadowRole}});
        return made;
    }
    static Path line(std::initializer_list<POINT> points) {
        Path path;
        for (const POINT point : points)
            path.add(point, nodeLine);
        // The last point closes the list of nodes; the loop can't know which one it is.
        path.flags.back() = nodeEnd;
        return path;
    }
};

// Takes the text between the first and the last letter of the line. The offsets count within one
// run, so this works for paragraphs with a single run. Blanks at the ends are removed, since the
// one at a break belongs to the line.
std::string charactersOf(const TextLayout::Line& line, const std::string& text) {
    return line.letters.empty()
               ? std::string()
               : std::string(trimText(
                     text.substr(line.letters.front().start, line.letters.back().end - line.letters.front().start)));
}

TEST_F(Texts, BreakBetweenWordsAndStandAsTheirParagraphSays) {
    const std::string text = "One two three four five six seven eight nine ten";
    // 30000 units are 30 mm, as an inch has 25400. Ten words don't fit into two such lines.
    constexpr double width = 30000;
    for (const uint32_t alignment :
         {Alignment::left, Alignment::right, Alignment::justified, Alignment::centred, Alignment::spread}) {
        SCOPED_TRACE(alignment);
        const auto layout = set(alignment, text.c_str(), width);
        ASSERT_GE(layout.lines.size(), 3u);
        std::string joined;
        for (const TextLayout::Line& line : layout.lines) {
            // Joined by single blanks, the lines must give the whole text again, which shows that
            // no letter was lost or repeated at a break.
            joined += (joined.empty() ? "" : " ") + charactersOf(line, text);
            const bool isLast = &line == &layout.lines.back();
            const size_t hanging = isLast ? 0 : 1; // the blank at the end of the line
            // In "One two " with 8 letters the index is 8 - 1 - 1 = 6, the last letter that has to
            // stay within the frame.
            const double left = line.letters.front().left,
                         right = line.letters[line.letters.size() - 1 - hanging].right;
            // Justified paragraphs leave their last line short, spread ones stretch it, too.
            const bool fills = alignment == Alignment::spread || (alignment == Alignment::justified && !isLast);
            EXPECT_LE(right, width + 1);
            if (alignment != Alignment::right && alignment != Alignment::centred) {
                EXPECT_EQ(left, 0);
            }
            if (fills || alignment == Alignment::right) {
                EXPECT_NEAR(right, width, 1);
            }
            if (alignment == Alignment::centred) {
                // The space on the left equals that on the right.
                EXPECT_NEAR(left, width - right, 1);
            }
        }
        EXPECT_EQ(joined, text);
        // 12 points, and the ascent and descent of the font
        EXPECT_NEAR(layout.lines[1].baseline - layout.lines[0].baseline, 12 * 25400 / 72.0 * 1.149, 10);
    }
    EXPECT_GT(set(Alignment::left, "Unbreakable", 10000).lines.size(), 2u) << "too long a word breaks anywhere";
    // One unit less than the word needs, so that the last letter alone crosses the edge.
    const double tooNarrow = set(Alignment::left, "Unbreakable", width).lines[0].letters.back().right - 1;
    EXPECT_EQ(set(Alignment::left, "Unbreakable", tooNarrow).lines.size(), 2u);
    // The old rule keeps the letter that crosses the edge, so the same width gives one line here.
    EXPECT_EQ(
        set(Alignment::left, "Unbreakable", tooNarrow, 1e6, TextPlace::inFrame | TextPlace::oldLines).lines.size(), 1u);
    // The third letter stands behind the tab, which ends at half an inch: 25400 / 2 = 12700.
    EXPECT_EQ(set(Alignment::left, "a\tb", width).lines[0].letters[2].left, 12700);
    EXPECT_LT(set(Alignment::left, "AV", width).lines[0].letters[1].right,
              set(Alignment::left, "VV", width).lines[0].letters[1].right - 100)
        << "some pairs move closer together";

    // Count without a limit of height, which a text that may leave its frame must reach in a low
    // frame as well.
    const size_t all = set(Alignment::left, text.c_str(), width).lines.size();
    // A line is about 4864 high, so one fits into 6000 and a second doesn't. Adding 0u makes a
    // number of the flag, so that the pairs have the type uint32_t.
    for (const auto& [flags, lines] :
         {std::pair(TextPlace::inFrame + 0u, all), {TextPlace::inFrame | TextPlace::cut, 1}}) {
        const auto low = set(Alignment::left, text.c_str(), width, 6000, flags);
        EXPECT_FALSE(low.fits);
        EXPECT_EQ(low.lines.size(), lines) << "only cells leave lines out";
    }
}

TEST_F(Texts, OfTheEarlierVersionAreCutOnTheScreenOnly) {
    const int32_t text = add(makeText({{paragraph(Alignment::left), {{"One two three"}}}}));
    // The frame is 6000 high, enough for one line, and too narrow for the three words. So some of
    // them lie below it.
    const POINT corners[4] = {{1000, 1000}, {9000, 1000}, {9000, 7000}, {1000, 7000}};
    const auto object = newObject(CLSID_VnxTextObject, *document);
    const Path side = line({{0, 0}, {8000, 0}});
    const uint32_t flags = TextPlace::inFrame | TextPlace::cutOnScreen;
    ASSERT_EQ(object->WriteData(headerOf(record(recordParagraphText, flags, corners, side, text))), S_OK);
    // The same object is painted for both kinds of output, thus the difference can only come from
    // the device.
    for (const int32_t output : {DrawDevice::onScreen, DrawDevice::inBitmap}) {
        Paper paper;
        const DrawDevice device{.output = output, .quality = DrawDevice::smooth};
        KmfCreateDrawContext(paper.context.out(), paper.dc, paper.mapper.get(), nullptr, &device);
        ASSERT_EQ(object->Draw(paper.context.get()), S_OK);
        int lettersBelow = 0, red = 0;
        // The rows start above the lower edge of the frame, where the red line is expected. Below
        // row 72 there should be nothing but letters that weren't clipped.
        for (int y = 60; y < Paper::size.cy; ++y)
            for (int x = 0; x < Paper::size.cx; ++x) {
                const COLORREF color = GetPixel(paper.dc, x, y);
                // Black and grey have equal parts of red and green and don't count as red.
                red += GetRValue(color) > GetGValue(color) + 64;
                // The red line is bright in this channel, so it isn't taken for letters.
                lettersBelow += y > 72 && GetRValue(color) < 128;
            }
        // Letters below the frame appear in the bitmap and not on the screen; the mark is the
        // other way round.
        EXPECT_EQ(lettersBelow > 0, output == DrawDevice::inBitmap);
        EXPECT_EQ(red > 70, output == DrawDevice::onScreen) << "a mark that there is more";
    }
}

// Screens are painted in bands.
TEST_F(Texts, KeepTheLongTailsOfTheirLettersInBands) {
    // This font has letters that reach far below their line. They are missed in a band if it is
    // compared with too small a box.
    const int32_t tall = add(makeFont({"Amiri", 0, 16, 1, blackFill, -1}));
    const auto object = newObject(CLSID_VnxTextObject, *document);
    const POINT corners[4] = {{1000, 0}, {29000, 0}, {29000, 19000}, {1000, 19000}};
    object->SetFrame(corners);
    ASSERT_EQ(object->SetStyle(textRole, add(makeText({{paragraph(Alignment::left), {{"ع ج", tall}}}}))), S_OK);
    const Paper whole, banded;
    ASSERT_EQ(object->Draw(whole.context.get()), S_OK);
    // Nothing is painted on the second paper yet. If the text lay outside both, they would be
    // equal and the comparison at the end would prove nothing.
    EXPECT_FALSE(whole.pixels() == banded.pixels()) << "the text is beside the paper";
    constexpr int rows = 2;
    const DrawDevice screen;
    for (int top = 0; top < Paper::size.cy; top += rows) {
        // Lower edges are exclusive: the bands are rows 0 and 1, then 2 and 3, without gaps or
        // overlaps.
        const RECT band = {0, top, Paper::size.cx, top + rows};
        Holder<IVnxDrawContext> context;
        // Each band gets its own context, which is told the part to paint, while all draw on the
        // same paper.
        KmfCreateDrawContext(context.out(), banded.dc, banded.mapper.get(), &band, &screen);
        ASSERT_EQ(object->Draw(context.get()), S_OK);
    }
    EXPECT_TRUE(whole.pixels() == banded.pixels());
}

TEST_F(Texts, GiveTheRecordThatTheyWereMadeFrom) {
    const int32_t text = add(makeText({{plainParagraph, {{"Hello"}}}}));
    const POINT frame[4] = {{0, 0}, {30000, 0}, {30000, 9000}, {0, 9000}};
    // The same frame after a quarter turn. Its sides are still 30000 and 9000 long, so the sizes
    // in the record don't change.
    const POINT turned[4] = {{0, 0}, {0, -30000}, {9000, -30000}, {9000, 0}};
    // The straight side is exactly as long as the frame, otherwise reading would change the frame
    // and the record would differ.
    const Path side = line({{0, 0}, {30000, 0}}), bend = line({{0, 0}, {5000, 5000}, {30000, 0}});
    for (const POINT(*corners)[4] : {&frame, &turned})
        for (const Bytes& made : {record(recordParagraphText, TextPlace::inFrame, *corners, side, text),
                                  record(recordParagraphText, TextPlace::onPath, *corners, bend, text)}) {
            const auto object = newObject(CLSID_VnxTextObject, *document);
            ASSERT_EQ(object->WriteData(headerOf(made)), S_OK);
            EXPECT_EQ(recordOf(*object), made);
            // Cuts the record after every fourth byte, from the bare header up to just before its
            // end, so the loss hits the head, the path and the references in turn.
            for (uint32_t size = sizeof(tagVNXTRANSPORTHEADER); size < made.size(); size += 4) {
                Bytes shorter = made;
                // The size is the first field of the header. It must match the shortened bytes, so
                // that the object sees a consistent but incomplete record.
                memcpy(shorter.data(), &size, sizeof size);
                shorter.resize(size);
                EXPECT_NE(object->WriteData(headerOf(shorter)), S_OK) << size;
            }
            // The failed attempts must not have left parts of a damaged record in the object.
            EXPECT_EQ(recordOf(*object), made);
        }
}

TEST_F(Texts, FollowTheirPath) {
    // An "l" is much taller than wide, so the box of its outline tells how it was turned.
    const int32_t text = add(makeText({{paragraph(Alignment::left), {{"l"}}}}));
    const POINT corners[4] = {{0, 0}, {10000, 0}, {10000, 5000}, {0, 5000}};
    // Sends the text through a record and gives the size of the box around each shape, in the
    // order of the shapes.
    auto boxesAlong = [&](const Path& path, uint32_t flags) {
        const auto object = newObject(CLSID_VnxTextObject, *document);
        EXPECT_EQ(object->WriteData(headerOf(record(recordArtisticText, flags, corners, path, text))), S_OK);
        std::vector<StyledShape> shapes;
        object->GetShapes(&shapes);
        std::vector<SIZE> sizes;
        for (const StyledShape& shape : shapes) {
            RECT box;
            GetMPPLineBoundRect(shape.outline.get(), &box, 0);
            sizes.push_back({box.width(), box.height()});
        }
        return sizes;
    };
    for (const SIZE letter : boxesAlong(line({{0, 0}, {10000, 0}}), TextPlace::onPath))
        EXPECT_GT(letter.cy, 5 * letter.cx);
    // The path goes straight down, so the letters are turned by a quarter and are wider than tall.
    for (const SIZE letter : boxesAlong(line({{0, 0}, {0, 10000}}), TextPlace::onPath))
        EXPECT_GT(letter.cx, 5 * letter.cy) << "they lie on their side";
    // The same path, but the flag keeps the letters standing.
    for (const SIZE letter : boxesAlong(line({{0, 0}, {0, 10000}}), TextPlace::onPath | TextPlace::upright))
        EXPECT_GT(letter.cy, 5 * letter.cx);
}

// The second line is on the inner or the outer side of the bend, which may be drawn by a trembling hand.
TEST_F(Texts, KeepTheDistancesOfTheirLettersInAllLinesAlongBends) {
    // Two paragraphs give two lines with ten letters each.
    const StyledText text(2, {paragraph(Alignment::left), {{"nnnnnnnnnn"}}});
    // The first number chooses the side to which the path bends, the second how far it trembles.
    for (const auto& [side, tremble] : {std::pair(1, 0), {-1, 0}, {1, 60}, {-1, 60}}) {
        Path bend;
        for (int degrees = 0; degrees <= 180; ++degrees) {
            // Every other point lies further out by `tremble`: with 60 the radius changes between
            // 15000 and 15060.
            const double angle = degrees * std::numbers::pi / 180, radius = 15000 + degrees % 2 * tremble;
            // A half circle around the origin from (-15000, 0) to (15000, 0), over the top for
            // side 1 and through the bottom for -1.
            bend.add({int(-radius * std::cos(angle)), int(-radius * std::sin(angle) * side)}, nodeLine);
        }
        bend.flags.back() = nodeEnd;
        const OutlineHolder path = toOutline(bend);
        const TextLayout layout = setText(styles, text, {TextPlace::onPath, 30000, 15000, path.get(), {}});
        // Along a bend each letter is a piece of its own. The loop below relies on this and on
        // their order.
        ASSERT_EQ(layout.pieces.size(), 20u);
        // The first letter starts at 0, so its right edge is the usual distance between two
        // letters.
        const double usual = layout.lines[0].letters[0].right;
        for (size_t i = 0; i < 20; ++i) {
            const auto startOf = [&](size_t letter) { return layout.pieces[letter].letters->start; };
            // The first letter of each line has none before it in the same line.
            if (i % 10 > 0) {
                // Distances are measured straight between the starts of neighbours, so a bend
                // changes them a little; a trembling path is allowed more.
                EXPECT_NEAR(distance(startOf(i - 1), startOf(i)), usual, usual / (tremble ? 4 : 10))
                    << side << " " << i;
            }
            // The distance from the centre shows the line. The second is one line height, about
            // 4860, away from the path: at 10140 on the inner side, at 19860 on the outer one.
            EXPECT_NEAR(std::hypot(startOf(i).x, startOf(i).y), 15000 - (i < 10 ? 0 : 4860 * side), 500);
        }
    }
}

// Each letter has a part of the line for itself, so that around a closed line the last one keeps its distance from the
// first one, too.
TEST_F(Texts, FillTheirPathIfTheyAreJustified) {
    // Five letters "n" take about 11800 units, so the first path is longer than the text and the
    // second is shorter.
    for (const int length : {60000, 6000}) {
        const OutlineHolder path = toOutline(line({{0, 0}, {length / 2, 0}, {length, 0}}));
        const StyledText text = {{paragraph(Alignment::justified), {{"nnnnn"}}}};
        const auto letters = setText(styles, text, {TextPlace::onPath, 60000, 5000, path.get(), {}}).lines[0].letters;
        // On 60000 units the centres are at 6000, 18000 and so on up to 54000. From the last over
        // the end to the first it is 6000 + 6000, as far as between neighbours.
        for (int i = 0; i < 5; ++i)
            EXPECT_NEAR((letters[size_t(i)].left + letters[size_t(i)].right) / 2, length * (i + 0.5) / 5, 5);
    }
}

// Letters on a path that hardly bends look like those in a frame: in the same order, and joined.
TEST_F(Texts, KeepTheirOrderAndJoinedLettersAlongBends) {
    // Mixes directions, digits, a bracket and Arabic letters, which change their shapes when
    // joined. The second run starts with another style of the same font.
    const StyledText text = {
        {paragraph(Alignment::left),
         {{"ab \u05E9(\u05DC 12 \u05D5\u05DD", add(makeFont({"DejaVu Sans", 0, 12, 1, blackFill, -1}))},
          {" \u0633\u0644\u0627\u0645 c", add(makeFont({"DejaVu Sans", 0, 12, 1, blackFill, -1}))}}}};
    // The third point keeps this from being a plain straight line, yet it rises by just 1 unit. So
    // the letters take the way for bends but must stay where they are in a frame.
    const OutlineHolder bent = toOutline(line({{0, 0}, {500, 0}, {40000, 1}}));
    const TextLayout framed = setText(styles, text, {TextPlace::inFrame, 40000, 5000, nullptr, {}});
    const TextLayout along = setText(styles, text, {TextPlace::onPath, 40000, 5000, bent.get(), {}});
    // Compares contours, since the letters may be divided into pieces differently in both layouts.
    // Sorting makes the order of the pieces irrelevant.
    const auto contours = [](const TextLayout& layout) {
        std::vector<std::array<int, 3>> found;
        for (const ShapePiece& piece : layout.pieces)
            for (tagMEGAPLINE& each : *piece.outline) {
                // Wraps a single contour for the measuring function without copying its points.
                const tagMEGAPPLINE one = {&each, 1};
                RECT box;
                GetMPPLineBoundRect(&one, &box, 0);
                found.push_back({box.left, box.width(), box.height()});
            }
        std::ranges::sort(found);
        return found;
    };
    const auto wanted = contours(framed), had = contours(along);
    // A letter that wasn't joined or got another form could change the number of contours.
    ASSERT_EQ(had.size(), wanted.size());
    for (size_t i = 0; i < had.size(); ++i)
        for (size_t side = 0; side < 3; ++side)
            EXPECT_NEAR(had[i][side], wanted[i][side], 3) << i;
    // A bracket in right-to-left text is shown mirrored. It has to be drawn as an outline, so no
    // piece may pass it on as a character.
    for (const ShapePiece& piece : along.pieces)
        EXPECT_FALSE(piece.letters && piece.letters->text.find('(') != std::string::npos)
            << "devices would turn it around";
    const auto &lettersInFrame = framed.lines[0].letters, &letters = along.lines[0].letters;
    ASSERT_EQ(letters.size(), lettersInFrame.size());
    for (size_t i = 0; i < letters.size(); ++i) {
        // Positions for the caret have to be the same without any tolerance, as both are counted
        // along the line.
        EXPECT_EQ(letters[i].left, lettersInFrame[i].left) << i;
        EXPECT_EQ(letters[i].rightToLeft, lettersInFrame[i].rightToLeft) << i;
    }

    Bytes path(size_t(mpplMegaPackCalcSizeFromMPPL(bent.get())));
    auto* const packed = reinterpret_cast<mpplMegaPack*>(path.data());
    mpplMegaPackInitFromMPPL(packed, bent.get(), 1);
    // Own units equal document units here, so the click below can use the positions of the layout
    // directly.
    const tagTEXTPLACEMENT frame = {TextPlace::onPath, packed, {0, 0}, {40000, 0}, {0, 5000}, 40000, 5000};
    // Letters are in the order of the text: "a", "b" and the blank have the indexes 0 to 2, so 3
    // is the first Hebrew letter.
    const TextLayout::Letter& hebrew = letters[3];
    const POINT click = {int(hebrew.left), int(along.lines[0].top + along.lines[0].bottom) / 2};
    // A letter that runs to the left ends at its left edge. Three bytes precede this one and it
    // has two, so the caret is expected at offset 5.
    EXPECT_EQ(TextCarets(along, text, frame).placeAt(click), hebrew.end);
}

TEST_F(Texts, RunFromRightToLeftIfTheyBeginSo) {
    const auto font = [&](uint32_t flags) { return add(makeFont({"DejaVu Sans", flags, 12, 1, blackFill, -1})); };
    const int32_t plain = font(0), underlined = font(tagVNXFONTSTYLEDATA::underline);
    // Gives the characters as the eye meets them from left to right, whatever their order in the
    // text.
    const auto onTheLine = [&](const StyledText& text, uint32_t flags, const tagMEGAPPLINE* path = nullptr) {
        TextLayout layout = setText(styles, text, {flags, 40000, 5000, path, {}});
        auto& letters = layout.lines[0].letters;
        // Stable, because a joiner has no width and may share its position with a neighbour; their
        // order must not depend on chance.
        std::ranges::stable_sort(letters, {}, &TextLayout::Letter::left);
        std::string parts;
        for (const TextLayout::Letter& letter : letters)
            parts += text[0].runs[letter.run].text.substr(letter.start, letter.end - letter.start);
        return parts;
    };
    const OutlineHolder path = toOutline(line({{0, 0}, {40000, 0}}));
    // Three runs with two fonts, so that the order has to be found for the paragraph and not for
    // each run.
    const StyledText sentence = {{paragraph(Alignment::left), {{"של\t", plain}, {"ום ", underlined}, {"a.", plain}}}};
    // The first letter is Hebrew, so the line starts on the right, and the full stop at the end of
    // the text comes out leftmost.
    EXPECT_EQ(onTheLine(sentence, TextPlace::inFrame), ".a םו\tלש");
    // With old lines the words follow each other from the left; just the letters within Hebrew
    // words run to the left. The same holds along a path.
    EXPECT_EQ(onTheLine(sentence, TextPlace::inFrame | TextPlace::oldLines), "לש\tםו a.");
    EXPECT_EQ(onTheLine(sentence, TextPlace::onPath, path.get()), "לש\tםו a.");
    const StyledText latin = {
        {paragraph(Alignment::left), {{"של Ab ", plain}, {"cd ", underlined}, {"12. ום", plain}}}};
    // Latin words and the number keep their own direction and order, even where the font changes
    // between them. The full stop behind the number belongs to the right-to-left text again.
    EXPECT_EQ(onTheLine(latin, TextPlace::inFrame), "םו .Ab cd 12 לש");
    // The joiner in front has no direction of its own, so the first real letter decides.
    const StyledText joined = {{paragraph(Alignment::left), {{"\u200Dשל.", plain}}}};
    EXPECT_EQ(onTheLine(joined, TextPlace::inFrame), ".לש\u200D");

    // The blank at the end of a line lies beyond the frame, without a rule.
    const StyledText broken = {{paragraph(Alignment::left), {{"שלום שלום", underlined}}}};
    // Wide enough for one of the two words, so the line breaks at the blank, which has index 4.
    const TextLayout layout = setText(styles, broken, {TextPlace::inFrame, 12000, 20000, nullptr, {}});
    ASSERT_EQ(layout.lines.size(), 2u);
    // The blank ends where the frame begins, and the last letter of the word stands exactly at
    // this edge.
    EXPECT_EQ(layout.lines[0].letters[4].right, 0);
    EXPECT_EQ(layout.lines[0].letters[3].left, 0);
    // The pieces include the rule, which must end with the word and not reach out below the blank.
    for (const ShapePiece& piece : layout.pieces) {
        RECT box;
        GetMPPLineBoundRect(piece.outline.get(), &box, 0);
        EXPECT_GE(box.left, 0);
    }
}

// The line below letters is drawn as an outline, and only once: it isn't part of the font that devices use.
TEST_F(Texts, AreUnderlinedInFramesAndAlongPaths) {
    const int32_t font = add(makeFont({"Liberation Sans", tagVNXFONTSTYLEDATA::underline, 12, 1, blackFill, -1}));
    const StyledText text = {{plainParagraph, {{"ll  ", font}}}};
    // A path with two points and one with a slight bend, so that both ways of setting letters
    // along paths are tested, besides the frame.
    const OutlineHolder straight = toOutline(line({{0, 0}, {20000, 0}})),
                        bent = toOutline(line({{0, 0}, {500, 0}, {20000, 1}}));
    // The casts give all entries one type, without which the loop can't work on the list.
    for (const tagMEGAPPLINE* path :
         {(const tagMEGAPPLINE*)nullptr, (const tagMEGAPPLINE*)straight.get(), (const tagMEGAPPLINE*)bent.get()}) {
        const uint32_t flags = path ? TextPlace::onPath : TextPlace::inFrame;
        const TextLayout layout = setText(styles, text, {flags, 20000, 5000, path, {}});
        // Letters come first among the pieces and the rule last.
        RECT letters, rule;
        GetMPPLineBoundRect(layout.pieces.front().outline.get(), &letters, 0);
        GetMPPLineBoundRect(layout.pieces.back().outline.get(), &rule, 0);
        // If the font were underlined as well, devices would draw a second line.
        EXPECT_FALSE(layout.pieces.front().letters->font.lfUnderline);
        EXPECT_GT(rule.top, letters.bottom);
        // An "l" of this font is 0.222 em wide, and 12 points are 4233 units: 940 for each of the
        // two letters.
        EXPECT_NEAR(rule.width(), 2 * 940, 10) << "the blanks at the end have no line";
    }
}

TEST_F(Texts, AreUnderlinedAcrossTabsButNotBehindTheirEnd) {
    const auto font = [&](uint32_t flags) { return add(makeFont({"Liberation Sans", flags, 12, 1, blackFill, -1})); };
    const int32_t underlined = font(tagVNXFONTSTYLEDATA::underline), plain = font(0);
    // The parts are: underlined letters around two tabs, plain ones, then a tab and a blank with
    // the underlined font again.
    const StyledText form = {{plainParagraph, {{"l\t\tl", underlined}, {" l", plain}, {"\t ", underlined}}}};
    const TextLayout layout = setText(styles, form, {TextPlace::inFrame, 50000, 5000, nullptr, {}});
    const auto& letters = layout.lines.front().letters;
    // Moves on from rule to rule: each has to begin where the one before ended, so the tabs leave
    // no gaps.
    double end = letters[0].left;
    for (const ShapePiece& piece : layout.pieces) {
        // Pieces with letters aren't rules.
        if (piece.letters) continue;
        RECT rule;
        GetMPPLineBoundRect(piece.outline.get(), &rule, 0);
        EXPECT_NEAR(rule.left, end, 2);
        EXPECT_GT(rule.width(), 100) << "no specks";
        end = rule.right;
    }
    // The last rule ends with the second "l", at index 3. The plain letters and the tab and blank
    // at the end have none.
    EXPECT_NEAR(end, letters[3].right, 2);
}

TEST_F(Texts, GetAWiderFrameWhereTheirFirstSideIsLonger) {
    const int32_t text = add(makeText({{paragraph(Alignment::left), {{"One two three four five"}}}}));
    const POINT corners[4] = {{0, 0}, {20000, 0}, {20000, 40000}, {0, 40000}};
    const auto object = newObject(CLSID_VnxTextObject, *document);
    const Path side = line({{0, 0}, {60000, 0}}); // like records of tools that change the path, but not the corners
    ASSERT_EQ(object->WriteData(headerOf(record(recordParagraphText, TextPlace::inFrame, corners, side, text))), S_OK);
    POINT frame[4];
    object->GetFrame(frame);
    // The first side grows from 20000 to 60000 as the path says, and the height of 40000 stays.
    EXPECT_EQ(frame[2], (POINT{60000, 40000}));
    LONG bottom = 0;
    std::vector<StyledShape> shapes;
    object->GetShapes(&shapes);
    for (const StyledShape& shape : shapes) {
        RECT box;
        GetMPPLineBoundRect(shape.outline.get(), &box, 0);
        // The lowest edge of all outlines tells how many lines there are.
        bottom = std::max(bottom, box.bottom);
    }
    // One line ends at about 4864. Letters of a second one would reach beyond 6000.
    EXPECT_LT(bottom, 6000) << "one line of the same letters";
}

TEST_F(Texts, TakeACurveOfThePageAsTheirPath) {
    const int32_t text = add(makeText({{paragraph(Alignment::left), {{"lll"}}}}));
    const POINT corners[4] = {{1000, 2000}, {31000, 2000}, {31000, 11000}, {1000, 11000}};
    const auto object = newObject(CLSID_VnxTextObject, *document);
    object->SetFrame(corners);
    object->SetStyle(textRole, text);
    tagTRANSFORMMATRIX2D wider = {2, 0, 0, 1, 0, 0}; // the frame's own units differ from document units
    object->Transform(&wider);
    // The bend comes first and sets the text on a path. The straight line then has to replace it
    // in the same object, which no longer breaks lines.
    for (const Path& path :
         {line({{5000, 50000}, {9000, 90000}, {40000, 90000}}), line({{5000, 9000}, {5000, 60000}})}) {
        auto curve = makeCurveRecord(*toOutline(path), {});
        ASSERT_EQ(object->WriteData(curve->header()), S_OK);
        // The object is asked for its path as a curve, which comes back in document units like the
        // one it was given.
        Bytes now = recordOf(*object, recordCurve, IVnxDrawObject::withoutStyles);
        const mpplMegaPack* pack = outlineIn(*reinterpret_cast<tagVNXTRANSPORTHEADER*>(now.data()));
        ASSERT_TRUE(pack);
        const PackedOutline outline(const_cast<mpplMegaPack*>(pack));
        const tagMEGAPPLINE& shown = *const_cast<PackedOutline&>(outline).get();
        ASSERT_EQ(shown.lines[0].count, int(path.points.size()));
        // Two units of tolerance, since the points were rounded on the way to own units and back.
        for (size_t i = 0; i < path.points.size(); ++i)
            EXPECT_NEAR(shown.lines[0].points[i].x, path.points[i].x, 2);
        // Three narrow letters stay close to the start of the path, so the centre of their box
        // must be near its first point.
        RECT box;
        object->GetBounds(&box, IVnxDrawObject::ownExtent);
        const POINT start = path.points[0];
        EXPECT_NEAR((box.left + box.right) / 2, start.x, 5000);
        EXPECT_NEAR((box.top + box.bottom) / 2, start.y, 5000);
    }
}

TEST_F(Texts, ChangeAsAWholeInACopyOfTheirStyle) {
    const int32_t bold = add(makeFont({"Liberation Serif", 1, 20, 1, whiteFill, -1}));
    // The run " text" has no font of its own and uses that of its paragraph, and the second
    // paragraph has no style at all. Changes must reach these, too.
    const int32_t old = add(makeText({{paragraph(Alignment::right), {{"Old", bold}, {" text"}}}, {-1, {{"more"}}}}));
    Holder<IVnxStyle> copy;
    ASSERT_EQ(styles->CopyStyle(old, copy.out()), S_OK);
    const auto change = Holder<IVnxTextStyle>::query(copy.get());
    ASSERT_TRUE(change);
    EXPECT_EQ(change->SetFontFlagB(true), S_OK);
    EXPECT_EQ(change->SetFrameValue(2), S_OK);
    // An unknown style is refused, and the changes before and after it still count.
    EXPECT_EQ(change->SetFill(4711), E_INVALIDARG);
    EXPECT_EQ(change->SetFill(blackFill), S_OK);
    EXPECT_EQ(change->SetAlignment(Alignment::centred), S_OK);
    const int32_t made = add(copy);
    copy.reset();
    const StyledText now = readText(styles, made);
    ASSERT_EQ(now.size(), 2u);
    // Bold and italic make 1 | 2 = 3, and 20 points become 40. The face isn't touched.
    EXPECT_EQ(lookOf(styles, now[0].runs[0], now[0]), (TextLook{"Liberation Serif", 3, 40, 1, blackFill, -1}));
    // The values of the paragraph's font are the start: flags 0 | 2 = 2, and 12 * 2 = 24 points.
    EXPECT_EQ(lookOf(styles, now[0].runs[1], now[0]), (TextLook{"Liberation Sans", 2, 24, 1, blackFill, -1}));
    EXPECT_EQ(lookOf(styles, now[1]).alignment, uint32_t(Alignment::centred));
    EXPECT_EQ(readText(styles, old)[0].runs[0].font, bold) << "the old one stays";
}

TEST_F(Texts, GetOtherCharactersAndColoursAndKeepTheirLooks) {
    const int32_t bold = add(makeFont({"Liberation Serif", 1, 20, 1, whiteFill, thinPen}));
    const int32_t old = add(makeText({{paragraph(Alignment::right), {{"Old", bold}, {" text"}}}}));
    const POINT corners[4] = {{0, 0}, {90000, 0}, {90000, 50000}, {0, 50000}};
    const auto object = newObject(CLSID_VnxTextObject, *document);
    object->SetFrame(corners);
    ASSERT_EQ(object->SetStyle(textRole, old), S_OK);

    // Contains accents, a line break of two characters and one letter that takes two units in
    // UTF-16, each of which could be damaged by a wrong conversion.
    const std::u16string characters = toUtf16("Žluťoučký\r\nkůň 🐎");
    // 28 bytes for the header, two for each unit and two for the zero at the end, which stays as
    // the bytes were created.
    Bytes changed(28 + 2 * (characters.size() + 1));
    RecordWriter(changed.data(), recordPageTexts, uint32_t(changed.size()))
        .putBytes(28, characters.data(), characters.size() * 2);
    ASSERT_EQ(object->WriteData(headerOf(changed)), S_OK);
    // Replaces the white fill within the fonts. The pen beside it has to stay thin.
    ASSERT_EQ(object->SetStyle(fillRole, blackFill), S_OK);
    const StyledText now = readText(styles, object->GetStyle(textRole));
    ASSERT_EQ(now.size(), 2u);
    EXPECT_EQ(now[0].runs[0].text, "Žluťoučký");
    EXPECT_EQ(now[1].runs[0].text, "kůň 🐎");
    // Both paragraphs take over the first look of the old text, bold with 20 points, not that of
    // its second run.
    for (const TextParagraph& paragraph : now) {
        EXPECT_EQ(lookOf(styles, paragraph).alignment, uint32_t(Alignment::right));
        EXPECT_EQ(lookOf(styles, paragraph.runs[0], paragraph),
                  (TextLook{"Liberation Serif", 1, 20, 1, blackFill, thinPen}));
    }
    RECT bounds;
    EXPECT_EQ(object->GetBounds(&bounds, IVnxDrawObject::ownExtent), S_OK);
    // The few letters cover a small part, so the bounds are those of the frame.
    EXPECT_EQ(bounds, (RECT{0, 0, 90000, 50000}));
    // A point far below the two lines but within the frame. It has to count as a hit although no
    // letter is near.
    const POINT between = {1000, 45000};
    EXPECT_EQ(object->HitTest(&between, 10, IVnxDrawObject::visibleParts, nullptr), S_OK);
}
} // namespace
