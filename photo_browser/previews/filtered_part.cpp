/*
 * Reduces or cuts out the visible part of a picture, unless the caller passes one that is still
 * valid, and runs the filter on it under a stop token.
 */
#include "photo_browser/previews/filtered_part.h"

#include "imaging/core/image_sources.h"
#include "imaging/effects/stopping.h"

OwnedImage RunFilter(const PreviewFilter& filter, HIMAGE part, float scale, const std::stop_token& stop) {
    const StoppableEffects stoppable(stop);
    return OwnedImage(filter.run(part, scale, stop));
}

FilteredPart FilterPart(HIMAGE picture, const ZoomedView& view, ZoomedPart plain, const PreviewFilter& filter,
                        const std::stop_token& stop) {
    FilteredPart part{.reach = filter.reach, .view = view, .plain = std::move(plain)};
    if (part.plain.stale) part.plain = MakeZoomedPart(picture, view);
    const HIMAGE source = part.plain.image.get();
    if (!source || stop.stop_requested()) return part;
    OwnedImage result = RunFilter(filter, source, part.plain.scale, stop);
    // A filter that returns no image leaves the part unchanged, so a copy of the unfiltered pixels
    // is shown.
    if (!result) result = OwnedImage(KBLCreateImageFrom(source, true));
    part.filtered = {std::move(result), part.plain.place, part.plain.scale, false};
    return part;
}
