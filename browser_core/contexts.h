// Contexts, their cache files, and the host's callbacks.
#pragma once

#include "browser_core/events.h"

// How previews are made and kept. An existing cache file's own values win over the caller's, except for used.
struct KpxPreviewParams {
    int32_t used = 0;                // entries of the cache file; only told
    int32_t capacity = 2048;         // entries
    int32_t width = 92, height = 69; // at 96 dpi: previews grow with the scale of the screen
    int32_t storage = 0;             // 0 as they are, 90 as JPEG
    int32_t quality = 75;
};

#pragma GCC visibility push(default)
extern "C" {

// Opens the cache file or makes it. Without a path, or when neither works, previews are made anew each time.
KpxContext KpxContextCreate_V5(const char* cachePath, const KpxPreviewParams* params);
KpxContext KpxContextCreate(const char* cachePath, int capacity);
int KpxContextClose(KpxContext context); // 1 = it is gone; 0 = folders and notify objects still hold it
// Deletes the old cache file and begins an empty one. The storage must be 0 or 90.
int KpxContextChangeCache_V5(KpxContext context, const char* cachePath, const KpxPreviewParams* params);
int KpxContextChangeCache(KpxContext context, const char* cachePath, int capacity); // all else as it was
// 0: there is no cache file; params tells all the same how previews are made.
int KpxContextGetCacheInfo_V5(KpxContext context, KpxPreviewParams* params);
int KpxContextGetCacheInfo(KpxContext context, int* used, int* capacity);

HWND KpxContextSetParentWindow(KpxContext context, HWND window); // of the shell's dialogs and menus; the previous one
// With resume 0 the context's folders are left alone until the same number of calls with 1 has come. From any thread.
int KpxContextFolderRescan(KpxContext context, int resume);
void KpxContextSetPreviewMode(KpxContext context, int, int, int, int); // has no effect

KpxNotify KpxNotifyCreateFromCallback(KpxContext context, KpxNotifyCallback callback, void* user);
void KpxNotifyClose(KpxNotify notify); // nothing reaches the callback any more
}
#pragma GCC visibility pop
