// Phones append a gain map, further views or a film to a photograph, and announce them in its XMP packet. If a new file
// lacks them, the announcements must be removed, or other programs look for data that don't exist.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

// The data that follow the picture in the new file.
enum class Behind { nothing, film, all };

// Photographs with a depth map may hold the whole picture as it was taken, in their packet of texts. It goes when the
// pixels change, since it would show what was cropped away or covered, and stays when the photograph is only turned.
enum class Originals { go, stay };

// Takes small copies and what else is announced out of a packet, and nothing more. Whatever stands in front of it
// stays, and so does a damaged one.
void dropAnnouncements(std::vector<uint8_t>& packet, Behind behind, Originals originals = Originals::go);

// Marks the JPEG segment that announces a gain map.
constexpr std::string_view lightMapMark("urn:iso:std:iso:ts:21496:-1");
