/*
 * Keeps two brushes that exist only while the skin's colours are switched on, and supplies them
 * with matching text colours.
 */
#include "interface/skinned_colors.h"

#include <utility>

#include "platform/windows/theme.h"

bool SkinnedColors::set(bool next) {
    // Stores the new value and compares the old one with it, so the brushes aren't made again
    // without a change.
    if (std::exchange(on, next) == next) return false;
    reload();
    return true;
}

void SkinnedColors::reload() {
    // Assigning a new brush, or null, replaces the previous one.
    window = on ? CreateSolidBrush(GetSysColor(COLOR_WINDOW)) : nullptr;
    face = on ? CreateSolidBrush(GetSysColor(COLOR_BTNFACE)) : nullptr;
}

HBRUSH SkinnedColors::answer(HDC dc, bool disabled) const {
    SetBkColor(dc, GetSysColor(disabled ? COLOR_BTNFACE : COLOR_WINDOW));
    SetTextColor(dc, GetSysColor(COLOR_WINDOWTEXT));
    return disabled ? face : window;
}
