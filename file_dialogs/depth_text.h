// Returns "256 colours" for 8 bits.
#pragma once

#include <string>

std::string depthText(int bitsPerPixel);
