// Posting and taking messages, beside a plain deque with a mutex: the least that any queue between threads costs.
#include "platform/base/message_queue.h"

#include <benchmark/benchmark.h>

#include <thread>

namespace {
// 4 × 25,000 gives the 100,000 messages in the benchmark's name.
constexpr int threads = 4, posts = 25000;

// The senders post while the calling thread takes, so post must allow calls from several threads
// at once. Starting and joining the senders is part of the measured time.
template <typename Post, typename Take>
void run(benchmark::State& state, Post post, Take take) {
    for (auto _ : state) {
        std::vector<std::jthread> senders;
        for (int i = 0; i < threads; ++i)
            senders.emplace_back([&] {
                // The time is 1 because post() would otherwise fetch the current time for a 0.
                for (int n = 0; n < posts; ++n)
                    post(MSG{nullptr, 1000, WPARAM(n), 0, 1});
            });
        for (int received = 0; received < threads * posts;)
            received += take();
    }
    state.SetItemsProcessed(int64_t(state.iterations()) * threads * posts);
}

void messageQueue(benchmark::State& state) {
    MessageQueue& queue = MessageQueue::current();
    MSG message;
    // get() is true for these messages, which counts as 1 received.
    run(
        state, [&](const MSG& posted) { queue.post(posted); }, [&] { return int(queue.get(message)); });
}
// Real time, because the senders' work doesn't show in the CPU time of the main thread.
BENCHMARK(messageQueue)->Name("100,000 messages from 4 threads")->UseRealTime()->Unit(benchmark::kMillisecond);

void plainDeque(benchmark::State& state) {
    std::mutex lock;
    std::condition_variable changed;
    std::deque<MSG> messages;
    auto post = [&](const MSG& posted) {
        std::lock_guard guard(lock);
        messages.push_back(posted);
        // One is enough, as a single thread waits.
        changed.notify_one();
    };
    auto take = [&] {
        std::unique_lock guard(lock);
        changed.wait(guard, [&] { return !messages.empty(); });
        messages.pop_front();
        return 1;
    };
    run(state, post, take);
}
BENCHMARK(plainDeque)->Name("a deque with a lock")->UseRealTime()->Unit(benchmark::kMillisecond);
} // namespace
