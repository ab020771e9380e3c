/*
 * Draws a picture into the parallelogram given by its corners. PaintPicture shows a placeholder
 * frame in drafts; otherwise it applies the colour transform and hands the result to paintOnScreen
 * if the device's pixels can be read, to PrintPixels on a printer, or to RecordedPicture if
 * neither takes it. The screen and recording routes share lay, which maps the centres of canvas
 * pixels back into the picture and lets Sampler blend the colour found there over what the canvas
 * holds. So a canvas must be filled before lay runs, and its content shows through translucent
 * pixels.
 */
#include "drawing/painting/picture_output.h"

#include <algorithm>
#include <cmath>

#include "drawing/geometry/conversions.h"
#include "drawing/painting/canvas.h"
#include "drawing/painting/device_tools.h"
#include "drawing/painting/outline_output.h"
#include "drawing/painting/printed_picture.h"
#include "drawing/services/color_transform.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/owned_image.h"
#include "platform/base/numbers.h"
#include "platform/graphics/pixels.h"

namespace {
FOutlineHolder frameOf(const tagFPOINT (&corners)[4]) {
    const tagFPOINT around[] = {corners[0], corners[1], corners[2], corners[3], corners[0]};
    return FOutlineHolder(CreateFMegaPPLineFromFPoints(around, int(std::size(around))));
}

enum class Standing { upright, onItsSide, askew };
// Compares coordinates but not their order, so mirrored pictures count as well: corners at (100,
// 0), (0, 0), (0, 50) and (100, 50) are upright. A quarter turn in either direction is onItsSide.
Standing standingOf(const tagFPOINT (&corners)[4]) {
    constexpr float hardly = 0.01f;
    const auto isAlike = [](float a, float b) { return std::abs(a - b) < hardly; };
    if (isAlike(corners[0].y, corners[1].y) && isAlike(corners[0].x, corners[3].x)) return Standing::upright;
    const bool isOnItsSide = isAlike(corners[0].x, corners[1].x) && isAlike(corners[0].y, corners[3].y);
    return isOnItsSide ? Standing::onItsSide : Standing::askew;
}

double distance(tagFPOINT a, tagFPOINT b) { return std::hypot(b.x - a.x, b.y - a.y); }

// Returns a copy with transformed colours, or null if the colours don't change.
Pixels transformed(const PixelMemory& colors, IVnxColorTransform* transform) {
    if (!transform || !transform->IsActive()) return nullptr;
    Pixels copy = copyPixels(colors);
    if (!copy) throw std::bad_alloc();
    // The image is attached to the memory of the copy, so transforming it in place changes the
    // pixels that are returned.
    const OwnedImage image(KBLCreateImageAttach(bitmapFromPixels(copy)));
    transform->TransformImage(image.get(), image.get());
    return copy;
}

// Interpolates between the pixels of a picture.
class Sampler {
public:
    // The limits are the outermost pixels touched by `part`: from 2.5 to 7.2 these are 2 and 7, so
    // pixels further out don't leak into a cropped picture. firstX and firstY are clamped with
    // lastX and lastY, which must therefore stay declared before them.
    Sampler(const PixelMemory& colors, const PixelMemory* opacity, const tagFRECT& part)
        : colors(colors)
        , opacity(opacity)
        , lastX(std::clamp(int(std::ceil(part.right)) - 1, 0, colors.width - 1))
        , lastY(std::clamp(int(std::ceil(part.bottom)) - 1, 0, colors.height - 1))
        , firstX(std::clamp(int(part.left), 0, lastX))
        , firstY(std::clamp(int(part.top), 0, lastY)) {}

    // Two neighbouring columns or rows, and the weight of the second one, from 0 to 256.
    struct Pair {
        int first, second, part;
    };
    Pair columnsAt(double x) const { return pairAt(x, firstX, lastX); }
    Pair rowsAt(double y) const { return pairAt(y, firstY, lastY); }

    uint32_t over(uint32_t below, const Pair& columns, const Pair& rows) const {
        auto between = [&](const PixelMemory& from, int channels, int channel) {
            const uint8_t *upper = from.row(rows.first) + channel, *lower = from.row(rows.second) + channel;
            const int left = columns.first * channels, right = columns.second * channels;
            const int a = upper[left] * (256 - columns.part) + upper[right] * columns.part;
            const int b = lower[left] * (256 - columns.part) + lower[right] * columns.part;
            // The weights add up to 256 in both directions, so the sum is 65536 times the value.
            // 0x8000 is half of that, for rounding.
            return (a * (256 - rows.part) + b * rows.part + 0x8000) >> 16;
        };
        const int visible = opacity ? between(*opacity, 1, 0) : 255;
        if (visible == 0) return below;
        uint32_t result = below & 0xFF000000;
        for (int channel = 0; channel < 3; ++channel) {
            const int own = between(colors, 3, channel), under = int(below >> (8 * channel) & 0xFF);
            // A colour of 200 with opacity 128 over 100 gives (25600 + 12700 + 127) / 255 = 150.
            result |= uint32_t(visible == 255 ? own : (own * visible + under * (255 - visible) + 127) / 255)
                      << (8 * channel);
        }
        return result;
    }

private:
    static Pair pairAt(double place, int lowest, int highest) {
        // Pixel centres are at halves. Place 3.75 gives pixels 3 and 4 with a weight of 64 for the
        // second; place 0.2 gives -1 and 0, both clamped to 0, which yields the plain edge colour.
        const int before = int(std::floor(place - 0.5));
        return {std::clamp(before, lowest, highest), std::clamp(before + 1, lowest, highest),
                int((place - 0.5 - before) * 256)};
    }

    const PixelMemory& colors;
    const PixelMemory* const opacity;
    const int lastX, lastY, firstX, firstY;
};

enum class Outside { stays, continuesEdges };

// Draws the picture into all pixels of the canvas whose centres are inside the corners. The canvas represents the
// rectangle `box`. `outside` is for the other pixels of a picture that isn't upright: they can get the colours of its
// edges.
void lay(const Canvas& canvas, const LaidPicture& picture, const tagFPOINT (&onDevice)[4], const RECT& box,
         Outside outside = Outside::stays) {
    const double scaleX = double(canvas.width) / box.width(), scaleY = double(canvas.height) / box.height();
    tagFPOINT corners[4];
    std::ranges::transform(onDevice, corners, [&](tagFPOINT corner) {
        return tagFPOINT{float((corner.x - box.left) * scaleX), float((corner.y - box.top) * scaleY)};
    });
    const double ax = corners[1].x - corners[0].x, ay = corners[1].y - corners[0].y;
    const double bx = corners[3].x - corners[0].x, by = corners[3].y - corners[0].y;
    // Negative for mirrored pictures, which the divisions below turn right again. A picture
    // without area would divide by zero, so nothing is drawn.
    const double area = ax * by - ay * bx;
    if (std::abs(area) < 1e-6) return;
    const tagFRECT& part = picture.part;
    const double width = part.right - part.left, height = part.bottom - part.top;
    const Sampler sampler(*picture.colors, picture.opacity, part);
    // The end is excluded, so a centre exactly between two adjoining pictures of the same
    // direction isn't painted twice.
    const auto isInside = [](double place) { return place >= 0 && place < 1; };
    if (ay == 0 && bx == 0) { // If the picture is upright, the columns are the same for all rows.
        std::vector<std::pair<int, Sampler::Pair>> columns;
        for (int x = 0; x < canvas.width; ++x) {
            // With ax = -100, by = 50 and the corner at 100, column 10 gives -89.5 * 50 / -5000 =
            // 0.895, near the right end of the mirrored picture.
            const double along = (x + 0.5 - corners[0].x) * by / area;
            if (isInside(along)) columns.emplace_back(x, sampler.columnsAt(part.left + along * width));
        }
        for (int y = 0; y < canvas.height; ++y) {
            const double down = (y + 0.5 - corners[0].y) * ax / area;
            if (!isInside(down)) continue;
            const Sampler::Pair rows = sampler.rowsAt(part.top + down * height);
            uint32_t* row = canvas.row(y);
            for (const auto& [x, pair] : columns)
                row[x] = sampler.over(row[x], pair, rows);
        }
        return;
    }
    for (int y = 0; y < canvas.height; ++y) {
        uint32_t* row = canvas.row(y);
        const double dy = y + 0.5 - corners[0].y;
        for (int x = 0; x < canvas.width; ++x) {
            const double dx = x + 0.5 - corners[0].x;
            // Solves (dx, dy) = along * a + down * b. For a = (0, 100) and b = (-50, 0), the point
            // (-10, 25) gives along = 0.25 and down = 0.2.
            const double along = (dx * by - dy * bx) / area, down = (dy * ax - dx * ay) / area;
            if (outside == Outside::continuesEdges || (isInside(along) && isInside(down)))
                row[x] = sampler.over(row[x], sampler.columnsAt(part.left + std::clamp(along, 0.0, 1.0) * width),
                                      sampler.rowsAt(part.top + std::clamp(down, 0.0, 1.0) * height));
        }
    }
}

// Returns the bounds of the corners, rounded outwards.
RECT boxAround(const tagFPOINT (&corners)[4], const RECT& visible) {
    const auto [left, right] = std::ranges::minmax({corners[0].x, corners[1].x, corners[2].x, corners[3].x});
    const auto [top, bottom] = std::ranges::minmax({corners[0].y, corners[1].y, corners[2].y, corners[3].y});
    // Without overlap with `visible`, the right side ends up left of the left one or the bottom
    // above the top, so callers check for an empty box.
    return {std::max(cut(std::floor(left)), visible.left), std::max(cut(std::floor(top)), visible.top),
            std::min(cut(std::ceil(right)), visible.right), std::min(cut(std::ceil(bottom)), visible.bottom)};
}

void fill(const Canvas& canvas, uint32_t color) {
    std::fill_n(canvas.row(0), size_t(canvas.width) * size_t(canvas.height), color);
}

void paintOnScreen(HDC dc, const LaidPicture& picture, const tagFPOINT (&corners)[4], const RECT& box) {
    const Canvas canvas(box.width(), box.height());
    if (!canvas) return;
    // The present pixels are fetched first, since translucent pixels are blended with them and
    // those outside of the corners are written back unchanged.
    BitBlt(canvas.dc(), 0, 0, canvas.width, canvas.height, dc, box.left, box.top, SRCCOPY);
    lay(canvas, picture, corners, box);
    BitBlt(dc, box.left, box.top, box.width(), box.height(), canvas.dc(), 0, 0, SRCCOPY);
}

// Records a picture in a metafile. The coordinates there are much finer than the picture's pixels, which are kept
// unchanged.
class RecordedPicture {
public:
    RecordedPicture(const PaintDevice& device, const LaidPicture& picture, const tagFPOINT (&wanted)[4],
                    const RECT& visible)
        : device(device)
        , picture(picture)
        , standing(standingOf(wanted)) {
        // Rounded to whole units, else the picture would be resampled and lose sharpness.
        std::ranges::transform(wanted, corners, [this](tagFPOINT corner) {
            return standing == Standing::askew ? corner : tagFPOINT{std::round(corner.x), std::round(corner.y)};
        });
        const double width = distance(corners[0], corners[1]), height = distance(corners[0], corners[3]);
        box = boxAround(corners, visible);
        const double columns = picture.part.right - picture.part.left, rows = picture.part.bottom - picture.part.top;
        // Picture pixels per unit of the device: 300 columns on 1200 units give 0.25.
        double across = columns / std::max(width, 1.0), down = rows / std::max(height, 1.0);
        // After a quarter turn the picture's columns run down the device, but the canvas is
        // measured along the device's axes.
        if (standing == Standing::onItsSide) std::swap(across, down);
        if (standing == Standing::askew) { // the pixels must be resampled, so a higher resolution is used to hide them
            constexpr double smooth = 600;
            // Brings the longer side to at least 600 pixels: a picture of 150 x 100 gets a factor
            // of 4.
            across = down = std::max(across, down) * std::max(smooth / std::max(columns, rows), 1.0);
        }
        const auto pixels = [most = recordedScale(device.state, device.mapper)](LONG units, double enough) {
            constexpr double rounding = 1e-3;
            // Without the small deduction, a product such as 300.0000001 would be rounded up to
            // 301, and the pixels would no longer be kept unchanged.
            return std::max(cut(std::ceil(units * std::min(enough, most) - rounding)), 1);
        };
        size = {pixels(box.width(), across), pixels(box.height(), down)};
    }

    void write() const {
        if (box.empty()) return;
        const Canvas canvas(size.cx, size.cy);
        if (!canvas) return;
        const bool isCutByPath = standing == Standing::askew && device.state.outputKind() != DrawDevice::inMetafile;
        // Outside of an askew picture the canvas must be white, as cutOut relies on it; blend
        // needs it to find the opacity.
        fill(canvas, 0xFFFFFFFF);
        // A path cuts through pixels, and whoever shows the file may mix them with their neighbours. So white ones
        // outside of the path would be seen along it.
        lay(canvas, picture, corners, box, isCutByPath && !picture.opacity ? Outside::continuesEdges : Outside::stays);
        if (picture.opacity && device.state.outputKind() == DrawDevice::inEnhMetafile) return blend(canvas);
        // Except for askew pictures, the rounded corners fill the box completely, so no clipping
        // is needed.
        if (standing != Standing::askew) return copy(canvas, SRCCOPY);
        if (device.state.outputKind() == DrawDevice::inMetafile) return cutOut(canvas);
        const FOutlineHolder frame = frameOf(corners);
        // The current clip is kept before SelectClipPath narrows it.
        const KeptClip kept(device.dc);
        FMegaPPLineToPath(device.dc, frame.get());
        SelectClipPath(device.dc, RGN_AND);
        copy(canvas, SRCCOPY);
    }

private:
    void copy(const Canvas& canvas, DWORD rop) const {
        StretchBlt(device.dc, box.left, box.top, box.width(), box.height(), canvas.dc(), 0, 0, size.cx, size.cy, rop);
    }
    // Old metafiles don't support clipping to paths. The area is first painted white; then the picture, whose outside
    // is white, is combined with it.
    void cutOut(const Canvas& onWhite) const {
        const Canvas room(size.cx, size.cy);
        const Pixels white = createPixels({1, 1, 24});
        if (!room || !white) return;
        std::fill_n(white->row(0), 3, uint8_t(255));
        fill(room, 0);
        // A single white pixel stretched over the same corners gives a mask that covers exactly
        // the pixels of the picture.
        lay(room, {.colors = white.get(), .part = {0, 0, 1, 1}}, corners, box);
        // The order matters. Inside, OR with white gives white and AND then leaves the picture;
        // outside, OR with black and AND with white both leave the device as it was.
        copy(room, SRCPAINT);
        copy(onWhite, SRCAND);
    }
    void blend(const Canvas& onWhite) const {
        const Canvas canvas(size.cx, size.cy);
        if (!canvas) return;
        fill(canvas, 0);
        // This is the picture on black, whose colours are already multiplied by the opacity.
        // Together with the one on white it tells the opacity: 200 at opacity 128 becomes 100 and
        // 227, and the difference of 127 is 255 - 128.
        lay(canvas, picture, corners, box);
        setAlpha(canvas, onWhite);
        constexpr uint8_t opaque = 255;
        AlphaBlend(device.dc, box.left, box.top, box.width(), box.height(), canvas.dc(), 0, 0, size.cx, size.cy,
                   opaque);
    }

    const PaintDevice& device;
    const LaidPicture& picture;
    // Set before the constructor's body runs, which needs it to decide about rounding.
    const Standing standing;
    tagFPOINT corners[4];
    RECT box;
    SIZE size;
};
} // namespace

void PaintPicture(const PaintDevice& device, const LaidPicture& picture, const tagFPOINT (&corners)[4],
                  const RECT& visible) {
    if (device.state.qualityLevel() <= DrawDevice::draft) {
        tagVNXFILLSTYLEDATA placeholder;
        placeholder.kind = tagVNXFILLSTYLEDATA::bitmap;
        const tagFillStylePack fill = {&placeholder};
        return StyledFMegaPPLineToHDC(device, frameOf(corners).get(), &fill, nullptr, nullptr);
    }
    const RECT box = boxAround(corners, visible);
    if (box.empty()) return;
    const Pixels shown = transformed(*picture.colors, device.colors);
    // `picture` is constant, so a shallow copy is pointed to the transformed colours. `shown` owns
    // them and must live until the drawing is done.
    LaidPicture drawn = picture;
    if (shown) drawn.colors = shown.get();
    if (isReadable(device.dc)) return paintOnScreen(device.dc, drawn, corners, box);
    // If the printer doesn't take the pixels, the picture is recorded at the device's resolution
    // instead.
    if (device.state.outputKind() == DrawDevice::onPrinter && PrintPixels(device, drawn, corners, visible)) return;
    RecordedPicture(device, drawn, corners, visible).write();
}
