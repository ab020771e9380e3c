// The base of all windows, dialogs and controls that the program writes as classes.
//
// An object stands for its window: give it to any function that takes one, as in SetWindowText(*this, "Photos") or
// ShowWindow(browser, SW_SHOW). So there are no methods here for what window.h, dialog.h and menu.h can do.
//
// Who owns a window object owns its window: members and unique_ptrs end it when they go. An object may also be deleted,
// or its window destroyed, in its own handlers. For the main thread.
#pragma once

#include <memory>
#include <string_view>

#include "platform/classes/command_target.h"

#pragma GCC visibility push(default)

class CWnd : public CCmdTarget {
public:
    CWnd() = default;
    // Without a last WM_DESTROY for the object, whose derived part is gone by then: destroy the window earlier where
    // its class has something to do at the end.
    ~CWnd() override;
    operator HWND() const { return window; }

    // The object hears all messages from the first one on, whatever the window's class is.
    bool Create(CREATESTRUCT create);
    bool Create(HWND parent, int id, const RECT& place = {}, DWORD style = WS_CHILD | WS_VISIBLE,
                std::string_view text = {});
    // Gets the messages of a window that exists already; what it doesn't handle goes to the window as before. A window
    // has one object at most.
    bool Attach(HWND existing);
    HWND Detach();

    static CWnd* FromHandle(HWND window); // null for windows without an object
    // The object goes when its window has gone and the last of its handlers has returned.
    static void LiveWithWindow(std::unique_ptr<CWnd> object);
    // The procedure for window classes that are registered for objects to come.
    static LRESULT Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

    // ---- for overriding -------------------------------------------------------------------------------------------

    virtual bool PreCreateWindow(CREATESTRUCT&) { return true; } // false: don't create it
    virtual void OnAttach() {}                                   // the window is there, created or attached to
    // Sees messages for this window and all inside it before they are dispatched. True: used up.
    virtual bool PreTranslateMessage(MSG&) { return false; }
    virtual LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam);
    virtual Answer OnCommand(UINT id, int code, HWND control);
    virtual Answer OnNotify(NMHDR& notice);
    bool HandleCommand(const CommandRequest& request) override;

protected:
    // The class of its windows, for controls. Others get one with double clicks, an arrow and no ground.
    explicit CWnd(std::string_view windowClass)
        : windowClass(windowClass) {}

    // Within a handler: what happens without it. The base class's handler gets the message, then the window's
    // procedure.
    LRESULT Default();
    // The same, past the handlers of the base classes.
    LRESULT DefaultProcedure();

    // The window that the call creates belongs to this object.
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
    std::unique_ptr<CWnd> self; // of one that lives with its window
};

// The window's object, when it is of that type.
template <typename Type>
Type* objectOf(HWND window) {
    return dynamic_cast<Type*>(CWnd::FromHandle(window));
}

// To all windows inside that have an object. They may come and go meanwhile.
void SendMessageToDescendants(HWND window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0);

#pragma GCC visibility pop
