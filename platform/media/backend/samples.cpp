#include "platform/media/backend/samples.h"

#include <alsa/asoundlib.h>

#include <chrono>
#include <thread>

namespace {
constexpr unsigned pieces = 3; // blocks in the device's buffer; more would delay a stop
constexpr int patience = 4000; // milliseconds after which a device that doesn't transfer anything counts as broken
constexpr snd_pcm_sframes_t again = -EAGAIN;

std::string failureText(const char* what, long failure) {
    return std::string(what) + ": " + snd_strerror(int(failure)) + ".";
}

class SoundDeviceHandle {
public:
    ~SoundDeviceHandle() {
        if (handle) snd_pcm_close(handle);
    }
    std::string open(const SoundDevice& device, const SoundFormat& format, snd_pcm_stream_t direction) {
        const char* name = device.name.empty() ? "default" : device.name.c_str();
        if (int failure = snd_pcm_open(&handle, name, direction, 0); failure < 0) {
            handle = nullptr;
            if (failure == -ENOENT || failure == -ENODEV) return "No sound device was found.";
            return failureText("The sound device can't be opened", failure);
        }
        latency = std::chrono::milliseconds(device.pieceMilliseconds) * pieces;
        rate = format.samplesPerSecond;
        const auto sample = format.bitsPerSample == 8 ? SND_PCM_FORMAT_U8 : SND_PCM_FORMAT_S16_LE;
        const int failure = snd_pcm_set_params(handle, sample, SND_PCM_ACCESS_RW_INTERLEAVED, unsigned(format.channels),
                                               unsigned(rate), 1, unsigned(std::chrono::microseconds(latency).count()));
        if (failure < 0) return failureText("The sound device doesn't take this format", failure);
        snd_pcm_nonblock(handle, 1); // non-blocking, so that every wait has a time limit
        return {};
    }

    // Transfers samples once. Returns the number of frames, or an error.
    template <typename Transfer>
    snd_pcm_sframes_t move(const Transfer& transfer) {
        keepPace();
        snd_pcm_sframes_t moved = transfer();
        if (moved == again) {
            const int ready = snd_pcm_wait(handle, patience);
            moved = ready == 0 ? -ETIMEDOUT : ready < 0 ? ready : transfer();
        }
        // After an underrun or overrun it continues.
        if (moved < 0 && moved != again) moved = snd_pcm_recover(handle, int(moved), 1);
        if (moved > 0) frames += moved;
        return moved == again ? 0 : moved;
    }

    // Waits until everything was played. snd_pcm_drain() is called only near the end, since with a hanging device it
    // would never return.
    void finish() {
        // Sounds shorter than the buffer haven't been started yet.
        if (snd_pcm_state(handle) == SND_PCM_STATE_PREPARED) snd_pcm_start(handle);
        const auto last = Clock::now() + latency + std::chrono::milliseconds(patience);
        const snd_pcm_sframes_t near = rate * std::chrono::milliseconds(latency).count() / pieces / 1000;
        snd_pcm_sframes_t left = 0;
        while (snd_pcm_state(handle) == SND_PCM_STATE_RUNNING && snd_pcm_delay(handle, &left) == 0 && left > near) {
            if (Clock::now() > last) return silence();
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
        snd_pcm_nonblock(handle, 0);
        snd_pcm_drain(handle);
    }
    void silence() { snd_pcm_drop(handle); }

    snd_pcm_t* handle = nullptr;

private:
    using Clock = std::chrono::steady_clock;

    // ALSA's null device transfers everything immediately. Without this pause, the progress of a sound couldn't be
    // followed, and a recording would fill the disk.
    void keepPace() const {
        std::this_thread::sleep_until(begin + std::chrono::milliseconds(frames * 1000 / rate) - latency);
    }

    const Clock::time_point begin = Clock::now();
    std::chrono::milliseconds latency{};
    int64_t frames = 0;
    int rate = 1;
};
} // namespace

std::string playSamples(const SoundDevice& device, const SoundFormat& format, const MediaBackend::NextSamples& next) {
    SoundDeviceHandle sound;
    if (std::string failure = sound.open(device, format, SND_PCM_STREAM_PLAYBACK); !failure.empty()) return failure;
    for (auto samples = next();; samples = next()) {
        if (!samples) sound.silence();
        if (!samples) return {};
        if (samples->empty()) break;
        while (samples->size() >= format.bytesPerSample()) {
            const snd_pcm_sframes_t written = sound.move([&] {
                return snd_pcm_writei(sound.handle, samples->data(), samples->size() / format.bytesPerSample());
            });
            if (written < 0) return failureText("Playing broke off", written);
            samples = samples->subspan(size_t(written) * format.bytesPerSample());
        }
    }
    sound.finish();
    return {};
}

std::string recordSamples(const SoundDevice& device, const SoundFormat& format, const MediaBackend::TakeSamples& take) {
    SoundDeviceHandle sound;
    if (std::string failure = sound.open(device, format, SND_PCM_STREAM_CAPTURE); !failure.empty()) return failure;
    const size_t count = size_t(format.samplesPerSecond) * size_t(device.pieceMilliseconds) / 1000;
    std::vector<uint8_t> piece(std::max<size_t>(count, 1) * format.bytesPerSample());
    for (size_t filled = 0;;) {
        const snd_pcm_sframes_t read = sound.move([&] {
            if (snd_pcm_state(sound.handle) == SND_PCM_STATE_PREPARED) snd_pcm_start(sound.handle);
            return snd_pcm_readi(sound.handle, piece.data() + filled,
                                 (piece.size() - filled) / format.bytesPerSample());
        });
        if (read < 0) return failureText("Recording broke off", read);
        filled += size_t(read) * format.bytesPerSample();
        if (filled < piece.size()) continue;
        if (!take(piece)) return {};
        filled = 0;
    }
}
