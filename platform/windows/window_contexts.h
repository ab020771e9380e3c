// Device contexts for windows. They are adjusted when the window moves, and reused.
#pragma once

#include <map>
#include <mutex>

#include "platform/base/thread.h"
#include "platform/windows/window_tree.h"

class WindowContexts {
public:
    static WindowContexts& instance();

    // Clipped to the visible part of the window, and to `clientPart` if it is given.
    HDC get(HWND window, WindowTree::Part part, const Region* clientPart = nullptr);
    bool release(HDC dc);
    void follow(const Window& topLevel); // called on the main thread when a window inside of the top-level has moved
    void forget(HWND window);
    void dropSpare(); // spare contexts keep the memory alive that they were last used with

private:
    struct Use {
        HWND window = nullptr;
        WindowTree::Part part = WindowTree::Part::Client;
        std::optional<Region> clientPart;
        ThreadId thread = 0;
        int cleanState = 0;
        bool owned = false; // a window's own context (CS_OWNDC), which keeps its selected objects
    };
    static bool attach(HDC& dc, const Use& use);

    std::mutex lock;
    std::map<HDC, Use> inUse;
    std::vector<std::pair<HDC, int>> spare; // with the number of their saved initial state
    std::map<HWND, HDC> own;
};
