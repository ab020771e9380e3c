// Messages and pickers that respect what is open over their owner.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "platform/shell/item_id_list.h"
#include "platform/windows/dialogs/dialog.h"

// MB_ flags in, the button's id out. Without a sign of its own a question or a plain message gets the warning sign. No
// caption: the program's name.
int AppMessageBox(HWND owner, const std::string& text, UINT type = MB_OK, const std::string& caption = {});
int AppMessageBoxId(HWND owner, UINT textId, UINT type = MB_OK, int captionId = -1);

// For what the user wants to have kept: says so if the settings can't be written.
void WriteSettings(HWND owner, const std::function<void()>& write);

// Shows a text with a file's name. A long one loses its middle until the control has room for all lines: files are told
// apart by the ends of their names.
void ShowTextWithName(HWND control, const std::string& name,
                      const std::function<std::string(const std::string& name)>& textWith);
void CompleteText(HWND dialog, int control, const std::string& name); // whose own text has a place for it

// The path goes in as the first choice and comes back as the user's; false: nothing was chosen.
bool BrowseForFolder(HWND owner, UINT titleId, std::string& path);
std::optional<ItemIdList> BrowseForItem(HWND owner, UINT titleId);
