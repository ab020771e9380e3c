// Contexts, their cache files, and the host's callbacks.
#pragma once

#include "browser_core/events.h"

// How previews are made and stored. If the cache file exists already, its settings are used instead of the caller's.
struct KpxPreviewParams {
    int32_t used = 0;                // number of entries in the cache file; output only
    int32_t capacity = 2048;         // maximum number of entries
    int32_t width = 92, height = 69; // at 96 dpi; previews are larger on screens with a higher scale
    int32_t storage = 0;             // 0: uncompressed, 90: as JPEG
    int32_t quality = 75;
};

#pragma GCC visibility push(default)
extern "C" {

// Opens or creates the cache file. Without a path, or if that fails, previews are only kept in memory.
KpxContext KpxContextCreate_V5(const char* cachePath, const KpxPreviewParams* params);
KpxContext KpxContextCreate(const char* cachePath, int capacity);
int KpxContextClose(KpxContext context); // returns 1 if it was freed, 0 if folders or notify objects still use it
// Deletes the old cache file and creates an empty one. The storage must be 0 or 90.
int KpxContextChangeCache_V5(KpxContext context, const char* cachePath, const KpxPreviewParams* params);
int KpxContextChangeCache(KpxContext context, const char* cachePath, int capacity); // keeps the other settings
// Returns 0 if there is no cache file. `params` receives the current settings in any case.
int KpxContextGetCacheInfo_V5(KpxContext context, KpxPreviewParams* params);
int KpxContextGetCacheInfo(KpxContext context, int* used, int* capacity);

// Sets the parent of the shell's dialogs and menus, and returns the previous one.
HWND KpxContextSetParentWindow(KpxContext context, HWND window);
// resume = 0: folders of the context no longer follow changes, until the same number of calls with resume = 1 was made.
// Can be called on any thread.
int KpxContextFolderRescan(KpxContext context, int resume);
void KpxContextSetPreviewMode(KpxContext context, int, int, int, int); // has no effect

KpxNotify KpxNotifyCreateFromCallback(KpxContext context, KpxNotifyCallback callback, void* user);
void KpxNotifyClose(KpxNotify notify); // the callback isn't called any more
}
#pragma GCC visibility pop
