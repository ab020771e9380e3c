/*
 * Forms the host's entry points for previews, images and the clipboard. They run inside
 * exported(), check handles and pointers, and leave the work to the picture functions or to the
 * loader. The direct calls return their result at once, while the Async ones return a request and
 * answer later through the Notify.
 */
#include "browser_core/previews.h"

#include "browser_core/thumbnails/drawings.h"
#include "browser_core/thumbnails/loader.h"
#include "browser_core/thumbnails/pictures.h"
#include "imaging/core/image_sources.h"
#include "platform/base/exported.h"

HIMAGE KpxGetFilePreview(KpxContext context, const char* path) {
    return exported([&] {
        const auto asked = Context::find(context);
        return asked && path ? previewOf(path, asked->previews()) : HIMAGE(0);
    });
}

int KpxGetFileImage(KpxContext, const char* path, KpxLoadedImage* result) {
    return exported([&]() -> int {
        if (!result) return 0;
        *result = {};
        // The result is cleared before this, so it can be given to KpxFreeLoadedImage() even if
        // the path is null.
        return path && readWhole(path, {}, *result);
    });
}

KpxRequest KpxGetFilePreviewAsync(KpxContext context, const char* path, KpxNotify notify) {
    return exported([&] {
        const auto asked = Context::find(context);
        const auto receiver = Notify::find(notify);
        // Null for a bad argument means that nothing was queued, so no notification will follow.
        return asked && path && receiver ? requestPreview(asked, path, receiver, PreviewSource::any) : nullptr;
    });
}

KpxRequest KpxGetFileImageAsync(KpxContext context, const char* path, KpxNotify notify, KpxImageRoom room) {
    return exported([&] {
        const auto asked = Context::find(context);
        const auto receiver = Notify::find(notify);
        return asked && path && receiver ? requestImage(asked, path, receiver, room) : nullptr;
    });
}

int KpxNotifyCancelOperation(KpxRequest request) {
    return exported([&] { return cancelRequest(request); });
}

void KpxFreeLoadedImage(KpxLoadedImage* image) {
    exported([&] {
        // freeLoaded() resets the members, so freeing the same struct twice does no harm, but a
        // copy of it must not be freed as well.
        if (image) freeLoaded(*image);
    });
}

int KpxCopyToClipboard(const KpxLoadedImage* image) {
    return exported([&]() -> int {
        if (!image) return 0;
        switch (image->type) {
        case KpxBitmap: return KBLCopyImageToClipboard(nullptr, image->image, 8, 1);
        case KpxDrawing: return Drawings::shared().copyToClipboard(image->object);
        default: return 0;
        }
    });
}

int KpxThreadPause(int pause) {
    return exported([&] {
        // Each call with a nonzero value needs its own call with 0 before loading goes on.
        pauseLoader(pause != 0);
        return 1;
    });
}
