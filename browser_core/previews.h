// Previews and whole images, at once or in the background. Pictures stand upright, whatever their file says.
#pragma once

#include "browser_core/events.h"

#pragma GCC visibility push(default)
extern "C" {

// Reads and decodes at once, from any thread. The caller owns the image; 0 = none could be made.
HIMAGE KpxGetFilePreview(KpxContext context, const char* path);
int KpxGetFileImage(KpxContext context, const char* path, KpxLoadedImage* result);

// The notify object gets code 100, or 101 for a whole image. Null: nothing will come.
KpxRequest KpxGetFilePreviewAsync(KpxContext context, const char* path, KpxNotify notify);
// Overtakes previews. Bitmaps of 24 bits come reduced to the room.
KpxRequest KpxGetFileImageAsync(KpxContext context, const char* path, KpxNotify notify, KpxImageRoom room = {});
int KpxNotifyCancelOperation(KpxRequest request); // no notice will come of it

void KpxFreeLoadedImage(KpxLoadedImage* image);
int KpxCopyToClipboard(const KpxLoadedImage* image);

// 1 holds all loading back, 0 lets it go on; calls are counted. Returns at once: what is being decoded is finished.
int KpxThreadPause(int pause);
}
#pragma GCC visibility pop
