#include "platform/windows/desktop_link.h"

#include <cstdio>
#include <cstdlib>
#include <thread>

#include "platform/base/module.h"
#include "platform/base/temp_folder.h"
#include "platform/base/time.h"
#include "platform/graphics/font_index.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/target.h"
#include "platform/windows/focus.h"
#include "platform/windows/input_queue.h"
#include "platform/windows/menu.h"
#include "platform/windows/painting.h"
#include "platform/windows/presenter.h"
#include "platform/windows/surface.h"
#include "platform/windows/timers.h"
#include "platform/windows/window_place.h"
#include "platform/windows/window_tree.h"

namespace {

// These functions run inside of the host's event loop, so they only queue the events.
class Client : public HostClient {
public:
    HostBuffer buffer(uint64_t surface) override {
        WindowPointer window = findWindow(windowOfSurface(surface));
        return window && window->surface ? window->surface->buffer() : HostBuffer{};
    }
    // Presented together with the next paint, since a window that was resized is about to be painted anyway.
    void exposed(uint64_t surface, std::span<const RECT> parts) override {
        const WindowPointer window = findWindow(windowOfSurface(surface));
        for (const RECT& part : parts)
            if (window && window->surface) window->surface->touch(part);
    }
    void pointer(uint64_t surface, const HostPointer& event) override { InputQueue::instance().add(surface, event); }
    void key(uint64_t surface, const HostKey& event) override { InputQueue::instance().add(surface, event); }
    void inputText(uint64_t surface, const std::string& text) override {
        InputQueue::instance().addText(surface, text);
    }
    void composing(const std::string& text) override {
        InputQueue::instance().addAction(
            [=] { SendMessage(Focus::instance().focused(), WM_COMPOSING, 0, LPARAM(&text)); });
    }
    RECT caret() override {
        const HWND focused = Focus::instance().focused();
        RECT place;
        if (SendMessage(focused, WM_CARETPLACE, 0, LPARAM(&place))) {
            MapWindowPoints(focused, nullptr, reinterpret_cast<POINT*>(&place), 2);
            return place;
        }
        const POINT pointer = host().pointer(); // texts on pages: probably clicked a moment ago
        return {pointer.x, pointer.y, pointer.x + 1, pointer.y + 1};
    }
    void placed(uint64_t surface, const RECT& place) override {
        InputQueue::instance().addAction([=] { hostPlaced(windowOfSurface(surface), place); });
    }
    void stateChanged(uint64_t surface, SurfaceState state) override {
        InputQueue::instance().addAction([=] { hostStateChanged(windowOfSurface(surface), state); });
    }
    void activated(uint64_t surface, bool active) override { InputQueue::instance().addActivation(surface, active); }
    void closeAsked(uint64_t surface) override {
        InputQueue::instance().addAction([=] {
            HWND window = windowOfSurface(surface);
            if (!IsWindowEnabled(window)) return;
            EndMenu(); // before the post, so that the menu's loop ends while the window still exists for its caller
            PostMessage(window, WM_SYSCOMMAND, SC_CLOSE, 0);
        });
    }
    void endAsked(bool isGone) override {
        static bool isTold = false;
        const auto end = [] {
            for (const WindowPointer& window : std::vector(WindowTree::instance().topLevels))
                if (IsWindow(window->handle)) SendMessage(window->handle, WM_ENDSESSION, true);
            isTold = true;
            PostQuitMessage(0); // also ends the loops of open dialogs and menus
        };
        if (!isGone) return InputQueue::instance().addAction(end);
        if (!isTold) end();  // at a logout, the display may go right after the program was asked to end
        deleteTempFolders(); // the code that created them won't run any more
    }
    unsigned drag(uint64_t surface, const HostDrag& event) override {
        HostListeners& listeners = hostListeners();
        return listeners.drag ? listeners.drag(windowOfSurface(surface), event) : unsigned(DropNone);
    }
    void clipboardChanged() override {
        if (hostListeners().clipboardChanged) hostListeners().clipboardChanged();
    }
    void inputLanguageChanged() override {
        if (hostListeners().inputLanguageChanged) hostListeners().inputLanguageChanged();
    }
    void trayClicked(uint64_t icon, int button, bool twice, POINT screen) override {
        if (hostListeners().trayClicked) hostListeners().trayClicked(icon, button, twice, screen);
    }
};

class Waiting : public WaitHost {
public:
    void wait(int milliseconds) override { host().wait(milliseconds); }
    void poll() override { host().wait(0); }
    void wake() override { host().wake(); }
};

std::unique_ptr<Host> current;
MessageQueue* queue = nullptr;

// The desktop's host is a plug-in, so that programs without windows don't load its libraries.
std::unique_ptr<Host> createDesktopHost() {
    // Reads the list of fonts in parallel, since windows need it soon. The host changes environment variables, so it is
    // created only afterwards.
    std::jthread fonts([] { installedFamilies(); });
    Result<HMODULE> module = loadModule("DesktopHost");
    fonts.join();
    double scale = 1;
    Host* made = nullptr;
    if (module)
        if (auto* create = procAddress<Host*(HostClient&, double*)>(module.value(), "createHost"))
            made = create(hostClient(), &scale);
    if (!made) {
        std::fputs(module ? "There is no display: windows can't be shown.\n" : module.error().text.c_str(), stderr);
        std::exit(1);
    }
    setScreenScale(scale);
    return std::unique_ptr<Host>(made);
}

} // namespace

HostClient& hostClient() {
    static Client client;
    return client;
}

HostListeners& hostListeners() {
    static HostListeners listeners;
    return listeners;
}

bool hasHost() { return current != nullptr; }

void useHost(std::unique_ptr<Host> host) {
    current = std::move(host);
    if (!queue) {
        queue = &MessageQueue::current();
        setIsChildWindow(IsChild);
        queue->addSource(&InputQueue::instance());
        queue->addSource(&Painting::instance());
        queue->addSource(&Presenter::instance());
        queue->addSource(&Timers::instance());
    }
    static Waiting waiting;
    queue->setHost(current ? &waiting : nullptr);
    if (!current) return;
    RECT screen = current->screen({}).screen;
    setScreenPixels({screen.width(), screen.height()});
}

Host& host() {
    openDesktop();
    return *current;
}

void openDesktop() {
    if (!current) useHost(createDesktopHost());
}

MessageQueue& windowQueue() { return queue ? *queue : MessageQueue::current(); }

uint64_t windowClock() { return current ? current->milliseconds() : GetTickCount64(); }

void WaitUntilShown(HWND window) {
    if (UpdateWindow(GetTopLevel(window))) host().waitUntilShown(surfaceOf(window));
    Presenter::instance().presentAll();
}

void WaitUntilUncovered(HWND window) {
    if (UpdateWindow(GetTopLevel(window))) host().waitUntilUncovered();
    Presenter::instance().presentAll();
}

uint64_t surfaceOf(HWND handle) {
    WindowPointer window = findWindow(handle);
    return window ? uint64_t(WindowTree::topLevel(*window).handle) : 0;
}
