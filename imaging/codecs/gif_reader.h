// Reads GIF files frame by frame.
#pragma once

#include "imaging/codecs/gif_extensions.h"
#include "imaging/core/codec.h"

class GifReader {
public:
    // Throws KxlError::wrongFormat. withRecords: also reads the blocks of FrameRecords.
    GifReader(ByteStream& from, bool withRecords);

    // Returns the next frame with its transparency and animation data, or an empty image after the last one. Damaged
    // frames contain the rows up to the damage.
    OwnedImage next();
    bool hasLostRows() const { return lostRows; } // whether any frame so far was damaged
    // Skips a frame without decoding it; false after the last one.
    bool skipNext();
    // To be called after the last frame: stores the data that belong to the whole animation in its first frame.
    void finish(HIMAGE first);

    int screenWidth() const { return screen.screenWidth; }
    int screenHeight() const { return screen.screenHeight; }
    struct Frame {
        int left = 0, top = 0, width = 0, height = 0;
        int colorBits = 0;
        bool interlaced = false, transparent = false; // transparent: has a transparent colour
    };
    const Frame& frame() const { return current; } // the frame that was read or skipped last

private:
    bool findFrame();
    void readExtension();
    std::array<RGBQUAD, 256> readColors(int bits);

    ByteStream& from;
    const bool withRecords;
    AnimFrameExtra screen, extra; // data of all frames, and of the next one
    int transparentIndex = -1;
    bool lostRows = false;
    GifApplicationData data;
    std::array<RGBQUAD, 256> globalColors{}, colors{};
    int globalBits = 0;
    Frame current;
};

// Appends a frame to an animation whose last frame is `last`.
void linkFrame(HIMAGE first, HIMAGE last, OwnedImage frame);
