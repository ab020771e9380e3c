// Saves pages as picture files.
#pragma once

#include <span>
#include <string>

class CV3DocData;

// The arguments of the command "page". Returns false after a failure.
extern const char pageUsage[];
bool writePage(const std::string& file, const CV3DocData& drawing, std::span<const std::string> words);
