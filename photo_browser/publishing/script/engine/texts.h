// Texts between scripts, which count in 16 bits, and the suite. File names may hold any bytes, so a byte that is no
// UTF-8 crosses as a lone low surrogate and comes back as it was.
#pragma once

#include <string>
#include <string_view>

std::u16string scriptText(std::string_view text);
std::string nativeText(std::u16string_view text);
