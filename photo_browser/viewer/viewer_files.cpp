// How the viewer comes to its files.
#include "KPX5Res_main_frame_ids.h"
#include "browser_core/formats.h"
#include "imaging/core/images.h"
#include "photo_browser/base/application.h"
#include "photo_browser/viewer/viewer_parts.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/shell/volumes.h"

namespace {
constexpr UINT loadingDelay = 100;

bool isStreamed(int kind) { return kind == KpxFlic || kind == KpxAudio || kind == KpxVideo; }
bool isMedia(int kind) { return kind == KpxAudio || kind == KpxVideo; }
} // namespace

SIZE CViewerWnd::usefulSize() const {
    // Most files are pictures, which have the information bar below them.
    const RECT client = GetClientRect(*this);
    const int bar = show ? show->GetStripHeight() : parts->infoBar.GetHeight();
    return {std::max<int>(client.right, 1), std::max<int>(client.bottom - bar, 1)};
}

const CViewerLoadSlot* CViewerWnd::GetShown() const { return current && !current->IsLoading() ? current : nullptr; }

void CViewerWnd::ShowPath(const std::string& path) {
    if (!path.empty()) ShowFile(path);
}

void CViewerWnd::ShowFile(const std::string& path) {
    if (pauses > 0) {
        pendingPath = path;
        return;
    }
    if (current && current->Holds(path)) {
        current->Touch();
        return;
    }
    CViewerLoadSlot* const held = slots.Find(path);
    isHurried = (current && current->IsLoading()) || (held && held->IsLoading());
    closeItem();
    isUnshowable = false;
    failure.clear();
    nextPath.clear();
    // Whoever pages on doesn't want what he has left behind.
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
        slots.ReleaseWhere([&](const CViewerLoadSlot& slot) { return slot.HoldsName(path); });
        current = &slots.Choose();
        if (!current->Load(path, usefulSize())) current = nullptr;
    }
    if (!GetShown()) FinishShow();
    if (!isImagePage && current && current->IsLoading()) parts->details.Fill(path, nullptr);
}

void CViewerWnd::OnItemReady(CViewerLoadSlot& slot) {
    if (&slot != current) return; // held ready
    KillTimer(*this, LoadingTimer);
    const bool isRefined = item != nullptr;
    item = MakeShownItem(slot.GetLoaded(), slot.GetPath(), {*this, GetDisplayRect(), IsInShow(), isTemplate});
    if (!isRefined) showNow(slot);
    InvalidateRect(*this, nullptr, !item);
    UpdateWindow(*this);
    loadWhatIsMissing();
}

void CViewerWnd::showNow(CViewerLoadSlot& slot) {
    const int kind = slot.GetKind();
    const std::string path = slot.GetPath();
    if (!item) {
        isUnshowable = path.empty() || isOutOfReach(path) || fileExists(path);
        failure = slot.GetFailure();
        if (kind != KpxNoImage) CloseItem();
    }
    if (item) item->SetVisible(isImagePage);
    ShowBar();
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
    if (!*this) return;
    HideBars();
    parts->details.Fill("", nullptr);
    if (show) return;
    UpdateTitle(false);
    InvalidateRect(*this);
}

// What can be seen of it stays until something else is drawn.
void CViewerWnd::closeItem() {
    if (!current) return;
    if (show) show->OnItemClosed();
    if (GetPlayback()) {
        savedPlayState = playState == PlayState::Finished ? PlayState::Playing : playState;
        setPlayState(PlayState::Stopped);
    }
    for (const uintptr_t timer : {PlayTimer, ImproveTimer, LoadingTimer})
        KillTimer(*this, timer);
    item.reset();
    if (isMedia(current->GetKind())) current->Release();
    current = nullptr;
}

// ---- the next one ---------------------------------------------------------------------------------------------------

void CViewerWnd::Prefetch(const std::string& path) {
    if (pauses > 0) return;
    nextPath = path;
    loadWhatIsMissing();
}

// First more of the shown picture when its place has grown, then the next file: two decoders at once would make both
// a little late. But who holds a key down would see nothing at all of pictures that are begun one after the other.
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
    if (kind != KpxNoImage && !isMedia(kind)) slots.Choose(current).Load(nextPath, usefulSize());
}

// ---- letting go -----------------------------------------------------------------------------------------------------

void CViewerWnd::ForgetFile(const std::string& path) {
    if (path == nextPath) nextPath.clear();
    if (current && current->HoldsName(path)) CloseItem();
    slots.ReleaseWhere([&](const CViewerLoadSlot& slot) { return slot.HoldsName(path); });
}

void CViewerWnd::PauseLoading(bool pause) {
    pauses += pause ? 1 : -1;
    if (!pause) {
        if (pauses == 0 && pendingPath) ShowFile(*std::exchange(pendingPath, {}));
        return;
    }
    if (pauses != 1) return;
    pendingPath.reset();
    nextPath.clear();
    if (current && isStreamed(current->GetKind())) {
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
    if (title != GetWindowText(parent)) SetWindowText(parent, title);
}

void CViewerWnd::FinishShow() { UpdateTitle(true); }
