// The part of a window around its client area: a thin line where the style asks for one, and scroll bars. Captions and
// sizing borders belong to the suite's own frames, not to the platform.
#pragma once

#include "platform/windows/window_object.h"

void calculateClient(const Window& window, RECT& rect); // window rectangle in, client rectangle out
int hitFrame(const Window& window, POINT screen);       // HitTest
void drawFrame(Window& window);
void showTitle(Window& window);

void hoverFrame(HWND window, int hitTest); // the pointer is there now: a scroll bar under it lights up
// Runs until the button is released, and tells the window with WM_HSCROLL or WM_VSCROLL.
void trackScrollBar(Window& window, int bar, POINT screen);
