// Region work that only recorded drawings ask for.
#pragma once

#include <span>

#include "platform/graphics/gdi.h"

HRGN createRegionOf(std::span<const RECT> rects);
HBRUSH createNullBrush();
HRGN toDeviceRegion(HDC dc, HRGN region); // from logical units
bool invertRegion(HDC dc, HRGN region);
bool frameRegion(HDC dc, HRGN region, HBRUSH brush, SIZE thickness);
