// Names that people change. What they saw and got back may have stood for bytes that are no text.
#pragma once

#include <string>
#include <string_view>

#pragma GCC visibility push(default)
// The name with its new text. What was left in it keeps its bytes.
std::string editedName(std::string_view name, std::string_view text);
#pragma GCC visibility pop
