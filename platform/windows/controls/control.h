// The base class of all controls. A control consists of its state, one function for each event, and painting.
//
//     class Progress : public Control { void paint(HDC dc, const RECT& area) override; ... };
//     registerControl<Progress>("Progress");
//
// All functions run on the main thread. The parent may destroy the control while it handles a notification. So
// afterwards check alive() before using any member.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "platform/windows/controls/control_styles.h"
#include "platform/windows/style.h"
#include "platform/windows/window.h"

class Control {
public:
    virtual ~Control() = default;
    // Overrides must call it for messages that they don't handle.
    virtual LRESULT message(UINT message, WPARAM wParam, LPARAM lParam);

    HWND window = nullptr;

protected:
    // ---- events; by default they do nothing, or leave the message to the default window procedure ----
    virtual void created(const CREATESTRUCT&) {}
    virtual void paint(HDC dc, const RECT& area) = 0; // the font is selected, and the background mode is transparent
    virtual void resized() {}
    virtual void textChanged() {}
    virtual void fontChanged() {}
    virtual void focusChanged(bool) {}
    virtual void pressed(POINT, unsigned keys, bool twice);
    virtual void moved(POINT, unsigned keys);
    virtual void released(POINT, unsigned keys);
    virtual void left() {} // the pointer has left the control
    virtual void captureLost() {}
    virtual bool keyDown(int) { return false; } // true: the key was handled
    virtual bool keyUp(int) { return false; }
    virtual bool character(char32_t) { return false; }
    virtual void timer(uintptr_t) {}
    virtual UINT dialogCode(const MSG*) const { return 0; }
    // True: there is no frame outside of the client area, whatever border the style requests.
    virtual bool drawsOwnFrame() const { return false; }

    // ---- helpers ----
    DWORD style() const { return DWORD(GetWindowLong(window, GWL_STYLE)); }
    bool hasStyle(DWORD bits) const { return (style() & bits) == bits; }
    int id() const { return int(GetWindowLong(window, GWL_ID)); }
    HWND parent() const { return GetParent(window); }
    bool enabled() const { return IsWindowEnabled(window); }
    bool focused() const { return GetFocus() == window; }
    bool alive() const { return IsWindow(window); }
    RECT client() const;
    HFONT font() const;
    std::string text() const { return GetWindowText(window); }
    void repaint(const RECT* rect = nullptr) const { InvalidateRect(window, rect); }
    // Messages that a control receives from windows inside of it and must pass on to its parent.
    static bool isFromChild(UINT message);
    LRESULT notify(int code) const;                // sends WM_COMMAND with the control's id and the code
    LRESULT notify(int code, NMHDR& header) const; // sends WM_NOTIFY with the record
    // Asks the parent for the background and text colours (WM_CTLCOLOR...), fills the area, and returns the text
    // colour.
    COLORREF fillGround(HDC dc, const RECT& area, UINT colorMessage, Color ground, Color text) const;
    LookState look() const;       // whether the control is hot, focused or disabled
    LookState buttonLook() const; // the same, but focused only while the keyboard is being used

    bool hot = false;
};

// ---- texts ------------------------------------------------------------------------------------------------------

SIZE textSize(HFONT font, std::string_view text); // of one line; null: the interface font
int textLineHeight(HFONT font);
std::string withoutPrefix(std::string_view text); // "&Save && close" gives "Save & close"
char32_t prefixLetter(std::string_view text);     // the underlined letter in folded case; 0 if there is none

// Focus frames of buttons and underlined letters appear when Tab, an arrow key or Alt is pressed, and disappear at a
// click.
void showFocus(bool on);
UINT prefixFormat(); // the flag for DrawText() that shows or hides underlined letters

// ---- registration -----------------------------------------------------------------------------------------------

LRESULT dispatchToControl(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                          std::shared_ptr<Control> (*create)());
bool registerControlClass(std::string_view className, WNDPROC procedure, StockCursor cursor, UINT classStyle);

template <typename Type>
LRESULT controlProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return dispatchToControl(window, message, wParam, lParam,
                             []() -> std::shared_ptr<Control> { return std::make_shared<Type>(); });
}
template <typename Type>
bool registerControl(std::string_view className, StockCursor cursor = StockCursor::Arrow, UINT classStyle = 0) {
    return registerControlClass(className, controlProcedure<Type>, cursor, classStyle);
}
Control* controlOf(HWND window);
template <typename Type>
Type* controlAs(HWND window) {
    return dynamic_cast<Type*>(controlOf(window));
}

// Registers all controls of this folder. Called when a window class isn't found for the first time.
void registerControls();
