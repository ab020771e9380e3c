/*
 * Lends device contexts that draw directly into the pixel buffer of a top-level window, clipped to
 * what is visible of the requested window. get() picks the window's own context or a spare one,
 * and attach() points it at the current pixels, or creates one if there is none. While it is lent,
 * its record in `inUse` lets follow() attach it again after a move; release() ends this and resets
 * contexts that aren't owned. The maps have their own lock, which isn't held when attach() takes
 * that of the tree.
 */
#include "platform/windows/window_contexts.h"

#include "platform/graphics/gdi.h"
#include "platform/graphics/target.h"
#include "platform/windows/presenter.h"
#include "platform/windows/surface.h"

WindowContexts& WindowContexts::instance() {
    static auto* contexts = new WindowContexts;
    return *contexts;
}

bool WindowContexts::attach(HDC& dc, const Use& use) {
    WindowTree& tree = WindowTree::instance();
    std::lock_guard guard(tree.lock);
    WindowPointer window = tree.find(use.window);
    if (!window) return false;
    std::shared_ptr<Surface> surface = WindowTree::topLevel(*window).surface;
    if (!surface || !surface->pixels()) return false;

    bool client = use.part == WindowTree::Part::Client;
    POINT origin = client ? WindowTree::clientOnSurface(*window) : WindowTree::cornerOnSurface(*window);
    auto base = std::make_shared<Region>(WindowTree::visibleRegion(*window, use.part, client));
    if (use.clientPart) {
        Region part = *use.clientPart;
        // The caller's region is relative to the client area, but clipping is relative to the
        // surface: with the origin at (100, 50), a part from (0, 0) to (10, 10) becomes (100, 50)
        // to (110, 60).
        part.offset(origin.x, origin.y);
        *base &= part;
    }
    // The callback shares the ownership of the surface, which therefore outlives its window for as
    // long as a context holds the callback.
    ContextOptions options{origin, std::move(base), [surface](const RECT& drawn) { surface->touch(drawn); },
                           surface->lock()};
    if (dc) return moveContext(dc, surface->pixels(), std::move(options));
    dc = createContextOn(surface->pixels(), std::move(options));
    return dc;
}

HDC WindowContexts::get(HWND handle, WindowTree::Part part, const Region* clientPart) {
    WindowPointer window = findWindow(handle);
    if (!window) return nullptr;
    Use use{handle, part, {}, GetCurrentThreadId()};
    if (clientPart) use.clientPart = *clientPart;
    use.owned = window->windowClass->style & CS_OWNDC && part == WindowTree::Part::Client;

    HDC dc = nullptr;
    {
        std::lock_guard guard(lock);
        if (auto found = own.find(handle); use.owned && found != own.end())
            dc = found->second;
        else if (!use.owned && !spare.empty()) {
            dc = spare.back().first;
            use.cleanState = spare.back().second;
            spare.pop_back();
        }
    }
    bool fresh = !dc;
    if (!attach(dc, use)) {
        if (dc && !use.owned) DeleteDC(dc);
        return nullptr;
    }
    // A spare context has brought along the number of its saved state; a new one gets its first
    // here, before the caller can select anything into it.
    if (fresh) use.cleanState = SaveDC(dc);
    std::lock_guard guard(lock);
    if (use.owned) own[handle] = dc;
    inUse[dc] = std::move(use);
    return dc;
}

bool WindowContexts::release(HDC dc) {
    Use use;
    {
        std::lock_guard guard(lock);
        auto found = inUse.find(dc);
        if (found == inUse.end()) return false;
        use = std::move(found->second);
        inUse.erase(found);
    }
    if (!use.owned) {
        RestoreDC(dc, use.cleanState);
        // RestoreDC also discards the state that it returns to, so another must be saved for the
        // next user.
        int clean = SaveDC(dc);
        std::lock_guard guard(lock);
        if (spare.size() < 8)
            spare.emplace_back(dc, clean);
        else
            DeleteDC(dc);
    }
    return true;
}

void WindowContexts::follow(const Window& topLevel) {
    std::vector<std::pair<HDC, Use>> mine;
    {
        std::lock_guard guard(lock);
        // Contexts of other threads are left alone, since those threads may be drawing with them.
        // The matches are copied so that this lock is free again when attach() takes the tree's.
        for (const auto& [dc, use] : inUse)
            if (use.thread == GetCurrentThreadId()) mine.emplace_back(dc, use);
    }
    for (auto& [dc, use] : mine)
        if (WindowPointer window = findWindow(use.window); window && &WindowTree::topLevel(*window) == &topLevel)
            attach(dc, use);
}

void WindowContexts::forget(HWND window) {
    std::lock_guard guard(lock);
    auto found = own.find(window);
    if (found == own.end()) return;
    inUse.erase(found->second);
    DeleteDC(found->second);
    own.erase(found);
}

void WindowContexts::dropSpare() {
    std::lock_guard guard(lock);
    for (auto [dc, state] : spare)
        DeleteDC(dc);
    spare.clear();
}

HDC GetDC(HWND window) {
    return window ? WindowContexts::instance().get(window, WindowTree::Part::Client) : CreateInformationDC();
}
HDC GetWindowDC(HWND window) {
    return window ? WindowContexts::instance().get(window, WindowTree::Part::Whole) : CreateInformationDC();
}
int ReleaseDC(HWND, HDC dc) {
    // Contexts that get() hasn't lent, such as those for measuring from GetDC(nullptr), have no
    // record and are deleted.
    if (!WindowContexts::instance().release(dc)) return DeleteDC(dc);
    Presenter::instance().drawn();
    return 1;
}
