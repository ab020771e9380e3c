// Device contexts on windows. They follow their window when it moves, and are kept for reuse.
#pragma once

#include <map>
#include <mutex>

#include "platform/base/thread.h"
#include "platform/windows/window_tree.h"

class WindowContexts {
public:
    static WindowContexts& instance();

    // Clipped to what can be seen of the window, and to a region of its client area when one is given.
    HDC get(HWND window, WindowTree::Part part, const Region* clientPart = nullptr);
    bool release(HDC dc);
    void follow(const Window& topLevel); // something in it has moved; main thread
    void forget(HWND window);
    void dropSpare(); // they hold the memory that they last drew on

private:
    struct Use {
        HWND window = nullptr;
        WindowTree::Part part = WindowTree::Part::Client;
        std::optional<Region> clientPart;
        ThreadId thread = 0;
        int cleanState = 0;
        bool owned = false; // the window's own context keeps what is selected
    };
    static bool attach(HDC& dc, const Use& use);

    std::mutex lock;
    std::map<HDC, Use> inUse;
    std::vector<std::pair<HDC, int>> spare; // with the number of their clean state
    std::map<HWND, HDC> own;
};
