/*
 * Rotates points and rectangles in floating point and turns the results into whole numbers at the
 * end. The four rotated corners are the common basis: the bounds are their extremes, the size
 * before a rotation follows from the bounds, and the image map lists the corners relative to them.
 * Corners are calculated with y growing upwards, and only the image map flips them. The script
 * classes build on these functions, and the tables at the end give their members the names that
 * scripts use.
 */
#include "photo_browser/publishing/script/geometry.h"

#include <algorithm>
#include <array>
#include <cstdlib>

#include <fmt/format.h>

#include "imaging/effects/processing.h"
#include "photo_browser/publishing/script/script_binding.h"
#include "platform/base/numbers.h"
#include "platform/geometry/real_point.h"

namespace {
// The centre is passed relative to the point, so the point itself acts as the origin of the
// rotation.
RealPoint turned(const RealPoint& point, double degrees, const RealPoint& centre) {
    RealPoint result = point;
    IPLGetRotateShift(centre.x - point.x, centre.y - point.y, degrees, &result.x, &result.y);
    return result;
}

// Returns the rotated corners, going around the picture from the one at 0, 0 upwards.
std::array<POINT, 4> turnedCorners(double degrees, double width, double height) {
    std::array<POINT, 4> corners;
    // Neighbours in this list are neighbours in the picture, so the outline in the image map
    // doesn't cross itself.
    const RealPoint places[] = {{0, 0}, {0, height}, {width, height}, {width, 0}};
    for (size_t i = 0; i < corners.size(); ++i) {
        const RealPoint place = turned(places[i], degrees, {0, 0});
        corners[i] = {cutHalf(place.x), cutHalf(place.y)};
    }
    return corners;
}

// Calculated as double, since the result may not fit into 32 bits: from -2147483648 to 2147483647
// the distance is 4294967295.
int32_t distance(int32_t a, int32_t b) { return cut(std::abs(double(a) - b)); }
int32_t sum(int32_t a, int32_t b) { return cut(double(a) + b); }
} // namespace

RECT ClampRect(const RECT& rect, const RECT& bounds) {
    // Unlike std::clamp, this is defined for reversed bounds too, which scripts may pass: 5 within
    // 10 and 3 gives 3. A rectangle outside the bounds collapses onto their edge: 20 to 30 within
    // 0 to 10 becomes 10 to 10.
    const auto within = [](int value, int low, int high) { return std::min(std::max(value, low), high); };
    return {within(rect.left, bounds.left, bounds.right), within(rect.top, bounds.top, bounds.bottom),
            within(rect.right, bounds.left, bounds.right), within(rect.bottom, bounds.top, bounds.bottom)};
}

RECT GetRotatedBounds(double degrees, int width, int height) {
    const auto corners = turnedCorners(degrees, width, height);
    // Each result is a whole corner, of which one coordinate is used. As the picture turns about
    // its corner at 0, 0, the bounds may begin below zero. Here top is the smallest y and bottom
    // the largest.
    const auto [left, right] = std::ranges::minmax(corners, {}, &POINT::x);
    const auto [top, bottom] = std::ranges::minmax(corners, {}, &POINT::y);
    return {left.x, top.y, right.x, bottom.y};
}

RECT GetSizeBeforeRotate(double degrees, int width, int height) {
    const RECT bounds = GetRotatedBounds(degrees, width, height);
    // Shortens each side by the ratio by which the rotation lengthens it. A square of 100 at 45
    // degrees has bounds of about 141, so the result is 100 * 100 / 141, about 71. An extent of 0
    // gives 0 instead of a division by zero.
    const auto before = [](double size, double extent) { return extent == 0 ? 0 : cut(size * size / extent); };
    return {0, 0, before(width, double(bounds.right) - bounds.left),
            before(height, double(bounds.bottom) - bounds.top)};
}

std::string GetRotatedImageMap(const RECT& rect, double degrees, int x, int y) {
    // Only the size of the rectangle matters here; x and y alone decide the position.
    const int width = distance(rect.left, rect.right), height = distance(rect.top, rect.bottom);
    const RECT bounds = GetRotatedBounds(degrees, width, height);
    std::string map;
    // Subtracting from the bottom flips y, since image maps count downwards. Without rotation, 100
    // by 50 at 10, 20 gives 10,70,10,20,110,20,110,70. The 64-bit sums can't overflow.
    for (const POINT& corner : turnedCorners(degrees, width, height))
        map += fmt::format("{}{},{}", map.empty() ? "" : ",", int64_t(x) + corner.x - bounds.left,
                           int64_t(y) + bounds.bottom - corner.y);
    return map;
}

int CScriptPoint::CopyFrom(const CScriptPoint& other) {
    *this = other;
    return 0;
}

void CScriptPoint::Rotate(int centreX, int centreY, double degrees) {
    // Both coordinates are calculated before either is replaced, since each depends on the old x
    // and y.
    const RealPoint place = turned({double(x), double(y)}, degrees, {double(centreX), double(centreY)});
    x = cut(place.x);
    y = cut(place.y);
}

CScriptRect& CScriptRect::operator=(const RECT& rect) {
    left = rect.left;
    top = rect.top;
    right = rect.right;
    bottom = rect.bottom;
    return *this;
}
int CScriptRect::Width() const { return distance(left, right); }
int CScriptRect::Height() const { return distance(top, bottom); }
void CScriptRect::Move(int dx, int dy) { *this = RECT{sum(left, dx), sum(top, dy), sum(right, dx), sum(bottom, dy)}; }
void CScriptRect::Copy(const CScriptRect& other) { *this = other; }
void CScriptRect::Clear() { *this = RECT{}; }
void CScriptRect::CropRect(int leftBound, int topBound, int rightBound, int bottomBound) {
    *this = ClampRect(*this, {leftBound, topBound, rightBound, bottomBound});
}
// Width() and Height() stay the same, as they ignore the order of the sides.
void CScriptRect::NormalizeRect() {
    if (right < left) std::swap(left, right);
    if (bottom < top) std::swap(top, bottom);
}

void CScriptFont::CopyFrom(const CScriptFont& other) { *this = other; }

// The style is a sum of bits: 5 is bold and underlined. The colour has no place in a LOGFONT, so
// callers must take it from the font itself.
LOGFONT CScriptFont::description() const {
    LOGFONT font;
    font.lfHeight = height;
    font.lfWeight = style & bold ? 800 : 400;
    font.lfItalic = style & italic;
    font.lfUnderline = style & underline;
    font.lfStrikeOut = style & strikeOut;
    font.lfFaceName = face;
    return font;
}

// The class name is the one that scriptClass() returns, so both must change together. Scripts see
// the quoted member names, such as iX for x.
ScriptClass pointClass() {
    return {"CPoint",
            make<CScriptPoint>,
            {method<&CScriptPoint::CopyFrom>("CopyFrom"), method<&CScriptPoint::Rotate>("Rotate")},
            {field<&CScriptPoint::x>("iX"), field<&CScriptPoint::y>("iY")}};
}

ScriptClass rectClass() {
    return {"CRect",
            make<CScriptRect>,
            {method<&CScriptRect::Width>("Width"), method<&CScriptRect::Height>("Height"),
             method<&CScriptRect::Move>("Move"), method<&CScriptRect::Copy>("Copy"),
             method<&CScriptRect::Clear>("Clear"), method<&CScriptRect::CropRect>("CropRect"),
             method<&CScriptRect::NormalizeRect>("NormalizeRect")},
            {field<&CScriptRect::left>("iLeft"), field<&CScriptRect::top>("iTop"), field<&CScriptRect::right>("iRight"),
             field<&CScriptRect::bottom>("iBottom")}};
}

// description() isn't listed, so it's available to native code only.
ScriptClass fontClass() {
    return {"CFont",
            make<CScriptFont>,
            {method<&CScriptFont::CopyFrom>("CopyFrom")},
            {field<&CScriptFont::face>("cName"), field<&CScriptFont::height>("iHeight"),
             field<&CScriptFont::style>("iStyle"), field<&CScriptFont::color>("iColor")}};
}
