// Worker threads of the program. They end by being asked, never by force: a thread that is killed keeps its locks.
#pragma once

#include <atomic>
#include <list>
#include <memory>
#include <stdexcept>

#include "platform/base/thread.h"

class CThreadException : public std::runtime_error {
public:
    enum Code { NotStarted = 1, AlreadyStarted = 2 };
    CThreadException(Code code, const std::string& text)
        : std::runtime_error(text)
        , code(code) {}
    const Code code;
};

// One thread at a time runs the derived class's Run(); afterwards it may be started again. Derived classes end their
// thread in their own destructor, since Run() uses their members.
class CThread {
public:
    static constexpr int neverStarted = -2, stillRunning = 259;

    CThread() = default;
    CThread(const CThread&) = delete;
    CThread& operator=(const CThread&) = delete;
    virtual ~CThread();

    void Start(); // throws CThreadException
    bool IsRunning() const;
    int GetExitCode() const { return exitCode; } // what Run() answered
    void RequestStop();
    // Asks the thread to stop and waits. False: it still runs.
    bool End(int milliseconds = waitForever);

protected:
    virtual int Run() = 0;            // on the new thread
    virtual void OnStopRequested() {} // on the asking thread: ends what Run() waits for
    bool IsStopRequested() const { return stopRequest; }

private:
    std::atomic<bool> stopRequest = false;
    std::atomic<int> exitCode = neverStarted;
    Thread thread;
};

// Threads whose owners have gone, until the program ends.
class CThreadList {
public:
    ~CThreadList() { StopAll(); }
    void Add(std::unique_ptr<CThread> thread);
    // Asks all of them to stop and waits. Who hasn't ended by then is left alone, so that the program can still end.
    void StopAll(int milliseconds = 30'000);

private:
    std::list<std::unique_ptr<CThread>> threads;
};
