/*
 * Shows sound and film through one media player. The two functions at the end query the player
 * interface from the loaded object and return null if it has none. A common base class is both the
 * shown item and its own playback control, and forwards the calls to the player. The audio class
 * adds an icon to it, and the video class ties the player to a rectangle of the window.
 */
#include <algorithm>
#include <fmt/format.h>

#include "photo_browser/base/skin.h"
#include "photo_browser/viewer/media_time.h"
#include "photo_browser/viewer/picture_painting.h"
#include "photo_browser/viewer/shown_kinds.h"
#include "platform/classes/device_contexts.h"
#include "platform/media/player.h"
#include "platform/shell/file_types.h"

namespace {
class ShownMedia : public ShownItem, public Playback {
public:
    explicit ShownMedia(Holder<IMediaPlayer> player)
        : player(std::move(player)) {
        // The parameter hides the member and has been moved from, so the member must be named
        // through this.
        this->player->seek(0);
    }
    ~ShownMedia() override { player->stop(); }
    Playback* GetPlayback() override { return this; }

    double GetLength() override { return player->duration(); }
    double GetPosition() override { return player->position(); }
    std::string GetPositionText() override { return FormatMediaTime(GetPosition(), GetLength()); }
    void Run() override { player->run(); }
    void Hold() override { player->pause(); }
    // Positions outside the file are limited: with a length of 10, 12 becomes 10 and -1 becomes 0.
    void Seek(double position) override { player->seek(std::clamp(position, 0.0, GetLength())); }
    // Without the first condition, a player that reports a length of 0 would be at its end from
    // the start.
    bool IsAtEnd() override { return GetLength() > 0 && GetPosition() >= GetLength(); }
    void Rewind() override {
        player->seek(0);
        player->pause();
    }
    UINT GetTickTime() const override { return 333; }
    bool Tick(uint32_t) override { return false; } // the player draws the frames itself

protected:
    const Holder<IMediaPlayer> player;
};

class ShownAudio : public ShownMedia {
public:
    ShownAudio(Holder<IMediaPlayer> player, const std::string& path)
        : ShownMedia(std::move(player)) {
        SHFILEINFO info;
        if (SHGetFileInfo(path, &info, SHGFI_SYSICONINDEX)) icon = info.iIcon;
    }
    void Draw(HDC dc, const RECT& area, COLORREF ground) override {
        FillSolidRect(dc, area, ground);
        int width = 0, height = 0;
        ImageList_GetIconSize(systemImageList(true), &width, &height);
        const RECT place = FitPicture(area, width, height);
        ImageList_Draw(systemImageList(true), icon, dc, place.left, place.top);
    }

private:
    int icon = -1;
};

class ShownVideo : public ShownMedia {
public:
    ShownVideo(Holder<IMediaPlayer> player, const ShownItemOptions& options)
        : ShownMedia(std::move(player))
        , window(options.window) {
        Place(options.area);
        // Leaves the film paused; the viewer calls Play() afterwards if the saved state was
        // Playing.
        this->player->pause();
    }
    // Runs before the base destructor, so the player lets go of the window before it is stopped.
    ~ShownVideo() override { player->setTarget(nullptr, {}); }

    void Place(const RECT& area) override { player->setTarget(window, placeIn(area)); }
    void Draw(HDC dc, const RECT& area, COLORREF ground) override {
        FillAround(dc, area, placeIn(area), ground);
        player->paint();
    }
    void SetVisible(bool visible) override { player->setVisible(visible); }

private:
    RECT placeIn(const RECT& area) const {
        const SIZE size = player->pictureSize();
        return FitPicture(area, size.cx, size.cy);
    }
    const HWND window;
};
} // namespace

// The length decides whether hours appear, not the position, so the form stays the same during
// playback. Fractions are cut off: 5025.9 of 6000 seconds gives 5025, hence 83 minutes and 1 hour,
// and the text 1:23:45.
std::string FormatMediaTime(double seconds, double length) {
    const int all = int(seconds), minutes = all / 60, hours = minutes / 60;
    return length > 3600 ? fmt::format("{}:{:02}:{:02}", hours, minutes % 60, all % 60)
                         : fmt::format("{:02}:{:02}", minutes % 60, all % 60);
}

std::unique_ptr<ShownItem> ShowAudio(IUnknown* object, const std::string& path) {
    auto player = Holder<IMediaPlayer>::query(object);
    if (!player) return nullptr;
    return std::make_unique<ShownAudio>(std::move(player), path);
}

std::unique_ptr<ShownItem> ShowVideo(IUnknown* object, const ShownItemOptions& options) {
    auto player = Holder<IMediaPlayer>::query(object);
    if (!player) return nullptr;
    return std::make_unique<ShownVideo>(std::move(player), options);
}
