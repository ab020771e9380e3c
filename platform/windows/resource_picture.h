// A picture as it lies in a resource library: coverage from 0 to 255 for each scale, coloured when it is loaded.
#pragma once

#include <optional>
#include <span>
#include <string>

#include "platform/base/types.h"
#include "platform/graphics/pixels.h"

struct ResourcePicture {
    enum Kind : uint8_t { Toolbar = 1, Icon = 2, Drawn = 3, Cursor = 4 };
    Kind kind = Icon;
    std::string color; // a name of tokens.ini; of a drawn picture: what the style draws; of a cursor: "x,y"
    int width = 0, height = 0;
    std::span<const uint8_t> coverage; // rows from the top
};

std::optional<ResourcePicture> readResourcePicture(std::span<const uint8_t> bytes, int dpi); // nothing when damaged

// 32 bits with alpha; the colour is multiplied by it.
Pixels colorCoverage(const ResourcePicture& picture, COLORREF color);
