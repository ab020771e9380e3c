/*
 * Draws the frames of an animation into images or device contexts. drawFrame() first undoes the
 * previous frame as its disposal demands, then finds the new frame's place, saves what it will
 * cover if that must be restored, paints it through its mask and notes what to undo next. That
 * note is kept in the animation's first image, not in the target, so frames have to be drawn in
 * order and on one target at a time. KBLBitBltFrame() stands apart: it shows a single frame and
 * neither reads nor changes the note.
 */
#include <algorithm>

#include "imaging/animation/frames.h"
#include "imaging/core/errors.h"
#include "imaging/core/image_store.h"
#include "imaging/core/index_rows.h"
#include "imaging/core/masks.h"
#include "imaging/core/palettes.h"
#include "imaging/core/true_color.h"
#include "imaging/effects/fills.h"
#include "imaging/effects/painting.h"
#include "imaging/effects/picture_tools.h"
#include "imaging/effects/transparency.h"
#include "platform/base/numbers.h"

namespace {
// Copies the overlapping part.
void copyPixels(PixelMemory& target, const PixelMemory& source, const PixelMemory* mask, int x, int y) {
    // The limits are columns of the source: with x = -3, a source 10 wide and a target 5 wide,
    // columns 3 to 7 are copied to 0 to 4.
    const int left = std::max(0, -x), right = std::min(source.width, target.width - x);
    const int top = std::max(0, -y), bottom = std::min(source.height, target.height - y);
    // Only the width needs a check, as the loop over the lines does nothing when the height is
    // empty.
    if (left >= right) return;
    const size_t bytes = size_t(target.bitsPerPixel) / 8;
    std::vector<uint8_t> row(size_t(source.width) * bytes);
    std::array<uint8_t, 256> indices{}; // maps the source's palette to the target's
    // The nearest colors are searched once for each palette entry, not for each pixel.
    if (bytes == 1)
        for (size_t i = 0; i < source.colors.size(); ++i)
            indices[i] = uint8_t(nearestColor(target.colors, source.colors[i]));
    for (int line = top; line < bottom; ++line) {
        if (bytes == 3) {
            trueColorRow(source, source.row(line), row.data());
        } else {
            // The whole row is unpacked, even its clipped parts, so that source columns can be
            // used as positions in row.
            unpackIndices(source.row(line), source.bitsPerPixel, source.width, row.data());
            std::ranges::transform(row, row.begin(), [&](uint8_t index) { return indices[index]; });
        }
        uint8_t* out = target.row(y + line) + ptrdiff_t(x) * ptrdiff_t(bytes);
        const uint8_t* covered = mask ? mask->row(line) : nullptr;
        if (!covered) {
            std::copy(&row[size_t(left) * bytes], row.data() + size_t(right) * bytes, out + size_t(left) * bytes);
            continue;
        }
        // The mask has the source's coordinates, and a set bit hides the pixel. The highest bit is
        // the leftmost: column 10 is bit 0x20 of byte 1.
        for (int column = left; column < right; ++column)
            if (!(covered[column / 8] & 0x80 >> column % 8))
                std::copy_n(&row[size_t(column) * bytes], bytes, out + size_t(column) * bytes);
    }
}

// Returns the frame's mask in 1 bit; empty if the frame is opaque.
OwnedImage maskOfFrame(HIMAGE frame) {
    OwnedImage mask(KBLGetImageTransparentImage(frame));
    const ReadLock reading(mask.get());
    // An opaque frame has no readable mask, and a mask of 1 bit is ready for use.
    if (!reading || reading.pixels().bitsPerPixel == 1) return mask;
    const PixelMemory& levels = reading.pixels();
    const Pixels bits = newPixels(levels.width, levels.height, 1);
    std::vector<uint8_t> hidden(size_t(levels.width));
    for (int y = 0; y < levels.height; ++y) {
        alphaRow(levels, y, hidden.data());
        // Levels below 128 hide the pixel, so 127 becomes 1 and 128 becomes 0; partial
        // transparency is lost.
        std::ranges::transform(hidden, hidden.begin(), [](uint8_t level) { return uint8_t(level < 128); });
        packIndices(hidden.data(), 1, levels.width, bits->row(y));
    }
    return createImage(bits);
}

struct Placement {
    RECT rect{}; // right and bottom are excluded
    int disposal = 0;
};

// Computes the frame's position in a target rectangle that represents the screen of the animation. The frame itself
// isn't scaled.
Placement placementOf(HIMAGE frame, const RECT& target) {
    const ReadLock reading(frame);
    if (!reading) throw KxlError::badArgument;
    const AnimFrameExtra extra = reading->animInfo ? *reading->animInfo : AnimFrameExtra();
    // Without a screen size there is nothing to scale by, and a division by zero must be avoided.
    const bool scaled = extra.screenWidth != 0 && extra.screenHeight != 0;
    // A screen 100 wide in a target from 0 to 200 gives 2: a frame at 10 with width 30 then covers
    // 20 to 80.
    const double x = scaled ? double(target.right - target.left) / extra.screenWidth : 1;
    // This factor passes through float and the horizontal one doesn't, so products near one half
    // may round differently on the two axes.
    const float y = scaled ? float(double(target.bottom - target.top) / extra.screenHeight) : 1;
    const int left = target.left + roundHalfAway(extra.left * x),
              top = target.top + roundHalfAway(extra.top * double(y));
    // Position and size are rounded separately, so the size doesn't change with the position.
    return {{left, top, left + roundHalfAway(reading.pixels().width * x),
             top + roundHalfAway(reading.pixels().height * double(y))},
            extra.disposal};
}

// Copies the part of a picture inside the rectangle; null if there is none.
Pixels partOf(HIMAGE image, RECT rect) {
    const ReadLock reading(image);
    if (!reading) return nullptr;
    const PixelMemory& pixels = reading.pixels();
    const int left = std::max<int>(rect.left, 0), top = std::max<int>(rect.top, 0);
    const int right = std::min<int>(rect.right, pixels.width), bottom = std::min<int>(rect.bottom, pixels.height);
    // Pixels of less than 8 bits don't start at whole bytes, so such images give no part either.
    if (left >= right || top >= bottom || pixels.bitsPerPixel < 8) return nullptr;
    const Pixels part = newPixels(right - left, bottom - top, pixels.bitsPerPixel);
    // The indices mean nothing without their palette, which copyPixels() needs to match colors
    // when the part is drawn.
    part->colors = pixels.colors;
    const size_t bytes = size_t(pixels.bitsPerPixel) / 8;
    for (int y = top; y < bottom; ++y)
        std::copy_n(pixels.row(y) + size_t(left) * bytes, size_t(right - left) * bytes, part->row(y - top));
    return part;
}

// Accepts a null part, so callers can pass the result of partOf() unchecked.
void draw(HIMAGE target, const Pixels& part, int x, int y) {
    const WriteLock writing(target);
    if (writing && part) copyPixels(writing.pixels(), *part, nullptr, x, y);
}

// Disposes of the previous frame.
void dispose(HIMAGE target, const AnimFrameExtra::Pending& pending, COLORREF background, HIMAGE backgroundImage) {
    // Disposal 3 restores the saved pixels, and 2 puts back the background, from the image if
    // there is one and otherwise as a color. Other values, or 3 without saved pixels, leave the
    // frame in place.
    const RECT& rect = pending.rect;
    if (pending.disposal == 3 && pending.snapshot) {
        draw(target, pending.snapshot, rect.left, rect.top);
    } else if (pending.disposal == 2 && backgroundImage) {
        // The background image uses the target's coordinates, so the same rectangle is cut out and
        // drawn.
        draw(target, partOf(backgroundImage, rect), rect.left, rect.top);
    } else if (pending.disposal == 2) {
        // The filled rectangle includes its right and bottom edges, while RECT excludes them.
        KBLFillImageByRGBColor2(target, background, rect.left, rect.top, rect.right - 1, rect.bottom - 1);
    }
}

// Draws one frame of the animation; a negative number only undoes the previous one. Does nothing
// if the first image has no animInfo, since the note for the next call would have no place.
void drawFrame(HIMAGE target, const RECT& screen, HIMAGE animation, int number, COLORREF background,
               HIMAGE backgroundImage) {
    const HIMAGE frame = KBLGetImageFramesImage(animation, std::max(number, 0));
    AnimFrameExtra::Pending pending;
    {
        // The note is copied and the lock released before the calls below, which lock images
        // themselves.
        const ReadLock reading(animation);
        if (!reading || !reading->animInfo || !frame) return;
        pending = reading->animInfo->pending;
    }
    // For frame 0, disposal 3 becomes 2, so that the area is cleared to the background.
    const auto startAgain = [&] { // there is nothing to restore before the first frame
        if (number != 0 || pending.disposal != 3) return;
        pending.disposal = 2;
        pending.snapshot.reset();
    };
    // Covers a note left by an earlier round that ended with disposal 3.
    startAgain();
    dispose(target, pending, background, backgroundImage);

    const Placement placement = placementOf(frame, screen);
    // Taken after dispose() and before painting; otherwise the saved pixels would contain the
    // previous frame or this one.
    pending.snapshot = placement.disposal == 3 && number != 0 ? partOf(target, placement.rect) : nullptr;
    if (number >= 0) {
        const OwnedImage mask = maskOfFrame(frame);
        KBLRenderImageTo(target, frame, mask.get(), placement.rect.left, placement.rect.top);
    }
    pending.disposal = placement.disposal;
    pending.rect = placement.rect;
    // partOf() cuts off what lies left of or above the target, so the saved pixels begin at the
    // clamped corner. For a frame at -5 they start at column 0 and must return there.
    pending.rect.left = std::max(pending.rect.left, 0);
    pending.rect.top = std::max(pending.rect.top, 0);
    // This time for the frame just drawn: frame 0 has no saved pixels, so its own disposal 3 is
    // noted as 2.
    startAgain();
    // Locked only now, because frame 0 is this same image and the calls above lock it for reading.
    const WriteLock writing(animation);
    if (writing && writing->animInfo) writing->animInfo->pending = std::move(pending);
}
} // namespace

// Paints the source at its own size, clipped to the target, and leaves out the pixels set in the
// mask. A mask of 0 means opaque. Returns 0 if the images don't fit together.
int KBLRenderImageTo(HIMAGE target, HIMAGE source, HIMAGE mask, int x, int y) {
    return kxlExported([&] {
        // Checked before locking, since the same image would be locked for writing and for
        // reading.
        if (target == source || target == mask) return 0;
        const WriteLock writing(target);
        const ReadLock reading(source), covered(mask);
        if (!writing || !reading || (mask && !covered)) return 0;
        const int depth = writing->pixels->bitsPerPixel, own = reading.pixels().bitsPerPixel;
        // The target has 8 or 24 bits, and the source may not be deeper: 4 into 8 works, 24 into 8
        // is refused.
        if ((depth != 8 && depth != 24) || (own > 8 && own != 24) || own > depth) return 0;
        // copyPixels() reads the mask with the source's rows and columns, so the sizes must be
        // equal.
        if (mask && (covered.pixels().bitsPerPixel != 1 || covered.pixels().width != reading.pixels().width ||
                     covered.pixels().height != reading.pixels().height))
            return 0;
        copyPixels(writing.pixels(), reading.pixels(), mask ? &covered.pixels() : nullptr, x, y);
        return 1;
    });
}

// The rectangle stands for the whole screen of the animation and moves the frame without
// stretching its pixels. The unnamed parameters have no effect, and the result is 0 whether or not
// something was drawn.
int KBLStretchBltFrame(HIMAGE target, int left, int top, int right, int bottom, HIMAGE animation, int frame, int, int,
                       int, int, int, int, int, COLORREF background, HIMAGE backgroundImage) {
    kxlExported([&] { drawFrame(target, {left, top, right, bottom}, animation, frame, background, backgroundImage); });
    return 0;
}

int KBLRenderFrames(HIMAGE animation, HIMAGE target, int x, int y, int first, int last, COLORREF background,
                    HIMAGE backgroundImage, int keepLastFrame) {
    return kxlExported([&] {
        const int count = KBLGetImageFramesNum(animation);
        // Also needed for the next line, as std::clamp requires that the upper limit isn't below
        // the lower one.
        if (count == 0) return 0;
        last = std::clamp(last, 0, count - 1);
        const RECT screen{x, y, x + KBLWidthFrameScreenReal(animation), y + KBLHeightFrameScreenReal(animation)};
        // first is limited by the corrected last, so 5 to 2 draws only frame 2.
        for (int frame = std::clamp(first, 0, last); frame <= last; ++frame)
            drawFrame(target, screen, animation, frame, background, backgroundImage);
        // The number -1 undoes the last frame as its disposal demands and paints nothing new.
        if (!keepLastFrame) drawFrame(target, screen, animation, -1, background, backgroundImage);
        return 1;
    });
}

int KBLBitBltFrame(HDC dc, int x, int y, int, int, HIMAGE animation, int frame, int clipLeft, int clipTop,
                   int clipRight, int clipBottom, int mode, DWORD rop, int unused) {
    return kxlExported([&] {
        const HIMAGE image = KBLGetImageFramesImage(animation, frame);
        RECT rect{};
        {
            const ReadLock reading(image);
            if (!reading) return 0;
            if (reading->animInfo) rect = {x + reading->animInfo->left, y + reading->animInfo->top, 0, 0};
            rect.right = rect.left + reading.pixels().width;
            rect.bottom = rect.top + reading.pixels().height;
        }
        return KBLBitBlt(dc, rect.left, rect.top, rect.right, rect.bottom, image, clipLeft, clipTop, clipRight,
                         clipBottom, mode, rop, unused);
    });
}

// Drops the derived images and clears the transparency of the alpha image. The latter happens
// after the lock is released, through the handle noted under it.
int KBLClearTemporaryImages(HIMAGE image) {
    return kxlExported([&] {
        HIMAGE mask = 0;
        {
            const WriteLock writing(image);
            if (!writing) return 0;
            writing->rotatedImage.reset();
            writing->maskImage.reset();
            mask = writing->alphaImage.get();
        }
        if (mask) KBLSetImageTransparentEx(mask, 0);
        return 1;
    });
}
