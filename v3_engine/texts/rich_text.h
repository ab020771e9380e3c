// Converts text with its styles to RTF, for other programs.
#pragma once

#include <span>

#include "v3_engine/texts/text_content.h"

std::string toRichText(std::span<const CV3TextChar> characters); // "" if there are no characters
