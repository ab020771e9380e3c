#include "platform/classes/file_dialog.h"

#include <algorithm>
#include <cerrno>
#include <map>

#include "Platform_common_dialogs_ids.h"
#include "Platform_shell_ids.h"
#include "Platform_texts_ids.h"
#include "platform/base/file_attributes.h"
#include "platform/base/folder_entries.h"
#include "platform/base/locale.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/graphics/scale.h"
#include "platform/shell/failure_reason.h"
#include "platform/shell/file_types.h"
#include "platform/shell/server_list.h"
#include "platform/shell/special_folders.h"
#include "platform/shell/volumes.h"
#include "platform/windows/controls/edit.h"
#include "platform/windows/resources.h"
#include "platform/windows/style.h"

namespace ids = Platform_ids;

namespace {

constexpr int changedWidth = 150;

std::string text(UINT id) { return LoadString(platformResources(), id); }

DialogElement* rowWith(std::vector<DialogElement>& rows, int id) {
    for (DialogElement& row : rows)
        for (const DialogElement& each : row.children)
            if (each.id == id) return &row;
    return nullptr;
}

// Returns "lake.jpeg" for "lake.jpg" and the other way round, "" if the extension has only one spelling.
std::string inOtherSpelling(const std::string& name) {
    constexpr std::pair<const char*, const char*> spellings[] = {{".jpeg", ".jpg"}, {".html", ".htm"}};
    for (const auto& [one, other] : spellings) {
        if (path::hasExtension(name, one)) return path::withExtension(name, other);
        if (path::hasExtension(name, other)) return path::withExtension(name, one);
    }
    return "";
}

bool hasWildcards(std::string_view name) { return name.find_first_of("*?") != name.npos; }
bool exists(const std::string& place) { return fileExists(place) || folderExists(place); }

} // namespace

CFileDialog::CFileDialog(Purpose purpose, HWND owner)
    : CDialog(ids::FileDialog, owner, platformResources())
    , purpose(purpose) {}

const MessageMap& CFileDialog::GetMessageMap() const {
    static const MessageMap map{
        CDialog::GetMessageMap(),
        on<WM_SIZE>(&CFileDialog::OnSize),
        on<WM_ACTIVATE>(&CFileDialog::OnActivate),
        notify(LVN_ITEMCHANGED, ids::FileList, &CFileDialog::OnItemChanged),
        notify(LVN_GETDISPINFO, ids::FileList, &CFileDialog::OnDisplayInfo),
        notify(LVN_BEGINLABELEDIT, ids::FileList, &CFileDialog::OnBeginLabelEdit),
        notify(LVN_ENDLABELEDIT, ids::FileList, &CFileDialog::OnEndLabelEdit),
        notify(NM_CLICK, ids::FileList, &CFileDialog::OnClick),
        notify(NM_DBLCLK, ids::FileList, &CFileDialog::OnDoubleClick),
        notice(EN_SETFOCUS, ids::FileName, &CFileDialog::OnNameField),
        notice(CBN_SELCHANGE, ids::FilePlaces, &CFileDialog::OnPlace),
        notice(CBN_SELCHANGE, ids::FileType, &CFileDialog::OnType),
        command(ids::FolderUp, &CFileDialog::OnUp),
        command(ids::NewFolder, &CFileDialog::OnNewFolder),
    };
    return map;
}

// ---- opening ----------------------------------------------------------------------------------------------------

void CFileDialog::PrepareTemplate(DialogTemplate& description) {
    constexpr UINT titles[] = {0, ids::SaveTitle, ids::ChooseFolderTitle};
    const bool saves = purpose == Purpose::Save && asksBeforeReplacing; // otherwise the button says "Choose"
    if (purpose == Purpose::Folder)
        std::erase_if(description.children, [](DialogElement& row) {
            return row.children.size() == 2 && row.children[1].id == ids::FileType;
        });
    if (purpose != Purpose::Open) {
        description.title = text(titles[int(purpose)]);
        rowWith(description.children, IDOK)->children[0].text = text(saves ? ids::SaveButton : ids::ChooseButton);
    }
    if (!title.empty()) description.title = title;
}

void CFileDialog::readTypes() {
    types.clear();
    for (std::string_view rest = filter; !rest.empty();) {
        size_t middle = rest.find('|'), end = std::min(rest.find('|', middle + 1), rest.size());
        if (middle == 0 || middle == rest.npos) break;
        types.push_back({std::string(rest.substr(0, middle)), std::string(rest.substr(middle + 1, end - middle - 1))});
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    if (types.empty()) types.push_back({text(ids::AllFiles), "*"});
    filterIndex = std::clamp(filterIndex, 1, int(types.size()));
}

bool CFileDialog::OnInitDialog() {
    readTypes();
    list.Attach(GetDlgItem(*this, ids::FileList));
    placeBox.Attach(GetDlgItem(*this, ids::FilePlaces));
    SetWindowLong(list, GWL_STYLE,
                  GetWindowLong(list, GWL_STYLE) | LVS_REPORT | LVS_SINGLESEL | LVS_SHOWSELALWAYS | LVS_EDITLABELS);
    list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    list.SetImageList(systemImageList(false), LVSIL_SMALL);
    list.InsertColumn(0, text(ids::NameColumn), 0);
    list.InsertColumn(1, text(ids::ChangedColumn), px(changedWidth));
    fitColumns();
    if (purpose != Purpose::Folder) {
        typeBox.Attach(GetDlgItem(*this, ids::FileType));
        for (const FileType& each : types)
            typeBox.AddString(each.description);
        typeBox.SetCurSel(filterIndex - 1);
    }

    std::string start = folder, name = path::fileName(path);
    if (path::isAbsolute(path)) {
        bool whole = purpose == Purpose::Folder && folderExists(path);
        start = whole ? path : path::parent(path);
        if (whole) name.clear();
    }
    for (const std::string& first : {start, path::currentFolder(), homeFolder(), std::string("/")})
        if (path::isAbsolute(first) && open(path::normalized(first))) break;
    SetDlgItemText(*this, ids::FileName, name);
    if (purpose == Purpose::Folder) mark(name); // then the name doesn't come along into other folders
    CDialog::OnInitDialog();
    goToName();
    return false;
}

// When saving, selects the name without its extension, so that typing replaces only that. A name like "Summer 2.5" may
// have no extension.
void CFileDialog::goToName() {
    SetFocus(GetDlgItem(*this, ids::FileName));
    const std::string name = GetDlgItemText(*this, ids::FileName);
    const bool hasEnding = purpose == Purpose::Save && HasExtension(name);
    const size_t selected = (hasEnding ? path::withExtension(name, "") : name).size();
    SendDlgItemMessage(*this, ids::FileName, EM_SETSEL, 0, LPARAM(selected));
}

// ---- the folder that is shown -----------------------------------------------------------------------------------

const std::string& CFileDialog::masks() const {
    return typedMasks.empty() ? types[size_t(filterIndex - 1)].masks : typedMasks;
}

Result<void> CFileDialog::open(const std::string& newFolder) {
    if (isOutOfReach(newFolder)) return systemError("open the folder", newFolder, ETIMEDOUT);
    std::vector<std::string> names;
    const auto read = forEachEntry(newFolder, [&](const char* name, AskedKind) { names.emplace_back(name); });
    if (!read) return read.error();
    const ServerList listed(newFolder); // comes second: a server that is gone keeps each of them waiting
    std::vector<FileInfo> found;
    for (const std::string& name : names)
        if (auto info = listed.info(path::join(newFolder, name))) found.push_back(std::move(*info));
    folder = newFolder;
    fillPlaces();
    fillList(std::move(found));
    EnableWindow(GetDlgItem(*this, ids::FolderUp), !path::isRoot(folder));
    return {};
}

void CFileDialog::show(const std::string& newFolder) {
    if (auto opened = open(newFolder); !opened) {
        placeBox.SetCurSel(0);
        MessageBox(*this,
                   FormatString(platformResources(), ids::FolderNotOpened, displayText(newFolder),
                                FailureReason(opened.error())),
                   GetWindowText(*this), MB_ICONWARNING);
        return;
    }
    // After a click, the name of the file to save is typed next. It may be half typed already.
    if (purpose == Purpose::Save && !isGoingByKeys && GetFocus() != GetDlgItem(*this, ids::FileName)) goToName();
}

void CFileDialog::OnSize() {
    Default(); // lets the layout move the controls
    if (list) fitColumns();
}

void CFileDialog::fitColumns() {
    RECT area = GetClientRect(list);
    list.SetColumnWidth(0, int(area.width()) - px(changedWidth) - GetSystemMetrics(SM_CXVSCROLL));
}

void CFileDialog::fillPlaces() {
    places = {folder};
    while (!path::isRoot(places.back()))
        places.push_back(path::parent(places.back()));
    const auto offer = [&](const std::string& place) {
        if (!std::ranges::count(places, place)) places.push_back(place);
    };
    for (SpecialFolder each : {CSIDL_DESKTOP, CSIDL_MYPICTURES, CSIDL_PERSONAL, CSIDL_DOWNLOADS})
        if (std::string place = SHGetSpecialFolderPath(each); folderExists(place)) offer(place);
    for (const Volume& volume : mountedVolumes())
        offer(volume.path);
    placeBox.ResetContent();
    for (const std::string& place : places)
        placeBox.AddString(displayText(place));
    placeBox.SetCurSel(0);
}

void CFileDialog::fillList(std::vector<FileInfo> found) {
    std::map<std::pair<bool, std::string>, FileInfo> sorted; // folders first
    for (FileInfo& item : found)
        if (!item.isHidden() && (item.isFolder() || (purpose != Purpose::Folder && path::matches(item.name, masks()))))
            sorted.try_emplace({!item.isFolder(), naturalKey(item.name)}, std::move(item));
    items.clear();
    for (auto& [key, item] : sorted)
        items.push_back(std::move(item));
    SendMessage(list, WM_SETREDRAW, false);
    list.DeleteAllItems();
    for (int i = 0; i < int(items.size()); ++i) {
        list.InsertItem({LVIF_TEXT | LVIF_IMAGE, i, 0, 0, 0, std::string(LPSTR_TEXTCALLBACK), I_IMAGECALLBACK});
        list.SetItemText(i, 1, LPSTR_TEXTCALLBACK);
    }
    SendMessage(list, WM_SETREDRAW, true);
    InvalidateRect(list);
}

void CFileDialog::OnDisplayInfo(NMLVDISPINFO& notice) {
    LVITEM& wanted = notice.item;
    if (size_t(wanted.iItem) >= items.size()) return;
    const FileInfo& item = items[size_t(wanted.iItem)];
    if (wanted.mask & LVIF_TEXT) {
        const SYSTEMTIME changed = FileTimeToSystemTime(FileTimeToLocalFileTime(item.written));
        wanted.pszText = wanted.iSubItem == 0 ? displayText(item.name)
                                              : dateText(changed) + " " + timeText(changed, TimeStyle::withoutSeconds);
    }
    if (wanted.mask & LVIF_IMAGE) {
        SHFILEINFO info;
        SHGetFileInfo(path::join(folder, item.name), &info, SHGFI_SYSICONINDEX);
        wanted.iImage = info.iIcon;
    }
}

// A file to save keeps its name in another folder, but what was marked to be opened or chosen stays behind.
void CFileDialog::leaveFor(const std::string& newFolder) {
    const FileInfo* item = marked();
    if (purpose != Purpose::Save && item && GetDlgItemText(*this, ids::FileName) == item->name)
        SetDlgItemText(*this, ids::FileName, "");
    show(newFolder);
}

void CFileDialog::OnPlace() {
    if (int chosen = placeBox.GetCurSel(); chosen > 0) leaveFor(std::string(places[size_t(chosen)]));
}

void CFileDialog::OnUp() {
    if (const HWND keys = std::exchange(keysBeforeUp, nullptr)) SetFocus(keys);
    leaveFor(path::parent(folder));
}

// A click on "Up" leaves the keys where they are: a name is typed next, and Enter confirms it instead of going up
// again.
bool CFileDialog::PreTranslateMessage(MSG& message) {
    const bool isPress = message.message == WM_LBUTTONDOWN || message.message == WM_LBUTTONDBLCLK;
    const bool isKey = message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN;
    if (isPress || (isKey && message.wParam != VK_RETURN)) isGoingByKeys = isKey;
    if (isPress && message.hwnd == GetDlgItem(*this, ids::FolderUp))
        keysBeforeUp = IsChild(list, GetFocus()) ? HWND(list) : GetFocus(); // a new folder may be getting its name
    return CDialog::PreTranslateMessage(message);
}

void CFileDialog::OnType() {
    filterIndex = typeBox.GetCurSel() + 1;
    typedMasks.clear();
    show(folder);
    OnTypeChange();
    if (GetFocus() == GetDlgItem(*this, ids::FileName)) goToName(); // the name may have lost its extension
}

bool CFileDialog::make(const std::string& newFolder) {
    const std::string place = path::parent(newFolder);
    if (!folderExists(place)) return refuse(ids::FolderMissing, place);
    const auto result = createFolder(newFolder);
    if (!result)
        MessageBox(*this, FormatString(platformResources(), ids::FolderNotMade, FailureReason(result.error())),
                   GetWindowText(*this), MB_ICONWARNING);
    return bool(result);
}

void CFileDialog::OnNewFolder() {
    const std::string name = text(ids::NewFolderName);
    made = typedPath(GetDlgItemText(*this, ids::FileName), folder);
    const bool isTyped = SendDlgItemMessage(*this, ids::FileName, EM_GETMODIFY); // not proposed
    const bool isNamed = purpose == Purpose::Folder && isTyped && !isOutOfReach(made) && !exists(made);
    if (!isNamed) made = path::join(folder, name);
    for (int number = 2; exists(made); ++number)
        made = path::join(folder, name + " " + std::to_string(number));
    if (!make(made)) return goToName();
    show(path::parent(made));
    const int index = mark(path::fileName(made));
    if (isNamed) return goToName(); // Enter chooses the folder
    if (index < 0) return;
    SetFocus(list);
    list.EditLabel(index);
}

LRESULT CFileDialog::OnBeginLabelEdit(NMLVDISPINFO& notice) {
    const auto index = size_t(notice.item.iItem);
    return index >= items.size() || path::join(folder, items[index].name) != made;
}

void CFileDialog::OnEndLabelEdit(NMLVDISPINFO& notice) {
    const bool isLeftByClick = GetKeyState(VK_LBUTTON) < 0; // what was clicked gets the keys
    renameNewFolder(notice.item);
    const HWND active = GetActiveWindow();                  // null while another program has the keys
    const bool isLeftForWindow = active && active != *this; // SetFocus() would bring the dialog back to the front
    if (purpose != Purpose::Save || isLeftByClick || isLeftForWindow || !IsWindowVisible(*this)) return;
    goToName();
    list.SetItemState(notice.item.iItem, LVIS_SELECTED, LVIS_SELECTED); // so that Enter opens the new folder
}

void CFileDialog::renameNewFolder(const LVITEM& item) {
    const std::string& renamed = item.pszText;
    if (!(item.mask & LVIF_TEXT) || renamed.empty() || size_t(item.iItem) >= items.size()) return;
    std::string& old = items[size_t(item.iItem)].name;
    if (renamed == old) return;
    if (renamed.find('/') != renamed.npos) { // this would move the folder
        MessageBox(*this, text(ids::NameHasSlash), GetWindowText(*this), MB_ICONWARNING);
        return;
    }
    const std::string now = path::join(folder, renamed);
    if (auto result = moveFile(made, now); !result) {
        MessageBox(*this, FormatString(platformResources(), ids::RenameFailedText, old, FailureReason(result.error())),
                   GetWindowText(*this), MB_ICONWARNING);
        return;
    }
    made = now;
    // Also changes the name field if the renamed folder was selected.
    if (GetDlgItemText(*this, ids::FileName) == old) SetDlgItemText(*this, ids::FileName, renamed);
    old = renamed;
    InvalidateRect(list);
}

// ---- what is chosen ---------------------------------------------------------------------------------------------

void CFileDialog::OnItemChanged(NMLISTVIEW& notice) {
    if (!(notice.uNewState & ~notice.uOldState & LVIS_SELECTED) || size_t(notice.iItem) >= items.size()) return;
    const FileInfo& item = items[size_t(notice.iItem)];
    if (item.isFolder() && purpose == Purpose::Save) return; // keeps the name that was typed
    SetDlgItemText(*this, ids::FileName, item.name);
    OnFileNameChange();
}

// OnItemChanged() doesn't hear of a click on the marked folder, which may follow after another name was typed.
void CFileDialog::OnClick(NMLISTVIEW& notice) {
    if (purpose == Purpose::Folder && size_t(notice.iItem) < items.size())
        SetDlgItemText(*this, ids::FileName, items[size_t(notice.iItem)].name);
}

void CFileDialog::OnDoubleClick(NMLISTVIEW& notice) {
    if (notice.iItem >= 0) OnOK();
}

std::string CFileDialog::selectedPath() const {
    std::string name = GetDlgItemText(*this, ids::FileName);
    if (name.empty()) return folder;
    std::string file = typedPath(name, folder);
    return purpose == Purpose::Folder || folderExists(file) ? file : completed(file);
}

bool CFileDialog::HasExtension(const std::string& name) const {
    const std::string extension = path::extension(name);
    if (extension.empty() || purpose != Purpose::Save) return !extension.empty();
    const auto isOffered = [&](const std::string& file) {
        const auto fits = [&](const FileType& type) { return path::matches(file, type.masks); };
        return (!defaultExtension.empty() && path::hasExtension(file, "." + defaultExtension)) ||
               std::ranges::any_of(types, fits);
    };
    const std::string file = path::fileName(name), other = inOtherSpelling(file);
    return isOffered(file) || (!other.empty() && isOffered(other));
}

std::string CFileDialog::completed(const std::string& name) const {
    const bool writes = purpose == Purpose::Save && asksBeforeReplacing;
    if (fileExists(name) && (!writes || HasExtension(name))) return name;
    if (HasExtension(name)) return WithUsualExtension(name);
    std::string_view first = writes ? types[size_t(filterIndex - 1)].masks : masks();
    first = first.substr(0, first.find(';'));
    std::string usual = defaultExtension.empty() ? "" : "." + defaultExtension;
    if (first.starts_with("*.") && !hasWildcards(first.substr(2))) usual = first.substr(1);
    // If a matching file exists, "lake" means that, for example lake.JPG. When opening files, all extensions of the
    // file type are tried.
    const bool opens = purpose == Purpose::Open;
    for (const FileInfo& item : items)
        if (!item.isFolder() && path::join(folder, path::baseName(item.name)) == name &&
            (opens || path::hasExtension(item.name, usual)))
            return path::join(folder, item.name);
    return opens && masks().find(';') != std::string::npos ? name : name + usual;
}

bool CFileDialog::refuse(UINT message, const std::string& name) {
    MessageBox(*this, FormatString(platformResources(), message, displayText(name)), GetWindowText(*this),
               MB_ICONWARNING);
    return false;
}

int CFileDialog::mark(const std::string& name) {
    const auto item = std::ranges::find(items, name, &FileInfo::name);
    if (item == items.end()) return -1;
    const int index = int(item - items.begin());
    list.SetItemState(index, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    list.EnsureVisible(index);
    return index;
}

const FileInfo* CFileDialog::marked() const {
    const int index = list.GetNextItem(-1, LVNI_SELECTED);
    return index >= 0 && size_t(index) < items.size() ? &items[size_t(index)] : nullptr;
}

// Whoever goes back to the name of a file to save wants to save it in this folder, not to open the marked one.
void CFileDialog::OnNameField() {
    const FileInfo* item = marked();
    if (purpose == Purpose::Save && item && item->isFolder())
        list.SetItemState(int(item - items.data()), 0, LVIS_SELECTED);
}

// When the user comes back from another window, the name may get the keys again, which calls OnNameField(). A new
// folder stays marked nevertheless, or the file would be saved beside it.
void CFileDialog::OnActivate() {
    const int before = list ? list.GetNextItem(-1, LVNI_SELECTED) : -1;
    Default();
    if (before >= 0) list.SetItemState(before, LVIS_SELECTED, LVIS_SELECTED);
}

void CFileDialog::OnOK() {
    const FileInfo* item = marked();
    // When saving, the name field doesn't show the marked folder, which the button opens nevertheless.
    const bool inList = item && (GetFocus() == list || (purpose == Purpose::Save && item->isFolder()));
    std::string name = inList ? item->name : GetDlgItemText(*this, ids::FileName);
    const char* const wildcards = purpose == Purpose::Save ? "*" : "*?"; // "Where next?" can be saved
    const bool isMask = purpose != Purpose::Folder && name.find_first_of(wildcards) != name.npos;
    if (isMask && !inList && !fileExists(path::join(folder, name))) {
        typedMasks = name;
        return show(folder);
    }
    if (name.empty() && purpose != Purpose::Folder) return;
    std::string file = name.empty() ? folder : typedPath(name, folder);
    if (isOutOfReach(file)) return show(file); // tells that its disk doesn't answer
    if (folderExists(file) && (purpose != Purpose::Folder || inList)) {
        // A folder that is selected in the list when saving isn't in the name field, which holds the new file's name.
        if (purpose != Purpose::Save || !inList) SetDlgItemText(*this, ids::FileName, "");
        // After a click on the button, a name is typed next. The button would lose it, and take its spaces as presses.
        if (GetFocus() == GetDlgItem(*this, IDOK)) goToName();
        return show(file);
    }
    if (!accept(file)) return goToName(); // typing replaces the refused name
    EndDialog(*this, IDOK);
}

bool CFileDialog::accept(const std::string& file) {
    std::string chosen = purpose == Purpose::Folder ? file : completed(file);
    std::string place = purpose == Purpose::Folder ? chosen : path::parent(chosen);
    const bool canBeMade = purpose == Purpose::Folder && !folderExists(place) && folderExists(path::parent(place));
    if (canBeMade && !makesFolder) return refuse(ids::FolderToMake, place); // the name may be a slip
    if (canBeMade && !make(place)) return false;
    if (!folderExists(place)) return refuse(ids::FolderMissing, place);
    if (purpose == Purpose::Open && !fileExists(chosen)) return refuse(ids::FileMissing, path::fileName(chosen));
    path = chosen;
    if (!OnFileNameOK()) return false;
    if (purpose == Purpose::Save && asksBeforeReplacing && !MayReplaceFile(*this, chosen)) return false;
    // A chosen folder doesn't become the current one, or later files could be saved on a memory card by accident.
    if (purpose != Purpose::Folder) path::setCurrentFolder(place);
    return true;
}

bool MayReplaceFile(HWND owner, const std::string& file) {
    if (!fileExists(file)) return true;
    const std::string question =
        FormatString(platformResources(), ids::ReplaceQuestion, displayText(path::fileName(path::parent(file))),
                     displayText(path::fileName(file)));
    return ShowMessage(owner, question, GetWindowText(owner), MessageSign::Question,
                       {{IDYES, text(ids::ReplaceButton)}, {IDCANCEL, text(ids::CancelText)}}, IDCANCEL,
                       IDCANCEL) == IDYES;
}
