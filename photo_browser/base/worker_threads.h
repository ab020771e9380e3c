// Worker threads of the program. They are asked to end and never killed, since a killed thread would keep its locks.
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

// Runs the derived class's Run() in a thread. It can be started again after that has ended. Derived classes must call
// End() in their own destructor, since Run() uses their members.
class CThread {
public:
    static constexpr int neverStarted = -2, stillRunning = 259;

    CThread() = default;
    CThread(const CThread&) = delete;
    CThread& operator=(const CThread&) = delete;
    virtual ~CThread();

    void Start(); // throws CThreadException
    bool IsRunning() const;
    int GetExitCode() const { return exitCode; } // the result of Run()
    void RequestStop();
    // Asks the thread to stop and waits for its end. Returns false if it still runs after that time.
    bool End(int milliseconds = waitForever);

protected:
    virtual int Run() = 0;            // called on the new thread
    virtual void OnStopRequested() {} // called on the thread that requests the stop; must end what Run() waits for
    bool IsStopRequested() const { return stopRequest; }

private:
    std::atomic<bool> stopRequest = false;
    std::atomic<int> exitCode = neverStarted;
    Thread thread;
};

// Keeps threads whose owners were destroyed until they or the program end.
class CThreadList {
public:
    ~CThreadList() { StopAll(); }
    void Add(std::unique_ptr<CThread> thread);
    // Asks all threads to stop and waits for their end. Those that still run after that time are abandoned, so that the
    // program can quit.
    void StopAll(int milliseconds = 30'000);

private:
    std::list<std::unique_ptr<CThread>> threads;
};
