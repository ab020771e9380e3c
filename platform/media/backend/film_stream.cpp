/*
 * Plays a file with a GStreamer playbin whose pictures end in an appsink. open must succeed before
 * the other methods are used, since they need the player. GStreamer's threads enter through
 * picture and heard, while the owner controls playing through the public methods. The lock guards
 * the current sample, and atomics carry the end of the film and the target of a seek between the
 * threads. stoppedAt has no such protection and belongs to the controlling side: at 0 or more it
 * means that the film is stopped and holds the place to resume from.
 */
#include "platform/media/backend/film_stream.h"

#include <gst/video/video.h>

#include <cstring>

namespace {
constexpr GstClockTime openLimit = 15 * GST_SECOND, startLimit = 3 * GST_SECOND;

// Phones store films as their sensor sees them, and only note how they were held. videoflip knows few pixel formats, so
// that videoconvert comes before it.
constexpr char pictureSink[] =
    "videoconvert ! videoflip video-direction=auto ! videoscale add-borders=false ! capsfilter name=size "
    "caps=video/x-raw,format=BGRx,pixel-aspect-ratio=1/1 ! appsink name=sink max-buffers=2 drop=true";

double toSeconds(gint64 time) { return double(time) / double(GST_SECOND); }
} // namespace

FilmStream::~FilmStream() {
    if (player) {
        // This must come first: the callbacks hold a bare pointer to this object. Afterwards none
        // can run, so the sample is released without the lock.
        gst_element_set_state(player, GST_STATE_NULL); // ends GStreamer's threads
        gst_object_unref(player);
    }
    if (size) gst_object_unref(size);
    if (current) gst_sample_unref(current);
}

bool FilmStream::open(const std::string& path) {
    player = gst_element_factory_make("playbin", nullptr);
    if (!player) return false;
    // Turns the floating reference into one of our own, which the destructor gives back.
    gst_object_ref_sink(player);
    GstElement* pictures = gst_parse_bin_from_description(pictureSink, true, nullptr);
    if (!pictures) return false;
    // gst_bin_get_by_name returns a new reference. The one to the filter is kept for
    // setPictureSize, the one to the sink is given back below.
    size = gst_bin_get_by_name(GST_BIN(pictures), "size");
    GstElement* sink = gst_bin_get_by_name(GST_BIN(pictures), "sink");
    GstAppSinkCallbacks callbacks = {};
    callbacks.new_preroll = [](GstAppSink* from, void* self) { return picture(from, self, true); };
    callbacks.new_sample = [](GstAppSink* from, void* self) { return picture(from, self, false); };
    gst_app_sink_set_callbacks(GST_APP_SINK(sink), &callbacks, this, nullptr);
    gst_object_unref(sink);
    g_object_set(player, "video-sink", pictures, nullptr);

    gchar* address = gst_filename_to_uri(path.c_str(), nullptr);
    if (!address) return false;
    g_object_set(player, "uri", address, nullptr);
    g_free(address);
    GstBus* bus = gst_element_get_bus(player);
    // The handler runs directly on the thread that posts a message, so no main loop is needed.
    gst_bus_set_sync_handler(bus, heard, this, nullptr);
    gst_object_unref(bus);

    gst_element_set_state(player, GST_STATE_PAUSED);
    // Pausing continues in the background until the first data has arrived. A timeout doesn't
    // count as success either, so a file that takes longer than 15 seconds fails.
    if (gst_element_get_state(player, nullptr, nullptr, openLimit) != GST_STATE_CHANGE_SUCCESS) return false;
    gint films = 0, sounds = 0;
    g_object_get(player, "n-video", &films, "n-audio", &sounds, nullptr);
    // The filter doesn't ask for a size yet, so the first picture still has its natural one.
    // Setting opened afterwards keeps pictures and errors during opening from the listener.
    readNaturalSize();
    opened = true;
    return films > 0 || sounds > 0;
}

void FilmStream::readNaturalSize() {
    std::lock_guard guard(lock);
    GstVideoInfo info;
    if (current && gst_video_info_from_caps(&info, gst_sample_get_caps(current)))
        naturalSize = {GST_VIDEO_INFO_WIDTH(&info), GST_VIDEO_INFO_HEIGHT(&info)};
    sentWidth = naturalSize.cx;
}

GstFlowReturn FilmStream::picture(GstAppSink* sink, void* self, bool first) {
    auto& film = *static_cast<FilmStream*>(self);
    GstSample* sample = first ? gst_app_sink_pull_preroll(sink) : gst_app_sink_pull_sample(sink);
    if (!sample) return GST_FLOW_EOS;
    {
        std::lock_guard guard(film.lock);
        // After the swap, sample is the previous picture. It is released and the listener called
        // outside of the lock, so a listener that takes the picture at once can't block itself.
        std::swap(film.current, sample);
    }
    if (sample) gst_sample_unref(sample);
    if (film.opened) film.listener.pictureReady();
    return GST_FLOW_OK;
}

GstBusSyncReply FilmStream::heard(GstBus*, GstMessage* message, void* self) {
    auto& film = *static_cast<FilmStream*>(self);
    switch (GST_MESSAGE_TYPE(message)) {
    // A seek that flushes ends with this message; from then on the player reports the new position
    // itself.
    case GST_MESSAGE_ASYNC_DONE: film.jumpTarget = -1; break;
    case GST_MESSAGE_EOS:
        // Set before the call, so that position() already gives the duration when the listener
        // asks.
        film.atEnd = true;
        film.listener.ended(true);
        break;
    case GST_MESSAGE_ERROR:
        if (film.opened) film.listener.ended(false);
        break;
    default: break;
    }
    // Since the handler returns GST_BUS_DROP, it has to release the message itself.
    gst_message_unref(message);
    return GST_BUS_DROP;
}

bool FilmStream::start(GstState state) {
    if (stoppedAt >= 0) { // starts again from the beginning, since stop() has closed the devices
        // Clears stoppedAt first, because seek() would otherwise just store the place again. The
        // player must also have reached the paused state before it can jump.
        const double place = std::exchange(stoppedAt, -1);
        gst_element_set_state(player, GST_STATE_PAUSED);
        if (gst_element_get_state(player, nullptr, nullptr, startLimit) == GST_STATE_CHANGE_FAILURE) return false;
        if (place > 0) seek(place);
    }
    return gst_element_set_state(player, state) != GST_STATE_CHANGE_FAILURE;
}

bool FilmStream::run() { return start(GST_STATE_PLAYING); }
bool FilmStream::pause() { return start(GST_STATE_PAUSED); }

bool FilmStream::stop() {
    if (stoppedAt >= 0) return true;
    // The position has to be read before the state changes, as the player has none once it is only
    // ready. A second stop() returns above and so keeps the place.
    stoppedAt = position();
    return gst_element_set_state(player, GST_STATE_READY) != GST_STATE_CHANGE_FAILURE;
}

bool FilmStream::seek(double seconds) {
    seconds = std::max(seconds, 0.0);
    if (stoppedAt >= 0) {
        stoppedAt = seconds;
        return true;
    }
    atEnd = false;
    // Set before the seek, as its end may be reported on another thread before the call returns;
    // set later, the target would remain forever. 2.5 seconds are passed on as 2,500,000,000
    // nanoseconds.
    jumpTarget = seconds;
    const auto flags = GstSeekFlags(GST_SEEK_FLAG_FLUSH | GST_SEEK_FLAG_ACCURATE);
    if (gst_element_seek_simple(player, GST_FORMAT_TIME, flags, gint64(seconds * double(GST_SECOND)))) return true;
    jumpTarget = -1;
    return false;
}

double FilmStream::duration() {
    gint64 length = 0;
    return gst_element_query_duration(player, GST_FORMAT_TIME, &length) && length > 0 ? toSeconds(length) : 0;
}

double FilmStream::position() {
    if (stoppedAt >= 0) return stoppedAt;
    if (atEnd) return duration();
    // Copies the target once, since another thread may reset it to -1 between the test and the
    // return.
    if (const double target = jumpTarget; target >= 0) return target;
    gint64 place = 0;
    return gst_element_query_position(player, GST_FORMAT_TIME, &place) && place > 0 ? toSeconds(place) : 0;
}

void FilmStream::setPictureSize(SIZE wanted) {
    GstCaps* caps = gst_caps_new_simple("video/x-raw", "format", G_TYPE_STRING, "BGRx", "width", G_TYPE_INT, wanted.cx,
                                        "height", G_TYPE_INT, wanted.cy, nullptr);
    g_object_set(size, "caps", caps, nullptr);
    gst_caps_unref(caps);
    // Going from 320 to 640 fetches the picture again to make it sharper; from 640 to 320 the
    // current one has enough detail.
    const bool isLarger = wanted.cx > std::exchange(sentWidth, wanted.cx);
    // A paused film sends no further pictures, so the current one is fetched again.
    if (isLarger && GST_STATE_TARGET(player) == GST_STATE_PAUSED) seek(position());
}

bool FilmStream::takePicture(MediaPicture& into) {
    // Held while copying, so that picture() can't replace and release the sample meanwhile.
    std::lock_guard guard(lock);
    GstVideoInfo info;
    GstVideoFrame frame;
    if (!current || !gst_video_info_from_caps(&info, gst_sample_get_caps(current)) ||
        !gst_video_frame_map(&frame, &info, gst_sample_get_buffer(current), GST_MAP_READ))
        return false;
    into.width = GST_VIDEO_FRAME_WIDTH(&frame);
    into.height = GST_VIDEO_FRAME_HEIGHT(&frame);
    // The rows are packed without gaps, whereas those of the frame may be padded; hence they are
    // copied one by one with the frame's own stride.
    const size_t rowBytes = size_t(into.width) * 4;
    into.pixels.resize(rowBytes * size_t(into.height));
    const auto* from = static_cast<const uint8_t*>(GST_VIDEO_FRAME_PLANE_DATA(&frame, 0));
    for (int y = 0; y < into.height; ++y)
        std::memcpy(into.pixels.data() + size_t(y) * rowBytes,
                    from + ptrdiff_t(y) * GST_VIDEO_FRAME_PLANE_STRIDE(&frame, 0), rowBytes);
    gst_video_frame_unmap(&frame);
    return true;
}
