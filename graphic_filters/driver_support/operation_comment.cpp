/*
 * Turns operations into marked byte comments and back. commentOf starts a mark with the element
 * number and appends whatever payload the operation holds; operationOf checks the sign, reads the
 * element number and lets it choose how the rest is read. Both must keep the same field order,
 * because nothing in the bytes names the fields. operationOf also reads gradient elements, which
 * isComment does not count as comments.
 */
#include "graphic_filters/driver_support/operation_comment.h"

#include "common/picture_marks.h"
#include "platform/base/bytes.h"
#include "platform/base/reader.h"

namespace {
// Reads a number, a count, then that many positions and one colour more: a count of 2 is followed
// by two positions and three colours.
Stops stopsOf(ByteReader& in) {
    constexpr double whole = 65536;
    Stops stops{in.i32()};
    const size_t count = in.u32();
    if (count > in.left() / 4) {
        // Asking for more than is left makes the reader fail, so operationOf returns nothing and a
        // huge count does not reach the loops.
        in.skip(in.left() + 1);
        return stops;
    }
    // Positions are parts of 65536: 32768 becomes 0.5.
    for (size_t i = 0; i < count; ++i)
        stops.positions.push_back(in.u32() / whole);
    for (size_t i = 0; i <= count; ++i)
        stops.colors.push_back(ColorValue::rgb(in.u32()));
    return stops;
}
} // namespace

bool isComment(const Operation& operation) {
    switch (operation.element) {
    case Element::BeginSource:
    case Element::SourceData:
    case Element::EndSource:
    case Element::BeginLayer:
    case Element::EndLayer:
    case Element::LayerAttributes: return true;
    default: return false;
    }
}

Bytes commentOf(const Operation& operation) {
    PictureMark mark{PictureMark::Kind(operation.element)};
    if (const int* number = std::get_if<int>(&operation.payload)) mark << uint32_t(*number);
    if (const auto* layer = std::get_if<Layer>(&operation.payload)) {
        uint32_t flags = 0;
        if (layer->isVisible) flags |= PictureMark::Visible;
        if (layer->isLocked) flags |= PictureMark::Locked;
        mark << uint32_t(layer->id) << flags << layer->name;
    }
    if (const auto* data = std::get_if<Bytes>(&operation.payload)) mark << asText(*data);
    return mark.data();
}

std::optional<Operation> operationOf(std::span<const uint8_t> comment) {
    ByteReader in(comment);
    if (in.u32() != PictureMark::sign) return std::nullopt;
    Operation operation{Element(in.u32())};
    switch (operation.element) {
    case Element::BeginSource: operation.payload = in.i32(); break;
    case Element::SourceData: {
        const auto data = in.bytes(in.left());
        operation.payload = Bytes(data.begin(), data.end());
        break;
    }
    case Element::BeginLayer:
    case Element::LayerAttributes: {
        Layer layer{in.i32()};
        const uint32_t flags = in.u32();
        layer.isVisible = flags & PictureMark::Visible;
        layer.isLocked = flags & PictureMark::Locked;
        // The name has no stored length and takes all bytes that remain, so it must stay the last
        // field on both sides.
        layer.name = in.text(in.left());
        operation.payload = std::move(layer);
        break;
    }
    case Element::GradientCenter: {
        const int x = in.i32(), y = in.i32();
        operation.payload = Numbers{x, y, in.i32()};
        break;
    }
    case Element::GradientAngle: operation.payload = in.i32(); break;
    case Element::GradientStops: operation.payload = stopsOf(in); break;
    case Element::GradientKind: operation.payload = Setting{in.i32(), 1}; break;
    case Element::EndSource:
    case Element::EndLayer: break;
    default: return std::nullopt;
    }
    // One check here covers the reads of every case, so no half-read payload is returned.
    if (in.failed()) return std::nullopt;
    return operation;
}
