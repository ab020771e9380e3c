// Small pictures with transparency: icons of files and programs, symbols in message boxes.
#pragma once

#include "platform/base/types.h"
#include "platform/graphics/pixels.h"

#pragma GCC visibility push(default)

HICON CreateIcon(Pixels pixels);                  // 32 bits, premultiplied; shares the memory
HICON CreateIcon(HBITMAP picture, COLORREF mask); // pixels with the mask colour become transparent
HICON CopyIcon(HICON icon);
bool DestroyIcon(HICON icon);
Pixels GetIconPixels(HICON icon);
SIZE GetIconSize(HICON icon);
// With width and height 0, it is drawn in its own size.
bool DrawIconEx(HDC dc, int x, int y, HICON icon, int width = 0, int height = 0);

#pragma GCC visibility pop
