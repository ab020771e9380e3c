// How pictures of buttons look that can't be used now.
#pragma once

#include "platform/windows/icon.h"
#include "platform/windows/image_list.h"

// A copy in grey that is faint on the ground of bars and dialogs. The caller destroys it.
HICON BitmapOnBackground(HICON picture);
// Adds the faint copy of the list's first picture behind its last one.
void ImageListIconToBitmap(HIMAGELIST list);
