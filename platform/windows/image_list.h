// Rows of small pictures of one size, for toolbars, lists, trees and tabs.
#pragma once

#include "platform/base/types.h"

#pragma GCC visibility push(default)

enum ImageListFlag : UINT { ILC_COLOR = 0, ILC_MASK = 1, ILC_COLOR4 = 4, ILC_COLOR24 = 0x18, ILC_COLOR32 = 0x20 };
enum ImageDrawFlag : UINT {
    ILD_NORMAL = 0,
    ILD_TRANSPARENT = 1,
    ILD_BLEND25 = 2, // mixed with the highlight colour
    ILD_BLEND50 = 4,
    ILD_SELECTED = 4
};

HIMAGELIST ImageList_Create(int width, int height, UINT flags, int initial, int grow);
bool ImageList_Destroy(HIMAGELIST list);
int ImageList_GetImageCount(HIMAGELIST list);
bool ImageList_GetIconSize(HIMAGELIST list, int* width, int* height);
// A wide bitmap is cut into pictures; the index of the first one, or -1. The bitmap stays the caller's.
int ImageList_AddMasked(HIMAGELIST list, HBITMAP bitmap, COLORREF clear);
int ImageList_AddIcon(HIMAGELIST list, HICON icon);
int ImageList_ReplaceIcon(HIMAGELIST list, int index, HICON icon); // index -1 adds
HICON ImageList_GetIcon(HIMAGELIST list, int index);               // a copy: the caller destroys it
bool ImageList_Draw(HIMAGELIST list, int index, HDC dc, int x, int y, UINT flags = ILD_TRANSPARENT);
// As it looks on a command that can't be used now: its shape in one quiet colour.
bool ImageList_DrawDisabled(HIMAGELIST list, int index, HDC dc, int x, int y);
// On a ground of another colour, where texts have this one: grey signs take it on, coloured pictures stay.
bool ImageList_DrawSign(HIMAGELIST list, int index, HDC dc, int x, int y, COLORREF color);
bool ImageList_DrawChosen(HIMAGELIST list, int index, HDC dc, int x, int y); // the same on the ground of a choice

#pragma GCC visibility pop
