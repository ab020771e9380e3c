// The directory of a picture in a TIFF file.
#pragma once

#include <array>
#include <span>
#include <vector>

#include "graphic_filters/driver_support/operation.h"
#include "platform/base/reader.h"
#include "platform/base/result.h"

struct TiffPicture {
    enum Photometric { WhiteIsZero, BlackIsZero, Rgb, Palette, Mask, Separated };
    enum Compression { Plain = 1, Huffman = 2, Fax3 = 3, Fax4 = 4, Lzw = 5, PackBits = 32773 };
    enum Unit { None = 1, Inch = 2, Centimeter = 3 };

    int width = 0, height = 0;
    int bitsPerSample = 1, samples = 1;
    int photometric = BlackIsZero, compression = Plain, predictor = 1;
    bool isPlanar = false, isBitReversed = false, isTiled = false;
    bool isTwoDimensional = false; // Fax3 only
    int tileWidth = 0, stripRows = 0;
    double xResolution = 0, yResolution = 0; // 0: unknown
    int unit = Inch;
    std::vector<uint32_t> offsets;  // of all strips or tiles, plane by plane
    std::vector<uint16_t> colorMap; // all reds, then the greens, then the blues

    int planes() const { return isPlanar ? samples : 1; }
    int planeBits() const { return isPlanar ? bitsPerSample : bitsPerSample * samples; }         // for each pixel
    size_t rowBytes(int pixels) const { return (size_t(pixels) * size_t(planeBits()) + 7) / 8; } // of a plane
};

class TiffFile {
public:
    // The caller keeps the ownership of the bytes.
    explicit TiffFile(std::span<const uint8_t> bytes);
    int error() const { return headerError; } // an error in the file header

    bool hasNext() const { return next != 0 && next < bytes.size(); }
    // After an error, the next picture can still be read.
    Result<TiffPicture> readNext();
    size_t count() const; // the number of pictures

private:
    struct Entry;
    Entry readEntry(ByteReader& in) const;
    int apply(TiffPicture& picture, const Entry& entry) const;

    std::span<const uint8_t> bytes;
    bool isBigEndian = false;
    int headerError = 0;
    uint32_t next = 0;
    std::vector<uint32_t> visited;
};
