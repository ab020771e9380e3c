// For copies within one bitmap, which would otherwise read pixels that they have just overwritten.
#pragma once

#include "platform/graphics/copy.h"

bool shareMemory(const Bitmap& a, const Bitmap& b);

// Copies the source rows and makes `copy` read from there. The returned memory must exist as long as `copy` is used.
std::vector<uint8_t> takeSnapshot(BlockCopy& copy);
