// Phones put a map of lights, further views or a film behind a photograph, and its packet of texts says so. In a file
// without them, other programs would look for bytes that aren't there.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

// Behind the picture in the file that is written.
enum class Behind { nothing, film, all };

// Photographs with a depth map may hold the whole picture as it was taken, in their packet of texts. It goes when the
// pixels change, since it would show what was cropped away or covered, and stays when the photograph is only turned.
enum class Originals { go, stay };

// Takes small copies and what else is announced out of a packet, and nothing more. Whatever stands in front of it
// stays, and so does a damaged one.
void dropAnnouncements(std::vector<uint8_t>& packet, Behind behind, Originals originals = Originals::go);

constexpr std::string_view lightMapMark("urn:iso:std:iso:ts:21496:-1"); // a JPEG segment that announces such a map
