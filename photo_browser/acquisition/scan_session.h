// Scans pictures for a window. The session ends when the window is destroyed or the user closes the scanner's dialog.
#pragma once

#include <functional>
#include <memory>

#include "photo_browser/acquisition/twain.h"
#include "platform/classes/wnd.h"

class CScanSession : public CWnd {
public:
    static std::unique_ptr<CScanSession> Open(HWND window); // if there is no scanner, tells the user and returns null
    std::vector<std::string> GetSources();

    using Take = std::function<void(HGLOBAL page)>; // page: a packed bitmap, which the receiver owns
    // Starts scanning and returns immediately; the session then deletes itself. count: number of pages, -1 for any
    // number.
    static void Start(std::unique_ptr<CScanSession> session, const std::string& source, int count, Take take);

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

    CTwain twain;
    Take take;
};

// Scans one page for an editor. If there are several scanners, the user chooses one.
void ScanIntoWindow(HWND receiver);
