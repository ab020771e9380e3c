// For copies within one bitmap, which would read what they have just written.
#pragma once

#include "platform/graphics/copy.h"

bool shareMemory(const Bitmap& a, const Bitmap& b);

// The rows of the copy's source in memory of their own; the copy reads from there as long as it exists.
std::vector<uint8_t> takeSnapshot(BlockCopy& copy);
