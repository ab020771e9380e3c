// Formats file sizes.
#pragma once

#include <cstdint>
#include <string>

#pragma GCC visibility push(default)
std::string FormatFileSize(int64_t bytes);          // "8.4 MB"
std::string FormatByteCountGrouped(uint64_t value); // "25 795 379 bytes"
#pragma GCC visibility pop
