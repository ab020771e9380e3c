/*
 * Reads and writes the choice of format and colours in the settings, translates it to and from the
 * record of the imaging library, and converts pictures to the chosen depth. Load and Save walk the
 * same two tables of member pointers, so a value listed there is both read and written. WithColors
 * takes transparency apart first: pixels less than half opaque go into a mask, the others are
 * blended with white, and one conversion then gets both.
 */
#include "photo_browser/filters/format_settings.h"

#include <algorithm>

#include "imaging/batch/batch_steps.h"
#include "imaging/core/image_sources.h"
#include "imaging/effects/colors/palette_tools.h"
#include "imaging/effects/transparency.h"
#include "interface/transparent_pictures.h"
#include "photo_browser/base/settings.h"

namespace {
// "PFFormat", "PFBitDepth" and "PFPalette" hold other values than their names say. Existing settings use them so.
struct Number {
    const char* name;
    int FormatSettings::*value;
    // Load passes these bounds on when it reads. Save writes the member as it is.
    int least, most;
};
// The names are keys of stored settings. With another name, a value that was saved before is no
// longer found.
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

// Entry 0 is black and entry 1 is white.
constexpr PALETTEENTRY blackAndWhite[] = {{0, 0, 0, 0}, {255, 255, 255, 0}};

// Describes the palette for a depth. A palette count of 0 with a null palette leaves the colours
// to the conversion, while black and white are fixed whatever `usualColors` says.
tagKblConvertColorsStruct wishFor(int bits, uint32_t dithering, bool usualColors) {
    switch (bits) {
    case 1: return {2, dithering, 2, blackAndWhite};
    case 4: return {16, dithering, usualColors ? 16u : 0, usualColors ? KBLGetWindows16Palette() : nullptr};
    case 8: return {256, dithering, usualColors ? 256u : 0, usualColors ? KBLGetFinePalette() : nullptr};
    }
    return {};
}

// 8 bits: 255 is opaque.
OwnedImage alphaOf(HIMAGE image) {
    // Set by the call if the result belongs to the caller. Otherwise the alpha still belongs to
    // the picture and has to be copied, or OwnedImage would free it a second time.
    int isOwn = 0;
    const HIMAGE alpha = KBLIsImageTransparent(image) ? KblGetTransparencyAsAlpha(image, isOwn) : HIMAGE(0);
    return OwnedImage(isOwn || !alpha ? alpha : KBLCreateImageFrom(alpha, true));
}

// Widened before multiplying, as the offset in a large picture can exceed an int. Rows count in
// the order of memory.
uint8_t* rowOf(const OwnedImage& image, int y) {
    return KBLGetBits(image.get()) + size_t(y) * size_t(KBLGetScanBytes(image.get()));
}

OpacityRange rangeOf(const OwnedImage& alpha) {
    if (!alpha) return {};
    // Starts the wrong way round so that the first row sets both ends: rows with 40 to 200 and 90
    // to 90 give {40, 200}. The padding after the width is not looked at.
    OpacityRange range{255, 0};
    for (int y = 0; y < KBLHeight(alpha.get()); ++y) {
        const uint8_t* const row = rowOf(alpha, y);
        const auto [least, most] = std::minmax_element(row, row + KBLWidth(alpha.get()));
        range = {std::min(range.least, *least), std::max(range.most, *most)};
    }
    return range;
}

// A mask in which hidden pixels are set. Null if there are none, or no others: then the picture would be empty.
OwnedImage hiddenPixels(HIMAGE image) {
    const OwnedImage alpha = alphaOf(image);
    const OpacityRange range = rangeOf(alpha);
    // {0, 127} and {128, 255} give no mask, {127, 128} does. An opaque picture has no alpha and
    // the range {255, 255}, so it leaves here before its rows are asked for.
    if (range.least >= halfOpaque || range.most < halfOpaque) return {};
    OwnedImage hidden(KBLCreateImage(KBLWidth(image), KBLHeight(image), 1));
    if (!hidden) return {};
    for (int y = 0; y < KBLHeight(image); ++y) {
        const uint8_t* const level = rowOf(alpha, y);
        uint8_t* const bits = rowOf(hidden, y);
        // The leftmost pixel is the highest bit: x = 10 sets 0x20 in byte 1.
        for (int x = 0; x < KBLWidth(image); ++x)
            if (level[x] < halfOpaque) bits[x / 8] |= uint8_t(0x80 >> x % 8);
    }
    return hidden;
}

// The entry for transparent pixels, which takes the place of a colour in the usual palettes.
int leastMissed(const tagKblConvertColorsStruct& wish) {
    constexpr int lightGrey = 7; // of 16 colours, between white and grey
    // The standard palettes give up entry 7 of 16 or 255 of 256. Without a given palette it is
    // entry 0.
    return wish.paletteCount == 0 ? 0 : wish.paletteCount == 16 ? lightGrey : int(wish.paletteCount) - 1;
}
} // namespace

OpacityRange OpacityOf(HIMAGE image) { return rangeOf(alphaOf(image)); }

void FormatSettings::Load(std::string_view section) {
    // The present value serves as the default, so loading into a new object falls back on the
    // initial values in the struct.
    for (const Number& each : numbers)
        this->*each.value = SettingsReadInt(section, each.name, this->*each.value, each.least, each.most);
    for (const Switch& each : switches)
        this->*each.value = SettingsReadDword(section, each.name, this->*each.value) != 0;
}

void FormatSettings::Save(std::string_view section) const {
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
        // Print colours need all three channels, so at other depths the mode chosen above stays.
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

void FormatSettings::TakeRecord(const tagKxlFormatInfo& record) {
    format = record.format;
    // Fractions are cut off, 85.9 becomes 85. A quality below 1 leaves the present one as it is.
    if (record.quality >= 1) quality = int(record.quality);
    // For other formats `options` means something else, as for JPEG in GetRecord, so the
    // compression chosen before is kept.
    if (format == tiffFormat) tiffCompression = record.options;
    interlaced = record.flags & record.interlaced;
    progressive = record.flags & record.progressive;
    optimized = record.flags & record.optimized;
    sampling = record.subsampling;
    printColors = record.colorMode == record.cmyk;
}

bool FormatSettings::hasTransparentEntry() const {
    return (depth == 4 || depth == 8) && format != tiffFormat &&
           abilitiesOf(format).transparency != PictureAbilities::Transparency::none;
}

OwnedImage FormatSettings::WithColors(HIMAGE source) const {
    // Grey is stored in 8 bits, but the conversion below gets the special value 35 itself, which
    // tells it apart from 8 bits of colour.
    const int bits = depth == greyDepth ? 8 : depth;
    if (bits == 24 && KBLbpp(source) == 24) return OwnedImage(KBLCreateImageFrom(source, false));
    OwnedImage target(KBLCreateImage(KBLWidth(source), KBLHeight(source), bits));
    const tagKblConvertColorsStruct wish = wishFor(bits, uint32_t(dithering), palette == 1);
    const OwnedImage hidden = hasTransparentEntry() ? hiddenPixels(source) : OwnedImage();
    const OwnedImage visible = OverWhite(source); // null if the source is opaque
    if (hidden) {
        // With the kind `index`, `blue` carries the number of a palette entry instead of a shade.
        const KblTransparencyEntry entry{.blue = leastMissed(wish), .kind = KblTransparencyEntry::index};
        KBLSetImageTransparent(target.get(), &entry, 1);
    }
    if (!target || !KblConvertColors(visible ? visible.get() : source, target.get(), hidden.get(), unsigned(depth), 0,
                                     &wish, nullptr, 0))
        return {};
    return target;
}
