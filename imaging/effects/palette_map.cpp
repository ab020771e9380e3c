/*
 * Provides the memory behind PaletteMap: one 16-bit entry for each of the 2^24 colours, 32 MB of
 * address space.
 */
#include "imaging/effects/palette_map.h"

#include <cstdlib>
#include <new>

void PaletteMap::Released::operator()(uint16_t* memory) const { std::free(memory); }

// calloc() is needed for its zeros, which mark colours not searched yet.
PaletteMap::PaletteMap(std::span<const RGBQUAD> palette, int transparent)
    : nearest(palette, transparent)
    , found(static_cast<uint16_t*>(std::calloc(1 << 24, sizeof(uint16_t)))) {
    if (!found) throw std::bad_alloc();
}
