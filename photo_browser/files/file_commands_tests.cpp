// Tests commands, drags and the clipboard with files.
#include <sched.h>
#include <sys/mount.h>
#include <sys/stat.h>
#include <sys/sysmacros.h>

#include <fstream>

#include "KPX5Res_browser_ids.h"
#include "KPX5Res_conversion_steps_ids.h"
#include "KPX5Res_files_ids.h"
#include "KPX5Res_filters_ids.h"
#include "KPX5Res_folders_ids.h"
#include "KPX5Res_program_ids.h"
#include "KPX5Res_search_ids.h"
#include "Platform_pictures_ids.h"
#include "Platform_shell_ids.h"
#include "browser_core/shell_commands.h"
#include "browser_core/utilities.h"
#include "imaging/metadata/exif_files.h"
#include "photo_browser/base/favorites.h"
#include "photo_browser/base/menu_updates.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/browser/item_verbs.h"
#include "photo_browser/browser/kpx_tree_ctrl.h"
#include "photo_browser/browser/test_browser.h"
#include "photo_browser/files/file_actions.h"
#include "photo_browser/files/new_files.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/base/same_content.h"
#include "platform/base/test_silent_disk.h"
#include "platform/base/time.h"
#include "platform/objects/clipboard.h"
#include "platform/objects/shell_link.h"
#include "platform/shell/context_menu.h"
#include "platform/shell/special_folders.h"
#include "platform/shell/trash.h"
#include "platform/windows/dialogs/dialog.h"

namespace {
namespace ids = KPX5Res_ids;
using testing::ElementsAre;

// Files offered by another program.
struct Files : HostData {
    // Only one format is offered, so a drop target has to take the files as a list of URIs.
    std::vector<std::string> formats() const override { return {"text/uri-list"}; }
    // The requested format is ignored: the bytes of text are returned for whichever name is asked
    // for. A test can therefore change text between two drops and go on using the same object.
    std::vector<uint8_t> data(const std::string&) const override { return {text.begin(), text.end()}; }
    // Holds one URI per line, each ended by CR and LF. Blanks in a path must be written as %20, as
    // the drag of "a new one.jpg" does.
    std::string text;
};

// Fixture for tests that run commands on a browser window showing the folder `place`. Questions
// and messages are answered by steps that are queued with desktop.later() before the command
// starts, because the command doesn't return while its window is open. After the command,
// stepsLeft() tells whether a window has used up the steps.
struct FileCommands : Browser {
    // SendMessage returns only after the command's handler has finished, including the windows it
    // opens modally. An answer must therefore be queued before this call. The pump afterwards
    // handles what the command has merely posted, so that the checks that follow see its results.
    void run(UINT id) {
        SendMessage(browser, WM_COMMAND, id);
        desktop.pump();
    }
    // For commands that must ask exactly one question. If no question appears, the queued step is
    // left over and the expectation fails, so this also proves that the user was asked.
    void runAndConfirm(UINT id) {
        desktop.later(agree);
        run(id);
        EXPECT_FALSE(desktop.stepsLeft());
    }
    void cancelNextWindow() {
        // The step queues itself again as long as the browser's own top-level window is active,
        // and presses Escape once another one has taken its place. Progress windows appear only
        // after a while, so a single attempt would come too early and send the key to the browser.
        desktop.later(
            [this] { GetActiveWindow() == GetTopLevel(browser) ? cancelNextWindow() : desktop.press(VK_ESCAPE); });
    }
    // The question is shown some time after the command has started, since the thread that moves the files asks it.
    void declineWhenNameIsTaken(const std::vector<HWND>& disabled = {}) {
        // Waits in the same way, but for a window with the Skip button. Progress windows that are
        // shown earlier don't have it and are left alone. The list is captured by value, since the
        // step runs after this method has returned.
        desktop.later([this, disabled] {
            if (!GetDlgItem(GetActiveWindow(), Platform_ids::CollisionSkip)) return declineWhenNameIsTaken(disabled);
            // Checked while the question is still open, because only then must the windows be
            // disabled.
            for (const HWND window : disabled)
                EXPECT_FALSE(IsWindowEnabled(window)) << "a click there would hide the question";
            // Escape refuses the whole operation, not just the one file: the tests expect that
            // files that were cut stay on the clipboard afterwards.
            desktop.press(VK_ESCAPE);
        });
    }
    // Joins the texts of all controls in a window, each followed by a line break. A test can thus
    // search for a sentence without knowing which control shows it. The title of the window itself
    // isn't included.
    static std::string textsOf(HWND question) {
        std::string texts;
        EnumChildWindows(question, [&](HWND control) {
            texts += GetWindowText(control) + "\n";
            return true;
        });
        return texts;
    }
    // Queues two steps for one question: the first only reads the texts, the second, added by
    // runAndConfirm(), agrees. The order matters, since agreeing closes the window and nothing
    // could be read after it.
    std::string runAndRead(UINT id) { // returns the text of the question
        std::string asked;
        desktop.later([&] { asked = textsOf(GetActiveWindow()); });
        runAndConfirm(id);
        return asked;
    }
    // For items that have only just been created or renamed. The browser learns of them
    // asynchronously and lays them out later still, so this waits until the item has a cell to
    // click on. The click without Ctrl then replaces the selection; more items are added with
    // click(name, MK_CONTROL).
    void choose(const std::string& name) {
        EXPECT_TRUE(pumpUntil([&] {
            const KpxItem item = browser.FindItemByDisplayName(name);
            return item && GetBrowserItem(browser.GetFolder(), item)->cell;
        })) << name;
        click(name);
    }
    // The name is relative to `place` and may contain folders, as in "inside/p11.jpg". Symbolic
    // links are followed, so a link whose target is missing counts as absent; tests of such links
    // use is_symlink() instead.
    bool has(const std::string& name) const { return std::filesystem::exists(place + "/" + name); }
    // Walks the folder in its current sort order, starting with a null item, and stops early if
    // there are fewer than five. The names are separated by blanks, for example "inside p10.jpg
    // p11.jpg p12.jpg p13.jpg".
    std::string shown() const { // names of the first five items
        std::string names;
        KpxItem item = nullptr;
        for (int i = 0; i < 5 && (item = KpxFolderGetNextItem(browser.GetFolder(), item)); ++i)
            names += (i ? " " : "") + nameOf(item);
        return names;
    }
    // The item must already be known to the browser. If it has no cell yet, the rectangle is empty
    // and its middle is (0, 0), so tests call settle() or wait in another way before they use
    // positions.
    RECT cellOf(const std::string& name) const {
        const auto* cell = GetBrowserItem(browser.GetFolder(), browser.FindItemByDisplayName(name))->cell;
        return cell ? cell->item.place : RECT();
    }
    static POINT middle(const RECT& cell) { return {(cell.left + cell.right) / 2, (cell.top + cell.bottom) / 2}; }

    // Drags the selected items, starting at the named one, and drops them at a point of the same view.
    void dragTo(const std::string& name, POINT target, int button = 1) {
        // The source permits everything, so the effect that comes back is the choice of the
        // target, not a limit set by the source.
        constexpr unsigned allowed = DropCopy | DropMove | DropLink;
        const HWND view = browser.GetThumbnails();
        unsigned answer = DropNone;
        // Runs while the drag is in progress, because only then does desktop.dragged hold the data
        // of the selected items. If no drag starts, this isn't called and the answer remains
        // DropNone.
        desktop.whileDragging = [&] { answer = desktop.drop(view, target, desktop.dragged, allowed); };
        const POINT from = middle(cellOf(name));
        // The pointer is moved 200 pixels in both directions, far enough for the press to count as
        // a drag and not as a click.
        desktop.drag(view, from, {from.x + 200, from.y + 200}, button);
        // The function refers to local variables of this method and must not outlive it.
        desktop.whileDragging = nullptr;
        dropped = answer;
    }
    // The effect of the last dragTo(), or DropNone if nothing was dropped or no drag began.
    unsigned dropped = DropNone;

    // What the view would do with a file of another program, dropped on a folder; "": beside the items.
    unsigned effectOn(const std::string& folder, const std::string& file, unsigned keys, unsigned offered) {
        const HWND view = browser.GetThumbnails();
        const auto files = std::make_shared<Files>();
        files->text = "file://" + file + "\r\n";
        // Without a folder, the point is 20 pixels from the right edge of the view. With one, its
        // cell must already be laid out.
        POINT point = folder.empty() ? POINT{GetClientRect(view).right - 20, 300} : middle(cellOf(folder));
        ClientToScreen(view, &point);
        const auto tell = [&](HostDrag::Step step) {
            return hostClient().drag(surfaceOf(view), {step, point, offered, keys, files});
        };
        // The answer to entering is the result. Leaving must follow, so that the view ends this
        // drag and the next call begins with a fresh one.
        const unsigned effect = tell(HostDrag::Enter);
        tell(HostDrag::Leave);
        return effect;
    }
};

// The clipboard keeps its files over several steps. Copied files can be pasted repeatedly; files
// that were cut are gone from it after one successful paste, but stay if the paste was refused or
// only made links in an album.
TEST_F(FileCommands, TheClipboardCopiesAndMoves) {
    EXPECT_FALSE(IsCommandEnabled(browser, ids::CopyItems)); // nothing is selected
    EXPECT_FALSE(IsCommandEnabled(browser, ids::PasteItems));
    click("p11.jpg");
    click("p12.jpg", MK_CONTROL);
    run(ids::CopyItems);
    // Pasting beside the originals can't keep the names, so the copies are numbered: p11.jpg
    // becomes "p11 (1).jpg". The copies are selected afterwards, not the originals.
    run(ids::PasteItems); // in the same folder
    EXPECT_TRUE(has("p11 (1).jpg") && has("p12 (1).jpg") && has("p11.jpg"));
    EXPECT_THAT(selection(), ElementsAre("p11 (1).jpg", "p12 (1).jpg"));

    browser.OpenPath(place + "/inside", {}, false);
    // The same clipboard again, now in a folder where the names are free, so the copies get no
    // number. This also leaves inside/p12.jpg behind, which causes the collision further down.
    run(ids::PasteItems);
    EXPECT_TRUE(has("inside/p11.jpg") && has("p11.jpg"));
    browser.OpenPath(place, {}, false);

    click("p13.jpg");
    run(ids::CutItems);
    EXPECT_TRUE(has("p13.jpg"));
    browser.OpenPath(place + "/inside", {}, false);
    run(ids::PasteItems);
    EXPECT_TRUE(has("inside/p13.jpg") && !has("p13.jpg"));
    EXPECT_FALSE(IsCommandEnabled(browser, ids::PasteItems)); // files that were cut can be pasted only once

    // If the user refuses to replace a file, nothing is moved, and the files stay on the clipboard.
    browser.OpenPath(place, {}, false);
    settle();
    click("p12.jpg");
    run(ids::CutItems);
    browser.OpenPath(place + "/inside", {}, false);
    // Must be queued before pasting, since the command returns only after the question was
    // answered.
    declineWhenNameIsTaken();
    run(ids::PasteItems);
    EXPECT_TRUE(has("p12.jpg"));
    EXPECT_TRUE(IsCommandEnabled(browser, ids::PasteItems));

    // Pasting into an album creates links; links that were cut from an album are moved.
    for (const char* name : {"album", "other"}) {
        // In the first round, the clipboard still holds p12.jpg itself, so "album" gets a link and
        // the picture stays. The link is then cut, and the second round moves it to "other". That
        // is why "album" must be without it at the end.
        std::string album;
        ASSERT_TRUE(KpxUtilCreateNewFolder(core.cache, place.c_str(), &album, name, KpxAlbum));
        browser.OpenPath(place + "/" + name, {}, false);
        run(ids::PasteItems);
        EXPECT_TRUE(has(std::string(name) + "/p12.jpg.lnk") && has("p12.jpg")) << name;
        ASSERT_TRUE(pumpUntil([&] { return browser.FindItemByDisplayName("p12.jpg") != nullptr; }));
        settle();
        click("p12.jpg");
        run(ids::CutItems);
    }
    EXPECT_FALSE(has("album/p12.jpg.lnk"));
    // The last round has left a cut link on the clipboard. The clipboard outlives the test and
    // would enable pasting in the next one.
    OleSetClipboard(nullptr);
}

// Otherwise the Delete key would apply to them, too.
TEST_F(FileCommands, WhatAFarFolderHasHeldBeforeIsNotSelectedWithWhatComes) {
    // The list of mounts is replaced by one that presents the folder as a network disk, whose
    // contents the browser reads later than it opens the folder. What is read late must not be
    // mistaken for what has just arrived.
    constexpr const char* table = "/proc/self/mountinfo";
    const std::string fake = place + "/mounts", folder = place + "/inside";
    std::ofstream(fake) << "36 35 0:50 / " << folder << " rw - nfs server:/photos rw\n";
    // The process first gets mounts of its own and makes them private, so that the replaced table
    // isn't seen by the rest of the system. Without the necessary rights, the test is skipped.
    if (unshare(CLONE_NEWNS) != 0 || mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0 ||
        mount(fake.c_str(), table, nullptr, MS_BIND, nullptr) != 0)
        GTEST_SKIP() << "only the administrator may mount";
    std::filesystem::copy(place + "/p11.jpg", folder + "/old.jpg");
    browser.OpenPath(folder, {}, false);
    // old.jpg is in the folder before the call and new.jpg is created within it. As the folder
    // hasn't been read yet, both become known to the browser only afterwards, and old.jpg must not
    // count as new.
    browser.SelectWhatComes([&] { std::filesystem::copy(place + "/p12.jpg", folder + "/new.jpg"); });
    EXPECT_TRUE(pumpUntil([&] { return browser.FindItemByDisplayName("old.jpg") != nullptr; })) << "it is read later";
    settle();
    EXPECT_THAT(selection(), testing::Not(testing::Contains("old.jpg")));
    // Written without telling the browser. "Select all" has to include the file nevertheless,
    // since whoever deletes everything expects the folder to be covered by what is selected.
    std::filesystem::copy(place + "/p13.jpg", folder + "/latest.jpg");
    run(ids::SelectAll);
    EXPECT_THAT(selection(), testing::Contains("latest.jpg")) << "it would be deleted with the folder";
    // theirs.jpg is added before the call and mine.jpg by it. Although the browser may notice both
    // at the same time, only the second may be selected.
    std::filesystem::copy(place + "/p14.jpg", folder + "/theirs.jpg");
    browser.SelectWhatComes([&] { std::filesystem::copy(place + "/p15.jpg", folder + "/mine.jpg"); });
    EXPECT_THAT(selection(), ElementsAre("mine.jpg"));

    std::filesystem::create_directory(folder + "/below");
    std::filesystem::copy(place + "/p16.jpg", folder + "/below/deep.jpg");
    // Goes back to the parent while its reading is still pending. Waiting for the single item of
    // "below" first makes sure that no earlier message is left that could be taken for the end of
    // the new reading.
    const auto goUp = [&] {
        browser.OpenPath(folder + "/below", {}, false);
        EXPECT_TRUE(pumpUntil([&] { return browser.CountItems().items == 1; })); // its message is still on the way
        KpxContextFolderRescan(core.cache, 0);                                   // the next reading takes long
        browser.GoUp();
        desktop.pump();
    };
    // Lets the pending reading finish. The additional file is the proof: once the browser finds
    // it, the folder has been read after goUp().
    const auto endReading = [&](const std::string& name) {
        std::filesystem::copy(place + "/p17.jpg", folder + "/" + name);
        KpxContextFolderRescan(core.cache, 1);
        EXPECT_TRUE(pumpUntil([&] { return browser.FindItemByDisplayName(name) != nullptr; }));
        settle();
    };
    goUp();
    endReading("first.jpg");
    // If the user has done nothing meanwhile, the folder that was left gets the focus when the
    // reading ends.
    EXPECT_EQ(focus(), "below");
    goUp();
    // This time the user goes on working before the reading ends: a new folder is begun and given
    // up, then old.jpg is clicked. The late result must leave that selection alone.
    run(ids::MakeFolder);
    desktop.press(VK_ESCAPE);
    click("old.jpg");
    endReading("second.jpg");
    EXPECT_THAT(selection(), ElementsAre("old.jpg")) << "Delete would take the folder that was left, too";
    umount2(table, MNT_DETACH);
}

TEST_F(FileCommands, TheFirstIsRenamedWhenAllWereSelectedAtOnce) {
    // The precondition for this case: nothing has the focus, so renaming can't simply take the
    // focused item and must choose the first selected one.
    ASSERT_FALSE(browser.GetFocusedItem());
    run(ids::SelectAll);
    ASSERT_TRUE(IsCommandEnabled(browser, ids::RenameItem));
    run(ids::RenameItem);
    EXPECT_TRUE(browser.IsEditingLabel());
    EXPECT_EQ(focus(), selection().front());
}

// Covers what is selected after deleting, and the naming of new folders in place. What is selected
// next decides what a second press of Delete would hit.
TEST_F(FileCommands, FilesGoAndFoldersCome) {
    click("p20.jpg");
    // The first attempt is refused with Escape, and the picture must still be there for the
    // second.
    desktop.later([this] { desktop.press(VK_ESCAPE); });
    run(ids::DeleteForGood);
    EXPECT_TRUE(has("p20.jpg"));
    runAndConfirm(ids::DeleteForGood);
    EXPECT_FALSE(has("p20.jpg"));
    // The folder holds 31 items at the start, 30 pictures and "inside", so one deleted picture
    // leaves 30.
    EXPECT_TRUE(pumpUntil([&] { return browser.CountItems().items == 30; }));
    EXPECT_THAT(selection(), ElementsAre("p21.jpg")); // the next item, so that the keyboard can be used further

    run(ids::MakeFolder);
    EXPECT_TRUE(has("New folder"));
    EXPECT_EQ(focus(), "New folder");
    EXPECT_TRUE(browser.IsEditingLabel());
    desktop.type("Summer");
    desktop.press(VK_RETURN);
    EXPECT_TRUE(has("Summer"));

    // Asks before giving a folder a name that hides it.
    EXPECT_TRUE(pumpUntil([&] { return focus() == "Summer"; }));
    // First refuses, then agrees. The name with the dot may exist only after the second round.
    for (const int answer : {VK_ESCAPE, VK_RETURN}) {
        desktop.press(VK_F2);
        desktop.type(".Summer");
        // The question opens while Return ends the renaming, so the answer has to be queued before
        // that key is pressed.
        desktop.later([this, answer] { desktop.press(answer); });
        desktop.press(VK_RETURN);
        desktop.pump();
        EXPECT_FALSE(desktop.stepsLeft());
        EXPECT_EQ(has(".Summer"), answer == VK_RETURN);
        // After a refusal, the label may still be open for another attempt. It is closed, so that
        // F2 in the next round starts from the old name.
        if (browser.IsEditingLabel()) desktop.press(VK_ESCAPE);
    }

    for (const char* name : {"/inside/e", "/inside/f"})
        std::filesystem::create_directory(place + name);
    savePicture(place + "/inside/last.jpg", RGB(80, 80, 160), 60, 40);
    browser.OpenPath(place + "/inside", {}, false);
    choose("last.jpg");
    runAndConfirm(ids::DeleteForGood);
    // The folder now holds only folders, and selecting one of them would turn the next Delete into
    // the loss of all its contents. After a folder was deleted, as below with "e", the next folder
    // may be selected.
    EXPECT_TRUE(selection().empty()) << "the next Delete would take a folder";
    choose("e");
    runAndConfirm(ids::DeleteForGood);
    EXPECT_THAT(selection(), ElementsAre("f"));
}

// Companion files that stay behind would be lost for the picture, and be used for the next one with its name.
TEST_F(FileCommands, WhatLiesBesideAPictureGoesWithIt) {
    // The endings cover camera data kept beside the picture, its backup, other metadata and
    // sounds. inside.xmp has the name of a folder, to show that folders have no companion files.
    for (const char* name : {"p11.jpg.exif", "p11.jpg.exifbak", "p11.jpg.xmp", "p11.wav", "p12.wav", "inside.xmp"})
        std::ofstream(place + "/" + name) << name;
    std::filesystem::copy(place + "/p12.jpg", place + "/p12.tif"); // the same shot in two formats with a common note
    browser.ShowChanges();
    // One character per ending, in the order of the list: "xx--x" means that the picture, its
    // .exif and its .wav exist, but neither .exifbak nor .xmp.
    const auto beside = [this](const std::string& picture) {
        std::string found;
        for (const char* ending : {".jpg", ".jpg.exif", ".jpg.exifbak", ".jpg.xmp", ".wav"})
            found += has(picture + ending) ? 'x' : '-';
        return found;
    };
    choose("p11.jpg");
    run(ids::CopyItems);
    run(ids::PasteItems);
    // The original still has all five files. The copy has the picture, .exif and .wav, that is
    // "xx--x", and the sound has taken the same number: "p11 (1).wav".
    EXPECT_EQ(beside("p11") + beside("p11 (1)"), "xxxxxxx--x") << "what was taken out of a picture isn't in its copy";

    choose("p11.jpg");
    desktop.press(VK_F2);
    desktop.type("beach");
    desktop.press(VK_RETURN);
    EXPECT_EQ(beside("p11") + beside("beach"), "-----xxxxx");

    choose("beach.jpg");
    run(ids::CutItems);
    browser.OpenPath(place + "/inside", {}, false);
    run(ids::PasteItems);
    EXPECT_EQ(beside("beach") + beside("inside/beach"), "-----xxxxx");
    choose("beach.jpg");
    runAndConfirm(ids::DeleteForGood);
    EXPECT_EQ(beside("inside/beach"), "-----");

    browser.OpenPath(place, {}, false);
    // p12.jpg and p12.tif share p12.wav. It must survive the first round, because the other
    // picture still needs it, and go with the second.
    for (const char* name : {"p12.jpg", "p12.tif"}) {
        EXPECT_TRUE(has("p12.wav")) << name;
        choose(name);
        runAndConfirm(ids::DeleteForGood);
    }
    EXPECT_FALSE(has("p12.wav"));

    // Without an owner and without a question, the folder is deleted at once.
    EXPECT_TRUE(DoFileOperation(context, nullptr, {}, {place + "/inside"}, FileAction::DeleteForGood));
    EXPECT_TRUE(has("inside.xmp")) << "it isn't the folder's";

    for (const char* name : {"p13.cr2", "p13.wav"}) // the raw file still uses the note
        std::ofstream(place + "/" + name) << name;
    choose("p13.jpg");
    runAndConfirm(ids::DeleteForGood);
    EXPECT_TRUE(has("p13.wav"));

    // A file that is a mount point can't be deleted, not even by the administrator. Mounting
    // p14.jpg onto itself makes the deletion fail without changing the picture.
    const std::string locked = place + "/p14.jpg"; // in use as a mount point
    if (unshare(CLONE_NEWNS) != 0 || mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0 ||
        mount(locked.c_str(), locked.c_str(), nullptr, MS_BIND, nullptr) != 0)
        GTEST_SKIP() << "only the administrator may mount";
    std::ofstream(locked + ".exif") << "texts";
    // The companion file may go only after its picture has really gone; otherwise the failed
    // deletion would leave the picture without its texts.
    EXPECT_FALSE(DoFileOperation(context, nullptr, {}, {locked}, FileAction::DeleteForGood));
    EXPECT_TRUE(has("p14.jpg") && has("p14.jpg.exif"));
    umount2(locked.c_str(), MNT_DETACH);
}

// Deleting the originals after such a copy must not lose anything.
TEST_F(FileCommands, FoldersGetThePicturesOfAlbums) {
    std::string name;
    ASSERT_TRUE(KpxUtilCreateNewFolder(core.cache, place.c_str(), &name, "album", KpxAlbum));
    const std::string album = place + "/album", inside = place + "/inside";
    const std::vector<std::string> pictures{place + "/p11.jpg", place + "/p12.jpg"};
    ASSERT_TRUE(KpxUtilCreateMultipleLinks(core.cache, album.c_str(), &pictures));
    // The copies take their names from the entries, not from the pictures: Sunset.lnk leads to
    // p12.jpg and gives "Sunset.jpg", with the extension of the picture.
    std::filesystem::rename(album + "/p12.jpg.lnk", album + "/Sunset.lnk"); // as a user would name it
    const auto arePictures = [&](const std::string& folder, const std::string& first, const std::string& second) {
        return haveSameContent(folder + first, pictures[0]) && haveSameContent(folder + second, pictures[1]);
    };
    const auto isWhole = [&] { return has("album/p11.jpg.lnk") && has("album/Sunset.lnk"); };
    // Cutting from an album has the same result as copying when the target is an ordinary folder:
    // the album keeps its entries. The second round meets the files of the first, so its pictures
    // get "(1)".
    for (const UINT way : {ids::CopyItems, ids::CutItems}) {
        browser.OpenPath(album, {}, false);
        settle();
        run(ids::SelectAll);
        run(way);
        browser.OpenPath(inside, {}, false);
        run(ids::PasteItems);
        EXPECT_TRUE(isWhole()) << way;
    }
    EXPECT_TRUE(arePictures(inside, "/p11.jpg", "/Sunset.jpg"));
    EXPECT_TRUE(arePictures(inside, "/p11 (1).jpg", "/Sunset (1).jpg"));

    // Whole albums remain albums if they are copied beside themselves or among others.
    std::filesystem::create_directory(place + "/albums");
    context.SetAlbumsFolder(place + "/albums");
    // Three targets for one album: beside itself it becomes "album (1)", and in the albums folder
    // it keeps its name; both still hold links. In the ordinary folder "inside", it becomes a
    // folder with the pictures themselves.
    for (const std::string& folder : {place, place + "/albums", inside})
        EXPECT_TRUE(DoFileOperation(context, nullptr, folder, {album}, FileAction::Copy));
    EXPECT_TRUE(has("album (1)/Sunset.lnk") && has("albums/album/Sunset.lnk"));
    EXPECT_TRUE(arePictures(inside, "/album/p11.jpg", "/album/Sunset.jpg"));
    // Frees the name, since the album itself is to be moved to this place later.
    std::filesystem::remove_all(inside + "/album");
    std::filesystem::create_directory(album + "/more");
    EXPECT_FALSE(DoFileOperation(context, nullptr, album + "/more", {album}, FileAction::Copy)) << "into itself";
    // removeFolder() succeeds only if the folder is empty, so it also shows that the refused copy
    // has left nothing behind.
    EXPECT_TRUE(removeFolder(album + "/more")) << "it is empty";

    // They become folders of pictures on other disks. Moved on their own disk, they remain albums.
    std::string other = "/dev/shm/suite-XXXXXX";
    // mkdtemp() replaces the X characters in the string itself, so `other` holds the real path
    // afterwards. The folder is in shared memory and thus on a different volume than `place`.
    ASSERT_TRUE(mkdtemp(other.data()));
    // Moving to another volume would leave links that depend on the first disk. So both actions
    // bring pictures, the second under "album (1)", and the album stays whole even after the move.
    for (const FileAction action : {FileAction::Copy, FileAction::Move})
        EXPECT_TRUE(DoFileOperation(context, nullptr, other, {album}, action));
    EXPECT_TRUE(isWhole());
    EXPECT_TRUE(arePictures(other, "/album/p11.jpg", "/album/Sunset.jpg"));
    EXPECT_TRUE(arePictures(other, "/album (1)/p11.jpg", "/album (1)/Sunset.jpg"));
    EXPECT_EQ(listFolder(other + "/album")->size(), 2U) << "nothing else of the album";
    // On the same volume, moving is possible without touching the pictures: the album arrives with
    // its links and disappears from its old place.
    EXPECT_TRUE(DoFileOperation(context, nullptr, inside, {album}, FileAction::Move));
    EXPECT_TRUE(has("inside/album/Sunset.lnk") && !has("album"));

    // The folder with all albums isn't an album itself, and keeps its own order.
    context.SetAlbumsFolder(inside);
    // The folder now serves as the folder of all albums and has an order file. When it is copied
    // to another disk, that file must come along, while the album in it is turned into pictures.
    std::ofstream(inside + "/_@KpxSortData.kpx") << "[SortIndex]\r\nalbum\r\n";
    EXPECT_TRUE(DoFileOperation(context, nullptr, other, {inside}, FileAction::Copy));
    EXPECT_TRUE(arePictures(other, "/inside/album/p11.jpg", "/inside/album/Sunset.jpg"));
    EXPECT_TRUE(fileExists(other + "/inside/_@KpxSortData.kpx"));
    std::filesystem::remove_all(other);
}

// The copies could lead nowhere, for example on a stick.
TEST_F(FileCommands, CopiesOfSymbolicLinksAreThePicturesBehindThem) {
    // Four kinds of cases: two links to the same picture, one to a missing file and one to a
    // folder.
    const std::string inside = place + "/inside";
    const std::vector<std::string> links{place + "/sunset.jpg", place + "/gone.jpg", place + "/way",
                                         place + "/last.jpg"};
    const char* const targets[] = {"p11.jpg", "nowhere.jpg", "inside", "p11.jpg"};
    for (size_t i = 0; i < links.size(); ++i)
        std::filesystem::create_symlink(targets[i], links[i]);
    // Links to pictures are replaced by the pictures. For the missing file there is nothing to
    // copy, and "way" leads to the target folder itself, so these two remain links.
    EXPECT_TRUE(DoFileOperation(context, nullptr, inside, links, FileAction::Copy));
    for (const char* name : {"/sunset.jpg", "/last.jpg"}) {
        EXPECT_TRUE(haveSameContent(inside + name, place + "/p11.jpg")) << name;
        EXPECT_FALSE(std::filesystem::is_symlink(inside + name)) << name;
    }
    for (const char* name : {"/gone.jpg", "/way"})
        EXPECT_TRUE(std::filesystem::is_symlink(inside + name)) << name;

    std::filesystem::remove(inside + "/sunset.jpg");
    EXPECT_TRUE(DoFileOperation(context, nullptr, inside, {links[0]}, FileAction::Move));
    // Moving takes the link as it is. is_symlink() looks at the link itself, while has() would
    // look for its target.
    EXPECT_TRUE(std::filesystem::is_symlink(inside + "/sunset.jpg"));
}

// Each entry needs a new name, and looks for it among those of all before.
TEST_F(FileCommands, ManyEntriesForAnAlbumCanBeCancelled) {
    std::string name;
    ASSERT_TRUE(KpxUtilCreateNewFolder(core.cache, place.c_str(), &name, "album", KpxAlbum));
    // The same picture a thousand times gives the names p11.jpg.lnk, "p11 (1).jpg.lnk" and so on
    // up to "p11 (999).jpg.lnk". The search for a free name grows with each entry, so the
    // operation lasts long enough for the progress window to appear.
    const std::vector<std::string> same(1000, place + "/p11.jpg");
    cancelNextWindow();
    // The browser is passed as the owner, because without one there would be no window to cancel.
    EXPECT_FALSE(DoFileOperation(context, browser, place + "/album", same, FileAction::Link));
    EXPECT_FALSE(desktop.stepsLeft());
    // The first entry exists and the last doesn't: the work was stopped on the way, and what had
    // been done until then is kept.
    EXPECT_TRUE(has("album/p11.jpg.lnk"));
    EXPECT_FALSE(has("album/p11 (999).jpg.lnk"));
}

TEST_F(FileCommands, AnEntryWithoutItsPictureHoldsUpNothingElse) {
    std::string name;
    ASSERT_TRUE(KpxUtilCreateNewFolder(core.cache, place.c_str(), &name, "album", KpxAlbum));
    // The same picture twice, so its second entry is named "p11 (1).jpg.lnk". After the picture is
    // removed, two of the three entries lead nowhere.
    const std::vector<std::string> pictures{place + "/p11.jpg", place + "/p12.jpg", place + "/p11.jpg"};
    ASSERT_TRUE(KpxUtilCreateMultipleLinks(core.cache, (place + "/album").c_str(), &pictures));
    std::filesystem::remove(pictures[0]);
    for (const int answer : {IDCANCEL, IDIGNORE}) {
        // Waits for the window that has an Ignore button and presses the button of this round. The
        // step is used up by one window, so a single question has to cover both missing pictures.
        const std::function<void()> press = [&] {
            const HWND button = GetDlgItem(GetActiveWindow(), IDIGNORE);
            button ? void(SendMessage(GetActiveWindow(), WM_COMMAND, WPARAM(answer))) : desktop.later(press);
        };
        desktop.later(press);
        // The result is false in both rounds, since even after ignoring not everything was copied.
        // Only the files that could be copied differ: none after Cancel, p12.jpg and p20.jpg after
        // Ignore.
        EXPECT_FALSE(DoFileOperation(context, browser, place + "/inside",
                                     {place + "/album/p11.jpg.lnk", place + "/album/p11 (1).jpg.lnk",
                                      place + "/album/p12.jpg.lnk", place + "/p20.jpg"},
                                     FileAction::Copy));
        EXPECT_FALSE(desktop.stepsLeft());
        for (const char* name : {"inside/p12.jpg", "inside/p20.jpg"})
            EXPECT_EQ(has(name), answer == IDIGNORE) << name;
    }
}

TEST_F(FileCommands, ADiskThatDoesNotAnswerHoldsUpNothingElse) {
    std::string name;
    ASSERT_TRUE(KpxUtilCreateNewFolder(core.cache, place.c_str(), &name, "album", KpxAlbum));
    const std::string album = place + "/album", away = place + "/inside", target = disk.path + "/target";
    std::filesystem::copy(place + "/p11.jpg", away + "/far.jpg");
    std::filesystem::create_directory(target);
    std::filesystem::create_directory_symlink(away, place + "/way");
    // far.jpg is reached in two ways: directly and through the symbolic link "way". Both lead to
    // the silent disk, though the second path doesn't show it.
    const std::vector<std::string> pictures{place + "/p12.jpg", away + "/far.jpg", place + "/way/far.jpg"};
    ASSERT_TRUE(KpxUtilCreateMultipleLinks(core.cache, album.c_str(), &pictures));
    // Everything below `away` must be prepared before this line, since nothing there answers
    // afterwards.
    const SilentDisk network(away);
    if (!network) GTEST_SKIP() << "only the administrator may mount";
    std::vector<std::string> entries{away + "/far.jpg"};
    // Adds the three links of the album to the picture that is named directly, which makes four
    // entries, of which only the one for p12.jpg can be read.
    for (const FileInfo& file : *listFolder(album, "*.lnk"))
        entries.push_back(album + "/" + file.name);
    ASSERT_EQ(entries.size(), 4U);
    std::string told;
    // Reads the message and closes it. A window without an OK button is a progress window, for
    // which the step queues itself again.
    const std::function<void()> read = [&] { // progress windows may be shown first
        if (!GetDlgItem(GetActiveWindow(), IDOK)) return desktop.later(read);
        EnumChildWindows(GetActiveWindow(), [&](HWND control) {
            told += GetWindowText(control) + "\n";
            return true;
        });
        desktop.press(VK_RETURN);
    };
    desktop.later(read);
    EXPECT_FALSE(DoFileOperation(context, browser, target, entries, FileAction::Copy));
    // p12.jpg is the only file that arrives. The three entries on the silent disk are reported and
    // don't keep the operation waiting.
    EXPECT_EQ(listFolder(target)->size(), 1U);
    EXPECT_TRUE(haveSameContent(target + "/p12.jpg", pictures[0]));
    EXPECT_THAT(told, testing::HasSubstr("respond:\nfar.jpg\nfar"));

    const auto files = std::make_shared<Files>();
    files->text = "file://" + away + "/far.jpg\r\n";
    // Drops must be refused in both directions: first a file from the silent disk, then a good
    // file onto the folder "inside", which is on that disk.
    EXPECT_EQ(desktop.drop(browser.GetThumbnails(), {300, 300}, files, DropCopy), unsigned(DropNone));
    files->text = "file://" + place + "/p12.jpg\r\n";
    EXPECT_EQ(desktop.drop(browser.GetThumbnails(), middle(cellOf("inside")), files, DropCopy), unsigned(DropNone));
}

TEST_F(FileCommands, MenusOpenForPicturesOnADiskThatDoesNotAnswer) {
    std::string name;
    ASSERT_TRUE(KpxUtilCreateNewFolder(core.cache, place.c_str(), &name, "album", KpxAlbum));
    const std::string album = place + "/album", away = place + "/inside";
    std::filesystem::copy(place + "/p11.jpg", away + "/far.jpg");
    std::filesystem::create_directory_symlink(away, place + "/way");
    // The second entry leads to the silent disk through a symbolic link, so neither the entry nor
    // the link shows at once that the picture can't be reached.
    const std::vector<std::string> pictures{place + "/p12.jpg", place + "/way/far.jpg"};
    ASSERT_TRUE(KpxUtilCreateMultipleLinks(core.cache, album.c_str(), &pictures));
    browser.OpenPath(album, {}, false);
    settle();
    const SilentDisk network(away);
    if (!network) GTEST_SKIP() << "only the administrator may mount";
    // Both clicks use Ctrl, so the second round has both pictures selected. With far.jpg alone,
    // removing camera data isn't offered; as soon as p12.jpg is among the selected ones, it is.
    for (const std::string clicked : {"far.jpg", "p12.jpg"}) {
        click(clicked, MK_CONTROL);
        // TrackItemMenu() returns only when the menu is closed, so Escape has to be queued first.
        // If opening the menu waited for the disk, the test would hang at the next line.
        desktop.later([this] { desktop.press(VK_ESCAPE); });
        browser.TrackItemMenu({300, 300});
        EXPECT_FALSE(desktop.stepsLeft());
        EXPECT_EQ(IsCommandEnabled(browser, ids::RemoveCameraData), clicked == "p12.jpg");
    }
}

TEST_F(FileCommands, EachNoteThatCannotFollowItsPictureIsNamed) {
    // The target has sounds with the names of both notes but no pictures of these names. The
    // pictures can thus be copied without a question, and only the notes have no place to go.
    for (const char* name : {"/p11.wav", "/p12.wav"}) {
        std::ofstream(place + name) << "note";
        std::ofstream(place + "/inside" + name) << "somebody's sound";
    }
    click("p11.jpg");
    click("p12.jpg", MK_CONTROL);
    run(ids::CopyItems);
    browser.OpenPath(place + "/inside", {}, false);
    std::string told;
    const std::function<void()> read = [&] { // progress windows may be shown first
        if (!GetDlgItem(GetActiveWindow(), IDOK)) return desktop.later(read);
        EnumChildWindows(GetActiveWindow(), [&](HWND control) {
            told += GetWindowText(control);
            return true;
        });
        desktop.press(VK_RETURN);
    };
    desktop.later(read);
    run(ids::PasteItems);
    // One message must name both notes. It is closed by a single step, so a second message
    // wouldn't be answered.
    EXPECT_THAT(told, testing::AllOf(testing::HasSubstr("p11.wav: "), testing::HasSubstr("p12.wav: ")));
}

// Adds sounds to the pictures. A sound belongs to a picture either through the same name, as
// p11.wav to p11.jpg, or because the picture stores the sound's name.
struct AudioNotes : FileCommands {
    // Some cameras number their sounds and store the name in the picture.
    void nameSound(const std::string& picture, const std::string& sound) const {
        const std::string file = place + "/" + picture;
        const std::unique_ptr<CImageExifData> exif(KxlCreateExifSection(0, 1));
        exif->SetExifTag(ExifTagEntry::text(40964, sound));
        // Updating the data inside the file succeeds only for JPEG files. For other formats, the
        // data is written to a file beside the picture, for example p12.png.exif.
        const bool isJpeg = KxlExifJPGUpdateData(file.c_str(), exif.get(), 0, 0);
        EXPECT_TRUE(isJpeg || KxlExifWriteExternFile((file + ".exif").c_str(), exif.get()));
        // Writes the sound's name as its content, replacing a file that exists. Two pictures can
        // share a sound by being given the same name.
        std::ofstream(place + "/" + sound) << sound;
    }
    // One character per name in the given order, "x" for an existing file and "-" for a missing
    // one.
    std::string now(std::initializer_list<const char*> names) const {
        std::string found;
        for (const char* name : names)
            found += has(name) ? 'x' : '-';
        return found;
    }
};

// both.wav belongs to p13.jpg and p14.jpg. A shared sound is copied when only one of its pictures
// moves, and the copies are merged again when the pictures meet.
TEST_F(AudioNotes, WithNamesOfTheirOwnGoWithTheirPictures) {
    savePicture(place + "/p12.png", RGB(1, 2, 3), 60, 40, pngFormat);
    nameSound("p11.jpg", "snd_1.wav");
    nameSound("p12.png", "snd_2.wav");
    nameSound("p13.jpg", "both.wav");
    nameSound("p14.jpg", "both.wav");
    browser.ShowChanges();
    choose("p12.png");
    desktop.press(VK_F2);
    desktop.type("beach");
    desktop.press(VK_RETURN);
    // The picture's data names snd_2.wav, so the sound must keep that name when the picture is
    // renamed. The .exif file follows the new name.
    EXPECT_EQ(now({"beach.png", "beach.png.exif", "snd_2.wav", "beach.wav"}), "xxx-");

    choose("p11.jpg");
    click("p13.jpg", MK_CONTROL);
    choose("beach.png");
    for (const char* name : {"p11.jpg", "p13.jpg"})
        click(name, MK_CONTROL);
    run(ids::CutItems);
    browser.OpenPath(place + "/inside", {}, false);
    run(ids::PasteItems);
    // p14.jpg hasn't moved, so both.wav stays for it, and p13.jpg gets a copy. The other two
    // sounds leave with their pictures.
    EXPECT_EQ(now({"snd_1.wav", "snd_2.wav", "both.wav"}), "--x");
    EXPECT_EQ(now({"inside/snd_1.wav", "inside/snd_2.wav", "inside/both.wav"}), "xxx");

    // Puts another beach.png.exif into the trash beforehand, so that the companion file of
    // beach.png can't have its own name there. It still has to be found when the picture is taken
    // out again.
    std::ofstream(place + "/beach.png.exif") << "texts of an earlier picture"; // they take the name in the trash
    ASSERT_TRUE(moveToTrash(place + "/beach.png.exif"));
    for (const char* name : {"p11.jpg", "beach.png"}) {
        choose(name);
        runAndConfirm(ids::DeleteItems);
    }
    EXPECT_EQ(now({"inside/snd_1.wav", "inside/snd_2.wav", "inside/beach.png.exif"}), "---");
    browser.OpenPath(SHGetSpecialFolderPath(CSIDL_BITBUCKET), {}, false);
    for (const char* name : {"p11.jpg", "beach.png"})
        browser.SetFocusItem(browser.FindItemByDisplayName(name), MoveFocus | SelectFocused);
    run(ids::CutItems);
    browser.OpenPath(place + "/inside", {}, false);
    run(ids::PasteItems);
    EXPECT_EQ(now({"inside/snd_1.wav", "inside/snd_2.wav", "inside/beach.png.exif"}), "xxx");

    choose("p13.jpg");
    run(ids::CutItems);
    browser.OpenPath(place, {}, false);
    run(ids::PasteItems);
    // both.wav is already in the folder to which p13.jpg returns. It is used as it is, and the
    // copy in "inside" goes, since no picture there needs it.
    EXPECT_EQ(now({"p13.jpg", "both.wav", "inside/both.wav"}), "xx-") << "no copy of the sound is left behind";
}

TEST_F(AudioNotes, OfOneNameNeverGetAnother) {
    std::vector<std::string> pictures;
    for (const char* name : {"p11.jpg", "p12.jpg"}) {
        const std::string folder = place + "/of " + name;
        nameSound(name, "note.wav");
        // Overwrites the content with the picture's name, so that the two sounds called note.wav
        // differ. Each pair then gets a folder of its own.
        std::ofstream(place + "/note.wav") << name;
        ASSERT_TRUE(createFolder(folder));
        for (const std::string& file : {std::string(name), std::string("note.wav")})
            ASSERT_TRUE(moveFile(place + "/" + file, folder + "/" + file));
        pictures.push_back(folder + "/" + name);
    }
    EXPECT_TRUE(DoFileOperation(context, nullptr, place + "/inside", pictures, FileAction::Move));
    // The first sound takes the name. The second can't be renamed to "note (1).wav", since its
    // picture would no longer find it, and so it stays in its old folder while its picture moves.
    EXPECT_EQ(now({"inside/p11.jpg", "inside/p12.jpg", "inside/note.wav", "inside/note (1).wav"}), "xxx-");
    EXPECT_EQ(now({"of p11.jpg/note.wav", "of p12.jpg/note.wav"}), "-x") << "the other picture would play it";

    // As on a card, the selected sound is found by both names.
    std::ofstream(place + "/p13.WAV") << "note";
    // A hard link gives one file two names that differ only in case, as if the disk didn't
    // distinguish them. The sound is selected and is also the note of p13.jpg, but must arrive
    // only once.
    std::filesystem::create_hard_link(place + "/p13.WAV", place + "/p13.wav");
    EXPECT_TRUE(DoFileOperation(context, nullptr, place + "/inside", {place + "/p13.jpg", place + "/p13.WAV"},
                                FileAction::Copy));
    EXPECT_EQ(now({"inside/p13.jpg", "inside/p13.WAV", "inside/p13.wav"}), "xx-");
}

// Each case moves files to a folder that already has p11, p12, p15 and p16.jpg, and all
// replacements are skipped. A sound whose picture stays must stay too, even if it was selected;
// one that is needed on both sides must end up on both.
TEST_F(AudioNotes, StayWithPicturesThatStay) {
    const struct {
        std::vector<std::string> selected;
        const char *left, *there; // the sounds, in the order of `sounds`
    } cases[] = {
        {{"p11.jpg"}, "xxxxx", "-----"},
        {{"p11.jpg", "p11.wav"}, "xxxxx", "-----"},
        {{"p11.jpg", "p11.wav", "p11.txt", "p12.jpg", "snd_2.wav", "p13.jpg", "p13.wav"}, "xx-xx", "--x--"},
        // p14.jpg, which goes, and p15.jpg, which stays, have a common sound. So have p16.cr2 and p16.jpg.
        {{"p14.jpg", "p15.jpg", "both.wav", "p16.wav", "p16.jpg", "p16.cr2"}, "xxxxx", "---xx"},
        {{"."}, "xx-xx", "--xxx"},
    };
    // The five characters of `left` and `there` follow these two lists. In the third case, "xx-xx"
    // and "--x--" mean that only p13.wav has gone, because p13.jpg is the only picture that could
    // move.
    const std::initializer_list<const char*> sounds{"from/p11.wav", "from/snd_2.wav", "from/p13.wav", "from/both.wav",
                                                    "from/p16.wav"};
    const std::initializer_list<const char*> soundsThere{"to/from/p11.wav", "to/from/snd_2.wav", "to/from/p13.wav",
                                                         "to/from/both.wav", "to/from/p16.wav"};
    // Lets the step distinguish the first question of the last case, which is about the folders,
    // from those about files. Only that case selects ".", so the variable needn't be reset.
    bool isMerging = false; // the question whether to merge the folders was answered
    nameSound("p12.jpg", "snd_2.wav");
    nameSound("p14.jpg", "both.wav");
    nameSound("p15.jpg", "both.wav");
    CFavoritesList& favorites = CFavoritesList::shared();
    favorites.append({"Folder", place + "/from"});
    favorites.append({"Picture", place + "/from/p13.jpg"});
    for (const auto& [selected, left, there] : cases) {
        const std::string from = place + "/from", to = place + "/to/from";
        std::filesystem::create_directories(from);
        std::filesystem::create_directories(to);
        for (const char* name :
             {"p11.jpg", "p12.jpg", "p13.jpg", "p14.jpg", "p15.jpg", "p16.jpg", "snd_2.wav", "both.wav"})
            std::filesystem::copy(place + "/" + name, from + "/" + name);
        for (const char* name : {"p11.wav", "p11.txt", "p13.wav", "p16.wav", "p16.cr2"})
            std::ofstream(from + "/" + name) << name;
        for (const char* name : {"p11.jpg", "p12.jpg", "p15.jpg", "p16.jpg"})
            savePicture(to + "/" + name, RGB(1, 2, 3), 60, 40);
        std::vector<std::string> files;
        // "." stands for the folder itself, which is then moved to the parent of the folder it
        // meets.
        for (const std::string& name : selected)
            files.push_back(name == "." ? from : from + "/" + name);
        const std::function<void()> skipAll = [&] {
            const HWND question = GetActiveWindow();
            if (!GetDlgItem(question, Platform_ids::CollisionSkip)) return desktop.later(skipAll);
            // std::exchange() sets the flag at the first question of the folder case and returns
            // its old value, so this is true just once. The folders are then merged with Replace,
            // and the files in them are skipped.
            const bool isAboutFolders = selected[0] == "." && !std::exchange(isMerging, true);
            CheckDlgButton(question, Platform_ids::CollisionForAll, 1);
            // Queued before the answer is sent, since the question about the files may come while
            // the operation continues.
            if (isAboutFolders) desktop.later(skipAll);
            SendMessage(question, WM_COMMAND,
                        isAboutFolders ? Platform_ids::CollisionReplace : Platform_ids::CollisionSkip);
        };
        desktop.later(skipAll);
        DoFileOperation(context, browser, selected[0] == "." ? place + "/to" : to, files, FileAction::Move);
        EXPECT_FALSE(desktop.stepsLeft());
        EXPECT_EQ(now(sounds), left) << selected.back();
        EXPECT_EQ(now(soundsThere), there) << selected.back();
        // Both folders are removed, so that each case starts with the same files, whatever the one
        // before has moved.
        std::filesystem::remove_all(from);
        std::filesystem::remove_all(to);
    }
    // p13.jpg could move completely, so its favourite has followed. The favourite for the folder
    // must keep the old path, because skipped files remain there.
    EXPECT_EQ(favorites.at(0)->item.path, place + "/from") << "a part of the folder has stayed";
    EXPECT_EQ(favorites.at(1)->item.path, place + "/to/from/p13.jpg");
    // The list is shared by the whole program, so the entries would be seen by other tests.
    favorites.RemoveAll();
}

// The sound may be a recording that only has the same name as the picture by chance.
TEST_F(AudioNotes, GoForGoodOnlyWhenTheQuestionTellsOfThem) {
    for (const char* name : {"p11.wav", "p12.wav", "p13.wav", "p14.wav", "p14.cr2"})
        std::ofstream(place + "/" + name) << "sound";
    click("p11.jpg");
    EXPECT_THAT(runAndRead(ids::DeleteForGood), testing::HasSubstr("p11.jpg and its audio note p11.wav from"));
    EXPECT_FALSE(has("p11.wav"));

    choose("p12.jpg");
    for (const char* name : {"p13.jpg", "p14.jpg", "inside"})
        click(name, MK_CONTROL);
    const std::string asked = runAndRead(ids::DeleteForGood);
    // p12.wav and p13.wav make two. p14.wav isn't counted, since p14.cr2 has the same name and
    // isn't deleted.
    EXPECT_THAT(asked, testing::HasSubstr("2 audio notes go with")) << "the negative keeps its own";
    EXPECT_THAT(asked, testing::HasSubstr("This includes everything in the folders"));
    EXPECT_EQ(now({"p12.wav", "p13.wav", "p14.wav"}), "--x");

    std::ofstream(place + "/p15.wav") << "sound";
    // There is no owner, so there is no question that could mention the note. The picture goes,
    // and the sound is left.
    EXPECT_TRUE(DoFileOperation(context, nullptr, {}, {place + "/p15.jpg"}, FileAction::DeleteForGood));
    EXPECT_EQ(now({"p15.jpg", "p15.wav"}), "-x") << "nobody was asked";
}

// As if "Rename and move" had numbered them.
TEST_F(AudioNotes, AndTextsFollowPicturesThatTakeEachOthersNames) {
    const std::vector<std::string> names{place + "/p11", place + "/p12", place + "/p13", place + "/p14"};
    std::vector<MovedFile> moved;
    // Frees the first name, so that each picture can take the name of the one before it: p12
    // becomes p11, p13 becomes p12, and p14 becomes p13.
    std::filesystem::remove(names[0] + ".jpg");
    for (size_t i = 1; i < names.size(); ++i) {
        // Each companion file contains the index of its picture. The files of p13, for example,
        // contain 2 and must be found at p12 afterwards. Moving them in an unsuitable order would
        // overwrite files that have yet to be moved.
        for (const char* ending : {".jpg.exif", ".jpg.exifbak", ".wav"})
            std::ofstream(names[i] + ending) << i;
        std::filesystem::rename(names[i] + ".jpg", names[i - 1] + ".jpg");
        moved.push_back({names[i] + ".jpg", names[i - 1] + ".jpg"});
    }
    FollowMovedFiles(context, browser, moved);
    for (size_t i = 1; i < names.size(); ++i)
        for (const char* ending : {".jpg.exif", ".jpg.exifbak", ".wav"})
            EXPECT_EQ(readTextFile(names[i - 1] + ending).valueOr("none"), std::to_string(i)) << ending;

    // Two pictures of one shot have a common note.
    for (const char* name : {"/p20.wav", "/p21.wav"})
        std::ofstream(place + name) << name;
    std::filesystem::rename(place + "/p21.jpg", place + "/n3.jpg");
    std::filesystem::rename(place + "/p20.jpg", place + "/n2.jpg");
    std::filesystem::copy(place + "/n2.jpg", place + "/p21.tif");
    // p20.wav is the note of p20.jpg and p20.tif, which go to different names, so it is needed
    // twice: as n2.wav and as p21.wav. The old p21.wav must have become n3.wav before its name is
    // taken again.
    FollowMovedFiles(context, browser,
                     {{place + "/p21.jpg", place + "/n3.jpg"},
                      {place + "/p20.jpg", place + "/n2.jpg"},
                      {place + "/p20.tif", place + "/p21.tif"}});
    for (const auto& [name, note] :
         {std::pair("/n3.wav", "/p21.wav"), {"/p21.wav", "/p20.wav"}, {"/n2.wav", "/p20.wav"}})
        EXPECT_EQ(readTextFile(place + name).valueOr("none"), note) << name;
    EXPECT_FALSE(has("p20.wav"));

    for (const char* name : {"p15.wav", "diploma.txt"}) // the second is named in the replaced picture as its sound
        std::ofstream(place + "/" + name) << name;
    std::filesystem::rename(place + "/p15.jpg", place + "/p16.jpg");
    // The replaced picture names diploma.txt as its sound. When things of a replaced picture are
    // cleared away, this text must not be taken for one, whatever the picture says.
    FollowMovedFiles(context, browser, {{place + "/p15.jpg", place + "/p16.jpg"}},
                     {{place + "/p16.jpg", place + "/diploma.txt"}});
    EXPECT_EQ(now({"p16.wav", "diploma.txt"}), "xx");

    // As if the original couldn't be deleted after it was copied to another disk.
    std::filesystem::copy(place + "/p17.jpg", place + "/inside/p17.jpg");
    for (const char* name : {"p17.jpg.exif", "p17.wav"})
        std::ofstream(place + "/" + name) << name;
    // The original is still in its place, so its companion files are copied, not moved, and both
    // pictures have them afterwards.
    FollowMovedFiles(context, browser, {{place + "/p17.jpg", place + "/inside/p17.jpg"}});
    EXPECT_EQ(now({"p17.jpg.exif", "p17.wav", "inside/p17.jpg.exif", "inside/p17.wav"}), "xxxx");
}

TEST_F(AudioNotes, AndTextsOfAReplacedPictureDoNotBecomeThoseOfTheNext) {
    // Each file contains its own relative path, so its text shows later whether it is the old one
    // from "inside" or the one that came with the moved picture.
    const auto write = [this](const std::string& name) { std::ofstream(place + "/" + name) << name; };
    const auto textOf = [this](const std::string& name) { return readTextFile(place + "/" + name).valueOr("none"); };
    for (const char* name : {"p11.jpg", "p12.jpg", "p13.jpg"})
        std::filesystem::copy(place + "/" + name, place + "/inside/" + name);
    for (const char* name : {"inside/p11.jpg.exif", "inside/p11.jpg.exifbak", "inside/p11.wav", "inside/p12.jpg.exif",
                             "inside/p12.jpg.exifbak", "inside/p12.wav", "inside/p13.wav", "inside/p13.cr2",
                             "p12.jpg.exif", "p12.jpg.exifbak", "p12.wav", "p13.wav"})
        write(name);
    click("p11.jpg");
    for (const char* name : {"p12.jpg", "p13.jpg"})
        click(name, MK_CONTROL);
    run(ids::CutItems);
    browser.OpenPath(place + "/inside", {}, false);
    // Closes the message that p13.wav couldn't be replaced, since the raw file still uses it.
    const std::function<void()> closeMessage = [&] {
        GetDlgItem(GetActiveWindow(), IDOK) ? desktop.press(VK_RETURN) : desktop.later(closeMessage);
    };
    // Answers the first collision for all files and then queues the step for the message, which
    // can appear only after the files were moved.
    const std::function<void()> replaceAll = [&] {
        if (!GetDlgItem(GetActiveWindow(), Platform_ids::CollisionReplace)) return desktop.later(replaceAll);
        CheckDlgButton(GetActiveWindow(), Platform_ids::CollisionForAll, 1);
        SendMessage(GetActiveWindow(), WM_COMMAND, Platform_ids::CollisionReplace);
        desktop.later(closeMessage);
    };
    desktop.later(replaceAll);
    run(ids::PasteItems);
    // The new p11.jpg has no companion files. The old .exif would be taken for its data and
    // therefore goes; the backup and the sound stay.
    EXPECT_EQ(textOf("inside/p11.jpg.exif"), "none");
    EXPECT_EQ(textOf("inside/p11.jpg.exifbak") + textOf("inside/p11.wav"), "inside/p11.jpg.exifbakinside/p11.wav");
    // p12.jpg brings all three files, and each replaces the one of the old picture.
    EXPECT_EQ(textOf("inside/p12.jpg.exif") + textOf("inside/p12.jpg.exifbak") + textOf("inside/p12.wav"),
              "p12.jpg.exifp12.jpg.exifbakp12.wav");
    // The sound in "inside" belongs to p13.cr2 as well and can't be replaced. The new sound stays
    // at its old place, so neither is lost.
    EXPECT_EQ(textOf("inside/p13.wav") + textOf("p13.wav"), "inside/p13.wavp13.wav");
    const std::string trash = SHGetSpecialFolderPath(CSIDL_BITBUCKET);
    // What was replaced or removed goes to the trash and could be restored from there.
    for (const char* name : {"/p11.jpg.exif", "/p12.jpg.exif", "/p12.jpg.exifbak", "/p12.wav"})
        EXPECT_TRUE(fileExists(trash + name)) << name;
}

// As if both pictures had been moved to that folder, where the first got a number.
TEST_F(AudioNotes, AndTextsStayWithAMarkedPictureThatIsAlreadyThere) {
    ASSERT_TRUE(createFolder(place + "/from"));
    ASSERT_EQ(symlink("inside", (place + "/link").c_str()), 0);
    const std::string there = place + "/inside/p11";
    // The same folder is named directly and then through a symbolic link. In the second round,
    // source and target of p11.jpg differ as texts although they are the same file, so comparing
    // paths alone isn't enough.
    for (const std::string& target : {place + "/inside", place + "/link"}) {
        for (const char* name : {"/p11.jpg", "/p11 (1).jpg"})
            std::filesystem::copy(place + "/p11.jpg", place + "/inside" + name);
        for (const char* folder : {"/from", "/inside"})
            for (const char* name : {"/p11.jpg.exif", "/p11.wav"})
                std::ofstream(place + folder + name) << folder;
        // The second entry moves p11.jpg onto itself, and the list of replaced pictures names the
        // same file. Its texts and sound must still not be cleared away or given to "p11 (1).jpg",
        // which has its own from the other folder.
        FollowMovedFiles(context, nullptr,
                         {{place + "/from/p11.jpg", target + "/p11 (1).jpg"}, {there + ".jpg", target + "/p11.jpg"}},
                         {{target + "/p11.jpg", target + "/p11.wav"}});
        for (const char* ending : {".jpg.exif", ".wav"}) {
            EXPECT_EQ(readTextFile(there + ending).valueOr("none"), "/inside") << target << ending;
            EXPECT_EQ(readTextFile(there + " (1)" + ending).valueOr("none"), "/from") << target << ending;
        }
        // Starts the second round with an empty folder, since the files of the first have the same
        // names.
        std::filesystem::remove_all(place + "/inside");
        ASSERT_TRUE(createFolder(place + "/inside"));
    }
}

TEST_F(FileCommands, KeysGoOnAfterPicturesGotOtherNames) {
    const std::string rename = "Dialogs\\Convert\\Rename";
    SettingsWriteInt(rename, "PPRename", 1);
    // {N} stands for the old name, so p11.jpg becomes p11x.jpg. The settings are what the dialog
    // shows when it opens, so the test needn't type the pattern.
    SettingsWriteString(rename, "PPName", "{N}x");
    const auto control = [](int id) {
        HWND found = nullptr;
        // The controls are on pages within the dialog, so each child window is asked for the
        // number. Returning false ends the search as soon as the control is found.
        EnumChildWindows(GetActiveWindow(), [&](HWND child) { return !(found = GetDlgItem(child, id)); });
        return found;
    };
    // Runs the command and answers its dialog. Without a folder, the files are renamed where they
    // are. `next` handles a window that appears after the dialog was accepted, and is therefore
    // queued before that.
    const auto renameAll = [&](const std::string& folder, const std::function<void()>& next = {}) {
        const std::function<void()> answer = [&] {
            if (!GetDlgItem(GetActiveWindow(), ids::ApplyToAll)) return desktop.later(answer);
            if (!folder.empty()) SendMessage(control(ids::OtherFolder), BM_CLICK);
            if (!folder.empty()) SetWindowText(control(ids::TargetFolder), folder);
            if (next) desktop.later(next);
            SendMessage(GetActiveWindow(), WM_COMMAND, ids::ApplyToAll);
        };
        desktop.later(answer);
        run(ids::RenameAndMove);
        EXPECT_FALSE(desktop.stepsLeft());
    };
    // The sound is selected and is also the note of p11.jpg. It must be renamed once, together
    // with its picture, and is left out of the selection that follows.
    std::ofstream(place + "/p11.wav") << "its sound, which follows it";
    ASSERT_TRUE(pumpUntil([&] { return browser.FindItemByDisplayName("p11.wav"); }));
    click("p11.jpg");
    click("p11.wav", MK_CONTROL);
    click("p12.jpg", MK_CONTROL);
    renameAll("");
    EXPECT_TRUE(has("p11x.wav"));
    EXPECT_THAT(selection(), ElementsAre("p11x.jpg", "p12x.jpg"));
    click("p13.jpg");
    click("p14.jpg", MK_CONTROL);
    renameAll(place + "/inside");
    EXPECT_TRUE(has("inside/p13x.jpg") && has("inside/p14x.jpg"));
    // Both pictures have left the folder, so the item after them is selected and the keyboard can
    // be used further.
    EXPECT_THAT(selection(), ElementsAre("p15.jpg"));

    const std::string card = place + "/inside";
    // The folder is mounted onto itself, so that it can be made read-only without affecting
    // anything else.
    if (!hasOwnMounts || mount(card.c_str(), card.c_str(), nullptr, MS_BIND, nullptr) != 0) {
        SettingsDeleteKeyTree(rename);
        GTEST_SKIP() << "only the administrator may mount";
    }
    // Linux ignores the read-only flag in the first bind mount, so it is set by a second call that
    // remounts it.
    ASSERT_EQ(mount(nullptr, card.c_str(), nullptr, MS_REMOUNT | MS_BIND | MS_RDONLY, nullptr), 0);
    browser.OpenPath(card, {}, false);
    run(ids::SelectAll);
    std::string told;
    const std::function<void()> hear = [&] {
        if (!GetDlgItem(GetActiveWindow(), Platform_ids::WarningSign)) return desktop.later(hear);
        told = GetDlgItemText(GetActiveWindow(), Platform_ids::WarningSign);
        desktop.press(VK_RETURN);
    };
    // p13x.jpg can be copied from the card but not removed from it. The copy is named p13xx.jpg,
    // the original stays, and the message must list both pictures that remain.
    renameAll(place, hear);
    EXPECT_TRUE(has("p13xx.jpg") && has("inside/p13x.jpg"));
    EXPECT_NE(told.find("removed from their old place:\np13x.jpg\np14x.jpg"), told.npos) << told;
    umount2(card.c_str(), MNT_DETACH);
    // The settings are stored beyond this test, so the pattern would otherwise appear in the
    // dialog of others. The same is done above if the test is skipped.
    SettingsDeleteKeyTree(rename);
}

// The raw file would look like the rest of a deleted photograph.
TEST_F(FileCommands, RawFilesGoWithTheirPhotographsIfTheUserWantsIt) {
    for (const char* name : {"p11.nef", "p12.nef", "p13.nef"})
        ASSERT_TRUE(replaceFile(place + "/" + name, "raw"));
    // The cases build on each other: the second moves p11, the third and fourth try the same
    // picture with different answers, and the last starts from where the fifth has put p13.jpg.
    const struct {
        std::vector<std::string> names;
        const char* target;
        int answer; // 0: there is no question
        bool rawFollows;
    } moves[] = {{{"p11.jpg"}, "", 0, false}, // it is already there
                 {{"p11.jpg", "p11.nef"}, "/inside", 0, true},
                 {{"p12.jpg"}, "/inside", IDCANCEL, false},
                 {{"p12.jpg"}, "/inside", IDYES, true},
                 {{"p13.jpg"}, "/inside", 0, true}, // answered for these folders
                 {{"inside/p13.jpg"}, "", IDNO, false}};
    // "Yes" in the fourth case is remembered for moves from `place` to "inside", so the fifth asks
    // nothing. The last goes in the opposite direction, is asked anew, and "No" leaves the raw
    // file behind.
    for (const auto& [names, target, answer, rawFollows] : moves) {
        SCOPED_TRACE(names[0] + " to " + target);
        std::vector<std::string> files;
        for (const std::string& name : names)
            files.push_back(place + "/" + name);
        std::string told;
        if (answer)
            desktop.later([&told, answer = answer] {
                told = GetDlgItemText(GetActiveWindow(), Platform_ids::QuestionSign);
                SendMessage(GetActiveWindow(), WM_COMMAND, WPARAM(answer));
            });
        DoFileOperation(context, browser, place + target, files, FileAction::Move);
        // The path beside the old place of the picture. If the raw file is still there, it hasn't
        // followed.
        const std::string raw = path::withExtension(files[0], ".nef");
        EXPECT_EQ(told.ends_with("\n" + path::fileName(raw)), answer != 0) << told;
        // The picture remains only in two cases: in the first, which moves it to the folder where
        // it already is, and after Cancel. "No" refuses the raw file alone, not the move.
        EXPECT_EQ(fileExists(files[0]), !*target ? names[0] == "p11.jpg" : answer == IDCANCEL);
        EXPECT_EQ(fileExists(raw), !rawFollows);
    }
}

TEST_F(FileCommands, DisksAndTheTrashStayWhereTheyAre) {
    // These five commands would remove the item from its place or change its name. Copying is
    // checked separately, since it must remain possible.
    constexpr UINT commands[] = {ids::CutItems, ids::DeleteItems, ids::DeleteForGood, ids::MoveToFolder,
                                 ids::RenameItem};
    // Opens the parent, selects the child and counts how many of the five commands are enabled:
    // none for a volume or the computer, all for an ordinary folder.
    const auto offered = [&](const ItemIdList& parent, const ItemIdList& child) {
        EXPECT_TRUE(browser.OpenPidl(parent, {}, false));
        const KpxItem item = KpxFolderFindItem(browser.GetFolder(), &child);
        EXPECT_TRUE(item);
        browser.SetFocusItem(item, MoveFocus | SelectFocused | ClearSelection);
        EXPECT_TRUE(IsCommandEnabled(browser, ids::CopyItems));
        return std::ranges::count_if(commands, [&](UINT id) { return IsCommandEnabled(browser, id); });
    };
    const ItemIdList computer({ItemKind::Computer, {}});
    EXPECT_EQ(offered(computer, ItemIdList({ItemKind::Volume, "/"})), 0);
    EXPECT_EQ(offered({}, computer), 0);
    EXPECT_EQ(offered(*SHParseDisplayName(place), ItemIdList({ItemKind::Name, "inside"})), std::ssize(commands));
    for (const int mode : {ThumbnailMode, ReportMode}) { // also if renaming isn't started by a command
        browser.SetListMode(mode);
        browser.OpenPidl(computer, {}, false);
        browser.SetFocusItem(KpxFolderGetNextItem(browser.GetFolder(), nullptr), MoveFocus | SelectFocused);
        // Calls the method directly, as the views can do without a command, so the disabled menu
        // entry alone wouldn't prevent the renaming.
        browser.BeginRename();
        EXPECT_FALSE(browser.IsEditingLabel());
    }
}

// The trash can contain files with the same name from several folders.
TEST_F(FileCommands, InTheTrashEachPictureKeepsItsOwnNote) {
    const std::string trash = SHGetSpecialFolderPath(CSIDL_BITBUCKET);
    savePicture(place + "/inside/p11.jpg", RGB(1, 2, 3), 60, 40);
    std::ofstream(place + "/inside/p11.wav") << "note";
    // Takes the place of the fixture's choose(), as the item can be in different folders, and sets
    // the focus without needing a cell to click on.
    const auto choose = [this](const std::string& folder, const std::string& name) {
        browser.OpenPath(folder, {}, false);
        const KpxItem item = browser.FindItemByDisplayName(name);
        EXPECT_TRUE(item) << name;
        browser.SetFocusItem(item, MoveFocus | SelectFocused | ClearSelection);
    };
    // This p11.jpg goes first and keeps its name in the trash. The second, which has a note,
    // becomes p11.2.jpg there.
    choose(place, "p11.jpg"); // doesn't have a note
    runAndConfirm(ids::DeleteItems);
    choose(place + "/inside", "p11.jpg");
    run(ids::CutItems);
    browser.OpenPath(trash, {}, false);
    runAndConfirm(ids::PasteItems); // the same as deleting
    EXPECT_FALSE(has("inside/p11.jpg") || has("inside/p11.wav"));

    choose(trash, "p11.jpg");
    // Deletes the picture without a note. The sound in the trash belongs to the other p11.jpg and
    // must remain, as the last check shows.
    runAndConfirm(ids::DeleteForGood);
    choose(trash, "p11.2.jpg");
    run(ids::CutItems);
    browser.OpenPath(place, {}, false);
    run(ids::PasteItems);
    EXPECT_TRUE(has("p11.jpg") && has("p11.wav")) << "under its own name";
}

TEST_F(FileCommands, HiddenFoldersAreNamedInADialog) {
    // With this filter, the browser shows no folders, so a new one couldn't be named at its place
    // in the view. A dialog asks for the name instead, and nothing is created if it is cancelled.
    browser.SetFilter({.name = "*.jpg"});
    EXPECT_TRUE(pumpUntil([&] { return browser.CountItems().items == 30; }));
    desktop.later([this] { desktop.press(VK_ESCAPE); });
    run(ids::MakeFolder);
    EXPECT_FALSE(has("New folder"));

    // Three steps for three windows: the dialog with a name that is taken, the message about it,
    // and the dialog again with a free name. They are used in the order in which they were queued.
    desktop.later([this] {
        desktop.type("inside"); // this name already exists
        desktop.press(VK_RETURN);
    });
    desktop.later([this] { desktop.press(VK_RETURN); }); // closes the message
    desktop.later([this] {
        desktop.type("Summer");
        desktop.press(VK_RETURN);
    });
    run(ids::MakeFolder);
    EXPECT_FALSE(desktop.stepsLeft());
    EXPECT_TRUE(has("Summer") && !has("New folder"));

    context.SetAlbumsFolder(place);
    desktop.later([this] { desktop.press(VK_ESCAPE); });
    run(ids::MakeAlbum);
    EXPECT_FALSE(has("New album"));

    browser.SetFilter({});
    // In /proc, nobody can create folders, not even the administrator.
    EXPECT_TRUE(browser.OpenPath("/proc/self", {}, false));
    runAndConfirm(ids::MakeFolder); // closes the message that no folder can be created here
}

TEST_F(FileCommands, NewFilesReplaceOthersOnlyWhenAsked) {
    std::vector<std::string> files;
    for (const char* name : {"p11.jpg", "fresh.jpg", "p12.jpg", "p13.jpg", "p14.jpg"}) {
        files.push_back(disk.path + "/" + name);
        // The new files contain just the three characters "new". isNew() recognises them by that
        // size, since the pictures they compete with are larger.
        std::ofstream(files.back()) << "new";
    }
    const auto answer = [this](int id) {
        desktop.later([id] { SendMessage(GetActiveWindow(), WM_COMMAND, WPARAM(id)); });
    };
    const auto isNew = [this](const std::string& name) { return std::filesystem::file_size(place + "/" + name) == 3; };
    // The end of the session closes the question without an answer. That must count as a refusal,
    // so neither file is replaced.
    desktop.later([] { PostQuitMessage(0); }); // the session ends
    EXPECT_FALSE(TakeNewFiles(context, browser, place, {files[0], files[2]}));
    MSG message;
    // A modal window that receives WM_QUIT passes it on to the loop outside. It is removed, or the
    // next message loop would end at once.
    PeekMessage(&message, nullptr, WM_QUIT, WM_QUIT, PM_REMOVE);
    EXPECT_FALSE(isNew("p11.jpg") || isNew("p12.jpg"));

    // Three answers for five files: p11.jpg is skipped, fresh.jpg is new and needs no question,
    // p12.jpg is replaced, and at p13.jpg everything ends, so p14.jpg isn't reached.
    answer(ids::SkipFile);
    answer(IDOK);
    answer(IDCANCEL);
    EXPECT_FALSE(TakeNewFiles(context, browser, place, files));
    EXPECT_TRUE(isNew("fresh.jpg") && isNew("p12.jpg"));
    EXPECT_FALSE(isNew("p11.jpg") || isNew("p13.jpg") || isNew("p14.jpg"));

    // One answer covers all three files that exist; a second question would find no step.
    answer(ids::ReplaceAll);
    EXPECT_TRUE(TakeNewFiles(context, browser, place, {files[0], files[3], files[4]}));
    EXPECT_TRUE(isNew("p11.jpg") && isNew("p13.jpg") && isNew("p14.jpg"));

    std::filesystem::remove(place + "/p11.jpg");
    // p11.jpg is now a link to p15.jpg. Writing through it would change a picture that the
    // question hasn't named.
    std::filesystem::create_symlink("p15.jpg", place + "/p11.jpg");
    answer(IDOK);
    EXPECT_TRUE(TakeNewFiles(context, browser, place, {files[0]}));
    EXPECT_TRUE(isNew("p11.jpg") && !isNew("p15.jpg")) << "the link goes, not what it leads to";
}

TEST_F(FileCommands, VerbsReachWhatTheProgramHas) {
    RegisterItemVerbs();
    std::string title;
    click("p11.jpg");
    desktop.later([&] {
        title = GetWindowText(GetActiveWindow());
        desktop.press(VK_ESCAPE);
    });
    EXPECT_TRUE(browser.InvokeVerb(KpxFind));
    EXPECT_EQ(title, GetAppText(ids::SearchTitle));
    // The verbs are registered for the whole program, so they are removed again for other tests.
    for (const char* verb : {"edit", "find", "print"})
        setVerb(verb, {});
}

TEST_F(FileCommands, DragsGoIntoFoldersAndAway) {
    click("p11.jpg");
    click("p12.jpg", MK_CONTROL);
    dragTo("p12.jpg", middle(cellOf("p15.jpg"))); // into the same folder
    EXPECT_EQ(dropped, unsigned(DropNone));
    dragTo("p12.jpg", middle(cellOf("inside")));
    EXPECT_EQ(dropped, unsigned(DropMove));
    EXPECT_TRUE(has("inside/p11.jpg") && has("inside/p12.jpg") && !has("p11.jpg"));
    // Two of the 31 items have left the folder. Without waiting, the positions used below could
    // still be those of the old layout.
    EXPECT_TRUE(pumpUntil([&] { return browser.CountItems().items == 29; }));
    settle();

    click("inside");
    dragTo("inside", middle(cellOf("inside"))); // into itself
    EXPECT_EQ(dropped, unsigned(DropNone));

    // Pressing Ctrl after the mouse button doesn't copy.
    const HWND view = browser.GetThumbnails();
    // The button goes down without Ctrl, and the key is added during the movement. The item that
    // was pressed is selected at the end.
    desktop.moveTo(view, middle(cellOf("p15.jpg")));
    desktop.buttonDown();
    desktop.moveTo(view, middle(cellOf("inside")), MK_CONTROL);
    desktop.buttonUp();
    EXPECT_THAT(selection(), ElementsAre("p15.jpg"));

    // Files of another program are dropped beside the items.
    const auto files = std::make_shared<Files>();
    std::ofstream(disk.path + "/a new one.jpg") << "picture";
    files->text = "file://" + disk.path + "/a%20new%20one.jpg\r\n";
    // The other program only permits copying, so its file remains. The second drop, in the list
    // view, meets the first copy and gets "(1)".
    EXPECT_EQ(desktop.drop(browser.GetThumbnails(), {300, 300}, files, DropCopy), unsigned(DropCopy));
    EXPECT_TRUE(has("a new one.jpg") && std::filesystem::exists(disk.path + "/a new one.jpg"));
    browser.SetListMode(ReportMode);
    const POINT besideTip{20, 150}; // a point where the picture tip can't be in the way
    EXPECT_EQ(desktop.drop(browser.GetItemList(), besideTip, files, DropCopy), unsigned(DropCopy));
    EXPECT_TRUE(has("a new one (1).jpg"));
}

// The effect depends on the keys, on the source, on the target folder and on their volumes.
TEST_F(FileCommands, DragsTellWhatTheyWouldDo) {
    std::string name;
    ASSERT_TRUE(KpxUtilCreateNewFolder(core.cache, place.c_str(), &name, "album", KpxAlbum));
    browser.ShowChanges();
    const std::string here = place + "/inside/a.jpg", elsewhere = "/dev/shm/a.jpg";
    constexpr unsigned all = DropCopy | DropMove | DropLink;
    // Each case gives the file, the folder under the pointer ("" for an empty place in the view),
    // the pressed keys, the effects that the source permits, and the expected effect. With the
    // right button, the expected value is the set of choices for the menu.
    const struct {
        std::string file, folder;
        unsigned keys, offered, expected;
    } cases[] = {
        {here, "", 0, all, DropMove},
        {here, "", MK_CONTROL, all, DropCopy},
        {here, "", MK_CONTROL | MK_SHIFT, all, DropLink},
        {here, "", MK_CONTROL | MK_SHIFT, DropCopy | DropMove, DropCopy}, // links aren't offered, so only Ctrl counts
        {here, "", 0, DropCopy, DropCopy},
        {here, "inside", 0, all, DropNone}, // already in this folder
        {here, "inside", MK_CONTROL, all, DropCopy},
        {here, "album", 0, all, DropLink},
        {here, "album", 0, DropCopy, DropNone},
        {place + "/album/a.jpg.lnk", "album", 0, all, DropNone}, // already in this folder
        {place + "/album/a.jpg.lnk", "", 0, all, DropCopy},      // the picture goes, and the album keeps its entry
        {place + "/album/a.jpg.lnk", "inside", MK_SHIFT, all, DropCopy},
        {place + "/album/a.jpg.lnk", "inside", MK_RBUTTON, all, DropCopy | DropLink},
        {place + "/album", "inside", 0, all, DropMove},
        {place + "/album", "album", 0, all, DropNone}, // into itself
        {elsewhere, "", 0, all, DropCopy},             // on another volume
        {elsewhere, "", MK_SHIFT, all, DropMove},
        {elsewhere, "", 0, DropMove, DropMove},
        {place, "inside", 0, all, DropNone}, // into itself
        {here, "", MK_RBUTTON, all, all},    // the user chooses in a menu
        {here, "inside", MK_RBUTTON, all, DropCopy | DropLink},
        {place, "inside", MK_RBUTTON, all, DropLink},
    };
    for (const auto& each : cases)
        EXPECT_EQ(effectOn(each.folder, each.file, each.keys, each.offered), each.expected)
            << each.file << " to " << each.folder << ", " << each.keys;
    // Hovering over a folder during a drag must not leave the focus there.
    EXPECT_FALSE(browser.GetFocusedItem()); // the focus is as before the drags
    desktop.click(browser.GetThumbnails(), middle(cellOf("inside")));
    // The same drag was answered with DropCopy in the table. The only difference is the click on
    // this folder just before.
    EXPECT_EQ(effectOn("inside", here, MK_CONTROL, all), unsigned(DropNone)) << "the click has only slipped";
}

// Whoever tidies up among the albums would otherwise delete the only copy.
TEST_F(FileCommands, PicturesStayInTheirFolderWhenPutAmongAlbums) {
    const std::string albums = disk.path + "/albums";
    std::filesystem::create_directories(albums + "/plain");
    context.SetAlbumsFolder(albums);
    context.SetMyPicturesFolder(place);
    click("p11.jpg");
    click("p12.jpg", MK_CONTROL);
    // The pictures are cut, but an album takes only links, so they stay where they are. They also
    // remain on the clipboard and are really moved later, when they are pasted into an ordinary
    // folder.
    run(ids::CutItems);
    run(ids::MakeAlbum);
    desktop.type("Summer");
    desktop.press(VK_RETURN);
    run(ids::PasteItems);
    EXPECT_EQ(browser.GetFolderPath(), albums + "/Summer");
    EXPECT_THAT(selection(), ElementsAre("p11.jpg", "p12.jpg"));
    EXPECT_TRUE(fileExists(albums + "/Summer/p11.jpg.lnk") && has("p11.jpg") && has("p12.jpg"));
    // Return accepts the folder that is proposed. As the proposal is the album itself, no copies
    // appear in the pictures folder.
    desktop.later([this] { desktop.press(VK_RETURN); });
    run(ids::MoveToFolder);
    EXPECT_FALSE(has("p11 (1).jpg")) << "begins in the album";
    // The path leads to a card that isn't there. An entry for it could show nothing, so none is
    // made and the result is false.
    EXPECT_FALSE(DoFileOperation(context, nullptr, albums + "/Summer", {"/media/card/p13.jpg"}, FileAction::Link));
    EXPECT_FALSE(fileExists(albums + "/Summer/p13.jpg.lnk")) << "the card was taken out";

    browser.OpenPath(albums + "/plain", {}, false);
    run(ids::PasteItems);
    EXPECT_TRUE(fileExists(albums + "/plain/p11.jpg") && !has("p11.jpg")) << "it is a folder like any other";
    settle();
    click("p11.jpg");
    run(ids::CutItems);
    browser.OpenPath(albums, {}, false);
    // Pasting directly into the folder of all albums copies files that were cut, so both places
    // have the picture afterwards.
    run(ids::PasteItems);
    EXPECT_TRUE(fileExists(albums + "/p11.jpg") && fileExists(albums + "/plain/p11.jpg")) << "no album is selected";
    settle();

    constexpr unsigned all = DropCopy | DropMove | DropLink;
    // The view now shows the folder of all albums. Without keys, a picture is copied there, moved
    // into the plain folder and linked in the album. Folders and files from the trash are moved,
    // and Shift moves a picture as well.
    const struct {
        std::string folder, file;
        unsigned keys, expected;
    } cases[] = {
        {"", place + "/p11.jpg", 0, DropCopy},
        {"", place + "/p11.jpg", MK_SHIFT, DropMove},
        {"plain", place + "/p11.jpg", 0, DropMove},
        {"Summer", place + "/p11.jpg", 0, DropLink},
        {"", place + "/inside", 0, DropMove}, // a folder
        {"", SHGetSpecialFolderPath(CSIDL_BITBUCKET) + "/p11.jpg", 0, DropMove},
    };
    for (const auto& each : cases)
        EXPECT_EQ(effectOn(each.folder, each.file, each.keys, all), each.expected)
            << each.file << " to " << each.folder << ", " << each.keys;
    OleSetClipboard(nullptr);
}

TEST_F(FileCommands, DeletingTellsThatAlbumsHoldNoCopies) {
    const std::string albums = disk.path + "/albums", told = GetAppText(ids::ShownInAlbums);
    savePicture(place + "/inside/a.jpg", RGB(80, 80, 160), 60, 40);
    std::filesystem::create_directories(albums + "/Summer");
    // Both links lead to pictures outside the albums. Deleting such a picture takes it out of the
    // album too, which is what the question has to tell.
    for (const std::string name : {"p11.jpg", "p12.jpg"})
        ASSERT_TRUE(createShellLink(albums + "/Summer/" + name + ".lnk", {place + "/" + name, name}));
    context.SetAlbumsFolder(albums);
    click("p11.jpg");
    EXPECT_THAT(runAndRead(ids::DeleteForGood), Not(testing::HasSubstr(told))) << "pictures are sorted out every day";
    click("p12.jpg");
    click("p14.jpg", MK_CONTROL);
    // Two pictures are selected and one of them is in an album. For a single picture, as above,
    // the hint would be a nuisance.
    EXPECT_THAT(runAndRead(ids::DeleteForGood), testing::HasSubstr(told)) << "as when a folder is emptied";

    // Many long links, so that the search can be cancelled.
    std::filesystem::create_directory(albums + "/many");
    std::ofstream(albums + "/many/first.lnk") << std::string(60'000, '\n');
    // Hard links give 3000 more entries without writing 60,000 bytes for each. Reading them all
    // takes long enough for a window with a Cancel button to appear.
    for (int i = 0; i < 3000; ++i)
        std::filesystem::create_hard_link(albums + "/many/first.lnk", albums + "/many/" + std::to_string(i) + ".lnk");
    choose("inside");
    // Cancelling the search must cancel the deletion as well, since the question that depends on
    // it was never shown.
    cancelNextWindow();
    run(ids::DeleteForGood);
    EXPECT_TRUE(has("inside/a.jpg"));
    std::filesystem::remove_all(albums + "/many");

    ASSERT_TRUE(createShellLink(albums + "/Summer/a.jpg.lnk", {place + "/inside/a.jpg", "a.jpg"}));
    EXPECT_THAT(runAndRead(ids::DeleteForGood), testing::HasSubstr(told));

    std::filesystem::copy(place + "/p13.jpg", albums + "/b.jpg");
    std::filesystem::create_directories(albums + "/Trip/day 1");
    std::filesystem::copy(place + "/p13.jpg", albums + "/Trip/day 1/c.jpg");
    // b.jpg lies directly in the folder of all albums, and an entry in "Summer" leads to it. In
    // such a place, the hint is needed even for a single picture.
    ASSERT_TRUE(createShellLink(albums + "/Summer/b.jpg.lnk", {albums + "/b.jpg", "b.jpg"}));
    browser.OpenPath(albums, {}, false);
    choose("b.jpg");
    EXPECT_THAT(runAndRead(ids::DeleteForGood), testing::HasSubstr(told)) << "it looks like a copy";

    // Files that belong to the album itself, such as its icon, don't count as contents that would
    // be lost. "Trip" has a real picture, though only in a folder below it.
    ASSERT_TRUE(replaceFile(albums + "/Summer/_@KpxAlbum.ico", "what each album has"));
    choose("Summer");
    EXPECT_THAT(runAndRead(ids::DeleteForGood), Not(testing::HasSubstr(GetAppText(ids::NotOnlyLinks))));
    choose("Trip");
    EXPECT_THAT(runAndRead(ids::DeleteForGood), testing::HasSubstr(GetAppText(ids::NotOnlyLinks)));
}

// Links to a card would lead nowhere once it is emptied.
TEST_F(FileCommands, AlbumsHoldCopiesOfWhatIsOnACard) {
    struct stat status;
    ASSERT_EQ(stat(place.c_str(), &status), 0);
    const std::string devices = "/sys/dev/block";
    // The kernel lists devices under major:minor, for example 8:1. An entry for the disk of
    // `place` is built there with "removable" set to 1, so that the disk is taken for a card.
    const std::string device =
        devices + "/" + std::to_string(major(status.st_dev)) + ":" + std::to_string(minor(status.st_dev));
    // An empty file system hides the real list of devices, so that entries can be created in it.
    if (!hasOwnMounts || mount("none", devices.c_str(), "tmpfs", 0, nullptr) != 0)
        GTEST_SKIP() << "only the administrator may mount";
    EXPECT_TRUE(createFolder(device) && replaceFile(device + "/removable", "1"));
    std::string albums = "/dev/shm/suite-XXXXXX";
    ASSERT_TRUE(mkdtemp(albums.data()));
    context.SetAlbumsFolder(albums);
    context.SetMyPicturesFolder(place);
    const std::string album = albums + "/Summer";

    click("p11.jpg");
    run(ids::CopyItems);
    run(ids::MakeAlbum);
    desktop.type("Summer");
    desktop.press(VK_RETURN);
    run(ids::PasteItems);
    EXPECT_EQ(browser.GetFolderPath(), album);
    EXPECT_THAT(selection(), ElementsAre("p11.jpg"));
    // The first paste went to the new album and opened it. This one and the drop below take the
    // way for an open album. Each adds another copy and another entry.
    run(ids::PasteItems); // the album is open now
    const auto files = std::make_shared<Files>();
    files->text = "file://" + place + "/p11.jpg\r\n";
    EXPECT_EQ(desktop.drop(browser.GetThumbnails(), {300, 300}, files, DropCopy | DropLink), unsigned(DropLink));
    for (const std::string name : {"/p11.jpg", "/p11 (1).jpg", "/p11 (2).jpg"}) {
        // The copies are beside the album, in the folder of all albums, and the entries lead to
        // them and not to the card.
        EXPECT_TRUE(haveSameContent(albums + name, place + "/p11.jpg")) << name;
        const auto link = readShellLink(album + name + ".lnk");
        EXPECT_EQ(link ? link->target : "", albums + name);
    }

    // A search has found pictures on both disks and on a telephone, and the folder of one of them.
    std::filesystem::copy(place + "/p12.jpg", place + "/inside/p12.jpg");
    std::string found;
    context.SetSearchResultsFolder(albums + "/results");
    ASSERT_TRUE(createFolder(albums + "/results"));
    ASSERT_TRUE(KpxUtilCreateNewFolder(core.cache, (albums + "/results").c_str(), &found, "found", KpxSearchAlbum));
    const std::string results = albums + "/results/" + found;
    // The folder is named like the mount of a telephone, while it is really on the same disk as
    // the albums. Its pictures must be copied as those of a card are.
    const std::string telephone = albums + "/results/mtp:host=telephone";
    ASSERT_TRUE(createFolder(telephone));
    std::filesystem::copy(place + "/p14.jpg", telephone + "/p14.jpg");
    std::filesystem::copy(place + "/p20.jpg", albums + "/here.jpg");
    // Five results with three treatments: here.jpg is on the disk of the albums and only its link
    // is moved, "inside" is copied as a whole, and the other pictures are copied one by one unless
    // they come with that folder.
    const std::vector<std::string> places{albums + "/here.jpg", place + "/inside", place + "/inside/p12.jpg",
                                          place + "/p13.jpg", telephone + "/p14.jpg"};
    ASSERT_TRUE(KpxUtilCreateMultipleLinks(core.cache, results.c_str(), &places));
    browser.OpenPath(results, {}, false);
    settle();
    run(ids::SelectAll);
    run(ids::CutItems);
    browser.OpenPath(album, {}, false);
    run(ids::PasteItems);
    EXPECT_FALSE(fileExists(results + "/here.jpg.lnk")) << "only its link was moved";
    // Each entry with the place it must lead to. p12.jpg was found both by itself and in the
    // folder "inside", so its entry leads into the copied folder.
    for (const auto& [name, target] : {std::pair("here.jpg", "/here.jpg"),
                                       {"inside", "/inside"},
                                       {"p12.jpg", "/inside/p12.jpg"},
                                       {"p13.jpg", "/p13.jpg"},
                                       {"p14.jpg", "/p14.jpg"}}) {
        const auto link = readShellLink(album + "/" + name + ".lnk");
        EXPECT_EQ(link ? link->target : "", albums + target);
        EXPECT_TRUE(fileInfo(albums + target)) << target;
    }
    EXPECT_FALSE(fileExists(albums + "/p12.jpg")) << "it has come with its folder";
    umount2(devices.c_str(), MNT_DETACH);
    OleSetClipboard(nullptr);
    // Leaves the album before its folder is deleted.
    browser.OpenPath(place, {}, false);
    std::filesystem::remove_all(albums);
}

TEST_F(FileCommands, TheRightButtonAsksWhatToDo) {
    click("p11.jpg");
    const auto dragAndPress = [this](std::initializer_list<int> keys) {
        // The step keeps the keys in a vector of its own, since an initializer_list doesn't own
        // its elements.
        desktop.later([this, keys = std::vector<int>(keys)] {
            for (const int key : keys)
                desktop.press(key);
        });
        dragTo("p11.jpg", middle(cellOf("inside")), 2);
        EXPECT_FALSE(desktop.stepsLeft());
    };
    // Down reaches the first entry of the menu, and Escape leaves without doing anything. In the
    // second round, Return takes that entry, which is copying.
    dragAndPress({VK_DOWN, VK_ESCAPE});
    EXPECT_EQ(dropped, unsigned(DropNone));
    EXPECT_EQ(focus(), "p11.jpg"); // the keys were handled by the menu only
    EXPECT_FALSE(has("inside/p11.jpg"));
    dragAndPress({VK_DOWN, VK_RETURN});
    EXPECT_EQ(dropped, unsigned(DropCopy));
    EXPECT_TRUE(has("inside/p11.jpg") && has("p11.jpg"));
}

TEST_F(FileCommands, OwnOrderIsMadeByDragging) {
    browser.SetSortOrder(KpxSortUser);
    settle();
    EXPECT_EQ(shown(), "inside p10.jpg p11.jpg p12.jpg p13.jpg");
    click("p11.jpg");
    click("p12.jpg", MK_CONTROL);
    const RECT first = cellOf("p10.jpg");
    // A point 4 pixels from the left edge of the cell means the gap before p10.jpg. The two
    // selected pictures are put there together and keep their order.
    dragTo("p11.jpg", {first.left + 4, first.top + 10});
    EXPECT_EQ(shown(), "inside p11.jpg p12.jpg p10.jpg p13.jpg");
    EXPECT_TRUE(has("p11.jpg"));

    // A renamed file keeps its position, also after the folder was opened again.
    click("p12.jpg");
    desktop.press(VK_F2);
    // Only the name is replaced; the extension stays, so the file is z.jpg afterwards.
    desktop.type("z");
    desktop.press(VK_RETURN);
    EXPECT_TRUE(pumpUntil([&] { return focus() == "z.jpg"; }));
    settle();
    EXPECT_EQ(shown(), "inside p11.jpg z.jpg p10.jpg p13.jpg");
    // Going to another folder and back makes the browser read the stored order again, and not use
    // the one that it still shows.
    browser.OpenPath(place + "/inside", {}, false);
    browser.OpenPath(place, {}, false);
    EXPECT_EQ(shown(), "inside p11.jpg z.jpg p10.jpg p13.jpg");
}

TEST_F(FileCommands, PicturesTurnAsTheyAreSeen) {
    std::string file = place + "/p11.jpg";
    // Runs exiftool on the current value of `file`. -s3 prints the bare values, one per line, and
    // -n leaves them as numbers, so the results can be compared exactly.
    const auto exif = [&](const std::string& options) {
        FILE* const pipe = popen(("exiftool -s3 -n " + options + " '" + file + "'").c_str(), "r");
        std::string text;
        for (int c; (c = fgetc(pipe)) != EOF;)
            text += char(c);
        pclose(pipe);
        return text;
    };
    savePicture(file, RGB(200, 80, 40), 64, 48);
    // Stored in landscape format, shown in portrait format.
    exif("-q -overwrite_original -Orientation=6 -Make=Camera -ISO=100 -Artist=Anna");
    click("p11.jpg");
    run(ids::RotateLeft);
    EXPECT_EQ(exif("-Orientation -Make -ImageSize"), "1\nCamera\n64 48\n");
    run(ids::RotateRight);
    EXPECT_EQ(exif("-Orientation -Make -ImageSize"), "1\nCamera\n48 64\n");

    run(ids::BackUpCameraData);
    EXPECT_TRUE(has("p11.jpg.exifbak"));
    exif("-q -overwrite_original -Artist=Berta");
    // This step is meant to be left over: the picture still has its camera data, so its backup is
    // renewed without a question. The next command then uses the step, where Return refuses the
    // removal.
    desktop.later([this] { desktop.press(VK_RETURN); });
    run(ids::BackUpCameraData);
    ASSERT_TRUE(desktop.stepsLeft()) << "there was a question, though the picture has its camera data";
    run(ids::RemoveCameraData);
    EXPECT_EQ(exif("-Make"), "Camera\n") << "Enter, pressed twice in the menu, answers no";
    std::filesystem::copy_file(file, place + "/p12.jpg", std::filesystem::copy_options::overwrite_existing);
    click("p12.jpg", MK_CONTROL);
    click("p13.jpg", MK_CONTROL); // has no such data
    // Three pictures are selected. p11.jpg has a backup, p12.jpg has data but no backup, and
    // p13.jpg has no data to lose, so the question counts one file.
    EXPECT_THAT(runAndRead(ids::RemoveCameraData),
                testing::HasSubstr(GetAppText(ids::BackupsKeepData) + " Files without a backup: 1.\n"));
    click("p11.jpg");
    EXPECT_EQ(exif("-Make"), "");
    exif("-q -overwrite_original -Artist=Clara");
    // Now the picture has only the artist Clara. A new backup would replace the one that still has
    // the camera's name, so this time there must be a question.
    desktop.later([this] { desktop.press(VK_RETURN); }); // keeps the backup, which alone has the camera data
    run(ids::BackUpCameraData);
    EXPECT_FALSE(desktop.stepsLeft());
    run(ids::RestoreCameraData);
    // Berta, not Anna: the second backup did replace the first. Clara, entered after the data was
    // removed, is replaced by the restored data.
    EXPECT_EQ(exif("-Make -Artist"), "Camera\nBerta\n");
    desktop.later([this] { desktop.press(VK_RETURN); });
    run(ids::DeleteCameraDataBackup);
    EXPECT_TRUE(has("p11.jpg.exifbak")) << "Enter keeps it";

    // An editor that is closed while the question is open selects the picture that it has shown.
    const auto confirmLate = [&](UINT command) {
        desktop.later([&] {
            browser.FollowEditor(file, place + "/p13.jpg");
            agree();
        });
        run(command);
        EXPECT_THAT(selection(), ElementsAre("p13.jpg"));
    };
    exif("-q -overwrite_original -Orientation=6");
    confirmLate(ids::TurnByCamera);
    // The pixels were 48 by 64 after the earlier turns. Orientation 6 turns them to 64 by 48 and
    // is then reset to 1.
    EXPECT_EQ(exif("-Orientation -ImageSize"), "1\n64 48\n");
    click("p11.jpg");
    confirmLate(ids::DeleteCameraDataBackup);
    EXPECT_FALSE(has("p11.jpg.exifbak"));

    ASSERT_TRUE(moveFile(file, place + "/p11.jfif"));
    file = place + "/p11.jfif";
    // Shows files of all kinds, since the new extension would otherwise keep the picture out of
    // the view.
    browser.SetFormatFilter(KpxAllClasses, {});
    browser.ShowChanges();
    browser.SetFocusItem(browser.FindItemByDisplayName("p11.jfif"), MoveFocus | SelectFocused | ClearSelection);
    confirmLate(ids::RemoveCameraData);
    EXPECT_EQ(exif("-Make"), "") << "the browser doesn't know this extension";

    std::ofstream(place + "/p12.jpg") << "no picture any more";
    click("p12.jpg");
    if (IsCommandEnabled(browser, ids::RotateLeft)) runAndConfirm(ids::RotateLeft); // closes the error message
}

TEST_F(FileCommands, PicturesAreReadWhileTheUserMayGiveUp) {
    // Three programs for the same small drawing: one that works, one that fails and shows a
    // message, and one that runs forever and can only be ended by closing the window that waits
    // for it.
    const struct {
        std::string name, program;
        std::string title; // title of the window to be closed; "" for none
    } cases[] = {{"sound.eps", "0 0 9 9 rectfill", ""},
                 {"damaged.eps", "nonsense", GetAppText(ids::ProgramName)},
                 {"endless.eps", "{} loop", GetAppText(ids::CopyPictureTitle)}};
    for (const auto& [name, program, expected] : cases) {
        std::ofstream(place + "/" + name) << "%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: 0 0 9 9\n" << program << "\n";
        ASSERT_TRUE(pumpUntil([&] { return browser.FindItemByDisplayName(name); })) << name;
        browser.SetFocusItem(browser.FindItemByDisplayName(name), MoveFocus | SelectFocused | ClearSelection);
        OleSetClipboard(nullptr);
        // Compares the title, so that Escape isn't pressed before the expected window is active.
        const std::function<void()> answer = [&] { // waits until the window is open
            const bool isThere = GetWindowText(GetActiveWindow()) == expected;
            isThere ? desktop.press(VK_ESCAPE) : desktop.later(answer);
        };
        if (!expected.empty()) desktop.later(answer);
        run(ids::CopyPictureItself);
        EXPECT_FALSE(desktop.stepsLeft()) << name;
        // Only the working drawing reaches the clipboard. The clipboard is emptied before each
        // round, so the picture of the first can't be taken for that of a later one.
        EXPECT_EQ(IsClipboardFormatAvailable(CF_METAFILEPICT), expected.empty()) << name;
    }
}

TEST_F(FileCommands, TellsWhenANoteCannotBePlayed) {
    savePicture(place + "/inside/a.jpg", RGB(1, 2, 3), 60, 40);
    // These 5000 bytes have the extension of a sound but not its format, so playing fails.
    std::ofstream(place + "/inside/a.wav") << std::string(5000, '\x93');
    browser.OpenPath(place + "/inside", {}, false);
    click("a.jpg");
    // The command is enabled only after the note was found, which can take a moment after the
    // click.
    ASSERT_TRUE(pumpUntil([&] { return IsCommandEnabled(browser, ids::PlayAudioNote); }));
    runAndConfirm(ids::PlayAudioNote);
    // After the failure, nothing is playing, so there must be nothing to stop.
    EXPECT_FALSE(IsCommandEnabled(browser, ids::StopAudioNote));
}

TEST_F(FileCommands, OtherPlacesKnowAtOnce) {
    std::string results;
    ASSERT_TRUE(KpxUtilCreateNewFolder(core.cache, disk.path.c_str(), &results, "results", KpxSearchAlbum));
    results = disk.path + "/" + results;
    context.SetSearchResultsFolder(results);
    const std::vector<std::string> found{place + "/p12.jpg"};
    ASSERT_TRUE(KpxUtilCreateMultipleLinks(core.cache, results.c_str(), &found));
    click("p12.jpg");
    desktop.press(VK_F2);
    desktop.type("z");
    desktop.press(VK_RETURN);
    // The entry in the search results is renamed like its picture, although that folder isn't open
    // anywhere.
    EXPECT_TRUE(pumpUntil([&] { return fileExists(results + "/z.jpg.lnk"); })) << "no browser shows it";
    const auto chooseIn = [this](const std::string& folder) {
        browser.OpenPath(folder, {}, false);
        browser.ShowChanges();
        browser.SetFocusItem(browser.FindItemByDisplayName("z.jpg"), MoveFocus | SelectFocused | ClearSelection);
    };
    chooseIn(place);
    runAndConfirm(ids::DeleteItems);
    chooseIn(SHGetSpecialFolderPath(CSIDL_BITBUCKET));
    run(ids::CutItems);
    browser.OpenPath(place + "/inside", {}, false);
    run(ids::PasteItems);
    // The picture has gone to the trash and come back in a different folder. The entry must lead
    // to the new place, so the connection has to survive the time in the trash.
    EXPECT_TRUE(pumpUntil([&] { return resolveShellLink(results + "/z.jpg.lnk") == place + "/inside/z.jpg"; }));
    browser.OpenPath(place, {}, false);
    settle();

    // The trash is shown in the home folder, which isn't changed by moving files to the trash, so it must be rescanned
    // explicitly.
    bool isRead = false;
    // Receives the address of isRead as its first argument and sets the flag when the folder has
    // been read again. The |= keeps it set if other messages follow.
    const auto note = [](void* read, KpxContext, int32_t code, uintptr_t, uintptr_t) -> int32_t {
        *static_cast<bool*>(read) |= code == KpxFolderRescanned;
        return 0;
    };
    const KpxNotify notify = KpxNotifyCreateFromCallback(core.cache, note, &isRead);
    const KpxFolder home = KpxFolderOpenRoot(core.cache);
    KpxFolderSetFilter(home, 0);
    KpxFolderAdvise(home, notify);
    KpxFolderSetChangeScanning(home, KpxScanRescan);
    // The first reading of the folder sends the same message. It is awaited and the flag reset, so
    // that only a reading caused by the deletion counts.
    EXPECT_TRUE(pumpUntil([&] { return isRead; }));
    isRead = false;
    click("p14.jpg");
    runAndConfirm(ids::DeleteItems);
    EXPECT_TRUE(pumpUntil([&] { return isRead; }));
    KpxFolderClose(home, 0);
    KpxNotifyClose(notify);

    // Another computer renames a series, which servers don't report. What was just saved here is deleted, though the
    // browser may not have read it yet.
    constexpr const char* table = "/proc/self/mountinfo";
    const std::string fake = disk.path + "/mounts"; // lists the folder as a network disk
    std::ofstream(fake) << "36 35 0:50 / " << place << " rw - nfs server:/photos rw\n";
    if (!hasOwnMounts || mount(fake.c_str(), table, nullptr, MS_BIND, nullptr) != 0)
        GTEST_SKIP() << "only the administrator may mount";
    // The two files get times a minute apart, 1,600,000,900 for p15.jpg and 1,600,000,960 for
    // p16.jpg. When p16.jpg takes the name p15.jpg, the file behind the name can be recognised as
    // another one.
    for (const int i : {15, 16})
        ASSERT_TRUE(setFileTimes(place + "/p" + std::to_string(i) + ".jpg", fromUnixTime(1'600'000'000 + i * 60)));
    browser.ShowChanges();
    settle();
    click("p15.jpg");
    click("p17.jpg", MK_CONTROL);
    std::filesystem::rename(place + "/p16.jpg", place + "/p15.jpg");
    // The picture is written by this program itself. It has changed too, but the user knows of it,
    // so it may be deleted without a warning.
    savePicture(place + "/p17.jpg", RGB(1, 2, 3), 90, 70);
    std::string told;
    desktop.later([&] {
        told = textsOf(GetActiveWindow());
        // The answer to the following question is queued before this message is closed, because
        // that question opens as soon as it is gone.
        desktop.later(agree); // deletes the other one
        agree();
    });
    run(ids::DeleteItems);
    EXPECT_THAT(told, testing::HasSubstr("p15.jpg was changed meanwhile, so it stays."));
    EXPECT_TRUE(has("p15.jpg") && !has("p17.jpg"));
    settle();
    click("p15.jpg");
    // The browser has meanwhile shown the file that now has this name, so the same command deletes
    // it without objection.
    runAndConfirm(ids::DeleteItems);
    EXPECT_FALSE(has("p15.jpg")) << "it is shown now";
    umount2(table, MNT_DETACH);
}

TEST_F(FileCommands, TreeFoldersAreFilesToo) {
    std::filesystem::create_directory(place + "/other");
    CKpxTreeCtrl tree;
    ASSERT_TRUE(tree.Create(frame, 0, {0, 0, 200, 400}));
    ASSERT_TRUE(tree.Attach(core.cache, context));
    context.SetMyPicturesFolder(place);
    tree.SetNavigatorMode(PictureFolders);
    const auto choose = [&](const std::string& path) {
        const HTREEITEM item = tree.FindItemByPath(path);
        EXPECT_TRUE(item) << path;
        tree.SelectItem(item);
    };
    // Sends the command to the tree instead of the browser. It must be enabled there for the
    // selected folder.
    const auto runInTree = [&](UINT id) {
        EXPECT_TRUE(IsCommandEnabled(tree, id)) << id;
        SendMessage(tree, WM_COMMAND, id);
        desktop.pump();
    };
    // The albums folder is set below the folder that is going to be moved, and the favourite is
    // that folder itself. Both must follow, though only one of them has the moved path.
    context.SetAlbumsFolder(place + "/other/albums");
    CFavoritesList& favorites = CFavoritesList::shared();
    favorites.append({"Other", place + "/other"});
    choose(place + "/other");
    runInTree(ids::CutFolder);
    choose(place + "/inside");
    runInTree(ids::PasteIntoFolder);
    EXPECT_TRUE(has("inside/other") && !has("other"));
    EXPECT_EQ(context.GetAlbumsFolder(false), place + "/inside/other/albums");
    EXPECT_EQ(favorites.at(0)->item.path, place + "/inside/other");
    favorites.RemoveAll();
    EXPECT_TRUE(pumpUntil([&] { return tree.FindItemByPath(place + "/inside/other") != nullptr; }));
    choose(place);
    settle();
    click("p11.jpg");
    run(ids::CopyItems);
    choose(place + "/inside/other");
    SetFocus(tree);
    // The tree has the focus, but after the paste the picture that has arrived is selected and the
    // browser gets the keys.
    runInTree(ids::PasteIntoFolder);
    EXPECT_THAT(selection(), ElementsAre("p11.jpg"));
    EXPECT_TRUE(browser.HasKeys()) << "otherwise Delete would apply to the folder";
    choose(place);
    settle();
    click("p11.jpg");
    run(ids::CutItems);
    choose(place + "/inside/other");
    SetFocus(tree);
    // inside/other already has p11.jpg from the copy above, so the cut picture collides there and
    // the paste is refused.
    declineWhenNameIsTaken();
    runInTree(ids::PasteIntoFolder);
    EXPECT_TRUE(browser.HasKeys()) << "nothing new came";
    desktop.later(agree);
    runInTree(ids::DeleteFolderForGood);
    EXPECT_FALSE(has("inside/other"));
    choose(place);
    // `place` is the top of this tree, so deleting it isn't offered, unlike the folders below it.
    EXPECT_FALSE(IsCommandEnabled(tree, ids::DeleteFolderForGood)); // the root of the tree
}

// Adds a folder tree to the browser window, to test which of the two gets the keys. A key that
// goes to the wrong window would delete a folder with all its pictures instead of one picture.
struct TreeAndBrowser : FileCommands {
    TreeAndBrowser() {
        for (const char* name : {"a", "b", "c"})
            savePicture(place + "/inside/" + name + ".jpg", RGB(80, 80, 160), 60, 40);
        context.SetMyPicturesFolder(place);
        // Leaves the first 200 pixels for the tree, so that clicks on it don't hit the browser.
        MoveWindow(browser, 200, 0, 500, 500, true);
    }
    ~TreeAndBrowser() override { DestroyWindow(tree); }
    // The parent is either the frame, as usual, or a separate window. The tree is attached and
    // made known to the context before its mode is set, and the pump lets it fill.
    void showTree(HWND parent) {
        ASSERT_TRUE(tree.Create(parent, 0, {0, 0, 200, 300}) && tree.Attach(core.cache, context));
        context.SetTreeAndViewer(&tree, nullptr);
        ASSERT_TRUE(tree.SetNavigatorMode(PictureFolders));
        desktop.pump();
    }
    // A point 5 pixels inside the label of the folder, computed at each call, since the tree may
    // scroll or change.
    POINT inside() {
        const RECT name = tree.GetItemRect(tree.FindItemByPath(place + "/inside"), TVIR_LABEL);
        return {name.left + 5, name.top + 5};
    }
    CKpxTreeCtrl tree;
};

TEST_F(TreeAndBrowser, DeleteTakesThePictureThatWasSelectedAfterTheFolder) {
    showTree(frame);
    desktop.click(tree, inside());
    EXPECT_EQ(browser.GetFolderPath(), place + "/inside");
    // The focus stays in the tree while a.jpg is selected in the browser. Shift+Delete must then
    // take the picture, which was selected last, and not the folder that was clicked before.
    browser.FocusPicture(PictureStep::First); // as the viewer does
    EXPECT_EQ(GetFocus(), HWND(tree));
    desktop.later(agree);
    desktop.press(VK_DELETE, MK_SHIFT);
    desktop.pump();
    EXPECT_TRUE(has("inside/b.jpg") && !has("inside/a.jpg"));

    browser.SelectAll();
    // Clicking the folder again gives the keys back to it, although pictures are selected.
    desktop.click(tree, inside());
    EXPECT_FALSE(tree.keysAreForPictures);
    // The file disappears without the user doing anything. The selection shrinks to c.jpg, and
    // this change must not be mistaken for a choice by the user, after which Delete would apply to
    // pictures.
    std::filesystem::remove(place + "/inside/b.jpg");
    EXPECT_TRUE(pumpUntil([&] { return desktop.pump(), browser.CountItems().items == 1; }));
    EXPECT_THAT(selection(), ElementsAre("c.jpg"));
    EXPECT_FALSE(tree.keysAreForPictures) << "it wasn't the user who went on with pictures";
}

TEST_F(TreeAndBrowser, SelectAllTakesWhatIsInTheFolder) {
    showTree(frame);
    desktop.click(tree, inside());
    desktop.press(VK_F2);
    desktop.press(VK_END);
    // While the name is edited, Ctrl+A belongs to the text field. No picture may be selected, and
    // the editing must go on.
    desktop.press('A', MK_CONTROL); // selects the text
    EXPECT_TRUE(tree.IsEditingLabel());
    EXPECT_THAT(selection(), ElementsAre());
    desktop.press(VK_ESCAPE);
    EXPECT_EQ(GetFocus(), HWND(tree));

    // With the same key outside of editing, the pictures are selected and the browser takes over
    // the keys.
    desktop.press('A', MK_CONTROL);
    EXPECT_THAT(selection(), ElementsAre("a.jpg", "b.jpg", "c.jpg"));
    EXPECT_TRUE(browser.HasKeys()) << "Delete would take the folder";
}

TEST_F(TreeAndBrowser, ADropOnAFolderLeavesTheKeysToTheirWindow) {
    TestWindow other("other", {800, 0, 1100, 400});
    showTree(other);
    std::filesystem::copy(place + "/p11.jpg", place + "/inside/p11.jpg");
    SetForegroundWindow(frame);
    SetFocus(browser);
    // Discards the events recorded so far, so that the check in the loop sees only what the drops
    // have caused.
    TestWindow::take();
    const auto files = std::make_shared<Files>();
    // The first file has a free name and is moved. The second meets the p11.jpg that was copied to
    // the folder above, and the move is refused. In both cases, the keys must stay with the
    // browser.
    for (const auto& [name, answer] : {std::pair("p10.jpg", DropMove), std::pair("p11.jpg", DropNone)}) {
        // The question must lock both top-level windows, the one with the browser and the one with
        // the tree, since they belong to the same program.
        if (answer == DropNone) declineWhenNameIsTaken({frame, other});
        files->text = "file://" + place + "/" + name + "\r\n";
        EXPECT_EQ(desktop.drop(tree, inside(), files, DropMove), unsigned(answer));
        EXPECT_TRUE(browser.HasKeys()) << name;
        EXPECT_THAT(TestWindow::take(), testing::Not(testing::Contains("other activate")))
            << "a browser there would get the keys, and the tree would scroll to its folder";
    }
    // Now neither window is in front. In this situation, the window that receives the drop may
    // come to the front.
    desktop.activateOther();
    files->text = "file://" + place + "/p12.jpg\r\n";
    EXPECT_EQ(desktop.drop(tree, inside(), files, DropMove), unsigned(DropMove));
    EXPECT_EQ(GetForegroundWindow(), HWND(other)) << "another program was in front";
}
} // namespace
