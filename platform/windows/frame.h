// The area of a window outside of its client area: a thin line if the style requests it, and scroll bars. Captions and
// sizing borders are drawn by the suite's own frame windows.
#pragma once

#include "platform/windows/window_object.h"

void calculateClient(const Window& window, RECT& rect); // converts the window's rectangle to that of its client area
int hitFrame(const Window& window, POINT screen);       // returns a HitTest
void drawFrame(Window& window);
void showTitle(Window& window);

void hoverFrame(HWND window, int hitTest); // called when the pointer is there: highlights the scroll bar under it
// Returns when the button is released. Meanwhile the window gets WM_HSCROLL or WM_VSCROLL.
void trackScrollBar(Window& window, int bar, POINT screen);
