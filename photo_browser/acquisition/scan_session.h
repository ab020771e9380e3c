// A scanner at work for a window. It ends with the window, or when the user closes the scanner's dialog.
#pragma once

#include <functional>
#include <memory>

#include "photo_browser/acquisition/twain.h"
#include "platform/classes/wnd.h"

class CScanSession : public CWnd {
public:
    static std::unique_ptr<CScanSession> Open(HWND window); // null: there is none, and the user knows
    std::vector<std::string> GetSources();

    using Take = std::function<void(HGLOBAL page)>; // a packed bitmap, the receiver's own
    // Goes on by itself. Count: of pages, -1 for as many as the user wants.
    static void Start(std::unique_ptr<CScanSession> session, const std::string& source, int count, Take take);

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

    CTwain twain;
    Take take;
};

// The editor's way: one page, from the only scanner or the one that the user chooses.
void ScanIntoWindow(HWND receiver);
