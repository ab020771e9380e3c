// The PostScript name of an installed font, for example "Inter-SemiBoldItalic".
#pragma once

#include <string>

#include "platform/graphics/text.h"

#pragma GCC visibility push(default)

std::string GetPostScriptName(const LOGFONT& font); // "" if the family isn't installed and is replaced by another one

#pragma GCC visibility pop
