// The properties of an animation frame. They belong to its image; copies of an image only share the snapshot, which is
// never modified.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "platform/graphics/gdi.h"
#include "platform/graphics/pixels.h"

// Records of other applications that the library only copies from file to file. The numbers have the same order as in
// the file.
struct FrameTextRecord {
    std::array<uint8_t, 144> values{}; // contains a font description at offset 28
    std::string text;
};
struct FrameControlRecord {
    std::array<int32_t, 24> values{};
    std::optional<std::string> first, second; // `first` is limited to 255 bytes
};
struct FrameVectorRecord {
    std::array<int32_t, 24> values{};
    std::vector<uint8_t> metafile; // the bits of an enhanced metafile
};
struct FrameImageRecord {
    std::array<int32_t, 6> values{};
    std::array<std::vector<uint8_t>, 4> blocks;
    std::vector<uint32_t> array; // belongs to blocks[3]
};

struct FrameRecords {
    std::optional<FrameTextRecord> text;
    std::optional<FrameControlRecord> control;
    std::optional<FrameVectorRecord> vector;
    std::optional<FrameImageRecord> image;
};

struct AnimFrameExtra {
    int screenWidth = 0, screenHeight = 0; // of the whole animation
    int left = 0, top = 0;                 // the position on that screen
    int delay = 0;                         // hundredths of a second
    int disposal = 0;   // before the next frame: 2 = clears to the background, 3 = restores the pixels below this frame
    int loopCount = -1; // 0 = endless, -1 = not set in the file
    std::string comment, frameTitle;
    std::string animationText; // a description of the whole animation
    FrameRecords records;

    // How to dispose of the frame that was drawn last. Stored in the first frame of the animation.
    struct Pending {
        int disposal = 0;
        RECT rect{}; // the area of that frame
        Pixels snapshot;
    } pending;
};
