// Reads the Exif data of TIFF files, removes them, and adds them again.
#include "imaging/core/exif_data.h"
#include "imaging/metadata/tiff_exif.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    MemoryStream tiff;
    tiff.write(data, size);
    tiff.seek(0);
    const auto exif = readTiffExif(tiff);
    errorOf([&] { readTiffData(tiff); });
    tiff.seek(0);
    errorOf([&] { removeTiffExif(tiff); });
    tiff.seek(0);
    if (exif) errorOf([&] { addExifToTiff(tiff, *exif); });
    return 0;
}
