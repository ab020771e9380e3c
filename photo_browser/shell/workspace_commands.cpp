// Commands that save, restore and delete workspaces.
#include "KPX5Res_main_frame_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/docking/placement_memory.h"
#include "photo_browser/shell/main_frame.h"
#include "photo_browser/shell/workspace_dialogs.h"
#include "photo_browser/shell/workspaces.h"
#include "platform/base/settings_store.h"

namespace ids = KPX5Res_ids;

namespace {
// Proposes a name with the next number, such as 3 if there are two workspaces; the number is only
// part of the proposal, and the user can change it.
void save(CMainFrame& frame) {
    const size_t count = LoadWorkspaces().size();
    CWorkspaceNameDialog dialog(frame, GetAppText(ids::WorkspaceName) + " " + std::to_string(count + 1));
    {
        // The scope ends with the dialog, before the arrangement of the frame is saved.
        const ModalScope modal(frame);
        if (dialog.DoModal() != IDOK) return;
    }
    WriteSettings(frame, [&] {
        const SettingsStore::Batch together(SettingsStore::shared()); // both are written or none
        // AddWorkspace runs first and returns the new section, into which the frame then writes
        // its arrangement.
        frame.SaveArrangement(AddWorkspace(dialog.name));
    });
}

void remove(CMainFrame& frame) {
    CWorkspaceChooseDialog dialog(frame);
    const ModalScope modal(frame);
    // The choice stays negative if there was nothing to select; converted to size_t it would
    // become a huge index.
    if (dialog.DoModal() != IDOK || dialog.chosen < 0) return;
    WriteSettings(frame, [&] { DeleteWorkspace(size_t(dialog.chosen)); });
}

// Replaces the open panes by those of a stored workspace. The order matters: places are remembered
// while the panes still exist, and restored only when the new layout is there.
void apply(CMainFrame& frame, size_t index) {
    const std::vector<Workspace> all = LoadWorkspaces();
    // Commands exist for all 100 ids, however few workspaces are stored, so the index can lie
    // beyond the list.
    if (index >= all.size()) return;
    GallerySite& galleries = frame.GetGalleries();
    galleries.RememberPlaces();
    const PlacesBeforeClosing before;
    if (!galleries.CloseAll() || all[index].section.empty()) return;
    frame.RestoreArrangement(all[index].section);
    // The pane that had the focus was closed.
    if (const BrowserPane* browser = frame.GetContext().GetActiveBrowser()) SetFocus(browser->PaneWindow());
    before.Restore(galleries.bar.GetLayout());
    galleries.RememberPlaces();
}

CommandFamily<CMainFrame>::Commands workspaceCommands() {
    CommandFamily<CMainFrame>::Commands all{
        {.id = ids::SaveWorkspace, .run = save},
        {.id = ids::DeleteWorkspace, .run = remove, .canRun = [](CMainFrame&) { return !LoadWorkspaces().empty(); }},
    };
    // Each command keeps its own copy of the id: 1524 applies the workspace with index 0, 1623 the
    // one with index 99.
    for (UINT id = FirstWorkspaceCommand; id <= LastWorkspaceCommand; ++id)
        all.push_back({id, [id](CMainFrame& frame) { apply(frame, id - FirstWorkspaceCommand); }});
    return all;
}

const CommandFamily<CMainFrame> workspaces(workspaceCommands());
} // namespace
