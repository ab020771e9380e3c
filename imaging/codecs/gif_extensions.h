// What GIF files carry beside their pictures: texts, and the records of FrameRecords in blocks of the suite's own.
#pragma once

#include <string>
#include <string_view>

#include "imaging/codecs/gif_lzw.h"
#include "imaging/core/frame_extra.h"

enum GifLabel : int { gifPlainText = 0x01, gifControl = 0xF9, gifComment = 0xFE, gifApplication = 0xFF };

// Takes in an application block whose identifier was just read, when it is a known one.
struct GifApplicationData {
    int loopCount = -1;
    std::string titles; // of all frames, with | between them
    FrameRecords records;
    void read(GifBlocks& blocks, std::string_view identifier);
};
std::string readGifText(GifBlocks& blocks);

void writeGifBlocks(ByteStream& to, std::string_view bytes); // without the end
void writeGifComment(ByteStream& to, const std::string& text);
void writeGifLoop(ByteStream& to, int count);
void writeGifTitles(ByteStream& to, const std::string& titles);
void writeGifRecords(ByteStream& to, const FrameRecords& records);
