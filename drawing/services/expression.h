// Calculates what users type into number fields: "2*(10+5)", "sin(30)", "10mm+1in" with the caller's keywords.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#pragma GCC visibility push(default)

// A word in lower case. It is taken where a word of the text begins with it.
struct vnxKWItem {
    std::string keyword;
    // Gets the value in front of it (0 when there is none) and the whole word, and may change that value.
    // True = it has a result of its own, which follows that value.
    struct Call {
        double& top;
        bool& replaceTop;
        std::string_view word;
        double& result;
    };
    std::function<bool(const Call&)> routine;
};

// The result is 0, and false is answered, when the text can't be calculated; a mistake in writing beeps.
bool vnxCalculate(std::string_view text, double* result, const std::vector<vnxKWItem>& keywords = {});

#pragma GCC visibility pop
