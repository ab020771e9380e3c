/*
 * Runs a change over the pages of a picture one by one and joins the results. FilteredPages wraps
 * the caller's change in filtered(), which works on a true-colour version of the page and then
 * brings back its format data, resolution and metadata. ChangedPages does the walking and joining,
 * and gives up at the first page that fails. The comparisons at the end whiten hidden pixels as
 * filtered() does, so that this step alone doesn't count as a difference.
 */
#include "photo_browser/filters/filtered_pages.h"

#include "imaging/codecs/color_profile.h"
#include "imaging/core/image_info.h"
#include "imaging/core/pages.h"
#include "imaging/effects/image_header.h"
#include "imaging/effects/picture_tools.h"
#include "imaging/effects/transparency.h"
#include "interface/transparent_pictures.h"

namespace {
OwnedImage filtered(const PictureChange& change, CameraData data, HIMAGE image) {
    const OwnedImage colored = InTrueColors(image);
    OwnedImage result = change(colored.get());
    if (!result) return result;
    KblWhitenHidden(result.get()); // makes files smaller
    KblTransferFormatData(image, result.get());
    KxlKeepResolution(result.get(), [&] { KblTransferExifData(image, result.get()); });
    // Has to come after the transfers above, which would bring the metadata back.
    if (data == CameraData::Drop) KblDropAllButProfile(result.get());
    return result;
}
} // namespace

std::vector<HIMAGE> PagesOf(HIMAGE image) {
    std::vector<HIMAGE> pages;
    for (int number = 1; number <= KblGetPageCount(image); ++number) {
        const HIMAGE page = KblGetPage(image, number);
        tagKxlFormatInfo format;
        KxlGetFormatInfo(page, format);
        // Page 1 stays even if it is marked as a reduced copy, so a picture with pages never gives
        // an empty list.
        if (number == 1 || !(format.flags & reducedCopy)) pages.push_back(page);
    }
    return pages;
}

OwnedImage FilteredPages(const PictureChange& change, CameraData data, HIMAGE image) {
    return ChangedPages(image, [&](HIMAGE page) { return filtered(change, data, page); });
}

OwnedImage ChangedPages(HIMAGE image, const PictureChange& change) {
    OwnedImage joined;
    for (int number = 1; number <= KblGetPageCount(image); ++number) {
        OwnedImage next = change(KblGetPage(image, number));
        // Leaving here also frees the pages joined so far, since `joined` owns them.
        if (!next) return {};
        if (number == 1)
            joined = std::move(next);
        else if (KblAddPage(joined.get(), next.get(), number - 1))
            next.release(); // `joined` owns it now
        else
            return {};
    }
    return joined;
}

bool IsSamePage(HIMAGE page, HIMAGE other) {
    // Equal pages are done here, without the cost of two conversions.
    if (KBLCompareImages(page, other)) return true;
    const OwnedImage colored = InTrueColors(page), otherColored = InTrueColors(other);
    for (const OwnedImage* each : {&colored, &otherColored})
        KblWhitenHidden(each->get());
    return KBLCompareImages(colored.get(), otherColored.get());
}

bool ShowsTheSame(HIMAGE before, HIMAGE filtered) {
    const int count = KblGetPageCount(before);
    if (!filtered || KblGetPageCount(filtered) != count) return false;
    for (int number = 1; number <= count; ++number)
        if (!IsSamePage(KblGetPage(before, number), KblGetPage(filtered, number))) return false;
    return true;
}
