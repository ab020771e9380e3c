// The keyboard shortcuts of the editor. They are disabled while a text is edited.
#pragma once

#include "photo_browser/base/shortcut_table.h"

constexpr UINT SwitchTool = 5006; // switches between selecting and zooming

std::vector<Shortcut> EditorShortcuts();
