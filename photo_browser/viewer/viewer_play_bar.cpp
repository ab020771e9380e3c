/*
 * Offers buttons for play and stop and a slider for whatever the viewer plays. Clicks and slider
 * movements go to the viewer, which reports back through ShowPlaying() and ShowPosition(); a click
 * alone doesn't change the picture of the button. Until a slider movement ends, isDragged prevents
 * reported positions from pulling the slider away from the user.
 */
#include "photo_browser/viewer/viewer_play_bar.h"

#include <cmath>

#include "KPX5Res_viewer_ids.h"
#include "interface/own_messages.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/skin.h"
#include "photo_browser/viewer/viewer_wnd.h"
#include "photo_browser/widgets/tool_pictures.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"

namespace {
enum Control : int { PlayButton = 25035, Slider = 25036, StopButton = 25037 };
constexpr int barHeight = 28;
} // namespace

const MessageMap& CViewerPlayBar::GetMessageMap() const {
    using Bar = CViewerPlayBar;
    static const MessageMap map{
        CWnd::GetMessageMap(),
        on<WM_CREATE>(&Bar::OnCreate),
        on<WM_SIZE>(&Bar::OnSize),
        on<WM_PAINT>(&Bar::OnPaint),
        on<WM_HSCROLL>(&Bar::OnHScroll),
        on<MSG_SKIN_CHANGED>(&Bar::OnSkinChanged),
        command(PlayButton, &Bar::OnTogglePlay),
        command(StopButton, &Bar::OnStop),
    };
    return map;
}

// Relies on the order of the KpxImageType values: kinds from KpxAnimatedGif upwards count as
// playable.
bool CViewerPlayBar::Applies() const { return viewer.GetShown() && viewer.GetShown()->GetKind() >= KpxAnimatedGif; }
int CViewerPlayBar::GetHeight() const { return px(barHeight); }

int CViewerPlayBar::OnCreate() {
    const DWORD buttonStyle = WS_CHILD | WS_VISIBLE | BS_OWNERDRAW;
    playButton.Create(*this, PlayButton, {}, buttonStyle, GetAppText(KPX5Res_ids::PlayTip));
    stopButton.Create(*this, StopButton, {}, buttonStyle, GetAppText(KPX5Res_ids::StopTip));
    playButton.SetImages(PlayPicture, toolPictureMask, true);
    stopButton.SetImages(StopPicture, toolPictureMask, true);
    slider.Create(*this, Slider, {}, WS_CHILD | WS_VISIBLE | TBS_NOTICKS | TBS_BOTH);
    return 0;
}

void CViewerPlayBar::OnSize() {
    const RECT client = GetClientRect(*this);
    // If px() changes nothing, a height of 28 gives buttons of 22 pixels: play covers x from 3 to
    // 25, stop from 28 to 50, and the slider starts at 2 * 22 + 9 = 53. A client width of 300
    // leaves it 300 - 53 - 3 = 244 pixels.
    const int height = client.height(), side = height - px(6);
    MoveWindow(playButton, px(3), px(4), side, side, true);
    MoveWindow(stopButton, height, px(4), side, side, true);
    const int left = 2 * side + px(9);
    MoveWindow(slider, left, px(2), client.right - left - px(3), height - px(5), true);
}

void CViewerPlayBar::OnPaint() {
    const CPaintDC dc(*this);
    const RECT client = GetClientRect(*this);
    FillSolidRect(dc, client, GetSysColor(COLOR_BTNFACE));
    FillSolidRect(dc, {0, 0, client.right, px(1)}, GetSysColor(COLOR_BTNSHADOW));
}

void CViewerPlayBar::OnSkinChanged() {
    InvalidateRect(*this);
    InvalidateRect(slider);
}

void CViewerPlayBar::ShowPlaying(bool playing) {
    // A change from paused to stopped arrives here too, but needs no other picture.
    if (playing == isPlaying) return;
    isPlaying = playing;
    playButton.ChangeImage(playing ? PausePicture : PlayPicture, toolPictureMask);
    playButton.SetTipText(GetAppText(playing ? KPX5Res_ids::PauseTip : KPX5Res_ids::PlayTip));
}

void CViewerPlayBar::ShowPosition(double position, double length) {
    const int place = int(std::lround(position)), last = int(std::lround(length));
    // Compares rounded values, so that frequent calls touch the slider only if it moves by a whole
    // unit or its range changes. Since shownLast starts at -1, the first call sets the range.
    if (isDragged || (place == slider.GetPos() && last == shownLast)) return;
    // The range is set first, because the slider limits its position to the current range.
    slider.SetRange(0, shownLast = last);
    slider.SetPos(place);
}

void CViewerPlayBar::OnTogglePlay() { viewer.TogglePlay(); }
void CViewerPlayBar::OnStop() { viewer.Stop(); }

// While the slider is dragged, ShowPosition() doesn't move it.
void CViewerPlayBar::OnHScroll(int code) {
    // Must be cleared before SeekTo(), which leads back to ShowPosition(); the new position would
    // be ignored otherwise. Movements by key end with TB_ENDTRACK as well, so they seek like those
    // by mouse.
    isDragged = code != TB_ENDTRACK;
    if (!isDragged) viewer.SeekTo(slider.GetPos());
}
