/*
 * Works out the area, lengths and reach that a filter needs from the values of its page, and finds
 * the description of a page by its id.
 */
#include "photo_browser/filters/picture_filter.h"

#include <algorithm>

#include "imaging/core/images.h"

RECT FilterCall::area() const { return {0, 0, KBLWidth(source) - 1, KBLHeight(source) - 1}; }

int FilterCall::length(int control, int least) const {
    // Rounds to the nearest whole number: 10 at scale 0.25 is 2.5 and gives 3. `least` keeps short
    // lengths from vanishing.
    return std::max(least, int(float(values[control]) * scale + 0.5F));
}

PreviewFilter::Reach ReachOf(const PictureFilter& filter, const FilterValues& values) {
    const bool all = std::ranges::any_of(filter.countsAll, [&](int control) { return values[control] != 0; });
    return all ? PreviewFilter::Picture : filter.reach;
}

const PictureFilter* FindPictureFilter(int page) {
    for (const auto* filters : {&PhotoFilters(), &ArtisticFilters()})
        if (const auto found = std::ranges::find(*filters, page, &PictureFilter::page); found != filters->end())
            return &*found;
    return nullptr;
}
