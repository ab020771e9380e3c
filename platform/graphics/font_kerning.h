// Kerning: pairs of letters that a font moves closer together or apart.
#pragma once

#include <cstdint>
#include <vector>

#include "platform/graphics/font_face.h"

struct KerningPair {
    uint32_t first = 0, second = 0; // characters
    int units = 0;                  // design units, negative = closer
};

// For the letters, digits and punctuation of European alphabets and the space; sorted. Read once for each face.
const std::vector<KerningPair>& kerningOf(const FontFace& face);
