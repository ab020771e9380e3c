/*
 * Picks the function that builds the shown object by the type of the loaded file, and hands it
 * only the part of the loaded data that this type uses. Types without a case give null.
 */
#include "photo_browser/viewer/shown_item.h"

#include "photo_browser/viewer/shown_kinds.h"

std::unique_ptr<ShownItem> MakeShownItem(const KpxLoadedImage& loaded, const std::string& path,
                                         const ShownItemOptions& options) {
    switch (loaded.type) {
    case KpxBitmap: return ShowBitmap(loaded.image, loaded.wholeSize, options);
    case KpxDrawing: return ShowDrawing(loaded.object, options);
    case KpxAnimatedGif: return ShowAnimatedGif(loaded.image);
    case KpxFlic: return ShowFlic(static_cast<FLICSTREAM*>(loaded.flic));
    case KpxAudio: return ShowAudio(loaded.object, path);
    case KpxVideo: return ShowVideo(loaded.object, options);
    default: return nullptr;
    }
}
