// A spoken note in memory: its samples, and how its file is to be.
#pragma once

#include <memory>

#include "imaging_dialogs/sound/wave_file.h"
#include "platform/base/types.h"

class CSoundClip {
public:
    using Samples = std::shared_ptr<std::vector<uint8_t>>;

    // All of these change nothing when they fail, and while the samples are lent.
    Result<void> CreateEmpty(const SoundFormat& format, int milliseconds);
    Result<void> Load(std::vector<uint8_t> file);
    Result<void> Convert(const SoundFormat& format);
    bool ReplaceSamples(std::vector<uint8_t> samples);
    void SetPacked(bool on);

    // As a WAV file: the one that it came from, to the last byte, as long as nothing was changed.
    Result<std::vector<uint8_t>> GetFile() const;

    // To another thread, which may also change them. It keeps them alive if it needs longer than the clip.
    Samples LendSamples();
    void TakeBack() { isLent = false; }
    bool IsBusy() const { return isLent; }

    const SoundFormat& GetFormat() const { return wave.format; }
    bool IsPacked() const { return wave.isPacked; }
    bool IsEmpty() const { return samples->empty(); }
    int64_t GetDuration() const { return DurationOf(samples->size()); } // in milliseconds
    int64_t DurationOf(uint64_t bytes) const;
    void DrawWaveform(HDC dc, int width, int height) const;

private:
    WaveFile wave; // without its samples
    Samples samples = std::make_shared<std::vector<uint8_t>>();
    std::vector<uint8_t> source;
    bool isLent = false;
};
