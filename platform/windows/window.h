// Windows form a tree, and each has a window procedure. All windows inside of a top-level draw into one pixel buffer
// that exists as long as it does and can be drawn into and read at any time, not only during a paint message. Windows
// belong to the main thread; other threads may draw into them.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "platform/base/types.h"
#include "platform/windows/messages.h"

#pragma GCC visibility push(default)

// ---- classes and windows ----------------------------------------------------------------------------------------

using WNDPROC = LRESULT (*)(HWND, UINT, WPARAM, LPARAM);

enum ClassStyle : UINT {
    CS_VREDRAW = 1,
    CS_HREDRAW = 2,
    CS_DBLCLKS = 8,
    CS_OWNDC = 0x20,
    CS_GLOBALCLASS = 0x4000,
    CS_TIP = 0x10000 // for tooltips: always on top, and never gets the focus or the pointer
};

struct WNDCLASS {
    UINT style = 0;
    WNDPROC lpfnWndProc = nullptr;
    HCURSOR hCursor = nullptr;
    HBRUSH hbrBackground = nullptr; // null: the background isn't erased automatically
    std::string lpszClassName;
};
bool RegisterClass(const WNDCLASS& windowClass); // names ignore case
bool GetClassInfo(std::string_view name, WNDCLASS* out);

enum WindowStyle : DWORD {
    WS_OVERLAPPED = 0,
    WS_TABSTOP = 0x00010000,
    WS_GROUP = 0x00020000,
    WS_MAXIMIZEBOX = 0x00010000,
    WS_MINIMIZEBOX = 0x00020000,
    WS_THICKFRAME = 0x00040000,
    WS_SYSMENU = 0x00080000,
    WS_HSCROLL = 0x00100000,
    WS_VSCROLL = 0x00200000,
    WS_DLGFRAME = 0x00400000,
    WS_BORDER = 0x00800000,
    WS_CAPTION = 0x00C00000,
    WS_OVERLAPPEDWINDOW = 0x00CF0000, // all styles of a main window
    WS_MAXIMIZE = 0x01000000,
    WS_CLIPCHILDREN = 0x02000000,
    WS_CLIPSIBLINGS = 0x04000000,
    WS_DISABLED = 0x08000000,
    WS_VISIBLE = 0x10000000,
    WS_MINIMIZE = 0x20000000,
    WS_CHILD = 0x40000000,
    WS_POPUP = 0x80000000
};
enum WindowExStyle : DWORD {
    WS_EX_DLGMODALFRAME = 1,
    WS_EX_TOPMOST = 8,
    WS_EX_ACCEPTFILES = 0x10,
    WS_EX_TRANSPARENT = 0x20,
    WS_EX_TOOLWINDOW = 0x80,
    WS_EX_CLIENTEDGE = 0x200,
    WS_EX_CONTROLPARENT = 0x10000,
    WS_EX_NOACTIVATE = 0x08000000
};

struct CREATESTRUCT { // lParam of WM_NCCREATE and WM_CREATE
    void* lpCreateParams = nullptr;
    HWND hwndParent = nullptr;
    int x = 0, y = 0, cx = 0, cy = 0;
    DWORD style = 0, dwExStyle = 0;
    std::string_view lpszName, lpszClass;
    uintptr_t id = 0;
};

constexpr int CW_USEDEFAULT = int(0x80000000);
// For a child window, `parent` contains it. For a top-level, it is the owner: the new window stays above it and is
// destroyed with it.
HWND CreateWindowEx(DWORD exStyle, std::string_view className, std::string_view text, DWORD style, int x, int y,
                    int width, int height, HWND parent, uintptr_t id, void* createParam);
bool DestroyWindow(HWND window); // the window gets WM_DESTROY before its children are destroyed
LRESULT DefWindowProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT CallWindowProc(WNDPROC procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam);

enum WindowLong : int {
    GWL_STYLE = -16,
    GWL_EXSTYLE = -20,
    GWL_ID = -12,
    GWL_USERDATA = -21,
    GWL_WNDPROC = -4,
    DWL_MSGRESULT = 0
};
intptr_t GetWindowLong(HWND window, int index);
intptr_t SetWindowLong(HWND window, int index, intptr_t value); // returns the previous value
bool SetProp(HWND window, std::string_view name, void* value);
void* GetProp(HWND window, std::string_view name);

// ---- the tree ---------------------------------------------------------------------------------------------------

bool IsWindow(HWND window);
bool IsChild(HWND parent, HWND window);
HWND GetParent(HWND window); // for a top-level: its owner
HWND SetParent(HWND window, HWND parent);
HWND GetTopLevel(HWND window);
enum : UINT { GW_HWNDFIRST = 0, GW_HWNDLAST, GW_HWNDNEXT, GW_HWNDPREV, GW_OWNER, GW_CHILD };
HWND GetWindow(HWND window, UINT relation);                                // siblings are ordered from top to bottom
void EnumChildWindows(HWND parent, const std::function<bool(HWND)>& each); // all descendants
std::string GetClassName(HWND window);
std::string GetWindowText(HWND window);
bool SetWindowText(HWND window, std::string_view text);

// ---- place and state --------------------------------------------------------------------------------------------

bool GetWindowRect(HWND window, RECT* rect); // in screen coordinates
bool GetClientRect(HWND window, RECT* rect);
inline RECT GetWindowRect(HWND window) { // empty if there is no such window, like the next one
    RECT rect;
    GetWindowRect(window, &rect);
    return rect;
}
inline RECT GetClientRect(HWND window) {
    RECT rect;
    GetClientRect(window, &rect);
    return rect;
}
bool ClientToScreen(HWND window, POINT* point);
bool ScreenToClient(HWND window, POINT* point);
bool MapWindowPoints(HWND from, HWND to, POINT* points, size_t count); // null: screen coordinates
enum : UINT {
    SWP_NOSIZE = 1,
    SWP_NOMOVE = 2,
    SWP_NOZORDER = 4,
    SWP_NOREDRAW = 8,
    SWP_NOACTIVATE = 0x10,
    SWP_FRAMECHANGED = 0x20,
    SWP_SHOWWINDOW = 0x40,
    SWP_HIDEWINDOW = 0x80,
    SWP_NOCOPYBITS = 0x100
};
extern const HWND HWND_TOP, HWND_BOTTOM, HWND_TOPMOST, HWND_NOTOPMOST;
struct WINDOWPOS {
    HWND hwnd = nullptr, hwndInsertAfter = nullptr;
    int x = 0, y = 0, cx = 0, cy = 0;
    UINT flags = 0;
};
bool SetWindowPos(HWND window, HWND insertAfter, int x, int y, int width, int height, UINT flags);
bool MoveWindow(HWND window, int x, int y, int width, int height, bool repaint);
using HDWP = struct HdwpTag*;
HDWP BeginDeferWindowPos(int count); // moves several windows and repaints once
HDWP DeferWindowPos(HDWP moves, HWND window, HWND insertAfter, int x, int y, int width, int height, UINT flags);
bool EndDeferWindowPos(HDWP moves);
enum ShowCommand : int {
    SW_HIDE = 0,
    SW_SHOWNORMAL = 1,
    SW_SHOWMINIMIZED = 2,
    SW_SHOWMAXIMIZED = 3,
    SW_SHOWNOACTIVATE = 4,
    SW_SHOW = 5,
    SW_MINIMIZE = 6,
    SW_SHOWNA = 8,
    SW_RESTORE = 9
};
bool ShowWindow(HWND window, int command); // returns whether it was visible before
bool IsWindowVisible(HWND window);         // whether it and all its parents are visible
bool IsIconic(HWND window);
bool IsZoomed(HWND window);
bool EnableWindow(HWND window, bool enable); // returns whether it was disabled before
bool IsWindowEnabled(HWND window);
struct WINDOWPLACEMENT {
    int showCmd = SW_SHOWNORMAL;
    POINT ptMinPosition, ptMaxPosition;
    RECT rcNormalPosition;
};
bool GetWindowPlacement(HWND window, WINDOWPLACEMENT* placement);
bool SetWindowPlacement(HWND window, const WINDOWPLACEMENT& placement);
bool SetFullScreen(HWND window, bool on);
struct MINMAXINFO { // lParam of WM_GETMINMAXINFO
    POINT ptMaxSize, ptMaxPosition, ptMinTrackSize, ptMaxTrackSize;
};
struct NCCALCSIZE_PARAMS { // lParam of WM_NCCALCSIZE: converts the window's rectangle to that of its client area
    RECT rgrc[3];
};
// Lets the window manager move the window with the pointer. To be called when the pointer has moved some pixels after
// the press.
bool StartWindowMove(HWND window);
bool StartWindowSize(HWND window, int hitTest);

// ---- input ------------------------------------------------------------------------------------------------------

HWND SetFocus(HWND window); // returns the window that had the focus
HWND GetFocus();
HWND GetActiveWindow();
HWND SetActiveWindow(HWND window);
bool SetForegroundWindow(HWND window);
HWND GetForegroundWindow(); // null if another program is in front
HWND SetCapture(HWND window);
bool ReleaseCapture();
HWND GetCapture();
HWND WindowFromPoint(POINT screenPoint);
int GetKeyState(int key);      // the state at the time of the last message: negative = pressed, bit 0 = toggled
int GetAsyncKeyState(int key); // the current state: negative = pressed
bool GetCursorPos(POINT* point);
bool SetCursorPos(int x, int y);
bool DragDetect(HWND window, POINT screenPoint); // true: the pointer was moved before the button was released

enum class StockCursor {
    Arrow,
    IBeam,
    Wait,
    Cross,
    SizeAll,
    SizeNWSE,
    SizeNESW,
    SizeWE,
    SizeNS,
    No,
    Hand,
    Help,
    AppStarting
};
HCURSOR LoadCursor(StockCursor cursor);
HCURSOR CreateCursor(HBITMAP colorWithAlpha, POINT hotSpot);
HCURSOR SetCursor(HCURSOR cursor); // null hides the pointer
int ShowCursor(bool show);         // increases or decreases a counter; the pointer is visible if it is at least 0

// ---- messages ---------------------------------------------------------------------------------------------------

bool GetMessage(MSG* message, HWND window = nullptr, UINT first = 0, UINT last = 0); // returns false for WM_QUIT
enum : UINT { PM_NOREMOVE = 0, PM_REMOVE = 1 };
bool PeekMessage(MSG* message, HWND window, UINT first, UINT last, UINT remove);
bool TranslateMessage(const MSG& message);
LRESULT DispatchMessage(const MSG& message);
LRESULT SendMessage(HWND window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0);
bool PostMessage(HWND window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0); // may be called from any thread
void PostQuitMessage(int code);
uint32_t GetMessageTime();
UINT RegisterWindowMessage(std::string_view name);
uintptr_t SetTimer(HWND window, uintptr_t id, UINT milliseconds); // an existing timer with this id is replaced
bool KillTimer(HWND window, uintptr_t id);

// Called on the main thread whenever a message loop has no messages, also in dialogs, menus and drags. It returns true
// while there is more to do.
using IdleHook = std::function<bool(int count)>;
void SetIdleHook(IdleHook hook);
bool RunIdleHook(int count);

// Hooks get messages before the window does: all that a message loop takes or peeks at, or all that are sent.
using HHOOK = struct HhookTag*;
using MessageHook = std::function<void(MSG&, bool removed)>;
using CallHook = std::function<void(HWND, UINT, WPARAM, LPARAM)>;
HHOOK SetGetMessageHook(MessageHook hook);
HHOOK SetCallWindowHook(CallHook hook);
bool UnhookWindowsHook(HHOOK hook);

// ---- painting ---------------------------------------------------------------------------------------------------

struct PAINTSTRUCT {
    HDC hdc = nullptr;
    RECT rcPaint;
};
HDC BeginPaint(HWND window, PAINTSTRUCT* paint); // the context is clipped to the invalid area
bool EndPaint(HWND window, const PAINTSTRUCT& paint);
HDC GetDC(HWND window);       // what is drawn appears on the screen immediately; null: a context for measuring
HDC GetWindowDC(HWND window); // includes the frame around the client area
int ReleaseDC(HWND window, HDC dc);
bool InvalidateRect(HWND window, const RECT* rect = nullptr, bool erase = true);
bool ValidateRect(HWND window, const RECT* rect = nullptr);
int GetUpdateRgn(HWND window, HRGN region);
bool UpdateWindow(HWND window);   // sends pending paint messages immediately
void WaitUntilShown(HWND window); // paints the top-level window and waits briefly until the desktop displays it
// The same for windows that a closed dialog has uncovered; to be called before work that blocks the program.
void WaitUntilUncovered(HWND window);
bool RedrawWindow(HWND window, const RECT* rect, bool children, bool now);
bool SetWindowRgn(HWND window, HRGN region); // takes the ownership of the region
// Moves the pixels. Only the uncovered strip becomes invalid; it is returned in `region` and `bared`.
int ScrollWindowEx(HWND window, int dx, int dy, const RECT* scroll, const RECT* clip, HRGN region, RECT* bared,
                   bool children);

// ---- scroll bars of a window ------------------------------------------------------------------------------------

struct SCROLLINFO {
    UINT fMask = 0;
    int nMin = 0, nMax = 0;
    int nPage = 0, nPos = 0, nTrackPos = 0;
};
enum : UINT { SIF_RANGE = 1, SIF_PAGE = 2, SIF_POS = 4, SIF_DISABLENOSCROLL = 8, SIF_TRACKPOS = 16, SIF_ALL = 23 };
enum : int { SB_HORZ = 0, SB_VERT = 1, SB_CTL = 2 };
// Returns the position, which is limited to the range.
int SetScrollInfo(HWND window, int bar, const SCROLLINFO& info, bool redraw);
bool GetScrollInfo(HWND window, int bar, SCROLLINFO* info);
int SetScrollPos(HWND window, int bar, int position, bool redraw);
int GetScrollPos(HWND window, int bar);
// Rarely needed, since a window's scroll bar appears and disappears with its range.
bool ShowScrollBar(HWND window, int bar, bool show);

// ---- measures ---------------------------------------------------------------------------------------------------

enum SystemMetric : int {
    SM_CXSCREEN = 0,
    SM_CYSCREEN = 1,
    SM_CXVSCROLL = 2,
    SM_CYHSCROLL = 3,
    SM_CYCAPTION = 4,
    SM_CXBORDER = 5,
    SM_CYBORDER = 6,
    SM_CXICON = 11,
    SM_CYICON = 12,
    SM_CXCURSOR = 13,
    SM_CYCURSOR = 14,
    SM_CXFULLSCREEN = 16,
    SM_CYFULLSCREEN = 17,
    SM_CYVSCROLL = 20,
    SM_CXHSCROLL = 21,
    SM_CXMIN = 28,
    SM_CYMIN = 29,
    SM_CXFRAME = 32,
    SM_CYFRAME = 33,
    SM_CXDOUBLECLK = 36,
    SM_CYDOUBLECLK = 37,
    SM_CXEDGE = 45,
    SM_CYEDGE = 46,
    SM_CXSMICON = 49,
    SM_CYSMICON = 50,
    SM_CXDRAG = 68,
    SM_CYDRAG = 69,
    SM_CXMENUCHECK = 71,
    SM_CYMENUCHECK = 72
};
int GetSystemMetrics(int metric); // returns 0 for system frames and captions, since the suite draws its own
RECT GetWorkArea(HWND near = nullptr);
UINT GetDoubleClickTime();
void MessageBeep();

#pragma GCC visibility pop
