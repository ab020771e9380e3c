/*
 * Turns the pages and frames of an image in memory. Each Turn is looked up in a table as quarter
 * turns followed by flips, and turnPage() carries these out for one page. It first converts the
 * data that depend on the old size, then turns the pixels. An error is thrown at the page where it
 * occurs, and the pages before it stay turned.
 */
#include "imaging/metadata/turned_image.h"

#include "imaging/animation/frames.h"
#include "imaging/core/errors.h"
#include "imaging/core/exif_data.h"
#include "imaging/core/image_store.h"
#include "imaging/core/pages.h"
#include "imaging/effects/picture_tools.h"
#include "imaging/effects/turning.h"
#include "imaging/metadata/exif_files.h"

namespace {
// Quarter turns to the right, followed by flips: 1 left to right, 2 top to bottom.
struct Moves {
    int quarters, flips;
};
// Indexed by Turn, so the order has to match that enumeration. A half turn consists of both flips
// and needs no quarter turns.
constexpr Moves moves[] = {{0, 0}, {0, 2}, {0, 1}, {1, 0}, {0, 3}, {3, 0}, {1, 1}, {1, 2}};

// Rotates the seed points of transparent regions. KBLFlipImage() mirrors these points itself.
void turnPoints(KblImageRecord& image, SIZE size, int quarters) {
    for (KblTransparencyEntry& entry : image.transparency) {
        if (entry.kind != KblTransparencyEntry::region) continue;
        SIZE now = size;
        for (int i = 0; i < quarters; ++i) {
            // For a point at 10, 20 in a picture of 400 x 300, one step gives 300 - 1 - 20 = 279
            // across and 10 down.
            entry.seedX = std::exchange(entry.seedY, entry.seedX);
            std::swap(now.cx, now.cy);
            entry.seedX = now.cx - 1 - entry.seedX;
        }
    }
}

// Moves a frame to its position on the transformed screen of the animation.
void turnPlace(AnimFrameExtra& frame, SIZE size, Moves move) {
    for (int i = 0; i < move.quarters; ++i) {
        frame.left = std::exchange(frame.top, frame.left);
        // A frame of 100 x 50 at 10, 20 on a screen of 400 x 300 gets left = 300 - 20 - 50 = 230
        // and top = 10. The screen and the frame swap their sides afterwards, so the next step and
        // the flips work with the turned sizes.
        frame.left = frame.screenHeight - frame.left - size.cy;
        std::swap(frame.screenWidth, frame.screenHeight);
        std::swap(size.cx, size.cy);
    }
    if (move.flips & 1) frame.left = frame.screenWidth - frame.left - size.cx;
    if (move.flips & 2) frame.top = frame.screenHeight - frame.top - size.cy;
}

// The number of quarters has to be odd, since the resolutions are swapped just once.
void turnByQuarters(HIMAGE image, int quarters) {
    const WriteLock writing(image);
    if (!writing) throw KxlError::failed;
    writing.setPixels(turnedByQuarters(*writing->pixels, quarters));
    writing->maskImage.reset();
    writing->rotatedImage.reset();
    std::swap(writing->resolution.x, writing->resolution.y);
    if (writing->exif) writing->exif->exchangeResolutions();
    if (writing->alphaImage) turnByQuarters(writing->alphaImage.get(), quarters);
}

void turnPage(HIMAGE page, Moves move) {
    {
        const WriteLock writing(page);
        if (!writing) throw KxlError::failed;
        // The old size is needed here, so this block comes before the pixels are turned. The lock
        // ends with the block, and turnByQuarters() takes its own.
        const SIZE size{writing->pixels->width, writing->pixels->height};
        turnPoints(*writing, size, move.quarters);
        if (writing->animInfo) turnPlace(*writing->animInfo, size, move);
        if (writing->exif) writing->exif->standUpright();
    }
    if (move.quarters) turnByQuarters(page, move.quarters);
    if (move.flips && !KBLFlipImage(page, move.flips)) throw KxlError::failed;
}
} // namespace

void standUpright(HIMAGE image) {
    for (int page = 1; page <= KblGetPageCount(image); ++page)
        if (const Turn turn = turnOfOrientation(KxlExifGetDataPtr(KblGetPage(image, page))); turn != Turn::none)
            turnPage(KblGetPage(image, page), moves[size_t(turn)]);
}

void turnImage(HIMAGE image, Turn turn) {
    for (int page = 1; page <= KblGetPageCount(image); ++page)
        turnPage(KblGetPage(image, page), moves[size_t(turn)]);
    for (int frame = 1; frame < KBLGetImageFramesNum(image); ++frame)
        turnPage(KBLGetImageFramesImage(image, frame), moves[size_t(turn)]);
}
