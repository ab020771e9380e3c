/*
 * Finds the records in the bytes of a metafile. openWmf() reads the headers, then walks through
 * the records with nextWmfRecord(), which cuts them off the front of a span; what remains shows
 * where the usable ones end. The `records` of the result point into the caller's bytes, which must
 * outlive them.
 */
#include "platform/graphics/metafiles/wmf_file.h"

#include <cstdlib>

#include "platform/base/reader.h"

std::optional<MetaRecord> nextWmfRecord(std::span<const uint8_t>& records) {
    ByteReader in(records);
    const size_t bytes = size_t(in.u32()) * 2;
    const uint16_t function = in.u16();
    // The size includes the head, so a smaller one would wrap the subtraction below. On failure
    // `records` stays unchanged, and openWmf() looks there for the end record.
    if (in.failed() || bytes < wmfRecordHead || bytes > records.size() || function == uint16_t(Wmf::End))
        return std::nullopt;
    const MetaRecord record{function, records.subspan(wmfRecordHead, bytes - wmfRecordHead)};
    records = records.subspan(bytes);
    return record;
}

std::optional<WmfFile> openWmf(std::span<const uint8_t> bits) {
    WmfFile file;
    ByteReader in(bits);
    if (in.u32() == wmfPlacementKey) {
        in.skip(2);
        const int left = in.i16(), top = in.i16(), right = in.i16(), bottom = in.i16();
        if (left != right && top != bottom) file.placement = RECT{left, top, right, bottom};
        file.unitsPerInch = in.u16();
        in.seek(wmfPlacementBytes);
    } else {
        in.seek(0);
    }
    const size_t start = in.position();
    const int type = in.u16(), headerWords = in.u16();
    in.skip(6);
    file.objectCount = in.u16();
    in.seek(start + wmfHeaderBytes);
    if (in.failed() || (type != 1 && type != 2) || headerWords != wmfHeaderBytes / 2) return std::nullopt;

    const std::span<const uint8_t> all = bits.subspan(in.position());
    std::span<const uint8_t> left = all;
    while (const auto record = nextWmfRecord(left)) {
        if (record->function != uint32_t(Wmf::SetWindowExt) || file.window != SIZE()) continue;
        ByteReader size(record->parameters);
        const int height = size.i16(), width = size.i16();
        file.window = {std::abs(width), std::abs(height)};
    }
    file.records = all.first(all.size() - left.size());
    ByteReader last(left);
    // A file without records is still valid if a proper end follows, such as size 3 in the last 6
    // bytes: 3 <= 6 / 2.
    const bool ends = last.u32() <= left.size() / 2 && last.u16() == uint16_t(Wmf::End) && !last.failed();
    if (file.records.empty() && !ends) return std::nullopt;
    return file;
}
