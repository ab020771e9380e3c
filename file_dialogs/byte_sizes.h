// Formats the memory that a picture needs, in a single unit.
#pragma once

#include <cstdint>
#include <string>

std::string FormatByteSizeShort(uint64_t bytes); // "8.29 MB"
