// What Photoshop and others keep beside a picture, as numbered blocks one after the other: keywords, paths and a small
// copy of the picture. JPEG and TIFF files hold these blocks as they are, PNG files as text.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

struct PhotoshopResource {
    uint16_t id = 0;
    std::string_view all, data; // all: with number and name
    bool isThumbnail() const;
};
constexpr uint16_t recordsId = 0x0404; // IPTC records

std::vector<PhotoshopResource> resourcesIn(std::string_view bytes); // up to where something else stands
// For new pixels: the small copy would still show the old ones. False: there is none.
bool dropThumbnails(std::vector<uint8_t>& resources);
