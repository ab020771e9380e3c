// Writes pictures into a TIFF file, each with its directory in front of its data.
#pragma once

#include <memory>

#include "graphic_filters/export/encoders/encoder.h"
#include "graphic_filters/framework/export_settings.h"
#include "graphic_filters/framework/output_file.h"

// How the pixels of a format are stored in the file.
struct PixelLayout {
    int bits, samples; // bits of a sample, and samples of a pixel
    bool hasColorTable;
    int bitsPerPixel() const { return bits * samples; }
};
PixelLayout layoutOf(PixelFormat format);

struct TiffImage {
    int width = 0, height = 0;
    int dotsPerInchX = 0, dotsPerInchY = 0;
    PixelFormat pixels = PixelFormat::TrueColor;
    RasterCompression compression = RasterCompression::None; // fax compressions only for black and white
    ImagePartition partition = ImagePartition::Strips;
    std::vector<COLORREF> colors = {}; // for formats with a palette
};

class TiffWriter {
public:
    explicit TiffWriter(OutputFile& output)
        : output(output) {}

    bool hasRoomFor(const TiffImage& image) const; // TIFF files can't exceed 4 GB
    // Each returns 0 or an error code. After begin(), add() takes all rows from the top, without padding. In black and
    // white pictures, ones are white.
    int begin(const TiffImage& image);
    int add(const uint8_t* data, int count);
    int end();

private:
    struct Part { // a strip or tile
        uint32_t start = 0, length = 0;
    };
    void writeDirectory();
    void beginPart();
    int endPart();
    int addRow(const uint8_t* row);
    int addTiles();

    OutputFile& output;
    uint64_t nextDirectory = 0; // the position in the file where the next directory's position is written

    TiffImage image;
    size_t rowBytes = 0;
    int partRows = 0, rows = 0; // rows of the current part, and of the whole picture
    std::unique_ptr<Encoder> encoder;
    PackedBytes packed;
    std::vector<uint8_t> tileRows; // padded to the width of whole tiles
    std::vector<Part> parts;
    uint64_t partStarts = 0, partLengths = 0; // the positions in the file where they are written
};
