// How much memory a picture takes, for reading.
#pragma once

#include <cstdint>
#include <string>

std::string FormatByteSizeShort(uint64_t bytes);   // "8.29 MB"
std::string FormatByteSizeGrouped(uint64_t bytes); // "8 697 360 bytes"
