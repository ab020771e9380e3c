// The pages of a file as images. The first one owns the others. Pages are counted from 1, which is the image itself.
#pragma once

#include "platform/base/types.h"

// Added to the flags in tagKxlFormatInfo of further pages of a TIFF file that only show another page in a smaller size.
constexpr uint32_t reducedCopy = 0x4000;

#pragma GCC visibility push(default)

extern "C" {
int KblGetPageCount(HIMAGE image);         // 1 for a plain image
HIMAGE KblGetPage(HIMAGE image, int page); // the image keeps the ownership

// These return the first page, which may have changed, or 0 if nothing was changed. The image takes the ownership of
// the added page.
HIMAGE KblAddPage(HIMAGE image, HIMAGE page, int position); // inserts the page behind `position`; 0: at the beginning
HIMAGE KblReplacePage(HIMAGE image, HIMAGE page, int position);
HIMAGE KblDeletePage(HIMAGE image, int position); // also returns 0 if no page is left

// Moves all pages except the first, and deletes the further pages of `to`.
int KblTransferPages(HIMAGE to, HIMAGE from);
}

#pragma GCC visibility pop
