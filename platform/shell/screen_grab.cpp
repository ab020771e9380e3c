/*
 * Brings each press of the key from the plug-in's thread to the window that asked for it.
 * InstallKBHook() remembers the window and its own thread, and the callback posts the picture to
 * that thread's queue. There onPressed() puts it on the clipboard and sends the message. `holder`
 * has no lock, because it is used only on that thread and not in the callback.
 */
#include "platform/shell/screen_grab.h"

#include <memory>

#include "platform/base/debug.h"
#include "platform/base/memory_block.h"
#include "platform/base/message_queue.h"
#include "platform/base/module.h"
#include "platform/base/places.h"
#include "platform/base/thread.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/pixels.h"
#include "platform/objects/clipboard.h"
#include "platform/windows/window.h"

namespace {
HWND holder = nullptr;

// Keeps tests from grabbing the user's screen and key. They put a picture on the clipboard and send the message
// themselves.
class TestGrabber : public ScreenGrabber {
    Result<void> takeKey(GrabbedPointer, std::function<void(GrabbedScreen)>) override { return {}; }
    void giveKeyBack() override {}
};

// The choice is made once. Null means that there is no plug-in, and InstallKBHook() then returns
// false.
ScreenGrabber* grabber() {
    static ScreenGrabber* const opened = []() -> ScreenGrabber* {
        static TestGrabber forTests;
        if (isTestRun()) return &forTests;
        const auto module = loadModule("ScreenGrabber");
        auto* get = module ? procAddress<GetScreenGrabber>(*module, "screenGrabber") : nullptr;
        return get ? get() : nullptr;
    }();
    return opened;
}

// With 24 bits, because other programs would use the fourth byte as transparency.
HGLOBAL packedBitmap(const GrabbedScreen& screen) {
    // Rows of a bitmap are padded to a multiple of four bytes: a width of 5 needs 15 bytes and
    // takes 16.
    const size_t rowBytes = rowBytesFor(screen.width, 24);
    const BITMAPINFOHEADER header{.biWidth = screen.width, .biHeight = screen.height, .biBitCount = 24};
    // The clipboard needs movable memory. It is zeroed, so the padding is too.
    const HGLOBAL block = GlobalAlloc(GHND, sizeof header + rowBytes * size_t(screen.height));
    const BlockLock bytes(block);
    if (!bytes) return nullptr;
    *reinterpret_cast<BITMAPINFOHEADER*>(bytes.get()) = header;
    const uint8_t* from = screen.pixels.data();
    // A positive height means that the bottom row comes first. With a height of 3, the first row
    // of `screen` goes to row 2 of the bitmap.
    for (int y = screen.height - 1; y >= 0; --y) {
        uint8_t* to = bytes.get() + sizeof header + rowBytes * size_t(y);
        for (int x = 0; x < screen.width; ++x, from += 4, to += 3)
            std::copy_n(from, 3, to);
    }
    return block;
}

void onPressed(const GrabbedScreen& screen) {
    // The call was queued, so the window may have been destroyed or have given the key back by
    // now.
    if (!IsWindow(holder) || !OpenClipboard(holder)) return;
    const HGLOBAL block = packedBitmap(screen);
    const bool isThere = block && EmptyClipboard() && SetClipboardData(CF_DIB, block);
    // Once SetClipboardData() succeeds, the block belongs to the system and must not be freed
    // here.
    if (!isThere) GlobalFree(block);
    CloseClipboard();
    // Sent after the clipboard is closed, so that the window can open it while it handles the
    // message.
    if (isThere) SendMessage(holder, GetPrintScreenMessage());
}
} // namespace

UINT GetPrintScreenMessage() {
    static const UINT message = RegisterWindowMessage("UWM_ClickPrintScreen_A839C40E-F864-4b87-8640-A6DA7CD74997");
    return message;
}

bool InstallKBHook(HWND window, GrabbedPointer pointer) {
    // A second call fails until UnInstallKBHook(), even for the same window.
    if (holder || !IsWindow(window) || !grabber()) return false;
    const ThreadId listener = GetCurrentThreadId();
    const auto taken = grabber()->takeKey(pointer, [listener](GrabbedScreen screen) {
        const auto queue = MessageQueue::ofThread(listener);
        if (!queue) return;
        // Shared, so that copying the call doesn't copy the pixels.
        queue->postCall([screen = std::make_shared<GrabbedScreen>(std::move(screen))] { onPressed(*screen); });
    });
    if (!taken) {
        OutputDebugString(taken.error().text);
        return false;
    }
    // A press that comes before this line isn't lost: its call waits in the queue of this same
    // thread.
    holder = window;
    return true;
}

bool UnInstallKBHook(HWND window) {
    if (!holder || holder != window) return false;
    grabber()->giveKeyBack();
    // Pictures that are still in the queue find no window now and are dropped.
    holder = nullptr;
    return true;
}
