// How much memory a picture takes, with one unit.
#pragma once

#include <cstdint>
#include <string>

std::string FormatByteSizeShort(uint64_t bytes); // "8.29 MB"
