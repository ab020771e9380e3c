/*
 * Polls the pointer's position and hides the pointer once it has rested over the window for the
 * delay.
 */
#include "photo_browser/viewer/idle_pointer.h"

#include <cstdlib>
#include <utility>

namespace {
constexpr int trembling = 3; // movements up to this distance in pixels are ignored
}

IdlePointer::IdlePointer(HWND window, UINT delay)
    : window(window)
    , delay(delay) {
    GetCursorPos(&place);
}

void IdlePointer::Look(uint32_t now) {
    if (!delay) return;
    POINT newPlace;
    GetCursorPos(&newPlace);
    const bool hasMoved = std::abs(newPlace.x - place.x) > trembling || std::abs(newPlace.y - place.y) > trembling;
    if (hasMoved) place = newPlace;
    const bool isOver = WindowFromPoint(newPlace) == window;
    if (hasMoved || !isOver) Show();
    // Elsewhere, Show() has just zeroed movedAt, so the delay counts from the last look outside
    // the window.
    if (hasMoved || !movedAt) movedAt = now;
    if (isHidden || !isOver || now - movedAt < delay) return;
    isHidden = true;
    ShowCursor(false);
}

void IdlePointer::Show() {
    movedAt = 0;
    // ShowCursor() changes a counter, so each hiding call needs exactly one showing call.
    if (std::exchange(isHidden, false)) ShowCursor(true);
}
