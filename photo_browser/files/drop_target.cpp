#include "photo_browser/files/drop_target.h"

#include <algorithm>

#include "KPX5Res_files_ids.h"
#include "interface/modal_state.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/files/album_pictures.h"
#include "photo_browser/files/drag_files.h"
#include "photo_browser/files/file_actions.h"
#include "photo_browser/files/new_files.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/classes/gdi_objects.h"
#include "platform/classes/win_app.h"
#include "platform/graphics/scale.h"
#include "platform/objects/dropped_contents.h"
#include "platform/shell/volumes.h"
#include "platform/windows/item_drag.h"
#include "platform/windows/menu.h"
#include "platform/windows/resources.h"

namespace ids = KPX5Res_ids;

namespace {
constexpr DWORD allEffects = DROPEFFECT_COPY | DROPEFFECT_MOVE | DROPEFFECT_LINK;
constexpr int scrollEdge = 10;

FileAction actionOf(DWORD effect) {
    return effect == DROPEFFECT_LINK   ? FileAction::Link
           : effect == DROPEFFECT_MOVE ? FileAction::Move
                                       : FileAction::Copy;
}
} // namespace

bool CDropTargetBase::Register(HWND newView) {
    if (view || FAILED(RegisterDragDrop(newView, this))) return false;
    view = newView;
    return true;
}

void CDropTargetBase::Revoke() {
    if (view) RevokeDragDrop(std::exchange(view, nullptr));
}

// ---- dragging over the view -----------------------------------------------------------------------------------------

HRESULT CDropTargetBase::DragEnter(IDataObject* data, DWORD keys, POINT point, DWORD* effect) {
    OnDragEnter();
    files = FilesIn(*data);
    hasContents = files.empty() && hasDroppedContents(*data);
    // Nothing can be dropped, since accessing the files would block the window.
    if (!files.empty() && isOutOfReach(files[0])) files.clear();
    hasAlbumEntries = std::ranges::any_of(files, IsAlbumEntry);
    isAlbum = !files.empty() && folderExists(files[0]) && HoldsAlbums(context, files[0]);
    isOwn = dragIdentity && MarkOfDrag(*data) == dragIdentity;
    return DragOver(keys, point, effect);
}

HRESULT CDropTargetBase::DragOver(DWORD keys, POINT point, DWORD* effect) {
    isRightDrag = keys & MK_RBUTTON; // remembered for Drop(), when the button isn't pressed any more
    const DWORD offered = *effect;
    POINT client = point;
    ScreenToClient(view, &client);
    isOverGap = isOwn && !isRightDrag && MarkGap(&client);
    over = isOverGap ? Place() : HitTest(client);
    *effect = isOverGap ? DWORD(DROPEFFECT_MOVE) : effectsAt(over, keys, point, offered);
    SetHighlight(*effect ? over : Place());
    if (offered & DROPEFFECT_SCROLL && autoScroll(client)) *effect |= DROPEFFECT_SCROLL;
    return S_OK;
}

HRESULT CDropTargetBase::DragLeave() {
    MarkGap(nullptr);
    SetHighlight({});
    files.clear();
    hasContents = isOwn = isOverGap = false;
    over = {};
    OnDragLeave();
    return S_OK;
}

bool CDropTargetBase::autoScroll(POINT client) const {
    const RECT area = GetClientRect(view);
    const auto step = [](int position, int end) {
        return end - position <= px(scrollEdge) ? 1 : position <= px(scrollEdge) ? -1 : 0;
    };
    const int across = step(client.x, area.right), down = step(client.y, area.bottom);
    const auto scroll = [this](UINT message, int bar, int way) {
        if (way == 0) return false;
        const int before = GetScrollPos(view, bar);
        SendMessage(view, message, way > 0 ? SB_LINEDOWN : SB_LINEUP);
        SendMessage(view, message, SB_ENDSCROLL);
        return GetScrollPos(view, bar) != before;
    };
    const bool hasMoved = scroll(WM_HSCROLL, SB_HORZ, across);
    return scroll(WM_VSCROLL, SB_VERT, down) || hasMoved;
}

// ---- the effect -----------------------------------------------------------------------------------------------------

std::string CDropTargetBase::pathOf(const Place& place) const {
    KpxItemInfo info;
    return place.folder && KpxFolderGetItemInfo(place.folder, place.item, &info, KpxSkipIcons) ? info.targetPath : "";
}

DWORD CDropTargetBase::allowedAt(const Place& place, const std::string& folder, DWORD offered) const {
    if (!place.folder) return DROPEFFECT_NONE;
    if (hasContents) offered &= DROPEFFECT_COPY;
    if (KpxFolderIsAlbum(place.folder, place.item)) return offered & DROPEFFECT_LINK;
    if (IsTrash(folder)) return offered & DROPEFFECT_MOVE;
    const bool staysInAlbum = hasAlbumEntries || (isAlbum && !path::sameVolume(files[0], folder));
    return offered & (staysInAlbum ? DROPEFFECT_COPY | DROPEFFECT_LINK : allEffects);
}

// Moving or copying a folder into itself, or moving files to the folder where they already are.
bool CDropTargetBase::isSenseless(DWORD effect, const std::string& folder) const {
    const auto holdsTarget = [&](const std::string& file) { return path::isWithin(folder, file); };
    const auto isThere = [&](const std::string& file) { return path::parent(file) == folder; };
    return std::ranges::any_of(files, holdsTarget) ||
           (effect == DROPEFFECT_MOVE && !files.empty() && std::ranges::all_of(files, isThere));
}

DWORD CDropTargetBase::chooseEffect(DWORD keys, DWORD allowed, const std::string& folder) const {
    static constexpr struct {
        DWORD keys, effect;
    } byKeys[] = {{MK_CONTROL | MK_SHIFT, DROPEFFECT_LINK}, {MK_CONTROL, DROPEFFECT_COPY}, {MK_SHIFT, DROPEFFECT_MOVE}};
    DWORD effect = DROPEFFECT_NONE;
    for (const auto& each : byKeys)
        if (!effect && (keys & each.keys) == each.keys) effect = allowed & each.effect;
    if (!effect && WantsOnlyCopies(context, folder, files)) effect = allowed & DROPEFFECT_COPY;
    const bool staysOnVolume = !files.empty() && path::sameVolume(files[0], folder);
    if (!effect && allowed & DROPEFFECT_MOVE && (staysOnVolume || !(allowed & DROPEFFECT_COPY)))
        effect = DROPEFFECT_MOVE;
    for (const DWORD each : {DROPEFFECT_COPY, DROPEFFECT_LINK})
        if (!effect) effect = allowed & each;
    return effect;
}

// For drags with the right button, returns all effects that make sense. The user chooses one in a menu.
DWORD CDropTargetBase::effectsAt(const Place& place, DWORD keys, POINT point, DWORD offered) const {
    const std::string folder = pathOf(place);
    const bool hasNone = files.empty() && !hasContents;
    if (folder.empty() || hasNone || isOutOfReach(folder) || GetDriveType(folder) == DRIVE_CDROM)
        return DROPEFFECT_NONE;
    const DWORD allowed = allowedAt(place, folder, offered);
    DWORD effects = isRightDrag ? allowed : chooseEffect(keys, allowed, folder);
    for (const DWORD each : {DROPEFFECT_COPY, DROPEFFECT_MOVE})
        if (isSenseless(each, folder)) effects &= ~each;
    // A drop in the folder where the drag began is ignored unless a key or the right button is used. In albums, it
    // would create second links. Ctrl and a click that has slipped only mean to select the item.
    const bool isWanted = isRightDrag || (keys & (MK_CONTROL | MK_SHIFT) && !isNearPress(point));
    return isWanted || !isSenseless(DROPEFFECT_MOVE, folder) ? effects : DWORD(DROPEFFECT_NONE);
}

DWORD CDropTargetBase::askEffect(DWORD allowed, POINT point) const {
    static constexpr struct {
        UINT command;
        DWORD effect;
    } choices[] = {
        {ids::CopyHere, DROPEFFECT_COPY}, {ids::MoveHere, DROPEFFECT_MOVE}, {ids::LinkHere, DROPEFFECT_LINK}};
    const CMenu all = LoadMenu(GetResourceModule(), ids::DropMenu);
    const HMENU menu = GetSubMenu(all, 0);
    for (const auto& each : choices)
        EnableMenuItem(menu, each.command, MF_BYCOMMAND | (allowed & each.effect ? MF_ENABLED : MF_GRAYED));
    const UINT chosen =
        UINT(TrackPopupMenu(menu, TPM_RETURNCMD | TPM_NONOTIFY | TPM_RIGHTBUTTON, point.x, point.y, view));
    for (const auto& each : choices)
        if (each.command == chosen) return each.effect;
    return DROPEFFECT_NONE;
}

// ---- the drop -------------------------------------------------------------------------------------------------------

// Drops into the place that was highlighted last, since rows may have moved under the pointer since then.
HRESULT CDropTargetBase::Drop(IDataObject* data, DWORD keys, POINT point, DWORD* effect) {
    const Holder<CDropTargetBase> alive(this); // the view may be closed while files are copied
    const DWORD offered = std::exchange(*effect, DROPEFFECT_NONE);
    if (isOverGap) {
        if (DropIntoGap()) *effect = DROPEFFECT_MOVE;
        return DragLeave();
    }
    const std::string folder = pathOf(over);
    DWORD chosen = effectsAt(over, keys, point, offered);
    if (isRightDrag && chosen) chosen = askEffect(chosen, point);
    const std::vector<std::string> dropped = files;
    const bool isNew = hasContents;
    const HWND target = view;
    DragLeave();
    if (!chosen) return S_OK;
    // If this program is in front, the window with the focus keeps it: the next Delete would otherwise apply to the
    // folder tree. That window also owns the questions, which return the focus to their owner.
    const HWND focus = GetForegroundWindow() ? GetFocus() : nullptr;
    const HWND owner = focus ? focus : target;
    if (!focus) SetForegroundWindow(GetTopLevel(target)); // so that questions get the keyboard input
    const WorkScope modal(target);                        // its window mustn't be closed meanwhile
    // The operation only disables its owner's window. A click in that of `target` could cover the question, so it is
    // disabled, too.
    const HWND other = GetTopLevel(target);
    const bool isDisabledHere = other != GetTopLevel(owner) && IsWindowEnabled(other);
    if (isDisabledHere) EnableWindow(other, false);
    const bool isDone = isNew ? TakeNewFiles(context, owner, folder, droppedContents(*data))
                              : DoFileOperation(context, owner, folder, dropped, actionOf(chosen));
    if (isDisabledHere) EnableWindow(other, true);
    if (isDone) *effect = chosen;
    return S_OK;
}
