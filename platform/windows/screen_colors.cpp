/*
 * Copies a single pixel from the screen and turns its blue, green, red bytes into a COLORREF.
 */
#include "platform/windows/screen_colors.h"

#include "platform/windows/host.h"

COLORREF GetScreenColor(POINT screen) {
    const std::vector<uint8_t> pixel = host().screenPixels({screen.x, screen.y, screen.x + 1, screen.y + 1});
    return pixel.size() < 3 ? 0 : RGB(pixel[2], pixel[1], pixel[0]);
}
