// Changes the styles of existing letters.
#pragma once

#include <memory>
#include <span>

#include "v3_engine/texts/text_content.h"

// The parts of a style that are to be changed. The values are part of the interface for other programs.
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

uint32_t differentParts(const CV3TextStyle& one, const CV3TextStyle& other); // the alignment isn't compared
CV3TextStyle restyled(CV3TextStyle style, const CV3TextStyle& like, uint32_t parts);
// The letters stay the same, also if the new font has another character set.
void restyle(std::span<CV3TextChar> characters, const std::shared_ptr<CV3TextStyles>& styles, const CV3TextStyle& like,
             uint32_t parts);
