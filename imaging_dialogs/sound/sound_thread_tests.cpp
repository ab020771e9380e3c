/*
 * Checks the sound thread from its owner's side. Listener turns the notifications into words,
 * until() handles messages until a given word has come, and the tests compare the words in their
 * order. The device names stand for a file that receives the sound, a null device and a device
 * that doesn't exist.
 */
#include "imaging_dialogs/sound/sound_thread.h"

#include <chrono>
#include <filesystem>

#include "platform/base/file.h"
#include "platform/base/test_folder.h"
#include "platform/classes/test_objects.h"
#include "platform/media/player.h"

namespace {
struct Listener : Ground {
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case SoundProgressed: hear(std::to_string(wParam) + "=" + std::to_string(lParam) + "%"); break;
        // The cast shows WPARAM(-1) as -1 instead of a huge unsigned number.
        case RecordingEnded: hear("recorded:" + std::to_string(int(wParam))); break;
        case PlayingEnded: hear("played"); break;
        case ThreadReady: hear("ready"); break;
        case ThreadDone: hear("done"); break;
        default: return CWnd::WindowProc(message, wParam, lParam);
        }
        return 0;
    }
};

struct VoiceThread : testing::Test {
    void SetUp() override {
        if (!mediaAvailable()) GTEST_SKIP() << "built without media";
        heard.clear();
    }
    // Waits for the given word, and returns everything received until then.
    std::string until(const std::string& word) {
        // Gives up after 12,000 pauses of 5 ms, about a minute, so that a missing word makes the
        // comparison fail instead of hanging the test.
        for (int i = 0; i < 12'000 && heard.find(word) == heard.npos; ++i) {
            Sleep(5);
            memoryHost().pump();
        }
        return takeHeard();
    }
    static CSoundClip::Samples samples(size_t count, uint8_t value = 7) {
        return std::make_shared<std::vector<uint8_t>>(count, value);
    }
    MemoryHost& desktop = memoryHost();
    const TestFolder folder;
    const std::string output = folder.path + "/heard.raw";
    const SoundFormat format{1, 8000, 8};
    Listener owner;
};

TEST_F(VoiceThread, PlaysUntilTheEndOrTheNextOrder) {
    CVoiceSoundThread thread(owner, "file:FILE='" + output + "',FORMAT=raw");
    EXPECT_EQ(until("ready"), "ready");
    ASSERT_TRUE(thread.Play(format, samples(1000)));
    // 1000 bytes last 125 ms, less than the 4000 bytes that the first progress message needs.
    EXPECT_EQ(until("played"), "played") << "short ones tell no progress";
    EXPECT_EQ(readFile(output).valueOr({}), *samples(1000));
    ASSERT_TRUE(thread.Play(format, samples(10000)));
    EXPECT_EQ(until("played"), "4000=40% 8000=80% played");

    const auto begin = std::chrono::steady_clock::now();
    // This sound and the next long one last a minute each. They would take 120 seconds if they
    // weren't stopped, so the limit of 50 below proves that they were.
    ASSERT_TRUE(thread.Play(format, samples(8000 * 60)));
    until("=");
    thread.Stop();
    EXPECT_EQ(until("played"), "played");
    ASSERT_TRUE(thread.Play(format, samples(8000 * 60)));
    // The second order interrupts the first, yet both send PlayingEnded.
    ASSERT_TRUE(thread.Play(format, samples(100)));
    until("played played");
    EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(50));
    EXPECT_EQ(thread.TakeFailure(), "");
}

TEST_F(VoiceThread, RecordsANewTakeOrOverTheOldOne) {
    // Finds the temporary file of this process only, since others may record at the same time.
    const auto openRecording = [] {
        // On Linux this folder has a symbolic link for each open descriptor; one that can't be
        // read gives an empty path here.
        for (const auto& entry : std::filesystem::directory_iterator("/proc/self/fd")) {
            std::error_code ignored;
            const std::string file = std::filesystem::read_symlink(entry, ignored);
            if (file.ends_with(".raw")) return file;
        }
        return std::string();
    };
    std::string lastTake;
    {
        CVoiceSoundThread thread(owner, "null");
        until("ready");
        ASSERT_TRUE(thread.RecordNew(format));
        EXPECT_EQ(until("="), "4000=0%");
        thread.Stop();
        EXPECT_EQ(until("recorded"), "recorded:1");
        const std::vector<uint8_t> take = thread.TakeRecording();
        EXPECT_GE(take.size(), 4000u);
        // At 8000 bytes per second a piece of 50 ms has 400 bytes.
        EXPECT_EQ(take.size() % 400, 0u) << "whole pieces";

        const CSoundClip::Samples old = samples(1000);
        ASSERT_TRUE(thread.RecordOver(format, old));
        EXPECT_EQ(until("recorded"), "recorded:0");
        // The thread writes into the vector shared with the test, so no 7 is left.
        EXPECT_EQ(std::ranges::count(*old, 7), 0);
        ASSERT_TRUE(thread.RecordOver(format, samples(0)));
        EXPECT_EQ(until("recorded"), "recorded:0");
        ASSERT_TRUE(thread.RecordNew(format)); // this recording won't be fetched
        until("=");
        lastTake = openRecording();
        EXPECT_TRUE(fileExists(lastTake));
    }
    // The destructor has ended this recording. Its messages still wait for the owner, but the
    // unfetched file is gone.
    EXPECT_EQ(until("done"), "recorded:1 done");
    EXPECT_FALSE(fileExists(lastTake));
}

TEST_F(VoiceThread, TellsWhyThereIsNoSound) {
    CVoiceSoundThread thread(owner, "no such device");
    until("ready");
    ASSERT_TRUE(thread.Play(format, samples(100)));
    EXPECT_EQ(until("played"), "played");
    EXPECT_NE(thread.TakeFailure(), "");
    ASSERT_TRUE(thread.RecordNew(format));
    // No byte was recorded, so there is no take to keep in spite of the error.
    EXPECT_EQ(until("recorded"), "recorded:-1");
    EXPECT_NE(thread.TakeFailure(), "");
}
} // namespace
