// Runs the whole program on a desktop in memory.
#include <gtest/gtest.h>

#include <future>
#include <utility>

#include "KPX5Res_about_ids.h"
#include "KPX5Res_favorites_ids.h"
#include "KPX5Res_main_frame_ids.h"
#include "interface/own_messages.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/browse_path.h"
#include "photo_browser/base/file_associations.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/base/test_panes.h"
#include "photo_browser/shell/favorite_dialogs.h"
#include "photo_browser/shell/test_app.h"
#include "photo_browser/shell/workspaces.h"
#include "platform/base/events.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/test_folder.h"
#include "platform/base/test_silent_disk.h"

// The first start runs through and counts its steps. Then the program is started again for each
// step and ended right after it. Wherever the start stops, the shutdown must leave neither a skin
// nor a cache behind.
TEST_F(Program, EndsInOrderAfterEveryStep) {
    EXPECT_EQ(start(), 0);
    const int all = steps;
    // A start that gave up early would make the loop below nearly empty and the test worthless.
    EXPECT_GT(all, 15);
    for (int last = 1; last <= all; ++last) {
        start({}, last);
        EXPECT_EQ(steps, last);
        EXPECT_EQ(GetAppSkin(), nullptr);
        EXPECT_EQ(GetApplicationState().cache, nullptr);
    }
}

// Changes the skin of a running program, first to a good one and then to a damaged one. The good
// one must show at once and be announced to the windows; the damaged one must be named in a
// message and leave the current one in use.
TEST_F(Program, AnotherSkinShowsAtOnce) {
    start([&](CMainFrame& frame) {
        // A negative y lies above the client area, in the caption.
        const POINT caption{600, -20};
        const COLORREF dark = desktop.pixel(frame, caption);
        int told = 0;
        // Sees the messages to all windows; the comparison adds 1 for each notice of a new skin.
        const HHOOK hook =
            SetCallWindowHook([&](HWND, UINT message, WPARAM, LPARAM) { told += message == MSG_SKIN_CHANGED; });
        frame.GetContext().SetSkin("light.ksk");
        frame.GetContext().ApplyChanges();
        desktop.pump();
        EXPECT_NE(desktop.pixel(frame, caption), dark);
        // The new colour must be the one of the loaded theme, not merely a different one.
        EXPECT_EQ(desktop.pixel(frame, caption), GetAppSkin()->GetTheme()[Color::Gutter]);
        EXPECT_GE(told, 3); // at least three panes are notified

        const std::string file = GetSkinsFolder() + "broken.ksk";
        // Not an archive, so ApplySkin() can't load it and keeps the current skin.
        ASSERT_TRUE(File::open(file, FileMode::create)->write("no archive"));
        std::string said;
        // Prepared before ApplyChanges(), which doesn't return until the message box is closed.
        answer(said);
        frame.GetContext().SetSkin("broken.ksk");
        frame.GetContext().ApplyChanges();
        EXPECT_NE(said.find("broken.ksk"), std::string::npos) << said;
        EXPECT_EQ(frame.GetContext().GetSkin(), "light.ksk");
        UnhookWindowsHook(hook);
        (void)deleteFile(file);
    });
    // Read after the program has ended: the name of the damaged skin must not remain as the
    // preference.
    EXPECT_EQ(SettingsReadString("Preferences\\General", "KPXSkin"), "light.ksk");
}

// Damaged or unreachable files must not prevent a start. It still returns 0 and tells the user
// what is wrong, by the name of the file or folder where there is one.
TEST_F(Program, StartsWithDamagedFilesAndSaysSo) {
    const std::string skin = GetSkinsFolder() + "torn.ksk", settings = path::join(configFolder(), "settings.txt");
    ASSERT_TRUE(File::open(skin, FileMode::create)->write("PK"));
    SettingsWriteString("Preferences\\General", "KPXSkin", "torn.ksk");
    // /dev/null isn't a folder, so nothing can be created below it.
    SettingsWriteString("Preferences\\Cache", "CachePath", "/dev/null/nowhere");
    std::string said;
    answer(said);
    EXPECT_EQ(start([](CMainFrame&) { EXPECT_EQ(GetAppSkin()->GetName(), defaultSkinName); }), 0);
    EXPECT_NE(said.find("torn.ksk"), std::string::npos) << said;
    EXPECT_NE(said.find("/dev/null/nowhere"), std::string::npos) << said;
    (void)deleteFile(skin);

    const TestFolder server;
    // The part is skipped where such a disk can't be simulated.
    if (const SilentDisk network(server.path); network) {
        SettingsWriteString("Preferences\\Cache", "CachePath", server.path);
        said.clear();
        answer(said);
        EXPECT_EQ(start(), 0);
        EXPECT_NE(said.find(server.path), std::string::npos) << said;
        // The cache folder is out of reach for now, but the setting must survive.
        EXPECT_EQ(SettingsReadPath("Preferences\\Cache", "CachePath"), server.path)
            << "it may answer at the next start";
    }

    // The bracket isn't closed, so the settings can't be read and the program starts as if for the
    // first time.
    ASSERT_TRUE(File::open(settings, FileMode::create)->write("[user\\\"damaged"));
    said.clear();
    const TestFolder home; // since the settings are lost, the program asks for the folder of pictures
    ASSERT_TRUE(createFolder(home.path + "/lakes"));
    // Queued before the start, because start() waits in the dialog that asks for the folder.
    desktop.later([&] { desktop.type(home.path + "/lakes"); });
    desktop.later([&] { desktop.press(VK_RETURN); });
    answer(said);
    const auto isThere = [&](CMainFrame& frame) {
        EXPECT_EQ(frame.GetContext().GetActiveBrowser()->GetFolderPath(), home.path + "/lakes");
    };
    EXPECT_EQ(start(isThere), 0);
    EXPECT_FALSE(said.empty());
    // The program's own folders are placed beside the chosen one: "/lakes" leads to "/Albums" and
    // "/Search results" in the same parent.
    EXPECT_EQ(SettingsReadString("Preferences\\Folders", "AlbumsFolder"), home.path + "/Albums");
    EXPECT_TRUE(folderExists(home.path + "/Search results"));
}

// A later start hands its command line to the running instance, which opens the folder or file in
// a fitting pane. The test covers folders, several files, docked and floating editors, refusals,
// and finally the view of the later start itself.
TEST_F(Program, OpensWhatLaterStartsAreGiven) {
    const TestFolder folder;
    const std::string first = folder.path + "/a.jpg", second = folder.path + "/b.jpg";
    for (const std::string& file : {first, second})
        ASSERT_TRUE(copyFile("photo_browser/viewer/fixtures/shot.jpg", file, Existing::keep));
    // Test panes take the place of the real ones, and askedOfPanes() tells what they were asked to
    // do.
    RegisterPane(PaneKind::Browser,
                 [](HWND parent, CAppContext&) { return std::make_unique<TestBrowserPane>(parent); });
    RegisterPane(PaneKind::Editor, [](HWND parent, CAppContext&) { return std::make_unique<TestEditorPane>(parent); });
    start([](const CMainFrame& frame) {
        SetDdeExecRegistration(true); // as if the user had just chosen it in the preferences
        // Must open the service at once, without another start of the program; the request in the
        // next line needs it.
        frame.preferencesClosed();
        EXPECT_EQ(LocalService::send("KPX", "System").valueOr({}), "ok");
    });
    start([&](CMainFrame& frame) {
        // HandOver() waits for an answer from this very thread, which plays the running instance.
        // It therefore runs on a thread of its own, while this one goes on handling messages.
        const auto handOver = [&](const std::vector<std::string>& given) {
            bool isTaken = false;
            const Thread later("later start",
                               [&](std::stop_token) { isTaken = OpenService::HandOver(CommandLine::parse(given)); });
            while (!later.hasEnded(10))
                desktop.pump();
            // Read after the other thread has ended, so the two don't use it at the same time.
            return isTaken;
        };
        const BrowserPane& browser = *frame.GetContext().GetActiveBrowser();
        EXPECT_TRUE(handOver({folder.path}));
        EXPECT_EQ(browser.GetFolderPath(), folder.path);
        // Leaves the folder again; otherwise the next check would pass with what the previous one
        // left behind.
        frame.BrowsePath(pictures.path);
        EXPECT_TRUE(handOver({first, second}));
        EXPECT_EQ(browser.GetFolderPath(), folder.path);
        EXPECT_EQ(askedOfPanes().selectedFiles, (std::vector{first, second}));
        frame.BrowsePath(pictures.path);
        // With the switch, a file opens its folder in the browser and no editor.
        EXPECT_TRUE(handOver({"--browse", second}));
        EXPECT_EQ(browser.GetFolderPath(), folder.path);
        EXPECT_TRUE(frame.GetContext().GetEditorList().empty());
        // Without a switch the same file is edited, which opens the first editor.
        EXPECT_TRUE(handOver({second}));
        EXPECT_EQ(askedOfPanes().openedFile, second);

        const CFlagList<EditorPane*>& editors = frame.GetContext().GetEditorList();
        CGalleryView* const editor = frame.GetGalleries().FindGallery(*frame.GetContext().GetLastEditor());
        // The following loop needs a docked editor, wherever the new one was opened.
        ASSERT_TRUE(editor->IsDocked() || editor->Dock());
        // A docked editor is reused for the next picture, in full screen as well. The files
        // alternate, so openedFile has to change in each round.
        for (const bool isFullScreen : {false, true}) {
            editor->SetFullScreen(isFullScreen);
            const std::string& given = isFullScreen ? second : first;
            EXPECT_TRUE(handOver({given}));
            EXPECT_EQ(askedOfPanes().openedFile, given);
            EXPECT_EQ(editors.size(), 1u) << "in full screen: " << isFullScreen;
        }
        editor->SetFullScreen(false);
        editor->Float();
        EXPECT_TRUE(handOver({second}));
        EXPECT_EQ(editors.size(), 2u) << "floating editors have a window for each picture";
        {
            // Stands for an open dialog, during which requests are refused.
            const ModalScope dialog(frame);
            EXPECT_FALSE(handOver({first}));
        }
        // Called on the main thread itself, so nobody is left to answer and the call has to give
        // up.
        EXPECT_FALSE(OpenService::HandOver(CommandLine::parse({first}))) << "the main thread is busy, here with this";
        desktop.pump();
        // The refused request may still be waiting as a message. Carrying it out now would open
        // the picture twice.
        EXPECT_EQ(askedOfPanes().openedFile, second) << "the later start has opened the other itself";
    });

    // Start the program beside an instance that accepts everything, and beside one that doesn't answer in time.
    arguments = {"KPX5", folder.path.c_str()};
    // If the instance answers "ok", the new start ends without a window and still returns 0.
    // Otherwise the program opens normally.
    for (const char* answer : {"ok", ""}) {
        const auto running = LocalService::open("KPX", [&](const std::string&) { return answer; });
        ASSERT_TRUE(running);
        bool isOpen = false;
        EXPECT_EQ(start([&](CMainFrame&) { isOpen = true; }), 0) << answer;
        EXPECT_EQ(isOpen, !*answer);
    }
    // Takes back what the first start in this test switched on.
    SetDdeExecRegistration(false);
}

// Memory cards are announced straight to the frame, while a message is open, with a docked editor
// and with a floating one. The test checks which volumes are imported and which pane has the
// keyboard afterwards.
TEST_F(Program, CardsWaitForDialogs) {
    const TestFolder disks;
    // Three of the volumes have a DCIM folder, in different case; "/backup" has none and must be
    // ignored.
    for (const char* card : {"/early/DCIM", "/card/dcim", "/second/DCIM", "/backup/2026"})
        ASSERT_TRUE(createFolders(disks.path + card));
    std::string imported;
    // Replaces the import for the whole program, since importFromDevice is static. The last line
    // of the test puts the old one back.
    const auto before = std::exchange(CMainFrame::importFromDevice, [&](const std::string& volume, const std::string&) {
        imported += path::fileName(volume);
        // Tries the lock on another thread, which plays another program. It must find the lock
        // taken while an import runs.
        const auto otherProgram = [] { return NamedMutex(CMainFrame::importLock).lock(0); };
        EXPECT_FALSE(std::async(std::launch::async, otherProgram).get()) << "it would open its own import";
        EXPECT_TRUE(askedOfPanes().selectsWhatComes) << "the next Delete would take the old pictures";
    });
    RegisterPane(PaneKind::Browser,
                 [](HWND parent, CAppContext&) { return std::make_unique<TestBrowserPane>(parent); });
    RegisterPane(PaneKind::Editor, [](HWND parent, CAppContext&) { return std::make_unique<TestEditorPane>(parent); });
    start([&](CMainFrame& frame) {
        frame.GetContext().SetDeviceChangeNotify(true);
        // The card arrives while the message below is open, and Return then closes that message.
        desktop.later([&] {
            frame.OnDeviceArrival(disks.path + "/early");
            desktop.press(VK_RETURN);
        });
        MessageBox(nullptr, "It may lie over an editor, which is a window of its own.", "");
        EXPECT_EQ(imported, "");
        const EditorPane* const editor = frame.OpenGallery({}, nullptr, true);
        ASSERT_TRUE(editor);
        frame.OnDeviceArrival(disks.path + "/backup");
        frame.OnDeviceArrival(disks.path + "/card");
        // `imported` collects the names of all volumes, so this also shows that the early card
        // wasn't imported later.
        EXPECT_EQ(imported, "card") << "a backup isn't for the import";
        EXPECT_TRUE(editor->HasKeys()) << "Ctrl+R would turn the new files";
        // In a window of its own the editor could hide the browser, so this time the browser has
        // to get the keys.
        frame.GetGalleries().FindGallery(*editor)->Float();
        frame.OnDeviceArrival(disks.path + "/second");
        EXPECT_TRUE(frame.GetContext().GetActiveBrowser()->HasKeys()) << "the editor would cover the new pictures";
    });
    CMainFrame::importFromDevice = before;
}

// Opens the about dialog by its command and checks the version text and the picture.
TEST_F(Program, TellsOfItself) {
    start([&](CMainFrame& frame) {
        // Queued first, because the command doesn't return until the dialog is closed.
        desktop.later([&] {
            // 1064 is the id that about_dialog.cpp gives to the picture.
            const HWND about = GetActiveWindow(), picture = GetDlgItem(about, 1064);
            EXPECT_TRUE(GetDlgItemText(about, KPX5Res_ids::AboutVersion).ends_with(" 5.0.4"));
            // The dialog shows the picture at half its stored size: 128 pixels become 64 at normal
            // scale.
            EXPECT_EQ(GetClientRect(picture).width(), 64);
            EXPECT_EQ(desktop.pixel(picture, {2, 2}), GetSysColor(COLOR_HIGHLIGHT));
            desktop.press(VK_ESCAPE);
        });
        SendMessage(frame, WM_COMMAND, KPX5Res_ids::ShowAbout);
    });
}

// The caption has to work as a menu bar and still as a caption: its buttons open menus, a double
// click beside them maximises the window, and the close button closes it.
TEST_F(Program, TheCaptionHoldsTheMenus) {
    start([&](CMainFrame& frame) {
        // Starts from the normal size, so that the first double click maximises and the second
        // restores.
        ShowWindow(frame, SW_RESTORE);
        desktop.pump();
        const auto clickCaption = [&](int x) { desktop.click(frame, {x, -18}); };
        // Opens the menu of browsers.
        std::string shown;
        // Queued before the click, because an open menu runs its own message loop until it is
        // closed.
        desktop.later([&] { desktop.press(VK_ESCAPE); });
        clickCaption(130);
        // A step that is left over would mean that no menu opened and used the Escape.
        EXPECT_FALSE(desktop.stepsLeft());

        // The menus of a pane can also be opened with the keyboard.
        SetFocus(frame.GetContext().GetActiveBrowser()->PaneWindow());
        desktop.later([&] { desktop.press(VK_ESCAPE); });
        desktop.press(VK_F10);
        EXPECT_FALSE(desktop.stepsLeft());
        desktop.later([&] { desktop.press(VK_ESCAPE); });
        // Alt with a letter has to open a menu directly.
        desktop.press('E', MK_ALT);
        EXPECT_FALSE(desktop.stepsLeft());

        // At 500 the caption has no button, so the double click is meant for the window.
        desktop.doubleClick(frame, {500, -18});
        EXPECT_TRUE(IsZoomed(frame));
        desktop.doubleClick(frame, {500, -18});
        EXPECT_FALSE(IsZoomed(frame));

        // If the window is too narrow for all buttons, one button opens all menus.
        MoveWindow(frame, 0, 0, 320, 400, true);
        desktop.pump();
        desktop.later([&] { desktop.press(VK_ESCAPE); });
        clickCaption(60);
        EXPECT_FALSE(desktop.stepsLeft());

        RECT client;
        GetClientRect(frame, &client);
        desktop.click(frame, {client.right - 20, -18}); // the close button
        // The window has gone, but the frame object is still registered as the main frame at this
        // point.
        EXPECT_EQ(GetMainFrame(), static_cast<MainFrameServices*>(&frame));
        EXPECT_FALSE(IsWindow(frame));
    });
}

// The main window can do without a browser. A click on the browser button or a folder to be shown
// must create a new one.
TEST_F(Program, TheLastBrowserCanBeClosedAndComesBack) {
    start([&](CMainFrame& frame) {
        CAppContext& context = frame.GetContext();
        const auto closeBrowser = [&] {
            // Closes the window around the pane, as its close button would.
            SendMessage(GetParent(context.GetActiveBrowser()->PaneWindow()), WM_CLOSE);
            desktop.pump();
            EXPECT_TRUE(context.GetBrowserList().empty());
        };
        SetFocus(context.GetActiveBrowser()->PaneWindow());
        const bool wasZoomed = IsZoomed(frame);
        SendMessage(frame, WM_COMMAND, MaximizeCommand); // applies to the main frame, whichever pane has the focus
        EXPECT_NE(IsZoomed(frame), wasZoomed);

        closeBrowser();
        // The same place opens the menu of browsers while there is one; now it has to make a new
        // browser.
        desktop.click(frame, {130, -18});
        EXPECT_EQ(context.GetBrowserList().size(), 1u);
        closeBrowser();
        const KpxFolder folder = KpxFolderOpenFromPath(GetApplicationState().cache, pictures.path.c_str());
        context.ShowFolderInBrowser(folder); // as for a click in the tree
        // Showing the folder doesn't take over the handle, so it is closed here.
        KpxFolderClose(folder, false);
        EXPECT_EQ(context.GetBrowserList().size(), 1u);
    });
}

// A folder must not open in a browser that is hidden behind other windows or minimised. Who has
// the keyboard afterwards depends on where the request came from: a click in the tree leaves it
// there, BrowsePath() moves it to the browser.
TEST_F(Program, FoldersOpenInSight) {
    RegisterPane(PaneKind::Browser,
                 [](HWND parent, CAppContext&) { return std::make_unique<TestBrowserPane>(parent); });
    start([&](CMainFrame& frame) {
        CAppContext& context = frame.GetContext();
        BrowserPane* const browser = frame.NewBrowser(nullptr, true);
        CGalleryView* const gallery = frame.GetGalleries().FindGallery(*browser);
        gallery->Float();
        // Place in the pile counted from the back, so a larger number lies further in front.
        const auto height = [&](HWND window) {
            const std::vector<uint64_t> pile = desktop.pile();
            return std::ranges::find(pile, uint64_t(window)) - pile.begin();
        };
        const HWND floating = *gallery->GetFrame();
        desktop.pump(); // shows it
        SetForegroundWindow(floating);
        SetForegroundWindow(frame);
        // The situation of a click in the tree: it has the focus, and the floating browser is the
        // active one but lies behind.
        SetFocus(context.GetTree()->PaneWindow());
        context.SetActiveBrowser(browser, nullptr);
        // Makes sure that the browser is covered; otherwise the check after the next call would
        // prove nothing.
        ASSERT_LT(height(floating), height(frame));
        const KpxFolder folder = KpxFolderOpenFromPath(GetApplicationState().cache, pictures.path.c_str());
        context.ShowFolderInBrowser(folder); // as for a click in the tree
        EXPECT_GT(height(floating), height(frame));
        EXPECT_EQ(GetForegroundWindow(), HWND(frame)) << "the tree keeps the keys";

        // Now the tree floats, too. The browser may come forward, but not over the tree that is
        // being clicked.
        CGalleryView* const folders = frame.GetGalleries().FindGallery(*context.GetTree());
        folders->Float();
        desktop.pump();
        SetForegroundWindow(*folders->GetFrame());
        context.ShowFolderInBrowser(folder);
        EXPECT_LT(height(floating), height(*folders->GetFrame())) << "a floating tree stays in sight";
        KpxFolderClose(folder, false);

        // A minimised browser has to be restored. As the request doesn't come from the tree, it
        // also becomes the foreground window.
        ShowWindow(floating, SW_MINIMIZE);
        SetForegroundWindow(frame);
        frame.BrowsePath(pictures.path);
        EXPECT_FALSE(IsIconic(floating));
        EXPECT_GT(height(floating), height(frame));
        EXPECT_EQ(GetForegroundWindow(), floating);

        // With the browser docked, the main window is the one that must be visible.
        gallery->Dock();
        folders->ShowOverMainFrame();
        frame.BrowsePath(pictures.path);
        EXPECT_LT(height(frame), height(*folders->GetFrame())) << "the main window was in front already";
        // A new browser in a minimised main window has to bring that window back.
        ShowWindow(frame, SW_MINIMIZE);
        frame.NewBrowser(nullptr, true);
        EXPECT_FALSE(IsIconic(frame));
    });
}

// The program is asked to quit by a signal or at the end of the desktop session.
TEST_F(Program, IsEndedFromOutsideWithoutLosingItsSettings) {
    // Removes the layout of earlier runs, so the value checked at the end can only come from this
    // one.
    SettingsDeleteKeyTree("GalleryRoot1");
    EXPECT_EQ(start([&](CMainFrame& frame) {
                  // Arrives while the message in the next line is open. The program has to leave
                  // that message by itself, and still end with 0 and save its layout.
                  desktop.later([] { hostClient().endAsked(false); });
                  AppMessageBox(frame, "Nobody answers this");
              }),
              0);
    EXPECT_EQ(SettingsReadDword("GalleryRoot1", "Saved", 0), 1u);
}

// As long as a dialog is open, closing the main window must have no effect, whether the dialog
// belongs to the frame or to an editor in full screen.
TEST_F(Program, ADialogKeepsTheProgramOpen) {
    start([&](CMainFrame& frame) {
        {
            // Stands for a dialog of the main frame, and ends with the block.
            const ModalScope open(frame);
            desktop.close(frame);
            EXPECT_TRUE(IsWindow(frame));
        }
        // A docked editor leaves full screen when the main frame is closed.
        RegisterPane(PaneKind::Editor,
                     [](HWND parent, CAppContext&) { return std::make_unique<TestEditorPane>(parent); });
        const EditorPane* const editor = frame.OpenGallery({}, nullptr, true);
        CGalleryView* const gallery = frame.GetGalleries().FindGallery(*editor);
        ASSERT_TRUE(gallery->IsDocked());
        gallery->SetFullScreen(true);
        // This time the dialog belongs to the editor's pane, and closing the frame has to notice
        // it there.
        const ModalScope open(editor->PaneWindow());
        desktop.close(frame);
        EXPECT_TRUE(IsWindow(frame));
    });
}

// A message may belong to a floating browser that the user has since minimised. Closing a window
// must then not end the program under the open message, but bring the message back into view.
TEST_F(Program, AMessageOfAFloatingBrowserKeepsTheProgramOpen) {
    start([&](CMainFrame& frame) {
        BrowserPane* const browser = frame.GetContext().GetActiveBrowser();
        frame.GetGalleries().FindGallery(*browser)->Float();
        const HWND floating = GetTopLevel(browser->PaneWindow());
        HWND message = nullptr;
        // The steps run while the message from BrowseTo() below is waiting. The first one hides it
        // by minimising its owner and goes to the main window.
        desktop.later([&] {
            message = GetActiveWindow();
            ShowWindow(floating, SW_MINIMIZE);
            SetForegroundWindow(frame);
        });
        desktop.later([&] { desktop.close(frame); });
        desktop.later([&] {
            EXPECT_TRUE(IsWindow(frame));
            // The refused close has restored the owner and put the message in front, so the user
            // sees why nothing was closed.
            EXPECT_FALSE(IsIconic(floating));
            EXPECT_EQ(GetForegroundWindow(), message);
            desktop.press(VK_RETURN);
        });
        // The folder doesn't exist, which leads to the message that the steps above work on.
        EXPECT_FALSE(BrowseTo(*browser, pictures.path + "/nowhere"));

        // The same for the floating window's own close button.
        desktop.later([&] { desktop.close(floating); });
        desktop.later([&] {
            EXPECT_TRUE(IsWindow(floating));
            desktop.press(VK_RETURN);
        });
        frame.GetContext().SetAlbumsFolder(pictures.path + "/Albums");
        // The folder is still missing, so the program asks before it creates it, and the queued
        // Return agrees.
        EXPECT_TRUE(folderExists(frame.GetContext().GetAlbumsFolder(true)));
    });
}

// Shortcuts of the main window also work in floating panes, but a dialog opened from such a pane
// has to keep its keys.
TEST_F(Program, ADialogOfAFloatingPaneKeepsItsKeys) {
    start([&](CMainFrame& frame) {
        const Pane* floating = frame.NewBrowser(nullptr, false);
        ASSERT_TRUE(floating);
        frame.GetGalleries().FindGallery(*floating)->Float();
        std::vector<WPARAM> commands;
        // Records the commands that reach the main frame, whichever window had the keyboard.
        const auto hook = SetCallWindowHook([&](HWND window, UINT message, WPARAM command, LPARAM) {
            if (message == WM_COMMAND && window == frame) commands.push_back(command);
        });
        // Pressed while the dialog is open, where it must not become a command.
        desktop.later([&] { desktop.press(VK_F5); });
        desktop.later([&] { desktop.press(VK_ESCAPE); });
        CFavoritesDialog(floating->PaneWindow()).DoModal();
        EXPECT_TRUE(commands.empty());
        // The counter-check: without the dialog the same key gives exactly one command, so the
        // empty list above wasn't due to a key without a shortcut.
        desktop.press(VK_F5);
        EXPECT_EQ(commands.size(), 1u);
        UnhookWindowsHook(hook);
    });
}

// Goes through the favourites dialog with the keyboard and the mouse, and checks the shown path,
// the removal and what was saved.
TEST_F(Program, TheOrganiserChangesFavourites) {
    start([&](CMainFrame& frame) {
        CFavoritesList& list = CFavoritesList::shared();
        list.append({"Lake", "/photos/lake"});
        list.append({"Sea", "/photos/sea"});
        // Created before the steps are queued, as they refer to it. Its window exists only during
        // DoModal().
        CFavoritesDialog dialog(frame);
        desktop.later([&] {
            // The first entry must be selected as soon as the dialog opens.
            EXPECT_EQ(GetDlgItemText(dialog, KPX5Res_ids::FavoriteShownPath), "/photos/lake");
            desktop.press(VK_DOWN);
        });
        desktop.later([&] {
            EXPECT_EQ(GetDlgItemText(dialog, KPX5Res_ids::FavoriteShownPath), "/photos/sea");
            desktop.click(GetDlgItem(dialog, KPX5Res_ids::FavoriteRemove), {5, 5});
        });
        desktop.later([&] { desktop.press(VK_ESCAPE); });
        dialog.DoModal();
        ASSERT_EQ(list.size(), 1u);
        EXPECT_EQ(list.at(0)->item.name, "Lake");
        // Reads the list again from the settings: the dialog must have saved the removal itself.
        LoadFavorites();
        EXPECT_EQ(list.size(), 1u);
        // The list is shared by the whole process, so the remaining entry would reach other tests.
        list.RemoveAll();
    });
}

// With "/e" and a file, only an editor window appears and the main window stays hidden. Closing
// the editor then ends the program, unless the main window has been shown in the meantime.
TEST_F(Program, EditsAFileWithoutItsMainWindow) {
    RegisterPane(PaneKind::Editor, [](HWND parent, CAppContext&) { return std::make_unique<TestEditorPane>(parent); });
    const std::string picture = path::normalized("photo_browser/viewer/fixtures/shot.jpg");
    // Points into `picture`, which must therefore outlive both starts below.
    arguments = {"KPX5", "/e", picture.c_str()};
    SettingsDeleteKeyTree("GalleryRoot1");
    // The editor floats, so its top-level window isn't the main frame.
    const auto editorFrame = [](CMainFrame& frame) {
        return GetTopLevel(frame.GetContext().GetLastEditor()->PaneWindow());
    };
    start([&](CMainFrame& frame) {
        EXPECT_FALSE(IsWindowVisible(frame));
        EXPECT_TRUE(IsWindowVisible(editorFrame(frame)));
        EXPECT_EQ(path::fileName(askedOfPanes().openedFile), "shot.jpg");
        desktop.close(editorFrame(frame)); // closing the last editor quits the program
        EXPECT_FALSE(IsWindow(frame));
    });
    // The main window wasn't shown, so its layout must not be stored as the user's.
    EXPECT_EQ(SettingsReadDword("GalleryRoot1", "Saved", 0), 0u);
    // The same arguments again, but now a folder is browsed, which shows the main window with its
    // panes.
    start([&](CMainFrame& frame) {
        frame.BrowsePath(pictures.path);
        desktop.pump();
        EXPECT_TRUE(IsWindowVisible(frame));
        EXPECT_TRUE(IsWindowVisible(frame.GetContext().GetTree()->PaneWindow()));
        EXPECT_EQ(frame.GetContext().GetActiveBrowser()->GetFolderPath(), pictures.path);
        desktop.close(editorFrame(frame));
        // The main window is visible now, so closing the last editor no longer ends the program.
        EXPECT_TRUE(IsWindow(frame));
    });
    EXPECT_EQ(SettingsReadDword("GalleryRoot1", "Saved", 0), 1u);
}

// Saves a layout of windows under a name, goes to the standard layout and back by keyboard, and
// deletes the saved one.
TEST_F(Program, WorkspacesComeBackWithTheirKeys) {
    start([&](CMainFrame& frame) {
        CAppContext& context = frame.GetContext();
        const auto command = [&](UINT id) { SendMessage(frame, WM_COMMAND, id); };
        ShowWindow(frame, SW_RESTORE);
        desktop.pump();
        // An unusual size, by which the restored layout is recognised below.
        MoveWindow(frame, 20, 30, 900, 600, true);
        command(KPX5Res_ids::NewBrowser);
        ASSERT_EQ(context.GetBrowserList().size(), 2u);
        command(KPX5Res_ids::ToggleViewer);
        // Queued before the command, which asks for the name in a dialog.
        desktop.later([&] { desktop.type("Two browsers"); });
        desktop.later([&] { desktop.press(VK_RETURN); });
        command(KPX5Res_ids::SaveWorkspace);
        ASSERT_EQ(LoadWorkspaces().size(), 1u);
        EXPECT_EQ(LoadWorkspaces()[0].name, "Two browsers");

        // Alt+0 brings the standard layout: one browser in a maximised window.
        desktop.press('0', MK_ALT);
        desktop.pump();
        EXPECT_EQ(context.GetBrowserList().size(), 1u);
        EXPECT_TRUE(IsZoomed(frame));
        // Alt+1 brings the first saved workspace, with its two browsers and its size.
        desktop.press('1', MK_ALT);
        desktop.pump();
        EXPECT_EQ(context.GetBrowserList().size(), 2u);
        RECT place;
        GetWindowRect(frame, &place);
        EXPECT_EQ(place.width(), 900);
        const HWND keys = context.GetActiveBrowser()->PaneWindow();
        EXPECT_EQ(GetFocus(), keys);
        // The viewer was closed before the workspace was saved. Opening it now must not take the
        // keyboard from the browser.
        command(KPX5Res_ids::ToggleViewer);
        EXPECT_EQ(GetFocus(), keys);
        const DockLayout& panes = frame.GetGalleries().bar.GetLayout();
        const auto viewer = panes.Find(frame.GetGalleries().viewer), tree = panes.Find(frame.GetGalleries().tree);
        ASSERT_TRUE(viewer && tree);
        EXPECT_EQ(viewer->row, tree->row) << "below the tree, as before all were closed";
        EXPECT_GT(viewer->position, tree->position);

        // Answers the dialog of the delete command.
        desktop.later([&] { desktop.press(VK_RETURN); });
        command(KPX5Res_ids::DeleteWorkspace);
        EXPECT_TRUE(LoadWorkspaces().empty());
        // The default of -1 comes back only if the stored values have gone, too, not just the name
        // in the list.
        EXPECT_EQ(SettingsReadInt("Workspaces1\\Workspace0\\Main", "Show state", -1), -1);
    });
}

// When a pane closes, or docks again, the keyboard must go to a pane that can use it, not be lost.
TEST_F(Program, ClosedPanesLeaveTheKeyboardToTheNext) {
    start([&](CMainFrame& frame) {
        BrowserPane* first = frame.GetContext().GetActiveBrowser();
        BrowserPane* second = frame.NewBrowser(nullptr, true);
        ASSERT_TRUE(first && second);
        // The focus may be in a control inside the pane, which counts as well.
        const auto hasKeyboard = [](const Pane* pane) {
            return GetFocus() == pane->PaneWindow() || IsChild(pane->PaneWindow(), GetFocus());
        };
        EXPECT_TRUE(hasKeyboard(second));
        // The browser that is left has to take over from the closed one.
        SendMessage(GetParent(second->PaneWindow()), WM_CLOSE);
        EXPECT_TRUE(hasKeyboard(first));
        TreePane& tree = *frame.GetContext().GetTree();
        // Set by hand, to see that moving to the tree with Tab clears it.
        tree.keysAreForPictures = true;
        desktop.press(VK_TAB);
        EXPECT_TRUE(hasKeyboard(&tree));
        EXPECT_FALSE(tree.keysAreForPictures);
        desktop.press(VK_TAB);
        EXPECT_TRUE(hasKeyboard(first));

        GallerySite& galleries = frame.GetGalleries();
        // A floating pane gets the keyboard; once it is docked again, the browser has to have it.
        for (CGalleryView* gallery : {&galleries.tree, &galleries.viewer}) {
            gallery->Float();
            desktop.pump();
            EXPECT_TRUE(hasKeyboard(gallery->GetContent()));
            SendMessage(*gallery, WM_COMMAND, ToggleDockCommand);
            desktop.pump(); // the desktop activates the main window, since the pane's own window has gone
            EXPECT_TRUE(gallery->IsDocked());
            EXPECT_TRUE(hasKeyboard(first)) << "a Delete for pictures would reach a folder, or nothing";
        }
    });
}
