// Pictures in a TIFF file, each with a directory of its own in front of its data.
#pragma once

#include <memory>

#include "graphic_filters/export/encoders/encoder.h"
#include "graphic_filters/framework/export_settings.h"
#include "graphic_filters/framework/output_file.h"

// How the pixels of a format lie in the file.
struct PixelLayout {
    int bits, samples; // of a pixel, and how many there are
    bool hasColorTable;
    int bitsPerPixel() const { return bits * samples; }
};
PixelLayout layoutOf(PixelFormat format);

struct TiffImage {
    int width = 0, height = 0;
    int dotsPerInchX = 0, dotsPerInchY = 0;
    PixelFormat pixels = PixelFormat::TrueColor;
    RasterCompression compression = RasterCompression::None; // that of faxes only for black and white
    ImagePartition partition = ImagePartition::Strips;
    std::vector<COLORREF> colors = {}; // of formats with a table
};

class TiffWriter {
public:
    explicit TiffWriter(OutputFile& output)
        : output(output) {}

    bool hasRoomFor(const TiffImage& image) const; // files end at 4 GB
    // Each gives 0 or an error. All rows follow, from the top, without padding; in black and white ones are white.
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
    uint64_t nextDirectory = 0; // where its place is told

    TiffImage image;
    size_t rowBytes = 0;
    int partRows = 0, rows = 0; // rows: those that came
    std::unique_ptr<Encoder> encoder;
    PackedBytes packed;
    std::vector<uint8_t> tileRows; // as wide as whole tiles
    std::vector<Part> parts;
    uint64_t partStarts = 0, partLengths = 0; // where they are told
};
