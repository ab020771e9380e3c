/*
 * Turns styled text into positioned outlines, together with the borders of its letters for carets
 * and the bounds of the whole. Each paragraph is first measured as clusters, which are then either
 * broken into lines for a frame or set at once along a parallel of a path. Lines in a frame get
 * their places only after the last paragraph, because vertical alignment needs the total height.
 * The clusters belong to the current paragraph alone, so measuring and breaking or setting must
 * alternate. Lengths are computed in the frame's coordinates, and the transformation to the
 * document is applied when outlines and corners of the area are made.
 */
#include "drawing/objects/text_layout.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>
#include <span>

#include "drawing/geometry/conversions.h"
#include "drawing/geometry/measure.h"
#include "drawing/geometry/path.h"
#include "drawing/objects/glyph_paths.h"
#include "drawing/objects/style_data.h"
#include "drawing/objects/text_fonts.h"
#include "drawing/objects/text_services.h"
#include "platform/base/numbers.h"
#include "platform/base/text.h"
#include "platform/graphics/text_clusters.h"

namespace {
using Alignment = tagVNXPARAGRAPHSTYLEDATA;
using Line = TextLayout::Line;
// Tab stops are multiples of this distance from the beginning of the line, not from the edge of
// the frame.
constexpr double tabWidth = 12700; // half an inch

// A letter with its accents, or any other sequence that can't be separated.
struct Cluster {
    // The offsets count from the beginning of the run's own text, without the reading mark that
    // measure() puts before it.
    size_t run, start, end; // index of the run, byte offsets in its text
    // The number of code points. Lists of advances need one entry for each of them, not one for
    // each cluster.
    int characters;
    char32_t first;
    int left, width; // in its run, as if that were a line of its own
    bool rightToLeft;
    // A no-break space isn't blank here, so it neither allows a line break nor is dropped at the
    // end of a line.
    bool isBlank() const { return first == ' ' || first == '\t' || first == 0x3000; }
};

// The range includes kana and Hangul syllables, so lines may break between these as well.
bool isIdeograph(char32_t c) { return c >= 0x2E80 && c <= 0xD7FF; }

// Returns the line at this distance below the path. Its segments end where they meet their neighbours; sharp corners
// are cut off on the outer side. Segments for which the inner side of a bend has no room are omitted.
OutlineHolder parallelTo(const tagMEGAPPLINE& path, double down) {
    // Without a distance the path is copied as it is, with all its lines. A parallel is made from
    // the first line only.
    if (down == 0) return OutlineHolder(CopyMegaPPLine(&path));
    struct Segment {
        RealPoint start, along; // the direction has the length 1
    };
    std::vector<Segment> segments;
    RealPoint end; // of the last segment
    const tagMEGAPPLINE first = {path.lines, 1};
    const std::vector<POINT> corners = MegaPPLineToMSPPOLY(&first).points;
    for (size_t i = 0; i + 1 < corners.size(); ++i) {
        const RealPoint from = {double(corners[i].x), double(corners[i].y)};
        const RealPoint way = RealPoint{double(corners[i + 1].x), double(corners[i + 1].y)} - from;
        // Two equal corners have no direction, and the division by the length below would fail.
        if (way == RealPoint()) continue;
        const RealPoint along = way * (1 / length(way));
        // The y axis points down, so a direction of (1, 0) gives the offset (0, down), which is
        // below the path.
        RealPoint start = from + RealPoint{-along.y, along.x} * down;
        const RealPoint next = start + way;
        // Joins the new segment to the previous one. If that one has no room left, it is removed
        // and the new segment is tried against the one before it, until a join is found or none is
        // left.
        while (!segments.empty()) {
            const Segment last = segments.back();
            const double turn = cross(last.along, along); // positive if the line is on the inner side
            // On the outer side of a bend of more than about 45 degrees, whose cosine is 0.7, the
            // extended lines would meet far away, so a straight piece connects them. Gentler bends
            // continue below to the point where the lines meet. A gap of at most 1 gets no piece,
            // which also avoids dividing by zero.
            if (turn <= 0 && dot(last.along, along) < 0.7) {
                if (distance(end, start) > 1) segments.push_back({end, (start - end) * (1 / distance(start, end))});
                break;
            }
            if (std::abs(turn) < 1e-6) break;                              // both have the same direction
            // Solves for the point where both lines meet. Example: a path goes right from (0, 0)
            // to (100, 0) and then down, and the distance is 10. The last segment starts at (0,
            // 10) and the new one at (90, 0), so the result is 90 and they meet at (90, 10).
            const double before = cross(start - last.start, along) / turn; // the length of the last segment
            if (before > 0) {
                start = last.start + last.along * before;
                break;
            }
            // The last segment would end before its own start. Its start becomes the end for a
            // connecting piece to what follows.
            end = last.start;
            segments.pop_back();
        }
        // Moving the start to the meeting point may have put it behind the segment's own end. Such
        // a segment is too short for the bend and is left out.
        if (dot(next - start, along) <= 0) continue;
        segments.push_back({start, along});
        end = next;
    }
    // If nothing remains, the text still needs a line to stand on, so it gets the path itself.
    if (segments.empty()) return OutlineHolder(CopyMegaPPLine(&path));
    Path line;
    const auto add = [&](const RealPoint& p, int32_t flag) {
        line.add({roundHalfAway(p.x), roundHalfAway(p.y)}, flag);
    };
    // The starts suffice, since each segment ends where the next one begins. Only the last one
    // needs its end added.
    for (const Segment& segment : segments)
        add(segment.start, nodeLine);
    const Segment& last = segments.back();
    // If the end isn't clearly behind the start of the last segment, a point one unit further on
    // is used, so that the line keeps a direction.
    add(dot(end - last.start, last.along) > 1 ? end : last.start + last.along, nodeEnd);
    return toOutline(line);
}

// An object serves a single call of set(): the lists aren't reset and the result is moved out.
class TextSetter {
public:
    // The text and the place are kept as references, so they must exist until set() has returned.
    TextSetter(IVnxStyleList* styles, const StyledText& text, const TextPlace& place, const TextLayout* before)
        : styles(styles)
        , text(text)
        , place(place)
        , before(before) {}

    TextLayout set() {
        for (size_t i = 0; i < text.size(); ++i) {
            measure(i);
            if (onPath)
                setOnPath(i);
            else
                breakIntoLines(i);
        }
        // All paragraphs must have been broken before, because the free height is shared by all
        // their lines.
        if (!onPath) placeLines();
        findArea();
        return std::move(result);
    }

private:
    struct SetLine { // a line whose vertical position isn't known yet
        size_t paragraph;
        // Copies, because measure() clears the list for the next paragraph before the lines are
        // placed.
        std::vector<Cluster> clusters;
        ParagraphLook look;
        bool isLast;
        size_t visible; // number of clusters without trailing blanks, which may extend beyond the frame
        // The pitch is the distance to the next line and includes the line spacing; the height is
        // that of the largest font alone.
        double pitch = 0, ascent = 0, height = 0;
    };

    const TextFonts::Font& fontOf(size_t paragraph, size_t run) { return *runFonts[paragraph][run]; }

    // Splits the text of each run into clusters and records the fonts and the reading mark of the
    // paragraph. Runs are measured separately, so `left` counts from the beginning of the run.
    void measure(size_t index) {
        const TextParagraph& paragraph = text[index];
        clusters.clear();
        std::string whole;
        for (const TextRun& run : paragraph.runs)
            whole += run.text;
        // A mark that isn't empty makes the paragraph run from right to left in placeLetters(). It
        // is looked for in the whole paragraph, so that all its runs get the same one. On paths
        // and with old lines it stays empty, which skips everything that depends on it.
        const std::string_view mark = onPath || hasOldLines ? "" : GetReadingMark(whole);
        readingMarks.push_back(mark);
        auto& own = runFonts.emplace_back();
        for (size_t run = 0; run < paragraph.runs.size(); ++run) {
            const TextFonts::Font& font = fonts.find(lookOf(styles, paragraph.runs[run], paragraph));
            own.push_back(&font);
            const std::string& characters = paragraph.runs[run].text;
            Cluster* before = nullptr;
            for (const TextCluster& found : GetTextClusters(fonts.dcFor(font), std::string(mark) + characters)) {
                // The mark's own clusters are skipped and its length is subtracted from the
                // others. With a mark of 3 bytes, a cluster from 3 to 5 is stored as 0 to 2.
                if (found.end <= mark.size()) continue;
                const size_t start = found.start - mark.size(), end = found.end - mark.size();
                size_t at = start;
                const char32_t first = nextCodePoint(characters, at);
                const auto part = std::string_view(characters).substr(start, end - start);
                // Kerning changes the width of the first letter of a pair. Pairs across runs
                // aren't kerned, since `before` starts as null in each run. The width must be
                // changed before the next cluster is added, because adding may move the list and
                // leave the pointer dangling.
                if (before && before->characters == 1) before->width += font.kerning(before->first, first);
                before = &clusters.emplace_back(Cluster{run, start, end, int(codePointCount(part)), first, found.left,
                                                        found.right - found.left, found.rightToLeft});
            }
        }
    }

    // ---- lines in a frame -------------------------------------------------------------------------------------------

    static double widthBehind(const Cluster& cluster, double x) {
        // A tab leads to the next stop that is really behind x: from 5000 to 12700, but from 12700
        // to 25400. A tab thus always has a width.
        return cluster.first == '\t' ? (std::floor(x / tabWidth) + 1) * tabWidth : x + cluster.width;
    }
    // Needs an index of at least 1, as it looks at the cluster before it.
    bool mayBreakBefore(size_t index) const {
        const Cluster &before = clusters[index - 1], &next = clusters[index];
        if (next.isBlank()) return false; // blanks at the end of a line may extend beyond the frame
        // Old lines break only after blanks, not after dashes or between ideographs.
        if (hasOldLines) return before.isBlank();
        return before.isBlank() || before.first == '-' || before.first == 0x2013 || before.first == 0x2014 ||
               isIdeograph(before.first) || isIdeograph(next.first);
    }

    // Fills each line with as many clusters as fit and then goes back to the last place where a
    // break is allowed. Without a width, or if breaking is switched off, the limit can't be
    // reached and the paragraph becomes one line.
    void breakIntoLines(size_t paragraph) {
        const bool breaks = TextPlace::breaksLines(place.flags) && !(place.flags & TextPlace::unbroken);
        const double limit = place.width > 0 && breaks ? place.width : std::numeric_limits<double>::max();
        size_t start = 0;
        // The body runs at least once, so even an empty paragraph gets a line, and placeLines()
        // can rely on a last line for any text with a paragraph.
        do {
            double x = 0;
            size_t end = start, best = start;
            for (; end < clusters.size(); ++end) {
                if (end > start && mayBreakBefore(end)) best = end;
                x = widthBehind(clusters[end], x);
                // Blanks that go beyond the limit don't end the line, except with old lines, where
                // they do.
                if (x > limit && (hasOldLines || !clusters[end].isBlank())) break;
            }
            // A word wider than the line has no place for a break. With a limit of 100 and letters
            // of 40, the third one reaches 120: the line takes two letters, or with old lines
            // three, including the one that doesn't fit. At least one cluster is taken in either
            // case, or the loop would never end.
            if (end < clusters.size()) end = best > start ? best : hasOldLines ? end + 1 : std::max(end, start + 1);
            addLine(paragraph, start, end);
            start = end;
        } while (start < clusters.size());
    }

    void addLine(size_t paragraph, size_t start, size_t end) {
        SetLine line = {paragraph,
                        {clusters.begin() + ptrdiff_t(start), clusters.begin() + ptrdiff_t(end)},
                        lookOf(styles, text[paragraph]),
                        end == clusters.size(),
                        end - start};
        // An empty line takes its height from the font of run 0, so a paragraph needs a run even
        // if it has no text. Otherwise all runs from the first to the last cluster count.
        size_t run = start < end ? clusters[start].run : 0;
        for (const size_t last = start < end ? clusters[end - 1].run : 0; run <= last; ++run) {
            const TextFonts::Font& font = fontOf(paragraph, run);
            line.ascent = std::max(line.ascent, double(font.ascent));
            line.height = std::max(line.height, double(font.height));
            line.pitch = std::max(line.pitch, double(font.height + font.leading) * line.look.lineSpacing);
        }
        // Trailing tabs are dropped as well. The clusters stay in the line, because carets need
        // positions for them.
        while (line.visible > 0 && line.clusters[line.visible - 1].isBlank())
            --line.visible;
        if (!readingMarks[paragraph].empty()) findDirections(line);
        lines.push_back(std::move(line));
    }

    // Finds each letter's direction in its whole line, since measure() knows only the neighbours in the same run.
    void findDirections(SetLine& line) {
        std::string whole(readingMarks[line.paragraph]);
        std::vector<size_t> starts;
        for (const Cluster& each : line.clusters) {
            starts.push_back(whole.size());
            const std::string& characters = text[line.paragraph].runs[each.run].text;
            // The right-to-left mark stands for a tab, so that the tab follows the direction of
            // the line. Its different length does no harm, since the starts are offsets in this
            // new string.
            whole += each.first == '\t' ? "\u200F" : characters.substr(each.start, each.end - each.start);
        }
        if (starts.empty()) return;
        // One font serves for the whole line, as only the order and the directions are taken from
        // the result. The widths measured in each run's own font are kept.
        const auto found = GetTextClusters(fonts.dcFor(fontOf(line.paragraph, line.clusters[0].run)), whole);
        for (size_t i = 0; i < starts.size(); ++i) {
            // Finds the cluster that contains the first byte of the letter. If the clusters end at
            // 3, 5 and 7, a letter starting at 5 belongs to the one ending at 7. This also works
            // where letters of two runs have become one cluster.
            const auto letter = std::ranges::upper_bound(found, starts[i], {}, &TextCluster::end);
            line.clusters[i].left = letter->left;
            line.clusters[i].rightToLeft = letter->rightToLeft;
        }
    }

    void placeLines() {
        // The last line counts with its height instead of its pitch, as nothing follows it. Three
        // lines with a pitch of 120 and a height of 100 need 340.
        const double total = std::accumulate(lines.begin(), lines.end() - 1, lines.back().height,
                                             [](double sum, const SetLine& line) { return sum + line.pitch; });
        const double least = place.flags & TextPlace::unbroken ? -total : 0; // clipped at the top, too
        // Text that is too high starts at the top of the frame, unless it is unbroken. In a height
        // of 300, a total of 340 leaves 0, or -40 if unbroken; centred text then starts at -20.
        const double free = std::max(place.height - total, least);
        const uint32_t vertical = place.flags & TextPlace::verticalMask;
        double top = vertical == TextPlace::middle ? free / 2 : vertical == TextPlace::bottom ? free : 0;
        for (const SetLine& line : lines) {
            // The baseline decides whether a line fits, so the parts of its letters below it may
            // hang out of the frame.
            const double baseline = top + line.ascent;
            // The first line is shown even if it doesn't fit.
            if (!result.lines.empty() && place.height > 0 && baseline > place.height) {
                result.fits = false;
                // Without this flag the remaining lines are placed below the frame.
                if (place.flags & TextPlace::cut) break;
            }
            result.lines.push_back({line.paragraph, top, baseline, top + line.height, 0, {}});
            placeLetters(line, result.lines.back());
            top += line.pitch;
        }
    }

    struct Fill { // horizontal alignment of a line
        double start = 0, blankGain = 0;
        size_t firstStretched = 0; // blanks before a tab aren't stretched
    };
    // Trailing blanks don't count for the width, so right-aligned text ends at the edge with its
    // last visible letter. The free width may be negative if a single cluster is wider than the
    // frame; then the line sticks out, but blanks are never shrunk.
    Fill fillOf(const SetLine& line) const {
        Fill fill;
        double width = 0;
        size_t blanks = 0;
        for (size_t i = 0; i < line.visible; ++i) {
            width = widthBehind(line.clusters[i], width);
            if (line.clusters[i].first == ' ') ++blanks;
            if (line.clusters[i].first == '\t') {
                // Only blanks behind the last tab are counted, since the tab stop would swallow a
                // gain before it.
                blanks = 0;
                fill.firstStretched = i + 1;
            }
        }
        const double free = place.width > 0 ? place.width - width : 0;
        const uint32_t alignment = line.look.alignment;
        if (alignment == Alignment::right) fill.start = free;
        if (alignment == Alignment::centred) fill.start = free / 2;
        // The last line of a justified paragraph keeps its natural blanks, while `spread`
        // stretches that one, too. With 60 units free and 3 blanks, each blank gains 20.
        const bool stretches = alignment == Alignment::spread || (alignment == Alignment::justified && !line.isLast);
        if (stretches && blanks > 0 && free > 0) fill.blankGain = free / double(blanks);
        return fill;
    }

    // Returns the widths including stretched blanks. They are rounded so that their sum is correct.
    static std::vector<int> widthsOf(const SetLine& line, const Fill& fill) {
        std::vector<int> widths;
        double ideal = 0, used = 0;
        for (size_t i = 0; i < line.clusters.size(); ++i) {
            const Cluster& cluster = line.clusters[i];
            const bool stretches = cluster.first == ' ' && i >= fill.firstStretched && i < line.visible;
            ideal += cluster.width + (stretches ? fill.blankGain : 0);
            // Each rounding error is passed on to the next width. Three blanks of 10 with a gain
            // of 2.5 should end at 12.5, 25 and 37.5, and get the widths 13, 12 and 13.
            widths.push_back(roundHalfAway(ideal - used));
            used += widths.back();
        }
        return widths;
    }

    void placeLetters(const SetLine& line, Line& out) {
        const Fill fill = fillOf(line);
        const std::vector<int> widths = widthsOf(line, fill);
        std::vector<double> borders = {0}; // of the letters, from the beginning of the line
        for (size_t i = 0; i < widths.size(); ++i) {
            const double x = borders.back();
            // For tabs the stop decides, not the measured width, in agreement with
            // breakIntoLines() and fillOf().
            borders.push_back(line.clusters[i].first == '\t' ? widthBehind(line.clusters[i], x) : x + widths[i]);
        }
        const bool backwards = !readingMarks[line.paragraph].empty();
        out.start = fill.start;
        // Text between tabs and changes of the font is converted piece by piece.
        for (size_t start = 0, end = 0; start < line.clusters.size(); start = end) {
            const Cluster& first = line.clusters[start];
            const bool isTab = first.first == '\t';
            // Pieces of a line that runs from right to left also end where the direction changes,
            // because their places are then no longer next to each other.
            const auto belongs = [&](const Cluster& next) {
                return !isTab && next.run == first.run && next.first != '\t' &&
                       (!backwards || next.rightToLeft == first.rightToLeft);
            };
            end = start + 1;
            while (end < line.clusters.size() && belongs(line.clusters[end]))
                ++end;
            // Lines running from right to left are mirrored at their visible right end. Two such
            // pieces with widths of 100 and 50 start at 50 and 0. Trailing blanks get places left
            // of the visible text.
            const double x = fill.start + (backwards ? borders[line.visible] - fromRight(line, borders, start, end)
                                                     : borders[start]);
            if (!isTab) {
                setPiece(line, start, end, widths, x, out);
                continue;
            }
            const double right = x + borders[end] - borders[start];
            // A tab has no outlines, but it is underlined or struck out unless it is at the end of
            // the line.
            if (start < line.visible) addRules(fontOf(line.paragraph, first.run), x, right, out.baseline);
            out.letters.push_back({first.run, first.start, first.end, x, right, backwards});
        }
    }

    // Returns the distance of a piece's left edge from the right end of a line that runs from right to left. Latin
    // words follow each other from left to right there, too, even in several fonts.
    static double fromRight(const SetLine& line, const std::vector<double>& borders, size_t start, size_t end) {
        // In a sequence of Latin pieces the order is reversed within the space of the sequence.
        // After 100 units from right to left, pieces of 30 and 20 have the borders 100, 130 and
        // 150: the first begins 150 from the right end, the second 120.
        if (line.clusters[start].rightToLeft) return borders[end];
        size_t first = start;
        while (first > 0 && !line.clusters[first - 1].rightToLeft)
            --first;
        while (end < line.clusters.size() && !line.clusters[end].rightToLeft)
            ++end;
        return borders[end] - (borders[start] - borders[first]);
    }

    // Places one piece whose letters share a font: its carets, its outlines, which are reused from
    // the earlier layout if possible, and its rules.
    void setPiece(const SetLine& line, size_t start, size_t end, const std::vector<int>& widths, double x, Line& out) {
        const Cluster &first = line.clusters[start], &last = line.clusters[end - 1];
        const TextFonts::Font& font = fontOf(line.paragraph, first.run);
        const std::string_view mark = first.rightToLeft ? readingMarks[line.paragraph] : "";
        const std::string characters =
            std::string(mark) + text[line.paragraph].runs[first.run].text.substr(first.start, last.end - first.start);
        // The mark's code points come first in the text and get the advance 0, so they take no
        // room.
        std::vector<int> advances(codePointCount(mark));
        double right = x, visibleRight = x;
        for (size_t i = start; i < end; ++i) {
            advances.push_back(widths[i]);
            // The first code point of a cluster carries its whole width, the others get 0. A
            // letter with a separate accent and a width of 50 becomes 50, 0.
            advances.resize(advances.size() + size_t(line.clusters[i].characters) - 1);
            right += widths[i];
            if (i < line.visible) visibleRight = right;
        }
        addCarets(std::span(line.clusters).subspan(start, end - start), std::span(widths).subspan(start), x, 1, out);

        const double baseline = out.baseline;
        const GlyphPaths::Place toDocument = [&](const RealPoint& p) { return documentPoint(x + p.x, baseline - p.y); };
        GlyphPaths letters;
        const PieceLetters own = describe(font, {characters, {}, advances}, documentPoint(x, baseline),
                                          documentPoint(x + font.em, baseline), documentPoint(x, baseline + font.em));
        if (!takeFromBefore(own, font.look)) {
            for (const Outline& glyph : GetTextOutlines(fonts.dcFor(font), characters, advances.data()))
                letters.add(glyph, toDocument);
            addLetters(letters, font, own);
        }
        // In a piece from right to left, trailing blanks are on the left, so the rule moves to the
        // right by their width. Of a piece from 0 to 100 with a blank of 20, the part from 20 to
        // 100 is underlined.
        const double hidden = mark.empty() ? 0 : right - visibleRight; // on the left
        if (visibleRight > x) addRules(font, x + hidden, visibleRight + hidden, baseline);
    }

    // Runs follow each other from left to right, but their letters may stand in another order than in the text. Each
    // letter is in the middle of its share of the line, which is its width times `stretch`.
    static void addCarets(std::span<const Cluster> letters, std::span<const int> widths, double x, double stretch,
                          Line& out) {
        // The letters are stored in the order of the text, as the clusters are, but x advances in
        // the order in which they are seen.
        std::vector<size_t> order(letters.size());
        std::iota(order.begin(), order.end(), size_t(0));
        std::ranges::stable_sort(order, {}, [&](size_t i) { return std::pair(letters[i].run, letters[i].left); });
        const size_t first = out.letters.size();
        for (const Cluster& letter : letters)
            out.letters.push_back({letter.run, letter.start, letter.end, 0, 0, letter.rightToLeft});
        for (const size_t i : order) {
            // With a width of 100 and a stretch of 1.5, the share is 150 and the letter stands
            // from 25 to 125 in it.
            const double left = x + widths[i] * (stretch - 1) / 2;
            out.letters[first + i].left = left;
            out.letters[first + i].right = left + widths[i];
            x += widths[i] * stretch;
        }
    }

    // ---- along a path -----------------------------------------------------------------------------------------------

    void setOnPath(size_t paragraph) {
        // Each paragraph becomes one line, on a parallel below that of the paragraph before. Its
        // vertical positions are relative to this parallel, with the baseline at 0.
        const ParagraphLook look = lookOf(styles, text[paragraph]);
        double height = 0;
        for (const TextFonts::Font* font : runFonts[paragraph])
            height = std::max(height, double(font->height + font->leading));
        result.lines.push_back({paragraph, -height, 0, 0, 0, {}, parallelTo(*place.path, pathDepth)});
        pathDepth += height * look.lineSpacing;
        // The line and its depth have been recorded by now, so an empty paragraph leaves a gap
        // below the path.
        if (clusters.empty()) return;

        Line& line = result.lines.back();
        std::vector<int> widths;
        for (const Cluster& cluster : clusters)
            widths.push_back(cluster.width);
        const double width = std::accumulate(widths.begin(), widths.end(), 0.0), length = mpplLength(line.path.get());
        const double free = length - width;
        if (free < 0) result.fitsPath = false;
        double start = 0, stretch = 1;
        if (look.alignment == Alignment::right) start = free;
        if (look.alignment == Alignment::centred) start = free / 2;
        const bool spreads = look.alignment == Alignment::justified || look.alignment == Alignment::spread;
        // Both alignments fill the whole path, and text that is too long is squeezed with a
        // stretch below 1. A length of 1500 and a width of 1000 give 1.5.
        if (spreads && width > 0 && length > 0) stretch = length / width;
        addCarets(clusters, widths, start, stretch, line);
        const bool isStraight = line.path->count == 1 && line.path->lines[0].count == 2;
        // Whole runs can be converted together only if no letter needs a place or a direction of
        // its own. That excludes bends, stretched or upright letters, and text that goes beyond
        // the end.
        if (isStraight && stretch == 1 && width + start <= length && !(place.flags & TextPlace::upright)) {
            setOnLine(paragraph, start);
        } else {
            setOnBend(paragraph);
        }
        addRulesOnPath(paragraph);
    }

    // The rules of a run follow the path without gaps between letters, up to the next run.
    void addRulesOnPath(size_t paragraph) {
        const tagMEGAPPLINE* const path = result.lines.back().path.get();
        std::span letters = result.lines.back().letters;
        // Letters and clusters have the same indices here, since the line holds the whole
        // paragraph.
        while (!letters.empty() && clusters[letters.size() - 1].isBlank())
            letters = letters.first(letters.size() - 1);
        double behind = 0; // the end of the previous run
        for (size_t first = 0, end = 0; first < letters.size(); first = end) {
            const size_t run = letters[first].run;
            while (end < letters.size() && letters[end].run == run)
                ++end;
            const TextFonts::Font& font = fontOf(paragraph, run);
            const std::span own = letters.subspan(first, end - first);
            // Starting where the previous run ended closes the gap that stretching leaves between
            // two runs.
            const double left = first > 0 ? behind : std::ranges::min(own, {}, &TextLayout::Letter::left).left;
            const double right = std::ranges::max(own, {}, &TextLayout::Letter::right).right;
            // Must be set before runs without rules are skipped, as the next run starts here.
            behind = right;
            if (!hasRules(font)) continue;
            constexpr double most = 10'000;
            // Four parts for each em let the rule follow bends. A run of 1000 with an em of 200
            // gets 20 parts and therefore 21 points.
            const int parts = int(std::clamp(std::ceil(4 * (right - left) / font.em), 1.0, most));
            std::vector<int> distances;
            std::vector<double> numbers;
            for (int i = 0; i <= parts; ++i) {
                distances.push_back(roundHalfAway(left + (right - left) * i / parts));
                numbers.push_back(i);
            }
            std::vector<POINT> points(distances.size());
            std::vector<float> angles(distances.size());
            mpplGeneratePointsOnMPPL(path, distances.data(), points.data(), angles.data(), int(points.size()));
            addRules(font, numbers, [&](const RealPoint& p) { // x is the number of a point
                const auto i = size_t(p.x);
                return documentPoint(points[i].x - std::sin(angles[i]) * p.y, points[i].y - std::cos(angles[i]) * p.y);
            });
        }
    }

    // Converts all letters of a run together, so that words can be searched, and letters of joined scripts are
    // connected.
    void setOnLine(size_t paragraph, double x) {
        const tagMEGAPLINE& line = result.lines.back().path->lines[0];
        const POINT from = line.points[0], to = line.points[1];
        // The lower limit prevents a division by zero if both ends of the line are the same point.
        const double length = std::max(std::hypot(double(to.x) - from.x, double(to.y) - from.y), 1.0);
        // The sine is positive for a line that rises, because y grows downwards in the frame but
        // upwards in the outlines.
        const double cosine = (double(to.x) - from.x) / length, sine = (double(from.y) - to.y) / length;
        for (size_t first = 0, end = 0; first < clusters.size(); first = end) {
            const size_t run = clusters[first].run;
            const TextFonts::Font& font = fontOf(paragraph, run);
            const double left = from.x + cosine * x, bottom = from.y - sine * x;
            std::vector<int> advances;
            for (end = first; end < clusters.size() && clusters[end].run == run; ++end) {
                advances.push_back(clusters[end].width);
                advances.resize(advances.size() + size_t(clusters[end].characters) - 1);
                // x goes on through all runs, so that each run starts where the previous one
                // ended.
                x += clusters[end].width;
            }
            const size_t start = clusters[first].start;
            const std::string characters = text[paragraph].runs[run].text.substr(start, clusters[end - 1].end - start);
            const GlyphPaths::Place at = [&](const RealPoint& p) {
                return documentPoint(left + p.x * cosine - p.y * sine, bottom - p.x * sine - p.y * cosine);
            };
            GlyphPaths letters;
            for (const Outline& glyph : GetTextOutlines(fonts.dcFor(font), characters, advances.data()))
                letters.add(glyph, at);
            addLetters(letters, font,
                       describe(font, {characters, {}, advances}, at({0, 0}), at({font.em, 0}), at({0, -font.em})));
        }
    }

    void setOnBend(size_t paragraph) {
        const Line& line = result.lines.back();
        // Letters are placed by their middles, so that each stands evenly on its part of a bend.
        std::vector<int> middles;
        for (const TextLayout::Letter& letter : line.letters)
            middles.push_back(roundHalfAway((letter.left + letter.right) / 2));
        std::vector<POINT> points(middles.size());
        std::vector<float> angles(middles.size());
        mpplGeneratePointsOnMPPL(line.path.get(), middles.data(), points.data(), angles.data(), int(points.size()));
        std::vector<Outline> shapes;
        for (size_t i = 0; i < clusters.size(); ++i) {
            const size_t run = clusters[i].run;
            // The outlines of a run are fetched once, at its first cluster, and appended.
            // shapes[i] fits clusters[i] only if there is one outline for each cluster, in the
            // same order.
            if (i == 0 || run != clusters[i - 1].run)
                std::ranges::move(
                    GetClusterOutlines(fonts.dcFor(fontOf(paragraph, run)), text[paragraph].runs[run].text),
                    std::back_inserter(shapes));
            setOnBend(paragraph, clusters[i], shapes[i], points[i], angles[i]);
        }
    }

    void setOnBend(size_t paragraph, const Cluster& cluster, const Outline& shape, POINT at, float angle) {
        const TextFonts::Font& font = fontOf(paragraph, cluster.run);
        const auto characters =
            std::string_view(text[paragraph].runs[cluster.run].text).substr(cluster.start, cluster.end - cluster.start);
        const bool turns = !(place.flags & TextPlace::upright);
        const double sine = turns ? std::sin(angle) : 0, cosine = turns ? std::cos(angle) : 1;
        GlyphPaths letters;
        letters.add(shape, [&](const RealPoint& p) {
            // Moves the origin to the middle of the letter, around which it is then turned.
            const double along = p.x - cluster.width / 2.0;
            return documentPoint(at.x + along * cosine - p.y * sine, at.y - along * sine - p.y * cosine);
        });
        // Devices would draw the letter as if it had no neighbours, and brackets in their other shape.
        if (cluster.rightToLeft || IsShapedText(characters)) {
            add(letters, font.look);
            return;
        }
        // Goes back from the middle to the beginning of the baseline. A letter with a width of 100
        // at (500, 200) and no angle starts at (450, 200).
        const double left = at.x - cluster.width / 2.0 * cosine, bottom = at.y + cluster.width / 2.0 * sine;
        std::vector<int> advances(size_t(cluster.characters));
        advances[0] = cluster.width;
        addLetters(letters, font,
                   describe(font, {std::string(characters), {}, advances}, documentPoint(left, bottom),
                            documentPoint(left + font.em * cosine, bottom - font.em * sine),
                            documentPoint(left + font.em * sine, bottom + font.em * cosine)));
    }

    // -----------------------------------------------------------------------------------------------------------------

    POINT documentPoint(double x, double y) const {
        // Converts from the coordinates of the frame into the document and rounds there, so
        // rounding errors don't add up from letter to letter.
        const tagTRANSFORMMATRIX2D& m = place.toDocument;
        return {roundHalfAway(m.m11 * x + m.m21 * y + m.dx), roundHalfAway(m.m12 * x + m.m22 * y + m.dy)};
    }

    // The three points are the origin and the points one em along and one em below the baseline.
    // Together they record position, direction, size and any distortion, so takeFromBefore() can
    // compare them instead of the transformation.
    static PieceLetters describe(const TextFonts::Font& font, PieceLetters line, POINT start, POINT along, POINT down) {
        line.font = logFontOf(font.look.face, font.look.flags, font.look.charSet, font.em);
        line.font.lfUnderline = line.font.lfStrikeOut = false; // devices would draw these lines a second time
        line.em = font.em;
        line.start = start;
        line.along = along;
        line.down = down;
        return line;
    }

    void addLetters(GlyphPaths& paths, const TextFonts::Font& font, PieceLetters line) {
        const size_t first = result.pieces.size();
        add(paths, font.look);
        if (result.pieces.size() == first) return; // the text consists of blanks
        // Only the first piece of the text carries the description, along with the number of
        // pieces that belong to it.
        line.pieces = result.pieces.size() - first;
        result.pieces[first].letters = std::make_shared<const PieceLetters>(std::move(line));
    }

    bool takeFromBefore(const PieceLetters& wanted, const TextLook& look) {
        const auto isWanted = [&](const ShapePiece& piece) {
            const PieceLetters* const had = piece.letters.get();
            return had && had->start == wanted.start && had->along == wanted.along && had->down == wanted.down &&
                   had->text == wanted.text && had->advances == wanted.advances && had->font == wanted.font;
        };
        if (!before) return false;
        const auto found = std::ranges::find_if(before->pieces, isWanted);
        if (found == before->pieces.end()) return false;
        // Fill and pen come from the new look, because they aren't compared: text that only
        // changes its colour keeps its outlines. The first copy shares the description, so this
        // result can serve as the earlier layout next time.
        for (const ShapePiece& piece : std::span(found, found->letters->pieces))
            result.pieces.push_back({OutlineHolder(CopyMegaPPLine(piece.outline.get())), look.fill, look.pen});
        (result.pieces.end() - ptrdiff_t(found->letters->pieces))->letters = found->letters;
        return true;
    }

    static bool hasRules(const TextFonts::Font& font) {
        return font.look.flags & (tagVNXFONTSTYLEDATA::underline | tagVNXFONTSTYLEDATA::strikeOut);
    }

    void addRules(const TextFonts::Font& font, double left, double right, double baseline) {
        addRules(font, std::array{left, right}, [&](const RealPoint& p) { return documentPoint(p.x, baseline - p.y); });
    }

    // Adds the lines below and through letters, with a corner at each x.
    void addRules(const TextFonts::Font& font, std::span<const double> x, const GlyphPaths::Place& toDocument) {
        GlyphPaths rules;
        // Heights are measured upwards from the baseline. With an em of 1800 the rules are 100
        // thick; an underline reaches from -180 to -280, a strikeout from 522 to 422.
        const auto add = [&](double top) { rules.addBand(x, top, top - font.em / 18, toDocument); };
        if (font.look.flags & tagVNXFONTSTYLEDATA::underline) add(-font.em / 10);
        if (font.look.flags & tagVNXFONTSTYLEDATA::strikeOut) add(font.em * 0.29);
        // The local `add` hides the method of the same name, hence `this`.
        this->add(rules, font.look);
    }

    void add(GlyphPaths& paths, const TextLook& look) {
        for (OutlineHolder& outline : paths.take())
            result.pieces.push_back({std::move(outline), look.fill, look.pen});
    }

    // Computes the bounds in the coordinates of the frame.
    void findArea() {
        double left = 0, top = 0, right = place.width, bottom = place.height;
        // With line breaking the area contains at least the frame. Otherwise the first point
        // replaces the initial values, so only the outlines count; without outlines the frame
        // remains.
        bool isEmpty = !TextPlace::breaksLines(place.flags);
        tagTRANSFORMMATRIX2D inverse;
        // If the transformation can't be inverted, the outlines are ignored and the area is the
        // frame.
        if (mtInvertMatrix(&inverse, &place.toDocument))
            for (const ShapePiece& piece : result.pieces)
                for (const tagMEGAPLINE& line : *piece.outline)
                    for (int i = 0; i < line.count; ++i) {
                        const POINT p = line.points[i];
                        const double x = inverse.m11 * p.x + inverse.m21 * p.y + inverse.dx;
                        const double y = inverse.m12 * p.x + inverse.m22 * p.y + inverse.dy;
                        left = isEmpty ? x : std::min(left, x);
                        right = isEmpty ? x : std::max(right, x);
                        top = isEmpty ? y : std::min(top, y);
                        bottom = isEmpty ? y : std::max(bottom, y);
                        isEmpty = false;
                    }
        // The corners go around the frame from its top left, so the area turns with the text and
        // needn't be parallel to the document's axes.
        result.area = {documentPoint(left, top), documentPoint(right, top), documentPoint(right, bottom),
                       documentPoint(left, bottom)};
    }

    IVnxStyleList* const styles;
    const StyledText& text;
    const TextPlace& place;
    // This and the next member are computed from `place`, which must therefore be declared before
    // them.
    const bool hasOldLines = place.flags & TextPlace::oldLines;
    const bool onPath = !TextPlace::breaksLines(place.flags) && place.path && place.path->count > 0;
    const TextLayout* const before; // may be null
    TextFonts fonts;
    // Points into `fonts`, whose entries stay in place when further fonts are added.
    std::vector<std::vector<const TextFonts::Font*>> runFonts; // for each paragraph the fonts of its runs
    std::vector<std::string_view> readingMarks;                // of the paragraphs
    std::vector<Cluster> clusters;                             // of the current paragraph
    std::vector<SetLine> lines;
    double pathDepth = 0; // distance of the next line from the path
    TextLayout result;
};
} // namespace

// An earlier layout only saves conversions of unchanged pieces in frames and may be null. Its
// outlines are copied, so the result doesn't depend on its lifetime.
TextLayout setText(IVnxStyleList* styles, const StyledText& text, const TextPlace& place, const TextLayout* before) {
    return TextSetter(styles, text, place, before).set();
}
