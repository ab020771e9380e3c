// Paints frame texts: their letters, or a replacement if those would be too small or take too long.
#include "common/drawing/mapper.h"
#include "drawing/painting/device_tools.h"
#include "platform/base/numbers.h"
#include "v3_engine/document/hit_test.h"
#include "v3_engine/painting/painter.h"
#include "v3_engine/texts/para_text.h"
#include "v3_engine/texts/run_painter.h"

namespace {
constexpr COLORREF lightGray = RGB(192, 192, 192), red = RGB(255, 0, 0);

CV3Fill solid(const CV3Color& color) {
    CV3Fill fill;
    fill.kind = CV3Fill::solid;
    fill.color = color;
    return fill;
}

// Draws lines one at a time, as one run for each stretch of the same style. It refers to the
// content and layout of the text, which must stay unchanged while it exists.
class LetterPainter {
public:
    LetterPainter(CV3Painter& painter, const CV3ParaText& text)
        : characters(text.GetContent().characters)
        , layout(text.GetLayout())
        , left(text.GetFrame().left)
        , top(text.GetFrame().top)
        , runs(painter, layout.GetMapper(), V3RunPainter::Tiny::bars) {}

    void Draw(const CV3TextLine& line) {
        const std::vector<int64_t> positions = layout.GetPositions(line);
        size_t end = line.End(); // without invisible characters at the end
        while (end > line.first && (characters[end - 1].IsBlank() || characters[end - 1].EndsParagraph()))
            --end;
        // A line of nothing but blanks draws nothing, since `end` has then gone back to its first
        // character.
        for (size_t at = line.first; at < end;) {
            V3TextRun run = {double(top + line.Baseline()), {}, {}};
            const uint32_t style = characters[at].style.GetHandle();
            const CV3TextChar& first = characters[at];
            for (; at < end && characters[at].style.GetHandle() == style; ++at) {
                // Codes below 32, such as a tab, are drawn as a space. The next letter still
                // stands in the right place because each start comes from the layout.
                run.codes += char(std::max<uint8_t>(characters[at].code, CV3TextChar::space));
                run.starts.push_back(double(left + positions[at - line.first]));
            }
            // A run needs one more start than codes, for the end of its last letter. At the end of
            // the line this is the additional last item of `positions`.
            run.starts.push_back(double(left + positions[at - line.first]));
            runs.Draw(run, first.GetStyle() ? *first.GetStyle() : plainTextStyle());
        }
    }

private:
    const std::vector<CV3TextChar>& characters;
    const CV3TextLayout& layout;
    const int64_t left, top;
    // Must stay behind `layout`, whose mapper it is constructed with.
    V3RunPainter runs;
};

CV3Pen thinPen(COLORREF color) {
    CV3Pen pen;
    pen.style = 0;
    pen.width = 0;
    pen.color = CV3Color(color);
    return pen;
}

// A frame with diagonals.
void drawPlaceholder(CV3Painter& painter, const Frame& f) {
    // The first corner is repeated to close the outline.
    const POINT around[] = {f[0], f[1], f[2], f[3], f[0]}, falling[] = {f[0], f[2]}, rising[] = {f[3], f[1]};
    const std::span<const POINT> frame = around, diagonals[] = {falling, rising};
    painter.DrawShape({&frame, 1}, solid(CV3Color(lightGray)), thinPen(0));
    painter.DrawShape(diagonals, {}, thinPen(0));
}

// The part of the screen that is being painted.
class ScreenPart {
public:
    explicit ScreenPart(CV3Painter& painter) {
        painter.context.GetDC(&dc);
        painter.context.GetMapper(mapper.out());
    }
    void ClipTo(const RECT& frame) {
        const RECT box = boxOf(frame);
        // Has to precede the next call, so that it sees the clip as it was before.
        old.emplace(dc);
        // Windows leaves out the right and bottom edge of such a rectangle. Adding 1 keeps them: a
        // box from 10 to 20 includes pixel 20.
        IntersectClipRect(dc, box.left, box.top, box.right + 1, box.bottom + 1);
    }
    bool Shows(const RECT& area) const { return RectVisible(dc, boxOf(area)); }

private:
    RECT boxOf(const RECT& area) const {
        RECT box;
        mapper->TransformRects(&area, &box, 1, {IVnxMapper::boundingBox});
        return box;
    }
    HDC dc = nullptr;
    Holder<IVnxMapper> mapper;
    std::optional<KeptClip> old;
};
} // namespace

bool CV3ParaText::Draw(CV3Painter& painter) const {
    const bool isOnScreen = painter.device.outputKind() == DrawDevice::onScreen;
    // Draft quality replaces the text on every device. An empty text gets the placeholder only on
    // the screen and only without a writer; on paper it draws nothing.
    if (painter.device.qualityLevel() <= DrawDevice::draft || (isOnScreen && content.characters.empty() && !writer)) {
        drawPlaceholder(painter, GetCorners());
        return true;
    }
    const RECT frame = GetFrame();
    std::optional<ScreenPart> screen;
    if (isOnScreen) screen.emplace(painter);
    if (isOnScreen && !writer) screen->ClipTo(frame); // texts aren't clipped while they are edited, or on paper
    LetterPainter letters(painter, *this);
    for (const CV3TextLine& line : GetLayout().GetLines()) {
        const int64_t top = frame.top + line.top, reach = line.height; // letters can extend beyond their line
        // With the frame's top at 1000, a line at 200 that is 100 high covers 1200 to 1300, but is
        // tested from 1100 to 1400. Skipping a line by its own box could cut off letters that
        // reach out of it.
        const RECT around = {cut(double(frame.left) - line.height), cut(double(top - reach)),
                             cut(double(frame.right) + line.height), cut(double(top + 2 * reach))};
        if (!screen || screen->Shows(around)) letters.Draw(line);
    }
    // Ends the clipping to the frame before the mark is drawn along its lower edge.
    screen.reset();
    // The baseline decides, not the bottom: in a frame 1000 high, a last line with top 800, height
    // 240 and descent -50 has its baseline at 990 and gets no mark, though it ends at 1040.
    if (!isOnScreen || !GetLayout().IsTooLong()) return true;
    const POINT bottom[] = {GetCorners()[3], GetCorners()[2]};
    const std::span<const POINT> mark = bottom;
    painter.DrawShape({&mark, 1}, {}, thinPen(red));
    return true;
}

// Includes lines that have no room in the frame, since they are printed.
CV3Bounds CV3ParaText::CalcBounds() const {
    CV3Bounds bounds = CV3UprightBox::CalcBounds();
    // Goes by the baseline too, so descenders alone don't enlarge the bounds. Once the text is too
    // long, they reach to the bottom of its last line.
    if (GetLayout().IsTooLong())
        bounds.bottom = std::max(bounds.bottom, cut(double(GetFrame().top + GetLayout().GetLines().back().Bottom())));
    return bounds;
}

V3Hit CV3ParaText::HitTest(const V3Pointer& pointer) const {
    const RECT frame = GetFrame();
    const POINT p = pointer.point;
    // The edges count as inside, and so do places without letters. Lines below the frame can't be
    // hit, although CalcBounds() includes them.
    const bool isInside = p.x >= frame.left && p.x <= frame.right && p.y >= frame.top && p.y <= frame.bottom;
    return isInside ? V3Hit::inside : V3Hit::nothing;
}
