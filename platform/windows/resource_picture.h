// A picture as stored in resource libraries: its coverage from 0 to 255 for each scale. The colour is applied when it
// is loaded.
#pragma once

#include <optional>
#include <span>
#include <string>

#include "platform/base/types.h"
#include "platform/graphics/pixels.h"

struct ResourcePicture {
    enum Kind : uint8_t { Toolbar = 1, Icon = 2, Drawn = 3, Cursor = 4 };
    Kind kind = Icon;
    // A name from tokens.ini; for pictures drawn by code their name; for cursors the hot spot as "x,y".
    std::string color;
    int width = 0, height = 0;
    std::span<const uint8_t> coverage; // rows from the top
};

// Empty if the bytes are damaged.
std::optional<ResourcePicture> readResourcePicture(std::span<const uint8_t> bytes, int dpi);

// Gives 32 bits per pixel, premultiplied.
Pixels colorCoverage(const ResourcePicture& picture, COLORREF color);
