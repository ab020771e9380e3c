/*
 * Evaluates a parsed PostScript calculator procedure on a stack of doubles that starts with the
 * inputs. run() walks through the items, calls itself for the branches of conditions, and finds
 * operators in two tables or in moveNumbers(). An unknown name, a missing operand or a result that
 * isn't finite sets `broken`, which ends the loops and blocks further pushes; calculate() then
 * returns no numbers.
 */
#include "graphic_filters/import/psimport/calculator.h"

#include <numbers>

#include "platform/base/numbers.h"

namespace {
// Repeated "copy" can double the stack each time, so without a limit a short procedure could use
// up the memory.
constexpr size_t highestStack = 1000;

class Stack {
public:
    explicit Stack(std::span<const double> inputs)
        : numbers(inputs.begin(), inputs.end()) {}

    double pop() {
        if (numbers.empty()) {
            // The 0 only lets the caller finish its expression; as the stack is now broken, the
            // outcome is not pushed.
            broken = true;
            return 0;
        }
        const double top = numbers.back();
        numbers.pop_back();
        return top;
    }
    void push(double number) {
        // Catches division by zero, roots of negative numbers and overflow for all operators, so
        // the tables need no checks of their own.
        if (numbers.size() >= highestStack || !std::isfinite(number)) broken = true;
        if (!broken) numbers.push_back(number);
    }
    // Returns the top numbers of the stack, or nothing if it has fewer.
    std::span<double> top(double count) {
        // The range is checked while count is still a double, because converting a negative or
        // huge one to size_t is undefined. The span points into `numbers` and must not be used
        // after a push.
        if (count >= 0 && count <= double(numbers.size())) return std::span(numbers).last(size_t(count));
        broken = true;
        return {};
    }

    std::vector<double> numbers;
    bool broken = false;
};

// The operators take and return angles in degrees: multiply to get radians, divide to get back.
constexpr double degrees = std::numbers::pi / 180;

struct OneNumber {
    std::string_view name;
    double (*result)(double);
};
// "round" moves halves upwards, so -2.5 becomes -2, where std::round would give -3.
constexpr OneNumber ofOne[] = {
    {"abs", [](double a) { return std::abs(a); }},
    {"neg", [](double a) { return -a; }},
    {"ceiling", [](double a) { return std::ceil(a); }},
    {"floor", [](double a) { return std::floor(a); }},
    {"round", [](double a) { return std::floor(a + 0.5); }},
    {"truncate", [](double a) { return std::trunc(a); }},
    {"cvi", [](double a) { return std::trunc(a); }},
    {"cvr", [](double a) { return a; }},
    {"sqrt", [](double a) { return std::sqrt(a); }},
    {"sin", [](double a) { return std::sin(a * degrees); }},
    {"cos", [](double a) { return std::cos(a * degrees); }},
    {"ln", [](double a) { return std::log(a); }},
    {"log", [](double a) { return std::log10(a); }},
    {"not", [](double a) { return a == 0 ? 1.0 : 0.0; }}, // true is stored as 1
};

struct TwoNumbers {
    std::string_view name;
    double (*result)(double, double);
};
// b is the number from the top of the stack. "mod" keeps the sign of a, so -5 and 3 give -2.
// "atan" adds 360 before the remainder, so -1 and 0 give 270 instead of -90. "bitshift" with 5 and
// -1 gives floor(2.5) = 2.
constexpr TwoNumbers ofTwo[] = {
    {"add", [](double a, double b) { return a + b; }},
    {"sub", [](double a, double b) { return a - b; }},
    {"mul", [](double a, double b) { return a * b; }},
    {"div", [](double a, double b) { return a / b; }},
    {"idiv", [](double a, double b) { return std::trunc(a / b); }},
    {"mod", [](double a, double b) { return std::fmod(a, b); }},
    {"exp", [](double a, double b) { return std::pow(a, b); }},
    {"atan", [](double a, double b) { return std::fmod(std::atan2(a, b) / degrees + 360, 360); }},
    {"eq", [](double a, double b) { return double(a == b); }},
    {"ne", [](double a, double b) { return double(a != b); }},
    {"gt", [](double a, double b) { return double(a > b); }},
    {"ge", [](double a, double b) { return double(a >= b); }},
    {"lt", [](double a, double b) { return double(a < b); }},
    {"le", [](double a, double b) { return double(a <= b); }},
    {"and", [](double a, double b) { return double(cut(a) & cut(b)); }},
    {"or", [](double a, double b) { return double(cut(a) | cut(b)); }},
    {"xor", [](double a, double b) { return double(cut(a) ^ cut(b)); }},
    {"bitshift",
     [](double a, double b) { return b >= 0 ? a * std::exp2(std::min(b, 31.0)) : std::floor(a * std::exp2(b)); }},
};

void roll(Stack& stack) {
    const double by = stack.pop(), count = stack.pop();
    const std::span<double> part = stack.top(count);
    // Also leaves if the stack is broken, as the span is then empty, and keeps zero from becoming
    // the divisor below.
    if (part.size() < 2) return;
    // The second remainder makes negative amounts positive: for three numbers, -1 becomes fmod(-1
    // + 3, 3) = 2 and a b c turns into b c a, while 1 gives c a b.
    const double size = double(part.size()), turn = std::fmod(std::fmod(std::trunc(by), size) + size, size);
    std::rotate(part.begin(), part.end() - long(turn), part.end());
}

// Handles what rearranges the stack or pushes a constant. Returns false for an unknown name, which
// makes run() give up.
bool moveNumbers(std::string_view name, Stack& stack) {
    if (name == "pop") {
        stack.pop();
    } else if (name == "dup") {
        const std::span<double> top = stack.top(1);
        if (!top.empty()) stack.push(double(top[0]));
    } else if (name == "exch") {
        const std::span<double> top = stack.top(2);
        if (!top.empty()) std::swap(top[0], top[1]);
    } else if (name == "copy") {
        const std::span<double> top = stack.top(stack.pop());
        // Works on a copy because push() can move the storage of the stack, which would leave
        // `top` dangling.
        for (const double number : std::vector<double>(top.begin(), top.end()))
            stack.push(number);
    } else if (name == "index") {
        // Index 0 means the top number and 1 the one below, so index + 1 numbers are taken and the
        // lowest of them is repeated.
        const std::span<double> top = stack.top(stack.pop() + 1);
        if (!top.empty()) stack.push(double(top[0]));
    } else if (name == "roll") {
        roll(stack);
    } else if (name == "true" || name == "false") {
        stack.push(name == "true");
    } else {
        return false;
    }
    return true;
}

void run(const Value& procedure, Stack& stack) {
    const std::vector<Value>& items = procedure.items;
    for (size_t i = 0; i < items.size() && !stack.broken; ++i) {
        const Value& item = items[i];
        const std::string& name = item.text;
        if (item.kind == Value::Number) {
            stack.push(item.number);
        } else if (item.kind == Value::Procedure) { // the condition is on the stack; "if" or "ifelse" follows
            const bool hasElse = i + 1 < items.size() && items[i + 1].kind == Value::Procedure;
            const bool isTrue = stack.pop() != 0;
            // The branch works on the same stack, so its results are there for the items that
            // follow. A false condition with a single procedure runs nothing.
            if (isTrue || hasElse) run(isTrue ? item : items[i + 1], stack);
            // Moves on to the operator, which the loop then steps over: with procedures at 4 and 5
            // and "ifelse" at 6, i becomes 6 and then 7.
            i += hasElse ? 2 : 1;
        } else if (const auto* one = std::ranges::find(ofOne, name, &OneNumber::name); one != std::end(ofOne)) {
            stack.push(one->result(stack.pop()));
        } else if (const auto* two = std::ranges::find(ofTwo, name, &TwoNumbers::name); two != std::end(ofTwo)) {
            // The second operand lies on top and must be popped first: 7 2 sub is 7 - 2.
            const double b = stack.pop(), a = stack.pop();
            stack.push(two->result(a, b));
        } else if (!moveNumbers(name, stack)) {
            stack.broken = true;
        }
    }
}
} // namespace

std::vector<double> calculate(const Value& procedure, std::span<const double> inputs) {
    Stack stack(inputs);
    run(procedure, stack);
    // The results are in stack order, with the top number last. An empty vector means failure, or
    // a procedure that left nothing.
    return stack.broken ? std::vector<double>() : std::move(stack.numbers);
}
