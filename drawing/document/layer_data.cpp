/*
 * Copies a layer's properties, without its objects, and writes the record that begins a layer.
 */
#include "drawing/document/layer_data.h"

#include "drawing/document/record_block.h"

void CLayerData::copyProperties(const CLayerData& other) {
    name = other.name;
    flags = other.flags;
    userValue = other.userValue;
    number = other.number;
}

HRESULT CLayerData::WriteBeginRecord(IVnxRecordSink* sink, void* context, int index) const {
    if (!sink) return E_INVALIDARG;
    constexpr uint32_t body = sizeof(tagVNXTRANSPORTHEADER), nameOffset = 12;
    // The body has three numbers of 4 bytes, then the name with one byte more than its length.
    const auto size = uint32_t(body + nameOffset + name.size() + 1);
    RecordBlock block(size);
    RecordWriter record(block.data(), recordLayerBegin, size);
    // Only these three flags go into the record; other bits stay behind.
    record.put(body, flags & (visible | locked | printable));
    record.put(body + 4, nameOffset);
    record.put(body + 8, index);
    std::memcpy(static_cast<char*>(block.data()) + body + nameOffset, name.data(), name.size());
    return sink->PutRecord(record.header(), 0, context);
}
