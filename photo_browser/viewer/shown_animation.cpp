/*
 * Shows animated GIF and FLIC files through one class that is both the item and its playback. A
 * FrameClock decides which frame is due, and a FrameCanvas composes it. Tick() only moves the
 * clock's index; the picture is brought up to date in Draw(), so frames skipped between two
 * paintings are added there in order. The animation handle and the FLIC stream are borrowed and
 * must outlive the item, while the canvas belongs to it.
 */
#include <algorithm>
#include <cmath>

#include "imaging/animation/flic.h"
#include "imaging/animation/frames.h"
#include "imaging/core/images.h"
#include "imaging/effects/fills.h"
#include "imaging/effects/painting.h"
#include "photo_browser/viewer/frame_canvas.h"
#include "photo_browser/viewer/frame_clock.h"
#include "photo_browser/viewer/picture_painting.h"
#include "photo_browser/viewer/shown_kinds.h"

namespace {
constexpr int linear = 1;
constexpr COLORREF white = RGB(255, 255, 255);

class GifCanvas : public FrameCanvas {
public:
    GifCanvas(HIMAGE animation, SIZE size)
        : FrameCanvas(KBLCreateImage(size.cx, size.cy, 24))
        , animation(animation)
        , size(size) {}

private:
    void clear() override { KBLFillImageByRGBColor(canvas, white); }
    void add(int frame) override {
        KBLStretchBltFrame(canvas, 0, 0, size.cx, size.cy, animation, frame, 0, 0, 0, 0, 0, 0, 0, white, 0);
    }
    const HIMAGE animation;
    const SIZE size;
};

class FlicCanvas : public FrameCanvas {
public:
    explicit FlicCanvas(FLICSTREAM& flic)
        : FrameCanvas(KBLCreateImage(flic.width, flic.height, 8))
        , flic(flic) {}

private:
    void clear() override {
        KBLFillImageByIndexColor(canvas, 0);
        // The stream has its own position, which must be reset along with the canvas, because
        // add() decodes whichever frame comes next in the stream.
        FLICStreamSetCurFrame(&flic);
    }
    void add(int frame) override {
        FLICStreamGetNextFrame(&flic);
        // The flag is false only for frame 0, the one that is drawn on a cleared canvas.
        FLICStreamFillImage8(&flic, canvas, frame > 0);
    }
    FLICSTREAM& flic;
};

class ShownAnimation : public ShownItem, public Playback {
public:
    ShownAnimation(std::unique_ptr<FrameCanvas> canvas, std::vector<int> delays, int loops)
        : canvas(std::move(canvas))
        , clock(std::move(delays), loops) {}
    Playback* GetPlayback() override { return this; }

    void Draw(HDC dc, const RECT& area, COLORREF ground) override {
        const HIMAGE picture = canvas->Compose(clock.GetFrame());
        const RECT place = FitPicture(area, KBLWidth(picture), KBLHeight(picture));
        const bool isReduced = place.width() < KBLWidth(picture);
        const HIMAGE reduced = isReduced ? ResizedPicture(picture, {place.width(), place.height()}, linear) : HIMAGE(0);
        // If there isn't enough memory for the reduced copy, the full picture is painted into the
        // same place. The canvas keeps owning `picture`, so only the copy is deleted afterwards.
        paintImage(dc, reduced ? reduced : picture, place);
        KBLDeleteImage(reduced);
        FillAround(dc, area, place, ground);
    }

    // Positions count from 0, so 12 frames have the length 11, while the text for position 2 is
    // "3/12".
    double GetLength() override { return clock.GetCount() - 1; }
    double GetPosition() override { return clock.GetFrame(); }
    std::string GetPositionText() override {
        return std::to_string(clock.GetFrame() + 1) + "/" + std::to_string(clock.GetCount());
    }
    void Run() override { clock.Start(); }
    // Nothing to stop, since the clock moves only in Tick(). Run() restarts the current frame's
    // time, so a pause doesn't count as part of its delay.
    void Hold() override {}
    // Rounds to the nearest frame: 2.6 shows the frame with index 3.
    void Seek(double position) override { clock.Show(int(std::lround(std::clamp(position, 0.0, GetLength())))); }
    bool IsAtEnd() override { return clock.IsFinished(); }
    void Rewind() override { clock.Rewind(); }
    UINT GetTickTime() const override { return 25; }
    bool Tick(uint32_t now) override { return clock.Tick(now); }

private:
    const std::unique_ptr<FrameCanvas> canvas;
    FrameClock clock;
};

// Like other programs, uses 100 ms for very short delays, since many files contain 0.
int millisecondsOf(int hundredths) { return (hundredths < 5 ? 10 : hundredths) * 10; }
} // namespace

std::unique_ptr<ShownItem> ShowAnimatedGif(HIMAGE animation) {
    tagKblAnimateInfo info;
    // A single frame needs no playback, so null is returned for it.
    if (!KBLGetAnimateInfo(animation, &info) || info.frameCount < 2) return nullptr;
    std::vector<int> delays(size_t(info.frameCount));
    KBLGetImageFramesDelay(animation, delays.data(), info.frameCount);
    std::ranges::transform(delays, delays.begin(), millisecondsOf);
    auto canvas = std::make_unique<GifCanvas>(animation, SIZE{info.screenWidth, info.screenHeight});
    // Compose() returns the canvas's handle, so 0 means that the canvas couldn't be created.
    if (!canvas->Compose(0)) return nullptr;
    const int loops = info.loopCount == 0 ? FrameClock::forever : std::abs(info.loopCount);
    return std::make_unique<ShownAnimation>(std::move(canvas), std::move(delays), loops);
}

std::unique_ptr<ShownItem> ShowFlic(FLICSTREAM* flic) {
    if (!flic || flic->frameCount < 2) return nullptr;
    auto canvas = std::make_unique<FlicCanvas>(*flic);
    if (!canvas->Compose(0)) return nullptr;
    // A FLIC has one delay for the whole stream, so it is repeated for each frame.
    return std::make_unique<ShownAnimation>(
        std::move(canvas), std::vector<int>(size_t(flic->frameCount), int(flic->delay)), FrameClock::forever);
}
