// Writes GIF files frame by frame.
#pragma once

#include "imaging/core/codec.h"
#include "imaging/core/frame_extra.h"

struct GifFrame {
    const PixelMemory& pixels; // up to 8 bits
    const AnimFrameExtra& extra;
    int transparentIndex = -1;
    bool interlaced = false;
    bool ownColors = false; // writes a colour table for this frame, since its colours differ from the file's
    int codeBits = 0;       // bits of an index; 0: the depth of the pixels
};

class GifWriter {
public:
    GifWriter(ByteStream& to, SIZE screen, std::span<const RGBQUAD> colors, int colorBits, int background,
              int loopCount);
    // The delays of animated frames are written even if they are 0.
    enum Timing { still, animated };
    void put(const GifFrame& frame, Timing timing, const Transfer& transfer);
    // Both texts belong to the whole animation; the titles of the frames are separated by |.
    void finish(const std::string& titles, const std::string& animationText);

private:
    void putColors(std::span<const RGBQUAD> colors, int bits);
    ByteStream& to;
};

// The highest index in use plus 1, and the bits of a colour table for so many colours.
int usedColors(const PixelMemory& pixels);
int colorTableBits(int count); // 1 to 8

// An image in a form that GIF files can hold: one palette index may be transparent; other transparent pixels are laid
// over white. The caller has to reduce pictures of more than 8 bits.
struct GifPicture {
    Pixels pixels;
    int transparentIndex = -1;
};
GifPicture gifPictureOf(const ReadLock& image);
