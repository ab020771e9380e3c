/*
 * Keeps a numbered list of workspaces in the settings, where each entry holds a name and the key
 * of a separate section with the data. Positions in the list change when an entry is deleted, but
 * keys don't, so data never has to be moved. The menu and its commands use the position, counted
 * from the first workspace id.
 */
#include "photo_browser/shell/workspaces.h"

#include <algorithm>
#include <fmt/format.h>

#include "KPX5Res_main_frame_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/settings.h"
#include "platform/base/settings_store.h"
#include "platform/windows/menu.h"

namespace {
constexpr const char *root = "Workspaces1", *manager = "Workspaces1\\Manager";
constexpr int mostEntries = 10'000; // limits the time for reading a list with a damaged count
constexpr int workspacesPosition = 5, firstItem = 2, withShortcut = 9;

std::string entrySection(size_t index) { return fmt::format("{}\\{}", manager, index); }
std::string keyName(size_t index) { return SettingsReadString(entrySection(index), "keyName"); }

// The lower limit matters as well: a negative count would turn into a huge size_t.
size_t count() { return size_t(SettingsReadInt(manager, "count", 0, 0, mostEntries)); }

void writeEntry(size_t index, const std::string& name, const std::string& key) {
    SettingsWriteString(entrySection(index), "name", name);
    SettingsWriteString(entrySection(index), "keyName", key);
}
} // namespace

std::vector<Workspace> LoadWorkspaces() {
    std::vector<Workspace> all(count());
    for (size_t i = 0; i < all.size(); ++i) {
        // Without a key the section is left empty, as a path built from it would point at the root
        // that all workspaces share.
        const std::string key = keyName(i);
        all[i] = {SettingsReadString(entrySection(i), "name"), key.empty() ? "" : fmt::format("{}\\{}", root, key)};
    }
    return all;
}

std::string AddWorkspace(const std::string& name) {
    // Entry, count and counter belong together, so they are written as one batch.
    const SettingsStore::Batch together(SettingsStore::shared());
    const int number = SettingsReadInt(manager, "unique", 0);
    const size_t index = count();
    const std::string key = fmt::format("Workspace{}", number);
    writeEntry(index, name, key);
    SettingsWriteInt(manager, "count", int(index) + 1);
    SettingsWriteInt(manager, "unique", number + 1); // names are never reused, even after a workspace was deleted
    return fmt::format("{}\\{}", root, key);
}

// Entries are numbered without gaps, so the whole list is read, deleted and written again without
// the chosen one. With three entries, deleting index 1 makes the former entry 2 the new entry 1,
// with its key unchanged.
void DeleteWorkspace(size_t index) {
    struct Entry {
        std::string name, key;
    };
    std::vector<Entry> all(count());
    if (index >= all.size()) return;
    for (size_t i = 0; i < all.size(); ++i)
        all[i] = {SettingsReadString(entrySection(i), "name"), keyName(i)};
    // Must be read before the manager section is deleted, or the counter would start again at 0
    // and give out keys that are still in use.
    const int number = SettingsReadInt(manager, "unique", 0);

    const SettingsStore::Batch together(SettingsStore::shared());
    // An empty key would delete the section of all workspaces.
    if (const std::string& key = all[index].key; !key.empty()) SettingsDeleteKeyTree(fmt::format("{}\\{}", root, key));
    SettingsDeleteKeyTree(manager);
    all.erase(all.begin() + ptrdiff_t(index));
    SettingsWriteInt(manager, "count", int(all.size()));
    SettingsWriteInt(manager, "unique", number);
    for (size_t i = 0; i < all.size(); ++i)
        writeEntry(i, all[i].name, all[i].key);
}

void BuildWorkspacesMenu(HMENU menu) {
    const HMENU workspaces = GetSubMenu(menu, workspacesPosition);
    const std::vector<Workspace> all = LoadWorkspaces();
    if (!workspaces || all.empty()) return;
    // Goes in after the first item of the submenu, so that the workspaces follow from position 2.
    InsertMenu(workspaces, firstItem - 1, MF_SEPARATOR | MF_BYPOSITION, 0);
    // 1623 - 1524 + 1 = 100 ids; one more would be the first browser command.
    const size_t shown = std::min<size_t>(all.size(), LastWorkspaceCommand - FirstWorkspaceCommand + 1);
    for (size_t i = 0; i < shown; ++i) {
        std::string text = MenuText(all[i].name);
        // Only the first nine get a shortcut, one for each digit from 1 to 9. The tab puts it into
        // the right column of the menu.
        if (i < withShortcut) text += fmt::format("\t{}+{}", GetAppText(KPX5Res_ids::AltKeyName), i + 1);
        InsertMenu(workspaces, UINT(i + firstItem), MF_STRING | MF_BYPOSITION, FirstWorkspaceCommand + i, text);
    }
}
