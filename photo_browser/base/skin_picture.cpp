/*
 * Keeps a skin image in two forms: the original handle, which is owned and identifies the picture,
 * and a 32-bit copy for drawing. The constructor makes the copy and multiplies its colours by the
 * image's alpha channel, noting whether all pixels are opaque. All drawing ends in copy, which
 * chooses between plain copying and blending by that note and the opacity.
 */
#include "photo_browser/base/skin_picture.h"

#include "imaging/core/images.h"
#include "imaging/effects/transparency.h"

namespace {
// The image's alpha channel, 255 = opaque; null if it has none.
Pixels alphaOf(HIMAGE image) {
    int owned = 0;
    const HIMAGE alpha = KblGetTransparencyAsAlpha(image, owned);
    if (!alpha) return nullptr;
    const Pixels pixels = pixelsOfBitmap(KBLGetBitmap(alpha));
    // Copied because the alpha image may be deleted in the next step. Without 8-bit pixels the
    // result is null, and the picture counts as opaque.
    const Pixels copy = pixels && pixels->bitsPerPixel == 8 ? copyPixels(*pixels) : nullptr;
    if (owned) KBLDeleteImage(alpha);
    return copy;
}

bool multiplyByAlpha(PixelMemory& picture, const PixelMemory* alpha) {
    bool opaque = true;
    for (int y = 0; y < picture.height; ++y) {
        uint8_t* pixel = picture.row(y);
        const uint8_t* cover = alpha && y < alpha->height ? alpha->row(y) : nullptr;
        for (int x = 0; x < picture.width; ++x, pixel += 4) {
            // Pixels outside the alpha image count as opaque.
            const int a = cover && x < alpha->width ? cover[x] : 255;
            opaque &= a == 255;
            // AlphaBlend expects premultiplied colours. Adding 127 rounds to the nearest value:
            // 101 at alpha 128 gives 13055 / 255 = 51.
            for (int channel = 0; channel < 3; ++channel)
                pixel[channel] = uint8_t((pixel[channel] * a + 127) / 255);
            pixel[3] = uint8_t(a);
        }
    }
    return opaque;
}
} // namespace

SkinPicture::SkinPicture(HIMAGE image)
    : image(image) {
    if (!image) return;
    extent = {KBLWidth(image), KBLHeight(image)};
    const Pixels pixels = createPixels({extent.cx, extent.cy, 32});
    // Without a bitmap isGood returns false, but the image is still owned and gets deleted.
    if (!pixels) return;
    bitmap = bitmapFromPixels(pixels);
    {
        // In a block of its own so that the bitmaps are released from these contexts before the
        // pixels are changed; GDI allows a bitmap in only one context at a time.
        const CMemoryDC target(nullptr), source(nullptr);
        const Selected into(target, bitmap);
        const Selected from(source, KBLGetBitmap(image));
        BitBlt(target, 0, 0, extent.cx, extent.cy, source, 0, 0, SRCCOPY);
    }
    opaque = multiplyByAlpha(*pixels, alphaOf(image).get());
}

// Takes the handle away from the other picture, so that only one of them deletes the image.
SkinPicture::SkinPicture(SkinPicture&& other) noexcept
    : image(std::exchange(other.image, 0))
    , extent(other.extent)
    , bitmap(std::move(other.bitmap))
    , opaque(other.opaque) {}

// The parameter receives the old image in the swap and deletes it on return.
SkinPicture& SkinPicture::operator=(SkinPicture other) noexcept {
    std::swap(image, other.image);
    std::swap(extent, other.extent);
    std::swap(bitmap, other.bitmap);
    std::swap(opaque, other.opaque);
    return *this;
}

SkinPicture::~SkinPicture() {
    if (image) KBLDeleteImage(image);
}

void SkinPicture::draw(HDC dc, const RECT& target) const { drawPart(dc, target, {0, 0, extent.cx, extent.cy}); }

void SkinPicture::drawPart(HDC dc, const RECT& target, const RECT& part, int opacity) const {
    if (!bitmap || target.empty() || part.empty()) return;
    const CMemoryDC source(dc);
    const Selected from(source, bitmap);
    copy(dc, target, source, part, opacity);
}

void SkinPicture::tile(HDC dc, const RECT& area) const {
    if (!bitmap) return;
    const CMemoryDC source(dc);
    const Selected from(source, bitmap);
    const auto [width, height] = extent;
    // Starts at a multiple of the size, for example at 64 for a left edge of 70 and a width of 32,
    // so that areas painted separately fit together.
    for (int y = area.top / height * height; y < area.bottom; y += height)
        for (int x = area.left / width * width; x < area.right; x += width)
            if (const RECT place{x, y, x + width, y + height}; RectVisible(dc, place))
                copy(dc, place, source, {0, 0, width, height}, 255);
}

void SkinPicture::copy(HDC dc, const RECT& target, HDC source, const RECT& part, int opacity) const {
    if (opaque && opacity == 255)
        StretchBlt(dc, target.left, target.top, target.width(), target.height(), source, part.left, part.top,
                   part.width(), part.height(), SRCCOPY);
    else
        AlphaBlend(dc, target.left, target.top, target.width(), target.height(), source, part.left, part.top,
                   part.width(), part.height(), opacity);
}
