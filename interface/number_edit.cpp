/*
 * Connects a text field with a CNumberSpin, which holds the range, the value and the format. The
 * first SetRange() creates the arrows; before it, the setters do nothing and GetValue() returns 0.
 * Typed text is turned into the value by ReadText(), and ShowValue() writes the value back with
 * the reason for the change. Keys and the loss of the focus run these two in that order. The other
 * handlers keep the arrows enabled, visible and placed like the field.
 */
#include "interface/number_edit.h"

#include <utility>

#include "interface/number_spin.h"
#include "platform/windows/dialogs/dialog.h"

const MessageMap& CNumberEdit::GetMessageMap() const {
    static const MessageMap map{
        CBrushEdit::GetMessageMap(),
        on<WM_KEYDOWN>(&CNumberEdit::OnKeyDown),
        on<WM_KILLFOCUS>(&CNumberEdit::OnKillFocus),
        on<WM_ENABLE>(&CNumberEdit::OnEnable),
        on<WM_SHOWWINDOW>(&CNumberEdit::OnShowWindow),
        on<WM_MOVE>(&CNumberEdit::OnMove),
    };
    return map;
}

CNumberEdit::CNumberEdit() = default;
CNumberEdit::~CNumberEdit() = default;

// ---- the value ------------------------------------------------------------------------------------------------------

CNumberSpin& CNumberEdit::makeSpin() {
    // Added to the ID of the field, so field 7 has its arrows at 207. Both are children of the
    // same parent, where this ID must be free.
    constexpr int behindEdit = 200;
    spin = std::make_unique<CNumberSpin>(*this);
    spin->Create(GetParent(*this), GetDlgCtrlID(*this) + behindEdit, {}, WS_CHILD | UDS_ARROWKEYS | UDS_ALIGNRIGHT);
    return *spin;
}

void CNumberEdit::attachSpin() {
    spin->SetBuddy(*this);
    // Otherwise the arrows are shown together with the field.
    if (GetWindowLong(*this, GWL_STYLE) & WS_VISIBLE) ShowWindow(*spin, SW_SHOWNA);
}

void CNumberEdit::PlaceArrows() {
    if (spin && !attachLater) spin->SetBuddy(*this);
}

void CNumberEdit::SetRange(float minimum, float maximum, float step, float, bool enterPressesOkNow, bool attachOnShow,
                           bool keyCommitNow) {
    const bool first = !spin;
    // The three options count only in the first call; later calls ignore them.
    if (first) {
        makeSpin();
        enterPressesOk = enterPressesOkNow;
        keyCommit = keyCommitNow;
        attachLater = attachOnShow;
        if (!attachLater) attachSpin();
    }
    spin->SetRange(minimum, maximum, step, step);
    spin->ShowValue(first ? TypingReason : NoReason);
}

void CNumberEdit::SetValue(float value) {
    if (!spin) return;
    spin->SetValue(value);
    spin->ShowValue(NoReason);
}

float CNumberEdit::GetValue() {
    if (!spin) return 0;
    // Takes in text that is still being typed, without rewriting it.
    spin->ReadText();
    return spin->GetValue();
}

void CNumberEdit::SetFormat(const std::string& format) {
    if (!spin) return;
    spin->format = format;
    spin->ShowValue(reason);
}

void CNumberEdit::SetReader(Reader newReader) {
    if (spin) spin->reader = std::move(newReader);
}

void CNumberEdit::SetSpinOptions(unsigned clear, unsigned set) {
    // A flag in neither argument leaves the setting alone; in both, `set` wins.
    if (spin && (clear | set) & SpinWrapsCursor) spin->wrapCursor = set & SpinWrapsCursor;
}

void DDX_NumberEdit(CDataExchange& data, CNumberEdit& edit, int& value) {
    if (!edit || !edit.HasRange()) return;
    if (data.saves())
        value = int(edit.GetValue());
    else
        edit.SetValue(float(value));
}

// Hides the function of the base class, which isn't virtual, so the type of the variable decides
// which one is called.
void CSpinEdit::SetRange(float minimum, float maximum, float step, float dragStep, bool enterCommits) {
    if (!HasRange()) {
        makeSpin();
        GetSpin()->accelerates = false;
        enterPressesOk = enterCommits;
        attachSpin();
    }
    GetSpin()->SetRange(minimum, maximum, step, dragStep);
    GetSpin()->ShowValue(NoReason);
}

// ---- keys and focus -------------------------------------------------------------------------------------------------

bool CNumberEdit::PreTranslateMessage(MSG& message) {
    if (message.message != WM_KEYDOWN || message.hwnd != *this) return false;
    // keyCommit goes before enterPressesOk: with both set, Enter accepts the number and doesn't
    // send IDOK.
    if (keyCommit) return commitBy(int(message.wParam));
    if (!enterPressesOk || message.wParam != VK_RETURN) return false;
    SendMessage(GetParent(*this), WM_COMMAND, IDOK);
    return true;
}

// Accepts the typed number. Escape doesn't restore the old one.
bool CNumberEdit::commitBy(int key) {
    const std::pair<int, int> reasons[] = {{VK_RETURN, EnterReason}, {VK_TAB, TabReason}, {VK_ESCAPE, EscapeReason}};
    for (const auto& [known, why] : reasons) {
        if (key != known || !spin) continue;
        spin->ReadText();
        spin->ShowValue(why);
        // ShowValue() can make the parent act on the change and even destroy this window, so the
        // handle is tested again.
        if (*this && focusTarget) SetFocus(focusTarget);
        return true;
    }
    return false;
}

// Doesn't ask for keyCommit: an Enter that gets as far as the field accepts the number anyway.
Answer CNumberEdit::OnKeyDown(int key) { return commitBy(key) ? Answer(0) : Answer(); }

void CNumberEdit::OnKillFocus() {
    Default();
    if (!*this || !spin) return;
    spin->ReadText();
    // If the field loses the focus again while the reason is still LeftReason, the text is read
    // but not shown a second time.
    if (reason != LeftReason) spin->ShowValue(LeftReason);
}

// ---- the arrows go with the field -----------------------------------------------------------------------------------

void CNumberEdit::OnEnable(bool on) {
    Default();
    if (spin) EnableWindow(*spin, on);
}

void CNumberEdit::OnShowWindow(bool on) {
    Default();
    if (!spin) return;
    // The exchange clears the flag, so that the arrows are attached only once. Until then, hiding
    // the field doesn't touch them.
    if (on && std::exchange(attachLater, false)) attachSpin();
    if (!attachLater) ShowWindow(*spin, on ? SW_SHOWNA : SW_HIDE);
}

void CNumberEdit::OnMove() {
    Default();
    if (!spin || attachLater || !IsWindowVisible(*spin)) return;
    RECT place;
    GetWindowRect(*this, &place);
    // The arrows are a sibling of the field and don't move along with it. Their upper left corner
    // goes to the upper right corner of the field, converted from the screen to the parent.
    POINT corner{place.right, place.top};
    ScreenToClient(GetParent(*this), &corner);
    SetWindowPos(*spin, nullptr, corner.x, corner.y, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}
