// Frame texts as they are seen: their letters, or what stands for them where those would be too small or too slow.
#include <map>

#include "common/drawing/mapper.h"
#include "drawing/objects/glyph_paths.h"
#include "drawing/painting/device_tools.h"
#include "platform/base/numbers.h"
#include "v3_engine/document/hit_test.h"
#include "v3_engine/painting/fill_pack.h"
#include "v3_engine/painting/painter.h"
#include "v3_engine/texts/para_text.h"

namespace {
constexpr COLORREF lightGray = RGB(192, 192, 192), red = RGB(255, 0, 0);

CV3Fill solid(const CV3Color& color) {
    CV3Fill fill;
    fill.kind = CV3Fill::solid;
    fill.color = color;
    return fill;
}

// Outlines of a style's letters, as large as they were measured.
class MeasuredLetters {
public:
    explicit MeasuredLetters(const CV3TextStyle& style)
        : style(style)
        , font(style, CV3FontMetrics::measuringHeight) {
        TEXTMETRIC metrics;
        GetTextMetrics(font.GetDC(), &metrics);
        height = metrics.tmHeight;
        em = metrics.tmHeight - metrics.tmInternalLeading;
    }
    const GlyphContours& Get(uint8_t code) {
        const auto [letter, isNew] = known.try_emplace(code);
        if (!isNew) return letter->second;
        auto found = GetTextContours(font.GetDC(), style.ToLetters(std::string(1, char(code))));
        if (!found.empty()) letter->second = std::move(found[0]);
        return letter->second;
    }

    const CV3TextStyle& style;
    int height = 0, em = 0;

private:
    const CV3MeasuringFont font;
    std::map<uint8_t, GlyphContours> known;
};

class LetterPainter {
public:
    LetterPainter(CV3Painter& painter, const CV3ParaText& text)
        : painter(painter)
        , characters(text.GetContent().characters)
        , layout(text.GetLayout())
        , left(text.GetFrame().left)
        , top(text.GetFrame().top) {}

    void Draw(const CV3TextLine& line) {
        const std::vector<int64_t> positions = layout.GetPositions(line);
        size_t end = line.End(); // of what is seen
        while (end > line.first && (characters[end - 1].IsBlank() || characters[end - 1].EndsParagraph()))
            --end;
        for (size_t at = line.first; at < end;) {
            Run run = {double(top + line.Baseline()), {}, {}};
            const uint32_t style = characters[at].style.GetHandle();
            const CV3TextChar& first = characters[at];
            for (; at < end && characters[at].style.GetHandle() == style; ++at) {
                run.codes += char(std::max<uint8_t>(characters[at].code, CV3TextChar::space));
                run.starts.push_back(double(left + positions[at - line.first]));
            }
            run.starts.push_back(double(left + positions[at - line.first]));
            draw(run, first.GetStyle() ? *first.GetStyle() : plainTextStyle());
        }
    }

private:
    struct Run { // letters with one style; document units
        double baseline;
        std::string codes;
        std::vector<double> starts; // and where the last one ends
    };

    void draw(const Run& run, const CV3TextStyle& style) {
        const CV3CharMeasure measure(style, layout.GetMapper());
        constexpr int smallest = 9; // pixels
        if (painter.device.outputKind() == DrawDevice::onScreen && cutHalf(measure.height / painter.pixel) < smallest)
            return drawBars(run, measure);
        MeasuredLetters& letters = lettersOf.try_emplace(&style, style).first->second;
        const double unit = double(measure.height) / letters.height;
        const V3FillPack fill(solid(style.color), nullptr, {}, painter.device.plate);
        if (!drawAsText(run, letters, unit, fill)) drawOutlines(run, letters, unit, fill);
        drawRules(run, style, unit * letters.em, fill);
    }

    // Devices that keep texts as such get them so.
    bool drawAsText(const Run& run, const MeasuredLetters& letters, double unit, const V3FillPack& fill) const {
        LOGFONT font = letters.style.GetFont(0);
        font.lfUnderline = font.lfStrikeOut = false;
        std::vector<int> advances;
        for (size_t i = 0; i < run.codes.size(); ++i)
            advances.push_back(cut(run.starts[i + 1] - run.starts[i]));
        const std::string text = letters.style.ToLetters(run.codes);
        const double em = unit * letters.em;
        const LetterLine line = {text,
                                 &font,
                                 advances,
                                 em,
                                 at(run.starts[0], run.baseline),
                                 at(run.starts[0] + em, run.baseline),
                                 at(run.starts[0], run.baseline + em)};
        return painter.context.DrawLetters(&line, fill.get(), nullptr) == S_OK;
    }

    void drawOutlines(const Run& run, MeasuredLetters& letters, double unit, const V3FillPack& fill) const {
        GlyphPaths paths;
        for (size_t i = 0; i < run.codes.size(); ++i)
            paths.add(letters.Get(uint8_t(run.codes[i])),
                      [&](double x, double y) { return at(run.starts[i] + x * unit, run.baseline - y * unit); });
        draw(paths, fill);
    }

    void drawRules(const Run& run, const CV3TextStyle& style, double em, const V3FillPack& fill) const {
        GlyphPaths rules;
        const auto add = [&](double height) {
            rules.addBox(run.starts.front(), height, run.starts.back(), height - em / 18,
                         [&](double x, double y) { return at(x, run.baseline - y); });
        };
        if (style.font.underline) add(-em / 10);
        if (style.font.strikeOut) add(em * 0.29);
        draw(rules, fill);
    }

    // Words that nobody could read.
    void drawBars(const Run& run, const CV3CharMeasure& measure) const {
        const double bottom = run.baseline - measure.descent;
        GlyphPaths bars;
        for (size_t i = 0; i < run.codes.size(); ++i) {
            const size_t start = i;
            while (i < run.codes.size() && run.codes[i] != CV3TextChar::space)
                ++i;
            if (i > start)
                bars.addBox(run.starts[start], bottom - measure.height, run.starts[i], bottom,
                            [&](double x, double y) { return at(x, y); });
        }
        draw(bars, {solid(CV3Color(lightGray)), nullptr, {}, painter.device.plate});
    }

    static POINT at(double x, double y) { return {roundHalfAway(x), roundHalfAway(y)}; }
    void draw(GlyphPaths& paths, const V3FillPack& fill) const {
        for (const OutlineHolder& outline : paths.take())
            painter.context.DrawOutline(outline.get(), fill.get(), nullptr, nullptr);
    }

    CV3Painter& painter;
    const std::vector<CV3TextChar>& characters;
    const CV3TextLayout& layout;
    const int64_t left, top;
    std::map<const CV3TextStyle*, MeasuredLetters> lettersOf;
};

CV3Pen thinPen(COLORREF color) {
    CV3Pen pen;
    pen.style = 0;
    pen.width = 0;
    pen.color = CV3Color(color);
    return pen;
}

// A crossed frame.
void drawPlaceholder(CV3Painter& painter, const Frame& f) {
    const POINT around[] = {f[0], f[1], f[2], f[3], f[0]}, falling[] = {f[0], f[2]}, rising[] = {f[3], f[1]};
    const std::span<const POINT> frame = around, diagonals[] = {falling, rising};
    painter.DrawShape({&frame, 1}, solid(CV3Color(lightGray)), thinPen(0));
    painter.DrawShape(diagonals, {}, thinPen(0));
}

class ClippedToFrame {
public:
    ClippedToFrame(CV3Painter& painter, const RECT& frame)
        : dc(deviceOf(painter))
        , old(dc) {
        Holder<IVnxMapper> mapper;
        painter.context.GetMapper(mapper.out());
        RECT box;
        mapper->TransformRects(&frame, &box, 1, {IVnxMapper::boundingBox});
        IntersectClipRect(dc, box.left, box.top, box.right + 1, box.bottom + 1);
    }

private:
    static HDC deviceOf(CV3Painter& painter) {
        HDC dc = nullptr;
        painter.context.GetDC(&dc);
        return dc;
    }
    const HDC dc;
    const KeptClip old;
};
} // namespace

bool CV3ParaText::Draw(CV3Painter& painter) const {
    const bool isOnScreen = painter.device.outputKind() == DrawDevice::onScreen;
    if (painter.device.qualityLevel() <= DrawDevice::draft || (isOnScreen && content.characters.empty())) {
        drawPlaceholder(painter, GetCorners());
        return true;
    }
    const RECT frame = GetFrame();
    std::optional<ClippedToFrame> clip; // paper shows all of the text
    if (isOnScreen) clip.emplace(painter, frame);
    LetterPainter letters(painter, *this);
    for (const CV3TextLine& line : GetLayout().GetLines()) {
        const int64_t top = frame.top + line.top, reach = line.height; // letters may stand out of their line
        if (top - reach < painter.area.bottom && top + 2 * reach > painter.area.top) letters.Draw(line);
    }
    clip.reset();
    if (!isOnScreen || !GetLayout().IsTooLong()) return true;
    const POINT bottom[] = {GetCorners()[3], GetCorners()[2]};
    const std::span<const POINT> mark = bottom;
    painter.DrawShape({&mark, 1}, {}, thinPen(red));
    return true;
}

// Paper also shows the lines that have no room in the frame.
CV3Bounds CV3ParaText::CalcBounds() const {
    CV3Bounds bounds = CV3UprightBox::CalcBounds();
    if (GetLayout().IsTooLong())
        bounds.bottom = std::max(bounds.bottom, cut(double(GetFrame().top + GetLayout().GetLines().back().Bottom())));
    return bounds;
}

V3Hit CV3ParaText::HitTest(const V3Pointer& pointer) const {
    const RECT frame = GetFrame();
    const POINT p = pointer.point;
    const bool isInside = p.x >= frame.left && p.x <= frame.right && p.y >= frame.top && p.y <= frame.bottom;
    return isInside ? V3Hit::inside : V3Hit::nothing;
}
