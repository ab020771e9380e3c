#include "graphic_filters/driver_support/operation_comment.h"

#include "platform/base/reader.h"

namespace {
constexpr uint32_t mark = 0x4F504647; // "GFPO"
enum LayerFlags { Visible = 1, Locked = 2 };

void put(Bytes& bytes, uint32_t value) {
    for (int shift = 0; shift < 32; shift += 8)
        bytes.push_back(uint8_t(value >> shift));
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
    Bytes bytes;
    put(bytes, mark);
    put(bytes, uint32_t(operation.element));
    if (const int* number = std::get_if<int>(&operation.payload)) put(bytes, uint32_t(*number));
    if (const auto* layer = std::get_if<Layer>(&operation.payload)) {
        put(bytes, uint32_t(layer->id));
        put(bytes, (layer->isVisible ? Visible : 0) | (layer->isLocked ? Locked : 0));
        bytes.insert(bytes.end(), layer->name.begin(), layer->name.end());
    }
    if (const auto* data = std::get_if<Bytes>(&operation.payload))
        bytes.insert(bytes.end(), data->begin(), data->end());
    return bytes;
}

std::optional<Operation> operationOf(std::span<const uint8_t> comment) {
    ByteReader in(comment);
    if (in.u32() != mark) return std::nullopt;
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
        layer.isVisible = flags & Visible;
        layer.isLocked = flags & Locked;
        layer.name = in.text(in.left());
        operation.payload = std::move(layer);
        break;
    }
    case Element::EndSource:
    case Element::EndLayer: break;
    default: return std::nullopt;
    }
    if (in.failed()) return std::nullopt;
    return operation;
}
