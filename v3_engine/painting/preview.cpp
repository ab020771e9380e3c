/*
 * Paints the page at position 1 into a small 24-bit image, reduces that to 8 bits and returns it
 * as the bytes of a BMP file. The result is empty if there is no such page, if it has no valid
 * bounds, or if painting or saving fails.
 */
#include "v3_engine/painting/page_painter.h"

#include "imaging/core/formats.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/owned_image.h"
#include "imaging/core/saving.h"
#include "imaging/effects/colors/depths.h"
#include "platform/base/exported.h"
#include "platform/objects/streams.h"
#include "v3_engine/document/streams.h"

std::vector<uint8_t> paintPreview(const CV3DocData& document) {
    constexpr SIZE size = {120, 90};
    const CV3PageNode* page = document.pages.GetAt(1);
    const CV3Bounds content = page ? document.GetContentBounds(*page) : CV3Bounds();
    if (!content.valid) return {};
    const OwnedImage image(KBLCreateImage(size.cx, size.cy, 24));
    V3PagePass pass{document, *page, {.output = DrawDevice::inBitmap, .quality = DrawDevice::smooth}};
    pass.paper = CV3Color(RGB(255, 255, 255));
    const RECT all = {0, 0, size.cx, size.cy};
    std::vector<uint8_t> file;
    Holder<IStream> stream;
    // The content's bounds are passed, not the page's, so the preview shows the area that the
    // objects occupy.
    if (!image || drawPage(pass, {content.left, content.top, content.right, content.bottom}, KBLGetBitmap(image.get()),
                           nullptr, all) != S_OK)
        return file;
    const OwnedImage small(KBLCreateImage8from24(image.get()));
    // The stream owns its memory and frees it with the last reference; so the bytes are copied out
    // here.
    if (small && SUCCEEDED(CreateStreamOnHGlobal(nullptr, true, stream.out())) &&
        KBLSaveImageOleStream(small.get(), stream.get(), bmpFormat))
        readStream(*stream, file);
    return file;
}
