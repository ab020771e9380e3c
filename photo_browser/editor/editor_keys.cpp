// Handles keys that aren't shortcuts: the view's tool may use them; otherwise they scroll the picture.
#include <algorithm>
#include <string_view>

#include "photo_browser/docking/gallery.h"
#include "photo_browser/editor/editor_wnd.h"

namespace {
struct ScrollKey {
    int key;
    UINT message;
    int line, page; // the same codes scroll horizontally
};
constexpr ScrollKey scrollKeys[] = {
    {VK_LEFT, WM_HSCROLL, SB_LINEUP, SB_PAGEUP},
    {VK_RIGHT, WM_HSCROLL, SB_LINEDOWN, SB_PAGEDOWN},
    {VK_UP, WM_VSCROLL, SB_LINEUP, SB_PAGEUP},
    {VK_DOWN, WM_VSCROLL, SB_LINEDOWN, SB_PAGEDOWN},
};
bool isControlDown() { return GetKeyState(VK_CONTROL) < 0; }
bool isModifierDown() { return isControlDown() || GetKeyState(VK_MENU) < 0 || GetKeyState(VK_SHIFT) < 0; }
} // namespace

// Held keys repeat faster than photographs can be read. If further repeats wait, this one is left out; otherwise the
// pictures would run on after the key is let go.
static bool isOvertaken(const MSG& message) {
    const bool isStep = message.wParam == VK_NEXT || message.wParam == VK_PRIOR;
    MSG next;
    return isStep && IsRepeat(message) && PeekMessage(&next, message.hwnd, WM_KEYDOWN, WM_KEYDOWN, PM_NOREMOVE) &&
           next.wParam == message.wParam;
}

// Held keys go on stepping through pictures, zooming and scrolling. With these keys, one command too many would leave
// the editor or change the picture again. In a text, Enter begins new lines.
static bool actsOnce(int key, const CKpxEditorView* view) {
    if (key == VK_RETURN) return !view || !view->IsEditingText();
    return key == VK_ESCAPE || (isControlDown() && key >= 'A' && key <= 'Z');
}

// Whether a control of the bar needs the key. An open list needs all keys. Otherwise, Control with a letter is a
// shortcut there, too, unless it edits the typed text.
static bool isForBar(const CEditorReBar& bar, int key) {
    constexpr std::string_view editingLetters = "ACVXZ";
    const bool isCommand =
        isControlDown() && key >= 'A' && key <= 'Z' && editingLetters.find(char(key)) == std::string_view::npos;
    return bar.HasControlFocus() && (!isCommand || bar.HasOpenList());
}

bool CEditorWnd::PreTranslateMessage(MSG& message) {
    const int key = int(message.wParam);
    // The field for the text size applies its number when it loses the focus, so the old one is shown again before.
    if (message.message == WM_KEYDOWN && key == VK_ESCAPE && rebar.HasControlFocus()) {
        ShowTextLook();
        FocusPicture();
        return true;
    }
    const CKpxEditorView* const view = GetView();
    const bool goesToBar = isForBar(rebar, key);
    if (!goesToBar && IsRepeat(message) && actsOnce(key, view)) return true;
    const bool isKept = goesToBar || (view && view->KeepsKey(key, !isModifierDown()));
    if (!isKept && (isOvertaken(message) || shortcuts.Translate(*this, message, HeldKey::Repeats))) return true;
    return DocumentWindow::PreTranslateMessage(message);
}

bool CEditorWnd::offer(UINT message, int key, LPARAM details) {
    if (!GetView()) return false;
    SendMessage(*GetView(), message, WPARAM(key), details);
    return !GetView() || GetView()->IsKeyConsumed(); // the command may have closed the document
}

// Activates another tool while the space bar is held. Key repetition calls this again.
void CEditorWnd::holdTool(int number) {
    const CKpxEditorView* const view = GetView();
    const int now = GetSelectedTool();
    if (toolBefore != NoTool || now == NoTool || now == number || view->IsEditingText() || GetCapture() == *view)
        return;
    if (SelectTool(number)) toolBefore = now;
}

void CEditorWnd::OnKeyDown(int key, LPARAM details) {
    if (key == VK_SPACE) holdTool(isControlDown() ? ZoomTool : HandTool);
    if (key == VK_F12 && isControlDown() && GetKeyState(VK_SHIFT) < 0 && GetKeyState(VK_MENU) < 0) return EditPages();
    if (offer(WM_KEYDOWN, key, details)) return;
    CKpxEditorView* const view = GetView();
    if (key == VK_ESCAPE && view && GetCapture() == *view) { // ends moving the picture
        ReleaseCapture();
        return view->EndScroll();
    }
    if (key == VK_ESCAPE && view && view->IsEmpty()) return StopReading();
    if (key == VK_ESCAPE && IsFullScreen()) return ToggleFullScreen();
    if (key == VK_ESCAPE && gallery() && !gallery()->IsDocked()) PostMessage(*gallery(), WM_CLOSE);
    const auto* scroll = std::ranges::find(scrollKeys, key, &ScrollKey::key);
    if (!view || scroll == std::end(scrollKeys)) return;
    for (const int code : {isControlDown() ? scroll->page : scroll->line, int(SB_ENDSCROLL)})
        PostMessage(*view, scroll->message, MAKEWPARAM(code, 0), 0);
}

void CEditorWnd::OnKeyUp(int key, LPARAM details) {
    if (key == VK_SPACE && toolBefore != NoTool) SelectTool(std::exchange(toolBefore, int(NoTool)));
    offer(WM_KEYUP, key, details);
}

void CEditorWnd::OnChar(char32_t character) {
    if (GetView()) SendMessage(*GetView(), WM_CHAR, character);
}
