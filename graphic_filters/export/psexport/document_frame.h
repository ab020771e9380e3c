// What stands around the pages of a PostScript document: comments, procedures, fonts and their end.
#pragma once

#include "graphic_filters/driver_support/font_table.h"
#include "graphic_filters/export/psexport/procedure_sets.h"
#include "graphic_filters/geometry/colors.h"
#include "graphic_filters/geometry/point_lists.h"

struct DocumentFrame {
    DocumentNeeds needs;
    int pages = 0; // 0: the document is a picture for other documents, which has no pages of its own
    std::string title;
    RealBox box; // in points
    ColorTranslation colors = ColorTranslation::Normal;
    std::vector<std::string> fonts; // by their PostScript names
    std::string definitions;        // of patterns and gradients

    Result<std::string> start() const;
    std::string end() const;
};

// What would end a string in PostScript goes in as numbers or behind a backslash; the parentheses around it are not
// ours.
std::string escaped(std::string_view letters);
// A name that needs no quoting: letters with a meaning in PostScript are left out.
std::string plainName(std::string_view text);
std::string postScriptName(const DriverFont& font);
std::string pageEnd();
