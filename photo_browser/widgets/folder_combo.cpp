#include "photo_browser/widgets/folder_combo.h"

#include "KPX5Res_command_bars_ids.h"
#include "KPX5Res_main_frame_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/browse_path.h"
#include "photo_browser/base/message_boxes.h"
#include "platform/base/places.h"
#include "platform/base/text.h"
#include "platform/shell/shell_folder.h"
#include "platform/shell/special_folders.h"
#include "platform/shell/volumes.h"

namespace {
ItemIdList computer() { return SHGetSpecialFolderLocation(CSIDL_DRIVES).value_or(ItemIdList()); }
} // namespace

// ---- items ----------------------------------------------------------------------------------------------------------

int CFolderCombo::insert(CFolderComboItem item, int position) {
    if (position < 0 || position > int(items.size())) position = int(items.size());
    const std::string text = item.text;
    items.insert(items.begin() + position, std::move(item));
    InsertString(position, text);
    return position;
}

int CFolderCombo::AddMultiItem(std::vector<ItemIdList> folders, const std::string& text, bool openIcon, int indent,
                               int position) {
    const auto found = folders.empty() ? Result<ShellItem>(Error{}) : shellItem(folders.front());
    if (!found) return -1;
    return insert(
        {std::move(folders), indent, openIcon ? found->openIcon : found->icon, text.empty() ? found->name : text},
        position);
}

int CFolderCombo::AddItem(const ItemIdList& folder, const std::string& text, bool openIcon, int indent, int position) {
    return AddMultiItem({folder}, text, openIcon, indent, position);
}

int CFolderCombo::AddCommandItem(const std::string& text, int indent) {
    return insert({.indent = indent, .text = text, .openable = false}, -1);
}

int CFolderCombo::AddAndSelect(const ItemIdList& folder) {
    const int index = AddItem(folder, {}, false, 1);
    if (index >= 0) select(index);
    return index;
}

int CFolderCombo::FindPidl(const ItemIdList& folder) const {
    for (size_t i = 0; i < items.size(); ++i)
        if (!items[i].folders.empty() && items[i].folders.front() == folder) return int(i);
    return -1;
}

bool CFolderCombo::SelectFolder(const ItemIdList& folder) {
    const int known = FindPidl(folder);
    if (known < 0) return AddAndSelect(folder) >= 0;
    select(known);
    return true;
}

std::string CFolderCombo::GetItemPath(int index) const {
    const CFolderComboItem& item = items.at(size_t(index));
    const std::string path = mode == Mode::Browse && item.indent > 0 && !item.folders.empty()
                                 ? SHGetPathFromIDList(item.folders.front())
                                 : std::string();
    return path.empty() ? item.text : path;
}

const std::vector<ItemIdList>& CFolderCombo::GetSelectedFolders() const {
    static const std::vector<ItemIdList> none;
    const int index = GetCurSel();
    return index < 0 ? none : items[size_t(index)].folders;
}

void CFolderCombo::clear(Mode newMode) {
    mode = newMode;
    items.clear();
    ResetContent();
    SetSkinned(true);
}

void CFolderCombo::select(int index) {
    SetCurSel(index);
    lastSelection = index;
}

// ---- filling --------------------------------------------------------------------------------------------------------

void CFolderCombo::addChildren(int parent, int indent, bool withPathOnly) {
    if (parent < 0) return;
    const ItemIdList place = items[size_t(parent)].folders.front();
    const auto folder = openShellFolder(place);
    const auto children = folder ? (*folder)->EnumObjects(SHCONTF_FOLDERS) : Result<std::vector<ShellItem>>(Error{});
    if (!children) return;
    for (const ShellItem& child : *children)
        if (!withPathOnly || !child.path.empty())
            insert({{place + child.id}, indent, child.icon, child.name}, ++parent);
}

void CFolderCombo::addSpecialFolder(const std::string& path, UINT textId, int position) {
    const auto place = path.empty() ? std::nullopt : KpxFolderGetPIDLFromPath(path.c_str(), *this);
    if (place) AddItem(*place, GetAppText(textId), false, 0, position);
}

// Adds missing parent folders, too, and each folder below its parent.
int CFolderCombo::addWithAncestors(const ItemIdList& folder) {
    int above = -1;
    for (size_t length = 0, all = folder.count(); length <= all; ++length) {
        const ItemIdList part = folder.first(length);
        int index = FindPidl(part);
        if (index < 0 && above >= 0)
            index = AddItem(part, {}, length == all, items[size_t(above)].indent + 1, above + 1);
        if (index < 0) return above;
        above = index;
    }
    return above;
}

void CFolderCombo::Fill(BrowserPane* newBrowser, CAppContext* newContext) {
    browser = newBrowser;
    context = newContext;
    isWhole = false;
    clear(Mode::Browse);
    AddItem(ItemIdList(), {}, false, 0);
    showFolder();
}

void CFolderCombo::showFolder() {
    const KpxFolder shown = browser ? browser->GetFolder() : nullptr;
    if (const auto place = shown ? KpxFolderGetITEMIDLIST(shown, nullptr) : std::nullopt)
        select(addWithAncestors(*place));
}

void CFolderCombo::addOtherPlaces() {
    if (std::exchange(isWhole, true)) return;
    clear(Mode::Browse);
    addChildren(AddItem(ItemIdList(), {}, false, 0), 1, false);
    if (FindPidl(computer()) < 0) AddItem(computer(), {}, false, 1);
    addChildren(FindPidl(computer()), 2, false);
    if (context) {
        addSpecialFolder(context->GetAlbumsFolder(false), KPX5Res_ids::AlbumsFolderName, -1);
        addSpecialFolder(context->GetMyPicturesFolder(false), KPX5Res_ids::MyPicturesName, -1);
        addSpecialFolder(context->GetSearchResultsFolder(false), KPX5Res_ids::SearchResultsFolderName, -1);
    }
    showFolder();
}

void CFolderCombo::FillSearchRoots(CAppContext* newContext) {
    clear(Mode::Search);
    browser = nullptr;
    context = newContext;
    isWhole = true;
    AddItem(ItemIdList(), {}, false, 0);
    addChildren(AddItem(computer(), {}, false, 1), 2, true);
    select(addFixedDrivesItem());
    const int before = GetCurSel();
    if (context) {
        addSpecialFolder(context->GetMyPicturesFolder(false), KPX5Res_ids::MyPicturesName, 0);
        addSpecialFolder(context->GetAlbumsFolder(false), KPX5Res_ids::AlbumsFolderName, 0);
    }
    const int added = FindPidl(ItemIdList());
    if (before >= 0) select(before + added);
    AddCommandItem(GetAppText(KPX5Res_ids::OtherFolderText), 0);
}

// One item for all fixed disks. If there is only one, returns the item of that disk.
int CFolderCombo::addFixedDrivesItem() {
    std::vector<ItemIdList> disks;
    std::string names;
    for (const Volume& volume : mountedVolumes()) {
        const auto place = KpxFolderGetPIDLFromPath(volume.path.c_str(), *this);
        if (volume.type != DRIVE_FIXED || !place) continue;
        disks.push_back(*place);
        names += (names.empty() ? "" : "; ") + volume.name;
    }
    const int above = FindPidl(computer());
    if (disks.size() > 1 && above >= 0)
        return AddMultiItem(std::move(disks), GetAppText(KPX5Res_ids::AllDisks) + " (" + names + ")", false,
                            items[size_t(above)].indent + 1, above + 1);
    const int single = disks.empty() ? -1 : FindPidl(disks.front());
    return single >= 0 ? single : above;
}

// ---- choosing -------------------------------------------------------------------------------------------------------

bool CFolderCombo::openFolder(const ItemIdList& place) {
    const KpxFolder folder = KpxFolderOpenFromPIDL(GetApplicationState().cache, &place);
    if (!folder) return false;
    const bool opened = browser->OpenDuplicate(folder, {}, true);
    KpxFolderClose(folder, false);
    return opened;
}

void CFolderCombo::OnSelChange() {
    const int chosen = GetCurSel();
    if (chosen < 0) return;
    const CFolderComboItem item = items[size_t(chosen)]; // a copy, since the browser refills the list
    if (!item.openable) {
        pickOtherFolder();
    } else if (browser && !openFolder(item.folders.front())) {
        SetCurSel(lastSelection);
    }
    lastSelection = GetCurSel();
}

void CFolderCombo::pickOtherFolder() {
    const auto place = BrowseForItem(GetTopLevel(*this), KPX5Res_ids::OtherFolderTitle);
    if (!place || !SelectFolder(*place)) SetCurSel(lastSelection);
}

// ---- a typed path ---------------------------------------------------------------------------------------------------

void CFolderCombo::OnEditDone() {
    const std::unique_ptr<CInPlaceEdit> done = std::move(edit);
    if (!done) return;
    const std::string text = GetWindowText(*done);
    const bool accepted = !done->IsCancelled();
    const HWND focus = GetFocus();
    const bool endedByKey = !focus || focus == *done || focus == *this;
    DestroyWindow(*done);
    if (accepted && !text.empty() && browser) openTyped(text);
    if (endedByKey) backToBrowser();
}

// Returns the focus to the browser, which gets the next keys.
void CFolderCombo::backToBrowser() {
    if (browser) SetFocus(browser->PaneWindow());
}

void CFolderCombo::openTyped(const std::string& text) {
    constexpr int deepest = 2;
    addOtherPlaces();
    for (const CFolderComboItem& item : items) {
        if (item.indent > deepest || item.folders.empty() || !equalNoCase(item.text, text)) continue;
        const ItemIdList place = item.folders.front();
        openFolder(place);
        return;
    }
    BrowseTo(*browser, typedPath(text, browser->GetFolderPath()));
}
