// GIF files frame after frame.
#pragma once

#include "imaging/codecs/gif_extensions.h"
#include "imaging/core/codec.h"

class GifReader {
public:
    // Throws KxlError::wrongFormat. With records the blocks of FrameRecords are read too.
    GifReader(ByteStream& from, bool withRecords);

    // An image with all that belongs to it. Damaged frames keep the rows so far. Empty behind the last one.
    OwnedImage next();
    bool hasLostRows() const { return lostRows; } // of any frame
    // Without a picture; false behind the last one.
    bool skipNext();
    // What stands behind the last frame is about all of them.
    void finish(HIMAGE first);

    int screenWidth() const { return screen.screenWidth; }
    int screenHeight() const { return screen.screenHeight; }
    struct Frame {
        int left = 0, top = 0, width = 0, height = 0;
        int colorBits = 0;
        bool interlaced = false, transparent = false; // transparent: one of its colours is
    };
    const Frame& frame() const { return current; } // the last one

private:
    bool findFrame();
    void readExtension();
    std::array<RGBQUAD, 256> readColors(int bits);

    ByteStream& from;
    const bool withRecords;
    AnimFrameExtra screen, extra; // of all frames, of the next one
    int transparentIndex = -1;
    bool lostRows = false;
    GifApplicationData data;
    std::array<RGBQUAD, 256> globalColors{}, colors{};
    int globalBits = 0;
    Frame current;
};

// Puts a frame behind the last one of an animation.
void linkFrame(HIMAGE first, HIMAGE last, OwnedImage frame);
