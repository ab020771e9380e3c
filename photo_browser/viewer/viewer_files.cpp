// Loading of files in the viewer.
#include "KPX5Res_main_frame_ids.h"
#include "browser_core/folders.h"
#include "browser_core/formats.h"
#include "photo_browser/base/application.h"
#include "photo_browser/viewer/viewer_parts.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/shell/volumes.h"

namespace {
// Milliseconds until LoadingTimer fires. A file that is ready sooner stops the timer in
// OnItemReady().
constexpr UINT loadingDelay = 100;

// These kinds are closed while loading is paused. The narrower isMedia() leaves out KpxFlic, which
// may therefore be loaded in advance and keeps its slot when it is closed.
bool isStreamed(int kind) { return kind == KpxFlic || kind == KpxAudio || kind == KpxVideo; }
bool isMedia(int kind) { return kind == KpxAudio || kind == KpxVideo; }
} // namespace

SIZE CViewerWnd::usefulSize() const {
    // Assumes that the information bar will be shown, since most files are pictures.
    const RECT client = GetClientRect(*this);
    const int bar = show ? show->GetStripHeight() : parts->infoBar.GetHeight();
    // At least 1 in each direction, even if the window is lower than the bar: a height of 20 with
    // a bar of 30 would give -10.
    return {std::max<int>(client.right, 1), std::max<int>(client.bottom - bar, 1)};
}

const CViewerLoadSlot* CViewerWnd::GetShown() const { return current && !current->IsLoading() ? current : nullptr; }

// Ignores an empty path, whereas ShowFile() empties the viewer for it.
void CViewerWnd::ShowPath(const std::string& path) {
    if (!path.empty()) ShowFile(path);
}

// Closes the current file and takes the new one from a slot that already holds it, or else starts
// loading it. In both cases OnItemReady() does the actual showing, at once if the slot is
// complete.
void CViewerWnd::ShowFile(const std::string& path) {
    if (pauses > 0) {
        pendingPath = path;
        return;
    }
    if (current && current->Holds(path)) {
        current->Touch();
        return;
    }
    // Both lines must come before closeItem(), which sets current to null. Someone who leaves a
    // file that is still loading is in a hurry, which loadWhatIsMissing() takes into account.
    CViewerLoadSlot* const held = slots.Find(path);
    isHurried = (current && current->IsLoading()) || (held && held->IsLoading());
    closeItem();
    isUnshowable = false;
    failure.clear();
    nextPath.clear();
    // Cancels loading of files that were requested earlier.
    slots.ReleaseWhere([&](const CViewerLoadSlot& slot) { return slot.IsLoading() && !slot.HoldsName(path); });
    if (path.empty() || path == "/") {
        HideBars();
        parts->details.Fill("", nullptr);
        FinishShow();
        InvalidateRect(*this);
        UpdateWindow(*this);
        return;
    }
    SetTimer(*this, LoadingTimer, loadingDelay);
    if (held) {
        current = held;
        current->Touch();
        if (!current->IsLoading()) OnItemReady(*current);
    } else {
        // Find() didn't accept a slot with this name, so its content no longer fits the file. It
        // is dropped before a slot is chosen.
        slots.ReleaseWhere([&](const CViewerLoadSlot& slot) { return slot.HoldsName(path); });
        current = &slots.Choose();
        if (!current->Load(path, usefulSize())) current = nullptr;
    }
    // Otherwise showNow() has already done this.
    if (!GetShown()) FinishShow();
    if (!isImagePage && current && current->IsLoading()) parts->details.Fill(path, nullptr);
}

// Also called when Refine() has loaded a larger version. The item still exists then, and only it
// is replaced; bars, timers and play state stay as they are.
void CViewerWnd::OnItemReady(CViewerLoadSlot& slot) {
    if (&slot != current) return; // loaded in advance
    KillTimer(*this, LoadingTimer);
    const bool isRefined = item != nullptr;
    item = MakeShownItem(slot.GetLoaded(), slot.GetPath(), {*this, GetDisplayRect(), IsInShow(), isTemplate});
    if (!isRefined) showNow(slot);
    // Erases the background only if there is no item, since Draw() fills the whole area itself.
    InvalidateRect(*this, nullptr, !item);
    UpdateWindow(*this);
    loadWhatIsMissing();
}

void CViewerWnd::showNow(CViewerLoadSlot& slot) {
    // Kind and path are copied because CloseItem() below may release the slot.
    const int kind = slot.GetKind();
    const std::string path = slot.GetPath();
    if (!item) {
        // False only if the file is really missing. isOutOfReach() comes first, so that
        // fileExists() isn't called for such a path.
        isUnshowable = path.empty() || isOutOfReach(path) || fileExists(path);
        failure = slot.GetFailure();
        // Servers don't report that another computer has renamed or deleted it. In a slide show, reading the folder for
        // each missing file would delay the next ones.
        if (!show && !isUnshowable && !folderExists(path))
            KpxFolderForceRescanFromPath(GetApplicationState().cache, path::parent(path).c_str());
        // With KpxNoImage the slot stays current, so that UpdateTitle() can still use its path.
        if (kind != KpxNoImage) CloseItem();
    }
    if (item) item->SetVisible(isImagePage);
    ShowBar();
    // The item was created before ShowBar(), which can change the display rectangle.
    if (item && item->GetPages()) item->Place(GetDisplayRect());
    if (!isImagePage) parts->details.Fill(path, GetShown());
    if (Playback* playback = GetPlayback()) {
        SetTimer(*this, PlayTimer, playback->GetTickTime());
        if (savedPlayState == PlayState::Playing) Play();
        UpdatePlayBar();
    }
    if (show) show->OnItemReady(kind);
    FinishShow();
}

void CViewerWnd::CloseItem() {
    if (!current) return;
    closeItem();
    // Without a window there are no bars and no title to update.
    if (!*this) return;
    HideBars();
    parts->details.Fill("", nullptr);
    if (show) return;
    UpdateTitle(false);
    InvalidateRect(*this);
}

// The picture stays visible until something else is drawn.
void CViewerWnd::closeItem() {
    if (!current) return;
    if (show) show->OnItemClosed();
    if (GetPlayback()) {
        // Must be saved before the state becomes Stopped. A film that has finished counts as
        // playing, so the next one starts by itself.
        savedPlayState = playState == PlayState::Finished ? PlayState::Playing : playState;
        setPlayState(PlayState::Stopped);
    }
    for (const uintptr_t timer : {PlayTimer, ImproveTimer, LoadingTimer})
        KillTimer(*this, timer);
    // The item uses data of the slot, so it must go before Release(). Slots of pictures are kept,
    // which makes going back to them fast.
    item.reset();
    if (isMedia(current->GetKind())) current->Release();
    current = nullptr;
}

// ---- loading in advance ---------------------------------------------------------------------------------------------

void CViewerWnd::Prefetch(const std::string& path) {
    if (pauses > 0) return;
    // Kept even if loading can't start yet, because OnItemReady() tries again.
    nextPath = path;
    loadWhatIsMissing();
}

// First loads a larger version of the current picture if necessary, then the next file, since decoding both together
// would delay both. But if the user steps on before pictures are loaded, starts the next one immediately; otherwise
// none would be completed while a key is held down.
void CViewerWnd::loadWhatIsMissing() {
    if (pauses > 0) return;
    if (current) current->Refine(usefulSize());
    if (nextPath.empty() || (current && current->IsBusy() && !isHurried)) return;
    if (CViewerLoadSlot* held = slots.Find(nextPath)) {
        held->Touch();
        held->Refine(usefulSize());
        return;
    }
    const int kind = isOutOfReach(nextPath) ? KpxNoImage : KpxGetImageType(nextPath.c_str());
    // Passing the current slot keeps the visible picture from being replaced by the next one.
    if (kind != KpxNoImage && !isMedia(kind)) slots.Choose(current).Load(nextPath, usefulSize());
}

// ---- releasing files ------------------------------------------------------------------------------------------------

void CViewerWnd::ForgetFile(const std::string& path) {
    // Otherwise loadWhatIsMissing() could load the file again.
    if (path == nextPath) nextPath.clear();
    // The item must be closed before its slot is released in the next step.
    if (current && current->HoldsName(path)) CloseItem();
    slots.ReleaseWhere([&](const CViewerLoadSlot& slot) { return slot.HoldsName(path); });
}

// Pauses nest: the first one closes streamed files, and the end of the last one shows the path
// that was requested most recently. If nothing was requested, a streamed file that was closed here
// comes back.
void CViewerWnd::PauseLoading(bool pause) {
    pauses += pause ? 1 : -1;
    if (!pause) {
        // An empty path is a request too, to empty the viewer, which differs from having no value.
        if (pauses == 0 && pendingPath) ShowFile(*std::exchange(pendingPath, {}));
        return;
    }
    if (pauses != 1) return;
    pendingPath.reset();
    nextPath.clear();
    if (current && isStreamed(current->GetKind())) {
        // Must be read before CloseItem(), which sets current to null.
        pendingPath = current->GetPath();
        CloseItem();
    }
    slots.ReleaseWhere([](const CViewerLoadSlot& slot) { return isStreamed(slot.GetKind()); });
}

// ---- the title ------------------------------------------------------------------------------------------------------

void CViewerWnd::UpdateTitle(bool withoutFile) {
    const HWND parent = GetParent(*this);
    if (!updatesTitle || !parent) return;
    std::string title = withoutFile ? GetAppText(KPX5Res_ids::ViewerCaption) : "";
    if (current && !current->GetPath().empty()) {
        title = path::fileName(current->GetPath());
        if (Playback* playback = GetPlayback()) title += " (" + playback->GetPositionText() + ")";
    }
    // Avoids setting the same text again, as when the position is updated but still reads the
    // same.
    if (title != GetWindowText(parent)) SetWindowText(parent, title);
}

void CViewerWnd::FinishShow() { UpdateTitle(true); }
