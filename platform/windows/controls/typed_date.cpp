#include "platform/windows/controls/typed_date.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <vector>

#include "platform/base/time.h"

using namespace std::chrono;

namespace {
using enum DatePart;

using Parts = std::vector<DatePart>;

struct Reading {
    std::array<int, 3> numbers{}; // by DatePart; 0: not typed
    std::optional<DatePart> next; // what further digits change; nothing behind the last part
    bool isUnfinished = false;    // the last digit is only the beginning of a number
    bool isOver = false;          // a key that doesn't fit begins another date
    int operator[](DatePart part) const { return numbers[size_t(part)]; }
    bool isWhole() const { return std::ranges::count(numbers, 0) == 0; }
};

// Returns 0 for the beginning of a number, and nothing if the part can't have these digits.
std::optional<int> numberOf(DatePart part, const std::string& digits) {
    const int number = std::atoi(digits.c_str());
    const size_t length = digits.size();
    if (part == Year) {
        if (length == 2) return number + (2000 + number <= GetLocalTime().wYear ? 2000 : 1900); // never the future
        if (length == 4 && number >= 1601 && number < 2100) return number;
        if (length == 3 && number >= 160 && number < 210) return numberOf(part, digits.substr(0, 2));
        if (length == 1) return 0;
    } else if (length <= 2 && digits != "00" && number <= (part == Day ? 31 : 12)) {
        return number;
    }
    return std::nullopt;
}

// How many of the digits belong to the part if the next one may follow without a separator.
size_t lengthOf(DatePart part, const std::string& digits) {
    if (part != Year) return digits[0] > (part == Day ? '3' : '1') ? 1 : 2;
    const bool isLong = digits >= "18" && digits < std::to_string(GetLocalTime().wYear + 1);
    return digits.size() == 6 || (digits.size() > 4 && !isLong) ? 2 : 4;
}

// isSplit: the digits between two separators may be several parts.
std::optional<Reading> readAs(const Parts& parts, const std::vector<std::string>& numbers, bool isSplit) {
    Reading reading;
    auto part = parts.begin();
    bool hasShortYear = false; // in front of other parts
    for (const std::string& number : numbers) {
        std::string rest = number;
        do {
            if (part == parts.end()) return std::nullopt;
            const DatePart now = *part++;
            reading.next = now;
            if (rest.empty()) break; // left out, or still to come
            const size_t length = lengthOf(now, rest);
            const std::string digits = isSplit ? rest.substr(0, length) : rest;
            rest.erase(0, digits.size());
            const bool isLast = rest.empty() && &number == &numbers.back();
            const auto value = numberOf(now, digits);
            if (!value || (!isLast && (*value == 0 || digits.size() == 3))) return std::nullopt;
            reading.numbers[size_t(now)] = *value;
            reading.isUnfinished = *value == 0;
            hasShortYear |= now == Year && digits.size() == 2 && !isLast;
            if (digits.size() == length) reading.next = part == parts.end() ? std::nullopt : std::optional(*part);
        } while (!rest.empty());
    }
    if (hasShortYear && !(parts == Parts{Year, Month, Day} && reading.isWhole())) return std::nullopt;
    reading.isOver = reading.isWhole() && (!reading.next || numbers.size() == 3);
    return reading;
}

// Returns the first meaning in which every number fits.
std::optional<Reading> read(const std::string& keys, const DateOrder& order, DatePart current) {
    std::vector<std::string> numbers(1);
    for (const char key : keys)
        dateSeparators.find(key) == dateSeparators.npos ? numbers.back() += key : numbers.emplace_back();
    const size_t count = numbers.size(), length = numbers.back().size();

    for (const bool isSplit : {false, true}) {
        if (count == 1 && !isSplit) continue; // "24" in an American field is 4 February
        std::vector<Parts> meanings;
        const auto add = [&](const DateOrder& from, std::optional<DatePart> leftOut) {
            std::erase(meanings.emplace_back(from.begin(), from.end()), leftOut);
        };
        // Whichever part was clicked, these are rather a whole date, or a day and a month.
        if (count == 1 && (length == 6 || length == 8)) add(order, {});
        if (count == 2 && !numbers[0].empty() && length > 0 && length <= 2) add(order, Year);
        const auto clicked = std::ranges::find(order, current);
        Parts& onward = meanings.emplace_back(clicked, order.end());
        if (isSplit) onward.insert(onward.end(), order.begin(), clicked); // the field has gone on with its first part
        if (count == 1 && length == 4) meanings.push_back({Year});
        if (keys.size() > 2) // fewer digits don't tell the order
            for (const std::optional<DatePart> leftOut : {std::optional(Year), std::optional(Day), {}})
                for (const DateOrder& each : {order, {Day, Month, Year}, {Month, Day, Year}, {Year, Month, Day}})
                    add(each, leftOut);
        for (const Parts& parts : meanings)
            if (const auto reading = readAs(parts, numbers, isSplit))
                if (!(reading->isUnfinished && count == 1 && length == 4)) return reading; // rather a year
    }
    return std::nullopt;
}
} // namespace

DateField readTypedDate(const std::string& keys, const DateOrder& order, const DateField& before) {
    DateField start = before, field = before;
    bool isOver = false;
    size_t begin = 0;
    for (size_t end = 1; end <= keys.size(); ++end) {
        auto reading = read(keys.substr(begin, end - begin), order, start.current);
        if (!reading && isOver) {
            const bool isSeparator = dateSeparators.find(keys[end - 1]) != dateSeparators.npos;
            if (isSeparator) field.current = order[0]; // it only ends the date
            start = field;
            begin = isSeparator ? end : end - 1;
            if (!isSeparator) reading = read(keys.substr(begin, 1), order, start.current);
        }
        if (!reading) continue; // an impossible digit stays until it is taken back
        const Reading& typed = *reading;
        isOver = typed.isOver;
        field.isWhole = typed.isWhole();
        field.day = (typed[Year] ? year(typed[Year]) : start.day.year()) /
                    (typed[Month] ? month(unsigned(typed[Month])) : start.day.month()) /
                    (typed[Day] ? day(unsigned(typed[Day])) : start.day.day());
        const auto missing = std::ranges::find(order, 0, [&](DatePart part) { return typed[part]; });
        field.current = typed.next ? *typed.next : typed.isOver ? order[0] : *missing;
    }
    return field;
}
