// The application: start, message loop, idle work and end.
//
//     class Browser : public CWinApp {
//         bool InitInstance() override { ... mainWindow = &frame; ShowWindow(frame, SW_SHOW); return true; }
//         MainFrame frame;
//     };
//     int main(int count, char** arguments) { return Browser().Main(count, arguments); }
#pragma once

#include <string>
#include <vector>

#include "platform/classes/wnd.h"

#pragma GCC visibility push(default)

class CWinApp : public CCmdTarget {
public:
    CWinApp(); // there can be only one at a time
    ~CWinApp() override;

    // Runs the whole program and returns its exit code.
    int Main(int count, const char* const* arguments);

    virtual bool InitInstance() { return true; } // false: the program ends immediately after ExitInstance()
    virtual int Run();                           // returns when the main window was destroyed
    virtual int ExitInstance() { return exitCode; }
    // Called when there are no messages, also in dialogs, menus and drags. `count` increases from 0 until the function
    // returns false. The first call updates the toolbars.
    virtual bool OnIdle(int count);
    // Offers the message to the window that it is meant for and to its parents up to the frame, until one returns true.
    // Messages without a window go to the application's own handlers.
    virtual bool PreTranslateMessage(MSG& message);
    // Called with an exception that no handler has caught.
    virtual void OnFailure(const std::string& text);

    std::vector<std::string> arguments; // without the name of the program
    std::string commandLine;            // the arguments, separated by spaces
    CWnd* mainWindow = nullptr;         // when it is destroyed, the program ends
    int exitCode = 0;
};

CWinApp* GetApp(); // null in programs without an application object

// The default module for dialog templates, menus and texts.
HMODULE GetResourceModule();
void SetResourceModule(HMODULE module);

#pragma GCC visibility pop

void mainWindowGone(const CWnd& window);              // ends the program if this is the main window
bool preTranslate(MSG& message, HWND last = nullptr); // the default implementation; checks windows up to `last`
