// What all controls share: a control is state, one function for each event, and painting.
//
//     class Progress : public Control { void paint(HDC dc, const RECT& area) override; ... };
//     registerControl<Progress>("Progress");
//
// Handlers run on the main thread. A control may be destroyed by the parent that it notifies: after a notice look at
// alive(), or touch no member.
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
    virtual LRESULT message(UINT message, WPARAM wParam, LPARAM lParam); // overrides pass on what they don't know

    HWND window = nullptr;

protected:
    // ---- events; the defaults do nothing, or leave the message to the window's own handling ----
    virtual void created(const CREATESTRUCT&) {}
    virtual void paint(HDC dc, const RECT& area) = 0; // the font is selected, the text mode transparent
    virtual void resized() {}
    virtual void textChanged() {}
    virtual void fontChanged() {}
    virtual void focusChanged(bool) {}
    virtual void pressed(POINT, unsigned keys, bool twice);
    virtual void moved(POINT, unsigned keys);
    virtual void released(POINT, unsigned keys);
    virtual void left() {} // the pointer is outside now
    virtual void captureLost() {}
    virtual bool keyDown(int) { return false; } // true: used
    virtual bool keyUp(int) { return false; }
    virtual bool character(char32_t) { return false; }
    virtual void timer(uintptr_t) {}
    virtual UINT dialogCode(const MSG*) const { return 0; }
    // True: all of the window is client area, whatever border its style asks for.
    virtual bool drawsOwnFrame() const { return false; }

    // ---- services ----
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
    // What controls that stand in this one tell or ask their parent.
    static bool isFromChild(UINT message);
    LRESULT notify(int code) const;                // WM_COMMAND with the id and the code
    LRESULT notify(int code, NMHDR& header) const; // WM_NOTIFY with a record
    // Asks the parent for the ground and text colours (WM_CTLCOLOR...), fills the area, and gives the text colour.
    COLORREF fillGround(HDC dc, const RECT& area, UINT colorMessage, Color ground, Color text) const;
    LookState look() const;       // hot, focused and disabled as they are now
    LookState buttonLook() const; // the same, but the focus shows only while the keyboard is in use

    bool hot = false;
};

// ---- texts ------------------------------------------------------------------------------------------------------

SIZE textSize(HFONT font, std::string_view text); // one line; null: the interface font
int textLineHeight(HFONT font);
std::string withoutPrefix(std::string_view text); // "&Save && close" is "Save & close"
char32_t prefixLetter(std::string_view text);     // 's', folded; 0 without one

// Buttons show the focus, and texts the line under their letters, from the first Tab, arrow or Alt key on until the
// pointer is pressed.
void showFocus(bool on);
UINT prefixFormat(); // for DrawText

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

// All controls of this folder; the first search for an unknown window class calls it.
void registerControls();
