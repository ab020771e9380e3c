/*
 * Writes numbers by a small subset of the printf format and reads typed ones, independently of the
 * locale. formatNumber() copies the surrounding text and passes each complete number specification
 * to withDigits().
 */
#include "interface/number_text.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "platform/base/text.h"

namespace {
constexpr int mostDigits = 20;

int takeNumber(std::string_view& text, int missing) {
    // Without digits, or if they overflow an int, from_chars leaves the number as it was, so
    // `missing` is the result.
    int number = missing;
    const auto end = std::from_chars(text.data(), text.data() + text.size(), number).ptr;
    text.remove_prefix(size_t(end - text.data()));
    return std::clamp(number, 0, mostDigits);
}

std::string withDigits(float value, int width, int digits) {
    // The longest float needs 39 digits, a sign, a point and at most 20 decimals, 61 characters in
    // all.
    char buffer[128];
    const auto end = std::to_chars(buffer, std::end(buffer), value, std::chars_format::fixed, digits).ptr;
    std::string number(buffer, end);
    if (number.find_first_not_of("-0.") == number.npos) number.erase(0, number.starts_with('-')); // "-0" becomes "0"
    return std::string(size_t(std::max(0, width - int(number.size()))), ' ') + number;
}
} // namespace

std::string formatNumber(std::string_view format, float value) {
    if (format.empty()) format = "%10.4f";
    std::string text;
    while (!format.empty()) {
        const char next = format.front();
        format.remove_prefix(1);
        if (next != '%') {
            text += next;
        } else if (format.starts_with('%')) {
            text += '%';
            format.remove_prefix(1);
        } else if (std::string_view rest = format; !rest.empty()) {
            const int width = takeNumber(rest, 0);
            int digits = 6;
            if (rest.starts_with('.')) {
                rest.remove_prefix(1);
                digits = takeNumber(rest, 0);
            }
            // `format` still begins right after the percent sign here, so "5% a" gives "5 a".
            if (!rest.starts_with('f')) continue;
            text += withDigits(value, width, digits);
            format = rest.substr(1);
        }
    }
    return text;
}

float parseTypedNumber(std::string_view text) {
    std::string number(trimText(text));
    std::replace(number.begin(), number.end(), ',', '.');
    // from_chars accepts a minus but no plus, which is skipped: "+3,5 mm" gives 3.5.
    const size_t sign = number.starts_with('+');
    float value = 0;
    std::from_chars(number.data() + sign, number.data() + number.size(), value);
    return std::isfinite(value) ? value : 0;
}
