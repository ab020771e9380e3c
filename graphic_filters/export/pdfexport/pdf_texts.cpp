// Texts of a PdfDriver.
#include <algorithm>
#include <cmath>

#include <fmt/format.h>

#include "graphic_filters/export/pdfexport/pdf_driver.h"
#include "graphic_filters/geometry/text_layout.h"
#include "platform/base/text.h"

namespace {
enum Path { Right, Left, Up, Down };
// The Windows code page for Western European letters, which matches the /WinAnsiEncoding of the
// fonts.
constexpr UINT fileLetters = 1252;

// Writes a string in parentheses. Long strings continue on the next line.
void writeString(Content& content, std::string_view letters) {
    constexpr size_t longest = 200;
    std::string text = "(";
    while (!letters.empty()) {
        // A piece that is continued leaves room for the backslash, which keeps the line break out
        // of the string: 250 letters become 199 and 51.
        const std::string_view piece = letters.substr(0, letters.size() > longest ? longest - 1 : longest);
        letters.remove_prefix(piece.size());
        for (const char letter : piece) {
            // Where char is signed, letters from 128 are negative and are escaped here too: 233
            // becomes \351.
            if (letter < 32 || letter == 127)
                text += fmt::format("\\{:03o}", uint8_t(letter));
            else if (letter == '(' || letter == ')' || letter == '\\')
                text += {'\\', letter};
            else
                text += letter;
        }
        if (!letters.empty()) text += "\\\r\n";
    }
    content.line(text + ")Tj");
}

// The text matrix without its translation: the directions along the line and up.
struct Slant {
    double xx, xy, yx, yy;
    // `lean` is the cosine of the angle between both directions, so it is 0 if they are at right
    // angles. Along (1, 0) and up (0, 1) give 1 0 0 1; up (1, 1) gives a lean of 0.707 and so 1 0
    // 0.707 1, letters slanted to the right.
    Slant(const RealPoint& along, const RealPoint& up) {
        const double angle = std::atan2(along.y, along.x), lean = std::cos(angle - std::atan2(up.y, up.x));
        xx = std::sin(angle) * lean + std::cos(angle);
        xy = std::sin(angle);
        yx = std::cos(angle) * lean - std::sin(angle);
        yy = std::cos(angle);
    }
};
} // namespace

void PdfDriver::drawText(std::span<const TextRun> runs) {
    std::vector<TextRun> filled;
    // Empty runs are dropped first, because writeTexts() needs at least one run and takes the
    // position from the first.
    std::ranges::copy_if(runs, std::back_inserter(filled), [](const TextRun& run) { return !run.piece.text.empty(); });
    if (filled.empty()) return;
    // One run with a shadow is enough for a pass over all runs. It comes first, so that the text
    // covers the shadow.
    if (std::ranges::any_of(filled, [](const TextRun& run) { return run.attributes.style.shadow.value != 0; }))
        writeTexts(filled, true);
    writeTexts(filled, false);
}

void PdfDriver::setTextStyle(const TextRun& run, const PdfFonts::Font& font, double size, double stretch,
                             bool isShadow) {
    const TextAttributes& text = run.attributes;
    const Setting& shadow = text.style.shadow;
    content.add(fmt::format("/F{} ", font.key));
    content.line({size}, "Tf");
    // Invisible runs without a shadow keep the other runs in place.
    content.line(isShadow && !shadow.value ? "3 Tr" : "0 Tr");
    setColor(isShadow ? shadow.color : text.color, false);
    content.line({text.spacing * text.height * scale / 2 * 3}, "Tc");
    // Horizontal scaling in percent: expansion 1 and stretch 0.9 give 90.
    content.line({text.expansion * 100 * stretch}, "Tz");
}

// Writes all runs as one text object, in which each run begins where the previous one ends.
void PdfDriver::writeTexts(std::span<const TextRun> runs, bool isShadow) {
    const TextAttributes& frame = attributes.text;
    const TextPiece& first = runs.front().piece;
    const auto [horizontal, vertical, alongLine, acrossLine] = frame.alignment;
    const bool isColumn = frame.path == Up || frame.path == Down;
    // Such texts start exactly at their given point, so they need no layout. Columns do without
    // one too and are placed letter by letter below.
    const bool isPlain = horizontal <= 1 && (vertical == 0 || vertical == 4) && first.width == 0 && frame.path == Right;
    const auto box = isPlain || isColumn ? std::nullopt : layOutText(runs, frame, fonts);
    const RealPoint start = box ? box->corners[0] : first.at;
    const Slant slant(transform.vector(frame.along), transform.vector(frame.up));
    std::vector<TextRun> inOrder(runs.begin(), runs.end());
    // PDF writes to the right, so for a text to the left both the order of the runs and, below,
    // the letters within each run are reversed.
    if (frame.path == Left) std::ranges::reverse(inOrder);

    content.line("BT");
    double offset = 0; // of the next letter, if the text is vertical
    for (const TextRun& run : inOrder) {
        const PdfFonts::Font& font = pageFonts.use(run, fonts);
        const double size = run.attributes.height, percent = isShadow ? size / 100 : 0;
        const Setting& shadow = run.attributes.style.shadow;
        // Shadow distances are percentages of the letter height: 10 at height 20 shifts by 2.
        // Without the shadow pass `percent` is 0 and nothing moves.
        const RealPoint at = onPage({start.x + shadow.x * percent, start.y + shadow.y * percent});
        const auto place = [&] {
            // The offset goes along the line's upward normal, so columns turn with the text.
            content.line({slant.xx, slant.xy, slant.yx, slant.yy, at.x - slant.xy * offset, at.y + slant.yy * offset},
                         "Tm");
        };
        // Gives one byte per letter, which reversing and the loop over single letters rely on.
        std::string letters = fromUtf8(run.piece.text, fileLetters);
        const double stretch = font.stretch.of(letters) * (box ? box->stretch : 1);
        if (!isColumn) {
            if (frame.path == Left) std::ranges::reverse(letters);
            // Only the first run in drawing order gets a position; the others continue where the
            // previous string ended.
            if (&run == &inOrder.front()) place();
            setTextStyle(run, font, size * scale / font.capitalHeight, stretch, isShadow);
            writeString(content, letters);
            continue;
        }
        // Serves as font size and as distance between letters. With height 8, scale 1 and capitals
        // of 0.8 it is 10, so a text downwards has its letters at 0, -10 and -20.
        const double step = size * scale / font.capitals;
        for (const char letter : letters) {
            place();
            setTextStyle(run, font, step, stretch, isShadow);
            writeString(content, {&letter, 1});
            offset += frame.path == Up ? step : -step;
        }
    }
    content.line("ET");
}
