/*
 * Runs real worker threads against the work queue and the latest-request helper. Jobs work on
 * other threads, while results, errors and the freeing of jobs are expected back on the thread
 * that added them, as it reads its messages. The tests therefore add jobs, let loopUntil handle
 * messages until a condition on shared answers or counters holds, and then compare. Where a
 * particular overlap matters, they wait for a counter such as begun instead of trusting the speed
 * of the threads.
 */
#include "platform/base/work_queue.h"

#include <gmock/gmock.h>

#include <atomic>

#include "platform/base/latest_request.h"
#include "platform/base/message_queue.h"
#include "platform/base/silent_disks.h"
#include "platform/base/time.h"

using testing::ElementsAre;

namespace {
// Takes the place of any message loop: the program's, a dialog's or a menu's.
template <typename Condition>
void loopUntil(Condition isOver) {
    // The minute is only the limit for a failing test; a condition that comes true ends the loop
    // at once.
    const uint64_t end = GetTickCount64() + 60'000;
    // Waits only when no message is there, and briefly, since a worker can fulfil the condition by
    // changing a counter without sending a message.
    while (!isOver() && GetTickCount64() < end)
        if (MSG message; !MessageQueue::current().peek(message)) MessageQueue::current().wait(20);
    // A failed assertion leaves this function only, so the calling test goes on with its next
    // line.
    ASSERT_TRUE(isOver());
}

TEST(WorkQueue, BringsValuesAndErrorsToItsOwner) {
    WorkQueue queue("test", 3);
    const ThreadId owner = GetCurrentThreadId();
    std::vector<std::string> answers;
    // Turns errors into text as well, so that one list shows the order of both: an error with the
    // text "file" becomes "no file".
    const auto take = [&](const Result<std::string>& result) {
        EXPECT_EQ(GetCurrentThreadId(), owner);
        answers.push_back(result ? *result : "no " + result.error().text);
    };
    queue.add(jobOf(
        [&](std::stop_token) {
            // With three workers, the other two jobs can finish during this sleep. The expected
            // answers still begin with this job, because results keep the order in which jobs were
            // added.
            Sleep(30);
            return std::string(GetCurrentThreadId() == owner ? "here" : "elsewhere");
        },
        take));
    queue.add(jobOf([](std::stop_token) -> Result<std::string> { return Error{2, "file"}; }, take));
    // An exception that leaves a job reaches the owner as an error with the exception's text.
    queue.add(jobOf([](std::stop_token) -> std::string { throw std::runtime_error("memory"); }, take));
    loopUntil([&] { return answers.size() == 3; });
    EXPECT_THAT(answers, ElementsAre("elsewhere", "no file", "no memory"));
}

TEST(WorkQueue, ResultsGoOnWhileOneOfThemRunsALoopOrThrows) {
    WorkQueue queue("test", 2);
    std::vector<int> answers;
    // This handler stays on the stack until two more answers exist, so the queue must go on
    // delivering while a handler runs. Hence 2 and 3 are stored before 1.
    queue.add(jobOf([](std::stop_token) {},
                    [&](const Result<void>&) {
                        // Like a message box that the result has opened.
                        loopUntil([&] { return answers.size() == 2; });
                        answers.push_back(1);
                        throw std::runtime_error("a handler failed");
                    }));
    for (const int number : {2, 3})
        queue.add(
            jobOf([=](std::stop_token) { return number; }, [&](Result<int> result) { answers.push_back(*result); }));
    loopUntil([&] { return answers.size() == 3; });
    EXPECT_THAT(answers, ElementsAre(2, 3, 1));
    // Shows that the queue still delivers after the exception from the handler above.
    queue.add(jobOf([](std::stop_token) { return 4; }, [&](Result<int> result) { answers.push_back(*result); }));
    loopUntil([&] { return answers.size() == 4; });
}

// Jobs that run until they are cancelled, and counters of what happened to them.
struct Fates {
    // Atomic because workers count here while the test's thread reads. The plain counters below
    // are meant for the owner's thread alone.
    std::atomic<int> begun = 0;
    int dropped = 0, freedHere = 0;
};
class EndlessJob final : public Job {
public:
    explicit EndlessJob(Fates& fates)
        : fates(fates) {}
    // Adds 1 if the job is destroyed on the thread that created it, otherwise 0, so a job freed by
    // a worker would be missing from the count.
    ~EndlessJob() override { fates.freedHere += GetCurrentThreadId() == owner; }
    void work() override {
        ++fates.begun;
        // Looks for the request about every millisecond, so work() returns soon after a
        // cancellation but not without one.
        while (!cancellation.stop_requested())
            Sleep(1);
    }
    void deliver() override { ADD_FAILURE() << "it has no result"; }
    void drop() override { ++fates.dropped; }

private:
    Fates& fates;
    const ThreadId owner = GetCurrentThreadId();
};

TEST(WorkQueue, ACancelledJobHoldsUpNobodyAndIsFreedByItsOwner) {
    Fates fates;
    WorkQueue queue("test", 2);
    const auto endless = queue.add(std::make_unique<EndlessJob>(fates));
    bool cameLater = false;
    queue.add(jobOf([](std::stop_token) {}, [&](const Result<void>&) { cameLater = true; }));
    loopUntil([&] { return fates.begun == 1; });
    EXPECT_FALSE(cameLater); // results are delivered in the order of the requests
    EXPECT_TRUE(queue.cancel(endless));
    // The job is already cancelled, so a second call finds nothing to do and returns false.
    EXPECT_FALSE(queue.cancel(endless));
    // The cancelled job no longer holds back the later result, and its object is freed once its
    // worker has left work().
    loopUntil([&] { return cameLater && fates.freedHere == 1; });
}

TEST(WorkQueue, StoppedItDropsWhatWaitsAndMayStartAgain) {
    Fates fates;
    // With a single worker, the first endless job keeps the other two waiting.
    WorkQueue queue("test", 1);
    for (int i = 0; i < 3; ++i)
        queue.add(std::make_unique<EndlessJob>(fates));
    loopUntil([&] { return fates.begun == 1; });
    EXPECT_TRUE(queue.stop());
    // Only the two jobs that hadn't begun are dropped; the running one is cancelled, but all three
    // are freed by the time stop() returns.
    EXPECT_EQ(fates.dropped, 2);
    EXPECT_EQ(fates.freedHere, 3);
    bool isDone = false;
    queue.add(jobOf([](std::stop_token) {}, [&](const Result<void>&) { isDone = true; }));
    loopUntil([&] { return isDone; });
}

TEST(WorkQueue, WhileADiskIsSilentItWaitsOnlyForWorkersThatDoSomething) {
    // This is global state, so the test sets it back to 0 at its end.
    silentDisks = 1;
    const uint64_t start = GetTickCount64();
    // The jobs share the ownership, so the event stays valid for workers that are still waiting on
    // it after stop() has given up.
    const auto answer = std::make_shared<Event>(Event::manualReset);
    std::atomic<int> begun = 0, saved = 0;
    WorkQueue hanging("test", 2), saving("test", 1);
    for (int i = 0; i < 2; ++i)
        hanging.add(jobOf(
                        [&begun, answer](std::stop_token) {
                            ++begun;
                            answer->wait(60'000);
                        },
                        [](const Result<void>&) {}),
                    WorkQueue::Lane::loose);
    saving.add(jobOf(
                   [&](std::stop_token) {
                       ++begun;
                       // Keeps the processor busy instead of sleeping, which sets this worker
                       // apart from the two that are blocked.
                       for (const uint64_t end = GetTickCount64() + 2000; GetTickCount64() < end;) {
                       }
                       ++saved;
                   },
                   [](const Result<void>&) {}),
               WorkQueue::Lane::loose);
    loopUntil([&] { return begun == 3; });
    EXPECT_TRUE(saving.stop());
    EXPECT_EQ(saved, 1);
    EXPECT_FALSE(hanging.stop());
    // Far less than the 60 seconds for which the hanging jobs would wait, so stop() can't simply
    // have waited for them.
    EXPECT_LT(GetTickCount64() - start, 25'000u);
    answer->set();
    silentDisks = 0;
}

TEST(LatestRequest, OnlyTheNewestQuestionIsAnswered) {
    std::vector<int> answers;
    const auto answer = [&](Result<int> result) { answers.push_back(*result); };
    LatestRequest request;
    {
        // Destroyed at the end of this block, which must keep its answer of -1 out of the list.
        LatestRequest ofAClosedWindow;
        ofAClosedWindow.ask([](std::stop_token) { return -1; }, answer);
        // Each question replaces the one before, so of the answers 0 to 49 only 49 may arrive.
        for (int i = 0; i < 50; ++i)
            request.ask(
                [i](std::stop_token stop) {
                    for (int part = 0; part < 5 && !stop.stop_requested(); ++part)
                        Sleep(1);
                    return i;
                },
                answer);
        EXPECT_TRUE(request.isWaiting());
    }
    loopUntil([&] { return !request.isWaiting(); });
    EXPECT_THAT(answers, ElementsAre(49));
    WorkQueue::stopLasting();
}
} // namespace
