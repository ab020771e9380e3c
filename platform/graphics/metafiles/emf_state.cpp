/*
 * Keeps the drawing state of a metafile being played and turns its logical coordinates, pens and
 * fonts into those of the target. Whoever alters the transforms in now has to call changed(),
 * which rebuilds the combined matrix and marks pen and font as stale. The GDI objects are made
 * again only when usePen() or useFont() is next called, so these have to run before anything is
 * drawn with them. point() and box() use the combined matrix directly.
 */
#include "platform/graphics/metafiles/emf_state.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "platform/base/numbers.h"
#include "platform/geometry/plane.h"

EmfState::EmfState(const EmfHeader& header, const Matrix& frameToTarget, int unitsPerPixel, HDC dc)
    : unitsPerPixel(unitsPerPixel)
    , dc(dc)
    , header(header)
    , frameToTarget(frameToTarget) {
    GetFontInfo(CurrentFont(dc), &now.font);
    // Computes the matrix for the first time. It also marks pen and font as stale, so the flags
    // have to be cleared after it.
    changed();
    penIsStale = fontIsStale = false; // the objects of the caller are used unchanged
}

EmfState::~EmfState() {
    // Both handles are null until usePen() or useFont() has made an object. The caller's objects
    // are never stored in them and so aren't deleted.
    if (pen) DeleteObject(pen);
    if (font) DeleteObject(font);
}

void EmfState::setMode(int mode) {
    if (mode < MM_TEXT || mode > MM_ANISOTROPIC) return;
    // Units per millimetre, for the modes from MM_LOMETRIC to MM_TWIPS.
    static constexpr double units[] = {10, 100, 100 / 25.4, 1000 / 25.4, 1440 / 25.4};
    now.mode = mode;
    if (mode == MM_TEXT) {
        now.windowExtent = now.viewportExtent = {1, 1};
    } else if (mode <= MM_TWIPS) {
        // The window holds the units of one millimetre and the viewport its pixels. At 4 pixels
        // per millimetre, MM_LOMETRIC gives 4 / 10 = 0.4 pixels per unit. The minus sign is there
        // because y points upwards in these modes.
        now.windowExtent = {units[mode - MM_LOMETRIC], units[mode - MM_LOMETRIC]};
        now.viewportExtent = {header.pixelsPerUnitX() * 100, -header.pixelsPerUnitY() * 100};
    }
    changed();
}

void EmfState::changed() {
    RealPoint viewport = now.viewportExtent;
    double x = viewport.x / now.windowExtent.x, y = viewport.y / now.windowExtent.y;
    if (now.mode == MM_ISOTROPIC) {
        // Both axes get the smaller scale but keep their own directions: 2 and -3 become 2 and -2.
        const double smaller = std::min(std::abs(x), std::abs(y));
        x = std::copysign(smaller, x);
        y = std::copysign(smaller, y);
    }
    // Subtracts the window origin, scales, then adds the viewport origin. With origins 10 and 5
    // and a scale of 2, 12 becomes 5 - 20 + 24 = 9.
    const Matrix page{
        x, 0, 0, y, now.viewportOrigin.x - now.windowOrigin.x * x, now.viewportOrigin.y - now.windowOrigin.y * y};
    toTarget = now.world.then(page).then(frameToTarget);
    penIsStale = fontIsStale = true;
}

// Rounds to whole units. The limit is larger than any picture, and sums of coordinates don't overflow.
static int unitAt(double value) { return cut(std::floor(std::clamp(value, -1e8, 1e8) + 0.5)); }

POINT EmfState::point(RealPoint logical) const {
    const RealPoint at = toTarget(logical);
    return {unitAt(at.x), unitAt(at.y)};
}

RECT EmfState::box(const RECT& logical) const {
    // Converts only two opposite corners, which describes the area only if the matrix doesn't turn
    // it. The shapes test isTurned() first.
    const POINT a = point({double(logical.left), double(logical.top)}),
                b = point({double(logical.right), double(logical.bottom)});
    return boxBetween(a, b);
}

void EmfState::usePen() {
    if (!penIsStale) return;
    penIsStale = false;
    const EmfPen& wanted = now.pen;
    // A pen has one width for all directions, so it gets the geometric mean of both scales: 4 and
    // 1 give 2.
    const double scale = std::sqrt(toTarget.scaleX() * toTarget.scaleY());
    int width = std::max(unitAt(wanted.width * scale), 0);
    // The thinnest pen, which may be dashed.
    if (width < 1.5 * unitsPerPixel && !(wanted.style & PS_GEOMETRIC)) width = 0;
    HPEN made = nullptr;
    if (wanted.style & PS_GEOMETRIC) {
        std::vector<DWORD> dashes = wanted.dashes;
        double period = 0;
        for (DWORD& dash : dashes)
            period += dash = DWORD(std::max(unitAt(dash * scale), 1));
        // Dashes too small to be seen are drawn solid: in damaged files they would take any amount of time.
        int style = wanted.style;
        // With a width of 500 and one unit per pixel, the limit is 10, so a pattern shorter than
        // that becomes solid. The low four bits hold the dash style; the others, for caps and
        // joins, are kept.
        if (!dashes.empty() && period < std::max<double>(unitsPerPixel, width / 50.0)) {
            dashes.clear();
            style = (style & ~15) | PS_SOLID;
        }
        made = ExtCreatePen(style, std::max(width, 1), wanted.color, dashes);
    } else if ((wanted.style & 15) == PS_USERSTYLE) {
        made = ExtCreatePen(wanted.style, 1, wanted.color, wanted.dashes);
    }
    // Reached by the plain styles and also when ExtCreatePen() fails. If this fails as well, a
    // solid pen is tried.
    if (!made) made = CreatePen(wanted.style & 15, width, wanted.color);
    if (!made) made = CreatePen(PS_SOLID, width, wanted.color);
    // The new pen is selected before the old one is deleted, since GDI doesn't delete an object
    // that is still selected. useFont() keeps the same order.
    SelectObject(dc, made);
    if (pen) DeleteObject(pen);
    pen = made;
}

void EmfState::useFont() {
    if (!fontIsStale) return;
    fontIsStale = false;
    LOGFONT scaled = now.font;
    // A height or width of 0 asks for a default size, so small sizes stop at 1 or -1. A height of
    // -12 at a scale of 0.01 becomes -1, and the sign survives because it tells character height
    // from cell height.
    const auto size = [](double units, double scale) {
        const int value = unitAt(units * scale);
        return value == 0 && units != 0 ? (units < 0 ? -1 : 1) : value;
    };
    scaled.lfHeight = size(now.font.lfHeight, toTarget.scaleY());
    scaled.lfWidth = size(now.font.lfWidth, toTarget.scaleX());
    // Letters turn with the picture, but if the mapping only mirrors it, they stay upright.
    if (now.world.isTurned()) {
        // In tenths of a degree, as fonts count angles: m11 = 0 and m12 = -1 give 900, a quarter
        // turn. It is added to the angle that the font already has.
        const double turn = std::atan2(-now.world.m12, now.world.m11) * 1800 / std::numbers::pi;
        scaled.lfEscapement += int(std::lround(turn));
    }
    const HFONT made = CreateFontIndirect(scaled);
    SelectObject(dc, made);
    if (font) DeleteObject(font);
    font = made;
}
