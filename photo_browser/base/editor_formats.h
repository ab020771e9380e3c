// What an editor can open. Everything else is for the viewer.
#pragma once

#include "browser_core/folders.h"
#include "browser_core/formats.h"

constexpr bool CanEditorOpenImageType(int type) { // KpxImageType
    return type == KpxBitmap || type == KpxDrawing || type == KpxAnimatedGif || type == KpxFlic;
}
inline bool CanEditorOpenImageType(KpxFolder folder, KpxItem item) {
    return CanEditorOpenImageType(KpxFolderGetImageType(folder, item));
}
