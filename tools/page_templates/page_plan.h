// The positions of pictures and texts on a page, read from a template's file. Lengths are in millimetres.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/base/ini_file.h"
#include "platform/base/types.h"

struct PlannedText {
    double x = 0, y = 0, width = 0, height = 0;
    double points = 0; // size of the letters
    bool centred = false;
    RECT place() const; // relative to the corner of the page, in document units
};

struct PagePlan {
    explicit PagePlan(const IniText& file);

    SIZE size; // in document units, like the rectangles below
    std::vector<RECT> pictures;
    bool showsWholePictures = false; // the default, which the user can change
    std::optional<PlannedText> header, footer;
    std::vector<PlannedText> titles, descriptions; // empty, or one text for each picture
};
