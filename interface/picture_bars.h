// The scroll bars of a window that shows a zoomed picture.
#pragma once

#include "interface/picture_place.h"

SIZE GetPictureRoom(HWND window);                             // inside its border, as if there were no bars
void ShowPictureBars(HWND window, const PicturePlace& place); // one that comes or goes changes the window's size
// Where the message of a bar wants to go; a line is so many pixels long.
int GetScrolledPosition(HWND window, int bar, int code, int line);
