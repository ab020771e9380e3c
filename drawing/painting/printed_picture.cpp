/*
 * Hands pictures to the printer with their own pixels and three corners, instead of resampling
 * them to the device. PrintPhotograph passes on the stored file, or a part of it that is decoded
 * late; PrintPixels joins colours and opacity and reduces them if they exceed the resolution
 * limit. Both get a matrix from placeOf, find the seen part with it, clip what extends beyond the
 * frame and end in PrintPicture. The scale functions at the end tell other code the same limit as
 * a ratio to the device's resolution.
 */
#include "drawing/painting/printed_picture.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "common/drawing/mapper.h"
#include "drawing/geometry/conversions.h"
#include "drawing/painting/device_tools.h"
#include "drawing/painting/outline_output.h"
#include "drawing/services/color_transform.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/images.h"
#include "imaging/core/owned_image.h"
#include "imaging/effects/processing.h"
#include "platform/base/numbers.h"
#include "platform/graphics/printing.h"

namespace {
// Maps the complete picture to the device, including the parts that aren't shown.
Matrix placeOf(const LaidPicture& picture, const tagFPOINT (&corners)[4]) {
    const tagFRECT& part = picture.part;
    const double width = part.right - part.left, height = part.bottom - part.top;
    // The matrix holds the device's distance for one picture pixel. If columns 10 to 110 go from x
    // = 50 to 250, m11 is 2 and dx is 50 - 2 * 10 = 30, where column 0 would be.
    Matrix place{(corners[1].x - corners[0].x) / width, (corners[1].y - corners[0].y) / width,
                 (corners[3].x - corners[0].x) / height, (corners[3].y - corners[0].y) / height};
    place.dx = corners[0].x - place.m11 * part.left - place.m21 * part.top;
    place.dy = corners[0].y - place.m12 * part.left - place.m22 * part.top;
    return place;
}
// Returns the part that is neither outside of the frame nor of the visible area, in pixels of the picture.
RealBox seenPart(const LaidPicture& picture, const Matrix& place, const RECT& visible) {
    constexpr double mixed = 1; // viewers mix the pixels at the edge with their neighbours
    const RealBox area{{double(visible.left), double(visible.top)}, {double(visible.right), double(visible.bottom)}};
    const tagFRECT& part = picture.part;
    // The matrix must be invertible, so callers first check that its area isn't 0. Growing may
    // exceed the picture, which pixelsWithin corrects.
    return place.inverse().around(area).within({{part.left, part.top}, {part.right, part.bottom}}).grown(mixed);
}
// Number of the picture's pixels for each printer pixel.
double pixelsIn(const Matrix& place) { return 1 / std::max({place.scaleX(), place.scaleY(), 1e-9}); }

double most(const DrawDevice& state, HDC dc) {
    // 300 dots per inch on a printer with 600 give 0.5 picture pixels per printer pixel. Without a
    // limit the result is infinite, so comparisons with it have no effect.
    const int limit = state.pictureResolution, printer = GetDeviceCaps(dc, LOGPIXELSX);
    return limit > 0 && printer > 0 ? double(limit) / printer : HUGE_VAL;
}

// The same for metafiles, whose units aren't pixels.
double mostInMetafile(const DrawDevice& state, IVnxMapper* mapper) {
    constexpr int32_t inch = 25400;
    float units = 0;
    if (state.pictureResolution <= 0 || !mapper) return HUGE_VAL;
    // An inch is converted as a vector, so the origin isn't added. If it becomes 1200 units, a
    // limit of 300 gives 0.25.
    mapper->ScaleCoordinatesToFloat(&inch, &units, 1, IVnxMapper::vectors);
    return state.pictureResolution / std::max(std::abs(double(units)), 1.0);
}

// Clips parts of the picture that are outside of its frame.
class ClippedTo {
public:
    ClippedTo(HDC dc, const tagFPOINT (&corners)[4], bool isNeeded) {
        if (!isNeeded) return;
        // The clip is kept before it is changed. The object must live until the picture is
        // printed, so callers give it a name.
        kept.emplace(dc);
        const tagFPOINT around[] = {corners[0], corners[1], corners[2], corners[3], corners[0]};
        FMegaPPLineToPath(dc, FOutlineHolder(CreateFMegaPPLineFromFPoints(around, int(std::size(around)))).get());
        SelectClipPath(dc, RGN_AND);
    }

private:
    std::optional<KeptClip> kept;
};

// Returns the part with premultiplied alpha.
Pixels joined(const LaidPicture& picture, const RECT& part) {
    // The part must lie within the picture, since rows and columns aren't checked here.
    Pixels pixels = createPixels({part.width(), part.height(), 32, true});
    if (!pixels) throw std::bad_alloc();
    for (int y = 0; y < pixels->height; ++y) {
        const uint8_t* color = picture.colors->row(part.top + y) + 3 * ptrdiff_t(part.left);
        const uint8_t* opacity = picture.opacity ? picture.opacity->row(part.top + y) + part.left : nullptr;
        uint8_t* out = pixels->row(y);
        for (int x = 0; x < pixels->width; ++x, color += 3, out += 4) {
            const int visible = opacity ? opacity[x] : 255;
            for (int channel = 0; channel < 3; ++channel)
                out[channel] = uint8_t((color[channel] * visible + 127) / 255);
            out[3] = uint8_t(visible);
        }
    }
    return pixels;
}

// Returns the pixels that are at least partly within the area. Empty if the picture is.
RECT pixelsWithin(const RealBox& area, SIZE size) {
    const auto& [first, last] = area;
    // At least one pixel remains even if the area is beyond the edge: 120 to 130 in a width of 100
    // becomes 99 to 100.
    return {std::clamp(int(std::floor(first.x)), 0, size.cx - 1), std::clamp(int(std::floor(first.y)), 0, size.cy - 1),
            std::clamp(int(std::ceil(last.x)), 1, size.cx), std::clamp(int(std::ceil(last.y)), 1, size.cy)};
}

bool printPart(HDC dc, PrintedPicture& printed, const RECT& part, const Matrix& place, const tagFRECT& frame,
               const tagFPOINT (&corners)[4]) {
    printed.upperLeft = place({double(part.left), double(part.top)});
    printed.upperRight = place({double(part.right), double(part.top)});
    printed.lowerLeft = place({double(part.left), double(part.bottom)});
    // The part consists of whole pixels and has a margin, so it can exceed a cropped frame: a left
    // side of 2.5 leads to column 1, and the rest must be clipped.
    const bool isInside = float(part.left) >= frame.left && float(part.top) >= frame.top &&
                          float(part.right) <= frame.right && float(part.bottom) <= frame.bottom;
    const ClippedTo clip(dc, corners, !isInside);
    return PrintPicture(dc, printed);
}

// Image functions ignore the fourth byte, so the opacity is scaled separately.
Pixels reduced(const Pixels& pixels, double scale, int interpolation) {
    const int width = std::max(cutHalf(pixels->width * scale), 1),
              height = std::max(cutHalf(pixels->height * scale), 1);
    Pixels result = createPixels({width, height, 32, true});
    if (!result) throw std::bad_alloc();
    // Copies `count` bytes of each pixel, starting at `first`, into an image of their own, scales
    // it and puts them back at the same place.
    const auto resize = [&](int first, int count) {
        const OwnedImage source(KBLCreateImage(pixels->width, pixels->height, 8 * count));
        const OwnedImage target(KBLCreateImage(width, height, 8 * count));
        if (!source || !target) throw std::bad_alloc();
        uint8_t* in = KBLGetBits(source.get()); // the rows are stored from bottom to top
        for (int y = pixels->height; y-- > 0; in += KBLGetScanBytes(source.get()))
            for (int x = 0; x < pixels->width; ++x)
                std::copy_n(pixels->row(y) + 4 * ptrdiff_t(x) + first, count, in + count * ptrdiff_t(x));
        if (!IPLResize(source.get(), target.get(), width, height, interpolation)) return false;
        const uint8_t* out = KBLGetBits(target.get());
        for (int y = height; y-- > 0; out += KBLGetScanBytes(target.get()))
            for (int x = 0; x < width; ++x)
                std::copy_n(out + count * ptrdiff_t(x), count, result->row(y) + 4 * ptrdiff_t(x) + first);
        return true;
    };
    // Colours and opacity must both succeed. Otherwise the unreduced pixels are returned, as a
    // half-filled result would be unusable.
    return resize(0, 3) && resize(3, 1) ? result : pixels;
}
} // namespace

double printedScale(const PaintDevice& device) {
    if (device.state.outputKind() != DrawDevice::onPrinter) return recordedScale(device.state, device.mapper);
    constexpr double finest = 2; // all these pictures of a page are in memory at once
    // A limit of 1200 on a printer with 300 gives 4, which is cut to 2. Without a limit the
    // device's own resolution is enough.
    return device.state.pictureResolution > 0 ? std::min(most(device.state, device.dc), finest) : 1;
}

double printedScale(IVnxDrawContext& context) {
    Holder<IVnxMapper> mapper;
    context.GetMapper(mapper.out());
    PaintDevice device{nullptr, mapper.get(), nullptr, {}};
    context.GetDeviceType(&device.state);
    context.GetDC(&device.dc);
    return printedScale(device);
}

double recordedScale(const DrawDevice& state, IVnxMapper* mapper) {
    const int kind = state.outputKind();
    const bool isMetafile = kind == DrawDevice::inMetafile || kind == DrawDevice::inEnhMetafile;
    // Not above 1, so a picture gets at most one pixel per unit of the metafile.
    return isMetafile ? std::min(mostInMetafile(state, mapper), 1.0) : 1;
}

bool PrintPhotograph(const PaintDevice& device, const LaidPicture& picture, const tagFPOINT (&corners)[4],
                     const RECT& visible) {
    constexpr double hardlyMore = 1.1;
    // A file is sent as it is, so its colours can't be transformed on the way.
    if (device.state.qualityLevel() <= DrawDevice::draft || (device.colors && device.colors->IsActive())) return false;
    const Matrix place = placeOf(picture, corners);
    // Up to a tenth above the limit is accepted, so that the file needn't be decoded and scaled
    // for a tiny gain.
    if (place.area() == 0 || pixelsIn(place) > most(device.state, device.dc) * hardlyMore) return false;

    const auto& [file, form] = *picture.photograph;
    const SIZE upright = picture.photograph->uprightSize();
    // One percent of the longer side: of 4000 x 3000 pixels, a strip of 40 may be hidden and the
    // file is still sent whole.
    const double hardlyAnything = std::max(upright.cx, upright.cy) / 100.0;
    const RealBox whole{{}, {double(upright.cx), double(upright.cy)}};
    const RealBox seen = seenPart(picture, place, visible);
    const bool isSeenWhole = seen.grown(hardlyAnything).contains(whole);
    if (!isSeenWhole && device.state.pictureResolution <= 0)
        return false;       // the pixels needn't be finer than the device
    // Stands after the checks of resolution and visibility, so that a caller without a file gets
    // their answer too.
    if (!file) return true; // the caller only asks
    PrintedPicture printed;
    if (!isSeenWhole) {
        // Whoever takes the pictures out of a PDF file would see what was cut off. All photographs of a page may have
        // gigabytes of pixels, so each is only decoded when it is written.
        const RECT part = pixelsWithin(seen, upright);
        if (part.empty()) return true;
        // The function may run after this one has returned, so it shares ownership of the file and
        // has its own copy of `part`.
        printed.unpack = [file = file, part] {
            const KblStoredPicture stored = KblReadStoredPicture(*file, {});
            return stored.colors ? joined({.colors = stored.colors.get()}, part) : nullptr;
        };
        return printPart(device.dc, printed, part, place, picture.part, corners);
    }

    // Tells where a corner of the stored picture is once it is turned upright. With an upright
    // size of 3000 x 4000, {1, 0} becomes (3000, 0), which is then mapped to the device.
    const auto cornerAt = [&](POINT part) { return place({double(part.x) * upright.cx, double(part.y) * upright.cy}); };
    printed.photograph = file;
    printed.size = form.size;
    printed.upperLeft = cornerAt(form.upperLeft);
    printed.upperRight = cornerAt(form.upperRight);
    printed.lowerLeft = cornerAt(form.lowerLeft);
    printed.unpack = [file = file] {
        // The corners above already contain the turning, so the pixels must stay as stored, or
        // they would be turned twice.
        const KblStoredPicture stored = KblReadStoredPicture(*file, {}, KblTurning::asStored);
        return stored.colors
                   ? joined({.colors = stored.colors.get()}, {0, 0, stored.colors->width, stored.colors->height})
                   : nullptr;
    };
    const tagFRECT& part = picture.part;
    const bool isWhole =
        part.left <= 0 && part.top <= 0 && part.right >= float(upright.cx) && part.bottom >= float(upright.cy);
    const ClippedTo clip(device.dc, corners, !isWhole);
    return PrintPicture(device.dc, printed);
}

bool PrintPixels(const PaintDevice& device, const LaidPicture& picture, const tagFPOINT (&corners)[4],
                 const RECT& visible, Enlarged enlarged) {
    const Matrix place = placeOf(picture, corners);
    // True means that nothing is left to do, so the caller doesn't try another way.
    if (place.area() == 0) return true;
    const RECT part = pixelsWithin(seenPart(picture, place, visible), {picture.colors->width, picture.colors->height});
    if (part.empty()) return true;
    PrintedPicture printed;
    printed.pixels = joined(picture, part);
    // With a limit of 0.5 and 2 picture pixels per printer pixel, the picture is reduced to a
    // quarter.
    const double scale = most(device.state, device.dc) / pixelsIn(place);
    if (scale < 1) printed.pixels = reduced(printed.pixels, scale, device.state.resampling);
    printed.isSharp = enlarged == Enlarged::sharply;
    // The corners come from `part` in original pixels, so reducing doesn't change the place or
    // size on paper.
    return printPart(device.dc, printed, part, place, picture.part, corners);
}
