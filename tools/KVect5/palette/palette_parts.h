// The parts of the palette, from top to bottom.
#pragma once

#include "tools/KVect5/palette/palette_page.h"

std::vector<std::unique_ptr<PalettePage>> makePaletteParts();
