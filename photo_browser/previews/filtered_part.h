// Applies a filter to the part of a picture that a pane shows. Any thread.
#pragma once

#include "interface/zoomed_bitmap.h"
#include "photo_browser/previews/preview_filter.h"

struct FilteredPart {
    PreviewFilter::Reach reach = PreviewFilter::Pixels;
    ZoomedView view;
    ZoomedPart plain;    // the unfiltered part; can be used again until the view changes
    ZoomedPart filtered; // for PreviewFilter::Picture: the whole result, reduced by its scale
};

// Runs the filter without further changes. Returns early if a stop is requested.
OwnedImage RunFilter(const PreviewFilter& filter, HIMAGE part, float scale, const std::stop_token& stop);

// view: the position of the whole picture in the pane. plain: the unfiltered part of an earlier result, which saves
// reducing the picture again.
FilteredPart FilterPart(HIMAGE picture, const ZoomedView& view, ZoomedPart plain, const PreviewFilter& filter,
                        const std::stop_token& stop);
