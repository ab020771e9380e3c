/*
 * Reads a photograph completely and discards the result, only to find out whether it can be read.
 * JPEG data are checked down to the coefficients, TIFF data by decoding every tile or strip of
 * each page; other formats pass unchecked.
 */
#include "imaging/metadata/damage.h"

#include "imaging/codecs/jpeg_library.h"
#include "imaging/codecs/tiff_library.h"
#include "imaging/core/formats.h"

namespace {
void checkJpeg(ByteStream& file) {
    const Transfer transfer(Transfer::save);
    JpegDecoder jpeg(file, transfer);
    jpeg.readHeader();
    jpeg.errors.run([&] { jpeg_read_coefficients(&jpeg.info); });
    // The decoder can finish in spite of damaged data, so finishing alone proves nothing.
    if (jpeg.errors.lostData) throw KxlError::damaged;
}

void checkTiff(ByteStream& file) {
    const TiffHandle tiff(file, TiffHandle::read);
    do {
        const bool tiled = TIFFIsTiled(tiff);
        std::vector<uint8_t> part(size_t(tiled ? TIFFTileSize64(tiff) : TIFFStripSize64(tiff)));
        const uint32_t count = tiled ? TIFFNumberOfTiles(tiff) : TIFFNumberOfStrips(tiff);
        const auto read = tiled ? TIFFReadEncodedTile : TIFFReadEncodedStrip;
        for (uint32_t i = 0; i < count; ++i)
            if (read(tiff, i, part.data(), tmsize_t(part.size())) < 0) throw KxlError::damaged;
    } while (TIFFReadDirectory(tiff));
}
} // namespace

void checkDamage(const std::string& path, int format) {
    FileStream file(path);
    if (format == jpegFormat) checkJpeg(file);
    if (format == tiffFormat) checkTiff(file);
}
