/*
 * Keeps animations as chains of images and gives access to their data. Each image owns the next
 * one through nextFrame, and the handle of the first stands for the whole animation. An image's
 * animInfo mixes what belongs to the frame, such as position and delay, with what belongs to the
 * animation, such as screen size and loop count, so changes to one group must preserve the other.
 * Functions that walk the chain lock one image at a time and start at the image they are given, so
 * a later frame yields only the rest.
 */
#include "imaging/animation/frames.h"

#include <algorithm>

#include "imaging/core/errors.h"
#include "imaging/core/image_store.h"
#include "imaging/effects/transparency.h"

namespace {
// Marks a transparent color given as a palette index: index 5 is passed as 0x01000005.
constexpr uint32_t indexKind = 0x01000000;

// Gives 0 both at the end and for an image that can't be read, so loops over the chain end in
// either case.
HIMAGE nextOf(HIMAGE frame) {
    const ReadLock reading(frame);
    return reading ? reading->nextFrame.get() : HIMAGE(0);
}

// Stores the handle of the first frame and the size of the screen in every frame.
void tellFrames(HIMAGE first, SIZE screen) {
    for (HIMAGE frame = first; frame;) {
        const WriteLock writing(frame);
        if (!writing) return;
        writing->firstFrame = first;
        // Existing data are kept, as they hold the frame's delay and position.
        if (!writing->animInfo) writing->animInfo = std::make_shared<AnimFrameExtra>();
        writing->animInfo->screenWidth = screen.cx;
        writing->animInfo->screenHeight = screen.cy;
        frame = writing->nextFrame.get();
    }
}
} // namespace

// Inserts the frame so that it gets the number position; a negative number or one past the end
// appends it. The chain takes over the frame, and whatever followed it before is replaced.
int KBLAddImageFrame(HIMAGE animation, HIMAGE frame, int position) {
    return kxlExported([&] {
        if (!animation || !frame || animation == frame || !ReadLock(frame)) return 0;
        SIZE screen{};
        {
            const ReadLock reading(animation);
            if (!reading) return 0;
            if (reading->animInfo) screen = {reading->animInfo->screenWidth, reading->animInfo->screenHeight};
        }
        // The frame becomes the new first one and owns the old animation, so the caller must go on
        // with the frame's handle.
        if (position == 0) {
            WriteLock(frame)->nextFrame.reset(animation);
            tellFrames(frame, screen);
            return 1;
        }
        HIMAGE before = animation;
        // For position 2, one step leads to the second frame, and the new one goes behind it as
        // number 2, counted from 0.
        for (int i = 1; i != position; ++i) {
            const HIMAGE next = nextOf(before);
            if (!next) break;
            before = next;
        }
        {
            const WriteLock previous(before), added(frame);
            if (!previous || !added) return 0;
            // The rest of the chain moves to the new frame first; linking the frame before that
            // would drop the rest.
            added->nextFrame = std::move(previous->nextFrame);
            previous->nextFrame.reset(frame);
        }
        tellFrames(animation, screen);
        return 1;
    });
}

// Turns each frame into an image of its own. The links are gone afterwards, so a caller who needs
// the handles must fetch them before.
int KBLSplitAllImageFrame(HIMAGE first) {
    return kxlExported([&] {
        for (HIMAGE frame = first; frame;) {
            const WriteLock writing(frame);
            if (!writing) return 0;
            writing->firstFrame = frame;
            // What was noted for undoing a drawn frame makes no sense outside the animation.
            if (writing->animInfo) writing->animInfo->pending = {};
            // release() gives up the next frame without destroying it, unlike reset().
            frame = writing->nextFrame.release();
        }
        return first ? 1 : 0;
    });
}

// Counts the given image too, so a single image gives 1 and only the handle 0 gives 0.
int KBLGetImageFramesNum(HIMAGE image) {
    return kxlExported([&] {
        int count = 0;
        for (; image; image = nextOf(image))
            ++count;
        return count;
    });
}

// Numbers count from 0, and negative ones give the image itself. Past the end the result is 0, as
// for number 3 of three frames.
HIMAGE KBLGetImageFramesImage(HIMAGE image, int n) {
    return kxlExported([&] {
        for (; image && n > 0; --n)
            image = nextOf(image);
        return image;
    });
}

// Fills at most count entries and stops early at a frame without animInfo, so only the returned
// number of delays is valid.
int KBLGetImageFramesDelay(HIMAGE image, int* delays, int count) {
    return kxlExported([&] {
        int written = 0;
        while (delays && image && written < count) {
            const ReadLock reading(image);
            if (!reading || !reading->animInfo) break;
            delays[written++] = reading->animInfo->delay;
            image = reading->nextFrame.get();
        }
        return written;
    });
}

int KBLGetImageFramesInfo(HIMAGE frame, tagKblFramesInfo* info) {
    return kxlExported([&] {
        const ReadLock reading(frame);
        if (!reading || !info) return 0;
        *info = {.width = reading.pixels().width, .height = reading.pixels().height};
        // Only a single palette index fits into the transparent field; other kinds of transparency
        // leave it at its default.
        const KblTransparencyEntry& entry = reading->transparency[0];
        if (reading->transparencyCount == 1 && entry.kind == KblTransparencyEntry::index)
            info->transparent = indexKind + uint32_t(entry.blue & 0xFF);
        // A plain image still succeeds, with its size and transparency only.
        if (!reading->animInfo) return 1;
        const AnimFrameExtra& extra = *reading->animInfo;
        info->left = extra.left;
        info->top = extra.top;
        info->delay = extra.delay;
        info->disposal = extra.disposal;
        info->comment = extra.comment;
        info->frameTitle = extra.frameTitle;
        info->records = extra.records;
        return 1;
    });
}

// Replaces the frame's own data but takes the screen size, loop count and texts of the animation
// from the old ones. The width and height in info are ignored, as they follow from the pixels.
int KBLSetImageFramesInfo(HIMAGE frame, const tagKblFramesInfo* info) {
    return kxlExported([&] {
        if (!info) return 0;
        {
            const WriteLock writing(frame);
            if (!writing) return 0;
            // Starting from a new object also forgets what the last drawn frame left to undo.
            auto extra = std::make_shared<AnimFrameExtra>();
            if (writing->animInfo) { // these belong to the whole animation
                extra->screenWidth = writing->animInfo->screenWidth;
                extra->screenHeight = writing->animInfo->screenHeight;
                extra->loopCount = writing->animInfo->loopCount;
                extra->animationText = writing->animInfo->animationText;
            }
            extra->left = info->left;
            extra->top = info->top;
            extra->delay = info->delay;
            extra->disposal = info->disposal;
            extra->comment = info->comment;
            extra->frameTitle = info->frameTitle;
            std::ranges::replace(extra->frameTitle, '|', ']'); // separates titles in files
            extra->records = info->records;
            writing->animInfo = std::move(extra);
            // The scope ends here in the other case too, so the lock is gone before the calls
            // below use the frame by its handle.
            if (info->keepTransparency) return 1;
        }
        const bool index = info->transparent >> 24 == 1;
        const KblTransparencyEntry entry{.blue = int32_t(info->transparent & 0xFF),
                                         .kind = KblTransparencyEntry::index};
        // Without an index, a frame whose transparency is a 1 bit mask keeps it; otherwise the
        // last call passes no entry.
        if (!index) {
            const OwnedImage mask(KBLGetImageTransparentImage(frame));
            const ReadLock reading(mask.get());
            if (reading && reading.pixels().bitsPerPixel == 1) return 1;
        }
        return KBLSetImageTransparent(frame, &entry, index);
    });
}

int KBLGetAnimateInfo(HIMAGE image, tagKblAnimateInfo* info) {
    return kxlExported([&] {
        if (!info) return 0;
        // Set before the checks, so the number of frames is filled in even when the result is 0
        // for lack of animInfo.
        info->frameCount = KBLGetImageFramesNum(image);
        const ReadLock reading(image);
        if (!reading || !reading->animInfo) return 0;
        info->screenWidth = reading->animInfo->screenWidth;
        info->screenHeight = reading->animInfo->screenHeight;
        info->loopCount = reading->animInfo->loopCount;
        info->animationText = reading->animInfo->animationText;
        return 1;
    });
}

int KBLSetAnimateInfo(HIMAGE image, const tagKblAnimateInfo* info) {
    return kxlExported([&] {
        const WriteLock writing(image);
        // An image without animInfo is refused and doesn't become an animation here;
        // KBLAddImageFrame() and KBLSetImageFramesInfo() create these data.
        if (!writing || !info || !writing->animInfo) return 0;
        AnimFrameExtra& extra = *writing->animInfo;
        extra.screenWidth = info->screenWidth;
        extra.screenHeight = info->screenHeight;
        // Larger values wrap around: 65535 is kept as -1.
        extra.loopCount = int16_t(info->loopCount); // files store 16 bits
        extra.animationText = info->animationText;
        return 1;
    });
}

// Gives -1 for an image without animation data.
int KBLGetImagesRepeatCycle(HIMAGE image) {
    tagKblAnimateInfo info;
    return KBLGetAnimateInfo(image, &info) ? info.loopCount : -1;
}
