/*
 * Turns the raw values of Exif tags into fractions, numbers and display texts. Exposure times,
 * given as a fraction or an APEX speed, go through one rounding step, and exposureText() relies on
 * the denominators it leaves. Texts are cut at the first zero and lose trailing blanks, whether
 * they are bytes or UTF-16. Dates are split into six numbers, and ExifDateText() then converts
 * them to a file time and back before formatting.
 */
#include "imaging/metadata/exif_values.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <numeric>

#include <fmt/format.h>

#include "platform/base/locale.h"
#include "platform/base/text.h"
#include "platform/base/time.h"

namespace {
constexpr size_t codeSize = 8; // comments begin with the name of their character code
// The lengths are explicit because a view of a plain literal would end at its first zero and never
// equal eight bytes of data.
constexpr std::string_view asciiCode("ASCII\0\0\0", 8), noCode("\0\0\0\0\0\0\0\0", 8), unicodeCode("UNICODE\0", 8);

double rounded(double value) { return std::floor(value + 0.5); }
} // namespace

Fraction fractionOf(const ExifTagEntry& entry, size_t index) {
    return {entry.word(index * 2), entry.word(index * 2 + 1)};
}

// The cast to 32 bits must come before the widening: 0xFFFFFFFF becomes -1 instead of 4294967295.
Fraction signedFractionOf(const ExifTagEntry& entry, size_t index) {
    return {int32_t(entry.word(index * 2)), int32_t(entry.word(index * 2 + 1))};
}

Fraction reduced(Fraction value) {
    if (value.numerator == 0 || value.denominator == 0) return value;
    if (value.numerator < value.denominator) return {1, value.denominator / value.numerator};
    return {value.numerator / value.denominator, 1};
}

static Fraction exposureOf(double seconds) {
    // Slightly above 0.25, so that exactly a quarter stays 1/4; in tenths it would be rounded to
    // 3/10.
    constexpr double quarter = 0.25001;
    if (seconds < quarter) return {1, int64_t(rounded(1 / seconds))};
    // 0.6 seconds are 6 tenths with the common divisor 2, so 3/5; 2 seconds are 20 tenths, so 2/1.
    // The denominators 1, 2, 5 and 10 that can result are those exposureText() prints without a
    // fraction bar.
    const auto tenths = int64_t(rounded(seconds * 10)), common = std::gcd(tenths, int64_t(10));
    return {tenths / common, 10 / common};
}

Fraction exposureOf(Fraction seconds) {
    // A zero must not get further, since the calculation divides by the denominator and then by
    // the seconds.
    return seconds.numerator == 0 || seconds.denominator == 0 ? seconds : exposureOf(seconds.value());
}

Fraction exposureOfSpeed(Fraction speed) {
    // Larger values are invalid, and the result would overflow.
    return exposureOf(std::exp2(-std::clamp(speed.value(), -31.0, 31.0)));
}

std::string exposureText(Fraction exposure) {
    const auto [numerator, denominator] = exposure;
    if (denominator == 1) return std::to_string(numerator);
    const bool tenths = denominator == 2 || denominator == 5 || denominator == 10;
    return tenths ? fmt::format("{:.1f}", exposure.value()) : fmt::format("{}/{}", numerator, denominator);
}

double fNumberOfAperture(Fraction aperture) { return std::exp2(aperture.value() / 2); }

double partOf(Fraction value) { return value.denominator > 1 ? value.value() : double(value.numerator); }

// Removes trailing blanks, which some cameras use for padding.
template <typename Text>
static Text withoutBlanks(Text text) {
    // If there are only blanks, npos + 1 wraps around to 0 and the result is empty.
    return text.substr(0, text.find_last_not_of(' ') + 1);
}

std::string oldText(std::string_view bytes) {
    bytes = withoutBlanks(bytes.substr(0, bytes.find('\0')));
    return isUtf8(bytes) ? std::string(bytes) : toUtf8(bytes);
}

std::string exifText(const ExifTagEntry& entry) { return oldText(entry.characters()); }

static bool hasKnownCode(const ExifTagEntry& entry) {
    // Shorter data give a shorter view, which equals none of the codes.
    const std::string_view code = entry.characters().substr(0, codeSize);
    return code == asciiCode || code == noCode || code == unicodeCode;
}

bool hasKnownComment(const ExifTagEntry& entry) {
    return hasKnownCode(entry) ? entry.data.size() > codeSize : entry.type == ExifType::ascii && !entry.data.empty();
}

std::string exifComment(const ExifTagEntry& entry) {
    if (!hasKnownComment(entry)) return {};
    if (!hasKnownCode(entry)) return exifText(entry);
    // hasKnownComment() has made sure that something follows the code.
    const std::string_view bytes = entry.characters().substr(codeSize);
    if (!entry.characters().starts_with(unicodeCode)) return oldText(bytes);
    std::u16string text(bytes.size() / 2, u'\0');
    // Copied, since the bytes needn't be aligned for 16-bit access. An odd last byte is left out.
    std::memcpy(text.data(), bytes.data(), text.size() * 2);
    if (text.starts_with(u'\xFEFF')) text.erase(0, 1);
    return fromUtf16(withoutBlanks(text.substr(0, text.find(u'\0'))));
}

bool readExifDate(std::string_view text, SYSTEMTIME& time) {
    if (text.size() < 19) return false;
    // The character behind the year must also separate the other parts of the date and those of
    // the time.
    const char mark = text[4];
    int parts[6] = {};
    const char marks[] = {mark, mark, ' ', mark, mark, '\0'};
    for (size_t i = 0, at = 0; i < 6; ++i) {
        while (at < text.size() && text[at] == ' ')
            ++at;
        const size_t begin = at;
        // Four digits at most keep each number below 10000, so it fits into a WORD.
        while (at < text.size() && text[at] >= '0' && text[at] <= '9' && at - begin < 4)
            parts[i] = parts[i] * 10 + (text[at++] - '0');
        // Fails if there is no digit or the wrong mark. The last number needs no mark behind it.
        if (at == begin || (i < 5 && (at == text.size() || text[at++] != marks[i]))) return false;
    }
    time = {};
    time.wYear = WORD(parts[0]);
    time.wMonth = WORD(parts[1]);
    time.wDay = WORD(parts[2]);
    time.wHour = WORD(parts[3]);
    time.wMinute = WORD(parts[4]);
    time.wSecond = WORD(parts[5]);
    // Ranges aren't checked here: month 13 still returns true.
    return time.wYear != 0;
}

std::string ExifDateText(const std::string& text) {
    SYSTEMTIME time;
    if (text.size() < 19) return text;
    // A text of blanks and colons has no digits, so it gives an empty result. `time` is read only
    // after success, as it may be unset otherwise.
    const auto moment = readExifDate(text, time) ? SystemTimeToFileTime(time) : std::nullopt;
    if (!moment) return {};
    time = FileTimeToSystemTime(*moment); // includes the day of the week
    const std::string day = dateText(time, DateStyle::longDate);
    return time.wHour || time.wMinute || time.wSecond ? day + " " + timeText(time) : day;
}
