// Texts of a PsDriver.
#include <algorithm>
#include <cmath>

#include <fmt/format.h>

#include "graphic_filters/export/psexport/ps_driver.h"
#include "graphic_filters/geometry/text_layout.h"
#include "platform/base/text.h"
#include "platform/classes/gdi_objects.h"
#include "platform/graphics/postscript_name.h"

namespace {
// Compared as plain numbers with the path of the text attributes, so the order of the names
// matters.
enum Path { Right, Left, Up, Down };
// Operands of Tr, hence the gap: 2 would fill and stroke the letters.
enum Mode { Filled = 0, Outlined = 1, Invisible = 3 };
// A Windows code page with one byte for each letter. Reversing texts, writing single letters and
// collecting used letters all rely on that.
constexpr UINT fileLetters = 1252;
// Below this version no Tv is written, and text that runs down is placed letter by letter.
constexpr int earliestColumns = 7;
constexpr double ascent = 0.88; // of the first letter in vertical text, in parts of the em

// The vector must not be (0, 0), as its length is the divisor. (3, 4) gives (0.6, 0.8).
RealPoint unitVector(const RealPoint& vector) {
    const double length = std::hypot(vector.x, vector.y);
    return {vector.x / length, vector.y / length};
}
} // namespace

const PsDriver::PsFont& PsDriver::fontFor(int textFont) {
    // The entry is made with Helvetica first, so a font that isn't found keeps that name without a
    // stretch.
    const auto [known, isNew] = textFonts.try_emplace(textFont, PsFont{"Helvetica", {}});
    const DriverFont* font = fonts.fontFor(textFont);
    if (!isNew || !font) return known->second;
    known->second.name = postScriptName(*font);
    const FontClass wanted = classifyFont(fonts.listed(textFont)->name);
    // If another font stands in for the listed one, the widths of both are kept, and writeRun()
    // can stretch the letters towards the widths of the wanted font.
    if (!equalNoCase(wanted.name, font->font.name)) known->second.stretch = {widthsOf(font->font), widthsOf(wanted)};
    return known->second;
}

// Outlines of the letters that the texts use, for computers on which their fonts are missing.
std::string PsDriver::letterOutlines() const {
    // writeRun() fills `usedLetters`, so the result is complete only after all texts have been
    // written.
    std::string lines;
    const HDC screen = CreateInformationDC();
    for (const DriverFont& font : fonts.driverFonts()) {
        const auto used = usedLetters.find(postScriptName(font));
        LOGFONT face = realizeFont(font.font);
        if (used == usedLetters.end() || GetPostScriptName(face).empty() ||
            GetFontEmbedding(face) == FontEmbedding::Forbidden)
            continue;
        constexpr int thousandths = 1000;
        // A negative height is that of the em, not of the cell with its leading. The outlines thus
        // come in thousandths of the em.
        face.lfHeight = -thousandths;
        const CFont made = CreateFontIndirect(face);
        SelectObject(screen, HFONT(made));
        lines += fmt::format("/{} <<\r\n", used->first);
        for (const uint8_t code : used->second) {
            size_t start = 0;
            // GetGlyphOutline() is asked for a Unicode letter, but the file has a byte of the code
            // page: 128 becomes U+20AC.
            const char32_t letter = nextCodePoint(toUtf8(std::string(1, char(code)), fileLetters), start);
            GLYPHMETRICS metrics;
            Outline outline;
            GetGlyphOutline(screen, letter, &metrics, &outline);
            // A space has no contours, but setcachedevice needs a box all the same.
            const RealBox box = outline.isEmpty() ? RealBox{{0, 0}, {0, 0}} : outline.controlBounds();
            // Rounded outwards, because the box must enclose the whole letter: -0.4 becomes -1,
            // and 500.2 becomes 501.
            lines += fmt::format("{} {{ {} 0 {:.0f} {:.0f} {:.0f} {:.0f} setcachedevice\r\n", code, metrics.gmCellIncX,
                                 std::floor(box.lower.x), std::floor(box.lower.y), std::ceil(box.upper.x),
                                 std::ceil(box.upper.y));
            const auto add = [&](std::initializer_list<RealPoint> points, const char* command) {
                for (const RealPoint& point : points)
                    lines += fmt::format("{:.1f} {:.1f} ", point.x, point.y);
                lines.append(command).append("\r\n");
            };
            for (const Outline::Contour& contour : outline.contours()) {
                add({contour.start()}, "moveto");
                contour.trace([&](const RealPoint& end) { add({end}, "lineto"); },
                              [&](const RealPoint& control1, const RealPoint& control2, const RealPoint& end) {
                                  add({control1, control2, end}, "curveto");
                              });
            }
            lines += "}\r\n";
        }
        lines += ">> supply\r\n";
    }
    DeleteDC(screen);
    return lines;
}

void PsDriver::drawText(std::span<const TextRun> runs) {
    std::vector<TextRun> filled;
    std::ranges::copy_if(runs, std::back_inserter(filled), [](const TextRun& run) { return !run.piece.text.empty(); });
    // writeTexts() looks at the first run, so there must be at least one.
    if (filled.empty()) return;
    const auto hasShadow = [](const TextRun& run) { return run.attributes.style.shadow.value != 0; };
    // The shadows of all runs come first, so that no shadow covers a letter of a neighbouring run.
    if (std::ranges::any_of(filled, hasShadow)) writeTexts(filled, true);
    writeTexts(filled, false);
}

// Writes one run into the text object that beginText() has opened; the caller closes it with TO.
// The letters must be in the code page of the file already.
void PsDriver::writeRun(const TextRun& run, std::string_view letters, const TextLook& look) {
    const TextAttributes& text = run.attributes;
    const TextStyle& style = text.style;
    constexpr double smallest = 0.25, ofScripts = 0.5, scriptRise = 0.33;
    const PsFont& font = fontFor(text.font);
    usedLetters[font.name].insert(letters.begin(), letters.end());
    const double em = lengthOnPage(text.height) / capitalHeight, size = style.script ? em * ofScripts : em;
    const double width = text.expansion * look.stretch * font.stretch.of(letters);
    constexpr double seen = 0.001;
    // Tz stays in force for later runs, so it is written only after a noticeable change.
    // `textWidth` has to match the last value written.
    if (std::abs(width - textWidth) > seen) {
        body.line(fmt::format("{:f} Tz", width * 100));
        textWidth = width;
    }
    // In the shadow pass, a run without a shadow is written invisibly instead of being left out,
    // since the next run begins where it ends.
    const int mode = look.isShadow && !style.shadow.value ? Invisible : style.outline.value ? Outlined : Filled;
    body.line(fmt::format("/_{} {:.4f} Tf\r\n{:.4f} Tc\r\n {} Tr", font.name, std::max(size, smallest),
                          text.spacing * lengthOnPage(text.height), mode));
    const ColorValue& color = look.isShadow ? style.shadow.color : text.color;
    if (mode == Outlined) setStroke({.color = look.isShadow ? color : style.outline.color});
    body.line(colorLine(color, ColorUse::Area));
    // With an em of 12, a script has size 6 and is raised by 3.96 if `script` is 1, or lowered by
    // 1.98 for other values.
    if (style.script) body.line(fmt::format("{:.4f} Ts", em * (style.script == 1 ? scriptRise : -scriptRise / 2)));
    // The last run ends with an escaped carriage return inside the string. It is added after
    // escaped(), which could otherwise change its backslash.
    body.line("(" + escaped(letters) + (look.isLast ? "\\r) Tx" : ") Tx"));
    // The rise would otherwise apply to the next run too.
    if (style.script) body.line("0 Ts");
}

// Opens a text object whose matrix consists of the directions along and up and of the origin,
// which is moved by `height` along `up`. From (100, 200) with up (0, 1), a height of -8.8 gives
// (100, 191.2).
void PsDriver::beginText(const TextPlace& place, double height) {
    const auto& [start, along, up, isColumn] = place;
    body.line(fmt::format("0 To\r\n{:.4f} {:.4f} {:.4f} {:.4f} {:.4f} {:.4f} 0 Tp", along.x, along.y, up.x, up.y,
                          start.x + up.x * height, start.y + up.y * height));
    if (settings.illustratorVersion >= earliestColumns) body.line(isColumn ? "1 Tv" : "0 Tv");
    body.line("TP");
}

void PsDriver::writeTexts(std::span<const TextRun> runs, bool isShadow) {
    const TextAttributes& frame = attributes.text;
    const TextRun& first = runs.front();
    const int horizontal = frame.alignment.horizontal, vertical = frame.alignment.vertical;
    const bool goesUpOrDown = frame.path == Up || frame.path == Down;
    // Such text begins at the point of its first piece, so no layout is needed. In the other
    // horizontal cases layOutText() gives the start and the stretch.
    const bool isPlain =
        horizontal <= 1 && (vertical == 0 || vertical == 4) && first.piece.width == 0 && frame.path == Right;
    const auto box = isPlain || goesUpOrDown ? std::nullopt : layOutText(runs, frame, fonts);
    TextPlace place{onPage(box ? box->corners[0] : first.piece.at), unitVector(transform.vector(frame.along)),
                    unitVector(transform.vector(frame.up)),
                    frame.path == Down && settings.illustratorVersion >= earliestColumns};
    if (isShadow) {
        const Setting& shadow = first.attributes.style.shadow;
        // Offsets of shadows are hundredths of the em: with an em of 12, an offset of 5 moves the
        // text by 0.6. They follow the axes of the page, even if the text is rotated, and the
        // first run decides for all.
        const double percent = lengthOnPage(first.attributes.height) / capitalHeight / 100;
        place.start.x += shadow.x * percent;
        place.start.y += shadow.y * percent;
    }
    // Has to return before beginText(), as writeLetters() opens an object for each letter.
    if (goesUpOrDown && !place.isColumn) return writeLetters(runs, place, isShadow);

    // All runs form one text object, in which each run begins where the previous one ends.
    std::vector<TextRun> inOrder(runs.begin(), runs.end());
    // The text is written to the right, so both the runs and the letters in them are reversed:
    // "ab", "cd" becomes "dc", "ba". The letters are reversed after conversion, since reversing
    // UTF-8 would tear longer letters apart.
    if (frame.path == Left) std::ranges::reverse(inOrder);
    beginText(place, 0);
    for (const TextRun& run : inOrder) {
        std::string letters = fromUtf8(run.piece.text, fileLetters);
        if (frame.path == Left) std::ranges::reverse(letters);
        // The last run is recognised by its address, so `run` must remain a reference into
        // `inOrder`.
        writeRun(run, letters, {isShadow, &run == &inOrder.back(), box ? box->stretch : 1});
    }
    body.line("TO");
}

void PsDriver::writeLetters(std::span<const TextRun> runs, const TextPlace& place, bool isShadow) {
    const bool goesUp = attributes.text.path == Up;
    double height = 0;
    for (const TextRun& run : runs) {
        const double em = lengthOnPage(run.attributes.height) / capitalHeight;
        for (const char letter : fromUtf8(run.piece.text, fileLetters)) {
            // Upwards, a letter stands at the height reached so far. Downwards, its baseline is
            // 0.88 em lower, so that its top is near the start: with an em of 10 the baselines are
            // at -8.8, -18.8 and so on.
            beginText(place, goesUp ? height : height - ascent * em);
            writeRun(run, {&letter, 1}, {isShadow, true, 1});
            body.line("TO");
            height += goesUp ? em : -em;
        }
    }
}
