// Keeps slider and field synchronized, and decides when the page is notified.
#include "interface/ext_slider.h"
#include "platform/classes/device_contexts.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/theme.h"

namespace {
constexpr uintptr_t delayTimer = 1;
constexpr UINT delay = 300;
} // namespace

const MessageMap& CExtSliderParent::GetMessageMap() const {
    static const MessageMap map{
        CWnd::GetMessageMap(),
        on<WM_PAINT>(&CExtSliderParent::OnPaint),
        on<WM_HSCROLL>(&CExtSliderParent::OnHScroll),
        on<WM_TIMER>(&CExtSliderParent::OnTimer),
        notice(EN_CHANGE, 1000, &CExtSliderParent::OnEditChange),
    };
    return map;
}

void CExtSliderParent::OnPaint() {
    const CPaintDC dc(*this);
    FillSolidRect(dc, dc.paint.rcPaint, GetSysColor(COLOR_3DFACE));
}

// ---- telling the page -----------------------------------------------------------------------------------------------

void CExtSliderParent::startDelay(float value) {
    waiting = value;
    SetTimer(*this, delayTimer, delay);
}

void CExtSliderParent::stopDelay() {
    waiting.reset();
    KillTimer(*this, delayTimer);
}

void CExtSliderParent::NotifyPage(float value) {
    if (told == value) return;
    told = value;
    SendMessage(GetParent(*this), WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(*slider), EN_CHANGE), LPARAM(HWND(*slider)));
}

void CExtSliderParent::OnTimer() {
    const std::optional<float> value = waiting;
    stopDelay();
    if (!value) return;
    Show(*value);
    NotifyPage(*value);
}

// ---- slider and field -----------------------------------------------------------------------------------------------

void CExtSliderParent::Show(float position) {
    if (!edit || std::exchange(typing, false)) return;
    updating = true;
    edit->SetValue(position);
    if (const HWND focus = GetFocus(); focus && (focus == *edit || focus == *slider)) {
        SetFocus(*edit);
        edit->SelectAll();
        SendMessage(*edit, EM_SCROLLCARET);
    }
    updating = false;
}

void CExtSliderParent::OnHScroll(int code) {
    const float position = slider->GetPos();
    if (code == TB_THUMBTRACK) {
        Show(position);
        if (live)
            NotifyPage(position);
        else if (waiting)
            waiting = position; // during a long drag, the page is notified at intervals
        else
            startDelay(position);
    } else if (code == TB_ENDTRACK) {
        stopDelay();
        Show(position);
        NotifyPage(position);
    }
    Default();
}

void CExtSliderParent::OnEditChange() {
    if (!slider || !edit || updating) return;
    const int reason = edit->GetChangeCode();
    const float value = edit->GetValue();
    if (reason == DragReason || reason == TypingReason) {
        typing = true;
        startDelay(float(int(value)));
        static_cast<CSliderCtrl*>(slider)->SetPos(int(value));
    } else if (reason == LeftReason || reason == ArrowReason) {
        stopDelay();
        typing = false;
        static_cast<CSliderCtrl*>(slider)->SetPos(int(value));
        NotifyPage(value);
    }
}
