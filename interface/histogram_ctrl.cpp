/*
 * Counts how often each level occurs in a picture, once for the luminance and once for each
 * colour, and draws one of these tables as bars. SetImage fills all four tables in one pass, so
 * SetChannel only chooses another one and repaints. Statistics and bars are computed from the
 * tables when they are asked for. The mouse moves cursorLevel; while a button press holds the
 * capture, anchorLevel is the other end of the selected range, and -1 there means that nothing is
 * selected.
 */
#include "interface/histogram_ctrl.h"

#include <algorithm>
#include <cmath>
#include <mutex>
#include <numeric>

#include "imaging/core/owned_image.h"
#include "imaging/effects/picture_tools.h"
#include "platform/base/parallel.h"
#include "platform/classes/device_contexts.h"
#include "platform/windows/theme.h"

namespace {
constexpr int levels = 256, rowsAtOnce = 64;
constexpr double highest = 3; // the highest bar may be at most this many times higher than the average

// Pixels are stored as blue, green, red. The weights add up to 1000, and 500 rounds the result:
// pure red gives (299 * 255 + 500) / 1000 = 76.
int luminance(const uint8_t* pixel) { return (299 * pixel[2] + 587 * pixel[1] + 114 * pixel[0] + 500) / 1000; }

template <typename Tables>
void countRows(HIMAGE image, int from, int to, Tables& tables) {
    const int width = KBLWidth(image);
    // Copies a few rows at a time, so that the image's own pixels can still be shared.
    const OwnedImage rows(KBLCropImage(image, 0, from, width - 1, to - 1));
    const uint8_t* row = rows ? KBLGetBits(rows.get()) : nullptr;
    // A strip that can't be copied or hasn't 24 bits adds nothing to the tables.
    if (!row || KBLbpp(rows.get()) != 24) return;
    for (int y = from; y < to; ++y, row += KBLGetScanBytes(rows.get()))
        for (const uint8_t *pixel = row, *end = row + 3 * width; pixel != end; pixel += 3) {
            ++tables[0][size_t(luminance(pixel))];
            ++tables[1][pixel[2]];
            ++tables[2][pixel[1]];
            ++tables[3][pixel[0]];
        }
}
} // namespace

const MessageMap& CHistogramCtrl::GetMessageMap() const {
    static const MessageMap map{
        CButton::GetMessageMap(),
        reflected<WM_DRAWITEM>(&CHistogramCtrl::OnDrawItem),
        on<WM_LBUTTONDOWN>(&CHistogramCtrl::OnLButtonDown),
        on<WM_LBUTTONDBLCLK>(&CHistogramCtrl::OnLButtonDown),
        on<WM_MOUSEMOVE>(&CHistogramCtrl::OnMouseMove),
        on<WM_LBUTTONUP>(&CHistogramCtrl::OnLButtonUp),
        on<WM_CAPTURECHANGED>(&CHistogramCtrl::OnCaptureChanged),
    };
    return map;
}

void CHistogramCtrl::SetImage(HIMAGE image) {
    const int height = KBLHeight(image);
    counts = {};
    pixels = int64_t(KBLWidth(image)) * height;
    std::mutex lock;
    // Rounded up, so that the last strip may be shorter: 130 rows make three pieces of 64, 64 and
    // 2 rows.
    const int pieces = (height + rowsAtOnce - 1) / rowsAtOnce;
    inParallel(pieces, threadsFor(size_t(pieces), 1), [&](int from, int to) {
        // Each call counts into its own tables and needs the lock only once, to add them to the
        // shared ones.
        std::array<Table, 4> own{};
        for (int piece = from; piece < to; ++piece)
            countRows(image, piece * rowsAtOnce, std::min((piece + 1) * rowsAtOnce, height), own);
        const std::lock_guard guard(lock);
        for (size_t table = 0; table < own.size(); ++table)
            std::ranges::transform(counts[table], own[table], counts[table].begin(), std::plus());
    });
    // The image can be set before the control has a window.
    if (*this) InvalidateRect(*this, nullptr, false);
}

void CHistogramCtrl::SetChannel(BYTE next) {
    channel = next;
    if (*this) InvalidateRect(*this, nullptr, false);
}

// ---- numbers --------------------------------------------------------------------------------------------------------

const CHistogramCtrl::Table& CHistogramCtrl::shown() const {
    // If several colours are set, red goes before green and green before blue. Cumulative alone
    // selects the luminance, as it names no table.
    return counts[channel & Red ? 1 : channel & Green ? 2 : channel & Blue ? 3 : 0];
}

// The level itself is included; without any pixels the result is 0 instead of a division by zero.
double CHistogramCtrl::percentUpTo(int level) const {
    const auto first = shown().begin();
    return pixels ? 100 * double(std::accumulate(first, first + level + 1, int64_t(0))) / double(pixels) : 0;
}

CHistogramCtrl::Statistics CHistogramCtrl::GetStatistics() const {
    Statistics result{.pixels = pixels};
    if (!pixels) return result;
    const Table& table = shown();
    double sum = 0, squares = 0;
    for (int level = 0; level < levels; ++level)
        sum += double(level) * double(table[size_t(level)]);
    result.mean = sum / double(pixels);
    for (int level = 0; level < levels; ++level)
        squares += double(table[size_t(level)]) * std::pow(level - result.mean, 2);
    // Divides by one less than the number of pixels, as for a sample, so a single pixel keeps the
    // deviation 0.
    if (pixels > 1) result.deviation = std::sqrt(squares / double(pixels - 1));
    // The median is the lowest level that at least half of the pixels reach or stay below. If all
    // 256 levels are equally frequent, this is 127, since 128 of 256 are exactly 50 percent.
    while (result.median < levels - 1 && percentUpTo(result.median) < 50)
        ++result.median;
    return result;
}

CHistogramCtrl::Levels CHistogramCtrl::GetLevelStatistics() const {
    if (!IsSelecting()) return {cursorLevel, -1, shown()[size_t(cursorLevel)], percentUpTo(cursorLevel)};
    const auto [first, last] = std::minmax(anchorLevel, cursorLevel);
    const int64_t sum = std::accumulate(shown().begin() + first, shown().begin() + last + 1, int64_t(0));
    return {first, last, sum, pixels ? 100 * double(sum) / double(pixels) : 0};
}

// ---- drawing --------------------------------------------------------------------------------------------------------

// All channels have the same scale as the luminance, so that they can be compared.
void CHistogramCtrl::OnDrawItem(const DRAWITEMSTRUCT& item) const {
    const RECT& area = item.rcItem;
    const double share = double(pixels) / levels, most = double(std::ranges::max(counts[0]));
    // The full height grows with the peak but stays below four times the average. With an average
    // of 100 and a peak of 400, it is 100 + 300 * 300 / 400 = 325, and higher bars are cut off. An
    // even distribution fills the area. The 1 avoids dividing by zero for an empty picture.
    const double top = channel & Cumulative ? 100 : most > 0 ? share + highest * share * (most - share) / most : 1;
    const auto [first, last] = std::minmax(anchorLevel, cursorLevel);
    for (int level = 0; level < levels; ++level) {
        const bool marked = IsSelecting() && level >= first && level <= last;
        const double value = channel & Cumulative ? percentUpTo(level) : double(shown()[size_t(level)]);
        const int height = int(std::min(value / top, 1.0) * area.height());
        // Both edges come from the same formula, so neighbouring bars meet without gaps at any
        // width. In an area narrower than 256 pixels, some levels get no width.
        const int left = area.left + level * area.width() / levels,
                  right = area.left + (level + 1) * area.width() / levels;
        FillSolidRect(item.hDC, RECT{left, area.top, right, area.bottom - height},
                      GetSysColor(marked ? COLOR_HIGHLIGHT : COLOR_WINDOW));
        FillSolidRect(item.hDC, RECT{left, area.bottom - height, right, area.bottom},
                      GetSysColor(marked ? COLOR_HIGHLIGHTTEXT : COLOR_WINDOWTEXT));
    }
}

// ---- the mouse ------------------------------------------------------------------------------------------------------

int CHistogramCtrl::levelAt(int x) const {
    // While the mouse is captured, x can lie outside the window, hence the limits. At a width of
    // 128, x = 10 is level 20.
    return std::clamp(x * levels / std::max<int>(GetClientRect(*this).right, 1), 0, levels - 1);
}

void CHistogramCtrl::tellParent(UINT message, POINT point) const {
    const HWND parent = GetParent(*this);
    MapWindowPoints(*this, parent, &point, 1);
    SendMessage(parent, message, 0, MAKELPARAM(point.x, point.y));
}

void CHistogramCtrl::OnLButtonDown(UINT, POINT point) {
    // The capture is taken before the anchor is set, because a WM_CAPTURECHANGED arriving in
    // between would clear the anchor.
    SetCapture(*this);
    anchorLevel = cursorLevel = levelAt(point.x);
    InvalidateRect(*this, nullptr, false);
    tellParent(WM_LBUTTONDOWN, point);
}

void CHistogramCtrl::OnMouseMove(UINT, POINT point) {
    cursorLevel = levelAt(point.x);
    if (IsSelecting()) InvalidateRect(*this, nullptr, false);
    // Sent last, so that the parent already reads the new level when it asks for the statistics.
    tellParent(WM_MOUSEMOVE, point);
}

void CHistogramCtrl::OnLButtonUp() {
    // The selection isn't ended here but in OnCaptureChanged, which releasing the capture brings
    // about. It ends the same way if another window takes the capture.
    if (GetCapture() == *this) ReleaseCapture();
}

void CHistogramCtrl::OnCaptureChanged() {
    anchorLevel = -1;
    InvalidateRect(*this, nullptr, false);
}
