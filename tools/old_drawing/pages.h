// Pages as files.
#pragma once

#include <span>
#include <string>

class CV3DocData;

// The words behind "page". False: it failed.
extern const char pageUsage[];
bool writePage(const std::string& file, const CV3DocData& drawing, std::span<const std::string> words);
