// The fonts that a driver can use in its file, and the choice of one of them for each font of a picture.
#pragma once

#include <optional>

#include "graphic_filters/driver_support/attributes.h"
#include "graphic_filters/driver_support/font_names.h"

struct DriverFont {
    FontClass font;
    std::string name;       // as named in the picture or the settings
    std::string substitute; // the name in the file; "": the driver makes one from `font`
};

// The fonts that every PDF reader and every PostScript printer has.
std::vector<DriverFont> standardFonts();

class FontTable {
public:
    static constexpr size_t capacity = 32;

    // The fonts of the settings. If there are none, setList() uses the picture's own fonts.
    void setDriverFonts(std::vector<DriverFont> fonts);
    void nameInstalledFonts() { namesInstalled = true; } // setList() also adds the picture's fonts that are installed
    void setList(const Names& names);

    struct Listed {
        std::string name;
        size_t driverFont = 0; // index of the most similar font in driverFonts()
    };
    const Listed* listed(int textFont) const; // textFont counts from 1, like TextFontIndex
    const DriverFont* fontFor(int textFont) const;
    const std::vector<DriverFont>& driverFonts() const { return fonts; }

    // The widths of the characters `first` to `last` of Windows-1252, in the units of text.height. Empty if the font is
    // unknown.
    std::vector<double> widths(const TextAttributes& text, int first, int last) const;

private:
    std::optional<size_t> installed(const std::string& name); // its position in `fonts`, where it is added if needed

    bool namesInstalled = false;
    std::vector<DriverFont> fonts; // the first `standIns` fonts can replace others
    size_t standIns = 0;
    std::vector<Listed> list;
};
