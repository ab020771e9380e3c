/*
 * Reads and writes layers and pages, with one function for both directions. The order of the calls
 * is therefore the order of the fields in the file and must not change.
 */
#include "v3_engine/document/page.h"

#include <algorithm>

#include "v3_engine/base/archive.h"
#include "v3_engine/document/names.h"

namespace {
// Inside CV3Page the name `layers` means its member, which hides this one.
const PersistentClass<CV3Layer> layers("layer");
const PersistentClass<CV3Page> pages("page");
} // namespace

void CV3Layer::Exchange(CV3Archive& archive, uint32_t) {
    archive.List(objects, archive.context.selectedOnly ? CV3ObjectNode::selected : 0);
    exchangeLayerName(archive, settings.name);
    archive.Flag(settings.isVisible);
    archive.Flag(settings.isLocked);
    archive.Flag(settings.isPrintable);
}

void CV3Page::Exchange(CV3Archive& archive, uint32_t version) {
    archive.List(layers);
    // Written in place of the guides when only the selection is saved, so that a list still stands
    // at this position.
    CV3List<CV3GuideBase> none;
    archive.List(!archive.IsLoading() && archive.context.selectedOnly ? none : guides);
    archive.Value(value);
    archive.Flag(hasArea);
    if (version >= 1) return area.Exchange(archive);
    int32_t old[7] = {}; // an unknown number, the rectangle, another unknown number, the flag
    // The area is set only if Block() returns true.
    if (archive.Block(old, sizeof old)) area = {withinReach(RECT{old[1], old[2], old[3], old[4]}), uint32_t(old[6])};
}

void CV3PageArea::Exchange(CV3Archive& archive) {
    // Stored as it lies in memory, so the layout of the structure is part of the format.
    archive.Block(this, sizeof *this);
    if (archive.IsLoading()) rect = withinReach(rect);
}

// Returns the first match, or null. The list keeps ownership.
CV3LayerNode* CV3Page::FindLayer(std::string_view name) const {
    const auto found = std::ranges::find_if(layers, [&](const auto& node) { return (*node)->settings.name == name; });
    return found == layers.end() ? nullptr : found->get();
}
