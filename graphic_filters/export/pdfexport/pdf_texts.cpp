// Texts of a PdfDriver.
#include <algorithm>
#include <cmath>

#include <fmt/format.h>

#include "graphic_filters/export/pdfexport/pdf_driver.h"
#include "graphic_filters/geometry/text_layout.h"
#include "platform/base/text.h"

namespace {
enum Path { Right, Left, Up, Down };
constexpr UINT fileLetters = 1252;

// Between parentheses. Long ones go on in the next line.
void writeString(Content& content, std::string_view letters) {
    constexpr size_t longest = 200;
    std::string text = "(";
    while (!letters.empty()) {
        const std::string_view piece = letters.substr(0, letters.size() > longest ? longest - 1 : longest);
        letters.remove_prefix(piece.size());
        for (const char letter : piece) {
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

// The letters' matrix without its place: along the line, and up from it.
struct Slant {
    double xx, xy, yx, yy;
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
    std::ranges::copy_if(runs, std::back_inserter(filled), [](const TextRun& run) { return !run.piece.text.empty(); });
    if (filled.empty()) return;
    if (std::ranges::any_of(filled, [](const TextRun& run) { return run.attributes.style.shadow.value != 0; }))
        writeTexts(filled, true);
    writeTexts(filled, false);
}

// All runs in one block; the later ones go on where the one before has ended.
void PdfDriver::writeTexts(std::span<const TextRun> runs, bool isShadow) {
    const TextAttributes& frame = attributes.text;
    const TextPiece& first = runs.front().piece;
    const auto [horizontal, vertical, alongLine, acrossLine] = frame.alignment;
    const bool isUpright = frame.path == Up || frame.path == Down;
    const bool isPlain = horizontal <= 1 && (vertical == 0 || vertical == 4) && first.width == 0 && frame.path == Right;
    const auto box = isPlain || isUpright ? std::nullopt : layOutText(runs, frame, fonts);
    const RealPoint start = box ? box->corners[0] : first.at;
    const Slant slant(transform.vector(frame.along), transform.vector(frame.up));
    std::vector<TextRun> inOrder(runs.begin(), runs.end());
    if (frame.path == Left) std::ranges::reverse(inOrder);

    content.line("BT");
    double offset = 0; // of a column's next letter
    for (const TextRun& run : inOrder) {
        const TextAttributes& text = run.attributes;
        const PdfFonts::Font& font = pageFonts.use(run, fonts);
        const Setting& shadow = text.style.shadow;
        const RealPoint shift =
            isShadow ? RealPoint{shadow.x * text.height / 100, shadow.y * text.height / 100} : RealPoint{};
        const RealPoint at = onPage({start.x + shift.x, start.y + shift.y});
        const double height = text.height * transform.length(scale);
        const double step = height / font.capitals;
        constexpr double scriptHeight = 0.675;
        const double size =
            isUpright ? step
                      : height / (font.isInstalled && equalNoCase(font.name, "Script") ? scriptHeight : capitalHeight);
        const auto place = [&](double up) {
            content.line({slant.xx, slant.xy, slant.yx, slant.yy, at.x - slant.xy * up, at.y + slant.yy * up}, "Tm");
        };
        const auto style = [&] {
            content.add(fmt::format("/F{} ", font.key));
            content.line({size}, "Tf");
            content.line(isShadow && !shadow.value ? "3 Tr" : "0 Tr");
            setColor(isShadow ? shadow.color : text.color, false);
            content.line({text.spacing * height / 2 * 3}, "Tc");
            content.line({text.expansion * 100 * (box ? box->stretch : 1)}, "Tz");
        };
        std::string letters = fromUtf8(run.piece.text, fileLetters);
        if (frame.path == Left) std::ranges::reverse(letters);
        if (!isUpright) {
            if (&run == &inOrder.front()) place(0);
            style();
            writeString(content, letters);
            continue;
        }
        for (const char letter : letters) {
            place(offset);
            style();
            writeString(content, {&letter, 1});
            offset += frame.path == Up ? step : -step;
        }
    }
    content.line("ET");
}
