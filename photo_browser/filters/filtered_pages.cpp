#include "photo_browser/filters/filtered_pages.h"

#include "imaging/core/image_info.h"
#include "imaging/core/pages.h"
#include "imaging/core/special_data.h"
#include "imaging/effects/image_header.h"
#include "photo_browser/filters/filter_page.h"

namespace {
OwnedImage filtered(CFilterPage& filter, HIMAGE image) {
    OwnedImage colored;
    if (KBLbpp(image) != 24) colored.reset(KblMakeTrueColor(image));
    HIMAGE made = 0;
    filter.ApplyToImage(colored ? colored.get() : image, &made, 1);
    OwnedImage result(made);
    if (!result) return result;
    KblTransferFormatData(image, made);
    KblTransferExifData(image, made);
    if (filter.StripMetadata()) KblDropExifAndSpecialData(made);
    return result;
}
} // namespace

OwnedImage FilteredPages(CFilterPage& filter, HIMAGE image) {
    OwnedImage joined;
    for (int number = 1; number <= KblGetPageCount(image); ++number) {
        OwnedImage next = filtered(filter, KblGetPage(image, number));
        if (!next) return {};
        if (number == 1)
            joined = std::move(next);
        else if (KblAddPage(joined.get(), next.get(), number - 1))
            next.release(); // belongs to the first one
        else
            return {};
    }
    return joined;
}
