/*
 * Converts switches and fractions between a record and the text of a profile, and turns a
 * profile's font pairs into the driver's fonts.
 */
#include "graphic_filters/framework/export_settings.h"

#include <charconv>

#include <fmt/format.h>

#include "platform/base/text.h"

void SettingReader::operator()(std::string_view key, bool& value) const {
    const std::string text = profile.text(key, value ? "1" : "0");
    // Other texts, such as "yes", count as true.
    value = text != "0" && !equalNoCase(text, "FALSE");
}

void SettingReader::operator()(std::string_view key, double& value) const {
    const std::string text = profile.text(key);
    // Without a number at the start, from_chars() leaves the value alone, so the default remains.
    std::from_chars(text.data(), text.data() + text.size(), value);
}

void SettingWriter::operator()(std::string_view key, double value) const {
    file.set(profile, key, fmt::format("{:g}", value));
}

std::vector<DriverFont> fontsOf(const Profile& profile) {
    std::vector<DriverFont> fonts;
    for (const Profile::FontPair& pair : profile.fonts())
        fonts.push_back({classifyFont(pair.used), pair.used, pair.wanted});
    return fonts.empty() ? standardFonts() : fonts;
}
