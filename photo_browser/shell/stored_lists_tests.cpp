// Tests of workspaces, favourites, keywords, the command line and device messages.
#include <sys/resource.h>

#include <csignal>
#include <gmock/gmock.h>

#include "Platform_pictures_ids.h"
#include "imaging/core/keywords.h"
#include "interface/own_messages.h"
#include "photo_browser/base/app_context.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/favorites.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/base/test_program.h"
#include "photo_browser/shell/command_line.h"
#include "photo_browser/shell/device_window.h"
#include "photo_browser/shell/favorite_dialogs.h"
#include "photo_browser/shell/keywords.h"
#include "photo_browser/shell/open_service.h"
#include "photo_browser/shell/workspaces.h"
#include "platform/base/file.h"
#include "platform/base/test_folder.h"
#include "platform/desktop/memory_host.h"
#include "platform/shell/volume_notices.h"
#include "platform/windows/menu.h"

// Checks that each workspace keeps its own data while others are added and deleted, and that the
// menu stays within its range of ids.
TEST(Workspaces, KeepTheirDataWhenOthersGo) {
    const TestProgram program;
    std::string second;
    for (const char* name : {"One", "Two", "Three"}) {
        const std::string section = AddWorkspace(name);
        // The first letter of the name serves as the data. "Two" and "Three" both store 'T', so
        // the section of "Two", the first of them, is kept separately to look at it after the
        // deletion.
        SettingsWriteInt(section, "number", name[0]);
        if (*name == 'T' && second.empty()) second = section;
    }
    // Index 1 is "Two". "Three" then moves up to index 1, but must still point to the section it
    // got when it was added.
    DeleteWorkspace(1);
    std::vector<Workspace> all = LoadWorkspaces();
    ASSERT_EQ(all.size(), 2u);
    EXPECT_EQ(all[1].name, "Three");
    EXPECT_EQ(SettingsReadInt(all[1].section, "number", 0), 'T');
    EXPECT_EQ(SettingsReadInt(second, "number", 0), 0);
    // Two workspaces are left, so a key made from their number would be "Workspace2", which
    // "Three" still uses. The stored counter is already at 3 and gives a new key.
    EXPECT_NE(AddWorkspace("Four"), all[1].section);

    // If a workspace has lost its section, deleting it mustn't delete the data of others.
    SettingsWriteString("Workspaces1\\Manager\\0", "keyName", "");
    // Removes "One", whose key was just blanked, so that "Three" becomes the first entry and must
    // still have its 'T'.
    DeleteWorkspace(0);
    EXPECT_EQ(SettingsReadInt(LoadWorkspaces()[0].section, "number", 0), 'T');

    // With "Three" and "Four" this makes 122 workspaces, more than the 100 command ids reserved
    // for them.
    for (int i = 0; i < 120; ++i)
        AddWorkspace("More");
    const HMENU menu = CreatePopupMenu(), list = CreatePopupMenu();
    // The list must be the sixth submenu, because BuildWorkspacesMenu looks for it at position 5;
    // the other five only fill the places before it.
    for (int i = 0; i < 6; ++i)
        AppendMenu(menu, MF_POPUP, uintptr_t(i == 5 ? list : CreatePopupMenu()), "sub");
    AppendMenu(list, MF_STRING, 1, "Save");
    BuildWorkspacesMenu(menu);
    EXPECT_EQ(GetMenuItemCount(list), 102); // further ids belong to other commands
    // "Save" is at position 0 and the separator at 1, so the workspaces begin at 2. Position 11 is
    // the tenth workspace, the first one without a shortcut. The total of 102 is 100 workspaces
    // and these two items.
    EXPECT_EQ(GetMenuString(list, 2, MF_BYPOSITION), "Three\tAlt+1");
    EXPECT_EQ(GetMenuString(list, 11, MF_BYPOSITION), "More");
    // Also destroys the submenus, including the list, as they are attached to this menu.
    DestroyMenu(menu);
}

TEST(Favourites, AllComeBack) {
    CFavoritesList& list = CFavoritesList::shared();
    list.RemoveAll();
    for (int i = 0; i < 150; ++i)
        list.append({"name" + std::to_string(i), "/folder"});
    SaveFavorites();
    LoadFavorites();
    ASSERT_EQ(list.size(), 150u);
    EXPECT_EQ(list.GetLast()->item.name, "name149");
    // The first move gives name149, name0, name1 and so on; the second takes name0 from position 1
    // to the end. So name1 is second and name0 last.
    list.Move(149, 0);
    list.Move(1, 149);
    EXPECT_EQ(list.at(0)->item.name + list.at(1)->item.name + list.at(149)->item.name, "name149name1name0");
    list.RemoveAll();
    EXPECT_EQ(ProposeFavoriteName("/home/anna/Lake"), "Lake");
    // The root has no last part that could serve as a name, so the whole path is proposed.
    EXPECT_EQ(ProposeFavoriteName("/"), "/");
}

// Both lists are merged on saving: what this program changed since it last read or wrote the
// settings is combined with what is stored there now. Changes of either side must survive,
// deletions too.
TEST(Favourites, AndKeywordsOfAnotherRunningProgramStay) {
    CFavoritesList& list = CFavoritesList::shared();
    SettingsDeleteKeyTree("Favorites");
    LoadFavorites();
    for (const char* name : {"gone here", "both", "gone there"})
        list.append({name, "/folder"});
    SaveFavorites();
    // Overwrites the third entry, so that for this program "gone there" was deleted and "new
    // there" added by someone else.
    SettingsWriteString("Favorites\\2", "name", "new there"); // as another running program would do
    // "gone here" is still stored when the list is saved, so only the comparison with the earlier
    // state shows that it was deleted here and isn't new there.
    list.remove(list.at(0));
    list.append({"new here", "/folder"});
    SaveFavorites();
    LoadFavorites();
    std::string names;
    list.forEach([&](const Favorite& each) { names += each.name + ";"; });
    EXPECT_EQ(names, "both;new here;new there;");
    list.RemoveAll();
    SaveFavorites();

    // The arguments are the own list, the earlier common list and the stored one. Here "Family"
    // was removed on the own side, "Sea" was added there and "Snow" was added in the settings. In
    // the next line it is the stored list that lacks "Family", and it goes as well.
    EXPECT_EQ(MergeKeywords("Lake;Sea", "Family;Lake", "Family;Lake;Snow"), "Lake;Sea;Snow");
    EXPECT_EQ(MergeKeywords("Family;Lake;Sea", "Family;Lake", "Lake"), "Lake;Sea");
    const auto write = [](const char* keywords) { SettingsWriteString("Preferences", "Keywords", keywords); };
    write("Lake");
    ASSERT_TRUE(LoadKeywords());
    int& set = GetApplicationState().keywords;
    KblAddKeyword(set, "Sea");
    SaveKeywords();
    write("Lake;Sea;Snow"); // as another running program would do
    KblAddKeyword(set, "Sun");
    SaveKeywords();
    // The own keywords come first in their order; those added by the other program follow.
    EXPECT_EQ(SettingsReadString("Preferences", "Keywords"), "Lake;Sea;Sun;Snow");
    // "Sea" wasn't in the list that was loaded at first. Its removal is recognised only if each
    // save also renews the state for comparison; otherwise the stored "Sea" would look like an
    // addition of another program and come back.
    KblRemoveKeyword(set, "Sea");
    SaveKeywords();
    EXPECT_EQ(SettingsReadString("Preferences", "Keywords"), "Lake;Sun;Snow") << "removed in a later dialog";
    KblDeleteKeywordSet(set);
}

// Makes writing fail once, for the preferences and for a favourite, and checks that both are kept
// in memory, that the user is told, and that a later save writes them.
TEST(Favourites, AndPreferencesThatCouldNotBeWrittenAreWrittenWithTheNextSave) {
    const TestProgram program;
    MemoryHost& desktop = memoryHost();
    SettingsDeleteKeyTree("Favorites");
    LoadFavorites();
    CAppContext context;
    context.LoadPreferences();
    // Switches to a value that differs from the loaded one, so that the last check fails if the
    // change was lost.
    context.SetThumbSkin(!context.GetThumbSkin());
    const int wanted = context.GetThumbSkin();
    const auto addFavorite = [&](const char* path) {
        // The key press is queued before the dialog opens, because DoModal returns only when the
        // dialog is closed.
        desktop.later([&] { desktop.press(VK_RETURN); });
        CFavoriteEditDialog(nullptr, path).DoModal();
    };
    // Writing beyond the size limit raises this signal, which ends the process by default. When it
    // is ignored, the write just fails with an error.
    signal(SIGXFSZ, SIG_IGN);
    rlimit all;
    getrlimit(RLIMIT_FSIZE, &all);
    // Only the soft limit is lowered to 10 bytes. The hard limit stays, as a process without
    // privileges couldn't raise it again.
    const rlimit little{10, all.rlim_max}; // simulates a full disk
    setrlimit(RLIMIT_FSIZE, &little);
    context.SavePreferences();
    std::string told;
    // The first queued step confirms the edit dialog; the second meets the warning that follows
    // the failed save, reads its text and closes it.
    desktop.later([&] { desktop.press(VK_RETURN); });
    desktop.later([&] {
        told = GetDlgItemText(GetActiveWindow(), Platform_ids::WarningSign);
        desktop.press(VK_RETURN);
    });
    CFavoriteEditDialog(nullptr, "/first").DoModal();
    // The limit holds for the whole process, so it is lifted before anything else has to be
    // written.
    setrlimit(RLIMIT_FSIZE, &all);
    EXPECT_TRUE(told.starts_with("The settings couldn't be saved.")) << told;
    addFavorite("/second");
    context.SavePreferences();
    LoadFavorites();
    // The list was read again from the settings, so "/first" must have been written together with
    // "/second".
    EXPECT_EQ(CFavoritesList::shared().size(), 2u);
    context.LoadPreferences();
    EXPECT_EQ(context.GetThumbSkin(), wanted);
    CFavoritesList::shared().RemoveAll();
    SaveFavorites();
}

TEST(CommandLine, SwitchesAreWholeArguments) {
    const TestFolder folder;
    const std::string file = folder.path + "/a b.jpg";
    ASSERT_TRUE(File::open(file, FileMode::create) && File::open(folder.path + "/c.jpg", FileMode::create));
    struct Case {
        std::vector<std::string> arguments;
        CommandLine::Wish wish;
        std::string path, browsePath;
    };
    // "/b" is a switch only as a whole argument: "/build/a.jpg" begins with the same letters but
    // is a path. Two files lead to browsing, with the first one as the path. Of two browse
    // switches the last one counts, whether in capitals or not, and it leaves the wish to edit the
    // file unchanged.
    const Case cases[] = {
        {{}, CommandLine::Nothing, ""},
        {{"/b", folder.path}, CommandLine::Browse, folder.path},
        {{"--edit", file}, CommandLine::Edit, file},
        {{folder.path}, CommandLine::Browse, folder.path},
        {{folder.path + "/a", "b.jpg"}, CommandLine::Edit, file}, // a path with a space that wasn't quoted
        {{"\"" + file + "\""}, CommandLine::Edit, file},
        {{"/build/a.jpg"}, CommandLine::Edit, "/build/a.jpg"},
        {{file, folder.path + "/c.jpg"}, CommandLine::Browse, file},
        {{"/browse:/x", file, "/BROWSE:/y"}, CommandLine::Edit, file, "/y"},
    };
    for (const Case& each : cases) {
        const CommandLine line = CommandLine::parse(each.arguments);
        // The difference of the pointers is the index of the case, shown if the check fails.
        EXPECT_EQ(line.wish, each.wish) << &each - cases;
        EXPECT_EQ(line.path, each.path);
        EXPECT_EQ(line.browsePath, each.browsePath);
    }
}

TEST(OpenService, UnderstandsWhatOtherStartsSend) {
    // Joins message and path into one text for comparison; a request that was refused gives an
    // empty text.
    const auto parsed = [](const std::string& text) {
        const auto request = OpenService::Parse(text);
        return request ? std::to_string(request->message) + " " + request->path : "";
    };
    // Quotes inside the path are kept; only the outer pair is removed. Folders to browse get a
    // final slash unless they have one. A command without a path and an unknown command are
    // refused.
    EXPECT_EQ(parsed("[Open][\"/a \"b\".jpg\"]"), std::to_string(MSG_OPEN_PATH) + " /a \"b\".jpg");
    EXPECT_EQ(parsed("[Browse][\"/photos\"]"), std::to_string(MSG_BROWSE_PATH) + " /photos/");
    EXPECT_EQ(parsed("[BrowseNew][\"/photos/\"]"), std::to_string(MSG_BROWSE_PATH_IN_NEW) + " /photos/");
    EXPECT_EQ(parsed("[Browse]"), "");
    EXPECT_EQ(parsed("[Delete][\"/photos\"]"), "");
}

TEST(Devices, EachVolumeIsToldOnce) {
    memoryHost();
    std::vector<std::string> told;
    // The callback needs the window that is constructed with it, so it reaches it through this
    // pointer, which is set before the first message is sent.
    DeviceWindow* window = nullptr;
    const auto say = [&](WPARAM event, const std::string& path = {}) {
        DEV_BROADCAST_VOLUME volume{.path = path};
        // SendMessage returns only after the message was handled, so the local structure lives
        // long enough. Without a path there is no volume to pass.
        SendMessage(*window, WM_DEVICECHANGE, event, path.empty() ? 0 : LPARAM(&volume));
    };
    DeviceWindow devices([&](const std::string& volume) {
        told.push_back(volume);
        // Sends further messages while the first volume is still being reported, as happens when a
        // callback shows a dialog. The new volume must be told afterwards, and the first one not
        // again.
        if (volume != "/media/disk") return;
        say(DBT_DEVICEARRIVAL, "/media/during its dialog");
        say(DBT_DEVNODES_CHANGED);
    });
    window = &devices;
    const auto change = [&](WPARAM event, const std::string& path) {
        told.clear();
        say(event, path);
        // The second, identical notice must add nothing to the list.
        say(DBT_DEVNODES_CHANGED);
        say(DBT_DEVNODES_CHANGED);
        return told;
    };
    using testing::ElementsAre;
    EXPECT_THAT(change(DBT_DEVICEARRIVAL, "/media/disk"), ElementsAre("/media/disk", "/media/during its dialog"));
    // In the second round the card arrives after its removal, but the stick without one; both are
    // expected once for each arrival. The removal itself reports nothing.
    for (int times = 0; times < 2; ++times) { // the first disk stays connected
        EXPECT_THAT(change(DBT_DEVICEARRIVAL, "/media/card"), ElementsAre("/media/card"));
        EXPECT_THAT(change(DBT_DEVICEARRIVAL, "/media/stick"), ElementsAre("/media/stick"));
        EXPECT_THAT(change(DBT_DEVICEREMOVECOMPLETE, "/media/card"), ElementsAre());
    }
}
