// The options for saving a drawing as a picture. Size, resolution, depth and compression are kept consistent with each
// other and with the format.
#pragma once

#include <string>

#include "common/file_dialogs.h"
#include "imaging/core/formats.h"

// One method, combined with any switches.
enum Compression : int {
    NoCompression = 1,
    RunLengths = 2,
    PackedCompression = 4,
    FaxCompression = 8,
    JpegCompression = 16,
    CmykColors = 0x40,
    InterlacedPicture = 0x80,
    CompressionSwitches = CmykColors | InterlacedPicture
};

class BitmapExport {
public:
    explicit BitmapExport(const tagBMPEXPORTOPTIONS& asked);

    static constexpr int smallestSide = 10, largestSide = 9999, lowestResolution = 10, highestResolution = 2500;
    static constexpr int lowestQuality = 5, highestQuality = 100;

    tagBMPEXPORTOPTIONS record; // members without a setter can be changed directly

    void setFormat(int format);
    void setDepth(int bpp);
    int method() const { return record.compress & ~CompressionSwitches; }
    bool offersDepth(int bpp) const { return choices(bpp) != 0; }
    // `compression` is a method or a switch.
    bool offers(int compression) const { return choices(record.bpp) & compression; }
    bool offersTransparency() const;

    void setResolution(int dpi);
    void setWidth(int pixels);
    void setHeight(int pixels);
    void setQuality(int percent) { record.jpegQuality = percent; }

    int64_t memory() const; // the size of the uncompressed picture in bytes

private:
    int choices(int bpp) const { return int(abilities.optionsFor(bpp)); }
    void fitDepth();
    void preferMethod();
    void follow(int32_t& side, LONG length, int32_t& other, LONG otherLength) const;

    PictureAbilities abilities;
};
