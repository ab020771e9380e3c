/*
 * Breaks a text into lines of a given width and draws any rectangle of the result. The constructor
 * does the measuring: it splits the text into paragraphs, wraps them and so finds the size. Draw()
 * gets the letters near the wanted part from piecesIn(), strokes their outlines and then writes
 * the letters. For a transparent caption it does so again in white on black, which becomes the
 * alpha channel. Measuring and drawing use the same font, so that the stored widths fit.
 */
#include "photo_browser/publishing/script/captions.h"

#include <algorithm>

#include "imaging/effects/stopping.h"
#include "imaging/effects/transparency.h"
#include "photo_browser/publishing/script/pictures.h"
#include "platform/base/text.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/text_clusters.h"

namespace {
constexpr COLORREF black = 0, white = 0xFFFFFF;

// A memory DC with a font that draws into an image.
class Pad {
public:
    explicit Pad(const LOGFONT& description)
        : dc(CreateCompatibleDC(nullptr))
        , font(CreateFontIndirect(description))
        , oldFont(SelectObject(dc, font)) {
        SetBkMode(dc, TRANSPARENT);
    }
    // The old objects are selected again first, because GDI objects shouldn't be deleted while a
    // DC uses them, and the bitmap belongs to the image.
    ~Pad() {
        if (oldBitmap) SelectObject(dc, oldBitmap);
        SelectObject(dc, oldFont);
        DeleteObject(font);
        DeleteDC(dc);
    }
    Pad(const Pad&) = delete;
    // The image must outlive the pad, whose destructor takes the bitmap out of the DC. To be
    // called once, or the original bitmap is forgotten.
    void drawInto(HIMAGE image) { oldBitmap = SelectObject(dc, KBLGetBitmap(image)); }

    const HDC dc;

private:
    const HFONT font, oldFont;
    HBITMAP oldBitmap = nullptr;
};

// Converts white letters on black to an alpha channel.
OwnedImage planeOf(HIMAGE letters) {
    const int width = KBLWidth(letters), height = KBLHeight(letters);
    OwnedImage plane = filledPlane(width, height, 0);
    if (!plane) return plane;
    const uint8_t* from = KBLGetBits(letters);
    uint8_t* to = KBLGetBits(plane.get());
    // Rows may be longer than their pixels, so each pointer advances by the row length of its own
    // image. The source has three bytes per pixel, the plane one.
    for (int y = 0; y < height; ++y, from += KBLGetScanBytes(letters), to += KBLGetScanBytes(plane.get()))
        for (int x = 0; x < width; ++x)
            to[x] = from[3 * x];
    return plane;
}
} // namespace

Caption::Caption(std::string_view text, int width, const TextLook& look)
    : look(look)
    , outline(std::max(0, look.outline))
    , size{width, 2 * outline} {
    const Pad pad(look.font);
    TEXTMETRIC metrics;
    GetTextMetrics(pad.dc, &metrics);
    lineHeight = std::clamp(metrics.tmHeight, 1, 1 << 14);
    // In "a\r\nb" the first paragraph ends at 1 and the next starts at 3, so the pair counts as
    // one break. A break at the very end adds no empty line.
    for (size_t start = 0; start < text.size() && !StoppableEffects::AreStopped();) {
        const size_t end = std::min(text.find_first_of("\r\n", start), text.size());
        addParagraph(pad.dc, text.substr(start, end - start));
        start = end + (text.substr(end, 2) == "\r\n" ? 2 : 1);
    }
    // Even an empty text gets a height of at least 1. With an outline of 2 and three lines of 20
    // pixels the height is 4 + 60 = 64.
    size.cy += std::max(1, int(lines.size()) * lineHeight);
}

// Measures no more of a long text than is needed for a line.
static size_t endOfLine(HDC dc, std::string_view text, int width) {
    for (size_t looked = 512;; looked *= 2) {
        const std::string_view part = cutText(text, looked);
        const size_t end = GetLineEnd(dc, part, width);
        // An end inside the part is final, as more text wouldn't change it. If the whole part
        // fits, the line may go on, so 1024 bytes are tried after 512, then 2048, until the text
        // is used up.
        if (end < part.size() || part.size() == text.size()) return end;
    }
}

void Caption::addParagraph(HDC dc, std::string_view text) {
    // The body runs at least once, so an empty paragraph becomes an empty line.
    do {
        const size_t end = endOfLine(dc, text, size.cx - 2 * outline);
        SIZE extent;
        GetTextExtentPoint(dc, text.substr(0, end), &extent);
        lines.push_back({std::string(text.substr(0, end)), extent.cx});
        // Spaces at the break are dropped: "ab  cd" broken after "ab" goes on with "cd". If only
        // spaces are left, the paragraph ends.
        text.remove_prefix(std::min(text.find_first_not_of(' ', end), text.size()));
    } while (!text.empty() && !StoppableEffects::AreStopped());
}

// Includes neighbouring letters, since letters may extend beyond their cells.
std::vector<Caption::Piece> Caption::piecesIn(HDC dc, const RECT& part, size_t mostLetters) const {
    const int reach = outline + lineHeight, room = size.cx - 2 * outline;
    const RECT seen = grown(part, reach);
    std::vector<Piece> pieces;
    // Starts one line too high because the loop adds the line height first, which lets it skip
    // lines with continue.
    for (int top = outline - lineHeight; const Line& line : lines) {
        top += lineHeight;
        if (top + lineHeight <= seen.top || top >= seen.bottom) continue;
        const int free = room - line.width;
        // With a room of 200 and a line of 140, 60 pixels are free: a centred line moves by 30, a
        // right-aligned one by 60.
        const int left = outline + (look.flags & GFX_TEXT_CENTER ? free / 2 : look.flags & GFX_TEXT_RIGHT ? free : 0);
        // A single letter can be wider than the room. Such a line is clipped, so that it doesn't
        // run into the margin for the outline.
        const UINT options = free < 0 ? UINT(ETO_CLIPPED) : 0;
        if (left >= seen.left && left + line.width <= seen.right && line.text.size() <= mostLetters) {
            pieces.push_back({{left, top}, options, line.text});
            continue;
        }
        // Only long or partly visible lines are split into clusters, which takes more work than
        // using the whole line.
        const auto clusters = GetTextClusters(dc, line.text);
        const auto isSeen = [&](const TextCluster& each) {
            return left + each.right > seen.left && left + each.left < seen.right;
        };
        for (auto first = clusters.begin(); (first = std::find_if(first, clusters.end(), isSeen)) != clusters.end();) {
            // Limits a piece to mostLetters clusters: 20 visible ones with a limit of 8 give
            // pieces of 8, 8 and 4. The first cluster is visible and the limit isn't 0, so each
            // round advances.
            const auto most = first + ptrdiff_t(std::min(mostLetters, size_t(clusters.end() - first)));
            const auto end = std::find_if_not(first, most, isSeen);
            // In text that runs from right to left the first cluster isn't the leftmost, so the
            // smallest left edge is searched.
            const int start = std::ranges::min_element(first, end, {}, &TextCluster::left)->left;
            // The text is a view into the line, so pieces are valid only as long as the caption.
            pieces.push_back({{left + start, top},
                              options,
                              std::string_view(line.text).substr(first->start, (end - 1)->end - first->start)});
            first = end;
        }
    }
    return pieces;
}

OwnedImage Caption::draw(const RECT& part, const Colors& colors) const {
    OwnedImage image = filledImage(part.width(), part.height(), colors.background);
    if (!image) return image;
    // Declared after the image, so that the bitmap is out of the DC before the caller gets the
    // image.
    Pad pad(look.font);
    pad.drawInto(image.get());
    // The area inside the outline margins, relative to the part. It matters only for pieces with
    // ETO_CLIPPED.
    const RECT box{outline - part.left, outline - part.top, size.cx - outline - part.left,
                   size.cy - outline - part.top};
    const auto write = [&](const Piece& piece) {
        ExtTextOut(pad.dc, piece.place.x - part.left, piece.place.y - part.top, piece.options, &box, piece.text);
    };
    // Draws all outlines first, so that they don't cover letters of other lines. Wide outlines are slow, so only a few
    // letters are drawn at a time.
    if (outline > 0) {
        // A pen is centred on the path, so an outline of 3 needs a pen of 6. The inner half is
        // covered by the letters, which are written later.
        const HPEN pen = CreatePen(PS_SOLID, 2 * outline, colors.outline), before = SelectObject(pad.dc, pen);
        for (const Piece& piece : piecesIn(pad.dc, part, outline > lineHeight ? 8 : SIZE_MAX)) {
            if (StoppableEffects::AreStopped() || !BeginPath(pad.dc)) break;
            // Between BeginPath() and EndPath() the text isn't drawn; its contours are added to
            // the path.
            write(piece);
            EndPath(pad.dc);
            StrokePath(pad.dc);
        }
        SelectObject(pad.dc, before);
        DeleteObject(pen);
    }
    SetTextColor(pad.dc, colors.letters);
    for (const Piece& piece : piecesIn(pad.dc, part, SIZE_MAX)) {
        if (StoppableEffects::AreStopped()) break;
        write(piece);
    }
    return image;
}

OwnedImage Caption::Draw(const RECT& part) const {
    OwnedImage image = draw(part, {look.color, look.outlineColor, look.background});
    if (!image || !(look.flags & GFX_TEXT_TRANSPARENT)) return image;
    // Outline and letters are both white here, so both become opaque and the background
    // transparent.
    const OwnedImage letters = draw(part, {white, white, black});
    if (!letters) return {};
    KBLSetImageTransparentEx(image.get(), planeOf(letters.get()).release());
    return image;
}
