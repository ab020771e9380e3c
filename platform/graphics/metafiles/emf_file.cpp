#include "platform/graphics/metafiles/emf_file.h"

#include <algorithm>
#include <cstdlib>

#include "platform/base/reader.h"

static RECT readRect(ByteReader& in) {
    const int left = in.i32(), top = in.i32(), right = in.i32(), bottom = in.i32();
    return {left, top, right, bottom};
}

// Returns the exact size of the reference device if the file contains a plausible one. Office programs store a device
// as small as the picture, so rounding to whole millimetres would change the picture's size.
static int micrometers(int millimeters, int exact) {
    const int64_t rounded = int64_t(millimeters) * 1000;
    if (exact > 0 && std::abs(exact - rounded) <= 1000) return exact;
    return int(std::clamp<int64_t>(rounded, 0, INT32_MAX));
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
    const int millimeters[] = {in.i32(), in.i32()};
    if (size >= emfHeaderBytes) in.skip(12);
    const int exact[] = {size >= emfHeaderBytes ? in.i32() : 0, size >= emfHeaderBytes ? in.i32() : 0};
    header.micrometers = {micrometers(millimeters[0], exact[0]), micrometers(millimeters[1], exact[1])};
    // For a horizontal or vertical line, one side of the device can be 0 pixels long. Then pixels are assumed to be
    // square.
    if (header.device.cx == 0) {
        header.device.cx = header.device.cy;
        header.micrometers.cx = header.micrometers.cy;
    }
    if (header.device.cy == 0) {
        header.device.cy = header.device.cx;
        header.micrometers.cy = header.micrometers.cx;
    }
    if (header.device.cx <= 0 || header.device.cy <= 0 || header.micrometers.cx <= 0 || header.micrometers.cy <= 0)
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
