/*
 * Leads the messages of a window to the editor of the document and decides when the editing ends.
 * startEditing() ends earlier editing, installs the editor and starts its timer for blinking.
 * Process() notes the state of the mouse, calls the editor and stops the editing if the editor
 * refuses a press or is over. stopEditing() releases the mouse while the editor is still
 * installed, so that a drag can be dropped, and only then removes and finishes the editor.
 */
#include "v3_engine/editing/edit_input.h"

#include "platform/windows/messages.h"

namespace {
constexpr uintptr_t blinkTimer = 0x3E01;
constexpr UINT blinkTime = 500; // milliseconds

bool isDown(int key) { return GetKeyState(key) < 0; }

// Restores the former value instead of clearing the flag, since calls can be nested: releasing the
// mouse sends a message while another is being processed.
struct Busy {
    explicit Busy(bool& flag)
        : flag(flag)
        , before(std::exchange(flag, true)) {}
    ~Busy() { flag = before; }
    Busy(const Busy&) = delete;
    bool& flag;
    const bool before;
};
} // namespace

void startEditing(CV3DocData& document, std::shared_ptr<V3Editor> editor) {
    // Must come before SetTimer(), since it kills the timer with the same number, perhaps in the
    // same window.
    stopEditing(document);
    document.editor = std::move(editor);
    if (!document.editor) return;
    SetTimer(document.editor->view.GetWindow(), blinkTimer, blinkTime);
    document.editor->Start();
    document.ShowMarks();
}

void stopEditing(CV3DocData& document) {
    // Cancels a drag. The release of the button that follows is ignored.
    if (document.editor && GetCapture() == document.editor->view.GetWindow()) ReleaseCapture();
    // Removed before Finish(), so that a nested call finds no editor and returns.
    const std::shared_ptr<V3Editor> ending = std::exchange(document.editor, nullptr);
    if (!ending) return;
    KillTimer(ending->view.GetWindow(), blinkTimer);
    if (!ending->IsOver()) ending->Finish();
    document.selection.edited = CV3Selection::Edited::nothing;
    document.selection.draggedFrame.reset();
    document.ShowMarks();
}

void V3Editor::OnPageRemoving(CV3PageNode& page) {
    // This object may be destroyed now.
    if (document.editor.get() == this && view.GetPage().get() == &page) stopEditing(document);
}

bool V3EditInput::press(V3Editor& editor, bool isDouble) {
    if (!(isDouble ? editor.DoublePress(mouse) : editor.Press(mouse))) {
        // The editing ends, and false lets the window handle the same press as usual.
        stopEditing(document);
        return false;
    }
    isPressed = true;
    SetCapture(view.GetWindow());
    return true;
}

// Resets isPressed before ReleaseCapture(), since that sends WM_CAPTURECHANGED, which calls this again.
void V3EditInput::letGo(V3Editor& editor, bool isDropped) {
    if (!std::exchange(isPressed, false)) return;
    if (GetCapture() == view.GetWindow()) ReleaseCapture();
    isDropped ? editor.Drop() : editor.Release(mouse);
}

bool V3EditInput::Process(const MSG& message) {
    const Busy busy(isBusy);
    return process(message);
}

void V3EditInput::OnViewMoved() {
    const std::shared_ptr<V3Editor> editor = document.editor;
    if (!editor || &editor->view != &view) return;
    editor->OnViewMoved();
    // During a message, the editor may have scrolled the view itself and gets no further Move().
    if (!isPressed || isBusy) return;
    // The pointer rests on the same pixel, which now shows another point of the document.
    mouse.point = view.GetMapper().DeviceToDocPoint(mouse.pixel);
    const Busy busy(isBusy);
    editor->Move(mouse);
}

bool V3EditInput::process(const MSG& message) {
    // Keeps the editor alive, since the editing may end meanwhile.
    const std::shared_ptr<V3Editor> editor = document.editor;
    // Also forgets a press whose editor is gone.
    if (!editor) return isPressed = false;
    if (&editor->view != &view) {
        // A press in another view ends the editing; other messages there don't affect it.
        if (message.message == WM_LBUTTONDOWN) stopEditing(document);
        return false;
    }
    // These messages, from moving to pressing the right button, carry a position. The others keep
    // the last one.
    if (message.message >= WM_MOUSEMOVE && message.message <= WM_RBUTTONDOWN)
        mouse = {{GET_X_LPARAM(message.lParam), GET_Y_LPARAM(message.lParam)},
                 {},
                 bool(message.wParam & MK_SHIFT),
                 bool(message.wParam & MK_CONTROL)};
    else if (message.message == WM_KEYDOWN || message.message == WM_KEYUP)
        mouse.shift = isDown(VK_SHIFT), mouse.control = isDown(VK_CONTROL);
    mouse.point = view.GetMapper().DeviceToDocPoint(mouse.pixel); // the page may have been scrolled
    bool isUsed = true;
    switch (message.message) {
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK: isUsed = press(*editor, message.message == WM_LBUTTONDBLCLK); break;
    case WM_MOUSEMOVE:
        editor->Move(mouse);
        // Without a press the editor hears of the move too, but the window may still use it.
        isUsed = isPressed;
        break;
    case WM_LBUTTONUP:
        // Read before letGo() resets it. After a cancelled drag it is false, so the release is
        // left to the window.
        isUsed = isPressed;
        letGo(*editor, false);
        break;
    case WM_RBUTTONDOWN:
        if (!isPressed) editor->PressForMenu(mouse);
        isUsed = false;
        break;
    case WM_CAPTURECHANGED: letGo(*editor, true); break;
    case WM_SETCURSOR:
        if ((message.lParam & 0xFFFF) != HTCLIENT) return false;
        SetCursor(LoadCursor(editor->GetCursor(mouse)));
        break;
    case WM_KEYDOWN:
        // Nothing has moved, but the keys may change the effect of the drag, so the editor gets
        // the same position again.
        if (message.wParam == VK_SHIFT || message.wParam == VK_CONTROL)
            editor->Move(mouse);
        else if (message.wParam == VK_ESCAPE && isPressed)
            letGo(*editor, true);
        else
            isUsed = editor->Key(message.wParam, mouse.shift, mouse.control);
        // Escape works in stages: it cancels a drag, else the editor may use it, and if it
        // doesn't, the editing ends.
        if (!isUsed && message.wParam == VK_ESCAPE) {
            stopEditing(document);
            return true;
        }
        break;
    case WM_KEYUP:
        isUsed = message.wParam == VK_SHIFT || message.wParam == VK_CONTROL;
        if (isUsed) editor->Move(mouse);
        break;
    case WM_CHAR:
        isUsed = editor->TakesLetters();
        if (isUsed) editor->Letter(char32_t(message.wParam));
        break;
    case WM_TIMER:
        isUsed = message.wParam == blinkTimer;
        if (isUsed) editor->Blink();
        break;
    default: return false;
    }
    // The call may have ended the editing or started another editor, which must not be stopped
    // here.
    if (document.editor == editor && editor->IsOver()) stopEditing(document);
    return isUsed;
}
