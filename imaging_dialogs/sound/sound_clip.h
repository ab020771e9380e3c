// An audio note in memory: its samples and its file format.
#pragma once

#include <memory>

#include "imaging_dialogs/sound/wave_file.h"
#include "platform/base/types.h"

class CSoundClip {
public:
    using Samples = std::shared_ptr<std::vector<uint8_t>>;

    // If these functions fail, the clip isn't changed. They always fail while the samples are lent.
    Result<void> CreateEmpty(const SoundFormat& format, int milliseconds);
    Result<void> Load(std::vector<uint8_t> file);
    Result<void> Convert(const SoundFormat& format);
    bool ReplaceSamples(std::vector<uint8_t> samples);
    void SetPacked(bool on);

    // Returns the clip as a WAV file. If nothing was changed since Load(), this is exactly the original file.
    Result<std::vector<uint8_t>> GetFile() const;

    // For playing or recording on another thread, which may change the samples. They are shared, so they exist until
    // both have released them.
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
    WaveFile wave; // its `samples` are empty
    Samples samples = std::make_shared<std::vector<uint8_t>>();
    std::vector<uint8_t> source;
    bool isLent = false;
};
