// The list of fonts in a picture. Drivers get it before the first page, and texts refer to its positions.
#pragma once

#include <map>
#include <optional>

#include "graphic_filters/driver_support/operation.h"
#include "platform/classes/gdi_objects.h"
#include "platform/graphics/text.h"

class FontUse {
public:
    FontUse();
    ~FontUse();
    FontUse(const FontUse&) = delete;

    void add(const LOGFONT& font); // ignored if the list is full
    const Names& names() const { return list; }
    std::optional<int> placeOf(const LOGFONT& font); // from 1

    bool has(int place, std::string_view text); // otherwise the screen shows letters of other fonts
    // The width of the text up to the end of each character, in parts of the em, as drivers will measure it.
    std::vector<double> widthsOf(int place, std::string_view text);

private:
    void select(int place);
    std::string nameOf(const LOGFONT& font);
    size_t familyOf(const std::string& face);
    Names list;
    std::map<std::string, int> places;
    std::map<std::string, size_t> families; // by face name
    HDC screen;
    std::map<int, CFont> measured;
};
