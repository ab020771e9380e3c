/*
 * Converts between document units, device pixels, measuring units and ruler positions, and decides
 * which part of the document a window shows. Zooming and fitting choose the wanted part, view, and
 * go through fitView(), which limits it to the document, picks the scale and derives shown, the
 * part that fills the whole device rectangle. Conversions to and from pixels use the zoom factors
 * from updateScale(), so these must be renewed before anything is converted with a new scale.
 * Listeners are told once the new scale and position are stored.
 */
#include "v3_engine/geometry/mapper.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "drawing/geometry/hit_testing.h"
#include "platform/base/numbers.h"

namespace {
// Slightly less than one half, so that an exact half does not reach the next whole number: in
// toPixels(), 2.5 becomes 2.9999999.
constexpr double almostHalf = 0.4999999;
constexpr int closestView = 5000;    // document units; the smallest part that can be shown
constexpr int unitsForOnePixel = 15; // at the largest zoom
constexpr int wideMargin = 30;

int toPixels(double value) { return cut(value + almostHalf); }

// The sum is formed in 64 bits and held at the limits of int: INT32_MAX plus 1 stays INT32_MAX
// instead of wrapping around.
int add(int64_t a, int64_t b) { return int(std::clamp<int64_t>(a + b, INT32_MIN, INT32_MAX)); }

int64_t extent(int from, int to) { return std::abs(int64_t(to) - from); }

// The extent of a rectangle on one axis.
struct Span {
    int64_t low, high;
    int64_t length() const { return std::abs(high - low); }
};

// Limits a view on one axis to the document's area. It is enlarged if it would exceed the largest zoom.
Span placed(Span view, int64_t area, int64_t pixels, bool closest) {
    if (view.length() > area) view = {0, area};
    // The number of pixels must not be 0, which fitView() ensures. 4000 units on 800 pixels are 5
    // per pixel, so the high end moves up by 15 * 800 = 12000 and the span becomes 16000 units
    // long.
    if (closest && view.length() / pixels < unitsForOnePixel) view.high += unitsForOnePixel * pixels;
    // A span that sticks out is moved and keeps its length: -300..700 becomes 0..1000, and in an
    // area of 5000, 4500..5500 becomes 4000..5000.
    if (view.low < 0) view = {0, view.high - view.low};
    if (view.high > area) view = {view.low + area - view.high, area};
    return view;
}

struct Fraction {
    uint64_t numerator, denominator;
    // After the common factor is removed, both numbers are halved until they fit into 32 bits,
    // which nearly keeps their ratio. The factor is at least 1, because the gcd of 0 and 0 is 0.
    // If either number ends as 0, the result is 1/1, so it can be used as a divisor.
    void reduce() {
        const uint64_t common = std::max<uint64_t>(std::gcd(numerator, denominator), 1);
        numerator /= common;
        denominator /= common;
        while (std::max(numerator, denominator) > UINT32_MAX) {
            numerator >>= 1;
            denominator >>= 1;
        }
        if (numerator == 0 || denominator == 0) numerator = denominator = 1;
    }
};

int nextStep(int at, int origin, int step) {
    const double steps = std::floor((double(at) - origin) / step) + 1;
    return cut(origin + steps * step);
}

template <typename Event, typename... Values>
void tell(const std::vector<CV3MapperListener*>& listeners, Event event, Values... values) {
    // The loop runs over a copy, so changes to the list can't disturb it. The search in the real
    // list skips listeners that an earlier call has removed; those added meanwhile are first
    // called the next time.
    for (CV3MapperListener* listener : std::vector(listeners)) // they may remove themselves or others
        if (std::ranges::find(listeners, listener) != listeners.end()) (listener->*event)(values...);
}
} // namespace

// Only the address of the unit is kept, so the unit must outlive the mapper and its copies.
CV3Mapper::CV3Mapper(const CV3Measure& measure, const CV3Unit& unit, const RECT& device)
    : measure(measure)
    , unit(&unit)
    , device(device) {
    updateScale();
}

CV3Mapper::CV3Mapper(const CV3Mapper& other) { *this = other; }
// Leaves out the listeners: they stay with the mapper they were added to, and they aren't told
// about the new values. A new member has to be added here by hand, also for the copy constructor,
// which relies on this operator.
CV3Mapper& CV3Mapper::operator=(const CV3Mapper& other) {
    if (this == &other) return *this;
    measure = other.measure;
    unit = other.unit;
    numerator = other.numerator;
    denominator = other.denominator;
    zoomX = other.zoomX;
    zoomY = other.zoomY;
    shown = other.shown;
    view = other.view;
    device = other.device;
    rulerOrigin = other.rulerOrigin;
    fitted = other.fitted;
    roundingStep = other.roundingStep;
    return *this;
}

void CV3Mapper::SetRulerOrigin(POINT origin) {
    const POINT before = std::exchange(rulerOrigin, origin);
    tell(listeners, &CV3MapperListener::OnOriginChanged, before, origin);
}

RECT CV3Mapper::GetDocumentDeviceRect() const { return DocToDeviceRect({0, 0, measure.width, measure.height}); }

// The newest listener goes to the front and is called first.
void CV3Mapper::AddListener(CV3MapperListener* listener) { listeners.insert(listeners.begin(), listener); }
void CV3Mapper::RemoveListener(CV3MapperListener* listener) {
    if (const auto found = std::ranges::find(listeners, listener); found != listeners.end()) listeners.erase(found);
}
void CV3Mapper::tellChanged() const { tell(listeners, &CV3MapperListener::OnMapperChanged); }

int CV3Mapper::DocToDeviceLengthX(int length) const { return toPixels(length * zoomX); }
int CV3Mapper::DocToDeviceLengthY(int length) const { return toPixels(length * zoomY); }
int CV3Mapper::DeviceToDocLengthX(int pixels) const { return cut(pixels / zoomX); }
int CV3Mapper::DeviceToDocLengthY(int pixels) const { return cut(pixels / zoomY); }

// The distance is taken in double, since the difference of two int values may not fit into an int.
// The device's corner is added after rounding, so moving the device rectangle shifts results by
// whole pixels.
int CV3Mapper::DocToDeviceX(int x) const { return add(toPixels((double(x) - shown.left) * zoomX), device.left); }
int CV3Mapper::DocToDeviceY(int y) const { return add(toPixels((double(y) - shown.top) * zoomY), device.top); }
int CV3Mapper::DeviceToDocX(int x) const { return add(cut((double(x) - device.left) / zoomX), shown.left); }
int CV3Mapper::DeviceToDocY(int y) const { return add(cut((double(y) - device.top) / zoomY), shown.top); }

RECT CV3Mapper::DocToDeviceRect(const RECT& rect) const {
    return {DocToDeviceX(rect.left), DocToDeviceY(rect.top), DocToDeviceX(rect.right), DocToDeviceY(rect.bottom)};
}
RECT CV3Mapper::DeviceToDocRect(const RECT& rect) const {
    return {DeviceToDocX(rect.left), DeviceToDocY(rect.top), DeviceToDocX(rect.right), DeviceToDocY(rect.bottom)};
}

std::vector<POINT> CV3Mapper::DocToDevicePoints(std::span<const POINT> points, Points which, POINT offset,
                                                POINT deviceOffset) const {
    std::vector<POINT> found;
    found.reserve(points.size());
    for (const POINT point : points) {
        // The device's corner is added before rounding, unlike in DocToDeviceX().
        const double x = (double(point.x) + offset.x - shown.left) * zoomX + device.left;
        const double y = (double(point.y) + offset.y - shown.top) * zoomY + device.top;
        const POINT pixel = {add(toPixels(x), deviceOffset.x), add(toPixels(y), deviceOffset.y)};
        if (which == Points::noRepeats && !found.empty() && found.back() == pixel) continue;
        // Without the last point, the one before it may have become negligible too, hence the
        // loop. The result can be shorter than the input, so indices of the two don't correspond.
        while (which == Points::merged && found.size() >= 2 &&
               IsNegligibleDevicePoint(&found[found.size() - 2], &found.back(), &pixel))
            found.pop_back();
        found.push_back(pixel);
    }
    return found;
}

// A unit is given as a fraction, the number of units in an inch. With 254/10 and 1000 document
// units per inch, 50.8 becomes 1000 * 10 * 50.8 / 254 = 2000. ToUnitsX() is the inverse.
int CV3Mapper::FromUnitsX(double value, const CV3Unit* in) const {
    const CV3Unit& chosen = in ? *in : *unit;
    return cut(double(uint32_t(measure.unitsPerInchX)) * chosen.denominator * value / chosen.numerator);
}
int CV3Mapper::FromUnitsY(double value, const CV3Unit* in) const {
    const CV3Unit& chosen = in ? *in : *unit;
    return cut(double(uint32_t(measure.unitsPerInchY)) * chosen.denominator * value / chosen.numerator);
}
double CV3Mapper::ToUnitsX(int length, const CV3Unit* in) const {
    const CV3Unit& chosen = in ? *in : *unit;
    return double(chosen.numerator) * length / (double(uint32_t(measure.unitsPerInchX)) * chosen.denominator);
}
double CV3Mapper::ToUnitsY(int length, const CV3Unit* in) const {
    const CV3Unit& chosen = in ? *in : *unit;
    return double(chosen.numerator) * length / (double(uint32_t(measure.unitsPerInchY)) * chosen.denominator);
}
int CV3Mapper::FromUnitsToDeviceY(double value, const CV3Unit* in) const {
    return DocToDeviceLengthY(FromUnitsY(value, in));
}
double CV3Mapper::DeviceToUnitsX(int pixels, const CV3Unit* in) const {
    return ToUnitsX(DeviceToDocLengthX(pixels), in);
}
int CV3Mapper::FromRulerX(double value, const CV3Unit* in) const { return add(FromUnitsX(value, in), rulerOrigin.x); }
int CV3Mapper::FromRulerY(double value, const CV3Unit* in) const { return add(FromUnitsY(value, in), rulerOrigin.y); }
// The origin is negated in 64 bits, because the negative of INT32_MIN does not fit into an int.
double CV3Mapper::ToRulerX(int x, const CV3Unit* in) const { return ToUnitsX(add(x, -int64_t(rulerOrigin.x)), in); }
double CV3Mapper::ToRulerY(int y, const CV3Unit* in) const { return ToUnitsY(add(y, -int64_t(rulerOrigin.y)), in); }
RECT CV3Mapper::FromRulerRect(const RulerRect& rect, const CV3Unit* in) const {
    return {FromRulerX(rect.left, in), FromRulerY(rect.top, in), FromRulerX(rect.right, in),
            FromRulerY(rect.bottom, in)};
}

bool CV3Mapper::SnapToStep(POINT& point, bool snapX, bool snapY) const {
    // A step of 0 can't serve as the divisor in nextStep(), so the point stays as it is.
    if (roundingStep == 0 || (!snapX && !snapY)) return false;
    if (snapX) point.x = nextStep(point.x, rulerOrigin.x, roundingStep);
    if (snapY) point.y = nextStep(point.y, rulerOrigin.y, roundingStep);
    return true;
}

void CV3Mapper::updateScale() {
    // The scale is in pixels per inch of the document; divided by the units per inch, it gives
    // pixels per document unit.
    const double scale = double(numerator) / denominator;
    zoomX = scale / measure.unitsPerInchX;
    zoomY = scale / measure.unitsPerInchY;

    double pixel = DeviceToUnitsX(1), power = 1;
    // A pixel can come out as 0 units at a large zoom; the second loop below would then never end.
    if (!(pixel > 0)) pixel = 1;
    for (; pixel > 10; pixel *= 0.1)
        power *= 0.1;
    for (; pixel < 1; pixel *= 10)
        power *= 10;
    // The loops have brought the pixel between 1 and 10, with power as the factor. A pixel of 0.03
    // units becomes 3 with power 100; 2 is the next lower clean number, so the step is 2 / 100 =
    // 0.02 units.
    const int clean = pixel >= 5 ? 5 : pixel >= 2 ? 2 : 1;
    roundingStep = FromUnitsX(clean / power);
}

void CV3Mapper::SetScale(uint32_t to, uint32_t over) {
    numerator = to;
    denominator = over;
    updateScale();
    tellChanged();
}

void CV3Mapper::MulScale(uint32_t a, uint32_t b) {
    Fraction scale{uint64_t(numerator) * a, uint64_t(denominator) * b};
    scale.reduce();
    // Cleared before SetScale() tells the listeners. Otherwise the next SetDeviceRect() would fit
    // the old view again and drop the new scale.
    fitted = false;
    SetScale(uint32_t(scale.numerator), uint32_t(scale.denominator));
}

void CV3Mapper::fitView(Margin margin) {
    // At least one pixel, since an empty window would lead to a division by zero in placed().
    const int64_t width = std::max<int64_t>(extent(device.left, device.right), 1);
    const int64_t height = std::max<int64_t>(extent(device.top, device.bottom), 1);
    Span x{view.left, view.right}, y{view.top, view.bottom};
    const bool closest =
        std::min({x.length(), y.length(), int64_t(measure.width), int64_t(measure.height)}) < closestView;
    x = placed(x, measure.width, width, closest);
    y = placed(y, measure.height, height, closest);
    view = {int(x.low), int(y.low), int(x.high), int(y.high)};

    // The limits below are for windows that are smaller than the margin.
    const int around = margin == Margin::wide ? wideMargin : -1;
    const uint64_t acrossPixels = uint64_t(std::max<int64_t>(width - around, 1)) * uint64_t(measure.unitsPerInchX);
    const uint64_t downPixels = uint64_t(std::max<int64_t>(height - around, 1)) * uint64_t(measure.unitsPerInchY);
    const Fraction across{acrossPixels, uint64_t(x.length())}, down{downPixels, uint64_t(y.length())};
    // The smaller scale wins, so that the view fits in both directions. For 1000 by 500 units on
    // 500 by 500 usable pixels, the width allows 0.5 pixels per unit and the height 1, so the
    // width decides.
    const bool widthDecides =
        double(down.numerator) / double(down.denominator) > double(across.numerator) / double(across.denominator);
    Fraction scale = widthDecides ? across : down;
    scale.reduce();
    numerator = uint32_t(scale.numerator);
    denominator = uint32_t(scale.denominator);
    updateScale();

    // Needs the new zoom from updateScale(). The view is centred in the window: if 1400 units fit
    // across and the view is 1000..2000, shown starts at 1000 - 200 = 800.
    const SIZE all = DeviceToDocSize({int(width), int(height)});
    shown.left = cut(double(x.low) - double((all.cx - x.length()) / 2));
    shown.top = cut(double(y.low) - double((all.cy - y.length()) / 2));
    shown.right = add(shown.left, all.cx);
    shown.bottom = add(shown.top, all.cy);
    tellChanged();
}

void CV3Mapper::SetView(const RECT& rect, Margin margin) {
    view = rect;
    fitted = false;
    fitView(margin);
}

void CV3Mapper::SetViewState(const ViewState& state) {
    view = state.view;
    fitted = state.fitted;
    fitView(Margin::wide);
}

void CV3Mapper::ZoomIn() {
    // A quarter is taken off each side, which halves the view: 0..4000 becomes 1000..3000.
    const int x = int(extent(view.left, view.right) / 4), y = int(extent(view.top, view.bottom) / 4);
    SetView({view.left + x, view.top + y, view.right - x, view.bottom - y}, Margin::wide);
}

void CV3Mapper::ZoomInAt(POINT point) {
    const int64_t width = extent(view.left, view.right), height = extent(view.top, view.bottom);
    // The new view is half as long and has the point at its centre: in 0..4000 with the point at
    // 3000, dx is 1000 and the result 2000..4000. Near the document's edge, fitView() moves it
    // back inside.
    const int64_t dx = point.x - (view.left + width / 2), dy = point.y - (view.top + height / 2);
    SetView({add(view.left, width / 4 + dx), add(view.top, height / 4 + dy), add(view.right, dx - width / 4),
             add(view.bottom, dy - height / 4)},
            Margin::wide);
}

void CV3Mapper::ZoomOut() {
    // Half the length is added on each side, which doubles the view: 1000..3000 becomes 0..4000.
    const int64_t x = extent(view.left, view.right) / 2, y = extent(view.top, view.bottom) / 2;
    SetView({add(view.left, -x), add(view.top, -y), add(view.right, x), add(view.bottom, y)}, Margin::wide);
}

void CV3Mapper::FitPage() {
    shown = measure.page;
    SetView(measure.page, Margin::wide);
    // Has to follow SetView(), which clears it. While it is set, a new device rectangle fits the
    // view again.
    fitted = true;
}

void CV3Mapper::FitAll() {
    SetView({0, 0, measure.width, measure.height}, Margin::wide);
    fitted = true;
}

void CV3Mapper::SetDeviceRect(const RECT& rect) {
    device = rect;
    if (fitted) return fitView(Margin::wide);
    // Otherwise the scale and the upper left corner stay, and a larger window just shows more to
    // the right and below.
    shown.right = add(shown.left, DeviceToDocLengthX(int(extent(rect.left, rect.right))));
    shown.bottom = add(shown.top, DeviceToDocLengthY(int(extent(rect.top, rect.bottom))));
    tellChanged();
}

void CV3Mapper::Scroll(int dx, int dy) {
    // The view moves along, so that a later zoom starts from the place now visible.
    for (RECT* rect : {&shown, &view})
        *rect = {add(rect->left, dx), add(rect->top, dy), add(rect->right, dx), add(rect->bottom, dy)};
    tellChanged();
}

CV3Mapper CV3Mapper::ForDevice(const RECT& rect) const {
    CV3Mapper other(measure, *unit, rect);
    // The constructor doesn't take the ruler origin. The scale isn't copied but computed anew, so
    // that the same view fits into the other rectangle.
    other.rulerOrigin = rulerOrigin;
    other.SetViewState(GetViewState());
    return other;
}

CV3Mapper CV3Mapper::Supersampled(POINT point) const {
    constexpr int finer = 4;
    CV3Mapper other = *this;
    other.zoomX *= finer;
    other.zoomY *= finer;
    // Puts the point close to pixel 0, 0 of the finer grid. If it lies 10.25 pixels from the left
    // of shown, the corner becomes -40 and the point lands on 41 - 40 = 1. Only the zoom factors
    // are enlarged, so a later updateScale() would undo this.
    other.device.left = (device.left - DocToDeviceX(point.x)) * finer;
    other.device.top = (device.top - DocToDeviceY(point.y)) * finer;
    return other;
}
