/*
 * Tests nested message loops, message hooks and the end of the session on a desktop in memory.
 * Since run() blocks the test's own thread, the steps that must happen during a loop are handed to
 * desktop.later beforehand. The tests then compare counters or a string of events with the
 * expected order.
 */
#include "platform/windows/modal_loop.h"

#include <thread>

#include "platform/base/file.h"
#include "platform/base/message_queue.h"
#include "platform/base/replace_file.h"
#include "platform/base/temp_folder.h"
#include "platform/windows/desktop_link.h"
#include "platform/windows/test_window.h"

namespace {

MemoryHost& desktop = memoryHost();

// Results of other threads are delivered during a modal state, followed by idle work.
TEST(ModalLoop, idleWorkAndResults) {
    TestWindow owner("owner", {100, 100, 400, 300});
    int results = 0, idle = 0, seenByIdle = 0, told = 0;
    owner.answer = [&](UINT message, WPARAM wParam, LPARAM) {
        told += message == WM_ENTERIDLE && wParam == 7;
        return std::optional<LRESULT>();
    };
    SetIdleHook([&](int count) {
        ++idle;
        seenByIdle = results;
        return count < 2; // true for three rounds
    });
    MessageQueue& queue = MessageQueue::current();
    std::thread worker;
    desktop.later([&] { worker = std::thread([&] { queue.postCall([&] { ++results; }); }); });
    ModalLoop loop;
    loop.done = [&] { return seenByIdle == 1; };
    loop.idleTarget = owner;
    loop.idleReason = 7;
    EXPECT_TRUE(loop.run());
    // A thread must be joined before its std::thread object is destroyed, or the program is
    // terminated.
    worker.join();
    SetIdleHook(nullptr);
    // The hook gets the counts 0, 1 and 2 before the loop waits, and the result of the worker then
    // starts at least one more round: 3 + 1 = 4. Each start from 0 is preceded by WM_ENTERIDLE,
    // hence two of those.
    EXPECT_GE(idle, 4);
    EXPECT_GE(told, 2);
}

// If an outer loop ends while an inner one runs, it waits for the inner one. WM_QUIT ends all loops and stays in the
// queue.
TEST(ModalLoop, nested) {
    std::string order;
    bool outerOver = false, innerOver = false;
    ModalLoop inner;
    inner.done = [&] { return innerOver; };
    ModalLoop outer;
    outer.done = [&] { return outerOver; };
    desktop.later([&] {
        MessageQueue::current().postCall([&] {
            inner.run();
            order += "inner ";
        });
    });
    // By now the inner loop runs inside a call that the outer one has dispatched, so the outer
    // loop can't check its condition until the inner one returns.
    desktop.later([&] { outerOver = true; });
    desktop.later([&] { innerOver = true; });
    EXPECT_TRUE(outer.run());
    EXPECT_EQ(order, "inner ");

    outerOver = innerOver = false;
    desktop.later([&] {
        MessageQueue::current().postCall([&] { EXPECT_FALSE(inner.run()); });
        PostQuitMessage(5);
    });
    EXPECT_FALSE(outer.run());
    MSG message;
    // Each loop has taken the quit message and posted it again, so it is still here with its exit
    // code 5.
    EXPECT_FALSE(GetMessage(&message));
    EXPECT_EQ(message.wParam, 5u);
}

TEST(Hooks, seeMessagesFirst) {
    TestWindow window("window", {100, 100, 400, 300});
    std::string order;
    window.answer = [&](UINT message, WPARAM, LPARAM) {
        if (message == WM_APP) order += "window ";
        return std::optional<LRESULT>();
    };
    HHOOK sent = SetCallWindowHook([&](HWND, UINT message, WPARAM, LPARAM) {
        if (message == WM_APP) order += "sent ";
    });
    HHOOK taken = SetGetMessageHook([&](MSG& message, bool removed) {
        if (message.message == WM_APP) order += removed ? "taken " : "looked ";
        if (message.message == WM_APP + 1) message.message = WM_NULL; // replaced, so that the message is handled here
    });
    SendMessage(window, WM_APP);
    PostMessage(window, WM_APP);
    PostMessage(window, WM_APP + 1);
    MSG message;
    PeekMessage(&message, nullptr, 0, 0, PM_NOREMOVE);
    desktop.pump();
    // The sent message passes only the first hook. The posted one is seen twice by the second
    // hook, by the peek and when it is removed, and then reaches the window.
    EXPECT_EQ(order, "sent window looked taken window ");
    EXPECT_TRUE(UnhookWindowsHook(sent));
    EXPECT_TRUE(UnhookWindowsHook(taken));
    EXPECT_FALSE(UnhookWindowsHook(taken));
    SendMessage(window, WM_APP);
    EXPECT_EQ(order, "sent window looked taken window window ");
}

// Windows may still need their temporary files while they handle WM_ENDSESSION. Afterwards the process ends without
// running destructors.
TEST(TheDesktop, takesTemporaryFoldersWithItWhenItDies) {
    const std::string folder = createTempFolder("gone").valueOr({});
    ASSERT_TRUE(createFolders(folder + "/inside") && replaceFile(folder + "/inside/page.htm", "text"));
    TestWindow window("window", {100, 100, 400, 300});
    int askedWithFolder = 0;
    window.answer = [&](UINT message, WPARAM, LPARAM) {
        if (message == WM_ENDSESSION) askedWithFolder += folderExists(folder);
        return std::optional<LRESULT>();
    };
    hostClient().endAsked(false);
    desktop.pump();
    hostClient().endAsked(true);
    EXPECT_EQ(askedWithFolder, 1) << "otherwise unsaved pictures would be kept twice";
    EXPECT_FALSE(folderExists(folder));
    MSG message;
    // Removes the quit message, which would otherwise end the next loop on this thread.
    EXPECT_TRUE(PeekMessage(&message, nullptr, WM_QUIT, WM_QUIT, PM_REMOVE));
}

} // namespace
