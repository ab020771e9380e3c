/*
 * Decodes a sound file that is held in memory into interleaved 16-bit samples, low byte first.
 * libsndfile reads the bytes through callbacks that work on a view with a read position, so the
 * caller's bytes must stay valid during the call. The samples are fetched as floats in blocks and
 * converted until no more frames come or the limit of bytes is exceeded.
 */
#include "platform/media/backend/decoding.h"

#include <sndfile.h>

#include <algorithm>
#include <cstring>
#include <memory>

#include "platform/base/numbers.h"

namespace {
struct Memory {
    std::span<const uint8_t> bytes;
    sf_count_t at = 0;
    sf_count_t size() const { return sf_count_t(bytes.size()); }
};

SF_VIRTUAL_IO memoryAccess() {
    SF_VIRTUAL_IO access{};
    access.get_filelen = [](void* data) { return static_cast<Memory*>(data)->size(); };
    access.seek = [](sf_count_t offset, int whence, void* data) {
        auto& memory = *static_cast<Memory*>(data);
        const sf_count_t from = whence == SEEK_SET ? 0 : whence == SEEK_CUR ? memory.at : memory.size();
        // Keeps the position within the file, so that the subtraction in read can't become
        // negative, and reports the place actually reached.
        return memory.at = std::clamp<sf_count_t>(from + offset, 0, memory.size());
    };
    access.read = [](void* into, sf_count_t count, void* data) {
        auto& memory = *static_cast<Memory*>(data);
        // Near the end fewer bytes are returned than requested, and at the end 0.
        const sf_count_t taken = std::clamp<sf_count_t>(count, 0, memory.size() - memory.at);
        std::memcpy(into, memory.bytes.data() + memory.at, size_t(taken));
        memory.at += taken;
        return taken;
    };
    access.write = [](const void*, sf_count_t, void*) { return sf_count_t(0); };
    access.tell = [](void* data) { return static_cast<Memory*>(data)->at; };
    return access;
}
} // namespace

Result<DecodedSound> decodeFile(std::span<const uint8_t> file, size_t mostBytes) {
    Memory memory{file};
    SF_VIRTUAL_IO access = memoryAccess();
    SF_INFO info{};
    // Declared after memory and access, so that the file is closed while both still exist.
    const std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> sound(sf_open_virtual(&access, SFM_READ, &info, &memory),
                                                            sf_close);
    if (!sound) return Error{-1, sf_strerror(nullptr)};
    if (info.channels < 1 || info.samplerate < 1) return Error{-1, "The sound file is damaged."};

    DecodedSound decoded{{info.channels, info.samplerate, 16}, {}};
    constexpr sf_count_t atOnce = 4096; // frames per call, since the length in the header may be wrong
    std::vector<float> part(size_t(atOnce) * size_t(info.channels));
    for (;;) {
        const sf_count_t frames = sf_readf_float(sound.get(), part.data(), atOnce);
        // A file without any frames gives a sound with no samples, not an error.
        if (frames <= 0) return decoded;
        if (size_t(frames) * decoded.format.bytesPerSample() > mostBytes - decoded.samples.size())
            return Error{-1, "The sound is too long."};
        for (const float value : std::span(part).first(size_t(frames) * size_t(info.channels))) {
            // 0.5 becomes 16384, stored as the bytes 0x00 and 0x40. 1.0 would become 32768, one
            // more than 16 bits can hold, and is cut to 32767.
            const int sample = std::clamp(roundHalfAway(value * 32768), -32768, 32767);
            decoded.samples.insert(decoded.samples.end(), {uint8_t(sample), uint8_t(sample >> 8)});
        }
    }
}
