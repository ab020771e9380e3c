// Playing files and turning pages in the viewer.
#include <cmath>

#include "photo_browser/viewer/viewer_parts.h"

// The functions here change the state only through this one, so that the play button follows it.
void CViewerWnd::setPlayState(PlayState state) {
    playState = state;
    parts->playBar.ShowPlaying(IsPlaying());
}

void CViewerWnd::UpdatePlayBar() {
    Playback* playback = GetPlayback();
    if (!playback) return;
    parts->playBar.ShowPosition(playback->GetPosition(), playback->GetLength());
    UpdateTitle(false);
}

void CViewerWnd::redrawItem() {
    InvalidateRect(*this, nullptr, false);
    // Paints at once, so that the frame is visible before the slide show is told that it was
    // shown.
    UpdateWindow(*this);
    if (show) show->OnFrameShown();
}

// Rewinds a file that was played to its end, so that it can be started again.
void CViewerWnd::CheckEnd() {
    Playback* playback = GetPlayback();
    if (!playback || !playback->IsAtEnd()) return;
    playback->Rewind();
    if (IsPlaying()) setPlayState(PlayState::Stopped);
    UpdatePlayBar();
}

void CViewerWnd::Play() {
    CheckEnd();
    Playback* playback = GetPlayback();
    if (!playback || IsPlaying()) return;
    playback->Run();
    setPlayState(PlayState::Playing);
}

void CViewerWnd::Pause() {
    Playback* playback = GetPlayback();
    // Only a paused file is skipped; a stopped one becomes paused as well.
    if (!playback || playState == PlayState::Paused) return;
    playback->Hold();
    setPlayState(PlayState::Paused);
}

void CViewerWnd::Stop() {
    Playback* playback = GetPlayback();
    if (!playback || playState == PlayState::Stopped) return;
    playback->Rewind();
    setPlayState(PlayState::Stopped);
    UpdatePlayBar();
    InvalidateRect(*this, nullptr, false);
}

void CViewerWnd::TogglePlay() {
    // A file at its end may still count as playing. CheckEnd() rewinds it and marks it as stopped,
    // so that the click starts it again instead of pausing it.
    CheckEnd();
    IsPlaying() ? Pause() : Play();
}

void CViewerWnd::SeekTo(double position) {
    Playback* playback = GetPlayback();
    if (!playback) return;
    // The play state stays as it is. The frame at the new position is painted explicitly below, so
    // it also appears if nothing is playing.
    playback->Seek(position);
    UpdatePlayBar();
    redrawItem();
}

// ---- pages of drawings ----------------------------------------------------------------------------------------------

int CViewerWnd::GetPageCount() const {
    const CViewerLoadSlot* shown = GetShown();
    // -1 means that the count isn't known: there is no picture, or a drawing doesn't offer its
    // pages. Other kinds count as one page.
    if (!shown || shown->GetKind() == KpxNoImage) return -1;
    if (shown->GetKind() != KpxDrawing) return 1;
    return item && item->GetPages() ? item->GetPages()->GetPageCount() : -1;
}

int CViewerWnd::GetCurrentPage() const {
    const CViewerLoadSlot* shown = GetShown();
    if (!shown) return -1;
    // A file that can't be shown yields 1 here but -1 in GetPageCount(), so callers must check
    // both values.
    if (shown->GetKind() != KpxDrawing) return 1;
    return item && item->GetPages() ? item->GetPages()->GetCurrentPage() : -1;
}

void CViewerWnd::SetCurrentPage(int page) {
    if (item && item->GetPages()) item->GetPages()->SetCurrentPage(page);
}
