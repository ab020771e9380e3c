// GIF files, written frame after frame.
#pragma once

#include "imaging/core/codec.h"
#include "imaging/core/frame_extra.h"

struct GifFrame {
    const PixelMemory& pixels; // up to 8 bits
    const AnimFrameExtra& extra;
    int transparentIndex = -1;
    bool interlaced = false;
    bool ownColors = false; // other than those of the file
    int codeBits = 0;       // of an index; 0: as many as the pixels have
};

class GifWriter {
public:
    GifWriter(ByteStream& to, SIZE screen, std::span<const RGBQUAD> colors, int colorBits, int background,
              int loopCount);
    // An animation's frames have their times written, also when these are 0.
    enum Timing { still, animated };
    void put(const GifFrame& frame, Timing timing, const Transfer& transfer);
    // Both texts are about all frames; the titles have | between them.
    void finish(const std::string& titles, const std::string& animationText);

private:
    void putColors(std::span<const RGBQUAD> colors, int bits);
    ByteStream& to;
};

// The indices in use up to the highest, and the bits that a table for them needs.
int usedColors(const PixelMemory& pixels);
int colorTableBits(int count); // 1 to 8

// What a frame can show of an image: one palette index may be transparent, the rest of it lies over white. Deep colours
// are the caller's to reduce.
struct GifPicture {
    Pixels pixels;
    int transparentIndex = -1;
};
GifPicture gifPictureOf(const ReadLock& image);
