// Windows: a tree of them, each with a procedure. All windows of one top-level draw into one lasting buffer, which can
// be drawn into and read back at any time, also outside a paint. Windows belong to the main thread; others may draw
// into them.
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
    CS_TIP = 0x10000 // its windows lie above all others and never take the focus or the pointer
};

struct WNDCLASS {
    UINT style = 0;
    WNDPROC lpfnWndProc = nullptr;
    HCURSOR hCursor = nullptr;
    HBRUSH hbrBackground = nullptr; // null: the window erases itself
    std::string lpszClassName;
};
bool RegisterClass(const WNDCLASS& windowClass); // names without regard to case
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
    WS_OVERLAPPEDWINDOW = 0x00CF0000, // all that a main window has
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
// For a child the parent contains it; for others it is the owner: above it and closed with it.
HWND CreateWindowEx(DWORD exStyle, std::string_view className, std::string_view text, DWORD style, int x, int y,
                    int width, int height, HWND parent, uintptr_t id, void* createParam);
bool DestroyWindow(HWND window); // the parent hears WM_DESTROY before its children die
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
intptr_t SetWindowLong(HWND window, int index, intptr_t value); // gives the old value
bool SetProp(HWND window, std::string_view name, void* value);
void* GetProp(HWND window, std::string_view name);

// ---- the tree ---------------------------------------------------------------------------------------------------

bool IsWindow(HWND window);
bool IsChild(HWND parent, HWND window);
HWND GetParent(HWND window); // of a top-level: its owner
HWND SetParent(HWND window, HWND parent);
HWND GetTopLevel(HWND window);
enum : UINT { GW_HWNDFIRST = 0, GW_HWNDLAST, GW_HWNDNEXT, GW_HWNDPREV, GW_OWNER, GW_CHILD };
HWND GetWindow(HWND window, UINT relation); // siblings from the top of the pile downwards
void EnumChildWindows(HWND parent, const std::function<bool(HWND)>& each); // all descendants
std::string GetClassName(HWND window);
std::string GetWindowText(HWND window);
bool SetWindowText(HWND window, std::string_view text);

// ---- place and state --------------------------------------------------------------------------------------------

bool GetWindowRect(HWND window, RECT* rect); // on the screen
bool GetClientRect(HWND window, RECT* rect);
inline RECT GetWindowRect(HWND window) { // empty for no window, as the next one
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
bool MapWindowPoints(HWND from, HWND to, POINT* points, size_t count); // null: the screen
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
HDWP BeginDeferWindowPos(int count); // many moves, one repaint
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
bool ShowWindow(HWND window, int command); // true: it was visible before
bool IsWindowVisible(HWND window);         // with all its parents
bool IsIconic(HWND window);
bool IsZoomed(HWND window);
bool EnableWindow(HWND window, bool enable); // true: it was disabled before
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
struct NCCALCSIZE_PARAMS { // lParam of WM_NCCALCSIZE: window rectangle in, client rectangle out
    RECT rgrc[3];
};
// Hands a drag of the frame to the window manager; call it once some pixels after the press.
bool StartWindowMove(HWND window);
bool StartWindowSize(HWND window, int hitTest);

// ---- input ------------------------------------------------------------------------------------------------------

HWND SetFocus(HWND window); // gives the one that lost it
HWND GetFocus();
HWND GetActiveWindow();
HWND SetActiveWindow(HWND window);
bool SetForegroundWindow(HWND window);
HWND GetForegroundWindow(); // null when another program is in front
HWND SetCapture(HWND window);
bool ReleaseCapture();
HWND GetCapture();
HWND WindowFromPoint(POINT screenPoint);
int GetKeyState(int key);      // negative: down at the time of the last message; bit 0: toggled
int GetAsyncKeyState(int key); // negative: down now
bool GetCursorPos(POINT* point);
bool SetCursorPos(int x, int y);
bool DragDetect(HWND window, POINT screenPoint); // true: moved with the button down before it was released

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
HCURSOR SetCursor(HCURSOR cursor); // null hides it
int ShowCursor(bool show);         // a counter; visible from 0 on

// ---- messages ---------------------------------------------------------------------------------------------------

bool GetMessage(MSG* message, HWND window = nullptr, UINT first = 0, UINT last = 0); // false: WM_QUIT
enum : UINT { PM_NOREMOVE = 0, PM_REMOVE = 1 };
bool PeekMessage(MSG* message, HWND window, UINT first, UINT last, UINT remove);
bool TranslateMessage(const MSG& message);
LRESULT DispatchMessage(const MSG& message);
LRESULT SendMessage(HWND window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0);
bool PostMessage(HWND window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0); // from any thread
void PostQuitMessage(int code);
uint32_t GetMessageTime();
UINT RegisterWindowMessage(std::string_view name);
uintptr_t SetTimer(HWND window, uintptr_t id, UINT milliseconds); // setting it again replaces it
bool KillTimer(HWND window, uintptr_t id);

// Runs on the main thread whenever a message loop has nothing to do, also in dialogs, menus and drags. It answers true
// while it has more to do.
using IdleHook = std::function<bool(int count)>;
void SetIdleHook(IdleHook hook);
bool RunIdleHook(int count);

// Hooks see messages before their window: all that a loop takes or looks at, and all that are sent.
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
HDC BeginPaint(HWND window, PAINTSTRUCT* paint); // clipped to what needs painting
bool EndPaint(HWND window, const PAINTSTRUCT& paint);
HDC GetDC(HWND window);       // what is drawn reaches the screen at once; null: the screen's measures
HDC GetWindowDC(HWND window); // with the frame around the client area
int ReleaseDC(HWND window, HDC dc);
bool InvalidateRect(HWND window, const RECT* rect = nullptr, bool erase = true);
bool ValidateRect(HWND window, const RECT* rect = nullptr);
int GetUpdateRgn(HWND window, HRGN region);
bool UpdateWindow(HWND window);       // paints now what needs it
void WaitUntilShown(HWND window);     // paints its top-level and gives the desktop a moment to put that on the screen
void WaitUntilUncovered(HWND window); // the same, for what a dialog has just covered: before work that holds all up
bool RedrawWindow(HWND window, const RECT* rect, bool children, bool now);
bool SetWindowRgn(HWND window, HRGN region); // takes the region
// Moves pixels; only the bared strip becomes invalid (and is told in region).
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
int SetScrollInfo(HWND window, int bar, const SCROLLINFO& info, bool redraw); // gives the clamped position
bool GetScrollInfo(HWND window, int bar, SCROLLINFO* info);
int SetScrollPos(HWND window, int bar, int position, bool redraw);
int GetScrollPos(HWND window, int bar);
bool ShowScrollBar(HWND window, int bar, bool show); // setting a range shows and hides a window's bar by itself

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
int GetSystemMetrics(int metric); // frames and captions of the system are 0: the suite draws its own
RECT GetWorkArea(HWND near = nullptr);
UINT GetDoubleClickTime();
void MessageBeep();

#pragma GCC visibility pop
