#include "browser_core/previews.h"

#include "browser_core/thumbnails/drawings.h"
#include "browser_core/thumbnails/loader.h"
#include "browser_core/thumbnails/pictures.h"
#include "imaging/core/image_sources.h"

HIMAGE KpxGetFilePreview(KpxContext context, const char* path) {
    const auto asked = Context::find(context);
    return asked && path ? previewOf(path, asked->previews()) : HIMAGE(0);
}

int KpxGetFileImage(KpxContext, const char* path, KpxLoadedImage* result) {
    if (!result) return 0;
    *result = {};
    return path && readWhole(path, {}, *result);
}

KpxRequest KpxGetFilePreviewAsync(KpxContext context, const char* path, KpxNotify notify) {
    const auto asked = Context::find(context);
    const auto receiver = Notify::find(notify);
    return asked && path && receiver ? requestPreview(asked, path, receiver, PreviewSource::any) : nullptr;
}

KpxRequest KpxGetFileImageAsync(KpxContext context, const char* path, KpxNotify notify, KpxImageRoom room) {
    const auto asked = Context::find(context);
    const auto receiver = Notify::find(notify);
    return asked && path && receiver ? requestImage(asked, path, receiver, room) : nullptr;
}

int KpxNotifyCancelOperation(KpxRequest request) { return cancelRequest(request); }

void KpxFreeLoadedImage(KpxLoadedImage* image) {
    if (image) freeLoaded(*image);
}

int KpxCopyToClipboard(const KpxLoadedImage* image) {
    if (!image) return 0;
    switch (image->type) {
    case KpxBitmap: return KBLCopyImageToClipboard(nullptr, image->image, 8, 1);
    case KpxDrawing: return Drawings::shared().copyToClipboard(image->object);
    default: return 0;
    }
}

int KpxThreadPause(int pause) {
    loader().pause(pause != 0);
    return 1;
}
