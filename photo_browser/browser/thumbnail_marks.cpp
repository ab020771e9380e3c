/*
 * Decides which marks an item gets and which rectangles they occupy on its picture; it draws
 * nothing. The shortcut mark stands in the lower left corner, the others in a line from the upper
 * left. Sizes come from the skin's images, and without a skin the list is empty.
 */
#include "photo_browser/browser/thumbnail_marks.h"

#include "imaging/core/images.h"

std::vector<ThumbnailMark> GetMarkSlots(const KpxItemInfo& info, const RECT& picture) {
    std::vector<ThumbnailMark> marks;
    const CSkin* skin = GetAppSkin();
    if (!skin) return marks;
    const auto sizeOf = [&](SkinMark kind) {
        const HIMAGE image = skin->GetMark(kind);
        // A mark that the skin has no image for gets the size zero, so it is left out and takes no
        // space in the line.
        return image ? SIZE{KBLWidth(image), KBLHeight(image)} : SIZE{};
    };
    const auto add = [&](bool has, SkinMark kind, int x, int y) {
        const SIZE size = sizeOf(kind);
        if (has && size.cx > 0) marks.push_back({kind, {x, y, x + size.cx, y + size.cy}});
    };
    add(info.isShortcut, SkinMark::Shortcut, picture.left, picture.bottom - sizeOf(SkinMark::Shortcut).cy);
    int x = picture.left;
    add(info.hasShotData, SkinMark::CameraData, x, picture.top);
    // Advances whether or not the item has the mark. If the camera mark is 12 pixels wide, the
    // description mark starts at left + 12 even on a picture without shot data.
    x += sizeOf(SkinMark::CameraData).cx;
    add(info.hasText, SkinMark::Description, x, picture.top);
    x += sizeOf(SkinMark::Description).cx;
    add(info.hasAudio, SkinMark::Audio, x, picture.top);
    return marks;
}
