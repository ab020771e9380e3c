// The base class of all windows, dialogs and controls that are written as classes.
//
// An object can be passed to any function that takes a window handle: SetWindowText(*this, "Photos"),
// ShowWindow(browser, SW_SHOW). So there are no methods for what window.h, dialog.h and menu.h already offer.
//
// The object owns its window: when a member or unique_ptr is destroyed, so is the window. An object may also be
// deleted, or its window destroyed, while one of its own handlers runs. For the main thread only.
#pragma once

#include <memory>
#include <string_view>

#include "platform/classes/command_target.h"

#pragma GCC visibility push(default)

class CWnd : public CCmdTarget {
public:
    CWnd() = default;
    // Destroys the window, but the derived class doesn't get WM_DESTROY, since it doesn't exist any more at that time.
    // If the class needs that message, destroy the window earlier.
    ~CWnd() override;
    operator HWND() const { return window; }

    // Creates a window of any class. The object gets all of its messages from the first one on.
    bool Create(CREATESTRUCT create);
    bool Create(HWND parent, int id, const RECT& place = {}, DWORD style = WS_CHILD | WS_VISIBLE,
                std::string_view text = {});
    // Handles the messages of an existing window. Those without a handler go to its previous procedure. A window can
    // have only one object.
    bool Attach(HWND existing);
    HWND Detach();

    static CWnd* FromHandle(HWND window); // null for windows without an object
    // The object is deleted when its window was destroyed and the last handler has returned.
    static void LiveWithWindow(std::unique_ptr<CWnd> object);
    // The window procedure for registering window classes whose windows will have objects.
    static LRESULT Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

    // ---- for overriding -------------------------------------------------------------------------------------------

    virtual bool PreCreateWindow(CREATESTRUCT&) { return true; } // return false to cancel the creation
    virtual void OnAttach() {} // called when the window exists, whether it was created or attached
    // Gets messages for this window and all windows inside of it before they are dispatched. True: the message was
    // handled.
    virtual bool PreTranslateMessage(MSG&) { return false; }
    virtual LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam);
    virtual Answer OnCommand(UINT id, int code, HWND control);
    virtual Answer OnNotify(NMHDR& notice);
    bool HandleCommand(const CommandRequest& request) override;

protected:
    // For controls, the name of their window class. Other windows get a class with double clicks, an arrow cursor and
    // no background.
    explicit CWnd(std::string_view windowClass)
        : windowClass(windowClass) {}

    // To be called in a handler: passes the message on to the base class's handler, then to the original window
    // procedure.
    LRESULT Default();
    // The same without the handlers of base classes.
    LRESULT DefaultProcedure();

    // Attaches the object to the window that the function creates.
    HWND createWith(const std::function<HWND()>& create);

private:
    struct Reception;

    bool bind(HWND handle);
    Answer dispatch(const MSG& message);
    Answer reflect(const MSG& message);
    LRESULT receive(const MSG& message);
    void end();

    HWND window = nullptr;
    std::string_view windowClass;
    bool created = false;
    Reception* reception = nullptr;
    std::unique_ptr<CWnd> self; // set for an object that lives as long as its window
};

// The window's object if it has this type, else null.
template <typename Type>
Type* objectOf(HWND window) {
    return dynamic_cast<Type*>(CWnd::FromHandle(window));
}

// Sends a message to all windows inside that have an object. Windows may be created and destroyed meanwhile.
void SendMessageToDescendants(HWND window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0);

#pragma GCC visibility pop
