// Fills the item list and synchronises it with the browser's selection.
#include "photo_browser/browser/kpx_item_list_ctrl.h"
#include "photo_browser/browser/item_ranks.h"

#include "browser_core/shell_commands.h"
#include "interface/own_messages.h"
#include "platform/windows/controls/tool_tip.h"

class CKpxItemListCtrl::OwnChange {
public:
    explicit OwnChange(CKpxItemListCtrl& list)
        : list(list) {
        ++list.changing;
    }
    ~OwnChange() { --list.changing; }
    OwnChange(const OwnChange&) = delete;

private:
    CKpxItemListCtrl& list;
};

CKpxItemListCtrl::CKpxItemListCtrl()
    : facts([this](const FileQuestion& question, const FileFacts& answer) { setFacts(question, answer); }) {}

CKpxItemListCtrl::~CKpxItemListCtrl() {
    if (IsWindow(*this)) DestroyWindow(*this);
}

bool CKpxItemListCtrl::PreCreateWindow(CREATESTRUCT& create) {
    create.style |=
        LVS_REPORT | LVS_SHOWSELALWAYS | LVS_SHAREIMAGELISTS | LVS_AUTOARRANGE | LVS_EDITLABELS | WS_CLIPCHILDREN;
    return true;
}

const MessageMap& CKpxItemListCtrl::GetMessageMap() const {
    using List = CKpxItemListCtrl;
    static const MessageMap map{
        CListCtrl::GetMessageMap(),
        on<WM_DESTROY>(&List::OnDestroy),
        on<MSG_SKIN_CHANGED>(&List::takeImages),
        on<WM_MOUSEMOVE>(&List::OnMouseMove),
        on<WM_MOUSEWHEEL>(&List::hideTip),
        on<WM_VSCROLL>(&List::hideTip),
        on<WM_HSCROLL>(&List::hideTip),
        on<WM_KEYDOWN>(&List::hideTip),
        on<WM_SETFOCUS>(&List::OnSetFocus),
        on<WM_SETCURSOR>(&List::OnSetCursor),
        on<WM_CONTEXTMENU>(&List::OnContextMenu),
        notify(TTN_SHOW, &List::OnToolTip),
        notify(TTN_POP, &List::OnToolTip),
        reflectedNotify(LVN_ITEMCHANGED, &List::OnItemChanged),
        reflectedNotify(LVN_GETDISPINFO, &List::OnGetDispInfo),
        reflectedNotify(NM_CUSTOMDRAW, &List::OnCustomDraw),
        reflectedNotify(NM_DBLCLK, &List::OnDoubleClick),
        reflectedNotify(LVN_BEGINDRAG, &List::OnBeginDrag),
        reflectedNotify(LVN_BEGINRDRAG, &List::OnBeginDrag),
        reflectedNotify(LVN_COLUMNCLICK, &List::OnColumnClick),
        reflectedNotify(LVN_BEGINLABELEDIT, &List::OnBeginLabelEdit),
        reflectedNotify(LVN_ENDLABELEDIT, &List::OnEndLabelEdit),
    };
    return map;
}

bool CKpxItemListCtrl::Attach(BrowserViewOwner* newOwner, KpxContext newContext) {
    owner = newOwner;
    context = newContext;
    takeImages();
    columns.Show(ColumnName);
    return takeDrops() && KpxFolderGetImageList(0) && KpxFolderGetImageList(1) && tip.Create(*this) &&
           header.Attach(GetHeader());
}

void CKpxItemListCtrl::takeImages() {
    SetImageList(KpxFolderGetImageList(0), LVSIL_SMALL);
    SetImageList(KpxFolderGetImageList(1), LVSIL_NORMAL);
}

void CKpxItemListCtrl::OnDestroy() {
    if (dropTarget) dropTarget->Revoke();
    Clear();
    Default();
}

bool CKpxItemListCtrl::isReport() const { return (GetWindowLong(*this, GWL_STYLE) & LVS_TYPEMASK) == LVS_REPORT; }

// ---- the folder -----------------------------------------------------------------------------------------------------

bool CKpxItemListCtrl::SetFolder(KpxFolder newFolder) {
    Clear();
    folder = newFolder;
    if (folder) Fill();
    return folder;
}

void CKpxItemListCtrl::Clear() {
    folder = nullptr;
    needsFill = false;
    tip.Hide();
    facts.Forget();
    const OwnChange change(*this);
    DeleteAllItems();
}

void CKpxItemListCtrl::Fill() {
    tip.Hide();
    facts.Forget();
    const OwnChange change(*this);
    DeleteAllItems();
    needsFill = folder && !isActive;
    if (!folder || !isActive) return;
    SendMessage(*this, LVM_SETITEMCOUNT, WPARAM(KpxFolderGetItemCount(folder)));
    int index = 0;
    for (KpxItem item = KpxFolderGetNextItem(folder, nullptr); item; item = KpxFolderGetNextItem(folder, item))
        InsertItem(describe(index++, item));
}

void CKpxItemListCtrl::SetActive(bool on) {
    isActive = on;
    if (on && needsFill) Fill();
    if (!on) tip.Hide();
}

void CKpxItemListCtrl::SetListStyle(ItemListStyle style) {
    const auto wanted = DWORD(style), old = DWORD(GetWindowLong(*this, GWL_STYLE));
    if (isReport() && style != ItemListStyle::Report) columns.Capture();
    SetWindowLong(*this, GWL_STYLE, intptr_t((old & ~LVS_TYPEMASK) | wanted));
    if (style == ItemListStyle::Report) askAnew();
    InvalidateRect(*this);
}

// ---- items ----------------------------------------------------------------------------------------------------------

int CKpxItemListCtrl::find(KpxItem item) const {
    if (!item) return -1;
    LVFINDINFO wanted{LVFI_PARAM};
    wanted.lParam = LPARAM(item);
    return int(SendMessage(*this, LVM_FINDITEM, WPARAM(-1), LPARAM(&wanted)));
}

LVITEM CKpxItemListCtrl::describe(int index, KpxItem item) const {
    LVITEM row{LVIF_TEXT | LVIF_IMAGE | LVIF_PARAM | LVIF_STATE, index};
    row.pszText = std::string(LPSTR_TEXTCALLBACK);
    row.iImage = I_IMAGECALLBACK;
    row.lParam = LPARAM(item);
    row.stateMask = LVIS_SELECTED | LVIS_FOCUSED;
    row.state = (owner->IsSelected(item) ? LVIS_SELECTED : 0u) | (owner->GetFocusedItem() == item ? LVIS_FOCUSED : 0u);
    return row;
}

// Makes the list request all texts again; OnGetDispInfo() then sets those of the whole row.
void CKpxItemListCtrl::askAnew() {
    const OwnChange change(*this);
    facts.Forget();
    for (int i = 0; i < GetItemCount(); ++i)
        SetItem(describe(i, itemAt(i)));
}

void CKpxItemListCtrl::AddItem(KpxItem item) {
    if (!folder || needsFill || find(item) >= 0) return;
    const OwnChange change(*this);
    InsertItem(describe(find(KpxFolderGetPrevItem(folder, item)) + 1, item));
}

void CKpxItemListCtrl::RemoveItem(KpxItem item) {
    if (item == renamed) renamed = nullptr;
    tip.OnItemRemoved(item);
    const OwnChange change(*this);
    if (const int index = find(item); index >= 0) DeleteItem(index);
}

void CKpxItemListCtrl::UpdateItem(KpxItem item) {
    tip.OnItemRemoved(item);
    const OwnChange change(*this);
    if (const int index = find(item); index >= 0) SetItem(describe(index, item));
}

// Sorts the existing rows instead of filling the list again, since that would lose texts that were read from files.
void CKpxItemListCtrl::RefreshAfterChange() {
    if (!folder || needsFill || !(KpxFolderGetChangeMask(folder) & KpxItemsSorted)) return;
    const ItemRanks ranks(folder);
    SortItems(ItemRanks::Compare, LPARAM(&ranks));
}

// Not for the user's own input, since a click doesn't scroll, and keys have scrolled already.
bool CKpxItemListCtrl::EnsureVisible(KpxItem item) {
    if (isTelling) return false;
    const int index = isActive ? find(item) : -1;
    if (index < 0) return false;
    const RECT before = GetItemRect(index);
    const bool isVisible = CListCtrl::EnsureVisible(index);
    if (GetItemRect(index) != before) tip.Hide();
    return isVisible;
}

// Scrolls to the last row first, so that the wanted row comes to the top.
void CKpxItemListCtrl::SetPosition(int row) {
    tip.Hide();
    CListCtrl::EnsureVisible(GetItemCount() - 1);
    CListCtrl::EnsureVisible(std::min(row, GetItemCount() - 1));
}

// ---- selection and focus --------------------------------------------------------------------------------------------

void CKpxItemListCtrl::SyncSelection() {
    if (isTelling) return;
    const OwnChange change(*this);
    for (int i = 0; i < GetItemCount(); ++i)
        SetItemState(i, owner->IsSelected(itemAt(i)) ? UINT(LVIS_SELECTED) : 0, LVIS_SELECTED);
}

void CKpxItemListCtrl::SyncFocus(KpxItem item) {
    if (isTelling) return;
    const OwnChange change(*this);
    const int index = find(item);
    if (index >= 0)
        SetItemState(index, LVIS_FOCUSED, LVIS_FOCUSED);
    else if (const int old = GetNextItem(-1, LVNI_FOCUSED); old >= 0)
        SetItemState(old, 0, LVIS_FOCUSED);
}

void CKpxItemListCtrl::OnItemChanged(NMLISTVIEW& notice) {
    if (changing || !(notice.uChanged & LVIF_STATE)) return;
    const auto item = KpxItem(notice.lParam);
    const UINT changed = notice.uNewState ^ notice.uOldState;
    const bool wasTelling = std::exchange(isTelling, true);
    if (changed & notice.uNewState & LVIS_SELECTED) owner->SelectItem(item, false, false);
    if (changed & notice.uOldState & LVIS_SELECTED) owner->DeselectItem(item, false);
    const bool gotFocus = changed & notice.uNewState & LVIS_FOCUSED;
    owner->SetFocusItem(item, ReportSelection | ReportLater | (gotFocus ? uint32_t(MoveFocus) : 0));
    isTelling = wasTelling;
}
