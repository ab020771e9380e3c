/*
 * Reads a filter's profile from its ini file. load() finds the file, settles which profile is
 * meant and checks it; the constructor then reads the numbered lists of fonts and colours. text()
 * and number() look up other keys in the kept file when asked, and return the caller's value for a
 * missing one.
 */
#include "graphic_filters/framework/profile.h"

#include <algorithm>
#include <cstdlib>

#include <fmt/format.h>

#include "graphic_filters/framework/filter_results.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"

namespace {
constexpr int mostFonts = 32, mostColors = 256;

// Removes blanks and quotation marks at the ends.
std::string bare(std::string_view text) {
    constexpr std::string_view around = " \t\"";
    const size_t first = text.find_first_not_of(around);
    if (first == text.npos) return {};
    return std::string(text.substr(first, text.find_last_not_of(around) - first + 1));
}

// strtol() needs a terminated string, hence the copy. "12 pt" gives 12; text that doesn't begin
// with a number gives `missing`.
int leadingNumber(std::string_view text, int missing) {
    const std::string digits(text);
    char* end = nullptr;
    const long value = std::strtol(digits.c_str(), &end, 10);
    return end == digits.c_str() ? missing : int(std::clamp<long>(value, INT32_MIN, INT32_MAX));
}
} // namespace

Profile::Profile(IniText text, std::string name)
    : file(std::move(text))
    , profile(std::move(name)) {
    readFonts();
    // The parameter `text` hides the method, hence the qualified name. With "file" in any case of
    // letters, the colour table stays empty.
    if (lowerText(Profile::text("ColorTableSource")) != "file") readColors();
}

std::string Profile::fileOf(std::string_view filter) {
    const std::string name = std::string(filter) + ".ini";
    for (const std::string& folder : {configFolder(), programFolder()})
        if (std::string file = path::join(folder, name); fileExists(file)) return file;
    return {};
}

Result<Profile> Profile::load(std::string_view filter, std::string name, std::string_view section) {
    const std::string path = fileOf(filter);
    if (path.empty()) return Profile();
    const auto text = readTextFile(path);
    if (!text) return text.error();
    IniText file(*text);
    if (name.empty()) name = file.value(section.empty() ? filter : section, "~Mode").value_or("");
    // A name without a section in the file is noticed here too, as it has no Driver.
    if (!file.value(name, "Driver"))
        return Error{noSetup, fmt::format("The settings \"{}\" in {} can't be used.", name, path)};
    return Profile(std::move(file), std::move(name));
}

std::string Profile::text(std::string_view key, std::string_view missing) const {
    return file.value(profile, key).value_or(std::string(missing));
}

// A missing key gives an empty text, and so has the same result as one without a number.
int Profile::number(std::string_view key, int missing) const { return leadingNumber(text(key), missing); }

void Profile::readFonts() {
    // Fonts count from 1, but colours from 0. Both lists end at the first number without an entry,
    // so those behind a gap are ignored.
    for (int i = 1; i <= mostFonts; ++i) {
        const auto value = file.value(profile, fmt::format("Font[{:03}]", i));
        if (!value) return;
        // Without a comma, the whole value is the wanted font and the replacement is empty. The
        // limits keep substr() from throwing.
        const size_t comma = std::min(value->find(','), value->size());
        fontPairs.push_back({bare(value->substr(0, comma)), bare(value->substr(std::min(comma + 1, value->size())))});
    }
}

void Profile::readColors() {
    for (int i = 0; i < mostColors; ++i) {
        const auto value = file.value(profile, fmt::format("Color[{:03}]", i));
        if (!value) return;
        NamedColor color;
        std::string_view left = *value;
        for (uint8_t& part : std::span(color.color.parts).first(3)) {
            // Skips whatever stands before the next digits, so blanks and commas both separate the
            // parts. A missing part becomes 0.
            left.remove_prefix(std::min(left.find_first_of("0123456789"), left.size()));
            part = uint8_t(leadingNumber(left, 0));
            left.remove_prefix(std::min(left.find_first_not_of("0123456789"), left.size()));
        }
        // Without a comma, npos + 1 is 0 and the whole rest is the name. So "255 128 0, Orange"
        // and "255 128 0 Orange" both give "Orange".
        color.name = bare(left.substr(std::min(left.find(',') + 1, left.size())));
        colorTable.push_back(std::move(color));
    }
}
