// The fonts that a driver can name in its file, and which of them each font of a picture becomes.
#pragma once

#include <optional>

#include "graphic_filters/driver_support/attributes.h"
#include "graphic_filters/driver_support/font_names.h"

struct DriverFont {
    FontClass font;
    std::string name;       // as the picture or the settings have it
    std::string substitute; // how the file calls it; "": the driver finds a name
};

// Those that every reader of PDF and every PostScript printer brings.
std::vector<DriverFont> standardFonts();

class FontTable {
public:
    static constexpr size_t capacity = 32;

    // From the settings. Without any, the picture's own fonts are the table.
    void setDriverFonts(std::vector<DriverFont> fonts);
    void nameInstalledFonts() { namesInstalled = true; } // those of the picture go into the table by themselves
    void setList(const Names& names);

    struct Listed {
        std::string name;
        size_t driverFont = 0; // the nearest one
    };
    const Listed* listed(int textFont) const; // from 1, as TextFontIndex has it
    const DriverFont* fontFor(int textFont) const;
    const std::vector<DriverFont>& driverFonts() const { return fonts; }

    // How far each letter of Windows-1252 reaches, in the units of the character height. Empty without that font.
    std::vector<double> widths(const TextAttributes& text, int first, int last) const;

private:
    std::optional<size_t> installed(const std::string& name); // its place in the table, where it comes if need be

    bool namesInstalled = false;
    std::vector<DriverFont> fonts; // first those that can stand in for others
    size_t standIns = 0;
    std::vector<Listed> list;
};
