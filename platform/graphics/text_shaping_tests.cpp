// The expected widths were calculated with hb-shape, for the same fonts in design units.
#include <algorithm>
#include <gtest/gtest.h>

#include "platform/graphics/gdi.h"
#include "platform/graphics/metafiles/metafile.h"
#include "platform/graphics/test_canvas.h"
#include "platform/graphics/text.h"
#include "platform/graphics/text_clusters.h"

namespace {
void useFont(HDC dc, const char* face, int em) {
    LOGFONT font;
    font.lfFaceName = face;
    // A negative height asks for the size of the em instead of the whole line. With an em equal to
    // the units of the face, a logical unit is a design unit, so widths can be compared with those
    // of hb-shape.
    font.lfHeight = -em;
    SelectObject(dc, CreateFontIndirect(font));
    SetBkMode(dc, TRANSPARENT);
}

int widthOf(HDC dc, std::string_view text) {
    SIZE size;
    GetTextExtentPoint(dc, text, &size);
    return size.cx;
}

// The parts of the text in the order on the line, from left to right.
std::string onTheLine(HDC dc, std::string_view text) {
    std::vector<TextCluster> clusters = GetTextClusters(dc, text);
    // The clusters come in the order of the text. The sort is stable, so those with the same left
    // edge, such as ones without width, keep that order.
    std::ranges::stable_sort(clusters, {}, &TextCluster::left);
    std::string parts;
    for (const TextCluster& cluster : clusters)
        parts += (parts.empty() ? "" : "|") + std::string(text.substr(cluster.start, cluster.end - cluster.start));
    return parts;
}

// Covers Arabic joining with vowel marks, Devanagari clusters over vowel signs, a control
// character between letters, combined emoji, and numbers, brackets and file extensions in lines of
// mixed direction. Clusters are separated by "|" in the expected lines.
TEST(TextShaping, LettersJoinAndStandInTheirOrder) {
    const struct {
        const char* face;
        int em;
        const char* text;
        int width;
        const char* line;
    } cases[] = {
        {"Amiri", 1000, "سلام", 1711, "م|ا|ل|س"},
        {"Amiri", 1000, "مُحَمَّد", 1201, "د|مَّ|حَ|مُ"},
        {"Lohit Devanagari", 1024, "हिन्दी", 1994, "हि|न्दी"},
        {"Lohit Devanagari", 1024, "क्षत्रिय", 2058, "क्ष|त्रि|य"},
        {"Lohit Devanagari", 1024, "य\tय", 1192, "य|\t|य"},
        {"DejaVu Sans", 2048, "שלום", 4532, "ם|ו|ל|ש"},
        {"Inter", 12, "👨‍👩‍👧x👍🏽x🇨🇿🇩🇪❤️x", 0,
         "👨‍👩‍👧|x|👍🏽|x|🇨🇿|🇩🇪|❤️|x"},
        {"DejaVu Sans", 2048, "a (שנ 12).jpg", 0, "a| |(|1|2| |נ|ש|)|.|j|p|g"},
        {"DejaVu Sans", 2048, "\u202B(שנ 12) abc.", 0, ".|a|b|c| |)|1|2| |נ|ש|(|\u202B"},
        {"DejaVu Sans", 2048, "\u202Babc.", 0, ".|a|b|c|\u202B"},
    };
    TestCanvas canvas(1, 1);
    for (const auto& test : cases) {
        useFont(canvas.dc, test.face, test.em);
        // A width of 0 in the table means that only the order and the division into clusters are
        // checked.
        if (test.width) {
            EXPECT_EQ(widthOf(canvas.dc, test.text), test.width) << test.text;
        }
        EXPECT_EQ(onTheLine(canvas.dc, test.text), test.line);
    }
}

TEST(TextShaping, SentencesBeginOnTheRightWithBracketsThatOpen) {
    // Digits and brackets before the first letter don't decide, so the second sentence gets the
    // mark although Latin letters follow. Below, a Latin letter comes first or there is no letter.
    for (const char* sentence : {"שלום", "12 (שלום) abc", "سلام."})
        EXPECT_EQ(GetReadingMark(sentence), "\u202B") << sentence;
    for (const char* other : {"", "12.", "abc שלום"})
        EXPECT_EQ(GetReadingMark(other), "") << other;
    TestCanvas canvas(1, 1);
    useFont(canvas.dc, "DejaVu Sans", 2048);
    const auto plain = GetClusterOutlines(canvas.dc, "()"), sentence = GetClusterOutlines(canvas.dc, "\u202B(ש)");
    // The mark, two brackets and the letter, in the order of the text.
    ASSERT_EQ(sentence.size(), 4u);
    // From right to left, the opening bracket must look like a closing one, and the other way
    // round.
    EXPECT_EQ(sentence[1].bounds().lower.x, plain[1].bounds().lower.x);
    EXPECT_EQ(sentence[3].bounds().lower.x, plain[0].bounds().lower.x);
    // If both brackets had the same left edge, the two comparisons above would prove nothing.
    EXPECT_NE(plain[0].bounds().lower.x, plain[1].bounds().lower.x);
}

TEST(TextShaping, WhatFitsEndsBetweenClusters) {
    TestCanvas canvas(1, 1);
    useFont(canvas.dc, "Lohit Devanagari", 1024);
    // Has 151 bytes, more than the part that is shaped first for small widths: about 64 + 16 * 101
    // / 1024 = 65 bytes for a width of 100 at scale 1. So the loop also checks that cutting the
    // text doesn't change what fits.
    const std::string_view text = "हिन्दी हिन्दी हिन्दी हिन्दी हिन्दी हिन्दी हिन्दी हिन्दी";
    // Begins with 0, the right answer if not even the first cluster fits. The ends must ascend for
    // the binary search.
    std::vector<size_t> ends{0};
    for (const TextCluster& cluster : GetTextClusters(canvas.dc, text))
        ends.push_back(cluster.end);
    const int whole = widthOf(canvas.dc, text);
    size_t before = 0;
    for (int width = 0; width <= whole; width += 100) {
        size_t fits = 0;
        GetTextExtentExPoint(canvas.dc, text, width, &fits, nullptr, nullptr);
        EXPECT_TRUE(std::ranges::binary_search(ends, fits)) << width;
        EXPECT_GE(fits, before);
        // The part that fits is measured again as a text of its own, so it must not grow when the
        // rest is missing.
        EXPECT_LE(widthOf(canvas.dc, text.substr(0, fits)), width);
        before = fits;
    }
    size_t fits = 0;
    // The steps of 100 may miss the exact width, at which the whole text must fit.
    GetTextExtentExPoint(canvas.dc, text, whole, &fits, nullptr, nullptr);
    EXPECT_EQ(fits, text.size());
}

// "AV" would be kerned and "ffi" could become a ligature if shaping treated Latin letters in the
// usual way. The plain text is set by the simple loop in setLine, the mixed one by the shaper, and
// both must agree on each edge.
TEST(TextShaping, LatinLettersKeepTheirPlacesBesideOthers) {
    TestCanvas canvas(1, 1);
    for (const auto& [face, em] : {std::pair("Inter", 12), std::pair("Arial", 12), std::pair("Arial", 500)}) {
        useFont(canvas.dc, face, em);
        const std::string_view plain = "AVATAR office", mixed = "AVATAR office שלום";
        const auto alone = GetTextClusters(canvas.dc, plain), beside = GetTextClusters(canvas.dc, mixed);
        // One cluster for each letter, hence no ligatures; the loop also relies on it for its
        // indices.
        ASSERT_EQ(alone.size(), plain.size());
        for (size_t i = 0; i < alone.size(); ++i)
            EXPECT_EQ(alone[i].right, beside[i].right) << face << em << plain[i];
        // Accents as combining characters, as some systems write them in file names.
        EXPECT_EQ(widthOf(canvas.dc, "Pr\u030Ci\u0301lis\u030C AV"), widthOf(canvas.dc, "Příliš AV")) << face << em;
    }
}

// Draws the same text directly and through a metafile. The Hebrew points need shaping, so the
// recorded call has to lead to the same layout when it is played.
TEST(TextShaping, PicturesThatKeepCallsShowTheSameLine) {
    const auto draw = [](HDC dc) {
        useFont(dc, "Inter", 12);
        TextOut(dc, 10, 5, "a שָׁלוֹם b");
    };
    TestCanvas direct(100, 30), played(100, 30);
    draw(direct.dc);
    const HDC recorder = CreateEnhMetaFile(nullptr, nullptr);
    draw(recorder);
    const HENHMETAFILE picture = CloseEnhMetaFile(recorder);
    RECT frame, bounds;
    ASSERT_TRUE(GetEnhMetaFileFrame(picture, &frame, &bounds));
    // The bounds include their last pixel, while the rectangle to play into ends behind it, hence
    // the + 1; without it, the picture would be scaled down.
    PlayEnhMetaFile(played.dc, picture, {bounds.left, bounds.top, bounds.right + 1, bounds.bottom + 1});
    DeleteEnhMetaFile(picture);
    EXPECT_NE(direct.picture().find('?'), std::string::npos);
    EXPECT_EQ(direct.picture(), played.picture());
}
} // namespace
