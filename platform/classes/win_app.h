// The program: how it starts, runs, idles and ends.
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
    CWinApp(); // one at a time
    ~CWinApp() override;

    // Start, message loop, end; gives the exit code.
    int Main(int count, const char* const* arguments);

    virtual bool InitInstance() { return true; } // false: the program ends at once, after ExitInstance
    virtual int Run();                           // until the main window has gone
    virtual int ExitInstance() { return exitCode; }
    // When no message waits, also in dialogs, menus and drags: count goes up from 0 until it answers false. The first
    // time toolbars learn which commands can be used.
    virtual bool OnIdle(int count);
    // From the window that the message is for up to its frame; whoever uses it up ends its way. Messages that were
    // posted to no window come to the application's own handlers.
    virtual bool PreTranslateMessage(MSG& message);
    // An exception that no handler has caught.
    virtual void OnFailure(const std::string& text);

    std::vector<std::string> arguments; // without the program's name
    std::string commandLine;            // the same, with blanks between them
    CWnd* mainWindow = nullptr;         // its end ends the program
    int exitCode = 0;
};

CWinApp* GetApp(); // null in programs without one

// Where templates, menus and texts are looked for when their ids are given.
HMODULE GetResourceModule();
void SetResourceModule(HMODULE module);

#pragma GCC visibility pop

void mainWindowGone(const CWnd& window);              // if it was the main window
bool preTranslate(MSG& message, HWND last = nullptr); // the usual way, up to the last window
