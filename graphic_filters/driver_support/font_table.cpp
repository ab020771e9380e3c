/*
 * Assigns each font in a picture's list to one of the driver's fonts and measures characters in
 * it. Driver fonts have to be set before the list, because the list stores positions in `fonts`.
 * Fonts up to `standIns` may replace others; installed fonts added behind them serve only the
 * names that lead to them. Later lookups go from the font number through the list to the driver
 * font.
 */
#include "graphic_filters/driver_support/font_table.h"

#include <algorithm>
#include <cmath>

#include "platform/base/text.h"
#include "platform/classes/gdi_objects.h"
#include "platform/graphics/postscript_name.h"

namespace {
// Keeps the order, so an index found by bestFont() is also valid in `fonts`.
std::vector<FontClass> classesOf(const std::vector<DriverFont>& fonts) {
    std::vector<FontClass> classes;
    for (const DriverFont& font : fonts)
        classes.push_back(font.font);
    return classes;
}
} // namespace

std::vector<DriverFont> standardFonts() {
    constexpr struct {
        const char *fileName, *name;
    } names[] = {{"Helvetica", "Swiss:Helvetica"},
                 {"Helvetica-Bold", "Swiss:Helvetica Bold"},
                 {"Helvetica-Oblique", "Swiss:Helvetica Oblique"},
                 {"Helvetica-BoldOblique", "Swiss:Helvetica Bold Oblique"},
                 {"Times-Roman", "Roman:Times"},
                 {"Times-Bold", "Roman:Times Bold"},
                 {"Times-Italic", "Roman:Times Italic"},
                 {"Times-BoldItalic", "Roman:Times Bold Italic"},
                 {"Courier", "Modern:Courier"},
                 {"Courier-Bold", "Modern:Courier Bold"},
                 {"Courier-Oblique", "Modern:Courier Oblique"},
                 {"Courier-BoldOblique", "Modern:Courier Bold Oblique"},
                 {"ZapfDingbats", "Symbol:ZapfDingbats"},
                 {"Symbol", "Symbol:Symbol"}};
    std::vector<DriverFont> fonts;
    for (const auto& [fileName, name] : names)
        fonts.push_back({classifyFont(name), name, fileName});
    return fonts;
}

void FontTable::setDriverFonts(std::vector<DriverFont> wanted) {
    fonts = std::move(wanted);
    fonts.resize(std::min(fonts.size(), capacity));
    standIns = fonts.size();
}

// Returns nullopt if the feature is off, there is no PostScript name or the table is full;
// setList() then takes the most similar font. Names that lead to the same PostScript name share
// one entry.
std::optional<size_t> FontTable::installed(const std::string& name) {
    const FontClass font = classifyFont(name);
    const std::string inFile = namesInstalled ? GetPostScriptName(realizeFont(font)) : "";
    if (inFile.empty()) return std::nullopt;
    const auto known = std::ranges::find(fonts, inFile, &DriverFont::substitute);
    if (known != fonts.end()) return size_t(known - fonts.begin());
    if (fonts.size() == capacity) return std::nullopt;
    fonts.push_back({font, name, inFile});
    return fonts.size() - 1;
}

void FontTable::setList(const Names& names) {
    const size_t count = std::min(names.size(), capacity);
    if (fonts.empty()) {
        for (size_t i = 0; i < count; ++i)
            fonts.push_back({classifyFont(names[i]), names[i], {}});
        standIns = count;
    }
    std::vector<FontClass> own = classesOf(fonts);
    // Leaves out installed fonts that an earlier list added.
    own.resize(standIns);
    list.clear();
    for (size_t i = 0; i < count; ++i)
        list.push_back({names[i], installed(names[i]).value_or(bestFont(names[i], own).index)});
}

const FontTable::Listed* FontTable::listed(int textFont) const {
    return textFont >= 1 && size_t(textFont) <= list.size() ? &list[size_t(textFont) - 1] : nullptr;
}

const DriverFont* FontTable::fontFor(int textFont) const {
    const Listed* entry = listed(textFont);
    // The index is checked because setDriverFonts() can shorten `fonts` while the old list
    // remains.
    return entry && entry->driverFont < fonts.size() ? &fonts[entry->driverFont] : nullptr;
}

std::vector<double> FontTable::widths(const TextAttributes& text, int first, int last) const {
    const DriverFont* font = fontFor(text.font);
    // Written this way, the condition also rejects a height that is not a number.
    if (!font || !(text.height > 0)) return {};
    constexpr int measuredHeight = 1000;
    LOGFONT wanted = realizeFont(font->font);
    wanted.lfHeight = measuredHeight;
    const CFont made = CreateFontIndirect(wanted);
    const HDC screen = CreateInformationDC();
    SelectObject(screen, HFONT(made));
    TEXTMETRIC metrics;
    GetTextMetrics(screen, &metrics);
    const int leading = metrics.tmAscent < metrics.tmInternalLeading ? 0 : metrics.tmInternalLeading;
    // The ascent without the internal leading serves as the height of capitals, which text.height
    // gives. With an ascent of 900, a leading of 150 and a height of 7.5, the scale is 0.01, and a
    // character 500 wide gets 5. The lower limit of 1 prevents a division by zero.
    const double scale = text.height / std::max(metrics.tmAscent - leading, 1);
    const double expansion = (font->font.width / 5 + 0.1) * (text.expansion == 0 ? 1 : text.expansion);
    const double extra = text.height * text.spacing * expansion;
    // A limit outside 0 to 255 is replaced by the end of the range on its side.
    first = first >= 0 && first <= 255 ? first : 0;
    last = last >= 0 && last <= 255 ? last : 255;
    std::vector<double> widths;
    for (int code = first; code <= last; ++code) {
        constexpr UINT latin = 1252;
        SIZE size;
        GetTextExtentPoint(screen, toUtf8(std::string(1, char(code)), latin), &size);
        widths.push_back(size.cx * scale + extra);
    }
    DeleteDC(screen);
    return widths;
}
