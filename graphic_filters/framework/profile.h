// The settings of a filter: named profiles in "<filter>.ini". The user's own file, in the configuration folder, wins
// over the delivered one beside the programs.
//
//     [psimport]            ~Mode names the current profile; the other keys are the names of profiles
//     ~Mode=Usual
//     [Usual]               each must have a Driver
//     Driver=psimport.0
#pragma once

#include "graphic_filters/driver_support/operation.h"
#include "platform/base/ini_file.h"

class Profile {
public:
    struct FontPair {
        std::string wanted, used; // the picture's name, and the one to take
    };
    struct NamedColor {
        ColorValue color;
        std::string name;
    };

    Profile() = default; // every setting is missing
    Profile(IniText file, std::string name);

    // An empty name: the current one. Without a file every setting is missing; an error when the profile has no driver.
    // A filter of several formats may have a section for each, which names its current one.
    static Result<Profile> load(std::string_view filter, std::string name = {}, std::string_view section = {});
    static std::string fileOf(std::string_view filter); // "": there is none

    const std::string& name() const { return profile; }
    std::string text(std::string_view key, std::string_view missing = {}) const;
    int number(std::string_view key, int missing) const;
    const std::vector<FontPair>& fonts() const { return fontPairs; }
    const std::vector<NamedColor>& colors() const { return colorTable; } // empty: the picture's own count

private:
    void readFonts();
    void readColors();

    IniText file;
    std::string profile;
    std::vector<FontPair> fontPairs;
    std::vector<NamedColor> colorTable;
};
