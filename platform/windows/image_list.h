// Lists of small pictures with the same size, for toolbars, lists, trees and tabs.
#pragma once

#include "platform/base/types.h"

#pragma GCC visibility push(default)

enum ImageListFlag : UINT { ILC_COLOR = 0, ILC_MASK = 1, ILC_COLOR4 = 4, ILC_COLOR24 = 0x18, ILC_COLOR32 = 0x20 };
enum ImageDrawFlag : UINT {
    ILD_NORMAL = 0,
    ILD_TRANSPARENT = 1,
    ILD_BLEND25 = 2, // tinted with the highlight colour
    ILD_BLEND50 = 4,
    ILD_SELECTED = 4
};

HIMAGELIST ImageList_Create(int width, int height, UINT flags, int initial, int grow);
bool ImageList_Destroy(HIMAGELIST list);
int ImageList_GetImageCount(HIMAGELIST list);
bool ImageList_GetIconSize(HIMAGELIST list, int* width, int* height);
// Divides a wide bitmap into pictures. Returns the index of the first one, or -1. The caller keeps the bitmap.
int ImageList_AddMasked(HIMAGELIST list, HBITMAP bitmap, COLORREF clear);
int ImageList_AddIcon(HIMAGELIST list, HICON icon);
int ImageList_ReplaceIcon(HIMAGELIST list, int index, HICON icon); // index -1 adds a picture
HICON ImageList_GetIcon(HIMAGELIST list, int index);               // returns a copy that the caller must destroy
bool ImageList_Draw(HIMAGELIST list, int index, HDC dc, int x, int y, UINT flags = ILD_TRANSPARENT);
// For disabled commands: draws its shape in a single muted colour.
bool ImageList_DrawDisabled(HIMAGELIST list, int index, HDC dc, int x, int y);
// For a background where texts have the given colour: grey symbols get this colour, coloured pictures stay unchanged.
bool ImageList_DrawSign(HIMAGELIST list, int index, HDC dc, int x, int y, COLORREF color);
// The same for the background of a selected item.
bool ImageList_DrawChosen(HIMAGELIST list, int index, HDC dc, int x, int y);

#pragma GCC visibility pop
