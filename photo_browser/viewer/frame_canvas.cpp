/*
 * Keeps one canvas and adds frames strictly in order, clearing it before frame 0 is added.
 */
#include "photo_browser/viewer/frame_canvas.h"

#include "imaging/core/images.h"

FrameCanvas::~FrameCanvas() { KBLDeleteImage(canvas); }

HIMAGE FrameCanvas::Compose(int frame) {
    if (frame < last) last = -1;
    if (last < 0) clear();
    while (last < frame)
        add(++last);
    return canvas;
}
