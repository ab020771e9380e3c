#include "platform/base/debug.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <optional>

#include "platform/base/locale.h"

void OutputDebugString(std::string_view text) {
    static const bool wanted = std::getenv("SUITE_DEBUG") != nullptr;
    if (wanted) std::fprintf(stderr, "%.*s\n", int(text.size()), text.data());
}

std::string formatMessage(std::string_view text, const std::vector<std::string>& values) {
    std::string result;
    for (size_t at = 0; at < text.size(); ++at) {
        char next = text[at] == '%' && at + 1 < text.size() ? text[at + 1] : '\0';
        if (next == '%') {
            result += '%';
            ++at;
        } else if (next >= '1' && next <= '9' && size_t(next - '1') < values.size()) {
            result += values[size_t(next - '1')];
            ++at;
        } else {
            result += text[at];
        }
    }
    return result;
}

namespace {
// One "%-8.3f" of a format.
struct Conversion {
    std::string flags; // with width and precision
    char kind = 0;     // 0 = not understood
    size_t end = 0;
};

Conversion readConversion(std::string_view format, size_t at) {
    Conversion conversion;
    size_t end = format.find_first_not_of("-+ #0123456789.", at + 1);
    if (end == format.npos) return conversion;
    conversion.flags = format.substr(at + 1, end - at - 1);
    for (std::string_view size : {"I64", "I32", "ll", "l", "hh", "h", "z"}) {
        if (!format.substr(end).starts_with(size)) continue;
        end += size.size();
        break;
    }
    bool known = end < format.size() && std::strchr("%diuxXcsfgGeE", format[end]);
    // Widths of more than three digits are mistakes, and would ask for huge texts.
    if (!known || conversion.flags.size() > 6) return conversion;
    conversion.kind = format[end];
    conversion.end = end + 1;
    return conversion;
}

template <typename Value>
std::string print(const std::string& format, Value value) {
    std::string text(size_t(std::max(0, std::snprintf(nullptr, 0, format.c_str(), value))), '\0');
    std::snprintf(text.data(), text.size() + 1, format.c_str(), value);
    return text;
}

std::optional<std::string> convert(const Conversion& conversion, const FormatValue& value) {
    std::string start = "%" + conversion.flags;
    bool real = std::strchr("fgGeE", conversion.kind), text = conversion.kind == 's';
    if (auto* string = std::get_if<std::string>(&value)) {
        if (!text) return std::nullopt;
        return print(start + 's', string->c_str());
    }
    if (auto* number = std::get_if<double>(&value)) {
        if (!real) return std::nullopt;
        return formatNumber((start + conversion.kind).c_str(), *number);
    }
    int64_t number = std::get<int64_t>(value);
    if (real || text) return std::nullopt;
    if (conversion.kind == 'c') return print(start + 'c', int(number));
    return print(start + "ll" + conversion.kind, static_cast<long long>(number));
}

std::optional<std::string> formatChecked(std::string_view format, const std::vector<FormatValue>& values) {
    std::string result;
    size_t used = 0;
    for (size_t at = 0; at < format.size();) {
        if (format[at] != '%') {
            result += format[at++];
            continue;
        }
        Conversion conversion = readConversion(format, at);
        if (!conversion.kind) return std::nullopt;
        at = conversion.end;
        if (conversion.kind == '%') {
            result += '%';
            continue;
        }
        auto text = used < values.size() ? convert(conversion, values[used++]) : std::nullopt;
        if (!text) return std::nullopt;
        result += *text;
    }
    return used == values.size() ? std::optional(result) : std::nullopt;
}
} // namespace

std::string formatText(std::string_view format, const std::vector<FormatValue>& values) {
    return formatChecked(format, values).value_or(std::string(format));
}

bool formatFits(std::string_view format, const std::vector<FormatValue>& values) {
    return formatChecked(format, values).has_value();
}
