// The parts of a PostScript document around its pages: comments, procedures, fonts and the end.
#pragma once

#include "graphic_filters/driver_support/font_table.h"
#include "graphic_filters/export/psexport/procedure_sets.h"
#include "graphic_filters/geometry/colors.h"
#include "graphic_filters/geometry/point_lists.h"

struct DocumentFrame {
    DocumentNeeds needs;
    int pages = 0; // 0: an EPS file, which has no pages of its own
    std::string title;
    RealBox box; // in points
    ColorTranslation colors = ColorTranslation::Normal;
    std::vector<std::string> fonts; // by their PostScript names
    std::string letters;            // the outlines of those fonts that other computers may not have
    std::string definitions;        // of patterns and gradients

    Result<std::string> start() const;
    std::string end() const;
};

// The text for a PostScript string, without the parentheses around it: special characters are escaped.
std::string escaped(std::string_view letters);
// The text without the characters that have a meaning in PostScript, so that it needs no quoting.
std::string plainName(std::string_view text);
std::string postScriptName(const DriverFont& font);
std::string pageEnd();
