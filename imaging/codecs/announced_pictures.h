// Phones append a gain map, further views or a film to a photograph, and announce them in its XMP packet. If a new file
// lacks them, the announcements must be removed, or other programs look for data that don't exist.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "platform/base/types.h"

// The data that follow the picture in the new file; all: further pictures and a film.
enum class Behind { nothing, film, pictures, all };
constexpr bool holdsAny(Behind behind, Behind wanted) { return (int(behind) & int(wanted)) != 0; }

// The XMP packet of photographs with a depth map can contain the whole original picture. It must be removed when the
// pixels change, or it would show parts that were cropped away or covered. It stays if the photograph was only turned.
enum class Originals { go, stay };

// Removes thumbnails, and announcements of data that the new file lacks, from an XMP packet. The rest stays unchanged,
// and so do data before the packet and damaged packets. Also removes the announcement of a panorama if the picture no
// longer has its shape, since viewers would wrap a detail around the whole sphere; not if the size is 0.
void dropAnnouncements(std::vector<uint8_t>& packet, SIZE size, Behind behind, Originals originals = Originals::go);

// Removes the lists of former versions and steps of work, and the settings of raw converters, from an XMP packet that
// is too long for a JPEG segment.
void dropHistory(std::vector<uint8_t>& packet);

// Updates the lengths of further pictures that an XMP packet lists. Both are in the order of the file. The packet stays
// unchanged if it would become too long for a JPEG segment.
struct ChangedSize {
    size_t before, now;
};
void changeSizes(std::vector<uint8_t>& packet, std::span<const ChangedSize> sizes);

// Marks the JPEG segment that announces a gain map.
constexpr std::string_view lightMapMark("urn:iso:std:iso:ts:21496:-1");
