/*
 * Splits Photoshop resources and IPTC records into blocks and removes previews from them. Both
 * parsers go from block to block while the mark at the beginning fits, and return what they have
 * found up to there. Their results are views into the caller's bytes, which have to outlive them
 * unchanged. dropThumbnails uses both parsers and calls itself for the records inside a resource.
 */
#include "imaging/codecs/photoshop_resources.h"

#include <algorithm>
#include <utility>

#include "imaging/codecs/foreign_texts.h"
#include "platform/base/bytes.h"
#include "platform/base/reader.h"

bool PhotoshopResource::isThumbnail() const {
    constexpr uint16_t withBlueFirst = 0x0409, usual = 0x040C;
    return id == withBlueFirst || id == usual;
}

// The lengths of name and data are padded to even numbers.
std::vector<PhotoshopResource> resourcesIn(std::string_view bytes) {
    // Depends on the program that has written the resource.
    constexpr std::string_view marks[] = {"8BIM", "MeSa", "PHUT", "AgHg", "DCSR"};
    std::vector<PhotoshopResource> found;
    ByteReader reader(asBytes(bytes), true);
    while (std::ranges::find(marks, bytes.substr(reader.position(), 4)) != std::end(marks)) {
        const size_t begin = reader.position();
        reader.skip(4);
        PhotoshopResource resource{.id = reader.u16()};
        const size_t name = reader.u8();
        // The byte with the length counts too: an empty name takes 2 bytes, a name of 3 letters
        // takes 4.
        reader.skip(name + (name + 1) % 2);
        resource.data = reader.text(reader.u32());
        // A resource that is cut off isn't returned.
        if (reader.failed()) break;
        // The last resource may lack its padding.
        if (reader.left() > 0) reader.skip(resource.data.size() % 2);
        resource.all = bytes.substr(begin, reader.position() - begin);
        found.push_back(resource);
    }
    return found;
}

bool IptcRecord::isPreview() const { return group == 2 && field >= 200 && field <= 202; } // with its format

std::vector<IptcRecord> iptcRecordsIn(std::string_view bytes) {
    constexpr int mark = 0x1C;
    constexpr size_t longRecord = 0x8000; // the other bits tell how many bytes contain the length
    std::vector<IptcRecord> found;
    ByteReader reader(asBytes(bytes), true);
    while (reader.u8() == mark) {
        const size_t begin = reader.position() - 1;
        IptcRecord record{.group = reader.u8(), .field = reader.u8()};
        size_t size = reader.u16();
        // Example: 0x8002 means that the next 2 bytes contain the size, and 1 0 gives 256. size is
        // set to 0 before they are added.
        if (size >= longRecord)
            for (size_t left = std::exchange(size, 0) - longRecord; left > 0 && !reader.failed(); --left)
                size = size << 8 | reader.u8();
        if (reader.failed()) break;
        record.data = reader.text(std::min(size, reader.left())); // the last record may be truncated
        record.all = bytes.substr(begin, reader.position() - begin);
        found.push_back(record);
    }
    return found;
}

bool dropThumbnails(std::vector<uint8_t>& data) {
    const std::string_view all = asText(data);
    std::vector<uint8_t> rest;
    size_t at = 0; // everything before it is copied or replaced
    // Parts have to come in the order of the data, since everything between the previous part and
    // this one is copied.
    const auto replace = [&](std::string_view part, const std::vector<uint8_t>& by) {
        const size_t begin = size_t(part.data() - all.data());
        rest.insert(rest.end(), data.begin() + ptrdiff_t(at), data.begin() + ptrdiff_t(begin));
        rest.insert(rest.end(), by.begin(), by.end());
        at = begin + part.size();
    };
    // The data are either records or resources. The other parser finds nothing, because its mark
    // doesn't fit.
    for (const IptcRecord& record : iptcRecordsIn(all))
        if (record.isPreview()) replace(record.all, {});
    for (const PhotoshopResource& resource : resourcesIn(all)) {
        std::vector<uint8_t> records;
        if (resource.id == recordsId) records.assign(resource.data.begin(), resource.data.end());
        // A thumbnail is dropped as a whole. Records that have lost their previews are put into a
        // new resource, or dropped with it if none are left.
        if (resource.isThumbnail() || dropThumbnails(records))
            replace(resource.all, records.empty() ? records : resourceOf(records));
    }
    // Any replaced part ends behind position 0, so 0 means that there was none.
    if (at == 0) return false;
    rest.insert(rest.end(), data.begin() + ptrdiff_t(at), data.end());
    // Not earlier, as the views used above point into the old data.
    data = std::move(rest);
    return true;
}
