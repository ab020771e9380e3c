/*
 * Builds the table that ties keys to command ids for the main frame: twelve fixed entries first,
 * then one entry for each of nine workspaces.
 */
#include "photo_browser/shell/main_frame_commands.h"

#include "KPX5Res_browser_ids.h"
#include "KPX5Res_command_bars_ids.h"
#include "KPX5Res_main_frame_ids.h"
#include "photo_browser/shell/workspaces.h"

namespace ids = KPX5Res_ids;

std::vector<Shortcut> FrameShortcuts() {
    std::vector<Shortcut> all{
        {RefreshFolders, VK_F5},
        {ids::ShowPreferences, 'M', ControlKey},
        {NextTreeMode, VK_F8},
        {ToggleViewerMode, VK_F9},
        {ids::DefaultLayout, '0', AltKey},
        {ids::ShowSlides, VK_F3},
        {ids::SearchFiles, 'F', ControlKey},
        {ids::GoBack, VK_LEFT, AltKey},
        {ids::GoForward, VK_RIGHT, AltKey},
        {ids::MakeAlbum, VK_F7},
        {ids::MakeFolder, VK_F6},
        {ids::HelpContents, VK_F1},
    };
    // Workspace ids are consecutive: i = 0 pairs Alt+1 with FirstWorkspaceCommand, i = 8 pairs
    // Alt+9 with FirstWorkspaceCommand + 8.
    for (int i = 0; i < 9; ++i)
        all.push_back({FirstWorkspaceCommand + UINT(i), '1' + i, AltKey});
    return all;
}
