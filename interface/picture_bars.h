// The scroll bars of windows that show a zoomed picture.
#pragma once

#include "interface/picture_place.h"

SIZE GetPictureRoom(HWND window); // the size inside of the window's border, ignoring scroll bars
// Showing or hiding a bar resizes the window's client area.
void ShowPictureBars(HWND window, const PicturePlace& place);
// The new position for a scroll message; `line` is the length of a line in pixels.
int GetScrolledPosition(HWND window, int bar, int code, int line);
