// Workspaces: arrangements of the main window that the user has given a name. They live in the settings alone.
#pragma once

#include <string>
#include <vector>

#include "platform/base/types.h"

// Ids of the commands that menus make for what is listed in them. A list ends where the next ids begin.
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
    std::string section; // of its data; "" when the settings are damaged
};

std::vector<Workspace> LoadWorkspaces();
// Gives the section where the arrangement is to be written. Names may repeat.
std::string AddWorkspace(const std::string& name);
void DeleteWorkspace(size_t index); // with its data
// Adds them to the menu of the caption.
void BuildWorkspacesMenu(HMENU menu);
