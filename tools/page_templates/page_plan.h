// What a template's file says of its page: where pictures and texts stand. Millimetres.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/base/ini_file.h"
#include "platform/base/types.h"

struct PlannedText {
    double x = 0, y = 0, width = 0, height = 0;
    double points = 0; // of its letters
    bool centred = false;
    RECT place() const; // from the page's corner, in document units
};

struct PagePlan {
    explicit PagePlan(const IniText& file);

    SIZE size; // in document units, as all that follows
    std::vector<RECT> pictures;
    bool showsWholePictures = false; // unless the user chooses something else
    std::optional<PlannedText> header, footer;
    std::vector<PlannedText> titles, descriptions; // none, or one for each picture
};
