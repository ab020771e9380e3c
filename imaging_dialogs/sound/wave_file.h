// Reads and writes WAV files: samples and texts. In memory, samples are always uncompressed.
#pragma once

#include <string>

#include "platform/media/sound.h"

struct SoundItem {
    std::string id;             // for example "INAM" or "etim"
    std::string text;           // empty if the id isn't known to be a text
    std::vector<uint8_t> bytes; // content if the id isn't known to be a text
};

struct WaveFile {
    SoundFormat format;
    std::vector<uint8_t> samples;
    bool isPacked = false; // the file is compressed; buildWave() compresses it, too
    std::vector<SoundItem> items;
};

Result<WaveFile> readWave(std::span<const uint8_t> file);     // errors are messages for the user
Result<std::vector<uint8_t>> buildWave(const WaveFile& wave); // skips items that aren't texts
