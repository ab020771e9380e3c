#include "browser_core/folders/item.h"

#include "platform/base/path.h"
#include "platform/base/text.h"

const char* ItemData::displayName() const {
    if (!otherName.empty() || path.empty()) return otherName.c_str();
    const size_t slash = path.rfind('/');
    return path.c_str() + (slash == path.npos ? 0 : slash + 1);
}

void ItemData::setDisplayName(std::string name) {
    otherName.clear();
    if (name != displayName()) otherName = std::move(name);
}

bool ItemData::isChangedFrom(const ItemData& before) const {
    // Ignores the access time, which changes when the preview is made. A GIF whose frames were counted by
    // KpxFolderGetImageType() isn't a changed one, either.
    const bool sameType =
        imageType == before.imageType || (imageType == KpxUnseenGif && !before.isTypeByName &&
                                          (before.imageType == KpxBitmap || before.imageType == KpxAnimatedGif));
    return !sameType || isFolder != before.isFolder || hasSubFolders != before.hasSubFolders ||
           isAlbum != before.isAlbum || size != before.size || written != before.written || created != before.created ||
           path != before.path || linkTarget != before.linkTarget || otherName != before.otherName;
}
