/*
 * Estimates the memory that paint events hold, as the size of the objects plus the capacity of
 * their larger buffers, by which PageRecorder limits its batches.
 */
#include "graphic_filters/import/psimport/paint_events.h"

namespace {
size_t bytesOf(const Cells& picture) {
    return picture.photograph ? picture.photograph->byteCount() : picture.data.capacity();
}
} // namespace

size_t bytesOf(const Value& value) {
    size_t bytes = sizeof value + value.text.capacity();
    for (const Value& item : value.items)
        bytes += bytesOf(item);
    return bytes;
}

size_t bytesOf(const Outline& path) { return path.points.capacity() * sizeof(RealPoint) + path.steps.capacity(); }

size_t bytesOf(const PaintEvent& event) {
    // An event holds one alternative, so at most one of these lines sets `more`. Glyphs, clips and
    // patterns behind plain pointers aren't counted.
    size_t more = 0;
    if (const auto* fill = std::get_if<FillEvent>(&event)) more = bytesOf(fill->path);
    if (const auto* stroke = std::get_if<StrokeEvent>(&event)) more = bytesOf(stroke->path);
    if (const auto* text = std::get_if<TextEvent>(&event)) more = text->glyphs.capacity() * sizeof(PlacedGlyph);
    if (const auto* image = std::get_if<ImageEvent>(&event)) more = bytesOf(*image->cells);
    if (const auto* gradient = std::get_if<GradientEvent>(&event)) more = bytesOf(*gradient->shading);
    return sizeof event + more;
}
