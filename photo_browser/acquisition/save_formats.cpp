#include "photo_browser/acquisition/save_formats.h"

#include <algorithm>
#include <bit>

#include "imaging/core/formats.h"
#include "photo_browser/base/settings.h"

namespace {
constexpr const char *section = "Preferences\\FormatOptions", *qualityName = "JPGquality";

struct Options {
    int id;
    const char* name; // in the settings
    unsigned offered, usual;
};
constexpr Options known[] = {
    {pcxFormat, "PCXformat", 2, 2},        {gifFormat, "GIFformat", 0x84, 0x84},
    {tiffFormat, "TIFformat", 0x5F, 4},    {bmpFormat, "BMPformat", 1, 1},
    {wpgFormat, "WPGformat", 2, 2},        {tgaFormat, "TGAformat", 1, 1},
    {jpegFormat, "JPGformat", 0x10, 0x10}, {jpegFormat + 1, "JPGformat", 0x10, 0x10},
    {pngFormat, "PNGformat", 0x84, 0x84},  {bmiFormat, "BMIformat", 5, 4},
};

const Options* optionsOf(int id) {
    const auto found = std::ranges::find(known, id, &Options::id);
    return found == std::end(known) ? nullptr : found;
}
} // namespace

bool SaveFormat::HasChoice() const {
    return id == jpegFormat || id == jpegFormat + 1 || std::popcount(offered & 0xFFFF) > 1;
}

std::vector<SaveFormat> LoadSaveFormats() {
    std::vector<SaveFormat> all;
    for (int i = 0; i < KBLCountExportFormats(); ++i) {
        KblFormatRecord record;
        if (!KBLEnumerateExportFormats(i, &record)) continue;
        SaveFormat format{record.id, record.extension};
        if (const Options* options = optionsOf(record.id)) {
            format.offered = options->offered;
            format.flags = unsigned(SettingsReadInt(section, options->name, int(options->usual), 0, 255));
        }
        all.push_back(std::move(format));
    }
    return all;
}

void KeepFlags(const SaveFormat& format) {
    if (const Options* options = optionsOf(format.id)) SettingsWriteInt(section, options->name, int(format.flags));
}

int LoadJpegQuality() { return SettingsReadInt(section, qualityName, 75, 10, 100); }
void KeepJpegQuality(int quality) { SettingsWriteInt(section, qualityName, quality); }
