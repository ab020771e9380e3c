// Animations: a chain of images, each of which owns the next one. The first stands for all of them.
//
// Results are 1, or 0 for a failure, unless said otherwise.
#pragma once

#include "imaging/core/frame_extra.h"
#include "imaging/core/image_types.h"
#include "platform/graphics/gdi.h"

struct tagKblFramesInfo {
    int width = 0, height = 0; // only told
    int left = 0, top = 0;     // on the animation's screen
    int delay = 0;             // as the file has it: hundredths of a second
    int disposal = 0;          // 2 = to the background, 3 = to what was there before
    uint32_t transparent = 0;  // 0x01000000 + a palette index
    std::string comment, frameTitle;
    FrameRecords records;
    bool keepTransparency = false; // setting: leaves it as it is
};

struct tagKblAnimateInfo {
    int screenWidth = 0, screenHeight = 0;
    int frameCount = 0; // only told
    int loopCount = -1; // -1 = the file says nothing, 0 = for ever
    std::string animationText;
};

// Called for each frame; 1 cancels.
using KblFrameProgress = int (*)(HIMAGE image, int frame, void* user);
constexpr HIMAGE kblCancelled = 0xFFFF;

class ByteStream;
HIMAGE loadFrames(ByteStream& gif, KblFrameProgress progress, void* user); // as below; throws KxlError

#pragma GCC visibility push(default)

extern "C" {
// All frames of a GIF file; other files give their picture. 0 = failed, or kblCancelled.
HIMAGE KBLLoadImageFramesOffset(const char* path, int64_t offset, KblFrameProgress progress, void* user);
int KBLBreakLoadImageFrames(HIMAGE first); // the load that builds this animation ends after the current frame
// GIF files get all frames, others the picture alone; flags as the options of KBLSaveImage, and 0x400: each frame with
// as few bits as it needs. -1 = cancelled.
int KBLSaveImageFrames(HIMAGE image, const char* path, int format, int flags, int quality, KblFrameProgress progress,
                       void* user);

// The frame belongs to the animation then. Position 0: in front of all; -1: behind all.
int KBLAddImageFrame(HIMAGE animation, HIMAGE frame, int position);
int KBLSplitAllImageFrame(HIMAGE first); // every frame is an image of the caller's own then

int KBLGetImageFramesNum(HIMAGE image);                           // 1 for a plain image
HIMAGE KBLGetImageFramesImage(HIMAGE image, int n);               // 0 behind the last
int KBLGetImageFramesDelay(HIMAGE image, int* delays, int count); // how many were written
int KBLGetImageFramesInfo(HIMAGE frame, tagKblFramesInfo* info);
int KBLSetImageFramesInfo(HIMAGE frame, const tagKblFramesInfo* info);
int KBLGetAnimateInfo(HIMAGE image, tagKblAnimateInfo* info); // 0 for images that never were frames
int KBLSetAnimateInfo(HIMAGE image, const tagKblAnimateInfo* info);
int KBLGetImagesRepeatCycle(HIMAGE image); // the loop count

// ---- painting
// Copies the source to this place, but for the pixels that are set in the mask (1 bit, or 0 for none). The target has 8
// or 24 bits.
int KBLRenderImageTo(HIMAGE target, HIMAGE source, HIMAGE mask, int x, int y);
// One frame after another onto the same target: first what the frame before left to do, then the frame. Frame -1 does
// only the first. The background is a colour or an image. Always 0.
int KBLStretchBltFrame(HIMAGE target, int left, int top, int right, int bottom, HIMAGE animation, int frame, int, int,
                       int, int, int, int, int, COLORREF background, HIMAGE backgroundImage);
int KBLRenderFrames(HIMAGE animation, HIMAGE target, int x, int y, int first, int last, COLORREF background,
                    HIMAGE backgroundImage, int keepLastFrame);
int KBLBitBltFrame(HDC dc, int x, int y, int, int, HIMAGE animation, int frame, int clipLeft, int clipTop,
                   int clipRight, int clipBottom, int mode, DWORD rop, int unused);
int KBLClearTemporaryImages(HIMAGE image);
}

#pragma GCC visibility pop
