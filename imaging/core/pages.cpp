/*
 * Keeps the further pages of a file in a list inside its first image, so page n is entry n - 2.
 * Changing the first page means moving that list to another image, whose handle the caller has to
 * use from then on. Pages that drop out are held in variables declared before the locks, since
 * locals are destroyed in reverse order and the images are then deleted after unlocking.
 */
#include "imaging/core/pages.h"

#include <algorithm>

#include "imaging/core/errors.h"
#include "imaging/core/image_info.h"
#include "imaging/core/image_store.h"

namespace {
using Pages = std::vector<OwnedImage>;

void keepFileData(HIMAGE from, HIMAGE to) {
    KblTransferFormatData(from, to);
    KblTransferExifData(from, to);
}

// Moves the list of pages. The previous pages of `to` are deleted after the locks have been released.
bool movePages(HIMAGE to, HIMAGE from) {
    Pages old;
    WriteLock target(to), source(from);
    if (!target || !source) return false;
    // The inner exchange empties the source, the outer one hands the target's former pages to
    // `old`.
    old = std::exchange(target->pages, std::exchange(source->pages, {}));
    return true;
}
} // namespace

int KblGetPageCount(HIMAGE image) {
    return kxlExported([&] {
        ReadLock reading(image);
        return reading ? int(reading->pages.size()) + 1 : 0;
    });
}

HIMAGE KblGetPage(HIMAGE image, int page) {
    return kxlExported([&]() -> HIMAGE {
        if (!image || page < 0) return 0;
        // 0 and 1 both mean the image itself.
        if (page < 2) return image;
        ReadLock reading(image);
        // With 3 further pages, the valid numbers end at 4, which is entry 2.
        return reading && size_t(page) < reading->pages.size() + 2 ? reading->pages[size_t(page) - 2].get() : 0;
    });
}

int KblTransferPages(HIMAGE to, HIMAGE from) {
    return kxlExported([&] { return to && from && to != from && movePages(to, from) ? 1 : 0; });
}

HIMAGE KblAddPage(HIMAGE image, HIMAGE page, int position) {
    return kxlExported([&]() -> HIMAGE {
        if (!image || !page || image == page) return 0;
        // The new page takes over the list and the former first page is then inserted as its
        // second. Adding X at 0 to A, B, C gives X, A, B, C.
        if (position <= 0) {
            if (!movePages(page, image)) return 0;
            std::swap(image, page);
            position = 1;
        }
        WriteLock writing(image);
        if (!writing || !ReadLock(page)) return 0;
        Pages& pages = writing->pages;
        // Positions behind the end append the page.
        const size_t index = std::min(size_t(position) - 1, pages.size());
        pages.insert(pages.begin() + ptrdiff_t(index), OwnedImage(page));
        return image;
    });
}

HIMAGE KblReplacePage(HIMAGE image, HIMAGE page, int position) {
    return kxlExported([&]() -> HIMAGE {
        if (!image || !page || image == page || position < 0) return 0;
        if (position < 2) {
            if (!movePages(page, image)) return 0;
            // Has to come before the release, as it reads from the old image.
            keepFileData(image, page);
            ReleaseImage(image);
            return page;
        }
        const HIMAGE old = KblGetPage(image, position);
        // A page can't replace itself: the list would end up owning an image that has just been
        // deleted.
        if (!old || old == page) return 0;
        keepFileData(old, page);
        // What the user has changed is no copy of another page any more, and must be saved.
        WriteLock(page)->format.flags &= ~reducedCopy;
        OwnedImage replaced;
        WriteLock writing(image);
        // Checked again, because the list wasn't locked after KblGetPage().
        if (!writing || size_t(position) >= writing->pages.size() + 2) return 0;
        replaced = std::exchange(writing->pages[size_t(position) - 2], OwnedImage(page));
        return image;
    });
}

HIMAGE KblDeletePage(HIMAGE image, int position) {
    return kxlExported([&]() -> HIMAGE {
        if (!image || position < 0) return 0;
        OwnedImage deleted;
        {
            WriteLock writing(image);
            if (!writing) return 0;
            Pages& pages = writing->pages;
            if (position < 2 && pages.empty()) {
                deleted.reset(image);
                return 0;
            }
            // To delete the first page, the second is taken out of the list and becomes the first.
            // From A, B, C, B is taken, receives C, and A is released.
            const size_t index = position < 2 ? 0 : size_t(position) - 2;
            if (index >= pages.size()) return 0;
            deleted = std::move(pages[index]);
            pages.erase(pages.begin() + ptrdiff_t(index));
        }
        if (position >= 2) return image;
        const HIMAGE first = deleted.release();
        if (!movePages(first, image)) {
            // Puts the second page back in its place, so that the file is unchanged after the
            // failure.
            KblAddPage(image, first, 1);
            return 0;
        }
        ReleaseImage(image);
        return first;
    });
}
