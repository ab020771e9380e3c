// Reads any bytes as a TIFF file.
#include "graphic_filters/import/tiffimport/tiff_pixels.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const std::span bytes(data, size);
    TiffFile file(bytes);
    while (file.hasNext())
        if (const auto picture = file.readNext()) readTiffPixels(*picture, bytes, [](int, int) { return 0; });
    return 0;
}
