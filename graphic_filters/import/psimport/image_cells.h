// Pictures of PostScript documents: samples in many colour spaces become cells of red, green and blue.
#pragma once

#include <optional>

#include "graphic_filters/import/psimport/paint_events.h"

// Which parts of a picture are painted: a picture of its own, of 1 bit.
struct ImageMask {
    enum Place { InSamples = 1, BetweenRows, Before } place = Before; // of its data
    int columns = 0, rows = 0;
    bool paintsOnes = false;
    Bytes data;
};

struct ImageSamples {
    int columns = 0, rows = 0;
    int bits = 8;                     // of each sample
    int components = 1;               // of each pixel
    std::vector<Bytes> sources{1};    // one with all components in turn, or one for each
    Value space;                      // none: a mask, whose first component says what is painted
    std::vector<double> decode;       // from samples to components, two for each
    std::vector<double> maskedColors; // samples that aren't painted, or their ranges
    std::optional<ImageMask> mask;

    void begin();                                              // all above is known
    void take(std::span<const uint8_t> bytes, bool endsPiece); // pieces come from the sources in turn

    Pixels photograph; // usual ones become pixels while they come, and their source holds no more than a row
    int photographRows = 0;

private:
    size_t nextSource = 0;
};

// Ends before the first row that never came. Nothing when no row came, or when there is no memory.
std::shared_ptr<Cells> cellsOf(const ImageSamples& samples);
