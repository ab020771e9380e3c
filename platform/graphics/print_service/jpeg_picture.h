// Takes metadata out of photographs, since readers of a PDF file aren't meant to get them.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

// Returns the JPEG file with nothing but its pixels, their colour profile and what decoders need: without camera data,
// texts, thumbnails, and films or pictures behind the photograph.
std::vector<uint8_t> pictureOnly(std::span<const uint8_t> jpeg);
