// Workspaces: named arrangements of the main window. They are stored in the settings.
#pragma once

#include <string>
#include <vector>

#include "platform/base/types.h"

// Command ids for items that are added to menus, such as open panes. A list is cut off where the ids of the next one
// begin.
enum ListCommand : UINT {
    FirstWorkspaceCommand = 1524,
    LastWorkspaceCommand = 1623,
    FirstBrowserCommand = 1624,
    LastBrowserCommand = 1673,
    FirstEditorCommand = 1674,
    LastEditorCommand = 1723
};

struct Workspace {
    std::string name;
    std::string section; // section that contains its data; "" if the settings are damaged
};

std::vector<Workspace> LoadWorkspaces();
// Returns the section for storing the arrangement. Several workspaces can have the same name.
std::string AddWorkspace(const std::string& name);
void DeleteWorkspace(size_t index); // also deletes its data
// Adds the workspaces to the menu of the caption.
void BuildWorkspacesMenu(HMENU menu);
