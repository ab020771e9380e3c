// Handles mouse and keyboard input in a slide show.
#include <algorithm>
#include <array>
#include <vector>

#include "KPX5Res_slide_show_ids.h"
#include "photo_browser/slides/slide_show.h"
#include "photo_browser/viewer/viewer_parts.h"
#include "platform/classes/win_app.h"
#include "platform/windows/resources.h"

namespace {
constexpr UINT onlyOrder = SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE;

struct SlideKey {
    int key;
    SlideCommand command;
};
// Keys that aren't listed do nothing. VK_END goes to the last slide, while VK_ESCAPE carries
// SlideCommand::End, for which step() returns false, so that Navigate() calls end().
constexpr std::array slideKeys{
    SlideKey{VK_BACK, SlideCommand::Previous}, SlideKey{VK_PRIOR, SlideCommand::Previous},
    SlideKey{VK_LEFT, SlideCommand::Previous}, SlideKey{VK_UP, SlideCommand::Previous},
    SlideKey{VK_RETURN, SlideCommand::Next},   SlideKey{VK_NEXT, SlideCommand::Next},
    SlideKey{VK_RIGHT, SlideCommand::Next},    SlideKey{VK_DOWN, SlideCommand::Next},
    SlideKey{VK_HOME, SlideCommand::First},    SlideKey{VK_END, SlideCommand::Last},
    SlideKey{VK_PAUSE, SlideCommand::Pause},   SlideKey{VK_DELETE, SlideCommand::Delete},
    SlideKey{VK_SPACE, SlideCommand::Next},    SlideKey{VK_ESCAPE, SlideCommand::End},
};

struct SlideMenuItem {
    UINT id;
    SlideCommand command;
};
// TrackPopupMenu() only returns an id, so a menu entry needs a row here to have an effect.
constexpr std::array slideMenuItems{
    SlideMenuItem{KPX5Res_ids::NextSlide, SlideCommand::Next},
    SlideMenuItem{KPX5Res_ids::PreviousSlide, SlideCommand::Previous},
    SlideMenuItem{KPX5Res_ids::ShowSlideStrip, SlideCommand::Strip},
    SlideMenuItem{KPX5Res_ids::ShowSlideHeader, SlideCommand::Header},
    SlideMenuItem{KPX5Res_ids::ShowSlideFooter, SlideCommand::Footer},
    SlideMenuItem{KPX5Res_ids::PlaySlideNotes, SlideCommand::Sound},
    SlideMenuItem{KPX5Res_ids::DeleteSlide, SlideCommand::Delete},
    SlideMenuItem{KPX5Res_ids::EndSlideShow, SlideCommand::End},
};
} // namespace

Answer SlideShow::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    // Fulfils the done condition of the loop in Run(), so that the show also ends when its window
    // is closed from outside.
    case WM_DESTROY: end(); return {};
    case WM_SIZE: layOut(); return {};
    case WM_TIMER:
        if (wParam != ShowTimer) return {};
        onTick();
        return 0;
    case WM_MOUSEMOVE: pointer.Look(GetMessageTime()); return {};
    case WM_KEYDOWN: return onKey(int(wParam));
    // Clicks on a caption arrive here, too, because its OnNcHitTest() returns HTTRANSPARENT.
    case WM_LBUTTONDOWN: Navigate(SlideCommand::Next); return 0;
    // The cast restores the sign: a high word of 0xFF88 is -120, which goes on, and 120 goes back.
    // Each message moves by one slide, however large the value is.
    case WM_MOUSEWHEEL: Navigate(int16_t(HIWORD(wParam)) > 0 ? SlideCommand::Previous : SlideCommand::Next); return 0;
    case WM_CONTEXTMENU: return onContextMenu({GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)});
    // Takes back the HWND_NOTOPMOST of onFocusLost() when the user returns.
    case WM_SETFOCUS: SetWindowPos(viewer, HWND_TOPMOST, 0, 0, 0, 0, onlyOrder); return {};
    case WM_KILLFOCUS: onFocusLost(HWND(wParam)); return {};
    default: return {};
    }
}

Answer SlideShow::onKey(int key) {
    const auto found = std::ranges::find(slideKeys, key, &SlideKey::key);
    if (found != slideKeys.end()) Navigate(found->command);
    return {};
}

Answer SlideShow::onContextMenu(POINT screen) {
    pointer.Show();
    // The keyboard gives no position; both coordinates are -1 then. The menu opens at the mouse
    // pointer instead, even if right clicks are set to go back.
    const bool byKeyboard = screen == POINT{-1, -1};
    if (params.rightClickGoesBack && !byKeyboard) {
        Navigate(SlideCommand::Previous);
        return 0;
    }
    if (byKeyboard) GetCursorPos(&screen);
    const CMenu menu = LoadMenu(GetResourceModule(), KPX5Res_ids::SlideMenu);
    const HMENU shown = GetSubMenu(menu, 0);
    const auto check = [&](UINT id, bool on) { CheckMenuItem(shown, id, on ? MF_CHECKED : MF_UNCHECKED); };
    check(KPX5Res_ids::ShowSlideStrip, strip.IsShown());
    check(KPX5Res_ids::ShowSlideHeader, header.IsShown());
    check(KPX5Res_ids::ShowSlideFooter, footer.IsShown());
    check(KPX5Res_ids::PlaySlideNotes, hasSound);
    UINT chosen = 0;
    {
        // While the menu is open, onTick() doesn't advance. The end of this block resets
        // countedSince, so the slide gets its full time again.
        const Question question(*this);
        chosen =
            UINT(TrackPopupMenu(shown, TPM_RIGHTBUTTON | TPM_RETURNCMD | TPM_NONOTIFY, screen.x, screen.y, viewer));
    }
    const auto found = std::ranges::find(slideMenuItems, chosen, &SlideMenuItem::id);
    // The menu handles messages while it is open, so WM_DESTROY may have ended the show in the
    // meantime.
    if (found != slideMenuItems.end() && !isOver) Navigate(found->command);
    return 0;
}

// When another window is activated, the slide show is placed directly behind it, so that it becomes visible again when
// that window closes.
void SlideShow::onFocusLost(HWND other) {
    // For a child such as the strip, this is the viewer itself, so moving the focus within the
    // show changes nothing.
    const HWND front = other ? GetTopLevel(other) : nullptr;
    if (isOver || front == HWND(viewer)) return;
    // As a topmost window, the show would go on covering the window that gets the focus.
    SetWindowPos(viewer, HWND_NOTOPMOST, 0, 0, 0, 0, onlyOrder);
    if (front) {
        SetWindowPos(viewer, front, 0, 0, 0, 0, onlyOrder);
        return;
    }
    // The window of another program is unknown here. Instead, moves this program's windows to the bottom, with the
    // slide show on top of them.
    std::vector<HWND> lower{viewer};
    // Collects the windows from top to bottom before any is moved, since moving them would change
    // the order that this loop follows.
    for (HWND each = GetWindow(viewer, GW_HWNDFIRST); each; each = GetWindow(each, GW_HWNDNEXT))
        if (each != HWND(viewer) && IsWindowVisible(each)) lower.push_back(each);
    // Each window goes below the one before it: viewer, A, B end up in this order, with B at the
    // very bottom.
    for (const HWND each : lower)
        SetWindowPos(each, HWND_BOTTOM, 0, 0, 0, 0, onlyOrder);
    isLowered = true;
}

// If the desktop activates another window of this program, the focus is lost first, and onFocusLost() lowers that
// window, too. Without this, the slide show would cover the window that has the keys.
void SlideShow::raiseActiveWindow() {
    // Called at each tick. While no window here is active, isLowered stays set and the check is
    // repeated.
    const HWND active = isLowered ? GetActiveWindow() : nullptr;
    if (!active) return;
    isLowered = false;
    if (active == HWND(viewer)) return;
    SetWindowPos(active, HWND_TOP, 0, 0, 0, 0, onlyOrder);
    // With a window given, this only puts the show directly behind it and doesn't set isLowered
    // again.
    onFocusLost(active);
}
