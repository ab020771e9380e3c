// The menu with what a text of a gallery can say of its pictures.
#pragma once

#include "photo_browser/filters/placeholder_menu.h"

// Names in capitals mean the first picture that a script names, small ones the second. The menu's first item changes
// between them.
std::optional<ChosenPlaceholder> AskTag(HWND button, bool& lowerCase);
