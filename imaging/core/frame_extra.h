// What a frame of an animation says about itself. An image keeps it; copies share nothing but a snapshot nobody
// changes.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "platform/graphics/gdi.h"
#include "platform/graphics/pixels.h"

// Records of other applications, which the library only carries from file to file. Their numbers lie as in the file.
struct FrameTextRecord {
    std::array<uint8_t, 144> values{}; // a font description at 28
    std::string text;
};
struct FrameControlRecord {
    std::array<int32_t, 24> values{};
    std::optional<std::string> first, second; // the first has room for 255 bytes
};
struct FrameVectorRecord {
    std::array<int32_t, 24> values{};
    std::vector<uint8_t> metafile; // the bits of an enhanced metafile
};
struct FrameImageRecord {
    std::array<int32_t, 6> values{};
    std::array<std::vector<uint8_t>, 4> blocks;
    std::vector<uint32_t> array; // belongs to the fourth block
};

struct FrameRecords {
    std::optional<FrameTextRecord> text;
    std::optional<FrameControlRecord> control;
    std::optional<FrameVectorRecord> vector;
    std::optional<FrameImageRecord> image;
};

struct AnimFrameExtra {
    int screenWidth = 0, screenHeight = 0; // of the whole animation
    int left = 0, top = 0;                 // on that screen
    int delay = 0;                         // hundredths of a second
    int disposal = 0;                      // before the next frame: 2 = to the background, 3 = to what was there before
    int loopCount = -1;                    // 0 = for ever, -1 = the file says nothing
    std::string comment, frameTitle;
    std::string animationText; // about the whole animation
    FrameRecords records;

    // What drawing the animation has left to do, kept with its first frame.
    struct Pending {
        int disposal = 0;
        RECT rect{}; // that was drawn last
        Pixels snapshot;
    } pending;
};
