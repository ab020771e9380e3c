#include "photo_browser/filters/format_settings.h"

#include "imaging/batch/batch_steps.h"
#include "imaging/core/image_sources.h"
#include "imaging/effects/colors/palette_tools.h"
#include "interface/transparent_pictures.h"
#include "photo_browser/base/settings.h"

namespace {
constexpr const char* section = "Dialogs\\Convert\\Format";

// "PFFormat", "PFBitDepth" and "PFPalette" hold other values than their names say. Existing settings use them so.
struct Number {
    const char* name;
    int FormatSettings::*value;
    int least, most;
};
constexpr Number numbers[] = {
    {"PFFormat", &FormatSettings::depth, 1, 64},
    {"PFBitDepth", &FormatSettings::palette, 0, 1},
    {"PFDithering", &FormatSettings::dithering, 0, 65535},
    {"PFPalette", &FormatSettings::format, 0, 65535},
    {"PFJpegQuality", &FormatSettings::quality, 1, 100},
    {"PFTIFCompression", &FormatSettings::tiffCompression, 0, 65535},
    {"PFJPGSampling", &FormatSettings::sampling, 0, 3},
};
struct Switch {
    const char* name;
    bool FormatSettings::*value;
};
constexpr Switch switches[] = {
    {"PFLZWInterlace", &FormatSettings::interlaced}, {"PFJPGProgressive", &FormatSettings::progressive},
    {"PFJPGOptimized", &FormatSettings::optimized},  {"PFCMYK", &FormatSettings::printColors},
    {"PFDropData", &FormatSettings::dropsData},
};

constexpr PALETTEENTRY blackAndWhite[] = {{0, 0, 0, 0}, {255, 255, 255, 0}};

tagKblConvertColorsStruct wishFor(int bits, uint32_t dithering, bool usualColors) {
    switch (bits) {
    case 1: return {2, dithering, 2, blackAndWhite};
    case 4: return {16, dithering, usualColors ? 16u : 0, usualColors ? KBLGetWindows16Palette() : nullptr};
    case 8: return {256, dithering, usualColors ? 256u : 0, usualColors ? KBLGetFinePalette() : nullptr};
    }
    return {};
}
} // namespace

void FormatSettings::Load() {
    for (const Number& each : numbers)
        this->*each.value = SettingsReadInt(section, each.name, this->*each.value, each.least, each.most);
    for (const Switch& each : switches)
        this->*each.value = SettingsReadDword(section, each.name, this->*each.value) != 0;
}

void FormatSettings::Save() const {
    SettingsWriteDword(section, "Enabled", 1);
    for (const Number& each : numbers)
        SettingsWriteInt(section, each.name, this->*each.value);
    for (const Switch& each : switches)
        SettingsWriteDword(section, each.name, this->*each.value);
}

tagKxlFormatInfo FormatSettings::GetRecord() const {
    tagKxlFormatInfo record{.format = format, .quality = double(quality), .colorMode = tagKxlFormatInfo::rgb};
    if (depth == greyDepth) record.colorMode = record.greyFromWhite;
    const auto flag = [&](bool on, tagKxlFormatInfo::Flags which) {
        if (on) record.flags |= which;
    };
    switch (format) {
    case gifFormat:
    case pngFormat: flag(interlaced, record.interlaced); break;
    case tiffFormat:
        record.options = tiffCompression;
        flag(interlaced, record.interlaced);
        if (printColors && depth == 24) record.colorMode = record.cmyk;
        break;
    case jpegFormat:
        record.options = record.jpeg;
        flag(progressive, record.progressive);
        flag(optimized, record.optimized);
        record.subsampling = sampling;
        break;
    }
    return record;
}

OwnedImage FormatSettings::WithColors(HIMAGE source) const {
    const int bits = depth == greyDepth ? 8 : depth;
    if (bits == 24 && KBLbpp(source) == 24) return OwnedImage(KBLCreateImageFrom(source, false));
    const OwnedImage visible = OverWhite(source); // pictures with fewer colours can't be transparent
    OwnedImage target(KBLCreateImage(KBLWidth(source), KBLHeight(source), bits));
    const tagKblConvertColorsStruct wish = wishFor(bits, uint32_t(dithering), palette == 1);
    if (!target ||
        !KblConvertColors(visible ? visible.get() : source, target.get(), 0, unsigned(depth), 0, &wish, nullptr, 0))
        return {};
    return target;
}
