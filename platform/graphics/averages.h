// For copies that make pictures smaller: the nearest pixels alone would turn fine patterns into coarse false ones.
#pragma once

#include "platform/graphics/copy.h"

// If the copy makes a picture smaller, calculates the `visible` part of the result, each pixel as the average of those
// it covers, and makes `copy` read from there, with 32 bits. The returned memory must exist as long as `copy` is used.
std::vector<uint8_t> takeAverages(BlockCopy& copy, const RECT& visible);
