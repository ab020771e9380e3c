// Updates the Exif data of a rotated photograph in place, so that all other data stay as the camera has written them.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

struct TurnedPicture {
    int width = 0, height = 0;
    bool upright = false;              // the pixels are stored upright now
    bool onItsSide = false;            // width and height were swapped, so the resolutions are swapped as well
    std::vector<uint8_t> newThumbnail; // replaces the old one; empty: removes the old one
};

// The data must begin with "Exif", 0, 0. Data that can't be interpreted don't change.
std::vector<uint8_t> turnedExif(std::span<const uint8_t> block, const TurnedPicture& picture);
