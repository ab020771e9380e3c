// The order of texts in English and wherever the user's language isn't installed.
#pragma once

#include <string>
#include <string_view>

// Keys that compare byte by byte: letters decide first, then accents, then case with small letters in front.
std::string plainOrderKey(std::string_view text);
