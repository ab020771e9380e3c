/*
 * Supplies skin colours for painting controls: set() switches them on or off, and answer()
 * prepares the device context and returns a matching brush.
 */
#include "photo_browser/widgets/skinned_colors.h"

#include <utility>

#include "photo_browser/base/skin.h"

bool SkinnedColors::set(bool next) {
    if (std::exchange(on, next) == next) return false;
    reload();
    return true;
}

// Brushes keep the colour they were created with, so a new skin requires another call.
void SkinnedColors::reload() {
    window = on ? CreateSolidBrush(SkinGetSysColor(COLOR_WINDOW)) : nullptr;
    face = on ? CreateSolidBrush(SkinGetSysColor(COLOR_BTNFACE)) : nullptr;
}

HBRUSH SkinnedColors::answer(HDC dc, bool disabled) const {
    SetBkColor(dc, SkinGetSysColor(disabled ? COLOR_BTNFACE : COLOR_WINDOW));
    SetTextColor(dc, SkinGetSysColor(COLOR_WINDOWTEXT));
    return disabled ? face : window;
}
