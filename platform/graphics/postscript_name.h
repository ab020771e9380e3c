// How PostScript files call an installed font: "Inter-SemiBoldItalic".
#pragma once

#include <string>

#include "platform/graphics/text.h"

#pragma GCC visibility push(default)

std::string GetPostScriptName(const LOGFONT& font); // "": the system has no such family, and draws another one

#pragma GCC visibility pop
