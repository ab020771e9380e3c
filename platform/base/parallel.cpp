#include "platform/base/parallel.h"

#include <algorithm>
#include <atomic>
#include <exception>
#include <mutex>
#include <system_error>
#include <thread>
#include <utility>
#include <vector>

namespace {
thread_local bool worksAlone = false;

class Pieces {
public:
    Pieces(int count, int threads, const std::function<void(int, int)>& work)
        : count(count)
        , size(std::max(1, (count + threads * 4 - 1) / (threads * 4)))
        , work(work) {}

    void run() noexcept {
        for (int from; (from = next.fetch_add(size)) < count;) {
            try {
                work(from, std::min(from + size, count));
            } catch (...) {
                std::lock_guard guard(mutex);
                failure = std::current_exception();
            }
        }
    }

    void finish() const {
        if (failure) std::rethrow_exception(failure);
    }

private:
    const int count, size;
    const std::function<void(int, int)>& work;
    std::atomic<int> next = 0;
    std::mutex mutex;
    std::exception_ptr failure;
};
} // namespace

void inParallel(int count, int threads, const std::function<void(int from, int to)>& work) {
    if (threads <= 1) {
        if (count > 0) work(0, count);
        return;
    }
    if (worksAlone) { // in pieces all the same, since work may look between them whether it is still wanted
        const int size = std::max(1, count / 16);
        for (int from = 0; from < count; from += size)
            work(from, std::min(count, from + size));
        return;
    }
    Pieces pieces(count, threads, work);
    {
        std::vector<std::jthread> helpers;
        helpers.reserve(size_t(threads) - 1);
        try {
            while (helpers.size() + 1 < size_t(threads))
                helpers.emplace_back([&] { pieces.run(); });
        } catch (const std::system_error&) { // no more threads to be had: those that run do the work
        }
        pieces.run();
    }
    pieces.finish();
}

WorksAlone::WorksAlone()
    : before(std::exchange(worksAlone, true)) {}
WorksAlone::~WorksAlone() { worksAlone = before; }

int threadsFor(size_t count, size_t share) {
    const size_t cores = std::max(1u, std::thread::hardware_concurrency());
    return int(std::clamp<size_t>(count / share, 1, cores));
}
