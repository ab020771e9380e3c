/*
 * Picks a colour from a device context: the pixel itself at 16 or more bits per pixel, otherwise a
 * weighted mean of the 3 x 3 pixels around it.
 */
#include "drawing/geometry/hit_testing.h"
#include "platform/graphics/gdi.h"

COLORREF SuckColorHard(HDC dc, const POINT& point) {
    return GetDeviceCaps(dc, BITSPIXEL) >= 16 ? GetPixel(dc, point.x, point.y) : averageColor(dc, point);
}

COLORREF averageColor(HDC dc, const POINT& point) {
    static constexpr int weights[3][3] = {{1, 2, 1}, {2, 4, 2}, {1, 2, 1}};
    int red = 0, green = 0, blue = 0, total = 0;
    for (int y = 0; y < 3; ++y)
        for (int x = 0; x < 3; ++x) {
            const COLORREF color = GetPixel(dc, point.x + x - 1, point.y + y - 1);
            // Skips the weight too: if only four pixels at a corner are readable, the sums are
            // divided by 9, not 16.
            if (color == CLR_INVALID) continue;
            red += weights[y][x] * GetRValue(color);
            green += weights[y][x] * GetGValue(color);
            blue += weights[y][x] * GetBValue(color);
            total += weights[y][x];
        }
    return total > 0 ? RGB(red / total, green / total, blue / total) : CLR_INVALID;
}
