// Runs all commands of the browser and of the folder tree, and drops, on each kind of item. A command that is right for
// one kind may do damage to another, so each may change only the files that the tables below allow.
#include <algorithm>
#include <filesystem>
#include <map>
#include <set>

#include "KPX5Res_browser_ids.h"
#include "KPX5Res_command_bars_ids.h"
#include "KPX5Res_folders_ids.h"
#include "Platform_pictures_ids.h"
#include "browser_core/utilities.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/base/menu_updates.h"
#include "photo_browser/browser/browser_commands.h"
#include "photo_browser/browser/kpx_tree_ctrl.h"
#include "photo_browser/browser/test_browser.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/test_root.h"
#include "platform/base/text.h"
#include "platform/base/work_queue.h"
#include "platform/objects/clipboard.h"
#include "platform/shell/special_folders.h"
#include "platform/shell/trash.h"
#include "platform/windows/dialogs/dialog.h"

namespace {
namespace ids = KPX5Res_ids;

const std::string home = testRootHome, card = testRootCard;
const std::string pictures = home + "/Pictures", albums = home + "/Albums", results = home + "/Results";
const std::string target = pictures + "/target", dropped = pictures + "/other.jpg", thrown = pictures + "/thrown.jpg";

// One row of the test's table. choose() opens the folder, or the place if the folder is empty, and
// selects the items by their names. Without items, the commands run with nothing selected.
// GoogleTest prints the parameter with PrintTo, so failures show the name.
struct Thing {
    const char* name;
    std::string folder; // folder that contains the items; empty: `place` is used
    std::vector<std::string> items = {};
    ItemIdList place = {};
    friend void PrintTo(const Thing& thing, std::ostream* out) { *out << thing.name; }
};

// ---- allowed changes ------------------------------------------------------------------------------------------------

enum Change : unsigned {
    // The values are single bits, so they can be joined: Itself | Trash is 1 | 32 = 33. A change
    // is accepted if it shares at least one bit with the expected ones. Nothing shares no bit with
    // any value, so a change of this kind is always reported.
    Nothing = 0,
    // Deleted files:
    Itself = 1,  // the selected items; for links, the link files; never disks, the trash and the home folder
    Dropped = 2, // the file that was dropped
    // Changed files:
    Pictures = 4, // the selected pictures and targets of selected links; all if nothing is selected
    // New files:
    Beside = 8,    // in the current folder or beside the picture
    Inside = 16,   // in the selected folder
    Trash = 32,    // in the trash
    Albums = 64,   // a new album
    Results = 128, // results of a search
    Target = 256,  // in the folder where the items were dropped
    Origin = 512,  // in the original folders of deleted items
};

// The changes that a command of the browser may make. A command that isn't in the table may change
// nothing, so a new one that writes files fails the test until it is entered here.
unsigned changesOf(UINT browserCommand) {
    static const struct {
        std::set<UINT> commands;
        unsigned changes;
    } table[] = {
        {{ids::DeleteItems}, Itself | Trash},
        {{ids::DeleteForGood}, Itself},
        {{ids::PasteItems, ids::PasteLinks, ids::MakeFolder}, Beside},
        {{ids::ConvertPictures, ids::ChangeFormat}, Beside},
        // Into the folder that the user chooses. Pictures of albums are always copied.
        {{ids::CopyToFolder, ids::MoveToFolder}, Beside | Origin},
        {{ids::MakeAlbum}, Albums},
        {{ids::SearchFiles, ids::SearchOrStop}, Results},
        {{ids::RotateLeft, ids::RotateRight, ids::MirrorSideways, ids::MirrorUpright, ids::TurnByCamera,
          ids::RenewSmallPicture, ids::ResizePictures, ids::MakeGrey, ids::MakeSepia, ids::MakeNegative,
          ids::MakeButton, ids::FindEdges, ids::EmbossPictures, ids::CutIntoShape, ids::MakePencilDrawing,
          ids::AddText},
         Pictures},
    };
    // Takes the first row that contains the command, so a command must not be in two rows.
    const auto found =
        std::ranges::find_if(table, [&](const auto& each) { return each.commands.contains(browserCommand); });
    return found == std::end(table) ? unsigned(Nothing) : found->changes;
}

// The same for commands of the folder tree, where Itself means the selected folder.
unsigned changesOfTree(UINT command) {
    static const std::map<UINT, unsigned> table{{ids::DeleteFolder, Itself | Trash},
                                                {ids::DeleteFolderForGood, Itself},
                                                {ids::PasteIntoFolder, Inside},
                                                {ids::NewFolder, Inside},
                                                {ids::CopyFolderTo, Beside}};
    const auto found = table.find(command);
    return found == table.end() ? unsigned(Nothing) : found->second;
}

using Files = std::map<std::string, std::string>; // file contents by path

// For each thing, choose() selects it, attempt() runs one action on it while answer() deals with
// the dialogs, and unexpected() compares the files with those in `before`. If anything has
// changed, the files are built anew, so no action sees the results of another.
struct CommandsOnThings : Browser, testing::WithParamInterface<Thing> {
    // ---- the items
    void makeThings() {
        // The folders come first, since the pictures, links and albums are put into them.
        for (const std::string& folder :
             {pictures + "/folder", pictures + "/locked", target, albums, results, card + "/DCIM"})
            std::filesystem::create_directories(folder);
        const std::string inside = pictures + "/folder/inside.jpg";
        // Albums are updated later if a picture moves, so their pictures aren't used otherwise.
        const std::string linked = pictures + "/linked.jpg";
        // Gives each picture a colour of its own, from 20 for the first to 160 for the eighth.
        // Their contents therefore differ, and a picture that is overwritten by another is found
        // as changed.
        int shade = 0;
        for (const std::string& path : {pictures + "/picture.jpg", dropped, inside, pictures + "/locked/picture.jpg",
                                        pictures + "/\xff.jpg", linked, thrown, card + "/DCIM/IMG_1.JPG"})
            savePicture(path, RGB(20 * ++shade, 80, 160), 24, 16);
        std::filesystem::copy("platform/media/fixtures/film.avi", pictures + "/film.avi");
        std::filesystem::copy("v3_engine/fixtures/rectangle.kmf", pictures + "/drawing.kmf");
        ASSERT_TRUE(moveToTrash(thrown));
        ASSERT_TRUE(KpxUtilCreateSingleLink(core.cache, pictures.c_str(), inside.c_str()));
        const std::vector<std::string> found{linked};
        // The same album with the same picture is made in both places, so that a link is tried
        // among the albums and among the results of a search.
        for (const std::string& parent : {albums, results}) {
            std::string name;
            ASSERT_TRUE(KpxUtilCreateNewFolder(core.cache, parent.c_str(), &name, "album", KpxAlbum));
            ASSERT_TRUE(KpxUtilCreateMultipleLinks(core.cache, path::join(parent, name).c_str(), &found));
        }
        // Takes away the right to write in this folder. This must come after its picture has been
        // saved, and removeThings() has to give the right back.
        std::filesystem::permissions(pictures + "/locked", std::filesystem::perms(0555));
        // Must be last, as all that is made after this would count as the work of the next
        // command.
        before = allFiles();
    }
    // Folders become writable first, because nothing can be deleted from a folder without write
    // permission. The watched folders themselves stay and are only emptied.
    void removeThings() const {
        for (const auto& [path, content] : allFiles())
            if (folderExists(path)) std::filesystem::permissions(path, std::filesystem::perms(0755));
        for (const std::string& place : watched)
            for (const auto& each : std::filesystem::directory_iterator(place))
                std::filesystem::remove_all(each);
    }
    // Folders are listed with empty content, so a folder that comes or goes is noticed as well. A
    // file that can't be read counts as empty. The watched folders must exist, since the iterator
    // throws otherwise.
    Files allFiles() const {
        Files files;
        for (const std::string& place : watched)
            for (const auto& each : std::filesystem::recursive_directory_iterator(place))
                files[each.path()] = each.is_regular_file() ? readTextFile(each.path()).valueOr({}) : "";
        return files;
    }

    // Opens the place of the thing and selects its items. Returns false if the place or an item
    // isn't found. Afterwards `items` holds the paths that may count as Itself, and `chosen` those
    // of the pictures or folders behind them, which differ for links.
    bool choose(const Thing& thing) {
        browser.SetFilter({});
        browser.SetListMode(ThumbnailMode);
        const bool isThere =
            thing.folder.empty() ? browser.OpenPidl(thing.place, {}, false) : browser.OpenPath(thing.folder, {}, false);
        if (!isThere) return false;
        browser.ShowChanges();
        browser.DeselectAll();
        items.clear();
        chosen.clear();
        KpxItemInfo info;
        for (const std::string& name : thing.items) {
            const KpxItem item = browser.FindItemByDisplayName(displayText(name));
            if (!item || !KpxFolderGetItemInfo(browser.GetFolder(), item, &info, KpxSkipIcons)) return false;
            browser.SetFocusItem(item, MoveFocus | SelectFocused | KeepSelection);
            const auto* const id = KpxFolderGetRelITEMIDLIST(browser.GetFolder(), item);
            // Only items with a name in a folder may be deleted as Itself. For others, such as
            // disks, `items` stays empty and gone() reports any loss.
            if (id->elements()[0].kind == ItemKind::Name) items.push_back(info.path);
            chosen.push_back(info.targetPath);
        }
        // Without a selection, a command may work on all items of the folder, so all of them count
        // as chosen.
        for (KpxItem item = nullptr; thing.items.empty() && (item = KpxFolderGetNextItem(browser.GetFolder(), item));)
            if (KpxFolderGetItemInfo(browser.GetFolder(), item, &info, KpxSkipIcons)) chosen.push_back(info.targetPath);
        desktop.pump();
        // The number also shows whether something else is still selected: TwoKinds needs exactly
        // two.
        return selection().size() == thing.items.size();
    }

    // ---- changes that a command has made
    unsigned gone(const std::string& path) const {
        // Files below a selected folder count as the folder itself: if "folder" is selected, the
        // loss of folder/inside.jpg is Itself.
        const bool isItself = std::ranges::any_of(items, [&](auto& item) { return path::isWithin(path, item); });
        // A file that leaves the trash may have been deleted for good or put back, so either
        // permission is enough.
        const unsigned itself = path::isWithin(path, trash) ? Itself | Origin : Itself;
        return isItself ? itself : path == dropped ? Dropped : Nothing;
    }
    unsigned made(const std::string& path) const {
        const auto holds = [&](const std::string& folder) { return path::isWithin(path, folder); };
        const auto isBeside = [&](const std::string& file) { return holds(path::parent(file)); };
        if (holds(trash)) {
            // Climbs to the entry directly in the trash, as only this one is looked up. From
            // trash/folder/inside.jpg it gets to trash/folder and stops, because the parent is
            // then no longer than the trash's own path.
            std::string top = path;
            while (path::parent(top).size() > trash.size())
                top = path::parent(top);
            return findInTrash(top) ? Trash : Nothing; // files without a recorded origin couldn't be restored
        }
        // Places can overlap, so all kinds that fit are collected. A new file in Pictures/target
        // is Beside | Target, 8 | 256 = 264, while Pictures is shown, and either of them allows
        // it.
        unsigned kinds = path == thrown ? Origin : Nothing;
        if (holds(shown) || std::ranges::any_of(chosen, isBeside)) kinds |= Beside;
        if (std::ranges::any_of(chosen, holds)) kinds |= Inside;
        if (holds(albums)) kinds |= Albums;
        if (holds(results)) kinds |= Results;
        if (holds(target)) kinds |= Target;
        return kinds;
    }
    // Returns a line for each change that isn't allowed, or an empty text if all are. Each path is
    // judged by gone() or made(), and a changed content only by whether the path was chosen.
    std::string unexpected(const Files& after, unsigned expected) const {
        std::string found;
        const auto note = [&](const char* what, const std::string& path, unsigned kinds) {
            if (!(kinds & expected)) found += std::string("\n  ") + what + displayText(path);
        };
        const auto fileOf = [&](const std::string& path) { // the notes with origins in the trash belong to their files
            return path.ends_with(".trashinfo") ? path::join(trash, path::baseName(path)) : path;
        };
        // Finds what is missing or different now. The notes in the trash are judged by their
        // files: the note picture.jpg.trashinfo stands for picture.jpg there.
        for (const auto& [path, content] : before)
            if (const auto now = after.find(path); now == after.end())
                note("gone: ", path, gone(fileOf(path)));
            else if (now->second != content)
                note("changed: ", path, std::ranges::count(chosen, path) ? Pictures : Nothing);
        for (const auto& [path, content] : after)
            if (!before.contains(path)) note("new: ", path, made(fileOf(path)));
        return found;
    }

    // Agrees to all questions, ignores errors and lets progress windows run. If a question appears a second time,
    // cancels it, since the same answer would only repeat it.
    void answer() {
        // Runs as a queued step and handles at most one window each time, because the action that
        // it serves may not return before its dialogs are closed.
        const HWND asking = GetActiveWindow();
        const bool isQuestion = asking && asking != frame;
        // Ends the chain of steps once the action is over and no question is open.
        if (!isQuestion && !isRunning) return;
        if (!isQuestion || isProgress(asking)) {
            Sleep(1);
        } else {
            // A window that is still there after its first answer isn't new, and is then cancelled
            // with Escape instead.
            const bool isNew = answered.insert(asking).second;
            // Counts each answer, not each window. From the 21st on, everything is cancelled, so
            // that a dialog that keeps coming back can't hold up the test. attempt() then reports
            // it.
            if (++questions > mostQuestions || GetDlgItem(asking, IDIGNORE))
                SendMessage(asking, WM_COMMAND, questions > mostQuestions ? IDCANCEL : IDIGNORE);
            else if (isNew && (GetDlgItem(asking, Platform_ids::WarningSign) || GetDlgItem(asking, IDYES)))
                agree();
            else
                desktop.press(isNew ? VK_RETURN : VK_ESCAPE);
        }
        // Queues itself again, since further windows may appear while the action runs.
        desktop.later([this] { answer(); });
    }
    // A window with a progress bar and no OK button needs no answer, only time. The search through
    // its children stops at the first bar, since the callback then returns false.
    static bool isProgress(HWND window) {
        bool hasBar = false;
        EnumChildWindows(window, [&](HWND child) { return !(hasBar = hasBar || GetClassName(child) == "Progress"); });
        return hasBar && !GetDlgItem(window, IDOK);
    }

    // Runs one action and checks what it did to the files. The folder is noted before the action,
    // which may open another one, and made() needs the one where the command was given.
    void attempt(const std::string& what, unsigned expected, const std::function<void()>& action) {
        shown = browser.GetFolderPath();
        questions = 0;
        answered.clear();
        isRunning = true;
        // Must be queued before the action, which may wait in a dialog that only answer() can
        // close.
        desktop.later([this] { answer(); });
        action();
        // Cleared before the queue is run, or answer() would queue itself without end.
        isRunning = false;
        desktop.pump();
        // The action may leave a field for a name open. Enter accepts it, so that its effect on
        // the files is compared, too.
        if (browser.IsEditingLabel() || tree.IsEditingLabel()) desktop.press(VK_RETURN);
        EXPECT_LE(questions, mostQuestions) << what;
        const Files after = allFiles();
        // Unchanged files can be used again, which saves building them for each command.
        if (after == before) return;
        if (browser.IsSearching()) browser.GetSearch().Leave();
        EXPECT_EQ(unexpected(after, expected), "") << what;
        removeThings();
        makeThings();
    }

    // Sends the steps of a real drag in their order. The source permits copying, moving and
    // linking, so the keys decide between them. The point is in the view's coordinates and is
    // converted to those of the screen.
    void drop(HWND view, POINT point, unsigned keys, const std::shared_ptr<HostData>& data) {
        ClientToScreen(view, &point);
        for (const auto step : {HostDrag::Enter, HostDrag::Over, HostDrag::Drop})
            hostClient().drag(surfaceOf(view), {step, point, DropCopy | DropMove | DropLink, keys, data});
        desktop.pump();
    }

    // A point on the focused item or, if there is none, beside all items.
    POINT focusedPlace() const {
        const KpxItem item = browser.GetFocusedItem();
        if (!item) return {650, 360};
        // The cell may not exist directly after the folder was opened, so this waits for it.
        EXPECT_TRUE(pumpUntil([&] { return GetBrowserItem(browser.GetFolder(), item)->cell; }));
        const RECT cell = GetBrowserItem(browser.GetFolder(), item)->cell->item.place;
        return {cell.left + 20, cell.top + 20};
    }

    void tryCommands(const Thing& thing) {
        // A command can occur in several entries but is tried once. Of the range of favourites,
        // only the first is tried.
        std::set<UINT> tried;
        for (const MessageEntry& command : CommandFamily<CBrowserWnd>::GetAll()) {
            const UINT id = command.firstId;
            const bool isOneOfMany = id > FirstFavorite && id <= LastFavorite;
            if (isOneOfMany || !tried.insert(id).second) continue;
            // Selects anew before each command, because the one before may have opened another
            // folder, changed the selection or caused the files to be rebuilt.
            ASSERT_TRUE(choose(thing));
            if (IsCommandEnabled(browser, id))
                attempt("command " + std::to_string(id), changesOf(id), [&] { SendMessage(browser, WM_COMMAND, id); });
        }
    }

    void tryDrags(const Thing& thing) {
        // Control copies, Shift moves and both together link, as usual in Windows. Only moving may
        // remove the source: the thing itself when it is dragged, and the other file when that is
        // dropped on the thing.
        static constexpr struct {
            std::string_view name;
            unsigned keys;
            Change ofThing, ofFile;
        } drags[] = {{"copied", MK_CONTROL, Nothing, Nothing},
                     {"moved", MK_SHIFT, Itself, Dropped},
                     {"linked", MK_CONTROL | MK_SHIFT, Nothing, Nothing}};
        tree.SetNavigatorMode(AllFolders);
        for (const auto& [name, keys, ofThing, ofFile] : drags) {
            ASSERT_TRUE(choose(thing));
            const HTREEITEM folder = tree.FindItemByPath(target);
            ASSERT_TRUE(folder);
            tree.EnsureVisible(folder);
            const RECT row = tree.GetItemRect(folder, TVIR_LABEL);
            attempt("dragged and " + std::string(name), Target | ofThing, [&] {
                // The drop happens inside StartDrag(), which is why it is set up before. It is
                // taken away directly afterwards, as it refers to variables of this loop.
                desktop.whileDragging = [&] { drop(tree, {row.left + 5, row.top + 5}, keys, desktop.dragged); };
                browser.StartDrag(nullptr);
                desktop.whileDragging = nullptr;
            });

            // Now the other way round. This drag only serves to get the data of the other file,
            // which is dropped after the thing has been selected.
            ASSERT_TRUE(choose({"", pictures, {path::fileName(dropped)}}));
            browser.StartDrag(nullptr);
            ASSERT_TRUE(choose(thing));
            const POINT place = focusedPlace();
            // Everything dropped there is moved to the trash.
            const bool isTrash = !chosen.empty() && path::isWithin(chosen[0], trash);
            // The file may land in the folder that is shown or in the focused item if that is a
            // folder, so both are allowed.
            attempt("a file dropped there and " + std::string(name),
                    Beside | Inside | (isTrash ? Trash | Dropped : ofFile),
                    [&] { drop(browser.GetThumbnails(), place, keys, desktop.dragged); });
        }
        // Without keys, a drop of the thing on its own place must change no files at all.
        ASSERT_TRUE(choose(thing));
        const POINT place = focusedPlace();
        browser.StartDrag(nullptr);
        attempt("dragged and dropped where it was", Nothing, // as if by mistake
                [&] { drop(browser.GetThumbnails(), place, 0, desktop.dragged); });
    }

    void tryTree(const Thing& thing) {
        ASSERT_TRUE(choose(thing));
        // Empty if nothing is focused. The folder is then null, and the loop ends before the first
        // command.
        const auto place = KpxFolderGetITEMIDLIST(browser.GetFolder(), browser.GetFocusedItem());
        const KpxFolder folder = place ? KpxFolderOpenFromPIDL(core.cache, &*place) : nullptr;
        for (const MessageEntry& command : CommandFamily<CKpxTreeCtrl>::GetAll()) {
            const UINT id = command.firstId;
            tree.SetNavigatorMode(AllFolders);
            // Selected again for each command, since the folders may have been rebuilt after the
            // last one.
            if (!folder || !tree.SelectFolder(folder, false)) break; // not a folder
            chosen = items = {tree.GetSelectedPath()};
            // A folder whose name is fixed must not be deleted either. Without entries in `items`,
            // its loss is reported.
            if (!tree.CanRename(tree.GetSelectedItem())) items.clear();
            if (IsCommandEnabled(tree, id))
                attempt("the tree's command " + std::to_string(id), changesOfTree(id),
                        [&] { SendMessage(tree, WM_COMMAND, id); });
        }
        KpxFolderClose(folder, 0);
    }

    static constexpr int mostQuestions = 20;
    const std::string trash = SHGetSpecialFolderPath(CSIDL_BITBUCKET);
    // The parent of the trash is watched, so that the notes with the origins are compared along
    // with the files. It is built from `trash`, which therefore has to be declared before it.
    const std::vector<std::string> watched{home, card, path::parent(trash)};
    CKpxTreeCtrl tree;
    Files before;
    std::vector<std::string> items, chosen; // paths of the selected items themselves, and those of the link targets
    std::string shown;
    std::set<HWND> answered;
    int questions = 0;
    bool isRunning = false;
};

TEST_P(CommandsOnThings, ChangeOnlyWhatTheyAreFor) {
    // The test empties whole folders in removeThings(), so it must not run anywhere but in the
    // folders made for tests.
    if (!isInTestRoot()) return;
    makeThings();
    context.SetAlbumsFolder(albums);
    context.SetMyPicturesFolder(pictures);
    context.SetSearchResultsFolder(results);
    MoveWindow(frame, 0, 0, 1000, 500, true);
    ASSERT_TRUE(tree.Create(frame, 0, {700, 0, 1000, 500}));
    ASSERT_TRUE(tree.Attach(core.cache, context));
    tryCommands(GetParam());
    tryDrags(GetParam());
    tryTree(GetParam());
    // Releases the data that the copying commands have left on the clipboard.
    OleSetClipboard(nullptr);
    WorkQueue::stopLasting(); // the search for scanners may still be running
}

const ItemIdList computer(ItemId{ItemKind::Computer, {}}), thrownAway(ItemId{ItemKind::Trash, {}});
// The names become parts of the test names, so they must be unique and consist of letters and
// digits. "\xff.jpg" isn't valid UTF-8, which is why choose() looks for its display text. Things
// in the trash or among the disks have no folder path and are opened by their place.
const Thing things[] = {
    {"Picture", pictures, {"picture.jpg"}},
    {"Film", pictures, {"film.avi"}},
    {"Drawing", pictures, {"drawing.kmf"}},
    {"Folder", pictures, {"folder"}},
    {"Link", pictures, {"Shortcut to inside.jpg"}},
    {"Album", albums, {"album"}},
    {"Entry", albums + "/album", {"linked.jpg"}},
    {"SearchResult", results + "/album", {"linked.jpg"}},
    {"SomethingInTheTrash", "", {"thrown.jpg"}, thrownAway},
    {"Trash", "", {"Trash"}},
    {"FileSystem", "", {"File system"}, computer},
    {"Card", "", {path::fileName(card)}, computer},
    {"ProtectedPicture", pictures + "/locked", {"picture.jpg"}},
    {"NameWithoutText", pictures, {"\xff.jpg"}},
    {"Nothing", pictures},
    {"TwoKinds", pictures, {"picture.jpg", "folder"}},
};
INSTANTIATE_TEST_SUITE_P(, CommandsOnThings, testing::ValuesIn(things),
                         [](const auto& info) { return info.param.name; });
} // namespace
