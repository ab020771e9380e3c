/*
 * Computes the box, the corners and the end point of a text made of several runs. layOutText()
 * selects the font of each run in Measuring, notes its metrics and adds its size to an Extent,
 * along a line or down a column. Then it fits the width to the allowed one, aligns the upright box
 * to the text's position and finally turns it around that position. Heights grow upwards, and for
 * a line the bottom of the box is the baseline, as its height counts the ascent alone.
 */
#include "graphic_filters/geometry/text_layout.h"

#include <algorithm>
#include <cmath>

#include "graphic_filters/geometry/point_lists.h"
#include "platform/base/text.h"
#include "platform/classes/gdi_objects.h"

namespace {
enum Path { Right, Left, Up, Down };
enum Horizontal { Center = 2, RightSide };
enum Vertical { Top = 1, Capitals, Half, Bottom = 5 };

// A character set that isn't listed gives 1.
BYTE charsetOf(int characterSet) {
    constexpr struct {
        int code;
        BYTE charset;
    } sets[] = {{1, 0}, {2, 255}, {8, 2}, {0x40000100, 128}, {0x40000200, 136}, {0x40000400, 134}, {0x40000800, 129}};
    const auto* found = std::ranges::find_if(sets, [&](const auto& set) { return set.code == characterSet; });
    return found == std::end(sets) ? BYTE(1) : found->charset;
}

// select() must succeed before the measures are read, as they describe the font selected last. The
// destructor deletes the device context before the font member goes, so the font is no longer in
// use by then. A copy would delete the same context twice.
class Measuring {
public:
    explicit Measuring(const FontTable& fonts)
        : fonts(fonts)
        , screen(CreateInformationDC()) {}
    ~Measuring() { DeleteDC(screen); }
    Measuring(const Measuring&) = delete;

    // Selects the run's font in a large size. `scale` converts its measures to the run's own size.
    bool select(const TextRun& run, double height) {
        const DriverFont* listed = fonts.fontFor(run.attributes.font);
        if (!listed) return false;
        constexpr int measuredEm = 2000; // large, because measured widths are whole numbers
        LOGFONT wanted = realizeFont(listed->font, run.attributes.style.decoration.value);
        if (equalNoCase(wanted.lfFaceName, "System")) wanted.lfFaceName = "Helvetica";
        if (listed->font.family <= FontClass::Swiss) wanted.lfCharSet = charsetOf(run.attributes.characterSet);
        // A negative height asks GDI for the size of the em instead of the whole cell.
        wanted.lfHeight = -measuredEm;
        CFont made = CreateFontIndirect(wanted);
        if (!SelectObject(screen, HFONT(made))) return false;
        // The old font is replaced only after the new one is selected, because GDI objects must
        // not be deleted while a device context uses them.
        font = std::move(made);
        GetTextMetrics(screen, &metrics);
        // `height` is that of capitals. Dividing by capitalHeight gives the em, and dividing by
        // measuredEm the size of one measured unit.
        scale = height / capitalHeight / measuredEm;
        const double widthClass = listed->font.width / 5.0, own = run.attributes.expansion;
        // 0 means unset in both factors and counts as 1. A font width of 3 and an expansion of 2
        // give 0.6 * 2 = 1.2.
        expansion = (widthClass == 0 ? 1 : widthClass) * (own == 0 ? 1 : own);
        extra = height * run.attributes.spacing * expansion;
        return true;
    }

    double widthOf(std::string_view text) const {
        SIZE size;
        GetTextExtentPoint(screen, text, &size);
        return (size.cx * scale + extra * double(codePoints(text))) * expansion;
    }
    double above() const { return metrics.tmAscent * scale; }
    double below() const { return metrics.tmDescent * scale; }
    double innerLeading() const { return metrics.tmInternalLeading * scale; }
    RunMetrics metricsOf() const {
        const double ascent = above(), height = metrics.tmHeight * scale;
        return {.ascent = ascent,
                .capitals = height * capitalHeight,
                .halfAscent = ascent / 2,
                .leading = metrics.tmExternalLeading * scale,
                .descent = below(),
                .widest = metrics.tmMaxCharWidth * scale * expansion,
                .average = metrics.tmAveCharWidth * scale * expansion,
                .height = height};
    }

private:
    static size_t codePoints(std::string_view text) {
        // Counts the bytes that don't continue a UTF-8 character, so a letter of two bytes counts
        // once.
        return size_t(std::ranges::count_if(text, [](char byte) { return (byte & 0xC0) != 0x80; }));
    }
    const FontTable& fonts;
    HDC screen;
    CFont font;
    TEXTMETRIC metrics{};
    double scale = 1, expansion = 1, extra = 0;
};

// The size of the text. `tallest` is the run that determines its vertical position.
struct Extent {
    // `abovePast` is twice the inner leading of the tallest run. It stays 0 for columns.
    double width = 0, height = 0, abovePast = 0;
    size_t tallest = 0;
};

void addLine(Extent& extent, const Measuring& font, const TextRun& run, size_t index) {
    extent.width += font.widthOf(run.piece.text);
    // With equal ascents the first run stays the tallest.
    if (font.above() <= extent.height) return;
    extent.height = font.above();
    extent.tallest = index;
    extent.abovePast = 2 * font.innerLeading();
}

// Stacks single letters: their heights add up and the widest one sets the width. `tallest` is here
// the run with the widest letter.
void addColumn(Extent& extent, const Measuring& font, const TextRun& run, size_t index) {
    for (size_t at = 0; at < run.piece.text.size();) {
        const size_t start = at;
        // Moves `at` past the letter, which is what ends the loop.
        nextCodePoint(run.piece.text, at);
        extent.height += font.above() - 2 * font.innerLeading();
        const double width = font.widthOf(std::string_view(run.piece.text).substr(start, at - start));
        if (width <= extent.width) continue;
        extent.width = width;
        extent.tallest = index;
    }
}
} // namespace

std::optional<TextBox> layOutText(std::span<const TextRun> runs, const TextAttributes& frame, const FontTable& fonts) {
    if (runs.empty()) return std::nullopt;
    const TextPiece& first = runs.front().piece;
    const bool isRestricted = first.width != 0 && first.height != 0;
    Measuring font(fonts);
    TextBox box;
    Extent extent;
    for (size_t i = 0; i < runs.size(); ++i) {
        double height = std::abs(runs[i].attributes.height);
        // A negative height is forced on the runs, a positive one is an upper limit. With 10, runs
        // of 12 and 8 become 10 and 8; with -10 both become 10.
        if (isRestricted) height = first.height < 0 ? -first.height : std::min(height, first.height);
        if (!font.select(runs[i], height)) return std::nullopt;
        box.runs.push_back(font.metricsOf());
        (frame.path == Up || frame.path == Down ? addColumn : addLine)(extent, font, runs[i], i);
    }
    const double allowed = std::abs(first.width);
    // Here too a negative width is forced and a positive one is a limit. A text of 80 stays as it
    // is with 100, but is stretched by 1.25 with -100.
    if (allowed > 0 && extent.width > 0 && (first.width < 0 || allowed < extent.width)) {
        box.stretch = allowed / extent.width;
        for (RunMetrics& run : box.runs) {
            run.widest *= box.stretch;
            run.average *= box.stretch;
        }
        extent.width = allowed;
    }
    box.width = extent.width;
    box.height = extent.height;

    const auto [x, y] = first.at;
    const int horizontal = frame.alignment.horizontal;
    // An explicit alignment to the centre or the right takes precedence over the path.
    const bool goesLeft = frame.path == Left && horizontal != Center && horizontal != RightSide;
    const double left = horizontal == Center                  ? x - box.width / 2
                        : horizontal == RightSide || goesLeft ? x - box.width
                                                              : x;
    const double right = left + box.width;
    const RunMetrics& tallest = box.runs[extent.tallest];
    double bottom = y;
    switch (frame.alignment.vertical) {
    case Top: bottom = y - box.height; break;
    // Puts the top of the box above the position by abovePast, where Top would put it at the
    // position itself.
    case Capitals: bottom = y + extent.abovePast - box.height; break;
    case Half: bottom = y - tallest.halfAscent; break;
    case Bottom: bottom = y + tallest.descent; break;
    default: break;
    }
    const double top = bottom + box.height, angle = std::atan2(frame.along.y, frame.along.x);
    const auto turned = [&](double cornerX, double cornerY) { return rotated({cornerX, cornerY}, first.at, angle); };
    // The end lies at the height of the text's position, not at the bottom of the box. Texts that
    // extend to the left end at their left side.
    box.end = turned(horizontal == RightSide || goesLeft ? left : right, y);
    box.corners = {turned(left, bottom), turned(right, bottom), turned(right, top), turned(left, top)};
    return box;
}
