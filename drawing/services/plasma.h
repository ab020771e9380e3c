// Cloud-like grey textures. The same seed always creates the same texture.
#pragma once

#include "platform/base/types.h"

#pragma GCC visibility push(default)
// Returns an image with 8 bits per pixel, to be freed with KBLDeleteImage(), or 0 on failure. Tileable textures have
// matching edges.
extern "C" HIMAGE KITCreatePlasma(int width, int height, int tileable, uint8_t roughness, int seed);
#pragma GCC visibility pop
