// Cloud-like grey textures. The same seed gives the same texture.
#pragma once

#include "platform/base/types.h"

#pragma GCC visibility push(default)
// An image of 8 bits for KBLDeleteImage, 0 when it can't be made. Tileable ones fit to themselves on all sides.
extern "C" HIMAGE KITCreatePlasma(int width, int height, int tileable, uint8_t roughness, int seed);
#pragma GCC visibility pop
