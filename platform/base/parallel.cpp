#include "platform/base/parallel.h"

#include <sys/resource.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <deque>
#include <exception>
#include <map>
#include <mutex>
#include <system_error>
#include <thread>
#include <utility>

namespace {
thread_local bool worksAlone = false;

// Cached, since the system reads a file to answer.
size_t countCores() {
    static const size_t cores = std::max(1u, std::thread::hardware_concurrency());
    return cores;
}

// Threads that are kept for the next call: starting one takes longer than processing a small picture.
class Helpers {
public:
    // One set of threads for each priority, since a thread can't raise its priority later.
    static Helpers& ofThisPriority() {
        static std::mutex lock;
        static auto& all = *new std::map<int, Helpers>; // never destroyed: its threads wait until the process ends
        const std::lock_guard guard(lock);
        return all[getpriority(PRIO_PROCESS, id_t(gettid()))];
    }

    // Returns when all threads that have started on the work are done. If no thread can be started, the caller works
    // alone.
    void workWith(int others, const std::function<void()>& work) {
        Task task{work, others};
        {
            const std::lock_guard guard(lock);
            tasks.push_back(&task);
            int missing = -resting;
            for (const Task* each : tasks)
                missing += each->wanted;
            while (missing-- > 0 && start()) {
            }
        }
        for (int i = 0; i < others; ++i)
            came.notify_one();
        work();
        std::unique_lock guard(lock);
        std::erase(tasks, &task);
        task.done.wait(guard, [&] { return task.running == 0; });
    }

private:
    struct Task {
        const std::function<void()>& work;
        int wanted, running = 0;
        std::condition_variable done;
    };

    bool start() {
        try {
            std::thread([this] { help(); }).detach();
            ++resting;
            return true;
        } catch (const std::system_error&) {
            return false;
        }
    }

    void help() {
        const int most = int(countCores());
        std::unique_lock guard(lock);
        --resting;
        for (;;) {
            if (tasks.empty()) {
                if (resting >= most) return;
                ++resting;
                came.wait(guard, [&] { return !tasks.empty(); });
                --resting;
            }
            Task& task = *tasks.front();
            if (--task.wanted == 0) tasks.pop_front();
            ++task.running;
            guard.unlock();
            task.work();
            guard.lock();
            if (--task.running == 0) task.done.notify_one();
        }
    }

    std::mutex lock;
    std::condition_variable came;
    std::deque<Task*> tasks; // tasks that can use more threads
    int resting = 0; // includes threads that were just started; otherwise the next caller would start as many again
};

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
    if (worksAlone) { // split into pieces nevertheless, since the work may check for a cancellation between them
        const int size = std::max(1, count / 16);
        for (int from = 0; from < count; from += size)
            work(from, std::min(count, from + size));
        return;
    }
    Pieces pieces(count, threads, work);
    Helpers::ofThisPriority().workWith(threads - 1, [&] { pieces.run(); });
    pieces.finish();
}

WorksAlone::WorksAlone()
    : before(std::exchange(worksAlone, true)) {}
WorksAlone::~WorksAlone() { worksAlone = before; }
bool WorksAlone::isOn() { return worksAlone; }

int threadsFor(size_t count, size_t share) {
    const size_t cores = countCores();
    return int(std::clamp<size_t>(count / share, 1, cores));
}
