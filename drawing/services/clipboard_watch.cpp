/*
 * Joins the chain of clipboard viewers with an invisible window and posts an event to the open
 * documents when the clipboard changes. `watcher` tells whether watching is on, so repeated calls
 * of either function do nothing, and `nextViewer` is the window that messages must be passed on
 * to.
 */
#include "drawing/services/clipboard_watch.h"

#include "drawing/services/open_documents.h"
#include "drawing/services/tool_events.h"
#include "platform/base/exported.h"
#include "platform/base/thread.h"
#include "platform/objects/clipboard.h"
#include "platform/windows/host.h"
#include "platform/windows/messages.h"
#include "platform/windows/window.h"

namespace {
constexpr const char* className = "{9957A07B-4400-4298-9665-7CD440679B64}";
HWND watcher = nullptr;
HWND nextViewer = nullptr;

LRESULT watch(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    const HWND leaving = reinterpret_cast<HWND>(wParam);
    switch (message) {
    case WM_CHANGECBCHAIN:
        // The next window is leaving, so its successor in lParam takes its place, and the message
        // ends here.
        if (leaving == nextViewer) {
            nextViewer = reinterpret_cast<HWND>(lParam);
            return 0;
        }
        break;
    case WM_DRAWCLIPBOARD:
        exported([] {
            for (const auto& document : openDocuments())
                postToolEvent(document.get(), ToolEvent::clipboardChanged);
        });
        break;
    default: return DefWindowProc(window, message, wParam, lParam);
    }
    // Viewers further down the chain don't hear of the change unless it is passed on.
    if (nextViewer) SendMessage(nextViewer, message, wParam, lParam);
    return 0;
}
} // namespace

void watchClipboard() {
    if (watcher || !isMainThread() || !hasHost()) return;
    RegisterClass({.lpfnWndProc = watch, .lpszClassName = className});
    watcher = CreateWindowEx(0, className, "", WS_POPUP, 0, 0, 0, 0, nullptr, 0, nullptr);
    if (watcher) nextViewer = SetClipboardViewer(watcher);
}

void unwatchClipboard() {
    if (!watcher || !isMainThread()) return;
    // The chain must be left while the window still exists. Clearing both handles lets watching
    // start again later.
    ChangeClipboardChain(watcher, std::exchange(nextViewer, nullptr));
    DestroyWindow(std::exchange(watcher, nullptr));
}
