/*
 * Plays small fixture files in a window of an in-memory desktop and judges the result by the
 * colour of single pixels. Pictures and end messages arrive through the queue, so the tests wait
 * in until(), which pumps the desktop until a condition holds. The last test needs no window: it
 * sends samples through ALSA's null device and checks the sizes of the pieces.
 */
#include "platform/media/player.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "platform/desktop/memory_host.h"
#include "platform/media/sound.h"

namespace {

constexpr char film[] = "platform/media/fixtures/film.avi"; // 0.3 seconds of red, then 0.3 seconds of blue

// Never reset, so the exact counts 1 and 2 below rely on no other test playing a file to its end
// with this listener.
int ends = 0;
LRESULT listener(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_USER && wParam == 1) ++ends;
    return DefWindowProc(window, message, wParam, lParam);
}

struct PlayerTest : testing::Test {
    MemoryHost& desktop = memoryHost();
    HWND window = nullptr;
    Holder<IMediaPlayer> player;

    void SetUp() override {
        if (!mediaAvailable()) GTEST_SKIP() << "built without media";
        WNDCLASS description;
        description.lpfnWndProc = listener;
        description.lpszClassName = "film test";
        RegisterClass(description);
        window = CreateWindowEx(0, "film test", "", WS_POPUP | WS_VISIBLE, 0, 0, 200, 100, nullptr, 0, nullptr);
    }
    // The player is released only later, with the fixture, so it outlives its window; its paint()
    // checks IsWindow() first.
    void TearDown() override { DestroyWindow(window); }
    bool until(const std::function<bool()>& done) {
        // Gives up after 6000 rounds of 10 ms, about a minute.
        for (int i = 0; i < 6000 && !done(); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            desktop.pump();
        }
        return done();
    }
    bool isRed() { return GetRValue(desktop.pixel(window, {100, 50})) > 200; }
    bool isBlue() { return GetBValue(desktop.pixel(window, {100, 50})) > 200; }
};

TEST_F(PlayerTest, showsAndSeeksAndTellsTheEnd) {
    ASSERT_TRUE(openMedia(film, player.out()));
    EXPECT_EQ((SIZE{64, 48}), player->pictureSize());
    EXPECT_NEAR(0.6, player->duration(), 0.05);
    EXPECT_EQ(0, player->position());
    player->notify(window, WM_USER);
    player->setTarget(window, {10, 10, 190, 90});
    EXPECT_TRUE(until([&] { return isRed(); }));
    // In the middle of the blue part, which lasts from 0.3 to 0.6 seconds.
    EXPECT_TRUE(player->seek(0.45));
    EXPECT_NEAR(0.45, player->position(), 0.01);
    EXPECT_TRUE(until([&] { return isBlue(); }));
    EXPECT_TRUE(player->seek(0));
    EXPECT_TRUE(until([&] { return isRed(); }));

    EXPECT_TRUE(player->run());
    EXPECT_TRUE(until([&] { return ends == 1; }));
    EXPECT_TRUE(until([&] { return isBlue(); }));
    EXPECT_EQ(player->duration(), player->position());
    EXPECT_TRUE(player->seek(0)); // plays it a second time
    EXPECT_TRUE(player->run());
    EXPECT_TRUE(until([&] { return ends == 2; }));
    EXPECT_TRUE(player->stop());
    // Seeks while the devices are closed; pause() then has to show the picture at 0.1 seconds,
    // which is still in the red part.
    EXPECT_TRUE(player->seek(0.1));
    EXPECT_TRUE(player->pause());
    EXPECT_TRUE(until([&] { return isRed(); }));
    EXPECT_NEAR(0.1, player->position(), 0.02);
}

// Its pictures are red above blue, but the camera was turned to the left.
TEST_F(PlayerTest, showsAsTheCameraWasHeld) {
    ASSERT_TRUE(openMedia("platform/media/fixtures/upright.mov", player.out()));
    EXPECT_EQ((SIZE{48, 64}), player->pictureSize());
    player->notify(window, WM_USER);
    player->setTarget(window, {10, 10, 190, 90});
    // The target reaches from x = 10 to 190, so its middle is at 100: turned upright, the picture
    // has blue on the left and red on the right.
    EXPECT_TRUE(until([&] { return GetBValue(desktop.pixel(window, {30, 50})) > 200; }));
    EXPECT_GT(GetRValue(desktop.pixel(window, {170, 50})), 200);
}

// Blue meets red in the middle. A picture of only 5 pixels has its border elsewhere when it is enlarged.
TEST_F(PlayerTest, fetchesThePictureAgainForALargerWindow) {
    ASSERT_TRUE(openMedia("platform/media/fixtures/upright.mov", player.out()));
    player->setTarget(window, {0, 0, 5, 7});
    EXPECT_TRUE(player->seek(0));
    int turns = 0;
    // The condition holds at its 31st call, after 30 rounds of 10 ms, so this waits about 0.3
    // seconds.
    until([&] { return ++turns > 30; }); // the small picture arrives
    player->setTarget(window, {0, 0, 48, 64});
    // In 48 pixels the border lies at 24, so 21 is clearly blue. Enlarged from 5 columns, each
    // would be 9.6 pixels wide, and 21 would fall into column 2, through which the border runs.
    EXPECT_TRUE(until([&] { return GetBValue(desktop.pixel(window, {21, 32})) > 200; }));
}

TEST_F(PlayerTest, refusesWhatIsNoMedia) {
    EXPECT_FALSE(openMedia("platform/media/README.md", player.out()));
    EXPECT_FALSE(openMedia("platform/media/none.avi", player.out()));
    EXPECT_FALSE(player);
}

// With ALSA's null device, which transfers silence immediately.
TEST(Sound, goesPieceByPiece) {
    if (!mediaAvailable()) GTEST_SKIP() << "built without media";
    const SoundFormat format{1, 8000, 16};
    // 2500 samples of 2 bytes and one odd byte, which must not be played: the last progress is
    // 5000.
    std::vector<uint8_t> samples(2500 * 2 + 1);
    // The upper byte of sample 2201, which makes it 0x4000 = 16384, half of the full 32768.
    samples[2201 * 2 + 1] = 0x40;
    std::vector<uint64_t> places;
    double loudest = 0;
    auto watcher = [&](const SoundProgress& progress) {
        places.push_back(progress.bytes);
        loudest = std::max(loudest, progress.level);
        // The first run reports 4 pieces, so the repeating one ends at its third.
        return places.size() < 7;
    };
    EXPECT_TRUE(playSound({"null", 100}, format, samples, false, watcher));
    // 100 ms at 8000 samples per second are 800 samples, or 1600 bytes; the last piece holds the
    // remaining 200.
    EXPECT_EQ((std::vector<uint64_t>{1600, 3200, 4800, 5000}), places);
    EXPECT_NEAR(0.5, loudest, 0.01);
    EXPECT_TRUE(playSound({"null", 100}, format, samples, true, watcher)); // until the watcher returns false
    EXPECT_EQ(7u, places.size());

    size_t recorded = 0;
    // Accepts 1600, 3200 and 4800 bytes and refuses at 6400, which are counted before the
    // comparison.
    auto writer = [&](std::span<const uint8_t> piece) { return (recorded += piece.size()) <= 4800; };
    EXPECT_FALSE(recordSound({"null", 100}, format, writer, nullptr)); // the writer returns false
    EXPECT_EQ(6400u, recorded);
    EXPECT_FALSE(recordSound({"no such device", 100}, format, writer, nullptr));
}

} // namespace
