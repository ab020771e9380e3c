/*
 * Evaluates a text from left to right with two stacks: numbers go to `values`, while operators and
 * opening parentheses stay in `waiting` until their right side is complete. `wantsValue` tells
 * whether a value or an operator must come next, and this is how most syntax errors are found. The
 * argument of a function is evaluated by a nested Calculation with the same keywords. Errors set
 * `failed`, which stops the loops, and leave as NaN; vnxCalculate() turns this into 0 and false.
 */
#include "drawing/services/expression.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <numbers>

#include "drawing/services/host.h"
#include "platform/base/exported.h"
#include "platform/base/numbers.h"
#include "platform/base/text.h"

namespace {
constexpr int deepestNesting = 100; // for nested functions
constexpr double degree = std::numbers::pi / 180;

bool isDigit(char c) { return c >= '0' && c <= '9'; }
bool isSeparator(char c) { return c == '.' || c == ','; }
bool isLetter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }

struct Operator {
    char sign;
    int precedence;
    double (*apply)(double a, double b); // returns NaN if there is no result
};
constexpr double noNumber = std::numeric_limits<double>::quiet_NaN();
// An operator with a higher precedence is applied first. For '#', both sides are cut before the
// division: -7.9#3 is -7#3 = -1, and 5#0.5 divides by 0, which gives NaN and so an error.
constexpr Operator operators[] = {
    {'+', 1, [](double a, double b) { return a + b; }},
    {'-', 1, [](double a, double b) { return a - b; }},
    {'*', 2, [](double a, double b) { return a * b; }},
    {'/', 2, [](double a, double b) { return b == 0 ? noNumber : a / b; }},
    // Remainder of a division of integers.
    {'#', 2, [](double a, double b) { return std::fmod(std::trunc(a), std::trunc(b)); }},
    {'^', 3, [](double a, double b) { return std::pow(a, b); }},
};
const Operator* findOperator(char sign) {
    const auto* found = std::ranges::find(operators, sign, &Operator::sign);
    return found == std::end(operators) ? nullptr : found;
}

struct Function {
    std::string_view name;
    double (*of)(double value);
};
// Angles are in degrees. Words are compared with the beginning of these names in this order, so a
// name that begins with another one must stand before it.
constexpr Function functions[] = {
    {"sin", [](double value) { return std::sin(value * degree); }},
    {"cos", [](double value) { return std::cos(value * degree); }},
    {"tg", [](double value) { return std::tan(value * degree); }},
    {"atg", [](double value) { return std::atan(value) / degree; }},
    {"trunc", [](double value) { return double(cut(value)); }},
    {"round", [](double value) { return double(cutHalf(value)); }},
};

class Calculation {
public:
    Calculation(std::string_view text, const std::vector<vnxKWItem>& keywords, int depth)
        : rest(text)
        , keywords(keywords)
        , depth(depth) {}

    // Returns NaN if the text can't be evaluated.
    double result() {
        // Each step removes at least one character, otherwise this wouldn't end.
        while (!rest.empty() && !failed)
            step();
        while (!failed && !waiting.empty())
            applyLast();
        // Exactly one value must be left. An empty text or one with only unknown words has none.
        return failed || values.size() != 1 ? noNumber : values[0];
    }

private:
    // An operator that waits for its second value, or an opening parenthesis (null).
    struct Waiting {
        const Operator* operation = nullptr;
        bool isSign = false; // a unary operator
    };

    void step() {
        const char next = rest[0];
        if (isDigit(next) || isSeparator(next)) return takeNumber();
        if (isLetter(next)) return takeWord();
        rest.remove_prefix(1);
        if (next == '(') {
            // A parenthesis can't follow a value directly, so "2(3)" is an error and no
            // multiplication.
            failed = !wantsValue;
            waiting.push_back({});
        } else if (next == ')') {
            // Characters that match no branch, such as spaces, are skipped. They still end a
            // number: "1 000" gives two values in a row and fails.
            close();
        } else if (const Operator* operation = findOperator(next)) {
            takeOperator(*operation);
        }
    }

    void takeNumber() {
        std::string digits;
        // Takes one separator at most and stores it as a point, since from_chars knows no comma.
        // In "1.2.3" the number ends after 1.2, and the following .3 fails as a second value.
        while (!rest.empty() && (isDigit(rest[0]) || (isSeparator(rest[0]) && digits.find('.') == digits.npos))) {
            digits += isDigit(rest[0]) ? rest[0] : '.';
            rest.remove_prefix(1);
        }
        double number = 0;
        std::from_chars(digits.data(), digits.data() + digits.size(), number);
        push(number);
    }

    void push(double value) {
        // The central check for new values: two values without an operator between them, infinity
        // and NaN all end the calculation.
        failed = failed || !wantsValue || !std::isfinite(value);
        values.push_back(value);
        wantsValue = false;
    }

    void takeOperator(const Operator& operation) {
        if (wantsValue) {
            // A sign is only allowed at the beginning of the text or right after an opening
            // parenthesis: "2-(-3)" works, "2*-3" doesn't. It keeps the precedence of a normal
            // plus or minus, so -2^2 is -(2^2) = -4.
            const bool atBeginning = waiting.empty() ? values.empty() : !waiting.back().operation;
            failed = operation.precedence > 1 || !atBeginning;
            waiting.push_back({&operation, true});
            return;
        }
        // Applies what binds at least as strongly as the new operator. Equal precedence goes from
        // left to right, also for powers: 2^3^2 is 8^2 = 64. In 1+2*3 the plus keeps waiting.
        while (!failed && !waiting.empty() && waiting.back().operation &&
               waiting.back().operation->precedence >= operation.precedence)
            applyLast();
        waiting.push_back({&operation});
        wantsValue = true;
    }

    void applyLast() {
        const Waiting last = waiting.back();
        waiting.pop_back();
        if (!last.operation) return; // an unclosed parenthesis
        // The right side is missing, as in "2+". Otherwise there is one value more than waiting
        // binary operators, so the values taken below exist.
        if ((failed = wantsValue)) return;
        const double b = values.back();
        values.pop_back();
        // A sign is calculated as 0+b or 0-b.
        double a = 0;
        if (!last.isSign) {
            a = values.back();
            values.pop_back();
        }
        // push() accepts a value only in this state.
        wantsValue = true;
        push(last.operation->apply(a, b));
    }

    void close() {
        while (!failed && !waiting.empty() && waiting.back().operation)
            applyLast();
        // Fails for ")" without an opening parenthesis and for an empty pair.
        failed = failed || waiting.empty() || wantsValue;
        if (!waiting.empty()) waiting.pop_back();
    }

    // Returns the next word including a following part in parentheses.
    std::string_view cutWord() {
        int open = 0;
        size_t end = 0;
        for (; end < rest.size(); ++end) {
            const char c = rest[end];
            // Outside its own parentheses, a word ends before an operator, a space or a ")" that
            // belongs to an enclosing parenthesis. Inside them everything is taken:
            // "sin(2*(1+1))+3" gives "sin(2*(1+1))".
            if (open == 0 && (c == ')' || c == ' ' || findOperator(c))) break;
            open += c == '(' ? 1 : c == ')' ? -1 : 0;
            if (open == 0 && c == ')') {
                ++end;
                break;
            }
        }
        const std::string_view word = rest.substr(0, end);
        rest.remove_prefix(end);
        return word;
    }

    void takeWord() {
        const std::string word = lowerText(cutWord());
        const auto starts = [&](std::string_view name) { return !name.empty() && word.starts_with(name); };
        if (const auto* known = std::ranges::find_if(functions, starts, &Function::name);
            known != std::end(functions)) {
            const auto argument = std::string_view(word).substr(known->name.size());
            // The argument keeps its parentheses, or has none as in "tg45"; both are normal
            // expressions. The depth limit keeps a long chain of functions from using up the
            // stack. A failed argument is NaN, which push() rejects.
            push(depth < deepestNesting ? known->of(Calculation(argument, keywords, depth + 1).result()) : noNumber);
            return;
        }
        if (starts("rad")) {
            // Converts only the last value from radians to degrees, since the functions expect
            // degrees: in "1+2 rad" just the 2 changes.
            if (!wantsValue) values.back() /= degree;
            return;
        }
        // The first match in the caller's order wins, so longer keywords must precede their own
        // beginnings. Functions and "rad" go before all keywords. Unknown words are ignored: "3
        // apples" is 3.
        const auto keyword = std::ranges::find_if(keywords, starts, &vnxKWItem::keyword);
        if (keyword != keywords.end()) call(*keyword, word);
    }

    void call(const vnxKWItem& keyword, const std::string& word) {
        double top = wantsValue ? 0 : values.back(), own = 0;
        bool replaceTop = false;
        const bool hasOwn = keyword.routine({top, replaceTop, word, own});
        // Without a value before the keyword there is nothing to replace, and the change is
        // dropped.
        if (replaceTop && !wantsValue) values.back() = top;
        if (hasOwn) push(own);
    }

    std::string_view rest;
    const std::vector<vnxKWItem>& keywords;
    const int depth;
    std::vector<double> values;
    std::vector<Waiting> waiting;
    bool wantsValue = true, failed = false;
};
} // namespace

bool vnxCalculate(std::string_view text, double* result, const std::vector<vnxKWItem>& keywords) {
    if (!result) return false;
    *result = exported([&] { return Calculation(text, keywords, 0).result(); }, noNumber);
    if (std::isfinite(*result)) return true;
    *result = 0;
    KmfMessageBeep();
    return false;
}
