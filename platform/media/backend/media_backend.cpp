#include <alsa/asoundlib.h>

#include <memory>

#include "platform/media/backend/decoding.h"
#include "platform/media/backend/film_stream.h"
#include "platform/media/backend/samples.h"

namespace {
class Backend : public MediaBackend {
public:
    MediaStream* open(const std::string& path, MediaListener& listener) override {
        static const bool started =
            // Only here, since it takes long and plain samples don't need it.
            gst_init_check(nullptr, nullptr, nullptr);
        if (!started) return nullptr;
        auto film = std::make_unique<FilmStream>(listener);
        return film->open(path) ? film.release() : nullptr;
    }
    std::string play(const SoundDevice& device, const SoundFormat& format, const NextSamples& next) override {
        return playSamples(device, format, next);
    }
    std::string record(const SoundDevice& device, const SoundFormat& format, const TakeSamples& take) override {
        return recordSamples(device, format, take);
    }
    Result<DecodedSound> decode(std::span<const uint8_t> file, size_t mostBytes) override {
        return decodeFile(file, mostBytes);
    }
};

void keepQuiet(const char*, int, const char*, int, const char*, ...) {}
} // namespace

extern "C" __attribute__((visibility("default"))) MediaBackend* mediaBackend() {
    static Backend backend;
    // Suppresses ALSA's messages: errors are returned as results, and a missing sound card isn't worth a message.
    snd_lib_error_set_handler(keepQuiet);
    return &backend;
}
