// A menu with what can be put into a pattern: it stands behind the tab of each item.
#pragma once

#include <optional>
#include <string>

#include "platform/base/types.h"

struct ChosenPlaceholder {
    std::string text; // "{N}"; "" for an item without one
    bool isLast;      // of the menu
    UINT id;
};
std::optional<ChosenPlaceholder> AskPlaceholder(UINT menuId, HWND owner, POINT screen);
std::optional<ChosenPlaceholder> AskPlaceholder(UINT menuId, HWND button); // beside it
std::optional<ChosenPlaceholder> AskPlaceholder(HMENU items, HWND button); // of a menu that is the caller's
