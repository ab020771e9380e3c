// The texts of OperationPainter.
#include <cmath>

#include "graphic_filters/driver_support/font_names.h"
#include "graphic_filters/framework/operation_painter.h"
#include "platform/base/text.h"

namespace {
// text.path is compared with these values, so their order matters: 0 is Right and 3 is Down.
enum TextPath { Right, Left, Up, Down };

// The limits keep the result within the range of int.
int wholeUnits(double value) { return int(std::lround(std::clamp(value, -1e9, 1e9))); }

// Rounds the steps so that their sum remains correct.
std::vector<int> wholeSteps(const std::vector<double>& steps) {
    std::vector<int> whole;
    double end = 0;
    int before = 0;
    for (double step : steps) {
        end += step;
        // Each step is the difference between rounded end positions. Three steps of 1.4 end at
        // 1.4, 2.8 and 4.2 and become 1, 2 and 1, with the sum 4; rounded singly, they would give
        // 3.
        whole.push_back(wholeUnits(end) - before);
        before += whole.back();
    }
    return whole;
}

std::vector<std::string> charactersOf(std::string_view text) {
    std::vector<std::string> characters;
    for (size_t at = 0; at < text.size();) {
        const size_t start = at;
        // Moves `at` past a whole code point, so the bytes of a multi-byte character stay
        // together.
        nextCodePoint(text, at);
        characters.emplace_back(text.substr(start, at - start));
    }
    return characters;
}
} // namespace

// The directions of the text on the target, along the line and up, as unit vectors.
struct OperationPainter::TextFrame {
    RealPoint along, up;
    POINT from(const RealPoint& start, double right, double high) const {
        return {wholeUnits(start.x + along.x * right + up.x * high),
                wholeUnits(start.y + along.y * right + up.y * high)};
    }
};

OperationPainter::TextFrame OperationPainter::textFrame() const {
    const auto direction = [this](const RealPoint& vector) {
        // The scales can differ or be negative, so the direction is computed after scaling. With
        // the default place, up (0, 1) becomes (0, -1), towards smaller y.
        const double x = vector.x * place.scaleX, y = vector.y * place.scaleY, length = std::hypot(x, y);
        return RealPoint{x / length, y / length};
    };
    return {direction(attributes.text.along), direction(attributes.text.up)};
}

void OperationPainter::selectFont(const TextAttributes& text, const TextFrame& frame) {
    // Font numbers begin at 1. Number 0 wraps to a huge index and so gets the fallback font, like
    // numbers beyond the list.
    const size_t index = size_t(text.font - 1);
    LOGFONT wanted =
        realizeFont(classifyFont(index < fonts.size() ? fonts[index] : "Swiss:Helvetica"), text.style.decoration.value);
    // A negative height asks for the character height without internal leading. It is at least one
    // unit, because 0 would mean a default size.
    wanted.lfHeight = std::min(-wholeUnits(place.length(text.height) / capitalHeight), -1);
    constexpr double tenthsPerRadian = 1800 / 3.14159265358979;
    // GDI counts angles counterclockwise in tenths of a degree, while y grows downwards on the
    // target, hence the minus sign. A line running up, (0, -1), gives 900.
    wanted.lfEscapement = wanted.lfOrientation =
        wholeUnits(std::atan2(-frame.along.y, frame.along.x) * tenthsPerRadian);
    const auto select = [&] {
        CFont made = CreateFontIndirect(wanted);
        SelectObject(dc, HFONT(made));
        // The old font is replaced only now that the context no longer uses it.
        font = std::move(made);
    };
    select();
    if (text.expansion == 1) return;
    TEXTMETRIC metrics;
    GetTextMetrics(dc, &metrics);
    // The natural average width is known only after the font was selected, so an expanded font is
    // made twice. An average of 12 with expansion 1.5 gives 18; 0 would mean the default width.
    wanted.lfWidth = std::max(wholeUnits(metrics.tmAveCharWidth * text.expansion), 1);
    select();
}

// The distances between successive characters, in units of the target.
std::vector<double> OperationPainter::stepsOf(const TextPiece& piece, const TextAttributes& text) {
    std::vector<double> steps;
    for (double advance : piece.advances)
        steps.push_back(place.length(advance));
    // Advances that come with the piece take precedence over measuring.
    if (!steps.empty()) return steps;
    SIZE size;
    size_t end = 0;
    double before = 0;
    const double extra = place.length(text.height) * text.spacing * text.expansion;
    while (end < piece.text.size()) {
        nextCodePoint(piece.text, end);
        // Measures ever longer beginnings of the text with the selected font, so selectFont() must
        // come first. Widths of 10 and 18 give steps of 10 and 8, plus the extra spacing.
        GetTextExtentPoint(dc, std::string_view(piece.text).substr(0, end), &size);
        steps.push_back(size.cx - before + extra);
        before = size.cx;
    }
    return steps;
}

void OperationPainter::takeText(const TextPiece& piece, bool isFirst) {
    if (isFirst) texts.clear();
    // The attributes are copied because they may change before the next piece. Nothing is drawn
    // until the final one, as alignment needs the total width.
    texts.push_back({piece, attributes.text});
    if (!piece.isFinal) return;
    drawTexts();
    texts.clear();
}

void OperationPainter::drawTexts() {
    const TextFrame frame = textFrame();
    const TextPiece& first = texts.front().piece;
    const TextAttributes& text = texts.front().attributes;
    double width = 0;
    TEXTMETRIC metrics;
    for (TextRun& run : texts) {
        selectFont(run.attributes, frame);
        run.steps = stepsOf(run.piece, run.attributes);
        for (double step : run.steps)
            width += step;
        if (&run == &texts.front()) GetTextMetrics(dc, &metrics);
    }
    const double allowed = std::abs(place.length(first.width));
    // A positive width is only an upper limit, a negative one is met exactly, and 0 leaves the
    // text as it is. With 150 allowed, a text of 200 has its steps multiplied by 0.75; one of 100
    // is spread by 1.5 only if the width is negative.
    if (allowed > 0 && width > 0 && (first.width < 0 || width > allowed)) {
        for (TextRun& run : texts)
            for (double& step : run.steps)
                step *= allowed / width;
        width = allowed;
    }
    const double capitals = place.length(text.height);
    // Indexed by the vertical alignment, 0 to 6: the height above the baseline that is to lie at
    // the start point. For 1 and an ascent of 40, the baseline moves 40 down.
    const double heights[] = {0, double(metrics.tmAscent), capitals, capitals / 2, 0, -double(metrics.tmDescent), 0};
    // Indexed by the horizontal alignment, 0 to 4. A centred text (2) of width 120 begins 60
    // before the start point.
    const double shifts[] = {text.path == Left ? width : 0, 0, width / 2, width, 0};
    double right = -shifts[text.alignment.horizontal];
    const double high = -heights[text.alignment.vertical];
    const RealPoint start{place.x(first.at.x), place.y(first.at.y)};
    SetTextAlign(dc, TA_BASELINE | TA_LEFT);
    if (text.path != Right) return drawUnusualPath(frame, start, width - shifts[text.alignment.horizontal], high);
    for (const TextRun& run : texts) {
        // Measuring left the font of the last run selected.
        selectFont(run.attributes, frame);
        SetTextColor(dc, colorOf(run.attributes.color));
        const POINT at = frame.from(start, right, high);
        const std::vector<int> steps = wholeSteps(run.steps);
        ExtTextOut(dc, at.x, at.y, 0, nullptr, run.piece.text, steps.data());
        for (double step : run.steps)
            right += step;
    }
}

// Draws text that runs to the left, up or down, letter by letter.
void OperationPainter::drawUnusualPath(const TextFrame& frame, const RealPoint& start, double right, double high) {
    const int path = texts.front().attributes.path;
    // Vertical text ignores the horizontal alignment and stays on one column.
    if (path != Left) right = 0;
    for (const TextRun& run : texts) {
        selectFont(run.attributes, frame);
        SetTextColor(dc, colorOf(run.attributes.color));
        TEXTMETRIC metrics;
        GetTextMetrics(dc, &metrics);
        const std::vector<std::string> letters = charactersOf(run.piece.text);
        for (size_t i = 0; i < letters.size(); ++i) {
            // Letters are placed by their left edge, so the step is taken before drawing: from 30,
            // steps of 10 and 8 lead to 20 and 12.
            if (path == Left) right -= run.steps[i];
            // Going down, the line height is subtracted before drawing; going up, it is added
            // afterwards.
            if (path == Down) high -= metrics.tmHeight;
            const POINT at = frame.from(start, right, high);
            TextOut(dc, at.x, at.y, letters[i]);
            if (path == Up) high += metrics.tmHeight;
        }
    }
}
