/*
 * Runs a search whose results appear in a folder of their own, and decides what becomes of that
 * folder. AskAndStart() shows the search sheet; start() makes the folder, opens it in the browser
 * and starts a timer that looks for the end of the search. After the end the folder is read once
 * more, and only then does OnFolderRead() finish the search. Leaving has two steps that share the
 * state: MayLeave() asks and records the decision, and HasLeft() carries it out once the browser
 * shows another folder.
 */
#include "photo_browser/browser/browser_search.h"

#include <algorithm>

#include "KPX5Res_search_ids.h"
#include "browser_core/folders.h"
#include "browser_core/utilities.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/browser/browser_wnd.h"
#include "photo_browser/files/drag_files.h"
#include "photo_browser/files/file_actions.h"
#include "photo_browser/search/leave_search_dialog.h"
#include "photo_browser/search/search_sheet.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/objects/clipboard.h"
#include "platform/objects/shell_link.h"
#include "platform/shell/special_folders.h"

namespace ids = KPX5Res_ids;

namespace {
constexpr uintptr_t searchTimer = 1;
constexpr UINT timeBetweenLooks = 500;

bool isLink(const FileInfo& file) { return !file.isFolder() && path::hasExtension(file.name, ".lnk"); }
// Without the leading colons, the name would find this function instead of the global one, which
// takes a file name.
bool isSideFile(const FileInfo& file) { return !file.isFolder() && ::isSideFile(file.name); }
// Files that a search has created, so they can be deleted without a question.
bool isOwn(const FileInfo& file) { return isLink(file) || isSideFile(file); }

// The clipboard may hold links of a folder that will be deleted. It gets their targets, so that these can be pasted.
void keepOnClipboard(HWND owner, const std::string& folder) {
    Holder<IDataObject> data;
    if (FAILED(OleGetClipboard(data.out()))) return;
    std::vector<std::string> files = FilesIn(*data);
    bool areChanged = false;
    for (std::string& file : files) {
        // Only links within the folder are replaced by their targets. Other files on the clipboard
        // keep their paths, and if no link was found, the clipboard isn't touched.
        const auto link = path::isWithin(file, folder) ? readShellLink(file) : std::nullopt;
        if (!link) continue;
        file = link->target;
        areChanged = true;
    }
    if (!areChanged || !OpenClipboard(owner)) return;
    // Emptying makes the owner window the clipboard's owner, which must come before new data is
    // set. The old paths have already been read.
    EmptyClipboard();
    SetClipboardData(CF_HDROP, CreateDropFiles(files));
    CloseClipboard();
}

// True for a folder without any files, too. A subfolder counts as content, and a folder that can't
// be listed doesn't count as empty, so that it isn't deleted without a question.
bool isEmptyAlbum(const std::string& folder) {
    const auto files = listFolder(folder);
    return files && std::ranges::all_of(*files, isSideFile);
}
} // namespace

// ---- starting and stopping ------------------------------------------------------------------------------------------

void BrowserSearch::AskAndStart(std::optional<ItemIdList> startFolder) {
    CAppContext& context = browser.GetContext();
    browser.TakeKeys(); // from the viewer, which would get the messages of GetSearchResultsFolder()
    const std::string resultsFolder = context.GetSearchResultsFolder(true);
    const bool isMissing = resultsFolder.empty() && !context.GetSearchResultsFolder(false).empty(); // the user was told
    if (!browser.GetFolder() || isMissing) return;
    Leave();
    // If the user chose to go on with the running search, Leave() has changed nothing and no
    // second search may start.
    if (IsRunning()) return;
    SearchQuestion question;
    SearchPlaces places;
    {
        const ModalScope modal(browser);
        CSearchSheet sheet(browser, question, &places, context,
                           startFolder ? startFolder : proposedFolder(resultsFolder));
        if (sheet.DoModal() != IDOK) return;
    }
    // Remembered for proposedFolder(), which can't propose the browser's own folder while that
    // shows results.
    if (!places.folders.empty()) searched = places.folders.front();
    if (!start(question, places, resultsFolder)) AppMessageBoxId(browser, ids::SearchNotStarted);
}

// If the browser shows search results, proposes the folder that was searched last.
std::optional<ItemIdList> BrowserSearch::proposedFolder(const std::string& resultsFolder) const {
    const bool isAmongResults = path::isWithin(browser.GetFolderPath(), resultsFolder);
    if (!isAmongResults) return browser.GetFolderPidl();
    return searched ? searched : SHParseDisplayName(browser.GetContext().GetMyPicturesFolder(false));
}

// Returns false if the caller must report that the search didn't start.
bool BrowserSearch::start(const SearchQuestion& question, const SearchPlaces& places,
                          const std::string& resultsFolder) {
    std::string name;
    const std::string proposed = GetAppText(ids::SearchFolderName);
    if (!KpxUtilCreateNewFolder(GetApplicationState().cache, resultsFolder.c_str(), &name, proposed.c_str(),
                                KpxSearchAlbum)) {
        AppMessageBoxId(browser, ids::ResultsNotMade);
        // The user has just been told, so true prevents a second message from AskAndStart().
        return true;
    }
    const std::string folder = path::join(resultsFolder, name);
    if (!browser.OpenPath(folder, {}, true)) return false;
    KpxSearchCriteria criteria{.places = places.folders.data(),
                               .count = int32_t(places.folders.size()),
                               .targetFolder = folder.c_str(),
                               .owner = browser,
                               .subFolders = places.subFolders,
                               .filter = browser.LimitToFormats(question.GetFilter())};
    search = KpxSearchStart(&criteria);
    if (!search) return false;
    // Set only when the search exists, so that MayLeave() doesn't take a failed start for a
    // running search.
    results = folder;
    state = State::Running;
    browser.ShowStatus(GetAppText(ids::SearchRuns));
    browser.ShowWhereEmpty(GetAppText(ids::SearchRuns));
    SetTimer(browser, searchTimer, timeBetweenLooks);
    return true;
}

// Looks every 500 ms, so the end of a search is noticed up to about half a second late. The search
// object is kept until the folder was read again.
void BrowserSearch::OnTimer() {
    if (!search || KpxSearchStillRunning(search)) return;
    KillTimer(browser, searchTimer);
    // Must precede the new reading, as OnFolderRead() ignores readings until this is set. Those
    // during the search don't end it.
    awaitsLastResults = true;
    // Reads the folder again, and drops a reading that has already begun, which could lack the last results.
    KpxFolderSetFilter(browser.GetFolder(), KpxFolderGetFilter(browser.GetFolder()));
}

void BrowserSearch::OnFolderRead() {
    if (awaitsLastResults) stop(State::Finished);
}

// Also called while the search still runs, when the user leaves; then the timer is still active
// and is stopped here. The results path must still be set, as the last line looks into that
// folder.
void BrowserSearch::stop(State newState) {
    state = newState;
    awaitsLastResults = false;
    if (!search) return;
    KillTimer(browser, searchTimer);
    KpxSearchStop(std::exchange(search, nullptr));
    browser.ShowStatus(GetAppText(ids::SearchIsOver));
    browser.ShowWhereEmpty(isEmptyAlbum(results) ? GetAppText(ids::NothingFound) : browser.WhyEmpty());
}

// Ends the search without a question or a status text. The results stay on the disk, because
// HasLeft() deletes them only in the state ResultsGo.
void BrowserSearch::Abandon() {
    if (search) KpxSearchStop(std::exchange(search, nullptr));
    state = State::None;
}

// ---- the results ----------------------------------------------------------------------------------------------------

void BrowserSearch::Leave() {
    if (!MayLeave()) return;
    if (state == State::ResultsGo) browser.GoUp(); // leaves their folder, so that it can be deleted
    HasLeft();
}

// Returns false only if the user cancels the question about a running search, which then goes on.
// Once a decision is recorded, another call returns true without asking again.
bool BrowserSearch::MayLeave() {
    const bool hasResults = !results.empty() && folderExists(results);
    if (state == State::Running) {
        // If the results folder has vanished, there is nothing to ask: the search is stopped as if
        // the user had chosen to keep the results.
        int answer = CConfirmDialog::Keep;
        if (hasResults) {
            const ModalScope modal(browser);
            answer = CConfirmDialog(browser).DoModal();
        }
        if (answer != CConfirmDialog::Keep && answer != CConfirmDialog::Delete) return false;
        stop(answer == CConfirmDialog::Delete ? State::ResultsGo : State::ResultsStay);
    } else if (state == State::Finished) {
        // An album without results goes without a question. Otherwise "No" is the default button,
        // so that a hasty Enter keeps the results.
        const bool go = hasResults &&
                        (isEmptyAlbum(results) || AppMessageBoxId(browser, ids::DeleteResultsQuestion,
                                                                  MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) == IDYES);
        state = go ? State::ResultsGo : State::ResultsStay;
    }
    return true;
}

void BrowserSearch::HasLeft() {
    // The state is reset before the deletion, so a nested call would find nothing left to delete.
    if (std::exchange(state, State::None) == State::ResultsGo) deleteResults();
    results.clear();
}

void BrowserSearch::deleteResults() {
    const std::string folder = std::exchange(results, {});
    if (path::isWithin(browser.GetFolderPath(), folder)) return; // the user has only opened a subfolder
    std::vector<std::string> foreign;
    const auto files = listFolder(folder);
    if (!files) return;
    // Must happen before the deletion, as the targets are read from the link files.
    keepOnClipboard(browser, folder);
    // Whatever the search didn't create, including any subfolder, goes to the trash first. With
    // three links and a copied photo, the photo is trashed and the links vanish with the folder.
    // If trashing fails, the folder stays as a whole.
    for (const FileInfo& file : *files)
        if (!isOwn(file)) foreign.push_back(path::join(folder, file.name));
    CAppContext& context = browser.GetContext();
    if (foreign.empty() || DoFileOperation(context, nullptr, {}, foreign, FileAction::Trash))
        DoFileOperation(context, nullptr, {}, {folder}, FileAction::DeleteForGood);
    // Looks at the disk instead of the operation's result, so the history keeps a folder that
    // still exists.
    if (!folderExists(folder)) browser.GetHistory().Forget(folder);
}
