/*
 * Runs a virtual function in a thread that can be started again, and stops it only by asking. The
 * stop flag and the exit code are shared between both threads. CThreadList takes over threads from
 * their owners and waits for them all within one time limit.
 */
#include "photo_browser/base/worker_threads.h"

#include <algorithm>
#include <vector>

#include "platform/base/time.h"

CThread::~CThread() { End(); }

void CThread::Start() {
    if (IsRunning()) throw CThreadException(CThreadException::AlreadyStarted, "Thread is already started!");
    // Both values are set before the thread exists. Later, they could wipe out a new stop request
    // or the result of a short Run().
    stopRequest = false;
    exitCode = stillRunning;
    try {
        thread = Thread("worker", [this](std::stop_token) { exitCode = Run(); });
    } catch (const std::exception& error) {
        exitCode = neverStarted;
        throw CThreadException(CThreadException::NotStarted, error.what());
    }
}

bool CThread::IsRunning() const { return thread && !thread.hasEnded(); }

void CThread::RequestStop() {
    // Set before OnStopRequested() wakes Run(), which would otherwise find no request and wait
    // again.
    stopRequest = true;
    thread.askToEnd();
    OnStopRequested();
}

bool CThread::End(int milliseconds) {
    if (!thread) return true;
    RequestStop();
    if (!thread.hasEnded(milliseconds)) return false;
    thread.join();
    return true;
}

void CThreadList::Add(std::unique_ptr<CThread> thread) {
    std::erase_if(threads, [](const auto& each) { return !each->IsRunning(); });
    threads.push_back(std::move(thread));
}

namespace {
// Objects of abandoned threads are never deleted, since the threads still use them, even while the process ends.
std::vector<CThread*>& leftAlone() {
    static auto* const threads = new std::vector<CThread*>;
    return *threads;
}
} // namespace

void CThreadList::StopAll(int milliseconds) {
    // All are asked first, so that they end side by side while the loop below waits.
    for (const auto& thread : threads)
        thread->RequestStop();
    const uint64_t end = GetTickCount64() + uint64_t(milliseconds);
    for (auto& thread : threads) {
        const uint64_t now = GetTickCount64();
        // With a limit of 100 ms, a first thread that takes 70 leaves 30 for the others. After the
        // limit the wait is 0, which still collects threads that have ended.
        if (!thread->End(int(end > now ? end - now : 0))) leftAlone().push_back(thread.release());
    }
    threads.clear();
}
