// Menus, icons and associations, as the user and the desktop see them.
#include "platform/shell/context_menu.h"

#include <gtest/gtest.h>

#include "Platform_shell_ids.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"
#include "platform/base/thread.h"
#include "platform/shell/associations.h"
#include "platform/shell/file_kinds.h"
#include "platform/shell/file_types.h"
#include "platform/shell/special_folders.h"
#include "platform/shell/trash.h"
#include "platform/shell/tray_icon.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/icon.h"
#include "platform/windows/image_list.h"
#include "platform/windows/menu.h"
#include "platform/windows/test_window.h"
#include "platform/windows/theme.h"

namespace {
// Gives each test a folder with a picture and a shell script that poses as a program. Tests open
// files through the shell and then read what the script wrote down. `folder` must stay declared
// before `picture`, `program` and `entry`, because their initial values use its path.
class DesktopCommands : public testing::Test {
protected:
    // The script writes one argument per line to "asked.new" and renames that file at the end.
    // whatWasAsked() waits for the name "asked", so it can't read half a list.
    DesktopCommands() {
        (void)replaceFile(picture, "picture");
        // A program that writes its arguments to a file.
        (void)replaceFile(program, "#!/bin/sh\nprintf '%s\\n' \"$@\" > '" + folder.path + "/asked.new'\nmv '" +
                                       folder.path + "/asked.new' '" + folder.path + "/asked'\n");
        // Without the right to execute it, the script couldn't be started.
        std::filesystem::permissions(program, std::filesystem::perms::all);
    }
    // Runs also when an ASSERT has ended a test early, and after tests that registered nothing, so
    // the results are ignored. The choice for .jpg goes first, while the program it names is still
    // registered.
    ~DesktopCommands() override {
        (void)setProgramForExtension(".jpg", "");
        (void)unregisterProgram(entry.id);
    }

    // The program runs in its own process, so this polls for its answer: 6000 times 10 ms, about a
    // minute. After that it returns "nothing", which no real answer equals, since the script ends
    // its output with a line break.
    std::string whatWasAsked() const {
        for (int tries = 0; tries < 6000 && !fileExists(folder.path + "/asked"); ++tries)
            Sleep(10);
        std::string text = readTextFile(folder.path + "/asked").valueOr({"nothing"});
        // Otherwise the next call would return at once with this old answer.
        std::filesystem::remove(folder.path + "/asked");
        return text;
    }
    // createContextMenu() takes the folder and its items separately, so the parsed path is split
    // into its parent and its last part.
    Holder<IContextMenu> menuOf(const std::string& file) const {
        Holder<IContextMenu> menu;
        auto place = SHParseDisplayName(file);
        EXPECT_EQ(createContextMenu(place->parent(), {place->last()}, menu.out()), S_OK);
        return menu;
    }
    // Writes a picture only if the environment variable PICTURES names a folder, so ordinary runs
    // leave no files behind.
    void savePicture(HWND window, const std::string& name) {
        if (const char* pictures = std::getenv("PICTURES")) desktop.savePicture(window, path::join(pictures, name));
    }

    MemoryHost& desktop = memoryHost();
    TestWindow owner{"owner", {100, 100, 900, 700}};
    TestFolder folder;
    // These names contain what careless quoting or decoding would break: the byte E1, which isn't
    // valid UTF-8 here, and also spaces, a percent sign, quotes, a backslash and a dollar sign.
    std::string picture = folder.path + "/sk\xE1la 100%.jpg", program = folder.path + "/a \"pro\\gram\" for 5$";
    ProgramEntry entry{"test-program", "Test program", program, {".jpg", ".PNG", ".nobody-knows"}};
};
} // namespace

TEST_F(DesktopCommands, OpenFilesInTheProgramOfTheUser) {
    EXPECT_FALSE(isProgramRegistered(entry));
    ASSERT_TRUE(registerProgram(entry));
    EXPECT_TRUE(isProgramRegistered(entry));
    // Set as ".JPG" and read as ".jpg": the case of an extension must not matter.
    ASSERT_TRUE(setProgramForExtension(".JPG", entry.id));
    EXPECT_EQ(programForExtension(".jpg"), entry.id);
    // The entry lists this extension, but that isn't enough: a default program can't be set for an
    // extension of no known type.
    EXPECT_FALSE(setProgramForExtension(".nobody-knows", entry.id));

    // The second path is another spelling of the first. The program must get both in one start,
    // the "/./" removed, and the repeated file must not be dropped.
    ASSERT_TRUE(openFiles({picture, folder.path + "/./sk\xE1la 100%.jpg"}));
    EXPECT_EQ(whatWasAsked(), picture + "\n" + picture + "\n");
    EXPECT_EQ(menuOf(picture)->InvokeVerb(owner, "open"), S_OK);
    EXPECT_EQ(whatWasAsked(), picture + "\n");

    ASSERT_TRUE(setProgramForExtension(".jpg", ""));
    ASSERT_TRUE(unregisterProgram(entry.id));
    // Only inequality is checked, because the desktop may have another program for pictures.
    EXPECT_NE(programForExtension(".jpg"), entry.id);
    // The id stays the same, so the destructor removes this registration too.
    entry.program = folder.path + "/program";
    ASSERT_TRUE(registerProgram(entry));
    // A path without special characters must stand in the Exec line without quotes, directly
    // followed by a space.
    EXPECT_NE(readTextFile(path::join(userDataFolder(), "applications/" + entry.id + ".desktop"))
                  .valueOr({})
                  .find("\nExec=" + entry.program + " "),
              std::string::npos)
        << "xdg-open takes the first word as the program";
    // Local files, scripts, plain paths and the empty address must be refused. "httpx" shows that
    // comparing only the first four letters wouldn't do.
    for (const char* address : {"file:///etc/passwd", "javascript:alert(1)", "/usr/bin/env", "", "httpx://a"})
        EXPECT_FALSE(openLink(address)) << address;
}

TEST_F(DesktopCommands, StandInAMenuBesideOthers) {
    HMENU menu = CreatePopupMenu();
    AppendMenu(menu, MF_STRING, 5, "Own command");
    auto commands = menuOf(picture);
    // The menu has one command already, so position 1 is behind it. Ids start at 10, and on
    // success the result is the highest offset used plus 1, not just S_OK.
    HRESULT used = commands->QueryContextMenu(menu, 1, 10, 0x8000, CMF_EXPLORE);
    ASSERT_GE(used, 2);
    EXPECT_EQ(GetMenuItemID(menu, 0), 5u);
    EXPECT_EQ(GetMenuString(menu, 10, MF_BYCOMMAND), "Open in the def&ault program");
    EXPECT_EQ(GetMenuString(menu, UINT(GetMenuItemCount(menu)) - 1, MF_BYPOSITION), "Propert&ies");
    // With a result of 8, for example, the offsets are 0 to 7 and the last id is 10 + 8 - 1 = 17.
    // InvokeCommand() wants the offset, hence `last - 10` below.
    const auto last = UINT(GetMenuItemID(menu, GetMenuItemCount(menu) - 1));
    EXPECT_EQ(last, 10 + UINT(used) - 1);

    std::string shown;
    // Must be queued before InvokeCommand(), which returns only when the dialog is closed. The
    // callback runs while the dialog is open, and its Escape key ends the wait.
    desktop.later([&] {
        HWND dialog = GetActiveWindow();
        EnumChildWindows(dialog, [&](HWND child) {
            // The separator lets the checks below find a label together with the value that
            // follows it.
            shown += GetWindowText(child) + "|";
            return true;
        });
        savePicture(dialog, "properties.png");
        desktop.press(VK_ESCAPE);
    });
    EXPECT_EQ(commands->InvokeCommand(owner, last - 10), S_OK);
    EXPECT_NE(shown.find("Type|JPEG image|"), shown.npos) << shown;
    // The constructor wrote the word "picture", which has 7 bytes.
    EXPECT_NE(shown.find("Size|7 bytes|"), shown.npos) << shown;
    EXPECT_EQ(commands->InvokeCommand(owner, 500), E_INVALIDARG);
    // Without an action from setVerb(), this verb isn't implemented. The same menu object must
    // notice the action that is set afterwards.
    EXPECT_EQ(commands->InvokeVerb(owner, "find"), E_NOTIMPL);
    std::vector<std::string> searched;
    setVerb("find", [&](HWND, const std::vector<std::string>& paths) {
        searched = paths;
        return S_OK;
    });
    EXPECT_EQ(commands->InvokeVerb(owner, "find"), S_OK);
    EXPECT_EQ(searched, std::vector{picture});
    // The action refers to the local variable `searched`, so it must not stay registered after
    // this test.
    setVerb("find", {});
    DestroyMenu(menu);

    // The picture gets two companions: a file with its name plus ".exif", and a sound whose name
    // is the content of that file.
    const std::string texts = picture + ".exif", sound = folder.path + "/said of it.wav";
    ASSERT_TRUE(replaceFile(texts, "said of it.wav") && replaceFile(sound, "a sound"));
    // Finds the sound's name in the ".exif" file beside `place`. It returns an empty name if
    // `thrown` doesn't exist.
    setSoundNameReader([](const std::string& thrown, const std::string& place) -> std::optional<std::string> {
        return fileExists(thrown) ? readTextFile(place + ".exif").valueOr("") : "";
    });
    auto thrown = moveToTrash(picture);
    ASSERT_TRUE(thrown && moveToTrash(texts) && moveToTrash(sound));
    menu = CreatePopupMenu();
    commands = menuOf(thrown->stored);
    commands->QueryContextMenu(menu, 0, 1, 100, CMF_NORMAL);
    EXPECT_EQ(GetMenuString(menu, 1, MF_BYCOMMAND), "Put bac&k");
    // Ids start at 1 here, so "Put back" with id 1 has offset 0. Only the picture was selected,
    // but both companions must return with it.
    EXPECT_EQ(commands->InvokeCommand(owner, 0), S_OK);
    EXPECT_TRUE(fileExists(picture) && fileExists(texts) && fileExists(sound));

    thrown = moveToTrash(picture);
    ASSERT_TRUE(thrown && moveToTrash(texts) && moveToTrash(sound));
    // Now other files take the places of both companions while these are in the trash. Putting the
    // picture back must leave the new files alone and tell which companions couldn't return.
    ASSERT_TRUE(replaceFile(texts, "another's") && replaceFile(sound, "another's"));
    commands = menuOf(thrown->stored);
    commands->QueryContextMenu(menu, 0, 1, 100, CMF_NORMAL);
    std::string told;
    // While the active window still has a progress bar, this queues itself again and waits for the
    // message. It is a std::function because a lambda can't name itself.
    const std::function<void()> hear = [&] {
        HWND message = GetActiveWindow();
        if (GetDlgItem(message, Platform_ids::ProgressBar)) return desktop.later(hear);
        EnumChildWindows(message, [&](HWND child) {
            told += GetWindowText(child);
            return true;
        });
        // Closes the message, so that InvokeCommand() can return.
        desktop.press(VK_RETURN);
    };
    desktop.later(hear);
    // The command reports a failure although the picture itself is back, because its companions
    // are not.
    EXPECT_EQ(commands->InvokeCommand(owner, 0), E_FAIL);
    EXPECT_TRUE(fileExists(picture));
    EXPECT_EQ(readTextFile(texts).valueOr("") + readTextFile(sound).valueOr(""), "another'sanother's");
    for (const char* left : {".exif: something else", "said of it.wav: something else"})
        EXPECT_NE(told.find(left), told.npos) << told;
    // The reader is set for the whole process, so other tests would get it too.
    setSoundNameReader(nullptr);
    DestroyMenu(menu);
}

TEST_F(DesktopCommands, ChangeTheWallpaper) {
    // Settings in memory, with the schema that GNOME uses.
    ASSERT_TRUE(replaceFile(folder.path + "/background.gschema.xml", R"(<schemalist>
      <enum id="options"><value nick="none" value="0"/><value nick="centered" value="1"/>
        <value nick="wallpaper" value="2"/><value nick="stretched" value="3"/><value nick="zoom" value="4"/></enum>
      <schema id="org.gnome.desktop.background" path="/org/gnome/desktop/background/">
        <key name="picture-uri" type="s"><default>'file:///usr/share/a%20b.jpg'</default></key>
        <key name="picture-options" enum="options"><default>'zoom'</default></key>
      </schema></schemalist>)"));
    ASSERT_EQ(std::system(("glib-compile-schemas " + folder.path).c_str()), 0);
    // GLib chooses its schemas and its backend once, at their first use. These variables must
    // therefore be set before the first call of wallpaper().
    setenv("GSETTINGS_SCHEMA_DIR", folder.path.c_str(), 1);
    setenv("GSETTINGS_BACKEND", "memory", 1);
    setenv("XDG_CURRENT_DESKTOP", "ubuntu:GNOME", 1);
    // Comes from the default in the schema above, with "%20" decoded to a space.
    EXPECT_EQ(wallpaper(), "/usr/share/a b.jpg");
    ASSERT_TRUE(setWallpaper(picture, WallpaperStyle::tiled));
    // The variable may list several names, separated by colons. The picture was set once, under
    // the first value, and must be found under each of them.
    for (const char* desktop : {"ubuntu:GNOME", "Budgie", "Pantheon", "Unity:Unity7:ubuntu"}) { // share the settings
        setenv("XDG_CURRENT_DESKTOP", desktop, 1);
        EXPECT_EQ(wallpaper(), picture) << desktop;
    }
    // A picture without a full path is refused, while the empty path below removes the wallpaper.
    EXPECT_FALSE(setWallpaper("no full path.bmp"));
    ASSERT_TRUE(setWallpaper(""));
    EXPECT_EQ(wallpaper(), "");

    // Other desktops change their wallpaper through programs. These replacements write down their arguments.
    const std::string programs = folder.path + "/bin/", heard = folder.path + "/heard";
    ASSERT_TRUE(createFolder(programs));
    // The scripts append, so the arguments of several calls end up in one line, each followed by a
    // space. `listing` answers "-c xfce4-desktop -l", where -l is the third argument, with two
    // properties. Only "last-image" holds a picture.
    const std::string common = "#!/bin/sh\nprintf '%s ' \"$@\" >> " + heard + "\n",
                      listing = "[ $3 != -l ] || printf '/backdrop/a/last-image\\n/backdrop/a/color\\n'\n";
    for (const char* name : {"xfconf-query", "pcmanfm", "pcmanfm-qt", "plasma-apply-wallpaperimage"}) {
        // Only xfconf-query starts with "x", so only this script also answers with the list.
        ASSERT_TRUE(replaceFile(programs + name, common + (name[0] == 'x' ? listing : "")));
        ASSERT_EQ(chmod((programs + name).c_str(), 0755), 0);
    }
    // The names expected for the copies: "x.jpg" becomes "x.1.jpg" and, at the next change,
    // "x.2.jpg".
    const std::string usualPath = std::getenv("PATH"), first = path::withExtension(picture, ".1.jpg"),
                      second = path::withExtension(picture, ".2.jpg");
    const std::string xfce = "-c xfce4-desktop ", manager = "--set-wallpaper=" + first + " --wallpaper-mode=tile ";
    // For XFCE, three calls are expected: one lists the properties, one sets the picture, one sets
    // the style. The property "color" must get no call.
    const std::pair<const char*, std::string> desktops[] = {
        {"XFCE", xfce + "-l " + xfce + "-p /backdrop/a/last-image -s " + first + " " + xfce +
                     "-p /backdrop/a/image-style -n -t int -s 2 "},
        {"KDE", first + " "},
        {"LXDE", manager},
        {"LXQt", manager},
        {"sway", ""}, // no program is called
    };
    for (const auto& [desktop, expected] : desktops) {
        setenv("XDG_CURRENT_DESKTOP", desktop, 1);
        // The scripts' folder comes first, so that they are found before real programs with the
        // same names.
        setenv("PATH", (programs + ":" + usualPath).c_str(), 1);
        // Each desktop must start without old copies and notes, or the numbers in the names and
        // the recorded arguments wouldn't match.
        for (const std::string& old : {heard, first, second})
            (void)deleteFile(old);
        EXPECT_EQ(bool(setWallpaper(picture, WallpaperStyle::tiled)), !expected.empty()) << desktop;
        EXPECT_EQ(readTextFile(heard).valueOr({}), expected) << desktop;
        // The copy gets another name, because these desktops ignore a new picture with the old name.
        (void)setWallpaper(picture);
        EXPECT_EQ(readTextFile(heard).valueOr({}).find(second) != std::string::npos, !expected.empty()) << desktop;
        // Now none of the programs can be found, and this must be reported as a failure.
        setenv("PATH", "/nowhere", 1);
        EXPECT_FALSE(setWallpaper(picture)) << desktop;
    }
    setenv("PATH", usualPath.c_str(), 1);
}

TEST_F(DesktopCommands, EveryKindHasAnIcon) {
    SHFILEINFO info;
    ASSERT_TRUE(SHGetFileInfo(picture, &info, SHGFI_SYSICONINDEX | SHGFI_TYPENAME | SHGFI_DISPLAYNAME));
    // The byte E1 is replaced by U+FFFD, which is EF BF BD in UTF-8. The real path keeps its byte.
    EXPECT_EQ(info.szDisplayName, "sk\xEF\xBF\xBDla 100%.jpg");
    EXPECT_EQ(info.iIcon, int(FileIcon::Picture));
    EXPECT_FALSE(SHGetFileInfo(folder.path + "/missing", &info, SHGFI_TYPENAME));
    // Extensions count in either case. An unknown one is shown in capitals, and a name without one
    // is just "File".
    struct {
        const char* name;
        const char* type;
        FileIcon icon;
    } kinds[] = {{"a.JPEG", "JPEG image", FileIcon::Picture},
                 {"a.mp3", "MP3 audio", FileIcon::Sound},
                 {"a.txt", "Plain text document", FileIcon::Text},
                 {"a.zip", "Zip archive", FileIcon::Archive},
                 {"a.mov", "QuickTime video", FileIcon::Film},
                 {"a.nobody-knows", "NOBODY-KNOWS file", FileIcon::File},
                 {"a", "File", FileIcon::File}};
    for (const auto& kind : kinds) {
        EXPECT_EQ(kindOfName(kind.name).typeName, kind.type);
        EXPECT_EQ(int(kindOfName(kind.name).icon), int(kind.icon)) << kind.name;
    }

    const Theme before = theme();
    for (bool large : {false, true}) {
        HIMAGELIST list = systemImageList(large);
        // The values of FileIcon are the indexes in the list, so the list must have exactly one
        // image for each.
        ASSERT_EQ(ImageList_GetImageCount(list), int(FileIcon::Count));
        HBITMAP bitmap = bitmapFromPixels(createPixels({40, 40, 32, true}));
        HDC dc = CreateCompatibleDC(nullptr);
        HBITMAP old = SelectObject(dc, bitmap);
        for (int i = 0; i < int(FileIcon::Count); ++i) {
            // Clears the last icon, which could otherwise pass the check for an empty one.
            FillSolidRect(dc, {0, 0, 40, 40}, 0);
            EXPECT_TRUE(ImageList_Draw(list, i, dc, 0, 0));
            Pixels drawn = pixelsOfBitmap(bitmap);
            EXPECT_TRUE(
                std::any_of(drawn->bits, drawn->bits + drawn->byteCount(), [](uint8_t byte) { return byte > 100; }))
                << "icon " << i;
        }
        setTheme(lightTheme());
        EXPECT_EQ(systemImageList(large), list); // the same list, redrawn in other colours
        FillSolidRect(dc, {0, 0, 40, 40}, 0);
        ImageList_Draw(list, int(FileIcon::Folder), dc, 0, 0);
        // This point lies inside the folder's shape, at about the same relative place in both
        // sizes.
        EXPECT_EQ(GetPixel(dc, large ? 16 : 8, large ? 18 : 9), themeColor(Color::Folder));
        setTheme(before);
        // GDI can't delete a bitmap while it is selected into a device context.
        SelectObject(dc, old);
        DeleteDC(dc);
        DeleteObject(bitmap);
    }
}

TEST_F(DesktopCommands, TrayIconsTellTheirWindow) {
    std::vector<std::pair<WPARAM, LPARAM>> heard;
    // Notes only the message that the icon below is registered with, and leaves all others
    // unanswered.
    owner.answer = [&](UINT message, WPARAM wParam, LPARAM lParam) -> std::optional<LRESULT> {
        if (message != 0x530) return std::nullopt;
        heard.emplace_back(wParam, lParam);
        return 0;
    };
    NOTIFYICONDATA data{owner, 7, NIF_MESSAGE | NIF_ICON | NIF_TIP, 0x530, CreateIcon(createPixels({16, 16, 32, true})),
                        "Tip"};
    // An icon can't be changed before it is added, nor added twice.
    EXPECT_FALSE(Shell_NotifyIcon(NIM_MODIFY, data));
    ASSERT_TRUE(Shell_NotifyIcon(NIM_ADD, data));
    EXPECT_FALSE(Shell_NotifyIcon(NIM_ADD, data));
    DestroyIcon(data.hIcon);
    // The first argument is the tray's own number for the icon, while the window hears its id 7.
    // Button 2 gives a right press and release, the double click a left double click and release,
    // and the unknown number 99 nothing.
    hostClient().trayClicked(1, 2, false, {});
    hostClient().trayClicked(1, 1, true, {});
    hostClient().trayClicked(99, 1, false, {});
    desktop.pump();
    EXPECT_EQ(heard, (std::vector<std::pair<WPARAM, LPARAM>>{
                         {7, WM_RBUTTONDOWN}, {7, WM_RBUTTONUP}, {7, WM_LBUTTONDBLCLK}, {7, WM_LBUTTONUP}}));
    EXPECT_TRUE(Shell_NotifyIcon(NIM_DELETE, data));
    EXPECT_FALSE(Shell_NotifyIcon(NIM_DELETE, data));
}
