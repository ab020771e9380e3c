// A menu of placeholders for patterns. The text of each item contains the placeholder behind a tab.
#pragma once

#include <optional>
#include <string>

#include "platform/base/types.h"

struct ChosenPlaceholder {
    std::string text; // for example "{N}"; "" if the item has none
    bool isLast;      // whether it is the menu's last item
    UINT id;
};
std::optional<ChosenPlaceholder> AskPlaceholder(UINT menuId, HWND owner, POINT screen);
std::optional<ChosenPlaceholder> AskPlaceholder(UINT menuId, HWND button); // opens beside the button
std::optional<ChosenPlaceholder> AskPlaceholder(HMENU items, HWND button); // the caller keeps the menu
