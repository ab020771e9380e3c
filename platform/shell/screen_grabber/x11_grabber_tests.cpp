// Tests the key and the pictures on a virtual display, together with other programs.
#include <dlfcn.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>
#include <xcb/xcb.h>

#include <algorithm>
#include <condition_variable>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <mutex>

#include "platform/shell/screen_grab.h"

namespace {
// Runs an Xvfb server for one test and keeps a second connection to it, which plays the part of
// another program.
class Display {
public:
    Display() {
        int numberPipe[2];
        if (pipe(numberPipe) != 0) return;
        server = fork();
        if (server == 0) {
            const std::string descriptor = std::to_string(numberPipe[1]);
            if (!std::freopen("/dev/null", "w", stderr)) _exit(126);
            // With -displayfd the server picks a free display number itself and writes it to the
            // pipe once it accepts connections, so the read below also waits for its start.
            execlp("Xvfb", "Xvfb", "-noreset", "-displayfd", descriptor.c_str(), "-screen", "0", "320x200x24",
                   "-nolisten", "tcp", nullptr);
            _exit(127);
        }
        // Without this, the read would wait forever if the server ended before writing its number,
        // since a pipe only ends when its last writer has closed it.
        close(numberPipe[1]);
        char number[16] = {};
        if (read(numberPipe[0], number, sizeof number - 1) > 0)
            setenv("DISPLAY", (":" + std::to_string(atoi(number))).c_str(), 1);
        close(numberPipe[0]);
        unsetenv("WAYLAND_DISPLAY");
        // A null name means $DISPLAY, so this has to follow setenv().
        other = xcb_connect(nullptr, nullptr);
        root = xcb_setup_roots_iterator(xcb_get_setup(other)).data;
    }
    ~Display() {
        xcb_disconnect(other);
        kill(server, SIGTERM);
        // Waits until the server is gone, so that no dead child stays behind for the next test.
        waitpid(server, nullptr, 0);
    }
    // Grabs the key, like another program would.
    bool grabs(int keyCode) const {
        // Modifiers of 0 ask for the bare key. The server refuses if another client has grabbed
        // the same combination. A grab that succeeds lasts as long as this connection, which the
        // test of the shared key relies on.
        const auto cookie = xcb_grab_key_checked(other, false, root->root, 0, xcb_keycode_t(keyCode),
                                                 XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC);
        xcb_generic_error_t* const error = xcb_request_check(other, cookie);
        std::free(error);
        return !error;
    }
    void showWindow(int x, int y, int width, int height) const {
        const uint32_t color = 0x336699;
        const xcb_window_t window = xcb_generate_id(other);
        xcb_create_window(other, XCB_COPY_FROM_PARENT, window, root->root, int16_t(x), int16_t(y), uint16_t(width),
                          uint16_t(height), 0, XCB_WINDOW_CLASS_INPUT_OUTPUT, root->root_visual, XCB_CW_BACK_PIXEL,
                          &color);
        xcb_map_window(other, window);
        xcb_set_input_focus(other, XCB_INPUT_FOCUS_PARENT, window, XCB_CURRENT_TIME);
        settle();
    }

private:
    // The server handles the requests of a connection in order, so the answer to any question
    // shows that the window was created, mapped and given the focus before.
    void settle() const { std::free(xcb_get_input_focus_reply(other, xcb_get_input_focus(other), nullptr)); }

    pid_t server = -1;
    xcb_connection_t* other = nullptr;
    xcb_screen_t* root = nullptr;
};

struct Grabbing : testing::Test {
    Grabbing() {
        const auto library =
            std::filesystem::read_symlink("/proc/self/exe").parent_path() / "../lib/libScreenGrabber.so";
        void* const module = dlopen(library.c_str(), RTLD_NOW);
        grabber = reinterpret_cast<GetScreenGrabber*>(dlsym(module, "screenGrabber"))();
    }
    // The pictures arrive in a callback, so `last` and `count` change under the lock that press()
    // waits with.
    bool take(GrabbedPointer pointer = GrabbedPointer::Hidden) {
        return bool(grabber->takeKey(pointer, [this](GrabbedScreen screen) {
            const std::lock_guard guard(lock);
            last = std::move(screen);
            ++count;
            came.notify_all();
        }));
    }
    GrabbedScreen press(const std::string& key) {
        const int before = count;
        EXPECT_EQ(std::system(("xdotool key " + key).c_str()), 0);
        std::unique_lock guard(lock);
        // The condition also holds for a picture that came before the wait began. If none comes in
        // time, the caller gets an empty screen and its expectations fail.
        came.wait_for(guard, std::chrono::seconds(60), [&] { return count > before; });
        // Leaves `last` empty, so that a later press can't return this picture again.
        return std::exchange(last, {});
    }

    // Stands first, because members are constructed in order and the library, loaded in the
    // constructor's body, must find DISPLAY already set.
    const Display display;
    ScreenGrabber* grabber = nullptr;
    std::mutex lock;
    std::condition_variable came;
    GrabbedScreen last;
    int count = 0;
};
// Has to be the code that the server gives to "Print", since press() goes by the name and grabs()
// by the code.
constexpr int printCode = 107;
} // namespace

TEST_F(Grabbing, TakesWhatOtherProgramsSeeAndGivesTheKeyBack) {
    display.showWindow(40, 30, 100, 60);
    ASSERT_TRUE(take());
    EXPECT_FALSE(display.grabs(printCode));
    const GrabbedScreen whole = press("Print");
    EXPECT_EQ(whole.width, 320);
    ASSERT_EQ(whole.pixels.size(), 320U * 200 * 4);
    const std::string file = testing::TempDir() + "/screen-" + std::to_string(getpid()) + ".rgb";
    ASSERT_EQ(std::system(("import -window root -depth 8 rgb:" + file).c_str()), 0);
    std::ifstream stream(file, std::ios::binary);
    const std::string other((std::istreambuf_iterator<char>(stream)), {});
    std::filesystem::remove(file);
    ASSERT_EQ(other.size(), 320U * 200 * 3);
    size_t different = 0;
    // The file has red, green and blue, the grabbed picture blue, green, red and a fourth byte.
    // Red of the first pixel, i = 0, is compared with byte 2, and blue of the second, i = 5, with
    // 1 * 4 + 2 - 2 = 4.
    for (size_t i = 0; i < other.size(); ++i)
        different += uint8_t(other[i]) != whole.pixels[i / 3 * 4 + 2 - i % 3];
    EXPECT_EQ(different, 0U);

    const GrabbedScreen window = press("alt+Print");
    EXPECT_EQ(window.width, 100);
    EXPECT_EQ(window.height, 60);
    // The first byte is the blue part of the window's color 0x336699.
    EXPECT_EQ(window.pixels[0], 0x99);

    grabber->giveKeyBack();
    EXPECT_TRUE(display.grabs(printCode));
}

TEST_F(Grabbing, SharesTheKeyWithADesktopThatHasIt) {
    ASSERT_TRUE(display.grabs(printCode));
    ASSERT_EQ(std::system("xdotool mousemove 100 100"), 0);
    ASSERT_TRUE(take(GrabbedPointer::Drawn));
    const GrabbedScreen screen = press("Print");
    EXPECT_EQ(screen.height, 200);
    const auto isSeen = [](uint8_t byte) { return byte != 0; };
    EXPECT_TRUE(std::ranges::any_of(screen.pixels, isSeen)) << "there is nothing but the pointer";
    // Only the last of these three may give a picture. It is the second of this test, after the
    // one above.
    press("a ctrl+Print Print");
    grabber->giveKeyBack();
    EXPECT_EQ(count, 2) << "only the key itself";
}

TEST_F(Grabbing, KnowsTheSizeOfTheScreenAfterMonitorsCameAndWent) {
    const auto resize = [](const std::string& size) {
        EXPECT_EQ(std::system(("xrandr --output screen --off --fb " + size).c_str()), 0);
    };
    resize("160x100");
    ASSERT_TRUE(take());
    // The key was taken while the screen was smaller, so a size remembered from then would give
    // 160 here.
    resize("320x200");
    EXPECT_EQ(press("Print").width, 320);
    resize("80x50");
    EXPECT_EQ(press("Print").width, 80);
    // This test shows no window, so the whole screen is expected even with Alt.
    EXPECT_EQ(press("alt+Print").width, 80);
    grabber->giveKeyBack();
}
