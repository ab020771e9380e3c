// Message boxes and folder pickers. While they are open, their owner counts as having a modal dialog.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "platform/shell/item_id_list.h"
#include "platform/windows/dialogs/dialog.h"

// Takes MB_ flags and returns the id of the chosen button. Without an icon flag, questions and plain messages get the
// warning icon. Without a caption, the program's name is used.
int AppMessageBox(HWND owner, const std::string& text, UINT type = MB_OK, const std::string& caption = {});
int AppMessageBoxId(HWND owner, UINT textId, UINT type = MB_OK, int captionId = -1);

// Runs `write`, which writes values to the settings, and tells the user if they couldn't be saved.
void WriteSettings(HWND owner, const std::function<void()>& write);

// Shows a text that contains a file name. A long name is shortened in the middle until the whole text fits into the
// control, since file names often differ only at their ends.
void ShowTextWithName(HWND control, const std::string& name,
                      const std::function<std::string(const std::string& name)>& textWith);
// Inserts the name into the control's own text, which contains a placeholder.
void CompleteText(HWND dialog, int control, const std::string& name);

enum class FolderShown {
    Last,  // its content
    Around // the folder around it, for a new one beside it; not for a whole disk
};
// `path` is the last folder and receives the chosen one. With FolderShown::Around, typing a new name makes the folder.
// Returns false if the user has cancelled.
bool BrowseForFolder(HWND owner, UINT titleId, std::string& path, FolderShown first = FolderShown::Last);
std::optional<ItemIdList> BrowseForItem(HWND owner, UINT titleId);
