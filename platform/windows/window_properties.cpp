// Queries about windows, and their simple properties.
#include "platform/graphics/objects.h"
#include "platform/windows/focus.h"
#include "platform/windows/input_queue.h"
#include "platform/windows/painting.h"
#include "platform/windows/window_contexts.h"
#include "platform/windows/window_place.h"

bool IsWindow(HWND window) { return findWindow(window) != nullptr; }

// A window doesn't count as its own child. The lock keeps the chain of parents stable during the
// walk.
bool IsChild(HWND parentHandle, HWND handle) {
    WindowPointer parent = findWindow(parentHandle), window = findWindow(handle);
    if (!parent || !window || parent == window) return false;
    std::lock_guard guard(WindowTree::instance().lock);
    return WindowTree::isAncestor(*parent, *window);
}

// For a top-level this is the owner, so a result doesn't prove that the window is a child.
HWND GetParent(HWND handle) {
    WindowPointer window = findWindow(handle);
    const Window* above = !window ? nullptr : window->parent ? window->parent : window->owner;
    return above ? above->handle : nullptr;
}

HWND GetTopLevel(HWND handle) {
    WindowPointer window = findWindow(handle);
    return window ? WindowTree::topLevel(*window).handle : nullptr;
}

HWND GetWindow(HWND handle, UINT relation) {
    WindowPointer window = findWindow(handle);
    if (!window) return nullptr;
    if (relation == GW_OWNER) return window->owner ? window->owner->handle : nullptr;
    // Both lists run from top to bottom, so the first entry is the topmost window and GW_HWNDNEXT
    // leads to the one below.
    const std::vector<WindowPointer>& row =
        relation == GW_CHILD ? window->children : WindowTree::instance().siblings(*window);
    if (row.empty()) return nullptr;
    if (relation == GW_CHILD || relation == GW_HWNDFIRST) return row.front()->handle;
    if (relation == GW_HWNDLAST) return row.back()->handle;
    size_t place = size_t(std::ranges::find(row, window) - row.begin());
    // Adding size_t(-1) steps back by one. From index 0 it wraps around to a huge number, which
    // the check below turns into null, just like the step past the end.
    place += relation == GW_HWNDNEXT ? 1 : size_t(-1);
    return place < row.size() ? row[place]->handle : nullptr;
}

void EnumChildWindows(HWND handle, const std::function<bool(HWND)>& each) {
    WindowPointer parent = findWindow(handle);
    if (!parent) return;
    std::vector<HWND> all; // copied first, since the callback may create and destroy windows
    WindowTree::forEachBelow(*parent, [&](Window& window) { all.push_back(window.handle); });
    for (HWND child : all)
        if (child != handle && IsWindow(child) && !each(child)) return;
}

std::string GetClassName(HWND handle) {
    WindowPointer window = findWindow(handle);
    return window ? window->windowClass->lpszClassName : std::string();
}

// Asks the window procedure, so controls can supply their own text. The length + 1 includes the
// terminating zero, for which a string has room after its characters. If fewer characters arrive
// than announced, say 3 instead of 5, the text is cut to 3.
std::string GetWindowText(HWND handle) {
    size_t length = size_t(SendMessage(handle, WM_GETTEXTLENGTH));
    std::string text(length, 0);
    size_t copied = size_t(SendMessage(handle, WM_GETTEXT, length + 1, LPARAM(text.data())));
    text.resize(std::min(copied, length));
    return text;
}

bool SetWindowText(HWND window, std::string_view text) {
    // LPARAM points to the string_view itself, not to characters. A procedure that handles
    // WM_SETTEXT must read it that way.
    return SendMessage(window, WM_SETTEXT, 0, LPARAM(&text)) != 0;
}

// Returns 0 for an unknown window or index, which can't be told from a stored 0. IsIconic and
// IsZoomed thereby answer false for windows that don't exist.
intptr_t GetWindowLong(HWND handle, int index) {
    WindowPointer window = findWindow(handle);
    if (!window) return 0;
    switch (index) {
    case GWL_STYLE: return intptr_t(window->style);
    case GWL_EXSTYLE: return intptr_t(window->exStyle);
    case GWL_ID: return intptr_t(window->id);
    case GWL_USERDATA: return window->userData;
    case GWL_WNDPROC: return reinterpret_cast<intptr_t>(window->procedure);
    case DWL_MSGRESULT: return window->messageResult;
    }
    return 0;
}

// Only stores the value and returns the old one. Nothing is repainted, no message is sent and the
// desktop isn't told; a new frame takes effect through SetWindowPos with SWP_FRAMECHANGED.
intptr_t SetWindowLong(HWND handle, int index, intptr_t value) {
    WindowPointer window = findWindow(handle);
    intptr_t before = GetWindowLong(handle, index);
    if (!window) return 0;
    switch (index) {
    case GWL_STYLE: window->style = DWORD(value); break;
    case GWL_EXSTYLE: window->exStyle = DWORD(value); break;
    case GWL_ID: window->id = uintptr_t(value); break;
    case GWL_USERDATA: window->userData = value; break;
    case GWL_WNDPROC: window->procedure = reinterpret_cast<WNDPROC>(value); break;
    case DWL_MSGRESULT: window->messageResult = value; break;
    }
    return before;
}

bool SetProp(HWND handle, std::string_view name, void* value) {
    WindowPointer window = findWindow(handle);
    if (!window) return false;
    // A null value removes the entry, so null from GetProp means that there is none. The map
    // doesn't own the values; removing one frees nothing.
    if (value)
        window->properties.insert_or_assign(std::string(name), value);
    else if (auto found = window->properties.find(name); found != window->properties.end())
        window->properties.erase(found);
    return true;
}

void* GetProp(HWND handle, std::string_view name) {
    WindowPointer window = findWindow(handle);
    if (!window) return nullptr;
    auto found = window->properties.find(name);
    return found == window->properties.end() ? nullptr : found->second;
}

bool GetWindowRect(HWND handle, RECT* rect) {
    WindowPointer window = findWindow(handle);
    if (!window || !rect) return false;
    // The place of a child is relative to its parent, so only its size is used and the corner is
    // looked up on the screen.
    POINT corner = WindowTree::cornerOnScreen(*window);
    *rect = moved({0, 0, window->place.width(), window->place.height()}, corner.x, corner.y);
    return true;
}

bool GetClientRect(HWND handle, RECT* rect) {
    WindowPointer window = findWindow(handle);
    if (!window || !rect) return false;
    *rect = {0, 0, window->client.width(), window->client.height()};
    return true;
}

// A null window stands for the screen, with its origin at 0, 0. From a client area at 100, 50 to
// one at 30, 20, the point 5, 5 becomes 75, 35.
bool MapWindowPoints(HWND from, HWND to, POINT* points, size_t count) {
    WindowPointer source = findWindow(from), target = findWindow(to);
    if ((from && !source) || (to && !target) || !points) return false;
    POINT a = source ? WindowTree::clientOnScreen(*source) : POINT{};
    POINT b = target ? WindowTree::clientOnScreen(*target) : POINT{};
    for (size_t i = 0; i < count; ++i)
        points[i] = {points[i].x + a.x - b.x, points[i].y + a.y - b.y};
    return true;
}
// Null is refused here, because MapWindowPoints would take it for the screen and report success.
bool ClientToScreen(HWND window, POINT* point) { return window && MapWindowPoints(window, nullptr, point, 1); }
bool ScreenToClient(HWND window, POINT* point) { return window && MapWindowPoints(nullptr, window, point, 1); }

bool IsWindowVisible(HWND handle) {
    WindowPointer window = findWindow(handle);
    return window && WindowTree::shown(*window);
}
bool IsIconic(HWND window) { return GetWindowLong(window, GWL_STYLE) & WS_MINIMIZE; }
bool IsZoomed(HWND window) { return GetWindowLong(window, GWL_STYLE) & WS_MAXIMIZE; }

bool IsWindowEnabled(HWND handle) {
    WindowPointer window = findWindow(handle);
    return window && window->enabled();
}

bool EnableWindow(HWND handle, bool enable) {
    WindowPointer window = findWindow(handle);
    if (!window) return false;
    bool wasDisabled = !window->enabled();
    // The two differ exactly when nothing is to be done: a disabled window gives true against
    // false, an enabled one false against true.
    if (wasDisabled != enable) return wasDisabled;
    if (!enable) {
        // The window can end menus or dragging while it is still enabled. Afterwards it loses the
        // capture and, if it is a child, the focus.
        SendMessage(handle, WM_CANCELMODE);
        window->style |= WS_DISABLED;
        if (GetCapture() == handle) ReleaseCapture();
        if (window->parent && GetFocus() == handle) SetFocus(nullptr);
    } else
        window->style &= ~DWORD(WS_DISABLED);
    SendMessage(handle, WM_ENABLE, enable, 0);
    InputQueue::instance().refreshPointer();
    return wasDisabled;
}

HWND SetParent(HWND handle, HWND parentHandle) {
    WindowPointer window = findWindow(handle), parent = findWindow(parentHandle);
    // A window can't be moved into its own descendants, which would close the tree into a ring. A
    // null parentHandle is allowed and makes a top-level. Null is returned on failure, but also if
    // there was no parent or owner before.
    if (!window || (parentHandle && !parent) || (parent && WindowTree::isAncestor(*window, *parent))) return nullptr;
    HWND before = GetParent(handle);
    bool visible = window->visible();
    // changeParent needs a hidden window. SW_SHOWNA brings it back afterwards without activating
    // it.
    if (visible) ShowWindow(handle, SW_HIDE);
    changeParent(window, parent);
    if (visible) ShowWindow(handle, SW_SHOWNA);
    return before;
}

bool SetWindowRgn(HWND handle, HRGN region) {
    WindowPointer window = findWindow(handle);
    if (!window) return false;
    std::shared_ptr<Region> shape = regions().find(region);
    // The window gets a copy, and the handle is deleted below, so the caller must not use it after
    // success. If no region is found for the handle, the window becomes a whole rectangle again.
    changeShape(window, shape ? std::make_unique<Region>(*shape) : nullptr);
    if (region) DeleteObject(region);
    return true;
}
