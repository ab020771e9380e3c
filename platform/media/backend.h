// The interface between the platform library and the plug-in that links the media libraries. It contains only abstract
// classes and plain records.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "platform/base/types.h"
#include "platform/media/sound.h"

// Called on threads of the media library: these functions may only post messages or queue work.
struct MediaListener {
    virtual ~MediaListener() = default;
    virtual void pictureReady() = 0;
    virtual void ended(bool complete) = 0; // false: playing was interrupted by an error
};

struct MediaPicture { // 32 bits in the order blue, green, red, unused; top row first
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;
};

class MediaStream {
public:
    virtual ~MediaStream() = default; // the listener isn't called any more afterwards
    virtual bool run() = 0;
    virtual bool pause() = 0;
    virtual bool stop() = 0;
    virtual bool seek(double seconds) = 0;
    virtual double duration() = 0;
    virtual double position() = 0;
    virtual SIZE pictureSize() = 0;
    virtual void setPictureSize(SIZE size) = 0;       // applies to the following pictures
    virtual bool takePicture(MediaPicture& into) = 0; // copies the current picture; false: there is none
};

class MediaBackend {
public:
    virtual ~MediaBackend() = default;
    // Null if the file can't be played.
    virtual MediaStream* open(const std::string& path, MediaListener& listener) = 0;

    // Both functions block. They return the text of an error, or "".
    //
    // NextSamples returns the next samples; playing ends with an empty span when all samples were heard, or immediately
    // with an empty optional.
    using NextSamples = std::function<std::optional<std::span<const uint8_t>>()>;
    virtual std::string play(const SoundDevice& device, const SoundFormat& format, const NextSamples& next) = 0;
    using TakeSamples = std::function<bool(std::span<const uint8_t>)>; // returns false to stop recording
    virtual std::string record(const SoundDevice& device, const SoundFormat& format, const TakeSamples& take) = 0;
    virtual Result<DecodedSound> decode(std::span<const uint8_t> file, size_t mostBytes) = 0;
};

// The type of the function "mediaBackend", which the plug-in exports.
using MediaBackendFunction = MediaBackend*();
