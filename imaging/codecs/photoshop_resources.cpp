#include "imaging/codecs/photoshop_resources.h"

#include <algorithm>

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
        reader.skip(name + (name + 1) % 2);
        resource.data = reader.text(reader.u32());
        if (reader.failed()) break;
        if (reader.left() > 0) reader.skip(resource.data.size() % 2);
        resource.all = bytes.substr(begin, reader.position() - begin);
        found.push_back(resource);
    }
    return found;
}

bool dropThumbnails(std::vector<uint8_t>& resources) {
    const std::string_view all = asText(resources);
    std::vector<uint8_t> rest;
    size_t at = 0;
    for (const PhotoshopResource& resource : resourcesIn(all)) {
        if (!resource.isThumbnail()) continue;
        const size_t begin = size_t(resource.all.data() - all.data());
        rest.insert(rest.end(), resources.begin() + ptrdiff_t(at), resources.begin() + ptrdiff_t(begin));
        at = begin + resource.all.size();
    }
    if (at == 0) return false;
    rest.insert(rest.end(), resources.begin() + ptrdiff_t(at), resources.end());
    resources = std::move(rest);
    return true;
}
