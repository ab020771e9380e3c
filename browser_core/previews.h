// Loads previews and whole images, immediately or in the background. Pictures are rotated upright according to their
// metadata.
#pragma once

#include "browser_core/events.h"

#pragma GCC visibility push(default)
extern "C" {

// These return when the picture is loaded, and can be called on any thread. The caller owns the image. 0: it can't be
// loaded.
HIMAGE KpxGetFilePreview(KpxContext context, const char* path);
int KpxGetFileImage(KpxContext context, const char* path, KpxLoadedImage* result);

// The notify object receives KpxPreviewReady or KpxImageReady. Returns null if nothing will be loaded.
KpxRequest KpxGetFilePreviewAsync(KpxContext context, const char* path, KpxNotify notify);
// Images are loaded before waiting previews. 24-bit bitmaps are reduced to `room`.
KpxRequest KpxGetFileImageAsync(KpxContext context, const char* path, KpxNotify notify, KpxImageRoom room = {});
int KpxNotifyCancelOperation(KpxRequest request); // returns 0 if it is too late; otherwise no notification is sent

void KpxFreeLoadedImage(KpxLoadedImage* image);
int KpxCopyToClipboard(const KpxLoadedImage* image);

// 1: starts no further loads; 0: continues. Calls are counted. Returns immediately; loads that are running are
// finished.
int KpxThreadPause(int pause);
}
#pragma GCC visibility pop
