// The program's settings: each value is named by a section, a path such as "Preferences\\General", and a name. Reads
// never fail and give the default; writes report nothing. From any thread.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/base/types.h"
#include "platform/shell/item_id_list.h"

std::string GetSettingsRootPath(); // the program's key, which holds all sections

// Clamped where min and max differ.
int SettingsReadInt(std::string_view section, std::string_view name, int missing, int min = 0, int max = 0);
DWORD SettingsReadDword(std::string_view section, std::string_view name, DWORD missing);
float SettingsReadFloat(std::string_view section, std::string_view name, float missing, float min = 0, float max = 0);
std::string SettingsReadString(std::string_view section, std::string_view name, std::string_view missing = {});
std::optional<ItemIdList> SettingsReadPidl(std::string_view section, std::string_view name);

void SettingsWriteInt(std::string_view section, std::string_view name, int value);
void SettingsWriteDword(std::string_view section, std::string_view name, DWORD value);
void SettingsWriteFloat(std::string_view section, std::string_view name, float value);
void SettingsWriteString(std::string_view section, std::string_view name, std::string_view text);
void SettingsWritePidl(std::string_view section, std::string_view name, const ItemIdList* list); // null: empty

// A whole section with all below it. E_FAIL when there is none.
HRESULT SettingsDeleteKeyTree(std::string_view section);

// The place and state of a window, kept in the section's sub-section of that name.
void SaveWindowPlacement(std::string_view section, std::string_view name, HWND window);
void RestoreWindowPlacement(std::string_view section, std::string_view name, HWND window); // also shows the window
