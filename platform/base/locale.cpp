/*
 * Formats dates, times and numbers, parses numbers and makes sort keys. The language name comes
 * from setUserLocale() or, on first use, from the environment; systemLocale() then builds the
 * matching C library locale and keeps it until the name changes. Functions pass that locale
 * explicitly or switch only their own thread, so the locale of the process stays untouched. Those
 * who use a locale share its ownership, so a change of language doesn't free it under them.
 */
#include "platform/base/locale.h"

#include <langinfo.h>
#include <locale.h>

#include <algorithm>
#include <cctype>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <limits>
#include <memory>
#include <mutex>

#include "platform/base/places.h"
#include "platform/base/plain_order.h"
#include "platform/base/text.h"

namespace {
struct FreeLocale {
    void operator()(locale_t locale) const { freelocale(locale); }
};
using LocaleHolder = std::shared_ptr<std::remove_pointer_t<locale_t>>;

// Guards the three variables below. It can't be locked twice by one thread, so code that holds it
// must not call userLocale() or systemLocale().
std::mutex chosenLock;
std::string chosen;
LocaleHolder chosenLocale;
// Has a meaning only after systemLocale() has filled chosenLocale.
bool chosenIsInstalled = false;

std::string fromEnvironment() {
    if (isTestRun()) return "en_US";
    // The first variable that is set and not empty wins, so LC_ALL overrides the others.
    for (const char* name : {"LC_ALL", "LC_TIME", "LANG"})
        if (const char* value = std::getenv(name); value && *value) return value;
    return "C";
}

// Falls back to plain Unicode rules where the language isn't installed.
LocaleHolder systemLocale() {
    // Must come before the lock, which userLocale() takes itself.
    std::string name = userLocale();
    std::lock_guard guard(chosenLock);
    if (!chosenLocale) {
        locale_t made = newlocale(LC_ALL_MASK, (name + ".UTF-8").c_str(), nullptr);
        chosenIsInstalled = made;
        if (!made) made = newlocale(LC_ALL_MASK, "C.UTF-8", nullptr);
        if (!made) made = newlocale(LC_ALL_MASK, "C", nullptr);
        chosenLocale = LocaleHolder(made, FreeLocale());
    }
    return chosenLocale;
}

// Calculated from the date, since callers may not have set the weekday.
int weekdayOf(const SYSTEMTIME& time) {
    using namespace std::chrono;
    const year_month_day date{year(time.wYear), month(time.wMonth), day(time.wDay)};
    // Sunday is 0 here, as in tm. For an impossible date such as 31 February the caller's weekday
    // is used, brought into the range 0 to 6.
    return date.ok() ? int(weekday(date).c_encoding()) : time.wDayOfWeek % 7;
}

// A format as for strftime(), in the user's language.
std::string localeDate(const SYSTEMTIME& time, const char* format) {
    tm fields = {};
    fields.tm_year = time.wYear - 1900;
    // tm counts months from 0 and years from 1900. A month of 0 would otherwise become -1, which
    // names no month.
    fields.tm_mon = std::clamp(time.wMonth - 1, 0, 11);
    fields.tm_mday = time.wDay;
    fields.tm_wday = weekdayOf(time);
    fields.tm_hour = time.wHour;
    fields.tm_min = time.wMinute;
    fields.tm_sec = time.wSecond;
    char buffer[256];
    // The temporary holder keeps the locale alive until the call returns. The length is 0 if the
    // text doesn't fit, which gives an empty string.
    size_t length = strftime_l(buffer, sizeof buffer, format, &fields, systemLocale().get());
    return std::string(buffer, length);
}

// Pads with zeros but never cuts: 7 in width 2 gives "07", and 12 in width 1 stays "12".
std::string digits(int value, size_t width) {
    std::string text = std::to_string(value);
    return text.size() < width ? std::string(width - text.size(), '0') + text : text;
}

std::string pictureField(const SYSTEMTIME& time, char letter, size_t count) {
    // Hours 0 and 12 both read as 12, and 13 reads as 1.
    int hour = time.wHour % 12 == 0 ? 12 : time.wHour % 12;
    size_t width = std::min<size_t>(count, 2);
    switch (letter) {
    case 'd':
        if (count >= 3) return localeDate(time, count == 3 ? "%a" : "%A");
        return digits(time.wDay, width);
    case 'M':
        if (count >= 3) return localeDate(time, count == 3 ? "%b" : "%B");
        return digits(time.wMonth, width);
    // For 2005, "y" gives "5" and "yy" gives "05"; three or more letters give all four digits.
    case 'y': return count <= 2 ? digits(time.wYear % 100, width) : digits(time.wYear, 4);
    case 'h': return digits(hour, width);
    case 'H': return digits(time.wHour, width);
    case 'm': return digits(time.wMinute, width);
    case 's': return digits(time.wSecond, width);
    // What remains is "t": one letter gives "A" or "P", two give "AM" or "PM", in every language.
    default: return std::string(time.wHour < 12 ? "AM" : "PM").substr(0, count);
    }
}
} // namespace

std::string userLocale() {
    std::lock_guard guard(chosenLock);
    if (chosen.empty()) {
        chosen = fromEnvironment();
        // Drops the encoding and the variant: "de_DE.UTF-8" becomes "de_DE". systemLocale()
        // appends its own encoding.
        chosen = chosen.substr(0, chosen.find_first_of(".@"));
    }
    return chosen;
}

void setUserLocale(std::string_view name) {
    std::lock_guard guard(chosenLock);
    // An empty name makes the next userLocale() read the environment again.
    chosen = name.substr(0, name.find_first_of(".@"));
    chosenLocale = nullptr;
}

namespace {
// The locale whose sort order to use. None for English, whose texts are sorted by plainOrderKey(): that gives the same
// order on every machine.
LocaleHolder orderLocale() {
    const std::string name = userLocale();
    if (name.starts_with("en") || name == "C" || name == "POSIX") return nullptr;
    // Has to run before chosenIsInstalled is read, because it may be the call that sets it.
    LocaleHolder locale = systemLocale();
    std::lock_guard guard(chosenLock);
    return chosenIsInstalled ? locale : nullptr;
}
} // namespace

int compareLocale(std::string_view a, std::string_view b) {
    const int order = localeKey(a).compare(localeKey(b));
    // Different texts can have equal keys. Comparing the bytes then gives them a fixed order, so
    // that 0 is left for identical texts. Both keys are computed on each call, so sorting a long
    // list is cheaper with stored keys.
    return order ? order : a.compare(b);
}

namespace {
// Its parts are separated by the byte 1: the letters, their accents, their case, and the signs between them.
std::string systemKey(std::string_view text, locale_t locale) {
    const std::string source(text);
    // The first call only measures. The second also writes a final zero, which falls on the
    // string's own terminator.
    std::string key(strxfrm_l(nullptr, source.c_str(), 0, locale), '\0');
    strxfrm_l(key.data(), source.c_str(), key.size() + 1, locale);
    return key;
}

bool isSign(std::string_view character, locale_t locale) {
    const char first = character[0];
    if (first > 0) return !std::isalnum(first);
    return systemKey(character, locale).starts_with("\1\1\1"); // neither a letter nor an accent
}
} // namespace

// The system's rules nearly ignore blanks and signs, which would put "Bild 10.jpg" before "Bild 1.jpg". So they are
// only applied to the words between blanks and signs.
std::string localeKey(std::string_view text) {
    // Held to the end of the function, since another thread may choose a new language meanwhile.
    const LocaleHolder locale = orderLocale();
    if (!locale) return plainOrderKey(text);
    // The letters of all words are compared first; accents and case, collected in others, count
    // only if those are equal.
    std::string letters, others;
    const auto addWord = [&](std::string_view word) {
        const std::string key = systemKey(word, locale.get());
        // A key without a separator consists of letters only; then nothing but the zero is added
        // to others.
        const size_t end = std::min(key.find('\1'), key.size());
        letters.append(key, 0, end);
        others.append(key, end).append(1, '\0');
    };
    size_t word = 0;
    for (size_t at = 0; at < text.size();) {
        const size_t start = at;
        nextCodePoint(text, at);
        const std::string_view character = text.substr(start, at - start);
        if (!isSign(character, locale.get())) continue;
        // In "Bild 10.jpg" the words are "Bild", "10" and "jpg". After the "1", the shorter "Bild
        // 1.jpg" has the byte 1 where this one has the higher key of "0", so it sorts first.
        addWord(text.substr(word, start - word));
        letters.append(1, '\1').append(character); // the system's letters begin with higher bytes
        word = at;
    }
    // The text after the last sign, or all of it if there was none.
    addWord(text.substr(word));
    // The zero is lower than the byte 1 before a sign, so "Bild" comes before "Bild 2".
    return letters.append(1, '\0').append(others);
}

namespace {
// Many countries write only two digits of the year, which would give a photograph of 1927 the date of one of 2027.
std::string shortDateFormat() {
    std::string format = nl_langinfo_l(D_FMT, systemLocale().get());
    // Turns "%d.%m.%y" into "%d.%m.%Y".
    if (const size_t year = format.find("%y"); year != format.npos) format[year + 1] = 'Y';
    return format;
}
} // namespace

// The "C" and "POSIX" locales have no long date format; American English is used, like in the suite's texts.
std::string dateText(const SYSTEMTIME& time, DateStyle style) {
    std::string language = userLocale();
    bool plain = language == "en_US" || language == "C" || language == "POSIX";
    if (style == DateStyle::shortDate)
        return plain ? formatDate(time, "M/d/yyyy") : localeDate(time, shortDateFormat().c_str());
    if (plain) return formatDate(time, "dddd, MMMM d, yyyy");
    constexpr std::string_view withDot[] = {"de", "da", "nb", "nn", "fi", "cs", "sk", "sl", "hr", "et", "is"};
    // Only the language counts: "de_AT" is looked up as "de". A name without "_" is used whole.
    const bool hasDot = std::ranges::find(withDot, language.substr(0, language.find('_'))) != std::end(withDot);
    return formatDate(time, hasDot ? "d. MMMM yyyy" : "d MMMM yyyy");
}

std::string timeText(const SYSTEMTIME& time, TimeStyle style) {
    bool seconds = style == TimeStyle::withSeconds;
    std::string language = userLocale();
    std::string_view format = nl_langinfo_l(T_FMT, systemLocale().get());
    // Apart from American English, the system's own time format decides: one with "%p" or "%r"
    // means a clock of twelve hours.
    bool halfDays = language == "en_US" || format.find("%r") != format.npos || format.find("%p") != format.npos;
    if (halfDays) return formatDate(time, seconds ? "h:mm:ss tt" : "h:mm tt");
    return formatDate(time, seconds ? "HH:mm:ss" : "HH:mm");
}

// A run of the same letter forms one field, and its length chooses the form: "dd" is a number,
// "dddd" a weekday's name. Other characters are copied.
std::string formatDate(const SYSTEMTIME& time, std::string_view picture) {
    std::string text;
    for (size_t at = 0; at < picture.size();) {
        char letter = picture[at];
        if (letter == '\'') {
            // Text in quotes is copied as it is, and two quotes with nothing between them give one
            // quote. If the closing quote is missing, the rest of the picture is copied and the
            // loop ends.
            size_t end = std::min(picture.find('\'', at + 1), picture.size());
            text += end == at + 1 ? "'" : picture.substr(at + 1, end - at - 1);
            at = end + 1;
            continue;
        }
        size_t end = std::min(picture.find_first_not_of(letter, at), picture.size());
        if (std::strchr("dMyhHmst", letter))
            text += pictureField(time, letter, end - at);
        else
            text += picture.substr(at, end - at);
        at = end;
    }
    return text;
}

namespace {
locale_t plainLocale() {
    // Created once on first use and kept for the life of the process, so no caller has to free it.
    static locale_t locale = newlocale(LC_ALL_MASK, "C", nullptr);
    return locale;
}
} // namespace

// Writes a point as decimal sign in every language. The format must take exactly one double.
std::string formatNumber(const char* format, double value) {
    // Affects the calling thread only, and has to be undone before returning.
    locale_t before = uselocale(plainLocale());
    // The first call measures the text; a failure, reported as a negative number, gives an empty
    // one.
    std::string text(size_t(std::max(0, std::snprintf(nullptr, 0, format, value))), '\0');
    std::snprintf(text.data(), text.size() + 1, format, value);
    uselocale(before);
    return text;
}

double parseNumber(std::string_view text) {
    // Only plain decimal numbers: strtod would also take "inf", "nan" and hexadecimal ones.
    text = text.substr(std::min(text.find_first_not_of(" \t\r\n\v\f"), text.size()));
    size_t sign = !text.empty() && (text[0] == '-' || text[0] == '+');
    // Here sign is the index of the first character after an optional sign. An empty text or a
    // lone "-" has none and gives 0.
    if (sign >= text.size() || !std::strchr(".0123456789", text[sign])) return 0;
    // Cuts "12.5 mm" to "12.5" and "0x10" to "0". strtod_l() stops by itself where the rest makes
    // no number, as in "1-2".
    text = text.substr(0, text.find_first_not_of("+-.0123456789eE"));
    return strtod_l(std::string(text).c_str(), nullptr, plainLocale());
}

// Reads leading digits after blanks and a sign, and gives 0 if there are none. Numbers out of
// range become the nearest limit.
int32_t parseInteger(std::string_view text) {
    text = text.substr(std::min(text.find_first_not_of(" \t\r\n\v\f"), text.size()));
    bool negative = !text.empty() && text[0] == '-';
    if (negative || (!text.empty() && text[0] == '+')) text.remove_prefix(1);
    int64_t value = 0;
    for (char c : text) {
        // Stops once the value is beyond the range, long before 64 bits overflow: at most
        // 2147483647 * 10 + 9 is reached. The digits left out can't matter, as the result is
        // clamped anyway.
        if (c < '0' || c > '9' || value > std::numeric_limits<int32_t>::max()) break;
        value = value * 10 + (c - '0');
    }
    // Negating before clamping keeps "-2147483648" exact, whose digits alone exceed the positive
    // limit.
    value = negative ? -value : value;
    return int32_t(
        std::clamp<int64_t>(value, std::numeric_limits<int32_t>::min(), std::numeric_limits<int32_t>::max()));
}
