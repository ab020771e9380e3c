// The settings for each kind of exported file. A record lists its keys once, in eachSetting(), by which settingsOf()
// reads it from a profile and store() writes it:
//
//     const auto settings = settingsOf<PdfSettings>(record.profile);
//
// The values of the enums are stored in profile files, and are the ids of the buttons in the profile dialogs.
#pragma once

#include "graphic_filters/driver_support/font_table.h"
#include "graphic_filters/framework/profile.h"
#include "graphic_filters/geometry/colors.h"

// The numbers continue from the first, so Stroked is 120. A new choice in the middle of such an
// enum would shift those behind it and change the meaning of stored profiles.
enum class LineMode : int { Device = 119, Stroked };
enum class FillMode : int { Device = 122, Stroked };
enum class ContentCompression : int { None = 800, Lzw };
// Runs from 792 to 798, just below the values of ContentCompression; Lzw therefore has another
// number in each of the enums that offer it.
enum class ColorCompression : int { None = 792, JpegHigh, JpegHighMedium, JpegMedium, JpegMediumLow, JpegLow, Lzw };
enum class FaxCompression : int { None = 805, Lzw, RunLength, Group3, Group4 }; // for black and white pictures

struct PdfSettings {
    ColorTranslation colors = ColorTranslation::Normal;
    LineMode lines = LineMode::Device;
    FillMode fills = FillMode::Device;
    ContentCompression content = ContentCompression::None; // for graphics and texts
    ColorCompression colorPictures = ColorCompression::None;
    FaxCompression faxes = FaxCompression::None;
    bool hasBackground = false, isAscii = false;

    // Settings is deduced as const when store() passes a record and as non-const when settingsOf()
    // does, so one list serves both directions. The keys are those in the profile files: with a
    // changed key, the stored value is no longer found and the default applies.
    template <typename Settings, typename Visit>
    static void eachSetting(Settings& settings, const Visit& visit) {
        visit("Color Mode", settings.colors);
        visit("Line Mode", settings.lines);
        visit("Fill Mode", settings.fills);
        visit("Graphics and Text Compression", settings.content);
        visit("Color Bitmap Compression", settings.colorPictures);
        visit("Monochrome Bitmap Compression", settings.faxes);
        visit("Background Rectangle", settings.hasBackground);
        visit("Ascii Encoding", settings.isAscii);
    }
};

// 220 is left out: Colors16 is 219 and Colors256 is 221, which must be given explicitly.
enum class PixelFormat : int { BiLevel = 215, Gray16, Gray256, Colors8, Colors16, Colors256 = 221, TrueColor };
enum class ResolutionMode : int { Screen = 307, Printer, Source, Own };
enum class SizeMode : int { Screen = 600, Printer, Source, Own };
// 228 is left out, between Lzw with 227 and Group3 with 229.
enum class RasterCompression : int { None = 224, PackBits, ModifiedHuffman, Lzw, Group3 = 229, Group4 };
enum class ImagePartition : int { Tiles = 771, Strips };

struct TiffSettings {
    ColorTranslation colors = ColorTranslation::Normal;
    PixelFormat pixels = PixelFormat::Colors256;
    ResolutionMode resolution = ResolutionMode::Source;
    int dotsPerInchX = 96, dotsPerInchY = 96; // for ResolutionMode::Own
    SizeMode size = SizeMode::Source;
    // At 96 dots per inch, this is about 640 by 480 pixels.
    double width = 6.67, height = 5; // in inches, for SizeMode::Own
    RasterCompression compression = RasterCompression::None;
    ImagePartition partition = ImagePartition::Strips;
    LineMode lines = LineMode::Device;

    template <typename Settings, typename Visit>
    static void eachSetting(Settings& settings, const Visit& visit) {
        visit("Color Mode", settings.colors);
        visit("Bitmap Mode", settings.pixels);
        visit("Resolution Mode", settings.resolution);
        visit("X Resolution", settings.dotsPerInchX);
        visit("Y Resolution", settings.dotsPerInchY);
        visit("Size Mode", settings.size);
        visit("Width", settings.width);
        visit("Height", settings.height);
        visit("Compression Mode", settings.compression);
        visit("Image Partition", settings.partition);
        visit("Line Mode", settings.lines);
    }
};

enum class CapMode : int { Device = 134, Stroked };

// PostScript, EPS and Illustrator files.
struct PsSettings {
    ColorTranslation colors = ColorTranslation::Normal;
    CapMode caps = CapMode::Device;
    int illustratorVersion = 3; // 3, 5, 6 or 7; 0: plain PostScript
    bool hidesIllustrator = false;
    // Unlike in PdfSettings, the background is on unless the profile turns it off.
    bool hasBackground = true, suitsColorPrinters = true;
    bool hasRasterFiles = false, bandsRasterFiles = false;
    bool hasPreview = true; // the settings below are those of the preview
    PixelFormat pixels = PixelFormat::BiLevel;
    ResolutionMode resolution = ResolutionMode::Source;
    // Lower than the 96 of TiffSettings, though both records use the same keys; which default
    // applies depends on the record that is read.
    int dotsPerInchX = 72, dotsPerInchY = 72;
    RasterCompression compression = RasterCompression::None;

    template <typename Settings, typename Visit>
    static void eachSetting(Settings& settings, const Visit& visit) {
        visit("Color Mode", settings.colors);
        visit("Line Cap", settings.caps);
        visit("AI", settings.illustratorVersion);
        visit("Hide AI Selection", settings.hidesIllustrator);
        visit("Background Rect", settings.hasBackground);
        visit("Color Printer", settings.suitsColorPrinters);
        visit("Create PS Raster Files", settings.hasRasterFiles);
        visit("Band Raster Data", settings.bandsRasterFiles);
        visit("Include Preview", settings.hasPreview);
        // This key and the four below are spelled as in TiffSettings, so a section written from
        // one record gives these values to the other as well.
        visit("Bitmap Mode", settings.pixels);
        visit("Resolution Mode", settings.resolution);
        visit("X Resolution", settings.dotsPerInchX);
        visit("Y Resolution", settings.dotsPerInchY);
        visit("Compression Mode", settings.compression);
    }
};

// Reads one setting by its type. The value already in the record is the default, so the record
// must be initialized before the visit. The operators are const because eachSetting() takes the
// visitor by const reference.
struct SettingReader {
    const Profile& profile;
    void operator()(std::string_view key, int& value) const { value = profile.number(key, value); }
    void operator()(std::string_view key, bool& value) const; // false for 0 and "FALSE"
    void operator()(std::string_view key, double& value) const;
    // Takes the enums; for int, bool and double, the overloads above match as well and are
    // preferred to a template.
    template <typename Choice>
    void operator()(std::string_view key, Choice& value) const {
        value = Choice(profile.number(key, int(value)));
    }
};

// Writes one setting as text. Both references must outlive the visit; the profile is the name of
// the section that receives the keys.
struct SettingWriter {
    IniText& file;
    std::string_view profile;
    void operator()(std::string_view key, double value) const;
    // Takes int, bool and the enums, since an exact match is preferred to a conversion to double.
    // A bool becomes "1" or "0", which SettingReader understands, and LineMode::Stroked becomes
    // "120".
    template <typename Choice>
    void operator()(std::string_view key, Choice value) const {
        file.set(profile, key, std::to_string(int(value)));
    }
};

// Missing keys keep the record's defaults.
template <typename Settings>
Settings settingsOf(const Profile& profile) {
    // The member initializers are the defaults that the reader falls back to.
    Settings settings;
    Settings::eachSetting(settings, SettingReader{profile});
    return settings;
}

// Writes all keys of the record, also those that still have their defaults, so a later change of a
// default doesn't alter a stored profile.
template <typename Settings>
void store(const Settings& settings, IniText& file, std::string_view profile) {
    Settings::eachSetting(settings, SettingWriter{file, profile});
}

std::vector<DriverFont> fontsOf(const Profile& profile); // the standard fonts if the profile has none

// For filters that let another one write a part of their file.
template <typename Settings>
Profile profileOf(const Settings& settings) {
    // The section that store() fills and the one that the profile reads must have the same name;
    // with different ones, the settings would be lost and the defaults used.
    constexpr std::string_view name = "own";
    IniText file;
    store(settings, file, name);
    return Profile(std::move(file), std::string(name));
}
