// Where lines of frame texts are broken and aligned. Updates after small changes must give the same result as a new
// layout.
#include <random>

#include <fmt/format.h>

#include "v3_engine/texts/test_frame_text.h"

namespace {
// The width of a line, with the blank behind its last word or the end of the paragraph, must be less than the limit.
TEST_F(FrameText, breaksBetweenWords) {
    // `lines` shows each line followed by `|`, with `$` for the end of a paragraph. An end at the
    // very end of the text opens one more, empty line, so "cd\r" gives "cd$||".
    struct Case {
        const char* text;
        int width; // in letters; the frame is one unit wider
        const char* lines;
    };
    const Case cases[] = {
        {"", 5, "|"},
        {"ab cd", 5, "ab cd|"},
        {"ab cde", 5, "ab |cde|"},
        {"ab cd ef", 5, "ab |cd ef|"},
        {"ab cd ef", 6, "ab cd |ef|"},
        {"ab   cdef", 5, "ab   |cdef|"},
        {"abcdefghij kl", 5, "abcdef|ghij |kl|"},
        {"ab\rcd\r", 5, "ab$|cd$||"},
        {"ab cd\r", 5, "ab |cd$||"},
        {"abcde\rfg", 5, "abcde$|fg|"},
        {"abcd", 0, "a|b|c|d|"},
        {"ab\t\tcd", 30, "ab\t\tcd|"},
    };
    // With room for 5 letters the limit is 5 * letter + 1. "ab cd" at the end of the text is 5
    // letters wide and fits, but followed by a blank it has 6, so "cd" goes to the next line. A
    // word too long for a line is cut only behind the letter that reaches the limit: 6 letters at
    // width 5, one at width 0.
    for (const Case& each : cases) {
        set(each.text, plain, each.width * letter + 1);
        EXPECT_EQ(shownLines(), each.lines) << each.text << ' ' << each.width;
    }
    set("ab cd", plain, 5 * letter); // as wide as the limit
    EXPECT_EQ(shownLines(), "ab |cd|");
}

TEST_F(FrameText, isAligned) {
    const int width = 8 * letter + 5;
    struct Case {
        uint32_t alignment;
        std::vector<int64_t> starts;
    };
    // The widths of "ab cd", "ijk" and "kl". The blank behind the first and the paragraph's end behind the second don't
    // count.
    const Case cases[] = {
        {CV3TextStyle::left, {0, 0, 0}},
        {CV3TextStyle::right, {width - 5 * letter, width - 3 * letter, width - 2 * letter}},
        {CV3TextStyle::centered, {(width - 5 * letter) / 2, (width - 3 * letter) / 2, (width - 2 * letter) / 2}},
        {CV3TextStyle::justified, {0, 0, 0}},
    };
    for (const Case& each : cases) {
        plain.flags = each.alignment;
        set("ab cd efgh ijk\rkl", plain, width);
        ASSERT_EQ(shownLines(), "ab cd |efgh |ijk$|kl|");
        EXPECT_EQ(lines()[0].start, each.starts[0]) << each.alignment;
        EXPECT_EQ(lines()[2].start, each.starts[1]) << each.alignment;
        EXPECT_EQ(lines()[3].start, each.starts[2]) << each.alignment;
    }
    // The last case leaves a justified layout. Its first line has 5 letters for a width of 8
    // letters and 5 units, so the blank between the words grows by 3 * letter + 5. The last line
    // of a paragraph is not stretched.
    EXPECT_EQ(text->GetLayout().GetPositions(lines()[0])[5], width); // the end of "cd"
    EXPECT_EQ(lines()[2].stretch, 0);
}

TEST_F(FrameText, paragraphsHaveIndentsAndSpaces) {
    plain.lineSpacing = 120;
    plain.firstIndent = 2 * letter;
    plain.leftIndent = letter;
    plain.rightIndent = letter;
    plain.spaceBefore = 100;
    plain.spaceAfter = 30;
    set("abc def gh\rij\r", plain, 9 * letter + 1);
    // A first line has 9 - 3 - 1 = 5 letters of room, so "abc def " with 8 is broken. The next
    // line has 9 - 1 - 1 = 7, just enough for "def gh" and its end.
    EXPECT_EQ(shownLines(), "abc |def gh$|ij$||");
    const int pitch = int(float(height) * 1.2f);
    // Between paragraphs the space after the upper one and the space before the lower one add up:
    // 100 + 30 + 100 = 230 for the second, and another 130 for the third.
    const int64_t tops[] = {100, 100 + pitch, 230 + 2 * pitch, 360 + 3 * pitch};
    const int starts[] = {3 * letter, letter, 3 * letter, 3 * letter};
    for (size_t i = 0; i < std::size(tops); ++i) {
        EXPECT_NEAR(lines()[i].top, tops[i], 3) << i;
        EXPECT_EQ(lines()[i].start, starts[i]) << i;
    }
    EXPECT_EQ(lines()[3].paragraph, 2);
    EXPECT_FALSE(text->GetLayout().IsTooLong());
    // The text is too long once the baseline of its last line, here the empty one, lies below the
    // frame. What hangs below the baseline doesn't count.
    const int base = int(lines()[3].Baseline());
    for (const int bottom : {base, base - 1}) {
        setFrame({0, 0, 9 * letter + 1, bottom});
        EXPECT_EQ(text->GetLayout().IsTooLong(), bottom < base);
    }
}

// Letters of all sizes in a line have the same baseline. The caret is as high as the letter before it.
TEST_F(FrameText, placesAreFoundAgain) {
    set("ab cd ef\rgh", plain, 6 * letter + 1);
    CV3TextStyle large = plain;
    large.size = 24;
    text->Replace(1, 1, letters("B", large), nullptr); // twice as wide as the others
    ASSERT_EQ(shownLines(), "aB |cd ef$|gh|");
    const CV3TextLayout& layout = text->GetLayout();
    EXPECT_NEAR(layout.GetCaret(2).height, 2 * height, 2);
    EXPECT_NEAR(layout.GetCaret(2).top, 0, 2);
    EXPECT_GT(layout.GetCaret(1).top, height / 2);
    for (size_t at = 0; at <= text->GetContent().characters.size(); ++at) {
        const CV3TextLayout::Caret caret = layout.GetCaret(at);
        const POINT point = {int(caret.x), int(caret.top) + caret.height / 2};
        EXPECT_EQ(layout.GetPlaceAt(point), at);
    }
    const int second = int(lines()[1].top);
    // `past` is the place if Behind::nextLine is given. It differs only to the right of a line
    // that ends with a blank: 2 is before that blank, 3 at the start of the next line. Behind "ef"
    // both are 8, before the paragraph's end.
    struct Case {
        POINT point;
        size_t place, past;
    };
    // Within a letter its middle decides: 2/5 of "c" gives the place before it, 3/5 the one behind
    // it.
    for (const Case& each : {Case{{-500, -500}, 0, 0},
                             {{-500, second + 1}, 3, 3},
                             {{letter * 2 / 5, second + 1}, 3, 3},
                             {{letter * 3 / 5, second + 1}, 4, 4},
                             {{100 * letter, second}, 2, 3}, // the top of a line belongs to the line above
                             {{100 * letter, second + 1}, 8, 8},
                             {{100 * letter, 900000}, 11, 11}}) {
        EXPECT_EQ(layout.GetPlaceAt(each.point), each.place) << each.point.x << ' ' << each.point.y;
        EXPECT_EQ(layout.GetPlaceAt(each.point, CV3TextLayout::Behind::nextLine), each.past);
    }
    // The range covers the blank of the first line, which stands behind 1 + 2 letter widths, and
    // "cd" in the second, so there is one rectangle for each line.
    const std::vector<RECT> areas = layout.GetAreas(2, 5);
    ASSERT_EQ(areas.size(), 2);
    EXPECT_NEAR(areas[0].left, 3 * letter, 2);
    EXPECT_NEAR(areas[0].right, 4 * letter, 2);
    EXPECT_EQ(areas[1], (RECT{0, second, 2 * letter, second + height}));
}

TEST_F(FrameText, caretsMoveByLettersWordsAndLines) {
    set("ab cd ef\rgh ij", plain, 6 * letter + 1);
    ASSERT_EQ(shownLines(), "ab cd |ef$|gh ij|");
    using enum CV3TextLayout::Step;
    struct Case {
        CV3TextLayout::Step step;
        std::vector<size_t> places; // each place after the previous one
    };
    // 14 is the end of the text, and at either end a step changes nothing. Up and down go by the
    // column of the present place alone: from 13, four letters into its line, up leads to 8 at the
    // end of "ef", and from there to 2, not back to the fourth column.
    for (const Case& each : {Case{right, {12, 13, 14, 14}},
                             {left, {2, 1, 0, 0}},
                             {wordRight, {0, 3, 6, 8, 9, 12, 14, 14}},
                             {wordLeft, {14, 12, 9, 8, 6, 3, 0, 0}},
                             {lineStart, {5, 0}},
                             {lineStart, {13, 9}},
                             {lineEnd, {1, 5}},
                             {lineEnd, {6, 8}},
                             {lineEnd, {9, 14}},
                             {up, {13, 8, 2, 2}},
                             {down, {1, 7, 10, 10}}}) {
        for (size_t i = 1; i < each.places.size(); ++i)
            EXPECT_EQ(text->GetLayout().GetPlaceAfter(each.step, each.places[i - 1]), each.places[i])
                << int(each.step) << " from " << each.places[i - 1];
    }
}

TEST_F(FrameText, changesMoveParagraphsAndCanBeTakenBack) {
    CV3TextStyle other = plain;
    other.flags = CV3TextStyle::right;
    set("ab\rcd\ref", plain, 100 * letter);
    CV3TextContent styled = text->GetContent();
    styled.paragraphs[2].style = use(other);
    text->SetContent(styled, nullptr);
    const auto paragraphs = [&] {
        std::string shown;
        for (const CV3Paragraph& each : text->GetContent().paragraphs)
            shown += std::to_string(each.start) + (each.style.GetHandle() == use(other).GetHandle() ? "r " : "l ");
        return shown;
    };
    document.BeginUndoStep();
    struct Case {
        size_t at, count;
        const char *with, *after;
    };
    // A paragraph that is split hands its style to both halves, as the right-aligned one does for
    // "x\ry". Where ends are deleted, the merged paragraph keeps the style of the first, and an
    // empty text still has one paragraph.
    for (const Case& each : {Case{1, 0, "\r", "0l 2l 4l 7r "},
                             {7, 0, "x\ry", "0l 3l 6r 9r "},
                             {1, 5, "", "0l "},
                             {2, 1, "xy", "0l 7r "},
                             {0, 8, "", "0l "}}) {
        text->Replace(each.at, each.count, letters(each.with, plain), &place);
        EXPECT_EQ(paragraphs(), each.after);
        for (const auto& record : document.TakeUndoRecords())
            record.takeBack();
        // Taking back goes through Replace(), which can file records of its own. They are dropped
        // so that the next case takes back only its own change.
        document.TakeUndoRecords();
        EXPECT_EQ(paragraphs(), "0l 3l 6r ");
        EXPECT_EQ(text->GetText(), "ab\rcd\ref");
    }
}

// How a line looks on the page. Letters are counted from the start of their line, because text
// inserted above shifts their indices in the content without changing the look.
struct SeenLine {
    int64_t top, bottom;
    std::string look; // the positions and styles of all letters as text
    bool operator==(const SeenLine&) const = default;
};
std::vector<SeenLine> seenLines(const CV3ParaText& text) {
    std::vector<SeenLine> seen;
    for (const CV3TextLine& line : text.GetLayout().GetLines()) {
        seen.push_back({line.top, line.Bottom(), fmt::format("{} {}", line.start, line.stretch)});
        for (size_t i = line.first; i < line.End(); ++i) {
            const CV3TextChar& character = text.GetContent().characters[i];
            if (!character.IsBlank() && !character.EndsParagraph())
                seen.back().look +=
                    fmt::format(" {}:{}{}", i - line.first, char(character.code), character.style.GetHandle());
        }
    }
    return seen;
}
// Keeps the lines that have no height in common with `area`. Lines that only touch its edge are
// kept as well.
std::vector<SeenLine> outside(const RECT& area, std::vector<SeenLine> lines) {
    std::erase_if(lines, [&](const SeenLine& line) { return line.bottom > area.top && line.top < area.bottom; });
    return lines;
}

TEST_F(FrameText, smallChangesGiveTheSameAsANewLayout) {
    // The fixed seed gives the same changes in every run, so a failure at some `change` can be
    // repeated.
    std::minstd_rand random(7);
    const auto upTo = [&](size_t most) { return size_t(random()) % (most + 1); };
    std::vector<CV3TextStyle> styles(5, plain);
    constexpr uint32_t alignments[] = {CV3TextStyle::left, CV3TextStyle::right, CV3TextStyle::centered,
                                       CV3TextStyle::justified, CV3TextStyle::left};
    for (size_t i = 0; i < styles.size(); ++i) {
        styles[i].size = float(8 + 5 * i);
        styles[i].flags = alignments[i];
        styles[i].firstIndent = int(i % 3) * 2 * letter - 2 * letter;
        styles[i].rightIndent = int(i) * letter;
        styles[i].spaceAfter = int(i) * 50;
    }
    for (const int width : {4, 15, 40}) {
        set("", plain, width * letter);
        for (int change = 0; change < 2500; ++change) {
            const size_t length = text->GetContent().characters.size(), at = upTo(length);
            // Four of five changes delete at most one character. The others delete up to 40, or up
            // to 400 once the text is longer than 600, which keeps it from growing without end.
            const size_t count = std::min(length - at, upTo(4) ? upTo(1) : upTo(length > 600 ? 400 : 40));
            std::string codes;
            for (size_t i = upTo(4) ? upTo(2) : upTo(60); i > 0; --i)
                codes += "abcdefghi    \t\r"[upTo(14)];
            CV3TextContent with = letters(codes, styles[upTo(4)]);
            if (upTo(1)) with.paragraphs = {{use(styles[upTo(4)]), {}, 0}};
            // Must come before Replace(). Asking for the lines also makes sure that a layout
            // exists, without which Replace() would have nothing to update and would return the
            // whole frame.
            const std::vector<SeenLine> before = seenLines(*text);
            const RECT area = text->Replace(at, count, std::move(with), nullptr);
            const CV3TextLayout& quick = text->GetLayout();
            const CV3TextLayout whole(text->GetContent(), mapper, quick.GetSpace());
            ASSERT_EQ(quick.GetLines().size(), whole.GetLines().size()) << change;
            for (size_t i = 0; i < whole.GetLines().size(); ++i)
                ASSERT_TRUE(quick.GetLines()[i] == whole.GetLines()[i]) << change << " line " << i;
            // What lies outside the returned area need not be repainted, so it has to look as
            // before.
            ASSERT_TRUE(outside(area, before) == outside(area, seenLines(*text))) << change;
            const std::vector<CV3Paragraph> kept = text->GetContent().paragraphs;
            // Replace() has to keep the starts of paragraphs up to date by itself, so completing a
            // copy must not lead to other starts.
            CV3TextContent counted = text->GetContent();
            counted.CompleteParagraphs();
            ASSERT_TRUE(std::ranges::equal(kept, counted.paragraphs, {}, &CV3Paragraph::start, &CV3Paragraph::start));
        }
    }
}
} // namespace
