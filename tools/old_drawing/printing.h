// Prints pages.
#pragma once

#include <span>
#include <string>

#include "platform/base/types.h"

class CV3DocData;

// The arguments of the command "print".
extern const char printUsage[];
HRESULT printDrawing(const std::string& file, const CV3DocData& drawing, std::span<const std::string> words);
