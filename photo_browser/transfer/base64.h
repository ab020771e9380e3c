// Bytes as letters, digits and two signs.
#pragma once

#include <optional>
#include <string>
#include <string_view>

std::string Base64EncodeText(std::string_view bytes); // one line
// Blanks and line ends may stand anywhere. Nothing: it is no such text.
std::optional<std::string> Base64Decode(std::string_view text);
