/*
 * Turns page operations into the state that drivers need for their output. The begin handlers
 * switch `mode`, so that gathers() diverts the following operations into one shared gatherer; the
 * end handlers return to the picture body and either paint the joined outline or store it as a
 * region. Stored regions can then be switched on as nested clips.
 */
#include "graphic_filters/framework/page_driver.h"

void PageDriver::forgetLooks() {
    // The colour mode survives the reset. The old table entries stay too, but with hasIndexed
    // false the next table may replace them for shapes.
    const int colorMode = attributes.colorMode;
    attributes = {};
    attributes.colorMode = colorMode;
    hasIndexed = hasBackground = false;
}

void PageDriver::takeExtent(const Operation& operation) {
    if (const auto* points = std::get_if<Points>(&operation.payload); points && points->size() == 2)
        extent = {points->front(), points->back()};
}

void PageDriver::takeUnit(const Operation& operation) {
    // An unknown mode leaves the previous unit in force.
    const auto* wanted = std::get_if<ViewportUnit>(&operation.payload);
    if (wanted && wanted->mode >= 0 && wanted->mode <= 2) unit = *wanted;
}

void PageDriver::takeBackground(const Operation& operation) {
    const auto* color = std::get_if<ColorValue>(&operation.payload);
    if (!color) return;
    indexed[0] = translated(rgbOf(*color, {}), colors());
    hasBackground = true;
}

// The first colour table of a page is used for its shapes, and the latest one for pictures.
void PageDriver::takeColors(const Operation& operation) {
    const auto* table = std::get_if<Colors>(&operation.payload);
    if (!table || table->first < 0) return;
    // A table with first = 2 and three colours sets entries 2, 3 and 4; those beyond the end of
    // the palette are dropped.
    for (size_t i = 0; i < table->colors.size() && size_t(table->first) + i < palette.size(); ++i) {
        const COLORREF color = translated(rgbOf(table->colors[i], {}), colors());
        palette[size_t(table->first) + i] = color;
        if (!hasIndexed) indexed[size_t(table->first) + i] = color;
    }
    hasIndexed = true;
}

ColorValue PageDriver::fillColor() const {
    const FillAttributes& fill = attributes.fill;
    // Blended interiors are reduced to the colour of their first stop, for uses that need a single
    // colour.
    const bool isBlended = fill.interior == Interior::Interpolated || fill.interior == Interior::Gradient;
    return isBlended && !fill.gradient.stops.colors.empty() ? fill.gradient.stops.colors[0] : fill.color;
}

LineAttributes PageDriver::edgeAsLine() const {
    const EdgeAttributes& edge = attributes.edge;
    return {.type = edge.type,
            .width = edge.width,
            .color = edge.color,
            .join = edge.join,
            .miterLimit = attributes.line.miterLimit,
            .startCap = attributes.line.startCap,
            .endCap = attributes.line.startCap};
}

bool PageDriver::gathers(const Operation& operation) {
    if (mode == PictureBody) return false;
    gathered.add(operation);
    return true;
}

void PageDriver::beginFigure(const Operation&) {
    gathered.clear();
    mode = InFigure;
}

void PageDriver::endFigure(const Operation&) {
    mode = PictureBody;
    gathered.closeContour();
    if (!gathered.outline.isEmpty()) paintFigure(gathered.outline);
}

void PageDriver::beginRegion(const Operation& operation) {
    const int* index = std::get_if<int>(&operation.payload);
    if (!index || mode != PictureBody) return;
    // The clip has to end before its outline is replaced.
    unclip(*index);
    region = *index;
    gathered.clear();
    mode = InRegion;
}

void PageDriver::endRegion(const Operation&) {
    if (mode != InRegion) return;
    mode = PictureBody;
    gathered.closeContour();
    // The fill rule is stored with the outline, because the attributes may have changed when the
    // region is used.
    regions[region] = {std::move(gathered.outline), isWinding()};
    gathered.clear();
}

void PageDriver::switchRegion(const Operation& operation) {
    constexpr int off = 1;
    const auto* wanted = std::get_if<RegionSwitch>(&operation.payload);
    if (!wanted || mode != PictureBody || !regions.contains(wanted->index)) return;
    // Switching on an active region first ends its clip, so it becomes the innermost one instead
    // of being nested twice.
    unclip(wanted->index);
    if (wanted->indicator == off) return;
    clips.push_back(wanted->index);
    clipTo(wanted->index);
}
