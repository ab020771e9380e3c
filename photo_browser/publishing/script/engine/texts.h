// Converts texts between scripts, which use UTF-16, and the suite, which uses UTF-8. File names may contain any bytes,
// so a byte that isn't valid UTF-8 becomes a lone low surrogate and is restored on the way back.
#pragma once

#include <string>
#include <string_view>

std::u16string scriptText(std::string_view text);
std::string nativeText(std::u16string_view text);
