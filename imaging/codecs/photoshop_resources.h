// The resources that Photoshop and other programs store with a picture, a sequence of numbered blocks: keywords, paths
// and a thumbnail. JPEG and TIFF files contain the blocks as they are, PNG files as text.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

struct PhotoshopResource {
    uint16_t id = 0;
    std::string_view all, data; // all: including number and name
    bool isThumbnail() const;
};
constexpr uint16_t recordsId = 0x0404; // IPTC records

std::vector<PhotoshopResource> resourcesIn(std::string_view bytes); // stops at the first data that aren't a resource

struct IptcRecord {
    int group = 0, field = 0;
    std::string_view all, data; // all: including the numbers
    bool isPreview() const;
};
std::vector<IptcRecord> iptcRecordsIn(std::string_view bytes); // stops at the first data that aren't a record

// To be called with resources or IPTC records if the pixels have changed: removes thumbnails, which would still show
// the old ones. False: there are none.
bool dropThumbnails(std::vector<uint8_t>& data);
