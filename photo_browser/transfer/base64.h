// Encodes and decodes Base64.
#pragma once

#include <optional>
#include <string>
#include <string_view>

std::string Base64EncodeText(std::string_view bytes); // without line breaks
// Spaces and line breaks are ignored. Returns nothing if the text isn't valid.
std::optional<std::string> Base64Decode(std::string_view text);
