/*
 * Lists the picture formats that can be exported and keeps the chosen options of each, as well as
 * one JPEG quality, in the settings.
 */
#include "photo_browser/acquisition/save_formats.h"

#include <bit>

#include "imaging/core/formats.h"
#include "photo_browser/base/settings.h"
#include "platform/base/text.h"

namespace {
constexpr const char *section = "Preferences\\FormatOptions", *qualityName = "JPGquality";

// Returns, for example, "JPGformat".
std::string settingName(const SaveFormat& format) { return upperText(format.extension.substr(1)) + "format"; }
} // namespace

// JPEG files have a quality besides their flags, so there is a choice even with a single option.
// For other formats, the low 16 bits are counted: 9 has two bits set and gives true, 4 gives
// false.
bool SaveFormat::HasChoice() const { return id == jpegFormat || std::popcount(offered & 0xFFFF) > 1; }

std::vector<SaveFormat> LoadSaveFormats() {
    std::vector<SaveFormat> all;
    for (int i = 0; i < KBLCountExportFormats(); ++i) {
        KblFormatRecord record;
        if (!KBLEnumerateExportFormats(i, &record)) continue;
        SaveFormat format{record.id, record.extension};
        const PictureAbilities abilities = abilitiesOf(record.id);
        format.offered = abilities.allOptions();
        // The usual option applies until the user has chosen others.
        format.flags = unsigned(SettingsReadInt(section, settingName(format), int(abilities.usualOption), 0, 255));
        // Faxes hold two colours only, and may have been chosen for letters weeks ago.
        if (format.flags & SaveFormat::fax) format.flags = (format.flags & ~SaveFormat::fax) | abilities.usualOption;
        all.push_back(std::move(format));
    }
    return all;
}

void KeepFlags(const SaveFormat& format) { SettingsWriteInt(section, settingName(format), int(format.flags)); }

// A lower quality may have been chosen for letters weeks ago.
int LoadJpegQuality() {
    // Used as the default and as the lower limit, so a stored 60 can't lower the result below 75.
    constexpr int usual = 75;
    return SettingsReadInt(section, qualityName, usual, usual, 100);
}
void KeepJpegQuality(int quality) { SettingsWriteInt(section, qualityName, quality); }
