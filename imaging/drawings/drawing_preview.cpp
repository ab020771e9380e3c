/*
 * Makes the preview of a drawing file, whose format is judged by its extension alone.
 * KVLLoadImagePreviewOffset() takes the picture stored in the file through embeddedPreview(). For
 * WMF and EMF it has drawingForPreview() load the file and renderDrawing() draw it on a canvas
 * `finer` times as large in both directions. Either result then passes through the same reduction
 * to the requested size.
 */
#include <algorithm>

#include "imaging/core/byte_stream.h"
#include "imaging/core/errors.h"
#include "imaging/core/selected_context.h"
#include "imaging/drawings/drawing_formats.h"
#include "imaging/drawings/drawings.h"
#include "imaging/drawings/embedded_previews.h"
#include "imaging/drawings/vector_picture.h"
#include "imaging/effects/previews.h"
#include "platform/base/numbers.h"
#include "platform/classes/gdi_objects.h"

namespace {
constexpr int finer = 4; // drawn at a larger size and then reduced, for smooth edges

OwnedImage embeddedPreview(const char* path, int format, int width, int height) {
    switch (format) {
    case kbrDrawing: return ReadKbrPreview(path);
    case kmfDrawing:
    case kmfByNameDrawing:
    case kclDrawing:
    case kmpDrawing: return ReadKmfPreview(path);
    case cdrDrawing:
    case cmxDrawing: return ReadRiffDrawingPreview(path);
    case epsDrawing:
    case psDrawing:
    case aiDrawing: return ReadEpsPreview(path, width, height);
    default: return {};
    }
}

// Played directly, so that thumbnails of a folder don't have to wait for the drawing library.
class EnhancedMetafile : public VectorPicture {
public:
    explicit EnhancedMetafile(const char* path) {
        FileStream file(path);
        metafile = SetEnhMetaFileBits(file.readBlock(size_t(file.size())));
        if (!metafile) throw KxlError::damaged;
    }
    bool draw(HDC dc, const RECT& place) const override { return PlayEnhMetaFile(dc, metafile, place); }
    bool copyAsMetafile(METAFILEPICT&) const override { return false; }
    SIZE proportions() const override {
        RECT frame;
        GetEnhMetaFileFrame(metafile, &frame, nullptr);
        return {frame.width(), frame.height()};
    }

private:
    Owned<HENHMETAFILE> metafile;
};

Drawing drawingForPreview(const char* path, int format) {
    if (format != emfDrawing) return loadDrawing(path);
    // The size stays zero here, so with an empty frame renderDrawing() has nothing to fall back on
    // and returns an empty image.
    return {format, {}, std::make_shared<EnhancedMetafile>(path)};
}
} // namespace

OwnedImage renderDrawing(const Drawing& drawing, int width, int height) {
    SIZE size = drawing.picture->proportions();
    if (size.cx < 1 || size.cy < 1) size = drawing.size;
    if (size.cx < 1 || size.cy < 1) return {};
    // The side that needs the stronger reduction decides. For 100 by 50 in a box of 160 by 160,
    // shrink is 0.625, so 160 by 80 pixels are drawn, with 40 white rows above and below.
    const double shrink = std::max(double(size.cx) / width, double(size.cy) / height);
    // A very long, thin drawing could otherwise round to a side of 0.
    const int drawnWidth = std::max(1, cutHalf(size.cx / shrink));
    const int drawnHeight = std::max(1, cutHalf(size.cy / shrink));
    const int left = (width - drawnWidth) / 2, top = (height - drawnHeight) / 2;
    const Pixels canvas = newPixels(width, height, 24);
    std::fill_n(canvas->bits, canvas->byteCount(), uint8_t(255));
    const SelectedContext<HBITMAP> dc(bitmapFromPixels(canvas));
    const bool drawn = drawing.picture->draw(dc, {left, top, left + drawnWidth, top + drawnHeight});
    return drawn ? createImage(canvas) : OwnedImage();
}

HIMAGE KVLLoadImagePreviewOffset(const char* path, int64_t, int width, int height, KblYield) {
    return kxlExported([&]() -> HIMAGE {
        const int format = KVLGetFormatFileExt(path);
        if (format == 0 || width < 1 || height < 1) return 0;
        OwnedImage preview;
        // An error counts as "no preview". Metafiles get an empty image from embeddedPreview() as
        // well, which leads them to the drawing below.
        errorOf([&] { preview = embeddedPreview(path, format, width, height); });
        if (!preview && (format == wmfDrawing || format == emfDrawing))
            preview = renderDrawing(drawingForPreview(path, format), width * finer, height * finer);
        return preview ? KxlNormalizePreviewSize(preview.release(), width, height, 1) : HIMAGE(0);
    });
}
