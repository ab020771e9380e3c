#include "photo_browser/browser/kpx_tree_ctrl.h"

#include "KPX5Res_browser_ids.h"
#include "KPX5Res_folders_ids.h"
#include "browser_core/shell_commands.h"
#include "interface/own_messages.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/base/skin.h"
#include "photo_browser/docking/gallery.h"
#include "platform/base/file.h"
#include "platform/classes/device_contexts.h"
#include "platform/classes/win_app.h"
#include "platform/graphics/scale.h"
#include "platform/shell/special_folders.h"
#include "platform/shell/volumes.h"
#include "platform/windows/dialogs/dialog.h"

namespace ids = KPX5Res_ids;

namespace {
constexpr int spaceAbove = 4;
}

CKpxTreeCtrl::CKpxTreeCtrl()
    : shortcuts({
          {ids::CopyFolder, VK_INSERT, ControlKey},
          {ids::CopyFolder, 'C', ControlKey},
          {ids::CutFolder, 'X', ControlKey},
          {ids::PasteIntoFolder, VK_INSERT, ShiftKey},
          {ids::PasteIntoFolder, 'V', ControlKey},
          {ids::CopyFolderTo, 'C', AltKey},
          {ids::MoveFolderTo, 'M', AltKey},
          {ids::RenameFolder, VK_F2},
          {ids::DeleteFolder, VK_DELETE},
          {ids::DeleteFolderForGood, VK_DELETE, ShiftKey},
          {ids::NewFolder, VK_F6},
          {ids::SelectAll, 'A', ControlKey},
      }) {
    branches.onRenamed = [this](HTREEITEM item) {
        if (keepsSelection) return;
        SelectItem(item);
        EnsureVisible(item);
    };
}

CKpxTreeCtrl::~CKpxTreeCtrl() {
    if (IsWindow(*this)) DestroyWindow(*this);
}

const MessageMap& CKpxTreeCtrl::GetMessageMap() const {
    using Tree = CKpxTreeCtrl;
    static const MessageMap commands(CTreeCtrl::GetMessageMap(), CommandFamily<Tree>::GetAll());
    static const MessageMap map{
        commands,
        on<WM_DESTROY>(&Tree::OnDestroy),
        on<WM_NCCALCSIZE>(&Tree::OnNcCalcSize),
        on<WM_NCPAINT>(&Tree::OnNcPaint),
        on<MSG_SKIN_CHANGED>(&Tree::OnSkinChanged),
        on<WM_SETFOCUS>(&Tree::OnSetFocus),
        on<WM_LBUTTONDOWN>(&Tree::OnButtonDown),
        on<WM_LBUTTONDBLCLK>(&Tree::OnButtonDown),
        on<WM_RBUTTONDOWN>(&Tree::OnButtonDown),
        on<WM_CONTEXTMENU>(&Tree::OnContextMenu),
        on<MSG_CONTEXT_CHANGED>(&Tree::OnContextChanged),
        reflectedNotify(TVN_ITEMEXPANDING, &Tree::OnItemExpanding),
        reflectedNotify(TVN_DELETEITEM, &Tree::OnDeleteItem),
        reflectedNotify(TVN_SELCHANGING, &Tree::OnSelChanging),
        reflectedNotify(TVN_SELCHANGED, &Tree::OnSelChanged),
        reflectedNotify(NM_CLICK, &Tree::OnClick),
        reflectedNotify(TVN_BEGINDRAG, &Tree::OnBeginDrag),
        reflectedNotify(TVN_BEGINRDRAG, &Tree::OnBeginDrag),
        reflectedNotify(TVN_BEGINLABELEDIT, &Tree::OnBeginLabelEdit),
        reflectedNotify(TVN_ENDLABELEDIT, &Tree::OnEndLabelEdit),
    };
    return map;
}

bool CKpxTreeCtrl::PreCreateWindow(CREATESTRUCT& create) {
    create.style &= ~WS_BORDER;
    create.style |= TVS_HASBUTTONS | TVS_HASLINES | TVS_LINESATROOT | TVS_EDITLABELS | TVS_SHOWSELALWAYS;
    return true;
}

bool CKpxTreeCtrl::Attach(KpxContext newCore, CAppContext& appContext) {
    core = newCore;
    context = &appContext;
    const HIMAGELIST icons = KpxFolderGetImageList(0);
    SetImageList(icons);
    return icons && branches.Create(core) && takeDrops();
}

// Leaves a small distance between the caption and the first folder.
void CKpxTreeCtrl::OnNcCalcSize(NCCALCSIZE_PARAMS& sizes) {
    Default(); // subtracts the scroll bars
    RECT& client = sizes.rgrc[0];
    client.top = std::min<LONG>(client.top + px(spaceAbove), client.bottom);
}

void CKpxTreeCtrl::OnNcPaint() {
    Default();
    const CWindowDC dc(*this);
    FillSolidRect(dc, {0, 0, GetWindowRect(*this).width(), px(spaceAbove)}, GetSysColor(COLOR_WINDOW));
}

// The icons depend on the skin's colours.
void CKpxTreeCtrl::OnSkinChanged() {
    SetImageList(KpxFolderGetImageList(0));
    OnNcPaint();
}

void CKpxTreeCtrl::OnDestroy() {
    if (dropTarget) dropTarget->Revoke();
    if (context) context->RemoveTree(this);
    branches.Close();
    Default();
}

// The tree's shortcuts have priority over those of the main frame. While a name is edited, all keys are for the text.
bool CKpxTreeCtrl::PreTranslateMessage(MSG& message) {
    return !IsEditingLabel() && (passToBrowser(message) || shortcuts.Translate(*this, message));
}

bool CKpxTreeCtrl::GiveKeysToBrowser() {
    keysAreForPictures = true; // also if the user comes back to the tree later
    const BrowserPane* const browser = context->GetActiveBrowser();
    if (!browser || IsUserElsewhere(GetTopLevel(browser->PaneWindow()), *this)) return false;
    SetFocus(browser->PaneWindow());
    if (!browser->HasKeys()) return false;
    // The main frame may have come in front of a floating tree.
    if (auto* const gallery = objectOf<CGallery>(GetParent(*this))) gallery->ShowOverMainFrame();
    return true;
}

// Otherwise Delete would take the whole folder when the user means the picture that he has selected since.
bool CKpxTreeCtrl::passToBrowser(MSG& message) {
    const BrowserPane* const browser = context->GetActiveBrowser();
    if (!keysAreForPictures || !browser) return false;
    // A browser in another top-level window gets only the tree's shortcuts: it wouldn't know that Ctrl or Shift was
    // pressed before its window became active, and arrows still walk through the folders. With Alt, other keys open the
    // menus of this pane. Tab switches to the browser anyway.
    const bool isBeside = GetTopLevel(browser->PaneWindow()) == GetTopLevel(*this);
    const bool isPlainKey = message.message == WM_KEYDOWN && message.wParam != VK_TAB;
    if (!(isBeside && isPlainKey) && !shortcuts.Has(message)) return false;
    if (!GiveKeysToBrowser()) return false;
    message.hwnd = GetFocus();
    if (GetApp()->PreTranslateMessage(message)) return true;
    TranslateMessage(message);
    DispatchMessage(message);
    return true;
}

// ---- displayed folders ---------------------------------------------------------------------------------------------

void CKpxTreeCtrl::SaveState(const std::string& section) { SettingsWriteInt(section, "NavigatorMode", mode); }
void CKpxTreeCtrl::LoadState(const std::string& section) {
    SetNavigatorMode(SettingsReadInt(section, "NavigatorMode", AllFolders, AllFolders, PictureFolders));
}

std::string CKpxTreeCtrl::topFolder(bool check) const {
    switch (mode) {
    case AlbumFolders: return context->GetAlbumsFolder(check);
    case SearchResultFolders: return context->GetSearchResultsFolder(check);
    case PictureFolders: return context->GetMyPicturesFolder(check);
    default: return {};
    }
}

KpxTreeItem CKpxTreeCtrl::createRoot() const {
    if (mode == AllFolders) return KpxTreeCreateFromRoot(core);
    const std::string top = topFolder(true);
    return top.empty() ? nullptr : KpxTreeCreateFromPath(core, top.c_str());
}

bool CKpxTreeCtrl::SetNavigatorMode(int newMode) {
    if (newMode == mode && (GetRootItem() || mode == NoFolders)) return true; // else its disk may be back
    mode = newMode;
    ++silent;
    const bool isBuilt = branches.SetRoot(createRoot());
    if (isBuilt) expandFirst();
    --silent;
    if (isBuilt) context->SyncTreeWithBrowser();
    return isBuilt || mode == NoFolders;
}

void CKpxTreeCtrl::expandFirst() {
    const HTREEITEM root = GetRootItem();
    if (mode != AllFolders) {
        Expand(root, TVE_EXPAND);
        return;
    }
    const auto place = SHGetSpecialFolderLocation(CSIDL_DRIVES);
    const HTREEITEM computer = place ? branches.Find(*place) : nullptr;
    Expand(computer ? computer : GetChildItem(root), TVE_EXPAND);
    if (computer) EnsureVisible(computer);
}

void CKpxTreeCtrl::OnContextChanged() {
    const uint32_t shown = mode == AlbumFolders          ? ChangedAlbumsFolder
                           : mode == SearchResultFolders ? ChangedSearchResultsFolder
                           : mode == PictureFolders      ? ChangedMyPicturesFolder
                                                         : uint32_t(0);
    if (!(context->GetChanges() & shown)) return;
    const std::string top = topFolder(false);
    if (!GetRootItem() && (isOutOfReach(top) || !folderExists(top))) return; // the user was told already
    const int same = mode;
    SetNavigatorMode(NoFolders);
    SetNavigatorMode(same);
}

LRESULT CKpxTreeCtrl::OnItemExpanding(NMTREEVIEW& notice) {
    return notice.action == TVE_EXPAND && !branches.Open(notice.itemNew.hItem);
}

void CKpxTreeCtrl::OnDeleteItem(NMTREEVIEW& notice) { branches.OnItemDeleted(notice.itemOld.hItem); }

// ---- the selected folder -------------------------------------------------------------------------------------------

// If nothing is selected, the control selects its first item when it gets the focus. This is prevented, since the
// browser would open that folder.
void CKpxTreeCtrl::OnSetFocus() {
    isGettingFocus = true;
    Default();
    isGettingFocus = false;
}

// The control takes the focus with each press. Only a left click on a folder may keep it here; after a press on an
// arrow or beside the folders, a drag or a menu, a Delete that is meant for pictures would reach a folder.
void CKpxTreeCtrl::OnButtonDown(UINT, POINT point) {
    TVHITTESTINFO hit{point};
    HitTest(hit);
    keysBeforeClick.emplace();
    Default();
    if (!(hit.flags & TVHT_ONITEM)) returnKeys();
}

void CKpxTreeCtrl::returnKeys() {
    if (const auto keys = std::exchange(keysBeforeClick, std::nullopt)) keys->Return();
}

void CKpxTreeCtrl::OnSelChanged(NMTREEVIEW& notice) {
    const auto [parent, item] = branches.GetPlace(notice.itemNew.hItem);
    if (silent || !parent) return;
    // Not if another folder is marked because this one was deleted or renamed.
    if (notice.action == TVC_BYKEYBOARD) keysAreForPictures = false;
    const KpxFolder folder = item ? KpxFolderOpenFromItem(parent, item, 0) : KpxFolderDuplicate(parent, 0);
    if (!folder) return;
    context->ShowFolderInBrowser(folder);
    KpxFolderClose(folder, 0);
}

bool CKpxTreeCtrl::SelectFolder(KpxFolder folder, bool tell) {
    const auto place = folder ? KpxFolderGetITEMIDLIST(folder, nullptr) : std::nullopt;
    if (folder && !place) return false;
    silent += !tell;
    // If the folder isn't in this tree, clears the selection, so that each folder can be selected again.
    const HTREEITEM item = place ? branches.Find(*place) : nullptr;
    // Otherwise a browser that only gets the focus back would scroll away the folders that the user is looking at.
    if (item != GetSelectedItem()) {
        SelectItem(item);
        if (item) EnsureVisible(item);
    }
    silent -= !tell;
    return item;
}

HTREEITEM CKpxTreeCtrl::FindItemByPath(const std::string& path) {
    const auto place = KpxFolderGetPIDLFromPath(path.c_str(), *this);
    return place ? branches.Find(*place) : nullptr;
}

HTREEITEM CKpxTreeCtrl::GetCommandItem() const {
    const HTREEITEM marked = GetNextItem(nullptr, TVGN_DROPHILITE);
    return marked ? marked : GetSelectedItem();
}

std::string CKpxTreeCtrl::GetPath(HTREEITEM item) const {
    const auto [folder, child] = branches.GetPlace(item);
    KpxItemInfo info;
    return KpxFolderGetItemInfo(folder, child, &info, KpxSkipIcons) ? info.path : "";
}

std::string CKpxTreeCtrl::GetSelectedPath() const {
    const HTREEITEM item = GetCommandItem();
    return GetParentItem(item) ? GetPath(item) : "";
}
