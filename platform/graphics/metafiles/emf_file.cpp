#include "platform/graphics/metafiles/emf_file.h"

#include "platform/base/reader.h"

static RECT readRect(ByteReader& in) {
    const int left = in.i32(), top = in.i32(), right = in.i32(), bottom = in.i32();
    return {left, top, right, bottom};
}

std::optional<EmfHeader> readEmfHeader(std::span<const uint8_t> bits) {
    constexpr size_t smallest = 88;
    ByteReader in(bits);
    const uint32_t type = in.u32(), size = in.u32();
    if (type != uint32_t(Emf::Header) || size < smallest || size > bits.size()) return std::nullopt;
    EmfHeader header;
    header.bounds = readRect(in);
    header.frame = readRect(in);
    if (in.u32() != emfSignature) return std::nullopt;
    in.skip(12);
    header.handleCount = in.u16();
    in.skip(14);
    header.device.cx = in.i32();
    header.device.cy = in.i32();
    header.millimeters.cx = in.i32();
    header.millimeters.cy = in.i32();
    if (header.device.cx <= 0 || header.device.cy <= 0 || header.millimeters.cx <= 0 || header.millimeters.cy <= 0)
        return std::nullopt;
    return header;
}

std::optional<MetaRecord> nextEmfRecord(std::span<const uint8_t>& bits) {
    ByteReader in(bits);
    const uint32_t function = in.u32(), size = in.u32();
    if (in.failed() || size < emfRecordHead || size > bits.size() || function == uint32_t(Emf::End))
        return std::nullopt;
    const MetaRecord record{function, bits.subspan(emfRecordHead, size - emfRecordHead)};
    bits = bits.subspan(size);
    return record;
}
