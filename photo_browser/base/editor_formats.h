// The image types that an editor can open. All others are shown in the viewer only.
#pragma once

#include "browser_core/folders.h"
#include "browser_core/formats.h"

constexpr bool CanEditorOpenImageType(int type) { // type: KpxImageType
    return type == KpxBitmap || type == KpxDrawing || type == KpxAnimatedGif || type == KpxFlic;
}
inline bool CanEditorOpenImageType(KpxFolder folder, KpxItem item) {
    return CanEditorOpenImageType(KpxFolderGetImageType(folder, item));
}
