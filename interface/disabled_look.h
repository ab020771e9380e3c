// Converts pictures of buttons to those of disabled ones.
#pragma once

#include "platform/windows/icon.h"
#include "platform/windows/image_list.h"

// A grey copy that is faint on the background of bars and dialogs. The caller must destroy it.
HICON BitmapOnBackground(HICON picture);
// Appends the faint copy of the list's first picture.
void ImageListIconToBitmap(HIMAGELIST list);
