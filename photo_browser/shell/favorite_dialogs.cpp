/*
 * Edits the shared CFavoritesList with three dialogs: one adds a folder, one changes an entry, and
 * the organiser moves and removes entries and opens the change dialog. Changes are written to the
 * settings at once, by the dialog that makes them. The organiser's view gets its names from the
 * shared list by index, so after a removal or a change reload() brings the view, the shown path
 * and the buttons up to date.
 */
#include "photo_browser/shell/favorite_dialogs.h"

#include "KPX5Res_favorites_ids.h"
#include "photo_browser/base/message_boxes.h"
#include "platform/windows/controls/edit.h"

namespace ids = KPX5Res_ids;

namespace {
// An empty name would be an empty line in the menu, so use the folder's name.
Favorite readFavorite(HWND dialog, int name, int path) {
    Favorite read{GetDlgItemText(dialog, name), GetDlgItemText(dialog, path)};
    if (read.name.empty()) read.name = ProposeFavoriteName(read.path);
    return read;
}
} // namespace

CFavoriteEditDialog::CFavoriteEditDialog(HWND owner, const std::string& path)
    : CDialog(ids::FavoriteAddDialog, owner)
    , path(path) {}

bool CFavoriteEditDialog::OnInitDialog() {
    SetDlgItemText(*this, ids::FavoriteNewName, ProposeFavoriteName(path));
    SetDlgItemText(*this, ids::FavoriteNewPath, path);
    // Selects the whole proposed name, so that typing replaces it.
    SendDlgItemMessage(*this, ids::FavoriteNewName, EM_SETSEL, 0, -1);
    SetFocus(GetDlgItem(*this, ids::FavoriteNewName));
    // False, because the focus was set above; true would let the dialog choose the control itself.
    return false;
}

void CFavoriteEditDialog::OnOK() {
    CFavoritesList::shared().append(readFavorite(*this, ids::FavoriteNewName, ids::FavoriteNewPath));
    WriteSettings(*this, SaveFavorites);
    CDialog::OnOK();
}

CFavoriteChangeDialog::CFavoriteChangeDialog(HWND owner, size_t index)
    : CDialog(ids::FavoriteChangeDialog, owner)
    , index(index) {}

const MessageMap& CFavoriteChangeDialog::GetMessageMap() const {
    static const MessageMap map{CDialog::GetMessageMap(),
                                command(ids::FavoriteBrowse, &CFavoriteChangeDialog::OnBrowse)};
    return map;
}

bool CFavoriteChangeDialog::OnInitDialog() {
    // at() gives null for an index without an entry; the fields are then not filled.
    if (const auto* node = CFavoritesList::shared().at(index)) {
        SetDlgItemText(*this, ids::FavoriteName, node->item.name);
        SetDlgItemText(*this, ids::FavoritePath, node->item.path);
    }
    return true;
}

void CFavoriteChangeDialog::OnBrowse() {
    // Goes in as the current path and comes back as the chosen one. After a cancelled choice the
    // field isn't touched.
    std::string path = GetDlgItemText(*this, ids::FavoritePath);
    if (BrowseForFolder(*this, ids::ChooseFavoriteFolder, path)) SetDlgItemText(*this, ids::FavoritePath, path);
}

void CFavoriteChangeDialog::OnOK() {
    // Looks the entry up again by its index, so no pointer has to stay valid while the dialog is
    // open. If there is no entry, OK just closes the dialog.
    if (auto* node = CFavoritesList::shared().at(index)) {
        node->item = readFavorite(*this, ids::FavoriteName, ids::FavoritePath);
        WriteSettings(*this, SaveFavorites);
    }
    CDialog::OnOK();
}

// ---- organising favourites --------------------------------------------------------------------------------------

namespace {
CFavoritesList& favorites() { return CFavoritesList::shared(); }
} // namespace

CFavoritesDialog::CFavoritesDialog(HWND owner)
    : CDialog(ids::FavoritesDialog, owner)
    , view({.count = [] { return int(favorites().size()); },
            .name =
                [](int index) {
                    const auto* node = favorites().at(size_t(index));
                    // An index without an entry gives an empty name.
                    return node ? node->item.name : std::string();
                },
            .move =
                [this](int from, int to) {
                    favorites().Move(size_t(from), size_t(to));
                    WriteSettings(*this, SaveFavorites);
                },
            .selectionChanged = [this] { showSelected(); }}) {}

const MessageMap& CFavoritesDialog::GetMessageMap() const {
    static const MessageMap map{CDialog::GetMessageMap(), command(ids::FavoriteRemove, &CFavoritesDialog::OnRemove),
                                command(ids::FavoritesRemoveAll, &CFavoritesDialog::OnRemoveAll),
                                command(ids::FavoriteChange, &CFavoritesDialog::OnChange)};
    return map;
}

bool CFavoritesDialog::OnInitDialog() {
    // The placeholder from the dialog template marks the area for the view. Its corners are in its
    // own client coordinates and have to be mapped to the dialog's before the view is created
    // there.
    const HWND place = GetDlgItem(*this, ids::FavoritesPlace);
    RECT rect;
    GetClientRect(place, &rect);
    POINT corners[] = {{rect.left, rect.top}, {rect.right, rect.bottom}};
    MapWindowPoints(place, *this, corners, 2);
    ShowWindow(place, SW_HIDE);
    view.Create(*this, 0, {corners[0].x, corners[0].y, corners[1].x, corners[1].y},
                WS_CHILD | WS_VISIBLE | WS_BORDER | WS_TABSTOP);
    SetWindowPos(view, place, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE); // Tab goes to the list first
    view.Fill();
    showSelected();
    return true;
}

void CFavoritesDialog::showSelected() {
    // The sign is tested before the cast, which would turn -1 into a huge index.
    const auto* node = view.GetSelection() >= 0 ? favorites().at(size_t(view.GetSelection())) : nullptr;
    SetDlgItemText(*this, ids::FavoriteShownPath, node ? node->item.path : "");
    // The buttons depend on whether the list has entries, not on a selection. That's why OnRemove
    // and OnChange test the selection themselves.
    for (const int button : {ids::FavoriteRemove, ids::FavoritesRemoveAll, ids::FavoriteChange})
        EnableWindow(GetDlgItem(*this, button), !favorites().empty());
}

void CFavoritesDialog::reload() {
    view.Reload();
    showSelected();
}

void CFavoritesDialog::changed() {
    // Comes before reload(), so that entries added by the saving are shown, too.
    WriteSettings(*this, SaveFavorites); // may add favourites of other programs
    reload();
}

void CFavoritesDialog::OnRemove() {
    if (view.GetSelection() < 0) return;
    favorites().remove(favorites().at(size_t(view.GetSelection())));
    changed();
}

void CFavoritesDialog::OnRemoveAll() {
    // Closing the question without an answer also keeps the list.
    if (AppMessageBoxId(*this, ids::RemoveAllFavorites, MB_YESNO) != IDYES) return;
    favorites().RemoveAll();
    changed();
}

void CFavoritesDialog::OnChange() {
    if (view.GetSelection() < 0) return;
    // Gets the position rather than the entry, and finds the entry itself when it opens and at OK.
    CFavoriteChangeDialog dialog(*this, size_t(view.GetSelection()));
    if (dialog.DoModal() == IDOK) reload(); // the dialog has saved the change
}
