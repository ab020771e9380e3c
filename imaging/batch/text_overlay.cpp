/*
 * Draws a line of text onto a 24-bit picture. TextPicture renders the text as 8-bit coverage,
 * which becomes the transparency of an image filled with the text colour. If a box is wanted, that
 * image is first laid on a filled one of the same size. KblConvertAddOverlayImage then blends the
 * outcome into the base, so text and box share a single opacity.
 */
#include <algorithm>
#include <cmath>
#include <numeric>

#include "imaging/batch/batch_steps.h"
#include "imaging/core/errors.h"
#include "imaging/core/image_store.h"
#include "imaging/core/images.h"
#include "imaging/core/palettes.h"
#include "imaging/core/selected_context.h"
#include "imaging/effects/processing.h"
#include "imaging/effects/transparency.h"
#include "platform/base/text.h"
#include "platform/graphics/text_clusters.h"

namespace {
LOGFONT withoutLines(LOGFONT font) { // underline and strikeout are drawn separately
    font.lfUnderline = font.lfStrikeOut = false;
    return font;
}

// Renders a line of text as 8-bit alpha.
class TextPicture {
public:
    // Keeps references to the text and the font, so both must outlive the object. Spacing comes
    // before measuring, because measure() uses the advances.
    TextPicture(const std::string& text, const LOGFONT& font, bool kerning)
        : text(text)
        , font(font)
        , dc(CreateFontIndirect(withoutLines(font))) {
        GetTextMetrics(dc, &metrics);
        // The room on each side of the text: a height of 40 gives (4 + 2) / 2 + 2 = 5 pixels.
        margin = (metrics.tmHeight / 10 + 2) / 2 + 2;
        // Shaped text gets no advances for single characters, so its glyphs are placed by the
        // functions that draw it.
        if (!IsShapedText(text)) space(kerning);
        measure();
    }

    Pixels alpha(bool smooth) const {
        const OwnedImage canvas = createImage(width + 2 * margin, metrics.tmHeight + 2 * margin, 32);
        const int baseline = margin + metrics.tmHeight - metrics.tmDescent;
        // Moves the origin so that the first painted column falls on the margin: with left = -3
        // and a margin of 5, the text starts at 8.
        draw(canvas.get(), {margin - left, baseline});
        const ReadLock drawn(canvas.get());
        const Pixels pixels = newPixels(drawn.pixels().width, drawn.pixels().height, 8);
        setGreyRamp(*pixels);
        for (int y = 0; y < pixels->height; ++y)
            for (int x = 0; x < pixels->width; ++x) {
                // The text is white, so one colour byte of each pixel is enough to tell its
                // coverage.
                const uint8_t level = drawn.pixels().row(y)[4 * x];
                pixels->row(y)[x] = smooth ? level : level >= 128 ? 255 : 0;
            }
        // Ascent and descent of 40 together give lines of 2 pixels; small fonts still get 1.
        const int thickness = std::max(1, (metrics.tmAscent + metrics.tmDescent) / 20);
        if (font.lfUnderline) bar(*pixels, baseline + thickness + 1, thickness);
        if (font.lfStrikeOut) bar(*pixels, baseline - metrics.tmAscent / 4, thickness);
        return pixels;
    }

private:
    // Positions letters on whole pixels and applies kerning.
    void space(bool kerning) {
        const std::vector<KERNINGPAIR> pairs = kerning ? GetKerningPairs(dc) : std::vector<KERNINGPAIR>();
        uint32_t last = 0;
        for (size_t at = 0; at < text.size();) {
            const uint32_t character = nextCodePoint(text, at);
            ABC widths;
            if (!GetCharABCWidths(dc, character, character, &widths)) throw KxlError::failed;
            const auto pair = std::ranges::find_if(
                pairs, [&](const KERNINGPAIR& each) { return each.wFirst == last && each.wSecond == character; });
            // Kerning changes the advance of the letter before: if A advances by 20 and the pair
            // AV has -2, A gets 18 and V moves to the left.
            if (pair != pairs.end()) advances.back() += pair->iKernAmount;
            // A and C are the gaps beside the glyph and may be negative; all three add up to the
            // full advance.
            advances.push_back(widths.abcA + int(widths.abcB) + widths.abcC);
            last = character;
        }
    }

    const int* spacing() const { return advances.empty() ? nullptr : advances.data(); }

    // Measures the text from the first to the last painted pixel. Blanks at the beginning and the end count as well.
    void measure() {
        RealBox ink;
        for (const Outline& letter : GetTextOutlines(dc, text, spacing()))
            ink.add(letter.bounds());
        SIZE size;
        GetTextExtentPoint(dc, text, &size);
        const int room = advances.empty() ? size.cx : std::accumulate(advances.begin(), advances.end(), 0);
        const bool isBlank = ink.isEmpty();
        // Ink from 1.4 to 57.2 gives left = 1 and width = 57, rounded outwards so that no edge is
        // cut. Text that ends with a blank reaches to the end of its advances instead. Text of
        // blanks alone has no ink, so its width comes from the advances too.
        left = isBlank || text.front() == ' ' ? 0 : int(std::floor(ink.lower.x));
        width = (isBlank || text.back() == ' ' ? room : int(std::ceil(ink.upper.x))) - left;
    }

    void draw(HIMAGE canvas, POINT at) const {
        const HBITMAP before = SelectObject(dc, KBLGetBitmap(canvas));
        SetBkMode(dc, TRANSPARENT);
        SetTextColor(dc, RGB(255, 255, 255));
        SetTextAlign(dc, TA_BASELINE);
        ExtTextOut(dc, at.x, at.y, 0, nullptr, text, spacing());
        // Takes the bitmap out of the context before the caller deletes the canvas.
        SelectObject(dc, before);
    }

    void bar(PixelMemory& pixels, int top, int thickness) const {
        // The line spans the text without the margins, and rows outside the image are left out.
        for (int y = std::max(0, top); y < std::min(top + thickness, pixels.height); ++y)
            std::fill(pixels.row(y) + margin, pixels.row(y) + std::min(margin + width, pixels.width), uint8_t(255));
    }

    const std::string& text;
    const LOGFONT& font;
    const SelectedContext<HFONT> dc;
    TEXTMETRIC metrics;
    std::vector<int> advances; // empty: uses the advances of the font
    int margin = 0, left = 0, width = 0;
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
        // The picture owns the transparency from here on; a second owner would delete it again.
        alpha.release();
        if (boxed) {
            // The box gets no transparency, so it covers the whole rectangle including the margins
            // around the text.
            OwnedImage box = filled(*shape, 24, boxColor);
            if (!KblConvertAddOverlayImage(box.get(), picture.get(), 1, 0, 0, 0, 1, 0, 0)) throw lastResult();
            picture = std::move(box);
        }
        // The same level for all pixels: 50 percent gives 50 * 255 / 100 = 127. Values outside 0
        // to 100 are clamped.
        const OwnedImage opacity = filled(*shape, 8, COLORREF(std::clamp(opacityPercent, 0, 100) * 255 / 100));
        return KblConvertAddOverlayImage(base, picture.get(), 1, opacity.get(), x, y, position, rotation, 0);
    });
}
