/*
 * Reads a line word by word from the front. `left` is a view of what remains, so the text must
 * outlive the EventLine. An error sets `broken`, which isn't reset; callers can therefore read a
 * whole series of values and ask failed() once. Nested objects are read by value() and list(),
 * which call each other and count the depth.
 */
#include "graphic_filters/import/psimport/event_line.h"

#include <array>
#include <charconv>
#include <utility>

namespace {
// A bit that no digit value from 0 to 15 has, so it survives when values are combined with "or".
constexpr uint8_t noDigit = 0x80;
}

bool EventLine::atEnd() {
    while (!left.empty() && left.front() == ' ')
        left.remove_prefix(1);
    return left.empty();
}

std::string_view EventLine::peek() {
    if (atEnd()) return {};
    return left.substr(0, left.find(' '));
}

std::string_view EventLine::word() {
    const std::string_view next = peek();
    // Reading past the end is an error, whereas peek() just returns nothing there.
    if (next.empty()) broken = true;
    left.remove_prefix(next.size());
    return next;
}

double EventLine::number() {
    const std::string_view text = word();
    double value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // std::from_chars also accepts "inf" and "nan", hence the last test. A word like "1.5x" fails
    // because it isn't read to its end.
    if (error != std::errc() || end != text.data() + text.size() || !std::isfinite(value)) broken = true;
    return broken ? 0 : value;
}

int EventLine::integer(int lowest, int highest) {
    const double value = number();
    // The range is checked before the conversion, which would be undefined for values that don't
    // fit an int. Fractions are dropped: 2.7 gives 2.
    if (!(value >= lowest && value <= highest)) broken = true;
    return broken ? 0 : int(value);
}

Bytes EventLine::bytes() {
    const std::string_view text = word();
    if (text.size() < 2 || text.front() != '<' || text.back() != '>') broken = true;
    if (broken) return {};
    // Large meshes consist of such digits. Looking all up in a table and checking once at the end is much faster than
    // checking each digit.
    static constexpr auto digits = [] {
        std::array<uint8_t, 256> values;
        values.fill(noDigit);
        // Capital letters aren't in the table and count as errors.
        for (uint8_t i = 0; i < 16; ++i)
            values[uint8_t("0123456789abcdef"[i])] = i;
        return values;
    }();
    // "<0aff>" has 6 characters, and 6 / 2 - 1 gives its 2 bytes.
    Bytes result(text.size() / 2 - 1);
    uint8_t seen = 0;
    for (size_t i = 0; i < result.size(); ++i) {
        const uint8_t high = digits[uint8_t(text[2 * i + 1])], low = digits[uint8_t(text[2 * i + 2])];
        seen |= high | low;
        result[i] = uint8_t(high << 4 | (low & 15));
    }
    if (seen & noDigit) broken = true;
    return result;
}

RealPoint EventLine::point() {
    const double x = number();
    return {x, number()};
}

Matrix EventLine::linear() {
    const RealPoint first = point(), second = point();
    return {first.x, first.y, second.x, second.y, 0, 0};
}

Matrix EventLine::matrix() {
    Matrix result = linear();
    const RealPoint to = point();
    result.dx = to.x;
    result.dy = to.y;
    return result;
}

std::vector<double> EventLine::numbers() {
    std::vector<double> result;
    constexpr std::string_view starts = "-.0123456789";
    // The first character decides whether the list goes on. A word like "12a" is therefore an
    // error, not the end of the list.
    while (!broken && !atEnd() && starts.find(left.front()) != starts.npos)
        result.push_back(number());
    return result;
}

std::string_view EventLine::rest() {
    // Called to remove the blanks at the start; the result doesn't matter.
    atEnd();
    while (!left.empty() && left.back() == ' ')
        left.remove_suffix(1);
    return std::exchange(left, {});
}

Value EventLine::list(Value::Kind kind, std::string_view end, int depth) {
    Value result{kind};
    // Ends even if the end mark is missing: at the end of the line, value() finds no word and sets
    // `broken`.
    while (!broken && peek() != end)
        result.items.push_back(value(depth + 1));
    word();
    // An odd number means a key without a value.
    if (kind == Value::Dictionary && result.items.size() % 2) broken = true;
    return result;
}

Value EventLine::value(int depth) {
    constexpr int deepest = 40;
    const std::string_view next = peek();
    // The limit keeps deeply nested input from exhausting the call stack.
    if (next.empty() || depth > deepest) {
        broken = true;
        return {};
    }
    // Must come before the test for a string, since "<<" begins with the same character.
    if (next == "<<" || next == "[" || next == "{") {
        word();
        if (next == "[") return list(Value::Array, "]", depth);
        return next == "{" ? list(Value::Procedure, "}", depth) : list(Value::Dictionary, ">>", depth);
    }
    if (next.front() == '<') {
        const Bytes content = bytes();
        return {Value::String, 0, std::string(content.begin(), content.end())};
    }
    word();
    double number = 0;
    const auto [end, error] = std::from_chars(next.data(), next.data() + next.size(), number);
    if (error == std::errc() && end == next.data() + next.size() && std::isfinite(number))
        return {Value::Number, number};
    if (next == "null" || next.starts_with("--")) return {};
    // The comparison gives 1 or 0 and so removes a leading slash: "/N" and "N" become the same
    // name.
    return {Value::Name, 0, std::string(next.substr(next.front() == '/'))};
}

Value EventLine::value() { return value(0); }

const Value& Value::operator[](std::string_view key) const {
    // Static, so that the returned reference stays valid. Lookups can be chained, because a Null
    // value gives this one again.
    static const Value nothing;
    for (size_t i = 0; kind == Dictionary && i + 1 < items.size(); i += 2)
        if (items[i].kind == Name && items[i].text == key) return items[i + 1];
    return nothing;
}

std::vector<double> Value::numbers() const {
    std::vector<double> result;
    for (const Value& item : items)
        result.push_back(item.numberOr(0));
    return result;
}
