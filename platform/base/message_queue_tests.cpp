#include "platform/base/message_queue.h"

#include <gmock/gmock.h>

#include <atomic>

#include "platform/base/time.h"

using testing::ElementsAre;

namespace {
HWND window(int number) { return reinterpret_cast<HWND>(intptr_t(number)); }

std::vector<UINT> takeAll(MessageQueue& queue) {
    std::vector<UINT> messages;
    for (MSG message; queue.peek(message);)
        messages.push_back(message.message);
    return messages;
}

TEST(MessageQueue, KeepsEveryPostOfFourThreadsInOrder) {
    constexpr int threads = 4, posts = 25000;
    MessageQueue& queue = MessageQueue::current();
    std::vector<Thread> senders;
    for (int i = 0; i < threads; ++i)
        senders.emplace_back("sender", [&queue, i](std::stop_token) {
            for (int n = 0; n < posts; ++n)
                queue.post(nullptr, 1000, WPARAM(i), n);
        });
    std::vector<LPARAM> next(threads, 0);
    MSG message;
    for (int received = 0; received < threads * posts; ++received) {
        ASSERT_TRUE(queue.get(message));
        ASSERT_EQ(message.lParam, next[message.wParam]++);
    }
    EXPECT_FALSE(queue.hasMessage());
}

TEST(MessageQueue, FiltersWithoutDisturbingTheOrder) {
    MessageQueue& queue = MessageQueue::current();
    for (UINT message : {1u, 2u, 3u, 4u, 5u})
        queue.post(window(message % 2 ? 1 : 2), message);
    queue.post(nullptr, 6);

    MSG message;
    ASSERT_TRUE(queue.peek(message, {window(2)}, false));
    EXPECT_EQ(message.message, 2u);
    ASSERT_TRUE(queue.peek(message, {nullptr, 4, 5}));
    EXPECT_EQ(message.message, 4u);
    ASSERT_TRUE(queue.peek(message, {.threadOnly = true}));
    EXPECT_EQ(message.message, 6u);
    EXPECT_FALSE(queue.peek(message, {window(3)}));
    queue.removeMessages({window(2)});
    EXPECT_THAT(takeAll(queue), ElementsAre(1, 3, 5));
}

TEST(MessageQueue, ServesCallsInTheirPlaceAndThenGivesAnEmptyMessage) {
    MessageQueue& queue = MessageQueue::current();
    std::vector<int> seen;
    queue.post(nullptr, 1);
    queue.postCall([&] { seen.push_back(int(queue.hasMessage({nullptr, 2, 2}))); });
    queue.post(nullptr, 2);

    MSG message;
    ASSERT_TRUE(queue.peek(message, {nullptr, 2, 2}, false)); // with a filter, no calls are run
    EXPECT_TRUE(seen.empty());
    ASSERT_TRUE(queue.get(message));
    EXPECT_EQ(message.message, 1u);
    ASSERT_TRUE(queue.get(message));
    EXPECT_EQ(message.message, WM_NULL);
    EXPECT_THAT(seen, ElementsAre(1));
    ASSERT_TRUE(queue.get(message));
    EXPECT_EQ(message.message, 2u);

    queue.postQuit(7);
    queue.post(nullptr, 3);
    ASSERT_TRUE(queue.get(message));
    EXPECT_FALSE(queue.get(message));
    EXPECT_EQ(message.wParam, 7u);
    EXPECT_FALSE(queue.peek(message));
}

// Results of workers are taken in the idle work of message loops, which follows only after an empty message. So a call
// that arrives just before the queue goes to sleep must also lead to an empty message.
TEST(MessageQueue, NoCallIsServedWithoutAnEmptyMessage) {
    constexpr int turns = 30'000;
    constexpr UINT missed = 1000;
    MessageQueue& queue = MessageQueue::current();
    std::atomic<int> seen = 0;
    Thread caller("caller", [&](std::stop_token) {
        for (int turn = 0; turn < turns; ++turn) {
            queue.postCall([] {});
            for (const uint64_t end = GetTickCount64() + 60'000; seen <= turn;)
                if (GetTickCount64() > end) {
                    queue.post(nullptr, missed);
                    return;
                }
        }
    });
    for (MSG message; seen < turns; ++seen) {
        ASSERT_TRUE(queue.get(message));
        ASSERT_EQ(message.message, WM_NULL) << "after " << seen;
    }
}

TEST(MessageQueue, ThreadsThatCallEachOtherDontHang) {
    MessageQueue& here = MessageQueue::current();
    int depth = 0;
    Thread other("other", [](std::stop_token stop) {
        for (MSG message; !stop.stop_requested();)
            if (MessageQueue::current().wait(waitForever).result == MessageQueue::WaitResult::message)
                MessageQueue::current().peek(message);
    });
    // Five calls back and forth, each waiting for the next one.
    std::function<void()> bounce = [&] {
        if (++depth < 10) (depth % 2 ? here : other.queue()).sendCall(bounce);
    };
    EXPECT_TRUE(other.queue().sendCall(bounce));
    EXPECT_EQ(depth, 10);
    EXPECT_FALSE(other.queue().sendCall([] { throw std::runtime_error("no"); }));
}

TEST(MessageQueue, CallsToAThreadThatEndsReturn) {
    Event started;
    Thread brief("brief", [&](std::stop_token) {
        started.set();
        while (!MessageQueue::current().hasCalls())
            Sleep(1);
    });
    started.wait();
    bool ran = false;
    EXPECT_FALSE(brief.queue().sendCall([&] { ran = true; }));
    EXPECT_FALSE(ran);
    brief.join();
    EXPECT_FALSE(brief.queue().postCall([] {}));
    EXPECT_EQ(MessageQueue::ofThread(brief.id()), nullptr);
}

TEST(MessageQueue, ReportsAnEventBeforeAMessage) {
    using enum MessageQueue::WaitResult;
    MessageQueue& queue = MessageQueue::current();
    Event once, lasting(Event::manualReset);
    EXPECT_EQ(queue.wait(5, {&once, &lasting}).result, timeout);
    queue.post(nullptr, 1);
    lasting.set();
    once.set();
    for (size_t expected : {0u, 1u, 1u}) {
        auto waited = queue.wait(waitForever, {&once, &lasting});
        EXPECT_EQ(waited.result, event);
        EXPECT_EQ(waited.event, expected);
    }
    lasting.reset();
    EXPECT_EQ(queue.wait(waitForever, {&once, &lasting}).result, message);
    takeAll(queue);

    Thread setter("setter", [&](std::stop_token) {
        Sleep(10);
        once.set();
    });
    EXPECT_EQ(queue.wait(waitForever, {&lasting, &once}).event, 1u);
    queue.wake();
    EXPECT_EQ(queue.wait(waitForever).result, woken);
    EXPECT_EQ(queue.wait(waitForever, {&setter.ended()}).result, event);
}

// A source that works like a timer, and a host that sleeps in its own way.
class Ticks : public MessageSource {
public:
    bool next(const MessageFilter& filter, bool remove, MSG& message) override {
        MSG tick{window(1), 0x113};
        if (timeUntilNext() > 0 || !filter.matches(tick)) return false;
        message = tick;
        if (remove) due = GetTickCount64() + 15;
        return true;
    }
    int timeUntilNext() override { return int(std::max<int64_t>(0, int64_t(due - GetTickCount64()))); }

private:
    uint64_t due = GetTickCount64() + 15;
};

class Host : public WaitHost {
public:
    void wait(int milliseconds) override {
        ++waits;
        woken.wait(milliseconds);
    }
    void poll() override {}
    void wake() override { woken.set(); }
    std::atomic<int> waits = 0;

private:
    Event woken;
};

TEST(MessageQueue, SourcesComeLastAndTheHostIsWokenByOtherThreads) {
    MessageQueue& queue = MessageQueue::current();
    Ticks ticks;
    Host host;
    queue.addSource(&ticks);
    queue.setHost(&host);
    Sleep(20);
    queue.post(nullptr, 1);
    MSG message;
    for (UINT expected : {1u, 0x113u, 0x113u}) {
        ASSERT_TRUE(queue.get(message));
        EXPECT_EQ(message.message, expected);
    }
    queue.removeSource(&ticks);
    Thread poster("poster", [&, before = host.waits.load()](std::stop_token) {
        while (host.waits == before)
            Sleep(1);
        queue.post(nullptr, 2);
    });
    ASSERT_TRUE(queue.get(message));
    EXPECT_EQ(message.message, 2u);
    EXPECT_LE(host.waits, 6); // few waits: it sleeps instead of spinning
    queue.setHost(nullptr);
}
} // namespace
