#include "photo_browser/browser/kpx_prv_list_ctrl.h"

#include "KPX5Res_files_ids.h"
#include "browser_core/previews.h"
#include "interface/modal_state.h"
#include "interface/own_messages.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/browser/name_dialog.h"
#include "photo_browser/browser/thumbnail_frames.h"
#include "photo_browser/files/drag_files.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/scale.h"
#include "platform/windows/format_text.h"

namespace {
constexpr int renameId = 25043;
}

const MessageMap& CKpxPrvListCtrl::GetMessageMap() const {
    static const MessageMap map{
        CWnd::GetMessageMap(),
        on<WM_DESTROY>(&CKpxPrvListCtrl::OnDestroy),
        on<WM_PAINT>(&CKpxPrvListCtrl::OnPaint),
        on<WM_SIZE>(&CKpxPrvListCtrl::OnSize),
        on<WM_VSCROLL>(&CKpxPrvListCtrl::OnVScroll),
        on<WM_MOUSEWHEEL>(&CKpxPrvListCtrl::OnMouseWheel),
        on<WM_TIMER>(&CKpxPrvListCtrl::OnTimer),
        on<WM_LBUTTONDOWN>(&CKpxPrvListCtrl::OnLButtonDown),
        on<WM_LBUTTONUP>(&CKpxPrvListCtrl::OnLButtonUp),
        on<WM_LBUTTONDBLCLK>(&CKpxPrvListCtrl::OnLButtonDblClk),
        on<WM_RBUTTONDOWN>(&CKpxPrvListCtrl::OnRButtonDown),
        on<WM_RBUTTONUP>(&CKpxPrvListCtrl::OnRButtonUp),
        on<WM_MOUSEMOVE>(&CKpxPrvListCtrl::OnMouseMove),
        on<WM_CONTEXTMENU>(&CKpxPrvListCtrl::OnContextMenu),
        on<WM_KEYDOWN>(&CKpxPrvListCtrl::OnKeyDown),
        on<WM_CHAR>(&CKpxPrvListCtrl::OnChar),
        on<WM_SETFOCUS>(&CKpxPrvListCtrl::OnSetFocus),
        on<WM_SETCURSOR>(&CKpxPrvListCtrl::OnSetCursor),
        notice(EN_KILLFOCUS, renameId, &CKpxPrvListCtrl::OnRenameDone),
        on<WM_IDLEUPDATECMDUI>(&CKpxPrvListCtrl::OnIdle),
        on<WM_SYSCOLORCHANGE>(&CKpxPrvListCtrl::OnSkinChanged),
        on<MSG_SKIN_CHANGED>(&CKpxPrvListCtrl::OnSkinChanged),
    };
    return map;
}

CKpxPrvListCtrl::CKpxPrvListCtrl() = default;
CKpxPrvListCtrl::~CKpxPrvListCtrl() = default;

bool CKpxPrvListCtrl::PreCreateWindow(CREATESTRUCT& create) {
    create.style |= WS_VSCROLL;
    return CWnd::PreCreateWindow(create);
}

bool CKpxPrvListCtrl::Create(HWND parent) { return CWnd::Create(parent, 0) && toolTip.Create(*this); }

void CKpxPrvListCtrl::Attach(BrowserViewOwner* newOwner, KpxContext newContext) {
    owner = newOwner;
    context = newContext;
    takeDrops();
    LayoutCells(Previews::Anew);
}

void CKpxPrvListCtrl::SetCellLayout(std::unique_ptr<CellLayout> newLayout) {
    if (!newLayout) return;
    layout = std::move(newLayout);
    frames.reset();
    LayoutCells(Previews::Anew);
    InvalidateRect(*this, nullptr, false);
    UpdateWindow(*this);
}

bool CKpxPrvListCtrl::SetFolder(KpxFolder newFolder) {
    Reset();
    folder = newFolder;
    LayoutCells(Previews::All);
    if (!cells.GetFirst()) InvalidateRect(*this); // shows the reason in the empty view
    return folder;
}

void CKpxPrvListCtrl::Reset() {
    KillTimer(*this, RenameTimer);
    rename.reset();
    for (const KpxItem item : dropCells())
        KpxFolderSetItemVisible(folder, item, 0);
    repaints.clear();
    release();
    pressed = nullptr;
    folder = nullptr;
    grid.items = 0;
    scrollPosition = topItem = 0;
    UpdateScrollBar();
    InvalidateRect(*this);
    UpdateWindow(*this);
}

// ---- cells --------------------------------------------------------------------------------------------------------

// Removes all cells and returns their items.
std::vector<KpxItem> CKpxPrvListCtrl::dropCells() {
    std::vector<KpxItem> items;
    for (const auto* node = cells.GetFirst(); node; node = cells.GetNext(node)) {
        items.push_back(node->item.item);
        if (BrowserItem* record = GetBrowserItem(folder, items.back())) record->cell = nullptr;
    }
    cells.RemoveAll();
    return items;
}

void CKpxPrvListCtrl::LayoutCells(Previews previews) {
    if (!folder || !layout) return;
    KpxThreadPause(1);
    const BrowserItem* focus = GetBrowserItem(folder, owner->GetFocusedItem());
    const bool focusWasShown = focus && focus->cell;
    const std::vector<KpxItem> before = dropCells();
    const RECT client = GetClientRect(*this);
    const ThumbnailGrid old = grid;
    grid = {layout->metrics, {client.right, client.bottom}, std::max(0, KpxFolderGetItemCount(folder))};
    if (old.items) keepPlace(old, focusWasShown);
    UpdateScrollBar();

    int index = grid.firstVisible(scrollPosition);
    KpxItem item = KpxFolderGetNextItem(folder, nullptr);
    for (int above = 0; above < index && item; ++above)
        item = KpxFolderGetNextItem(folder, item);
    for (; item; item = KpxFolderGetNextItem(folder, item)) {
        const RECT place = grid.place(index++, scrollPosition);
        if (place.top > client.bottom - grid.border()) break;
        BrowserItem* record = GetBrowserItem(folder, item);
        if (!record) continue; // the notification that adds the item hasn't been delivered yet
        record->cell = cells.append({place, item});
        if (previews == Previews::Anew) KpxFolderSetItemVisible(folder, item, 0);
        if (requestsPreviews) KpxFolderSetItemVisible2(folder, item, 1, previews == Previews::Kept);
    }
    for (const KpxItem old : before)
        if (const BrowserItem* record = GetBrowserItem(folder, old); record && !record->cell)
            KpxFolderSetItemVisible(folder, old, 0);

    if (const int named = rename ? indexOf(renamed) : -1; named >= 0) { // also if it goes out of sight
        const RECT field = grown(layout->GetLabelRect(grid.place(named, scrollPosition)), -1);
        MoveWindow(*rename, field.left, field.top, field.width(), field.height(), true);
    }
    renewToolTips();
    InvalidateRect(*this);
    UpdateWindow(*this);
    KpxThreadPause(0);
}

void CKpxPrvListCtrl::RequestMissingPreviews(bool on) {
    requestsPreviews = on;
    if (on) LayoutCells(Previews::All);
}

void CKpxPrvListCtrl::RemoveItem(KpxItem item) {
    if (press.cell.item == item) release();
    if (pressed == item) pressed = nullptr;
    if (rename && renamed == item) { // cancelled, since another item gets the focus
        rename.reset();
        SetFocus(*this);
    }
    if (BrowserItem* record = GetBrowserItem(folder, item)) cells.remove(std::exchange(record->cell, nullptr));
}

// ---- renaming -------------------------------------------------------------------------------------------------------

bool CKpxPrvListCtrl::BeginRename(KpxItem item) {
    KpxItemInfo info;
    if (!CanTakeAway(folder, {item})) return false;
    EnsureVisible(item);
    const BrowserItem* record = GetBrowserItem(folder, item);
    if (!record || !record->cell) return false;
    if (!KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons)) return false;
    const std::string name = info.displayName;
    if (!layout->metrics.hasNames) return askForName(name, info.path, info.kind == KpxItemInfo::file);
    const RECT label = layout->GetLabelRect(record->cell->item.place);
    renamed = item;
    rename = std::make_unique<CInPlaceEdit>();
    rename->Create(*this, renameId, grown(label, -1), WS_CHILD | WS_VISIBLE | WS_BORDER | ES_AUTOHSCROLL, name);
    SetFocus(*rename);
    // Select only the name, so that typing keeps the extension.
    const size_t ending = info.kind == KpxItemInfo::file ? path::extension(name).size() : 0;
    SendMessage(*rename, EM_SETSEL, 0, LPARAM(name.size() - ending));
    rename->StartCapture();
    return true;
}

// Finds the item again by its path after the dialog. If the file was deleted meanwhile, a neighbour has the focus and
// mustn't be renamed.
bool CKpxPrvListCtrl::askForName(const std::string& name, const std::string& path, bool isFile) {
    const ModalScope modal(*this);
    CNameDialog dialog(*this, KPX5Res_ids::RenameTitle, name);
    dialog.isFile = isFile;
    if (dialog.DoModal() != IDOK) return false;
    KpxItemInfo info;
    KpxItem item = fileInfo(path) ? KpxFolderGetNextItem(folder, nullptr) : nullptr;
    while (item && !(KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons) && info.path == path))
        item = KpxFolderGetNextItem(folder, item);
    if (!item) {
        AppMessageBox(*this, formatText(GetAppText(KPX5Res_ids::FileIsGone), {name}));
        return false;
    }
    owner->SetFocusItem(item, MoveFocus);
    return owner->RenameFocused(dialog.name);
}

void CKpxPrvListCtrl::OnRenameDone() {
    const std::unique_ptr<CInPlaceEdit> done = std::move(rename);
    if (!done) return;
    const std::string name = GetWindowText(*done);
    const bool accepted = !done->IsCancelled() && !name.empty();
    DestroyWindow(*done);
    if (accepted && owner->GetFocusedItem() == renamed) owner->RenameFocused(name);
}

// ---- tooltips -------------------------------------------------------------------------------------------------------

// Each cell is a tool of its own; the ids count from 1.
void CKpxPrvListCtrl::renewToolTips() {
    const auto count = uintptr_t(SendMessage(toolTip, TTM_GETTOOLCOUNT));
    for (uintptr_t id = 1; id <= count; ++id)
        toolTip.DelTool(*this, id);
    uintptr_t id = 0;
    for (const auto* node = cells.GetFirst(); node; node = cells.GetNext(node))
        toolTip.AddTool(*this, node->item.place, ++id);
}

bool CKpxPrvListCtrl::PreTranslateMessage(MSG& message) {
    toolTip.RelayEvent(message);
    return false;
}

Answer CKpxPrvListCtrl::OnNotify(NMHDR& notice) {
    if (notice.code != TTN_NEEDTEXT || !owner) return CWnd::OnNotify(notice);
    const auto* node = cells.GetFirst();
    for (uintptr_t id = 1; id < notice.idFrom && node; ++id)
        node = cells.GetNext(node);
    if (node) reinterpret_cast<NMTTDISPINFO&>(notice).lpszText = owner->GetItemTipText(node->item.item);
    return 0;
}
