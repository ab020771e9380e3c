#include "browser_core/folders/item_filter.h"

#include <algorithm>

#include "browser_core/folders/wildcard.h"
#include "browser_core/thumbnails/file_kind.h"
#include "platform/base/path.h"
#include "platform/base/searched_text.h"
#include "platform/base/text.h"
#include "platform/base/time.h"

ItemFilter::ItemFilter(const KpxAdvFilter& filter)
    : classMask(filter.classMask)
    , extensions(filter.extensions ? filter.extensions->extensions : "")
    , namePattern(searchedText(filter.namePattern ? filter.namePattern : ""))
    , description(filter.description)
    , author(filter.author)
    , comment(filter.comment)
    , keywords(filter.keywords)
    , options{filter.caseSensitive != 0, filter.wholeWords != 0}
    , dateKind(filter.dateKind)
    , sizeCondition(filter.sizeCondition)
    , sizeLimit(filter.sizeLimit) {
    if (filter.hasFrom) from = filter.from;
    if (filter.hasTo) to = filter.to;
}

bool ItemFilter::passes(const ItemData& item) const {
    std::optional<PictureTexts> texts; // shared by passesDate() and passesTexts()
    return passesClass(item) && passesName(item.path.empty() ? item.displayName() : path::fileName(item.path)) &&
           passesSize(item) && passesDate(item, texts) && passesTexts(item, texts);
}

bool ItemFilter::passesClass(const ItemData& item) const {
    if (item.target().empty()) return classMask & (item.isFolder ? KpxVirtualFolders : KpxVirtualItems);
    if (item.isFolder) return classMask & KpxFolders;
    if (readsTypes()) {
        const bool isBitmap =
            item.imageType == KpxBitmap || item.imageType == KpxUnseenGif || item.imageType == KpxAnimatedGif;
        const int32_t own = isBitmap                       ? KpxBitmapFiles
                            : item.imageType == KpxDrawing ? KpxDrawingFiles
                            : item.imageType == KpxFlic    ? KpxFlicFiles
                                                           : KpxOtherFiles;
        if (!(classMask & own)) return false;
    }
    return extensions.empty() || isListed(lowerText(path::extension(item.target())), extensions);
}

bool ItemFilter::passesName(const std::string& name) const {
    if (namePattern.empty()) return true;
    const bool hasSigns = namePattern.find_first_of("*?[") != namePattern.npos;
    if (hasSigns && name.find_first_of("*?[") == name.npos) return matchesWildcard(namePattern, name);
    return findNoCase(searchedText(name), namePattern) != name.npos || matchesWildcard(namePattern, name);
}

bool ItemFilter::passesSize(const ItemData& item) const {
    return sizeCondition == 1 ? item.size >= sizeLimit : sizeCondition == 2 ? item.size <= sizeLimit : true;
}

bool ItemFilter::passesDate(const ItemData& item, std::optional<PictureTexts>& texts) const {
    if (!from && !to) return true;
    const bool isCreated = dateKind == KpxDateCreated || dateKind == KpxDatePictureTaken;
    FILETIME time = isCreated ? item.created : dateKind == KpxDateAccessed ? item.accessed : item.written;
    // Copying a file sets the creation time, but keeps the time of the last change.
    if (dateKind == KpxDatePictureTaken) time = std::min(time, item.written);
    if ((dateKind == KpxDatePictureChanged || dateKind == KpxDatePictureTaken) && !item.isFolder) {
        texts = readPictureTexts(item.target(), SoundNotes::Ignored);
        const FILETIME own = !texts ? FILETIME() : isCreated ? texts->taken : texts->changed;
        if (own.ticks) time = own;
    }
    time = FileTimeToLocalFileTime(time); // the limits are in local time
    return (!from || *from <= time) && (!to || time <= *to);
}

bool ItemFilter::passesTexts(const ItemData& item, std::optional<PictureTexts>& texts) const {
    if (description.empty() && author.empty() && comment.empty() && keywords.empty()) return true;
    if (item.isFolder) return false;
    if (!texts) texts = readPictureTexts(item.target(), SoundNotes::Ignored);
    return texts && texts->indicators.text && description.matches(texts->description, options) &&
           author.matches(texts->author, options) && comment.matches(texts->comment, options) &&
           keywords.matches(texts->keywords, options);
}
