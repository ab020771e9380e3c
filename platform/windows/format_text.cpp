/*
 * Fills the placeholders of a format with the arguments, one after the other. readConversion()
 * takes a placeholder apart, convert() checks that its letter suits the type which the argument
 * holds, and print() has snprintf write it. If any of this fails, the result so far is dropped and
 * the format is returned as it came. Arguments left over at the end are ignored.
 */
#include "platform/windows/format_text.h"

#include <cstdio>
#include <optional>

namespace {
constexpr size_t widest = 200; // the maximum width of a number, since a damaged text might request gigabytes

struct Conversion {
    std::string flags; // including width and precision
    char letter = 0;
};

bool isDigit(char c) { return c >= '0' && c <= '9'; }

// Reads a placeholder after its percent sign. Length modifiers such as "l" or "I64" are ignored, since the types of the
// arguments are known.
std::optional<Conversion> readConversion(std::string_view format, size_t& at) {
    Conversion result;
    auto take = [&](auto accept) {
        size_t start = at;
        while (at < format.size() && accept(format[at]))
            result.flags += format[at++];
        return format.substr(start, at - start);
    };
    // The length is checked first, so atoi can't overflow. No digits count as 0 and 200 still
    // fits, but 201 and 1000 don't.
    auto fits = [](std::string_view number) {
        return number.size() <= 3 && atoi(std::string(number).c_str()) <= int(widest);
    };
    take([](char c) { return std::string_view("-+ #0").find(c) != std::string_view::npos; });
    if (!fits(take(isDigit))) return std::nullopt;
    if (at < format.size() && format[at] == '.') {
        result.flags += format[at++];
        if (!fits(take(isDigit))) return std::nullopt;
    }
    if (format.substr(at, 3) == "I64") at += 3;
    while (at < format.size() && std::string_view("hlz").find(format[at]) != std::string_view::npos)
        ++at;
    if (at >= format.size()) return std::nullopt;
    // A star for the width ends up as the letter here, and convert() refuses it, so snprintf never
    // looks for a further argument.
    result.letter = format[at++];
    return result;
}

template <typename Value>
std::string print(const Conversion& conversion, const char* length, Value value) {
    // The length modifier comes from the argument's type and not from the text: "%-5I64d" becomes
    // "%-5lld".
    std::string format = "%" + conversion.flags + length + conversion.letter;
    // The first call only measures. The extra character makes room for the final null that
    // snprintf writes, and is removed again.
    int size = std::snprintf(nullptr, 0, format.c_str(), value);
    std::string text(size_t(std::max(size, 0)) + 1, '\0');
    std::snprintf(text.data(), text.size(), format.c_str(), value);
    text.pop_back();
    return text;
}

std::optional<std::string> convert(const Conversion& conversion, const FormatArgument& argument) {
    auto is = [&](std::string_view letters) { return letters.find(conversion.letter) != std::string_view::npos; };
    if (auto* text = std::get_if<std::string>(&argument.value); text && is("s"))
        return print(conversion, "", text->c_str());
    if (auto* number = std::get_if<long long>(&argument.value)) {
        if (is("diuxXo")) return print(conversion, "ll", *number);
        if (is("c")) return print(conversion, "", int(*number));
    }
    if (auto* number = std::get_if<double>(&argument.value); number && is("fFeEgG"))
        return print(conversion, "", *number);
    return std::nullopt;
}
} // namespace

std::string formatText(std::string_view format, std::initializer_list<FormatArgument> arguments) {
    std::string result;
    auto argument = arguments.begin();
    for (size_t at = 0; at < format.size();) {
        if (format[at] != '%') {
            result += format[at++];
            continue;
        }
        if (format.substr(at, 2) == "%%") {
            result += '%';
            at += 2;
            continue;
        }
        auto conversion = readConversion(format, ++at);
        if (!conversion || argument == arguments.end()) return std::string(format);
        auto text = convert(*conversion, *argument++);
        if (!text) return std::string(format);
        result += *text;
    }
    return result;
}
