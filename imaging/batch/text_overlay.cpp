#include <algorithm>

#include "imaging/batch/batch_steps.h"
#include "imaging/core/errors.h"
#include "imaging/core/image_store.h"
#include "imaging/core/images.h"
#include "imaging/core/palettes.h"
#include "imaging/core/selected_context.h"
#include "imaging/effects/processing.h"
#include "imaging/effects/transparency.h"
#include "platform/base/text.h"

namespace {
struct Glyph {
    int x = 0; // of its left edge
    GLYPHMETRICS metrics;
    std::vector<uint8_t> coverage; // 0 to 64
};

// A line of text as letters with their places, and what it looks like as 8-bit alpha.
class TextPicture {
public:
    TextPicture(std::string_view text, const LOGFONT& font, bool kerning)
        : dc(CreateFontIndirect(font)) {
        GetTextMetrics(dc, &metrics);
        margin = (metrics.tmHeight / 10 + 2) / 2 + 2;
        end = margin;
        place(text, kerning);
    }

    Pixels alpha(bool smooth) const {
        const Pixels pixels = newPixels(end + margin, metrics.tmHeight + 2 * margin, 8);
        setGreyRamp(*pixels);
        const int baseline = margin + metrics.tmHeight - metrics.tmDescent;
        for (const Glyph& glyph : glyphs)
            draw(*pixels, glyph, baseline, smooth);
        const int thickness = std::max(1, (metrics.tmAscent + metrics.tmDescent) / 20);
        if (metrics.tmUnderlined) bar(*pixels, baseline + thickness + 1, thickness);
        if (metrics.tmStruckOut) bar(*pixels, baseline - metrics.tmAscent / 4, thickness);
        return pixels;
    }

private:
    void place(std::string_view text, bool kerning) {
        const std::vector<KERNINGPAIR> pairs = kerning ? GetKerningPairs(dc) : std::vector<KERNINGPAIR>();
        uint32_t last = 0;
        ABC widths;
        for (size_t at = 0; at < text.size();) {
            const uint32_t character = nextCodePoint(text, at);
            Glyph glyph;
            if (!GetCharABCWidths(dc, character, character, &widths) ||
                !GetGlyphCoverage(dc, character, &glyph.metrics, &glyph.coverage))
                throw KxlError::failed;
            if (last != 0) {
                const auto pair = std::ranges::find_if(
                    pairs, [&](const KERNINGPAIR& each) { return each.wFirst == last && each.wSecond == character; });
                end += widths.abcA + (pair == pairs.end() ? 0 : pair->iKernAmount);
            }
            glyph.x = end;
            end += int(widths.abcB) + (at < text.size() ? widths.abcC : 0);
            last = character;
            glyphs.push_back(std::move(glyph));
        }
    }

    static void draw(PixelMemory& pixels, const Glyph& glyph, int baseline, bool smooth) {
        const int width = int(glyph.metrics.gmBlackBoxX), height = int(glyph.metrics.gmBlackBoxY);
        if (glyph.coverage.empty()) return;
        const int top = baseline - glyph.metrics.gmptGlyphOrigin.y;
        const int first = std::max(0, -glyph.x), last = std::min(width, pixels.width - glyph.x);
        for (int y = std::max(0, -top); y < std::min(height, pixels.height - top); ++y) {
            const uint8_t* from = glyph.coverage.data() + size_t(y) * rowBytesFor(width, 8);
            uint8_t* to = pixels.row(top + y) + glyph.x;
            for (int x = first; x < last; ++x)
                to[x] = std::max(to[x], uint8_t(smooth ? std::min(255, from[x] * 4) : from[x] >= 32 ? 255 : 0));
        }
    }

    void bar(PixelMemory& pixels, int top, int thickness) const {
        for (int y = std::max(0, top); y < std::min(top + thickness, pixels.height); ++y)
            std::fill(pixels.row(y) + margin, pixels.row(y) + std::min(end, pixels.width), uint8_t(255));
    }

    const SelectedContext<HFONT> dc;
    TEXTMETRIC metrics;
    std::vector<Glyph> glyphs;
    int margin = 0, end = 0;
};

OwnedImage filled(const PixelMemory& like, int bits, COLORREF color) {
    OwnedImage image = createImage(like.width, like.height, bits);
    if (!IPLImageFillByColor(image.get(), 0, color)) throw KxlError::failed;
    return image;
}
} // namespace

int KblConvertAddOverlayText(HIMAGE base, const char* text, const LOGFONT* font, int opacityPercent, int x, int y,
                             unsigned position, unsigned rotation, COLORREF color, int kerning, int antialias,
                             int boxed, COLORREF boxColor) {
    return kxlExported([&] {
        if (!text || !*text || !font || KBLbpp(base) != 24) throw KxlError::badArgument;
        const Pixels shape = TextPicture(text, *font, kerning != 0).alpha(antialias != 0);
        OwnedImage picture = filled(*shape, 24, color), alpha = createImage(shape);
        if (!KBLSetImageTransparentEx(picture.get(), alpha.get())) throw KxlError::failed;
        alpha.release();
        if (boxed) {
            OwnedImage box = filled(*shape, 24, boxColor);
            if (!KblConvertAddOverlayImage(box.get(), picture.get(), 1, 0, 0, 0, 1, 0, 0)) throw lastResult();
            picture = std::move(box);
        }
        const OwnedImage opacity = filled(*shape, 8, COLORREF(std::clamp(opacityPercent, 0, 100) * 255 / 100));
        return KblConvertAddOverlayImage(base, picture.get(), 1, opacity.get(), x, y, position, rotation, 0);
    });
}
