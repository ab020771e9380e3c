// Small pictures with alpha: icons of files and programs, signs in messages.
#pragma once

#include "platform/base/types.h"
#include "platform/graphics/pixels.h"

#pragma GCC visibility push(default)

HICON CreateIcon(Pixels pixels);                  // 32 bits, colours multiplied by their alpha; shares the memory
HICON CreateIcon(HBITMAP picture, COLORREF mask); // where the picture has the mask colour, the icon is clear
HICON CopyIcon(HICON icon);
bool DestroyIcon(HICON icon);
Pixels GetIconPixels(HICON icon);
SIZE GetIconSize(HICON icon);
// Width and height 0: its own size.
bool DrawIconEx(HDC dc, int x, int y, HICON icon, int width = 0, int height = 0);

#pragma GCC visibility pop
