// New looks for letters that are there.
#pragma once

#include <memory>
#include <span>

#include "v3_engine/texts/text_content.h"

// What of a look is meant; callers know the numbers.
enum V3LookPart : uint32_t {
    fontFace = 1,
    fontSize = 2,
    fontWeight = 4,
    italicSlant = 8,
    underlining = 16,
    strikingOut = 32,
    letterColor = 64,
    textAlignment = 128,
    wholeLetters = 127,
};

uint32_t differentParts(const CV3TextStyle& one, const CV3TextStyle& other); // but for the alignment
CV3TextStyle restyled(CV3TextStyle style, const CV3TextStyle& like, uint32_t parts);
// They stay the same letters, also where another font has another character set.
void restyle(std::span<CV3TextChar> characters, const std::shared_ptr<CV3TextStyles>& styles, const CV3TextStyle& like,
             uint32_t parts);
