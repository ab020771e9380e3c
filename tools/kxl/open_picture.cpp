/*
 * Tries three readers in turn and returns the first picture that one of them yields: a photograph,
 * the first frame of a FLIC animation, then a stored or painted preview.
 */
#include "tools/kxl/open_picture.h"

#include <utility>

#include "imaging/animation/flic.h"
#include "imaging/core/images.h"
#include "imaging/drawings/drawings.h"
#include "imaging/metadata/photograph.h"

namespace {
HIMAGE firstFlicFrame(const std::string& file) {
    FLICSTREAM* flic = nullptr;
    if (FLICFileOpen(&flic, file.c_str()) != 0) return 0;
    HIMAGE image = KBLCreateImage(flic->width, flic->height, 8);
    // The order matters: the next frame has to be read from the stream before it can be filled
    // into the image. A failure at either step ends the chain.
    const bool filled = image && FLICStreamGetNextFrame(flic) == 0 && FLICStreamFillImage8(flic, image, 0) == 0;
    // The exchange sets image to 0 while the old handle is deleted, so the caller gets 0 and not a
    // dead handle.
    if (!filled) KBLDeleteImage(std::exchange(image, HIMAGE(0)));
    FLICFileRelease(flic);
    return image;
}
} // namespace

HIMAGE openPicture(const std::string& file) {
    if (const HIMAGE image = KblPhotograph(file.c_str()).atLeast(0, 0)) return image;
    if (const HIMAGE image = firstFlicFrame(file)) return image;
    if (!KVLGetFormatFile(file.c_str())) return 0;
    // A metafile without a stored preview is painted, which would take too long at the larger size.
    constexpr int stored = 32767, painted = 2048;
    const HIMAGE image = KVLLoadImagePreviewOffset(file.c_str(), 0, stored, stored, nullptr);
    return image ? image : KVLLoadImagePreviewOffset(file.c_str(), 0, painted, painted, nullptr);
}
