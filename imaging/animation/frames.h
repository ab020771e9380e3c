// Animations: a chain of images, each of which owns the next one. The handle of the first image stands for the
// animation.
//
// Functions return 1, or 0 for a failure, unless said otherwise.
#pragma once

#include "imaging/core/frame_extra.h"
#include "imaging/core/image_types.h"
#include "platform/graphics/gdi.h"

struct tagKblFramesInfo {
    int width = 0, height = 0; // ignored by KBLSetImageFramesInfo()
    int left = 0, top = 0;     // the position on the animation's screen
    int delay = 0;             // in hundredths of a second, as stored in the file
    int disposal = 0;          // 2 = clears to the background, 3 = restores the pixels below this frame
    uint32_t transparent = 0;  // 0x01000000 + a palette index
    std::string comment, frameTitle;
    FrameRecords records;
    bool keepTransparency = false; // KBLSetImageFramesInfo() leaves the transparency unchanged
};

struct tagKblAnimateInfo {
    int screenWidth = 0, screenHeight = 0;
    int frameCount = 0; // ignored by KBLSetAnimateInfo()
    int loopCount = -1; // -1 = not set in the file, 0 = endless
    std::string animationText;
};

// Called for each frame; returns 1 to cancel.
using KblFrameProgress = int (*)(HIMAGE image, int frame, void* user);
constexpr HIMAGE kblCancelled = 0xFFFF;

class ByteStream;
// Like KBLLoadImageFramesOffset(); throws KxlError.
HIMAGE loadFrames(ByteStream& gif, KblFrameProgress progress, void* user);

#pragma GCC visibility push(default)

extern "C" {
// Loads all frames of a GIF file, or the picture of any other file. Returns 0 after a failure, kblCancelled if the
// callback has cancelled.
HIMAGE KBLLoadImageFramesOffset(const char* path, int64_t offset, KblFrameProgress progress, void* user);
int KBLBreakLoadImageFrames(HIMAGE first); // ends the load that is creating this animation, after the current frame
// Writes all frames to GIF files, only the first picture to others. flags: the options of KBLSaveImage(), and 0x400:
// stores each frame with as few bits as it needs. Returns -1 if the callback has cancelled.
int KBLSaveImageFrames(HIMAGE image, const char* path, int format, int flags, int quality, KblFrameProgress progress,
                       void* user);

// The animation takes the ownership of the frame. Position 0: before all frames; -1: behind all.
int KBLAddImageFrame(HIMAGE animation, HIMAGE frame, int position);
int KBLSplitAllImageFrame(HIMAGE first); // makes each frame an independent image that the caller owns

int KBLGetImageFramesNum(HIMAGE image);                           // 1 for a plain image
HIMAGE KBLGetImageFramesImage(HIMAGE image, int n);               // 0 if there is no such frame
int KBLGetImageFramesDelay(HIMAGE image, int* delays, int count); // returns the number of delays written
int KBLGetImageFramesInfo(HIMAGE frame, tagKblFramesInfo* info);
int KBLSetImageFramesInfo(HIMAGE frame, const tagKblFramesInfo* info);
int KBLGetAnimateInfo(HIMAGE image, tagKblAnimateInfo* info); // fails for images that never were part of an animation
int KBLSetAnimateInfo(HIMAGE image, const tagKblAnimateInfo* info);
int KBLGetImagesRepeatCycle(HIMAGE image); // the loop count

// ---- painting
// Copies the source to the position, except for the pixels that are set in the mask (1 bit, or 0 for none). The target
// must have 8 or 24 bits.
int KBLRenderImageTo(HIMAGE target, HIMAGE source, HIMAGE mask, int x, int y);
// To be called for each frame in turn with the same target: disposes of the previous frame, then draws this one. Frame
// -1 only disposes of the previous one. The background is a colour or an image. Returns always 0.
int KBLStretchBltFrame(HIMAGE target, int left, int top, int right, int bottom, HIMAGE animation, int frame, int, int,
                       int, int, int, int, int, COLORREF background, HIMAGE backgroundImage);
int KBLRenderFrames(HIMAGE animation, HIMAGE target, int x, int y, int first, int last, COLORREF background,
                    HIMAGE backgroundImage, int keepLastFrame);
int KBLBitBltFrame(HDC dc, int x, int y, int, int, HIMAGE animation, int frame, int clipLeft, int clipTop,
                   int clipRight, int clipBottom, int mode, DWORD rop, int unused);
int KBLClearTemporaryImages(HIMAGE image);
}

#pragma GCC visibility pop
