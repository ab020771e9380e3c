// Texts in these fonts stay texts; those in others are drawn as outlines.
#pragma once

#include <optional>

#include "graphic_filters/framework/profile.h"

class ListedFonts {
public:
    explicit ListedFonts(const Profile& profile);         // its fonts, or else the usual ones of printers
    std::optional<int> find(std::string_view name) const; // place in the list, from 0
    const Names& faces() const { return used; }           // as the picture names them

private:
    Names wanted, used;
};
