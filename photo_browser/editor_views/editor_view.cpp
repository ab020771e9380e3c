/*
 * Turns window messages into calls to the active tool and looks up commands in the table of the
 * derived view. A press takes the mouse capture, and the release of the last button gives it back;
 * losing it in between ends the tool's drag. The middle button borrows the hand tool for as long
 * as it is held. Commands for the host are posted, so they run after the current message was
 * handled.
 */
#include "photo_browser/editor_views/editor_view.h"

#include <algorithm>
#include <utility>

#include "KPX5Res_command_bars_ids.h"
#include "photo_browser/editor_views/editor_tool.h"

using enum MouseButton;

COLORREF NoticeColor(COLORREF ground) {
    // Adds up the three channels, so the limit is three times the middle value: RGB(100, 100, 100)
    // gives 300, which is below 384, and gets light text.
    const int light = GetRValue(ground) + GetGValue(ground) + GetBValue(ground);
    return light < 3 * 128 ? RGB(225, 225, 225) : RGB(30, 30, 30);
}

CKpxEditorView::~CKpxEditorView() = default;

const MessageMap& CKpxEditorView::GetMessageMap() const {
    // Double clicks are handled as presses. Otherwise the second of two quick clicks would reach
    // the tool as a release without a press, which it ignores.
    static const MessageMap map{
        CWnd::GetMessageMap(),
        on<WM_LBUTTONDOWN>(&CKpxEditorView::OnButtonDown<Left>),
        on<WM_LBUTTONDBLCLK>(&CKpxEditorView::OnButtonDown<Left>),
        on<WM_LBUTTONUP>(&CKpxEditorView::OnButtonUp<Left>),
        on<WM_RBUTTONDOWN>(&CKpxEditorView::OnButtonDown<Right>),
        on<WM_RBUTTONDBLCLK>(&CKpxEditorView::OnButtonDown<Right>),
        on<WM_RBUTTONUP>(&CKpxEditorView::OnButtonUp<Right>),
        on<WM_MBUTTONDOWN>(&CKpxEditorView::OnButtonDown<Middle>),
        on<WM_MBUTTONDBLCLK>(&CKpxEditorView::OnButtonDown<Middle>),
        on<WM_MBUTTONUP>(&CKpxEditorView::OnButtonUp<Middle>),
        on<WM_MOUSEMOVE>(&CKpxEditorView::OnMouseMove),
        on<WM_CAPTURECHANGED>(&CKpxEditorView::OnCaptureChanged),
        on<WM_MOUSEWHEEL>(&CKpxEditorView::OnMouseWheel),
        on<WM_SETCURSOR>(&CKpxEditorView::OnSetCursor),
        on<WM_KEYDOWN>(&CKpxEditorView::OnKeyDown),
        on<WM_KEYUP>(&CKpxEditorView::OnKeyUp),
        on<WM_SETFOCUS>(&CKpxEditorView::OnSetFocus),
    };
    return map;
}

bool CKpxEditorView::PreCreateWindow(CREATESTRUCT& create) {
    create.style |= WS_HSCROLL | WS_VSCROLL;
    return CWnd::PreCreateWindow(create);
}

// ---- documents ------------------------------------------------------------------------------------------------------

bool CKpxEditorView::OpenFile(const std::string&) { return true; }
bool CKpxEditorView::SaveFile(SaveRequest&) { return true; }
bool CKpxEditorView::CopyToDataObject(IDataObject*, bool) { return true; }

// ---- commands and tools ---------------------------------------------------------------------------------------------

const CKpxEditorView::Command* CKpxEditorView::find(ViewCommand number) const {
    const auto found = std::ranges::find(commands, number, &Command::number);
    return found == commands.end() ? nullptr : &*found;
}

bool CKpxEditorView::IsCommandEnabled(ViewCommand number) const {
    const Command* command = find(number);
    // A missing canRun means that the command has no condition of its own; an empty view still
    // disables it.
    return command && !IsEmpty() && (!command->canRun || command->canRun(*this));
}

void CKpxEditorView::DoCommand(ViewCommand number, intptr_t argument) {
    // Doesn't ask canRun, so callers have to check IsCommandEnabled() themselves. Entries without
    // run are ignored.
    if (const Command* command = find(number); command && command->run) command->run(*this, argument);
}

bool CKpxEditorView::SetTool(int number) {
    if (number == toolNumber) return true;
    // The old tool is left while it is still the active one, so it can finish its drag. If
    // GetTool() returns null, the view ends up without a tool and toolNumber says so.
    if (tool) tool->Leave();
    tool = GetTool(number);
    toolNumber = tool ? number : int(NoTool);
    if (tool) tool->Enter();
    // A tool may be set before the window exists; then there is nothing to repaint.
    if (*this) {
        InvalidateRect(*this, nullptr, false); // the tools' lines and handles have changed
        updateCursor();
    }
    return tool;
}

// ---- the mouse ------------------------------------------------------------------------------------------------------

// Dragging with the middle button scrolls the picture, whatever the active tool is.
template <MouseButton button>
void CKpxEditorView::OnButtonDown(UINT, POINT point) {
    if (button == Left) SetFocus(GetParent(*this));
    SetCapture(*this);
    if (button == Middle) {
        if (!CanPanWithMiddleButton()) return;
        const int before = toolNumber;
        // SelectTool() may replace the active tool, so the press below goes to the hand tool. The
        // former number is saved only if the switch succeeded, and not if the hand tool was active
        // anyway.
        if (before != HandTool && host && host->SelectTool(HandTool)) savedTool = before;
        updateCursor();
    }
    if (tool) tool->Press(button, point);
    // Comes after Press(), so the tool has seen the click before its open step is looked up.
    if (button == Right) carryOutStep();
}

template <MouseButton button>
void CKpxEditorView::OnButtonUp(UINT keys, POINT point) {
    if (tool && (button != Middle || CanPanWithMiddleButton())) tool->Release(button, point);
    if (!*this) return; // the tool's command has closed the document
    // savedTool is cleared before SelectTool() runs, so the capture change that follows can't
    // restore the tool a second time.
    if (button == Middle && savedTool != NoTool) host->SelectTool(std::exchange(savedTool, int(NoTool)));
    // The flags in keys tell which buttons are still down. With two pressed, the capture stays
    // until the second is released.
    if (GetCapture() == *this && !(keys & (MK_LBUTTON | MK_MBUTTON | MK_RBUTTON))) ReleaseCapture();
}

Answer CKpxEditorView::OnMouseMove(UINT, POINT point) {
    if (tool) tool->Move(point);
    return {};
}

void CKpxEditorView::OnCaptureChanged(HWND next) {
    // Pressing another button sets the capture again; that isn't a loss.
    if (next == *this) return;
    if (tool) tool->LoseMouse();
    if (savedTool != NoTool) host->SelectTool(std::exchange(savedTool, int(NoTool)));
}

void CKpxEditorView::OnMouseWheel(UINT keys, int amount, POINT screen) {
    // Turning the wheel during a drag would move the picture away under the tool.
    if (GetCapture() == *this || keys & (MK_LBUTTON | MK_MBUTTON | MK_RBUTTON)) return;
    const bool isAway = amount > 0;
    if (!(keys & (MK_CONTROL | MK_SHIFT))) {
        if (host)
            PostMessage(host->HostWindow(), WM_COMMAND, isAway ? KPX5Res_ids::PreviousFile : KPX5Res_ids::NextFile, 0);
    } else if (keys & MK_CONTROL && keys & MK_SHIFT) {
        // The wheel message has screen coordinates, but zooming expects those of the client area.
        ScreenToClient(*this, &screen);
        isAway ? ZoomIn(&screen) : ZoomOut(&screen);
    } else {
        const UINT message = keys & MK_CONTROL ? WM_VSCROLL : WM_HSCROLL;
        // Imitates a click on the scroll bar's arrow: one line, then the end of scrolling. Control
        // scrolls vertically, Shift horizontally.
        PostMessage(*this, message, MAKEWPARAM(isAway ? SB_LINEUP : SB_LINEDOWN, 0), 0);
        PostMessage(*this, message, MAKEWPARAM(SB_ENDSCROLL, 0), 0);
    }
}

Answer CKpxEditorView::OnSetCursor(HWND, int hit) {
    POINT point;
    if (hit != HTCLIENT || !tool || !GetCursorPos(&point) || !ScreenToClient(*this, &point)) return {};
    return tool->OnSetCursor(point) ? Answer(1) : Answer();
}

void CKpxEditorView::updateCursor() {
    POINT point;
    // Windows asks for the cursor when the mouse moves. After a change of tools the pointer may
    // rest, so the question is sent by hand, but only if the pointer is over this view.
    if (GetCursorPos(&point) && WindowFromPoint(point) == *this)
        SendMessage(*this, WM_SETCURSOR, WPARAM(HWND(*this)), MAKELPARAM(HTCLIENT, WM_MOUSEMOVE));
}

// ---- keys -----------------------------------------------------------------------------------------------------------

bool CKpxEditorView::KeepsKey(int key, bool) const { return key == VK_RETURN && tool && tool->TakesEnter(); }

UINT CKpxEditorView::GetOpenStep() const { return tool ? tool->GetOpenStep() : 0; }
void CKpxEditorView::DropOpenStep() {
    // Tools drop their open step on Escape. A step other than 0 implies that there is a tool.
    if (GetOpenStep()) tool->OnKeyDown(VK_ESCAPE);
}

bool CKpxEditorView::carryOutStep() {
    const UINT command = GetOpenStep();
    if (command && host) PostMessage(host->HostWindow(), WM_COMMAND, command, 0);
    return command != 0;
}

void CKpxEditorView::OnKeyDown(int key) {
    // Enter isn't passed to the tool's OnKeyDown(): it only carries out an open step. The result
    // stays readable through IsKeyConsumed() until the key is released.
    keyConsumed = key == VK_RETURN ? KeepsKey(key, true) && carryOutStep() : tool && tool->OnKeyDown(key);
}

// The editor window gets the keys and passes them on to the view.
Answer CKpxEditorView::OnSetFocus() {
    if (!host) return {};
    SetFocus(host->HostWindow());
    return 0;
}
