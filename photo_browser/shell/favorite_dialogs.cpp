#include "photo_browser/shell/favorite_dialogs.h"

#include "KPX5Res_ids.h"
#include "photo_browser/base/message_boxes.h"
#include "platform/windows/edit.h"

namespace ids = KPX5Res_ids;

CFavoriteEditDialog::CFavoriteEditDialog(HWND owner, const std::string& path)
    : CDialog(ids::FavoriteAddDialog, owner)
    , path(path) {}

bool CFavoriteEditDialog::OnInitDialog() {
    SetDlgItemText(*this, ids::FavoriteNewName, ProposeFavoriteName(path));
    SetDlgItemText(*this, ids::FavoriteNewPath, path);
    SendDlgItemMessage(*this, ids::FavoriteNewName, EM_SETSEL, 0, -1);
    SetFocus(GetDlgItem(*this, ids::FavoriteNewName));
    return false;
}

void CFavoriteEditDialog::OnOK() {
    CFavoritesList::shared().append(
        {GetDlgItemText(*this, ids::FavoriteNewName), GetDlgItemText(*this, ids::FavoriteNewPath)});
    SaveFavorites();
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

CFavoritesList::Node* CFavoriteChangeDialog::entry() const {
    const CFavoritesList& list = CFavoritesList::shared();
    auto* node = list.GetFirst();
    for (size_t i = 0; node && i < index; ++i)
        node = list.GetNext(node);
    return node;
}

bool CFavoriteChangeDialog::OnInitDialog() {
    if (const auto* node = entry()) {
        SetDlgItemText(*this, ids::FavoriteName, node->item.name);
        SetDlgItemText(*this, ids::FavoritePath, node->item.path);
    }
    return true;
}

void CFavoriteChangeDialog::OnBrowse() {
    std::string path = GetDlgItemText(*this, ids::FavoritePath);
    if (BrowseForFolder(*this, ids::ChooseFavoriteFolder, path)) SetDlgItemText(*this, ids::FavoritePath, path);
}

void CFavoriteChangeDialog::OnOK() {
    if (auto* node = entry()) {
        node->item = {GetDlgItemText(*this, ids::FavoriteName), GetDlgItemText(*this, ids::FavoritePath)};
        SaveFavorites();
    }
    CDialog::OnOK();
}
