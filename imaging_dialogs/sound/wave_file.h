// WAV files: samples, and texts about them. Whatever way the samples are packed, here they are plain ones.
#pragma once

#include <string>

#include "platform/media/sound.h"

struct SoundItem {
    std::string id;             // "INAM", "etim"
    std::string text;           // empty for what isn't known as a text
    std::vector<uint8_t> bytes; // only of such
};

struct WaveFile {
    SoundFormat format;
    std::vector<uint8_t> samples;
    bool isPacked = false; // in the file, and written so again
    std::vector<SoundItem> items;
};

Result<WaveFile> readWave(std::span<const uint8_t> file);     // errors are texts for the user
Result<std::vector<uint8_t>> buildWave(const WaveFile& wave); // items that aren't texts are left out
