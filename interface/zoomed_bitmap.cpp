#include "interface/zoomed_bitmap.h"

void PaintZoomedBitmap(HDC, HIMAGE, const ZoomedView&, ZoomedPart&, const ZoomedStep&) {}
