// The extensions of GIF files: texts, and FrameRecords in the suite's own application blocks.
#pragma once

#include <string>
#include <string_view>

#include "imaging/codecs/gif_lzw.h"
#include "imaging/core/frame_extra.h"

enum GifLabel : int { gifPlainText = 0x01, gifControl = 0xF9, gifComment = 0xFE, gifApplication = 0xFF };

// Data from application blocks. read() is to be called after the identifier of a block was read, and ignores unknown
// ones.
struct GifApplicationData {
    int loopCount = -1;
    std::string titles; // of all frames, separated by |
    FrameRecords records;
    void read(GifBlocks& blocks, std::string_view identifier);
};
std::string readGifText(GifBlocks& blocks);

void writeGifBlocks(ByteStream& to, std::string_view bytes); // doesn't write the empty block at the end
void writeGifComment(ByteStream& to, const std::string& text);
void writeGifLoop(ByteStream& to, int count);
void writeGifTitles(ByteStream& to, const std::string& titles);
void writeGifRecords(ByteStream& to, const FrameRecords& records);
