/*
 * Plays the page's metafile into a recorder that draws nothing and merely counts. Copied pictures
 * and other marks are counted apart, while pens, brushes, fonts, clipping and comments are
 * ignored. One copy without any other mark makes a single picture, whatever its size or place on
 * the page.
 */
#include "graphic_filters/export/tiffexport/single_picture.h"

#include "platform/graphics/metafiles/recorder.h"

namespace {
struct Scan : Recorder {
    int pictures = 0, others = 0;

    // The comparison adds 1 for calls from LineTo on and 0 for those before it.
    void numbers(DrawCall call, std::span<const int>) override { others += call >= DrawCall::LineTo; }
    void points(DrawCall, std::span<const POINT>, std::span<const int>) override { ++others; }
    void select(const Pen&) override {}
    void select(const Brush&) override {}
    void select(const LOGFONT&) override {}
    void selectClip(std::span<const RECT>, int) override {}
    void fill(const RECT&, const Brush&, DWORD) override { ++others; }
    void fill(std::span<const RECT>, const Brush&) override { ++others; }
    void gradient(std::span<const TRIVERTEX>, std::span<const DWORD>, UINT) override { ++others; }
    void text(const RecordedText&) override { ++others; }
    void copy(const RecordedCopy&) override { ++pictures; }
    void comment(std::span<const uint8_t>) override {}
};
} // namespace

bool isSinglePicture(const GraphicPage& page) {
    Scan scan;
    RecordEnhMetaFile(scan, page.picture, {page.box.width(), page.box.height()});
    return scan.pictures == 1 && scan.others == 0;
}
