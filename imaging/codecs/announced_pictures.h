// Phones put a map of lights, further views or a film behind a photograph, and its packet of texts says so. In a file
// without them, other programs would look for bytes that aren't there.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

// Behind the picture in the file that is written.
enum class Behind { nothing, film, all };

// Takes small copies and what else is announced out of a packet, and nothing more. Whatever stands in front of it
// stays, and so does a damaged one.
void dropAnnouncements(std::vector<uint8_t>& packet, Behind behind);
void blankThumbnails(std::span<uint8_t> packet); // only them, without moving what lies behind

constexpr std::string_view lightMapMark("urn:iso:std:iso:ts:21496:-1"); // a JPEG segment that announces such a map
