/*
 * Tests threads, locks, shared memory, child processes, modules and a list that changes during
 * iteration. They use real threads, fork() and /bin/sh rather than substitutes. Pipes and flags
 * tell when the other side has reached a certain point. Long limits such as 60 seconds only end a
 * test that hangs, while the short ones are meant to run out.
 */
#include "platform/base/bytes.h"
#include "platform/base/events.h"

#include <gtest/gtest.h>
#include <poll.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <csignal>
#include <cstring>
#include <optional>
#include <thread>

#include "platform/base/file.h"
#include "platform/base/guarded_list.h"
#include "platform/base/module.h"
#include "platform/base/process.h"
#include "platform/base/test_folder.h"
#include "platform/base/thread.h"

namespace {
TEST(Event, OneWaitTakesAnAutomaticSignal) {
    Event turn;
    std::atomic<int> passed = 0;
    std::vector<Thread> threads;
    for (int i = 0; i < 3; ++i)
        threads.emplace_back("waits", [&](std::stop_token) { passed += turn.wait(60'000); });
    for (int expected = 1; expected <= 3; ++expected) {
        turn.set();
        // The next set() must wait until this signal has been taken, since two signals in a row
        // would merge into one.
        while (passed < expected)
            Sleep(1);
        // Gives a second thread time to pass, if one signal had wrongly released several.
        Sleep(2);
        EXPECT_EQ(passed, expected);
    }
}

TEST(Thread, EndsWhenAsked) {
    Event asked;
    Thread thread("works", [&](std::stop_token stop) {
        while (!stop.stop_requested())
            Sleep(1);
        asked.set();
    });
    EXPECT_FALSE(thread.hasEnded(5));
    // Replacing the thread must ask it to stop and wait for its end, because the next line checks
    // the event without waiting.
    thread = Thread();
    EXPECT_TRUE(asked.wait(0));
}

TEST(NamedMutex, ExcludesProcessesAndIsFreedByDeath) {
    int ready[2];
    ASSERT_EQ(pipe(ready), 0);
    cacheFolder(); // creates the folder of the lock file before there are two processes
    pid_t holder = fork();
    if (holder == 0) {
        NamedMutex mutex("test/mutex");
        // The second lock raises the shared depth to 2, and destroying the temporary object
        // doesn't unlock it. The unlock() below brings it back to 1, so the mutex is still held
        // when the byte is written.
        bool held = mutex.lock() && NamedMutex("test/mutex").lock(0); // again by the same thread
        mutex.unlock();
        if (held && write(ready[1], "x", 1) == 1) pause();
        _exit(1);
    }
    char byte;
    // Returns once the child holds the mutex, so that the attempt below can't come too early.
    ASSERT_EQ(read(ready[0], &byte, 1), 1);
    NamedMutex mutex("test/mutex");
    EXPECT_FALSE(mutex.lock(20));
    kill(holder, SIGKILL);
    waitpid(holder, nullptr, 0);
    EXPECT_TRUE(mutex.lock(60'000));
    mutex.unlock();
}

TEST(SharedMemory, IsZeroedForTheFirstAndSharedByTheNext) {
    {
        // Each call opens the file anew, and flock() treats the two descriptors like those of two
        // processes. So the second finds the block in use, even within one program.
        auto first = SharedMemory::open("test", 100), second = SharedMemory::open("test", 100);
        ASSERT_TRUE(first && second);
        EXPECT_TRUE(first->wasCreated() && !second->wasCreated());
        std::strcpy(static_cast<char*>(first->data()), "seen");
        EXPECT_STREQ(static_cast<char*>(second->data()), "seen");
    }
    // Both objects are gone, so nobody holds the shared lock and the block counts as new. The old
    // text must have been wiped.
    auto later = SharedMemory::open("test", 100);
    ASSERT_TRUE(later && later->wasCreated());
    EXPECT_STREQ(static_cast<char*>(later->data()), "");
}

TEST(Process, PassesArgumentsAsTheyAre) {
    TestFolder folder;
    // With -c, the shell takes the next argument as $0. Its quotes, semicolon and $(touch x) would
    // come out changed if a shell had parsed them on the way.
    auto shell =
        Process::start("/bin/sh", {"-c", "echo \"$0\" > out; exit 3", "a b; $(touch x) 'q'"}, {.folder = folder.path});
    ASSERT_TRUE(shell && shell->wait(60'000));
    EXPECT_EQ(shell->exitCode(), 3);
    EXPECT_EQ(readTextFile(folder.path + "/out").valueOr(""), "a b; $(touch x) 'q'\n");
    // None of these may start: a missing file, a name that would need a search in PATH, a relative
    // path and an empty one.
    for (const char* program : {"/missing", "sh", "../bin/sh", ""})
        EXPECT_FALSE(Process::start(program, {})) << program;
}

TEST(Process, TalksWithMoreThanAPipeHolds) {
    // Far more than a pipe usually takes. As tr writes while it reads, sending all input before
    // reading any output would leave both sides blocked.
    const std::string text(3'000'000, 'x');
    size_t given = 0;
    std::string answer;
    auto filter =
        Process::start("/bin/sh", {"-c", "tr x \"$LETTER\"; exit 3"}, {.environment = {"LETTER=y"}, .talks = true});
    ASSERT_TRUE(filter);
    const auto talked = filter->talk({.input =
                                          [&] {
                                              const auto left = asBytes(text).subspan(given);
                                              // The calls return three pieces of 1,000,000 bytes
                                              // and then an empty one. The empty one has to end
                                              // the input, or tr would wait for more.
                                              const auto next = left.first(std::min<size_t>(left.size(), 1'000'000));
                                              given += next.size();
                                              return next;
                                          },
                                      .output =
                                          [&](std::span<const uint8_t> bytes) {
                                              answer.append(bytes.begin(), bytes.end());
                                              return true;
                                          }});
    EXPECT_TRUE(talked);
    // Compared as a truth value, so that a failure prints the length and not millions of letters.
    EXPECT_TRUE(answer == std::string(text.size(), 'y')) << answer.size();
    EXPECT_EQ(filter->exitCode(), 3);
}

TEST(Process, StopsTalkingInTime) {
    struct Case {
        const char* script;
        bool patient;
    };
    // In the patient cases, talk() must come to an end by itself although goesOn always agrees. In
    // the others, only goesOn can end it, and the program has to be stopped with exit code -1.
    for (const auto& [script, patient] : {Case{"exec 0<&-; echo", true},      // doesn't read its input
                                          Case{"sleep 60 &", true},           // its child process keeps the pipe open
                                          Case{"while :; do :; done", false}, // loops without any output
                                          // Loops after closing its output.
                                          Case{"exec 1>&-; while :; do :; done", false}}) {
        auto program = Process::start("/bin/sh", {"-c", script}, {.talks = true});
        ASSERT_TRUE(program);
        const std::string much(1000, 'x');
        int asked = 0;
        // The input never runs out, as each call offers the same 1000 bytes. Without patience,
        // goesOn agrees four times and refuses at the fifth call.
        const auto talked =
            program->talk({.input = [&] { return asBytes(much); }, .goesOn = [&] { return patient || ++asked < 5; }});
        EXPECT_EQ(bool(talked), patient) << script;
        EXPECT_TRUE(program->wait(60'000)) << script;
        EXPECT_EQ(program->exitCode(), patient ? 0 : -1) << script;
    }
}

TEST(Process, KeepsToItsLimits) {
    // The shell waits at "read go" until its input has a line or ends, and then doubles a string
    // until it reaches the limit of 100 MiB.
    auto eats = Process::start("/bin/sh", {"-c", "read go; x=x; while :; do x=$x$x; done"},
                               {.talks = true, .memory = 100 << 20});
    auto loops = Process::start("/bin/sh", {"-c", "while :; do :; done"}, {.talks = true, .seconds = 1});
    ASSERT_TRUE(eats && loops);
    EXPECT_TRUE(eats->talk({}));
    EXPECT_NE(eats->exitCode(), 0);
    EXPECT_TRUE(loops->talk({}));
    EXPECT_EQ(loops->exitCode(), -1);
    // Both programs end early, but only the one that used up its second may report this.
    EXPECT_TRUE(loops->ranOutOfTime());
    EXPECT_FALSE(eats->ranOutOfTime());
}

TEST(Process, EndsWithTheProgramThatTalksToIt) {
    int lives[2]; // open in both programs, so that it closes when both have ended
    ASSERT_EQ(pipe(lives), 0);
    const pid_t talker = fork();
    if (talker == 0) {
        std::optional<Result<Process>> endless;
        const char* script = "read go; echo; while :; do :; done";
        // The thread that starts the program may end first.
        std::thread([&] {
            // The limit of 120 seconds is longer than the 60 that poll() waits below, so running
            // out of time can't pass for ending with the talker.
            endless = Process::start("/bin/sh", {"-c", script}, {.talks = true, .seconds = 120});
        }).join();
        // The echo proves that the endless program runs; at its first output the talker kills
        // itself, without a chance to clean up. The _exit() below is reached only if this fails,
        // and then the check for a signal fails, too.
        if (*endless) (void)(*endless)->talk({.output = [](auto) { return kill(getpid(), SIGKILL) == 0; }});
        _exit(1);
    }
    // The parent's own copy of the writing end would keep the pipe open forever.
    close(lives[1]);
    int status = 0;
    waitpid(talker, &status, 0);
    EXPECT_TRUE(WIFSIGNALED(status));
    pollfd end{lives[0], POLLIN, 0};
    // Nothing is ever written, so poll() reports only the closing of the last writing end, when
    // the endless program is gone as well.
    EXPECT_EQ(poll(&end, 1, 60'000), 1);
    close(lives[0]);
}

TEST(Module, LoadsOnlyFromTheSuitesFolder) {
    for (const char* name : {"", "c", "libc.so.6", "../lib/libPlatform.so", "/usr/lib/x86_64-linux-gnu/libz.so"})
        EXPECT_FALSE(loadModule(name)) << name;
    EXPECT_EQ(findModule("KXL5"), nullptr);
    EXPECT_EQ(procAddress(nullptr, "open"), nullptr);
    EXPECT_EQ(modulePath(nullptr), programPath());
}

TEST(FlagList, MayChangeWhileItIsWalked) {
    CFlagList<int> list;
    for (int i = 1; i <= 5; ++i)
        list.append(i);
    std::vector<int> seen;
    list.forEach([&](int item) {
        seen.push_back(item);
        if (item == 2)
            for (int gone : {1, 2, 3})
                list.remove(list.find(gone));
        if (item == 4) list.append(6);
        list.forEach([](int) {}); // a nested iteration must not unlink the node at which the outer one is
    });
    // 3 was removed before its turn, and 6 was appended in time to be visited. 4, 5 and 6 remain.
    EXPECT_EQ(seen, (std::vector{1, 2, 4, 5, 6}));
    EXPECT_EQ(list.size(), 3u);
    // With true, the new node comes after the given one, making 4, 7, 5, 6. Without a position it
    // goes to the front, hence 8 as the first item below.
    EXPECT_EQ(list.InsertAt(list.GetFirst(), true, 7)->previous->item, 4);
    list.InsertAt(nullptr, true, 8);
    EXPECT_EQ(list.GetFirst()->item, 8);
    EXPECT_EQ(list.GetLast()->item, 6);
    list.RemoveAll();
    EXPECT_TRUE(list.empty() && !list.GetFirst());
}
} // namespace
