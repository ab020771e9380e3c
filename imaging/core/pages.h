// The pages of a file as independent images. The first one owns the others; page 1 is the image itself.
#pragma once

#include "platform/base/types.h"

#pragma GCC visibility push(default)

extern "C" {
int KblGetPageCount(HIMAGE image);         // 1 for a plain image
HIMAGE KblGetPage(HIMAGE image, int page); // still owned by the image

// These give the first page, which may be another one than before, or 0 when nothing was changed. An added page belongs
// to the image from then on.
HIMAGE KblAddPage(HIMAGE image, HIMAGE page, int position); // behind the position; 0: in front of all
HIMAGE KblReplacePage(HIMAGE image, HIMAGE page, int position);
HIMAGE KblDeletePage(HIMAGE image, int position); // 0 also when no page is left

int KblTransferPages(HIMAGE to, HIMAGE from); // all but the first; those that the image had are deleted
}

#pragma GCC visibility pop
