// The editor's keys. None works while a text is edited.
#pragma once

#include "photo_browser/base/shortcut_table.h"

constexpr UINT SwitchTool = 5006;                      // between selecting and zooming
constexpr UINT ExportPages = 30002, SelectNone = 5003; // of pages with texts

std::vector<Shortcut> EditorShortcuts();
