// What a filter makes of the part of a picture that a pane shows. Runs on any thread.
#pragma once

#include "interface/zoomed_bitmap.h"
#include "photo_browser/previews/preview_filter.h"

struct FilteredPart {
    PreviewFilter::Reach reach = PreviewFilter::Pixels;
    ZoomedView view;
    ZoomedPart plain;    // what the filter got: stays good until the view changes
    ZoomedPart filtered; // with the reach Picture the whole result, reduced by its scale
};

// As the filter gives it. Ends soon when it is asked to.
OwnedImage RunFilter(const PreviewFilter& filter, HIMAGE part, float scale, const std::stop_token& stop);

// The view tells where the whole picture stands in the pane. The plain part of an earlier answer saves reducing it
// again.
FilteredPart FilterPart(HIMAGE picture, const ZoomedView& view, ZoomedPart plain, const PreviewFilter& filter,
                        const std::stop_token& stop);
