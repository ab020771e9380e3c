// Converts texts from files that may come from an older version: they are either UTF-8 or in the code page of that
// version.
#pragma once

#include "platform/base/text.h"

inline std::string FromOldText(std::string_view bytes) { return isUtf8(bytes) ? std::string(bytes) : toUtf8(bytes); }
