// A menu of placeholders for texts of a gallery.
#pragma once

#include "photo_browser/filters/placeholder_menu.h"

// Placeholders in capitals belong to the first picture that a script names, small ones to the second. The first item of
// the menu switches between them.
std::optional<ChosenPlaceholder> AskTag(HWND button, bool& lowerCase);
