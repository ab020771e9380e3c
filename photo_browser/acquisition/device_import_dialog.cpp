#include "photo_browser/acquisition/device_import_dialog.h"

#include <algorithm>
#include <atomic>
#include <memory>
#include <optional>

#include "KPX5Res_import_ids.h"
#include "KPX5Res_preferences_ids.h"
#include "browser_core/folders.h"
#include "interface/modal_state.h"
#include "interface/own_messages.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/browse_path.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/base/long_wait.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/files/album_pictures.h"
#include "photo_browser/widgets/tool_pictures.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/places.h"
#include "platform/base/text.h"
#include "platform/shell/failure_reason.h"
#include "platform/shell/same_item.h"
#include "platform/shell/volumes.h"
#include "platform/windows/format_text.h"

namespace ids = KPX5Res_ids;

namespace {
constexpr uintptr_t keysEnd = 1;   // the timer that ends `ignoresKeys`
constexpr UINT pauseOfKeys = 1000; // milliseconds without a key
} // namespace

CDeviceImportDlg::CDeviceImportDlg(HWND owner, CAppContext& context, std::string source, std::string target, From from)
    : CDialog(ids::ImportDialog, owner)
    , context(context)
    , firstSource(std::move(source))
    , firstTarget(IsTrash(target) ? std::string() : std::move(target))
    , from(from) {}

const MessageMap& CDeviceImportDlg::GetMessageMap() const {
    using Dialog = CDeviceImportDlg;
    static const MessageMap map{
        CDialog::GetMessageMap(),
        notice(CBN_SELCHANGE, ids::ImportSource, &Dialog::OnSourceChosen),
        notice(CBN_EDITCHANGE, ids::ImportSource, &Dialog::OnSourceTyped),
        notice(CBN_KILLFOCUS, ids::ImportSource, &Dialog::OnSourceLeft),
        notice(CBN_SELCHANGE, ids::ImportTarget, &Dialog::OnTargetChosen),
        notice(CBN_EDITCHANGE, ids::ImportTarget, &Dialog::OnTargetLeft),
        command(ids::BrowseImportSource, &Dialog::OnBrowseSource),
        command(ids::BrowseImportTarget, &Dialog::OnBrowseTarget),
        command(ids::MarkAllPictures, &Dialog::OnMarkAll),
        command(ids::MarkNoPictures, &Dialog::OnMarkNone),
        command(ids::ImportForCards, &Dialog::OnNoticeChanged),
        command(ids::CopyMarked, &Dialog::OnCopy),
        command(ids::MoveMarked, &Dialog::OnMove),
        on<MSG_PREVIEW_LIST>(&Dialog::OnMarkChanged),
        on<WM_TIMER>(&Dialog::OnTimer),
    };
    return map;
}

void CDeviceImportDlg::prepareBrowse(CImageButton& button, int id) {
    SetWindowText(GetDlgItem(*this, id), GetAppText(ids::BrowseTip));
    button.SetImages(BrowsePicture, toolPictureMask);
    button.Attach(GetDlgItem(*this, id));
}

bool CDeviceImportDlg::OnInitDialog() {
    prepareBrowse(browseSource, ids::BrowseImportSource);
    prepareBrowse(browseTarget, ids::BrowseImportTarget);
    sources.Attach(GetDlgItem(*this, ids::ImportSource));
    sources.LoadHistory("DiskDeviceSourceFolders");
    targets.Attach(GetDlgItem(*this, ids::ImportTarget));
    targets.LoadHistory("DiskDeviceDestFolders");
    chooseTarget();
    if (!firstTarget.empty()) targets.AddEntry(firstTarget, true);
    pictures.Attach(GetDlgItem(*this, ids::ImportList));
    CheckDlgButton(*this, ids::ImportForCards, context.GetDeviceChangeNotify() != 0);

    ignoresKeys = from == From::NewVolume;
    if (ignoresKeys) SetTimer(*this, keysEnd, pauseOfKeys);
    readFolder(firstSource, from);
    return CDialog::OnInitDialog();
}

// Keys that somebody types on for the pictures behind the dialog would copy the whole card. After a click into a folder
// field, they are meant for that field.
bool CDeviceImportDlg::PreTranslateMessage(MSG& message) {
    const auto isIn = [&](HWND field) { return message.hwnd == field || IsChild(field, message.hwnd); };
    if (message.message == WM_LBUTTONDOWN && (isIn(sources) || isIn(targets))) ignoresKeys = false;
    const bool isKey = message.message >= WM_KEYFIRST && message.message <= WM_KEYLAST;
    if (!ignoresKeys || !isKey || message.wParam == VK_ESCAPE) return CDialog::PreTranslateMessage(message);
    SetTimer(*this, keysEnd, pauseOfKeys);
    return true;
}

void CDeviceImportDlg::OnTimer(uintptr_t id) {
    KillTimer(*this, id);
    ignoresKeys = false;
}

std::string CDeviceImportDlg::folderIn(const CHistoryCombo& field) const {
    const std::string typed = GetWindowText(field);
    return typed.empty() ? typed : typedPath(typed, firstTarget);
}

// A disk with a backup may still be shown on the next day. So the shown folder is only proposed if it is on the disk
// that usually gets the pictures, or among the user's pictures: the last ones may have gone to a friend's disk.
void CDeviceImportDlg::chooseTarget() {
    const std::string card = from != From::Folder ? firstSource : CardOf(firstSource);
    const auto isFit = [&, albums = FoldersOfAlbums(context)](const std::string& folder) {
        const bool isThere = !folder.empty() && !isOutOfReach(folder) && !lacksDisk(folder);
        // Compares only the names, since the albums may lie on a disk that doesn't answer.
        const auto isThis = [path = path::normalized(folder)](const std::string& other) {
            return !other.empty() && path::normalized(other) == path;
        };
        return isThere && (card.empty() || !LiesOn(folder, card)) && !IsAlbum(folder) &&
               std::ranges::none_of(albums, isThis) && CameraWith(folder).empty();
    };
    std::vector<std::string> usual;
    for (const std::string& each : targets.GetHistory())
        usual.push_back(typedPath(each, firstTarget));
    const std::string own = context.GetMyPicturesFolder(false);
    usual.push_back(own);
    const auto last = std::ranges::find_if(usual, isFit);
    const auto isUsual = [&] {
        return last == usual.end() || path::sameVolume(firstTarget, *last) ||
               (!own.empty() && path::isWithin(firstTarget, path::normalized(own)));
    };
    if (firstTarget.empty() ? card.empty() : isFit(firstTarget) && isUsual()) return;
    firstTarget = last == usual.end() ? usual.back() : *last;
}

// ---- content of the folder ------------------------------------------------------------------------------------------

// Reads the folder in the background, since cards are slow and may contain thousands of files.
void CDeviceImportDlg::readFolder(const std::string& given, From kind) {
    const std::string path = given.empty() ? given : path::normalized(given);
    wanted = path;
    SetWindowText(sources, path);
    pictures.StopLoading();
    reading.ask(
        [=, usedBefore = sources.GetHistory()](const std::stop_token& stop) {
            const bool isSearched = kind != From::Folder || IsCard(path);
            return ReadCardFolder(isSearched ? path::normalized(FindCardFolder(path, usedBefore)) : path, stop);
        },
        [this, path](Result<CardFolder> found) {
            if (found && found->path != path) beginCard(); // the user has chosen a card, not one of its folders
            showPictures(std::move(found).valueOr({}));
        });
    SetWindowText(pictures, {});
    SetDlgItemText(*this, ids::MarkedPictures, GetAppText(ids::LookingForPictures));
    showState();
}

void CDeviceImportDlg::showFolder(const std::string& path) {
    if (path == wanted) return;
    offered = CameraFolders::Behind;
    readFolder(path, From::Folder);
}

void CDeviceImportDlg::beginCard() {
    imported.clear();
    wasMarked.clear();
    offered = CameraFolders::All;
}

void CDeviceImportDlg::showPictures(CardFolder found) {
    const bool isOtherTyped = folderIn(sources) != wanted;
    card = std::move(found);
    wanted = card.path;
    SendMessage(pictures, WM_SETREDRAW, false);
    pictures.DeleteAllItems();
    // Also forgets the previews, since another card may have pictures with the same paths.
    pictures.Setup({.width = 68, .height = 50, .textHeight = 5, .checkBoxes = true}, GetApplicationState().cache);
    SetWindowText(pictures, GetAppText(ids::NoPicturesThere)); // shown if the list stays empty
    for (const std::string& each : card.pictures)
        pictures.AddFile(displayText(path::fileName(each)), each, 1);
    pictures.FitNames(140);
    SendMessage(pictures, WM_SETREDRAW, true);
    std::vector<std::string> offered = card.others;
    if (!card.path.empty()) offered.push_back(card.path);
    std::ranges::sort(offered);
    // Offer() would replace a folder that was typed meanwhile, and Enter would copy from this one.
    if (!isOtherTyped) sources.Offer(offered, card.path);
    pictures.StartLoading();
    showState();
}

static std::string whatStaysOn(const CardFolder& card, const std::set<std::string>& imported) {
    std::string files, folders;
    for (const auto& [ending, count] : card.left)
        files += (files.empty() ? GetAppText(ids::StayOnCard) : ", ") + std::to_string(count) + " " + ending;
    for (const std::string& other : card.others)
        if (!imported.contains(other))
            folders += (folders.empty() ? GetAppText(ids::MorePicturesIn) : ", ") + path::fileName(other);
    return files + (files.empty() || folders.empty() ? "" : ". ") + folders;
}

bool CDeviceImportDlg::canTransfer() const {
    // transfer() first shows a newly entered folder.
    const std::string source = folderIn(sources);
    if (!source.empty() && source != card.path && source != wanted) return true;
    const std::string target = folderIn(targets);
    if (reading.isWaiting() || pictures.CountMarked() == 0 || target.empty() || target == card.path) return false;
    // This is called with every key, so slow disks aren't accessed here. transfer() does that.
    return isFar(card.path) || isFar(target) || !path::sameFile(target, card.path);
}

void CDeviceImportDlg::showState() {
    if (!reading.isWaiting()) {
        std::string state =
            formatText(GetAppText(ids::PicturesMarked), {pictures.CountMarked(), pictures.GetItemCount()});
        const std::string staying = whatStaysOn(card, {});
        SetDlgItemText(*this, ids::MarkedPictures, staying.empty() ? state : state + ". " + staying);
    }
    for (const int id : {ids::CopyMarked, ids::MoveMarked})
        EnableWindow(GetDlgItem(*this, id), canTransfer());
}

void CDeviceImportDlg::OnMarkChanged(WPARAM, LPARAM isLast) {
    if (isLast) showState();
}

void CDeviceImportDlg::markAll(int mark) {
    for (int i = 0; i < pictures.GetItemCount(); ++i)
        pictures.SetItemMark(i, mark);
    showState();
}

void CDeviceImportDlg::OnNoticeChanged() {
    context.SetDeviceChangeNotify(IsDlgButtonChecked(*this, ids::ImportForCards) != 0);
    context.SavePreferences();
}

// ---- folders --------------------------------------------------------------------------------------------------------

// Called before the text of the field has changed, so use the selected item.
void CDeviceImportDlg::OnSourceChosen() {
    if (const int chosen = sources.GetCurSel(); chosen >= 0) showFolder(sources.GetText(chosen));
}

void CDeviceImportDlg::OnTargetChosen() {
    if (const int chosen = targets.GetCurSel(); chosen >= 0) SetWindowText(targets, targets.GetText(chosen));
    showState();
}

void CDeviceImportDlg::OnBrowseSource() {
    std::string folder = GetWindowText(sources);
    if (!BrowseForFolder(*this, ids::ChooseImportSource, folder)) return;
    SettingsWriteString("Dialogs\\DiskDevice", "SourceFolder", folder);
    showFolder(folder);
}

void CDeviceImportDlg::OnBrowseTarget() {
    std::string folder = GetWindowText(targets);
    if (!BrowseForFolder(*this, ids::ChooseImportTarget, folder)) return;
    targets.AddEntry(folder, true);
    showState();
}

// ---- copying and moving ---------------------------------------------------------------------------------------------

std::vector<std::string> CDeviceImportDlg::markedPictures() const {
    std::vector<std::string> marked;
    for (int i = 0; i < pictures.GetItemCount(); ++i)
        if (pictures.GetItemMark(i)) marked.push_back(pictures.GetItemRecord(i)->path);
    return marked;
}

// Adds unmarked pictures to the files that stay on the card, since a list without them looks complete. If nothing else
// stays, there is no list: the user has left them out on purpose.
CardFolder CDeviceImportDlg::withUnmarked() const {
    CardFolder all = card;
    for (const auto& [picture, isMarked] : wasMarked) {
        // ReadCardFolder() has counted all pictures of the other folders.
        const std::string folder = path::parent(picture);
        const bool isCounted = folder != card.path && !std::ranges::count(card.others, folder);
        if (!isMarked && !isCounted && !card.left.empty()) ++all.left[upperText(path::extension(picture)).erase(0, 1)];
    }
    return all;
}

namespace {
struct Compared {
    std::vector<std::string> fresh;
    std::vector<std::string> known; // these already have a copy in the target folder
    std::string copy;               // one of these copies
    std::set<std::string> toRemove; // for moving: the known ones with their notes
    Result<void> areSafe;           // for moving: whether these copies were written to the disk
};

// Belongs to the thread that compares, since that may outlive the dialog if the user cancels.
struct Comparison {
    const std::vector<std::string> pictures;
    const CardFolder card;
    const std::string target;
    const FileAction action;
    std::atomic<size_t> done = 0;
    Compared result = {};

    void run(const std::stop_token& stop);
};
} // namespace

void Comparison::run(const std::stop_token& stop) {
    const NumbersOfNames numbers = ReadNumbers(target);
    // Moving deletes the original, so its copy must be complete.
    const CopyHas wanted = action == FileAction::Move ? CopyHas::SameContent : CopyHas::SamePicture;
    for (const std::string& picture : pictures) {
        if (stop.stop_requested()) return;
        const std::string found = FindCopy(picture, card, target, numbers, wanted, stop);
        (found.empty() ? result.fresh : result.known).push_back(picture);
        if (!found.empty()) result.copy = found;
        ++done;
    }
    if (action != FileAction::Move || result.copy.empty() || stop.stop_requested()) return;
    const std::set<std::string> marked(pictures.begin(), pictures.end());
    std::vector<std::string> staying = card.pictures;
    std::erase_if(staying, [&](const std::string& picture) { return marked.contains(picture); });
    result.toRemove = WithNotes(result.known, staying, card);
    result.areSafe = syncVolumeOf(result.copy);
}

// Compares the pictures with the target folder. Returns nothing if the user has cancelled.
static std::optional<Compared> compare(HWND owner, const std::vector<std::string>& pictures, const CardFolder& card,
                                       const std::string& target, FileAction action) {
    const std::shared_ptr<Comparison> all(new Comparison{pictures, card, target, action});
    const bool isWhole = WorkPatiently(owner,
                                       {.caption = GetAppText(ids::ImportTitle),
                                        .status = GetAppText(ids::LookingForPictures),
                                        .percent = [&] { return int(100 * all->done / all->pictures.size()); }},
                                       [all](const std::stop_token& stop) { all->run(stop); });
    return isWhole ? std::optional(std::move(all->result)) : std::nullopt;
}

// Whether the card was exchanged for another one. Returns nothing if the user has cancelled.
static std::optional<bool> wasExchanged(HWND owner, const CardFolder& card) {
    const auto answer = std::make_shared<bool>(); // the thread may outlive this call, too
    const bool isWhole =
        WorkPatiently(owner, {.caption = GetAppText(ids::ImportTitle), .status = GetAppText(ids::LookingForPictures)},
                      [card, answer](const std::stop_token& stop) { *answer = WasExchanged(card, stop); });
    return isWhole ? std::optional(*answer) : std::nullopt;
}

void CDeviceImportDlg::transfer(FileAction action) {
    // Shows the newly entered folder first.
    if (const std::string typed = folderIn(sources); typed != card.path) return showFolder(typed);
    if (!canTransfer()) return showState();
    const std::string target = folderIn(targets);
    for (const std::string& folder : {card.path, target})
        if (isOutOfReach(folder)) return void(AppMessageBox(*this, GetReasonAgainst(folder)));
    if (!folderExists(card.path)) {
        AppMessageBox(*this, formatText(GetAppText(ids::SourceMissing), {displayText(card.path)}));
        return;
    }
    if (!CheckFolderWritable(target, *this)) return;
    if (isOneFolder(card.path, target)) // otherwise the pictures would be taken for copies of themselves
        return void(AppMessageBox(*this, formatText(GetAppText(ids::TargetIsSource), {displayText(target)})));
    pictures.StopLoading();
    const auto isOther = wasExchanged(*this, card);
    if (!isOther) return pictures.StartLoading();
    if (*isOther) {
        beginCard();
        return readFolder(card.path, From::Folder);
    }
    const std::vector<std::string> marked = markedPictures();
    const auto compared = compare(*this, marked, card, target, action);
    if (!compared) return pictures.StartLoading();
    const auto& [fresh, known, copy, toRemove, areSafe] = *compared;
    if (!areSafe) {
        AppMessageBox(*this, formatText(GetAppText(ids::NothingMoved), {FailureReason(areSafe.error())}));
        return pictures.StartLoading();
    }
    const FileTransfer plan = PlanTransfer(fresh, card, target);
    std::vector<MovedFile> brought;
    const bool areBrought = fresh.empty() || BringFilesTo(context, *this, plan.sources, plan.targets, action, brought);
    // Copies on a disk that was taken out may be incomplete, so their pictures stay in the list.
    if (isOutOfReach(target) || !folderExists(target)) brought.clear();
    noteArrived(target, brought, copy);
    // A question about a missing picture may have been answered with another card. That has no copies of its pictures.
    const auto isOtherNow = wasExchanged(*this, card);
    if (isOtherNow.value_or(false)) {
        beginCard();
        readFolder(card.path, From::Folder);
        AppMessageBoxId(*this, ids::OtherCard);
        return;
    }
    std::set<std::string> arrived;
    for (const MovedFile& file : brought)
        arrived.insert(file.from);
    if (!areBrought || !isOtherNow) return settle(action, arrived);
    if (action == FileAction::Move && !known.empty() && !takeFromCard(toRemove)) {
        arrived.insert(known.begin(), known.end());
        return settle(action, arrived);
    }
    std::string told;
    if (!known.empty())
        told = formatText(GetAppText(ids::PicturesThere), {displayText(path::fileName(target)), known.size()});
    // The next import begins with the same folder, since another card may have folders with the same names.
    if (card.path != goesOnWith) sources.SaveHistory();
    targets.SaveHistory();
    imported.insert(card.path);
    for (int i = 0; i < pictures.GetItemCount(); ++i)
        wasMarked[pictures.GetItemRecord(i)->path] |= pictures.GetItemMark(i) != 0;
    const std::string next = NextFolderOfCamera(card, imported, offered);
    // Cards are often emptied after the import. Folders without a number aren't offered.
    std::string more = card.isOnCard ? whatStaysOn(withUnmarked(), imported) : std::string();
    if (!next.empty()) {
        readFolder(goesOnWith = next, From::Folder);
        more = formatText(GetAppText(ids::MoreFromCamera), {displayText(path::fileName(next))});
    }
    told += (told.empty() || more.empty() ? "" : "\n\n") + more;
    if (!told.empty()) AppMessageBox(*this, told, MB_OK | MB_ICONINFORMATION, GetAppText(ids::ImportTitle));
    if (next.empty()) EndDialog(*this, IDOK);
}

void CDeviceImportDlg::noteArrived(const std::string& target, const std::vector<MovedFile>& files,
                                   const std::string& known) {
    if (files.empty() && known.empty()) return;
    if (result.to != target) result = {.to = target};
    result.from = card.path;
    for (const MovedFile& file : files)
        result.pictures.push_back(file.to);
    if (!known.empty()) result.known = known;
}

// Deletes files from the card that already have a copy. Returns false if some are left, after the user was told why.
bool CDeviceImportDlg::takeFromCard(std::set<std::string> files) {
    std::erase_if(files, [](const std::string& file) { return !fileExists(file); });
    const ModalScope modal(*this);
    SHFILEOPSTRUCT deletion{.hwnd = *this, .wFunc = FO_DELETE, .pFrom = {files.begin(), files.end()}};
    deletion.fFlags = FOF_NOCONFIRMATION;
    const bool isDone = SHFileOperation(&deletion) == 0 && !deletion.fAnyOperationsAborted;
    KpxFolderForceRescanFromPath(GetApplicationState().cache, card.path.c_str());
    return isDone;
}

// After a failure, only pictures that were moved leave the list, also if the card was taken out. Copied ones stay
// marked, since the next attempt may go to another folder. In the same folder, their copies are found.
void CDeviceImportDlg::settle(FileAction action, const std::set<std::string>& arrived) {
    for (int i = pictures.GetItemCount() - 1; i >= 0 && action == FileAction::Move; --i)
        if (const std::string& path = pictures.GetItemRecord(i)->path; arrived.contains(path) && !fileExists(path))
            pictures.DeleteItem(i);
    pictures.StartLoading();
    showState();
}
