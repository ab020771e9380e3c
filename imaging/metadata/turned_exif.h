// The Exif data of a photograph that was turned, changed where they stand, so that everything else in them stays as the
// camera wrote it.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

struct TurnedPicture {
    int width = 0, height = 0;
    bool upright = false;              // the file shows it as it is to be seen
    bool onItsSide = false;            // rows were columns, so their resolutions change places
    std::vector<uint8_t> newThumbnail; // in place of the old one; empty: the old one goes
};

// The data begin with "Exif", 0, 0. What isn't understood stays as it is.
std::vector<uint8_t> turnedExif(std::span<const uint8_t> block, const TurnedPicture& picture);
