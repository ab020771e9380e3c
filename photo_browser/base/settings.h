// The program's settings. Each value has a name and belongs to a section, a path such as "Preferences\\General". If a
// value can't be read, the default is returned; errors of writing aren't reported. Any thread.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/base/types.h"
#include "platform/shell/item_id_list.h"

std::string GetSettingsRootPath(); // the program's registry key, which contains all sections

// The value is limited to min and max unless they are equal.
int SettingsReadInt(std::string_view section, std::string_view name, int missing, int min = 0, int max = 0);
DWORD SettingsReadDword(std::string_view section, std::string_view name, DWORD missing);
float SettingsReadFloat(std::string_view section, std::string_view name, float missing, float min = 0, float max = 0);
std::string SettingsReadString(std::string_view section, std::string_view name, std::string_view missing = {});
// Preferences may have been copied from another user or computer: see pathForThisUser().
std::string SettingsReadPath(std::string_view section, std::string_view name);
std::optional<ItemIdList> SettingsReadPidl(std::string_view section, std::string_view name);

void SettingsWriteInt(std::string_view section, std::string_view name, int value);
void SettingsWriteDword(std::string_view section, std::string_view name, DWORD value);
void SettingsWriteFloat(std::string_view section, std::string_view name, float value);
void SettingsWriteString(std::string_view section, std::string_view name, std::string_view text);
// Null writes an empty value.
void SettingsWritePidl(std::string_view section, std::string_view name, const ItemIdList* list);

// Deletes a section and all sections below it. Returns E_FAIL if it doesn't exist.
HRESULT SettingsDeleteKeyTree(std::string_view section);

// The position and state of a window. They are stored in the subsection `name` of the section.
void SaveWindowPlacement(std::string_view section, std::string_view name, HWND window);
void RestoreWindowPlacement(std::string_view section, std::string_view name, HWND window); // also shows the window
