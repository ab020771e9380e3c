#include "platform/media/backend/samples.h"

#include <alsa/asoundlib.h>

namespace {

class SoundDeviceHandle {
public:
    ~SoundDeviceHandle() {
        if (handle) snd_pcm_close(handle);
    }
    std::string open(const SoundDevice& device, const SoundFormat& format, snd_pcm_stream_t direction) {
        const char* name = device.name.empty() ? "default" : device.name.c_str();
        if (int failure = snd_pcm_open(&handle, name, direction, 0); failure < 0) {
            handle = nullptr;
            return text("The sound device can't be opened", failure);
        }
        constexpr unsigned pieces = 3; // held by the device: more would delay the answer to a stop
        const auto latency = unsigned(device.pieceMilliseconds) * 1000 * pieces;
        const auto sample = format.bitsPerSample == 8 ? SND_PCM_FORMAT_U8 : SND_PCM_FORMAT_S16_LE;
        const int failure = snd_pcm_set_params(handle, sample, SND_PCM_ACCESS_RW_INTERLEAVED, unsigned(format.channels),
                                               unsigned(format.samplesPerSecond), 1, latency);
        return failure < 0 ? text("The sound device doesn't take this format", failure) : std::string();
    }
    static std::string text(const char* what, long failure) {
        return std::string(what) + ": " + snd_strerror(int(failure));
    }
    snd_pcm_t* handle = nullptr;
};

} // namespace

std::string playSamples(const SoundDevice& device, const SoundFormat& format, const MediaBackend::NextSamples& next) {
    SoundDeviceHandle sound;
    if (std::string failure = sound.open(device, format, SND_PCM_STREAM_PLAYBACK); !failure.empty()) return failure;
    for (auto samples = next(); !samples.empty(); samples = next())
        while (samples.size() >= format.bytesPerSample()) {
            snd_pcm_sframes_t written =
                snd_pcm_writei(sound.handle, samples.data(), samples.size() / format.bytesPerSample());
            if (written < 0) written = snd_pcm_recover(sound.handle, int(written), 1); // after a gap it goes on
            if (written < 0) return sound.text("Playing broke off", written);
            samples = samples.subspan(size_t(written) * format.bytesPerSample());
        }
    snd_pcm_drain(sound.handle);
    return {};
}

std::string recordSamples(const SoundDevice& device, const SoundFormat& format, const MediaBackend::TakeSamples& take) {
    SoundDeviceHandle sound;
    if (std::string failure = sound.open(device, format, SND_PCM_STREAM_CAPTURE); !failure.empty()) return failure;
    const size_t count = size_t(format.samplesPerSecond) * size_t(device.pieceMilliseconds) / 1000;
    std::vector<uint8_t> piece(std::max<size_t>(count, 1) * format.bytesPerSample());
    for (;;) {
        snd_pcm_sframes_t read = snd_pcm_readi(sound.handle, piece.data(), piece.size() / format.bytesPerSample());
        if (read < 0) read = snd_pcm_recover(sound.handle, int(read), 1);
        if (read < 0) return sound.text("Recording broke off", read);
        if (read > 0 && !take(std::span(piece).first(size_t(read) * format.bytesPerSample()))) return {};
    }
}
