// The settings of a filter: named profiles in "<filter>.ini". The user's own file in the configuration folder takes
// precedence over the delivered file beside the programs.
//
//     [psimport]            ~Mode is the name of the current profile; the other keys are the names of all profiles
//     ~Mode=Usual
//     [Usual]               each must have a Driver
//     Driver=psimport.0
#pragma once

#include "graphic_filters/driver_support/operation.h"
#include "platform/base/ini_file.h"

class Profile {
public:
    struct FontPair {
        std::string wanted, used; // the font in the picture, and its replacement
    };
    struct NamedColor {
        ColorValue color;
        std::string name;
    };

    Profile() = default; // without any settings
    Profile(IniText file, std::string name);

    // An empty name means the current profile. Without a file, the result has no settings. A profile without "Driver"
    // is an error. Filters for several formats may have a section for each format, which names its current profile.
    static Result<Profile> load(std::string_view filter, std::string name = {}, std::string_view section = {});
    static std::string fileOf(std::string_view filter); // "" if there is no file

    const std::string& name() const { return profile; }
    std::string text(std::string_view key, std::string_view missing = {}) const;
    int number(std::string_view key, int missing) const;
    const std::vector<FontPair>& fonts() const { return fontPairs; }
    const std::vector<NamedColor>& colors() const { return colorTable; } // empty: the picture's colours are used

private:
    void readFonts();
    void readColors();

    IniText file;
    std::string profile;
    std::vector<FontPair> fontPairs;
    std::vector<NamedColor> colorTable;
};
