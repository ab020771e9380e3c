// Evaluates expressions in number fields: "2*(10+5)", "sin(30)", or "10mm+1in" with keywords of the caller.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#pragma GCC visibility push(default)

// A keyword in lower case. It matches every word that begins with it.
struct vnxKWItem {
    std::string keyword;
    // Called with the value before the keyword (0 if there is none) and the complete word. May change this value.
    // Returns true if it also sets `result`, which is added as a new value after it.
    struct Call {
        double& top;
        bool& replaceTop;
        std::string_view word;
        double& result;
    };
    std::function<bool(const Call&)> routine;
};

// If the text can't be evaluated, it beeps and returns false; *result is 0 then.
bool vnxCalculate(std::string_view text, double* result, const std::vector<vnxKWItem>& keywords = {});

#pragma GCC visibility pop
