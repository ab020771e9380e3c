/*
 * Paints a run in one of three ways. Draw() first checks whether bars are enough, then offers the
 * letters to the device as text, and fills their outlines if the device refuses. Underlines and
 * strikeouts are painted separately after both kinds of letters, but not with bars. Fonts and
 * outlines are kept for each style, so further runs of that style reuse them.
 */
#include "v3_engine/texts/run_painter.h"

#include "drawing/objects/glyph_paths.h"
#include "platform/base/numbers.h"
#include "v3_engine/painting/fill_pack.h"

namespace {
CV3Fill solid(const CV3Color& color) {
    CV3Fill fill;
    fill.kind = CV3Fill::solid;
    fill.color = color;
    return fill;
}

POINT at(double x, double y) { return {roundHalfAway(x), roundHalfAway(y)}; }

void draw(CV3Painter& painter, GlyphPaths& paths, const V3FillPack& fill) {
    for (const OutlineHolder& outline : paths.take())
        painter.context.DrawOutline(outline.get(), fill.get(), nullptr, nullptr);
}
} // namespace

// The outlines of a style's letters, in the size in which fonts are measured.
class V3RunPainter::Letters {
public:
    explicit Letters(const CV3TextStyle& style)
        : style(style)
        , font(style, CV3FontMetrics::measuringHeight) {
        TEXTMETRIC metrics;
        GetTextMetrics(font.GetDC(), &metrics);
        height = metrics.tmHeight;
        // The em is the cell without its internal leading.
        em = metrics.tmHeight - metrics.tmInternalLeading;
    }
    const Outline& Get(uint8_t code) {
        // The entry is made before the outline is looked up, so a code without an outline stays
        // empty and isn't looked up again. References stay valid when letters are added, since a
        // map doesn't move its elements.
        const auto [letter, isNew] = known.try_emplace(code);
        if (!isNew) return letter->second;
        auto found = GetTextOutlines(font.GetDC(), style.ToLetters(std::string(1, char(code))));
        if (!found.empty()) letter->second = std::move(found[0]);
        return letter->second;
    }

    const CV3TextStyle& style;
    int height = 0, em = 0;

private:
    const CV3MeasuringFont font;
    std::map<uint8_t, Outline> known;
};

void V3RunPainter::Draw(const V3TextRun& run, const CV3TextStyle& style) {
    const CV3CharMeasure measure(style, mapper);
    constexpr int smallest = 9; // pixels; smaller letters become bars
    // Output to other devices keeps its letters, however small they are.
    if (tiny == Tiny::bars && painter.device.outputKind() == DrawDevice::onScreen &&
        cutHalf(measure.height / painter.pixel) < smallest)
        return drawBars(run, measure);
    // Styles are recognised by their address, not by their contents.
    std::shared_ptr<Letters>& kept = lettersOf[&style];
    if (!kept) kept = std::make_shared<Letters>(style);
    Letters& letters = *kept;
    // Document units per measured pixel: a cell of 600 units measured with 300 pixels gives 2.
    const double unit = double(measure.height) / letters.height;
    const V3FillPack fill(solid(style.color), nullptr, {}, painter.device.plate);
    if (!drawAsText(run, letters, unit, fill)) drawOutlines(run, letters, unit, fill);
    drawRules(run, style, unit * letters.em, fill);
}

// Returns false if the device doesn't keep text as such.
bool V3RunPainter::drawAsText(const V3TextRun& run, const Letters& letters, double unit, const V3FillPack& fill) const {
    LOGFONT font = letters.style.GetFont(0);
    // drawRules() paints these lines for text and outlines alike; left on here, they could appear
    // twice.
    font.lfUnderline = font.lfStrikeOut = false;
    std::vector<int> advances;
    for (size_t i = 0; i < run.codes.size(); ++i)
        advances.push_back(cut(run.starts[i + 1] - run.starts[i]));
    const std::string text = letters.style.ToLetters(run.codes);
    const double em = unit * letters.em;
    // The three points are the start on the baseline, one em further along it, and one em below
    // the start.
    const LetterLine line = {text,
                             &font,
                             advances,
                             em,
                             at(run.starts[0], run.baseline),
                             at(run.starts[0] + em, run.baseline),
                             at(run.starts[0], run.baseline + em)};
    return painter.context.DrawLetters(&line, fill.get(), nullptr) == S_OK;
}

void V3RunPainter::drawOutlines(const V3TextRun& run, Letters& letters, double unit, const V3FillPack& fill) const {
    GlyphPaths paths;
    for (size_t i = 0; i < run.codes.size(); ++i)
        paths.add(letters.Get(uint8_t(run.codes[i])),
                  [&](const RealPoint& p) { return at(run.starts[i] + p.x * unit, run.baseline - p.y * unit); });
    draw(painter, paths, fill);
}

// Heights are above the baseline, and each line is em / 18 thick. With an em of 180, the underline
// reaches from 18 to 28 units below the baseline, the strikeout from 52.2 down to 42.2 above it.
// Both span the whole run, including blanks.
void V3RunPainter::drawRules(const V3TextRun& run, const CV3TextStyle& style, double em, const V3FillPack& fill) const {
    GlyphPaths rules;
    const auto add = [&](double height) {
        rules.addBox(run.starts.front(), height, run.starts.back(), height - em / 18,
                     [&](const RealPoint& p) { return at(p.x, run.baseline - p.y); });
    };
    if (style.font.underline) add(-em / 10);
    if (style.font.strikeOut) add(em * 0.29);
    draw(painter, rules, fill);
}

// Paints a bar for each word.
void V3RunPainter::drawBars(const V3TextRun& run, const CV3CharMeasure& measure) const {
    const double bottom = run.baseline - measure.descent;
    GlyphPaths bars;
    for (size_t i = 0; i < run.codes.size(); ++i) {
        const size_t start = i;
        // Stops at a space or at the end of the run, and the outer loop then steps over the space.
        // In "ab  c" the second space gives an empty word and no bar, so there are two bars. At
        // the end of the run, starts[i] is the end of the last letter.
        while (i < run.codes.size() && run.codes[i] != CV3TextChar::space)
            ++i;
        if (i > start)
            bars.addBox(run.starts[start], bottom - measure.height, run.starts[i], bottom,
                        [&](const RealPoint& p) { return at(p.x, p.y); });
    }
    draw(painter, bars, {solid(CV3Color(RGB(192, 192, 192))), nullptr, {}, painter.device.plate});
}
