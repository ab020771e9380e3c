// Between the platform library and the plug-in that knows the media libraries. Only pure interfaces and plain records.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "platform/base/types.h"
#include "platform/media/sound.h"

// Called on threads of the media library: only post or queue from here.
struct MediaListener {
    virtual ~MediaListener() = default;
    virtual void pictureReady() = 0;
    virtual void ended(bool complete) = 0; // false: it broke off
};

struct MediaPicture { // 32 bits, top row first, blue-green-red-unused
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;
};

class MediaStream {
public:
    virtual ~MediaStream() = default; // after it the listener hears nothing more
    virtual bool run() = 0;
    virtual bool pause() = 0;
    virtual bool stop() = 0;
    virtual bool seek(double seconds) = 0;
    virtual double duration() = 0;
    virtual double position() = 0;
    virtual SIZE pictureSize() = 0;
    virtual void setPictureSize(SIZE size) = 0;       // of the pictures from here on
    virtual bool takePicture(MediaPicture& into) = 0; // the current one; false: there is none
};

class MediaBackend {
public:
    virtual ~MediaBackend() = default;
    virtual MediaStream* open(const std::string& path, MediaListener& listener) = 0; // null: can't be played

    // Both block. They give the text of the failure, or an empty one.
    // Asks for the next samples until it gets none, and returns when they have been heard; nothing at all: be silent
    // now.
    using NextSamples = std::function<std::optional<std::span<const uint8_t>>()>;
    virtual std::string play(const SoundDevice& device, const SoundFormat& format, const NextSamples& next) = 0;
    using TakeSamples = std::function<bool(std::span<const uint8_t>)>; // false ends
    virtual std::string record(const SoundDevice& device, const SoundFormat& format, const TakeSamples& take) = 0;
    virtual Result<DecodedSound> decode(std::span<const uint8_t> file, size_t mostBytes) = 0;
};

// The plug-in exports this with the name "mediaBackend".
using MediaBackendFunction = MediaBackend*();
