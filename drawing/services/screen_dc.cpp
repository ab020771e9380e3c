/*
 * Creates a screen device context when a thread first asks and keeps it until released.
 */
#include "drawing/services/screen_dc.h"

#include <utility>

#include "platform/windows/window.h"

static thread_local HDC screen = nullptr;

HDC GetThreadScreenDC() { return screen ? screen : screen = GetDC(nullptr); }
void releaseThreadScreenDC() {
    if (screen) ReleaseDC(nullptr, std::exchange(screen, nullptr));
}
