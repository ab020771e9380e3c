// Operations on regions that only metafiles need.
#pragma once

#include <span>

#include "platform/graphics/gdi.h"

HRGN createRegionOf(std::span<const RECT> rects);
HBRUSH createNullBrush();
HRGN toDeviceRegion(HDC dc, HRGN region); // converts from logical units to device pixels
bool invertRegion(HDC dc, HRGN region);
bool frameRegion(HDC dc, HRGN region, HBRUSH brush, SIZE thickness);
