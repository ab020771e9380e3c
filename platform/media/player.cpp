/*
 * Puts a backend's stream behind the player interface and draws its pictures into a window. The
 * stream reports new pictures and the end of the file on its own threads: a picture becomes a call
 * queued for the main thread, which fetches and paints it, and the end becomes a posted message.
 * Queued calls hold a shared link instead of the player, so a call that runs after the player is
 * gone finds null there and does nothing.
 */
#include "platform/media/player.h"

#include <atomic>
#include <memory>
#include <mutex>

#include "platform/base/message_queue.h"
#include "platform/graphics/gdi.h"
#include "platform/media/backend_link.h"
#include "platform/objects/component.h"
#include "platform/windows/desktop_link.h"
#include "platform/windows/window.h"

namespace {

class MediaPlayer : public Component<IMediaPlayer>, MediaListener {
public:
    // Clears the link before the members are destroyed, so that calls still in the queue skip this
    // player.
    ~MediaPlayer() override { link->player = nullptr; }

    bool open(const std::string& path) {
        link->player = this;
        MediaBackend* backend = openMediaBackend();
        stream.reset(backend ? backend->open(path, *this) : nullptr);
        return stream != nullptr;
    }

    // These calls rely on a successful open(), without which stream is null; openMedia() hands out
    // no other players.
    bool run() override { return stream->run(); }
    bool pause() override { return stream->pause(); }
    bool stop() override { return stream->stop(); }
    bool seek(double seconds) override { return stream->seek(seconds); }
    double duration() override { return stream->duration(); }
    double position() override { return stream->position(); }
    SIZE pictureSize() override { return stream->pictureSize(); }

    void setTarget(HWND window, const RECT& rect) override {
        target = window;
        shown = window != nullptr;
        const bool resized = rect.width() != place.width() || rect.height() != place.height();
        place = rect;
        if (resized && !place.empty() && stream->pictureSize().cx > 0)
            stream->setPictureSize({place.width(), place.height()});
        paint();
    }

    void setVisible(bool show) override {
        visible = show;
        paint();
    }

    void paint() override {
        // takePicture() comes last, so nothing is fetched while the player is hidden or has no
        // area to draw into.
        if (!visible || !IsWindow(target) || place.empty() || !stream->takePicture(picture)) return;
        BITMAPINFO info = {};
        info.bmiHeader.biWidth = picture.width;
        // A negative height means that the first row is the top one.
        info.bmiHeader.biHeight = -picture.height;
        info.bmiHeader.biPlanes = 1;
        info.bmiHeader.biBitCount = 32;
        HDC dc = GetDC(target);
        // Scaled, since for a moment after a change pictures still have the previous size.
        StretchDIBits(dc, place.left, place.top, place.width(), place.height(), 0, 0, picture.width, picture.height,
                      picture.pixels.data(), info, SRCCOPY);
        ReleaseDC(target, dc);
    }

    void notify(HWND window, UINT message) override {
        // Keeps window and message a matching pair for ended(), which reads them on another
        // thread.
        std::lock_guard guard(lock);
        listener = window;
        endMessage = message;
    }

private:
    // Shared with queued calls, which find out here whether the player still exists.
    struct Link {
        MediaPlayer* player = nullptr;
        std::atomic<bool> paintWaits = false;
    };

    // Called on threads of the media library, like the following functions.
    void pictureReady() override {
        // Lets only one paint wait at a time: if three pictures arrive before the queue runs, the
        // first posts a call and the other two return here.
        if (!shown || link->paintWaits.exchange(true)) return;
        windowQueue().postCall([link = link] {
            // Reset before painting, so that a picture arriving meanwhile queues another paint.
            link->paintWaits = false;
            if (link->player) link->player->paint();
        });
    }
    void ended(bool complete) override {
        std::lock_guard guard(lock);
        if (listener) PostMessage(listener, endMessage, complete ? 1 : 0, 0);
    }

    std::shared_ptr<Link> link = std::make_shared<Link>();
    std::atomic<bool> shown = false; // since then, the player belongs to the main thread
    HWND target = nullptr;
    RECT place;
    bool visible = true;
    MediaPicture picture;
    std::mutex lock;
    HWND listener = nullptr;
    UINT endMessage = 0;
    std::unique_ptr<MediaStream> stream; // the last member, since its destructor ends the threads that use the others
};

} // namespace

bool openMedia(const std::string& path, IMediaPlayer** out) {
    if (!out) return false;
    *out = nullptr;
    auto player = Holder<MediaPlayer>::take(new MediaPlayer);
    if (!player->open(path)) return false;
    *out = player.release();
    return true;
}
