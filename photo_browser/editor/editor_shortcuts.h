// The editor's keys. None works while a text is edited.
#pragma once

#include "photo_browser/base/shortcut_table.h"

constexpr UINT SwitchTool = 5006; // between selecting and zooming

std::vector<Shortcut> EditorShortcuts();
