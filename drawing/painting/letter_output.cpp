/*
 * Decides whether a line of text can reach the device as letters and, if so, draws it with a font
 * turned and stretched to fit. drawLetters first tests the device, fill, shape and characters, and
 * a refusal returns false before the device context is changed. It then scales the advances to
 * pixels, and a Letters object holds the changed state of the context until the output is done.
 */
#include "drawing/painting/letter_output.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "drawing/painting/pen_stroke.h"
#include "drawing/services/color_transform.h"
#include "platform/base/numbers.h"
#include "platform/base/text.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/text.h"

namespace {
bool keepsLetters(const PaintDevice& device) {
    const int output = device.state.outputKind();
    const bool isPaper = output == DrawDevice::onPrinter && GetDeviceCaps(device.dc, TECHNOLOGY) == DT_RASPRINTER;
    const bool isMetafile = output == DrawDevice::inMetafile || output == DrawDevice::inEnhMetafile;
    return (isPaper || isMetafile) && !device.state.has(DrawDevice::textAsCurves) &&
           device.state.qualityLevel() != DrawDevice::onlyOutlines && device.colors;
}

// Old metafiles store texts in a single-byte code page, which may differ from line to line.
bool fitsIntoOldMetafile(std::string_view text) {
    constexpr UINT codePages[] = {1252, 1250, 1251, 1253};
    // A page fits if the text survives the way there and back. One page must hold the whole line:
    // é and ж together fail, as none of the four has both.
    return std::ranges::any_of(codePages, [&](UINT page) { return toUtf8(fromUtf8(text, page), page) == text; });
}

// Office programs misplace letters in enhanced metafiles that change their order, join or carry marks.
bool hasShapedLetters(std::string_view text) {
    // nextCodePoint moves `at` on, so the loop has no step of its own.
    for (size_t at = 0; at < text.size();)
        if (needsShaping(nextCodePoint(text, at))) return true;
    return false;
}

struct Turn {
    double width, height, angle; // size of an em in pixels; the angle is in radians, counter-clockwise

    // In pixels y grows downwards, so the y of the start comes first in the angle: start (0, 0)
    // and along (0, -10) give atan2(10, 0), a quarter turn counter-clockwise.
    explicit Turn(const LetterPlace& place)
        : width(std::hypot(place.along.x - place.start.x, place.along.y - place.start.y))
        , height(std::hypot(place.down.x - place.start.x, place.down.y - place.start.y))
        , angle(std::atan2(place.start.y - place.along.y, place.along.x - place.start.x)) {}
};

// Fonts can be rotated and stretched, but not skewed or mirrored.
bool standsUpright(const LetterPlace& place, const Turn& turn) {
    // The dot product is near 0 at a right angle, and the cross product is negative for a mirrored
    // em: along (10, 0) with down (0, -10) gives -100. The minimum height also lets Letters divide
    // by it.
    const double ax = place.along.x - place.start.x, ay = place.along.y - place.start.y;
    const double dx = place.down.x - place.start.x, dy = place.down.y - place.start.y;
    constexpr double hardly = 0.01;
    return turn.width > 0 && turn.height >= 1 && std::abs(ax * dx + ay * dy) < hardly * turn.width * turn.height &&
           ax * dy - ay * dx > 0;
}

class Letters {
public:
    Letters(HDC dc, LOGFONT font, const Turn& turn)
        : dc(dc) {
        // A negative height asks GDI for the size of the em instead of that of the cell.
        font.lfHeight = -std::max(cutHalf(turn.height), 1);
        font.lfWidth = 0;
        font.lfEscapement = font.lfOrientation = cutHalf(turn.angle * 1800 / M_PI);
        constexpr double hardly = 0.005;
        // widthOf measures the font at its natural proportions, so the height must be set and the
        // width still be 0 here.
        if (std::abs(turn.width / turn.height - 1) > hardly) font.lfWidth = widthOf(font, turn.width / turn.height);
        made = CreateFontIndirect(font);
        old = SelectObject(dc, made);
        align = SetTextAlign(dc, TA_BASELINE);
        mode = SetBkMode(dc, TRANSPARENT);
    }
    ~Letters() {
        SetBkMode(dc, mode);
        SetTextAlign(dc, align);
        // GDI can't delete a font while it is selected, so the old one goes back first.
        SelectObject(dc, old);
        DeleteObject(made);
    }
    Letters(const Letters&) = delete;

private:
    static int widthOf(const LOGFONT& font, double stretch) {
        const HDC own = CreateCompatibleDC(nullptr);
        const HFONT plain = CreateFontIndirect(font);
        SelectObject(own, plain);
        TEXTMETRIC metrics;
        GetTextMetrics(own, &metrics);
        DeleteDC(own);
        DeleteObject(plain);
        // An average width of 8 pixels and a stretch of 1.5 give 12. The minimum is 1, as 0 would
        // mean the natural width.
        return std::max(cutHalf(metrics.tmAveCharWidth * stretch), 1);
    }

    const HDC dc;
    HFONT made, old;
    UINT align;
    int mode;
};
} // namespace

bool drawLetters(const PaintDevice& device, const LetterLine& line, const LetterPlace& place,
                 const tagFillStylePack& fill) {
    const Turn turn(place);
    if (!keepsLetters(device) || !fill.fill || fill.fill->kind != tagVNXFILLSTYLEDATA::solid || line.em <= 0 ||
        !standsUpright(place, turn))
        return false;
    if (device.state.outputKind() == DrawDevice::inMetafile && !fitsIntoOldMetafile(line.text)) return false;
    if (device.state.has(DrawDevice::forOfficePrograms) && hasShapedLetters(line.text)) return false;
    std::vector<int> advances;
    double left = 0; // the remainder of rounding
    // With an advance of 12, an em of 50 and a width of 10 pixels, each letter takes 2.4 pixels.
    // Three of them become 2, 3 and 2, so the error doesn't add up along the line.
    for (const int advance : line.advances) {
        left += advance * turn.width / line.em;
        advances.push_back(cut(std::floor(left + 0.5)));
        left -= advances.back();
    }
    const Letters letters(device.dc, *line.font, turn);
    const COLORREF color = SetTextColor(device.dc, shownColor(fill.fill->color(), device.colors));
    const bool done =
        ExtTextOut(device.dc, cutHalf(place.start.x), cutHalf(place.start.y), 0, nullptr, line.text, advances.data());
    SetTextColor(device.dc, color);
    return done;
}
