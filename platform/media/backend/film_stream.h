// A file that is played by GStreamer. Pictures are scaled to the requested size.
#pragma once

#include <gst/app/gstappsink.h>
#include <gst/gst.h>

#include <atomic>
#include <mutex>

#include "platform/media/backend.h"

class FilmStream : public MediaStream {
public:
    explicit FilmStream(MediaListener& listener)
        : listener(listener) {}
    ~FilmStream() override;
    bool open(const std::string& path); // waits until the first picture or sound is available

    bool run() override;
    bool pause() override;
    bool stop() override;
    bool seek(double seconds) override;
    double duration() override;
    double position() override;
    SIZE pictureSize() override { return naturalSize; }
    void setPictureSize(SIZE size) override;
    bool takePicture(MediaPicture& into) override;

private:
    static GstFlowReturn picture(GstAppSink* sink, void* self, bool first);
    static GstBusSyncReply heard(GstBus*, GstMessage* message, void* self);
    void readNaturalSize();
    bool start(GstState state);

    MediaListener& listener;
    GstElement* player = nullptr;
    GstElement* size = nullptr; // a filter that determines the size of the pictures
    std::mutex lock;
    GstSample* current = nullptr;
    SIZE naturalSize;
    LONG sentWidth = 0; // the width that pictures have from now on
    // The target of a seek: until it has finished, the player still reports the old position.
    std::atomic<double> jumpTarget = -1;
    std::atomic<bool> atEnd = false, opened = false;
    double stoppedAt = -1;
};
