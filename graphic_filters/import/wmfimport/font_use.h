// The fonts of a picture: filters hear their names before the first page, and texts name them by their place.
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

    void add(const LOGFONT& font); // as long as there is room
    const Names& names() const { return list; }
    std::optional<int> placeOf(const LOGFONT& font); // from 1

    // How wide filters take the text for, up to behind each character and in parts of the em.
    std::vector<double> widthsOf(int place, std::string_view text);

private:
    std::string nameOf(const LOGFONT& font);
    size_t familyOf(const std::string& face);
    Names list;
    std::map<std::string, int> places;
    std::map<std::string, size_t> families; // by the face
    HDC screen;
    std::map<int, CFont> measured;
};
