// printf for texts that translators may change. If a text's placeholders don't match the arguments, it is displayed
// unchanged, and no missing argument is read.
#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>

#pragma GCC visibility push(default)

struct FormatArgument {
    std::variant<std::string, long long, double> value;
    template <typename T>
    FormatArgument(const T& argument) {
        if constexpr (std::is_floating_point_v<T>)
            value = double(argument);
        else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>)
            value = static_cast<long long>(argument);
        else
            value = std::string(argument);
    }
};

std::string formatText(std::string_view format, std::initializer_list<FormatArgument> arguments);

#pragma GCC visibility pop
