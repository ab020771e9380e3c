// Text with its looks for other programs, as RTF.
#pragma once

#include <span>

#include "v3_engine/texts/text_content.h"

std::string toRichText(std::span<const CV3TextChar> characters); // "" without any
