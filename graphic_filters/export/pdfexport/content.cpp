/*
 * Collects a content stream in memory. Operands are appended before their operator, and `depth`
 * lets restoreAll() close the states still open, even after take() has emptied the text.
 */
#include "graphic_filters/export/pdfexport/content.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <utility>

void Content::add(double number) {
    constexpr double most = 1e12;
    // The negated comparison also turns NaN into 0. -1.5 becomes -1500 and then "-1.500 ". The
    // limit keeps the text within 19 characters, so it fits into `digits`.
    const auto thousandths = !(std::abs(number) >= 0.001) ? 0 : std::llround(std::clamp(number, -most, most) * 1000);
    const auto size = uint64_t(std::abs(thousandths));
    char digits[24];
    char* end = digits;
    if (thousandths < 0) *end++ = '-';
    end = std::to_chars(end, std::end(digits), size / 1000).ptr;
    *end++ = '.';
    *end++ = char('0' + size / 100 % 10);
    *end++ = char('0' + size / 10 % 10);
    *end++ = char('0' + size % 10);
    *end++ = ' ';
    text.append(digits, end);
}

void Content::line(std::initializer_list<double> operands, std::string_view operation) {
    for (double operand : operands)
        add(operand);
    line(operation);
}

void Content::line(std::string_view bytes) {
    text += bytes;
    text += "\r\n";
}

void Content::save() {
    line("q");
    ++depth;
}

void Content::restore() {
    if (depth == 0) return;
    line("Q");
    --depth;
}

void Content::restoreAll() {
    while (depth > 0)
        restore();
}

std::string Content::take() { return std::exchange(text, {}); }
