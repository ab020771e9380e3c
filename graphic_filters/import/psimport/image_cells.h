// Converts the pictures of PostScript documents from samples in any colour space to cells.
#pragma once

#include <optional>

#include "graphic_filters/import/psimport/paint_events.h"

// A bitmap that tells which parts of a picture are painted.
struct ImageMask {
    enum Place { InSamples = 1, BetweenRows, Before } place = Before; // where its data is stored
    int columns = 0, rows = 0;
    bool paintsOnes = false;
    Bytes data;
};

struct ImageSamples {
    int columns = 0, rows = 0;
    int bits = 8;                     // of each sample
    int components = 1;               // of each pixel
    std::vector<Bytes> sources{1};    // a single one with all components of a pixel in turn, or one for each component
    Value space;                      // the colour space; Null: the samples are a mask in their first component
    std::vector<double> decode;       // maps samples to components: two limits for each
    std::vector<double> maskedColors; // samples that aren't painted, or ranges of them
    std::optional<ImageMask> mask;

    void begin();                                              // to be called after the members above are set
    void take(std::span<const uint8_t> bytes, bool endsPiece); // pieces come from the sources in turn

    // In the most common formats, samples are converted while they come, and their source holds at most one row.
    Pixels photograph;
    int photographRows = 0;

private:
    size_t nextSource = 0;
};

// Leaves out rows from the first missing one on. Null if there are no rows, or if memory is short.
std::shared_ptr<Cells> cellsOf(const ImageSamples& samples);
