// Tests the host on a virtual display with a window manager, with simulated input.
#include <dlfcn.h>
#include <gmock/gmock.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>
#include <xcb/xcb.h>

#include <QGuiApplication>
#include <QInputMethod>
#include <QInputMethodEvent>
#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <thread>

#include "platform/windows/host.h"
#include "platform/windows/messages.h"

using namespace std::chrono_literals;
using testing::Contains;
using testing::ElementsAre;

namespace {

// Runs a command in the shell and waits until it closes its output. Errors are included only if
// the command redirects them, and the exit code is dropped.
std::string output(const std::string& command) {
    FILE* pipe = popen(command.c_str(), "r");
    std::string text;
    char part[4096];
    // Appended with its length, so zero bytes in clipboard data are kept.
    while (size_t count = fread(part, 1, sizeof part, pipe))
        text.append(part, count);
    pclose(pipe);
    return text;
}

// Returns at once with the child's process number, or -1 if there is none. The child leaves by
// _exit(), since it must not run the exit handlers and destructors of the tests.
pid_t start(std::vector<const char*> arguments) {
    pid_t child = fork();
    if (child == 0) {
        if (!std::freopen("/dev/null", "w", stderr)) _exit(126);
        arguments.push_back(nullptr);
        execvp(arguments[0], const_cast<char**>(arguments.data()));
        _exit(127);
    }
    return child;
}

// A virtual display with a window manager, which ends with the tests.
class VirtualDisplay {
public:
    VirtualDisplay() {
        int numberPipe[2];
        if (pipe(numberPipe) != 0) return;
        const std::string descriptor = std::to_string(numberPipe[1]);
        // -noreset: otherwise the server would restart whenever its last client disconnects, and refuse connections
        // meanwhile.
        server = start(
            {"Xvfb", "-noreset", "-displayfd", descriptor.c_str(), "-screen", "0", "1280x800x24", "-nolisten", "tcp"});
        // Our copy of the writing end has to be closed: if the server ends without writing a
        // number, read() then returns instead of waiting forever.
        close(numberPipe[1]);
        char number[16] = {};
        // The server chooses a free display number and writes it when it is ready, so this also
        // waits for the start. The last byte of the array stays zero for atoi().
        if (read(numberPipe[0], number, sizeof number - 1) > 0) {
            // All programs that are started later, and the host itself, find the display through
            // this variable.
            setenv("DISPLAY", (":" + std::to_string(atoi(number))).c_str(), 1);
            manager = start({"openbox", "--sm-disable"});
            // The number of desktops is known only once the window manager runs. The pauses alone
            // add up to 60 seconds before this gives up.
            for (int tries = 0; tries < 3000 && !managed; ++tries) {
                std::this_thread::sleep_for(20ms);
                managed = atoi(output("xdotool get_num_desktops 2>&1").c_str()) > 0;
            }
            output("setxkbmap us intl"); // with dead keys
        }
        close(numberPipe[0]);
    }
    ~VirtualDisplay() {
        // The window manager ends before the display it uses. Numbers of 0 or -1 must be skipped,
        // since kill() would take them for the whole process group or for all processes.
        for (pid_t child : {manager, server})
            if (child > 0) {
                kill(child, SIGTERM);
                waitpid(child, nullptr, 0);
            }
    }
    bool works() const { return managed; }

private:
    pid_t server = 0, manager = 0;
    bool managed = false;
};

// Another program that talks to the display by itself.
class OtherProgram {
public:
    // The window is never shown; it only serves as the receiver of selections.
    OtherProgram() {
        xcb_create_window(display, XCB_COPY_FROM_PARENT, window, root, 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY,
                          XCB_COPY_FROM_PARENT, 0, nullptr);
    }
    ~OtherProgram() { xcb_disconnect(display); }

    // Asks the window manager, as panels do.
    void maximize(xcb_window_t other, bool on) const {
        xcb_client_message_event_t message = {};
        message.response_type = XCB_CLIENT_MESSAGE;
        message.format = 32;
        message.window = other;
        message.type = atom("_NET_WM_STATE");
        // 1 adds the two states below, 0 removes them.
        message.data.data32[0] = on;
        message.data.data32[1] = atom("_NET_WM_STATE_MAXIMIZED_HORZ");
        message.data.data32[2] = atom("_NET_WM_STATE_MAXIMIZED_VERT");
        // Sent to the root window with these masks, because that is where a window manager listens
        // for requests about other windows.
        xcb_send_event(display, 0, root, XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT | XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY,
                       reinterpret_cast<const char*>(&message));
        xcb_flush(display);
    }

    // Requests dragged data as the target of a drag would, with a timestamp of the caller's
    // choice. A list of atoms is returned as names that are each followed by a space, other data
    // as they are, and refused data as an empty string.
    std::string dragged(std::string_view format, xcb_timestamp_t time) const {
        const xcb_atom_t property = atom("received");
        xcb_convert_selection(display, window, atom("XdndSelection"), atom(format), property, time);
        xcb_flush(display);
        // The window has selected no events, so the next one is taken to be the answer. It is
        // freed unread, since the property shows whether there are data.
        std::free(xcb_wait_for_event(display));
        // Reading also deletes the property, so the next request can't find old data. The limit of
        // 100 units means 400 bytes.
        const Reply<xcb_get_property_reply_t> reply(
            xcb_get_property_reply(display, xcb_get_property(display, 1, window, property, 0, 0, 100), nullptr));
        const auto* bytes = static_cast<const char*>(xcb_get_property_value(reply.get()));
        const auto size = size_t(xcb_get_property_value_length(reply.get()));
        if (reply->type != XCB_ATOM_ATOM) return {bytes, size};
        std::string names;
        for (size_t at = 0; at < size; at += sizeof(xcb_atom_t))
            names += nameOf(*reinterpret_cast<const xcb_atom_t*>(bytes + at)) + " ";
        return names;
    }

private:
    template <typename T>
    struct Reply : std::unique_ptr<T, decltype(&std::free)> {
        explicit Reply(T* reply)
            : std::unique_ptr<T, decltype(&std::free)>(reply, std::free) {}
    };
    xcb_atom_t atom(std::string_view name) const {
        const auto asked = xcb_intern_atom(display, 0, uint16_t(name.size()), name.data());
        // Creates the atom if it doesn't exist yet.
        return Reply(xcb_intern_atom_reply(display, asked, nullptr))->atom;
    }
    std::string nameOf(xcb_atom_t atom) const {
        const Reply reply(xcb_get_atom_name_reply(display, xcb_get_atom_name(display, atom), nullptr));
        return {xcb_get_atom_name_name(reply.get()), reply->name_len};
    }

    // The order of these members matters: the window number and the root are obtained through the
    // connection.
    xcb_connection_t* const display = xcb_connect(nullptr, nullptr);
    const xcb_window_t window = xcb_generate_id(display);
    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(display)).data->root;
};

struct TestData : HostData {
    std::map<std::string, std::string> content;
    explicit TestData(std::map<std::string, std::string> content)
        : content(std::move(content)) {}
    std::vector<std::string> formats() const override {
        std::vector<std::string> names;
        for (const auto& [name, bytes] : content)
            names.push_back(name);
        return names;
    }
    std::vector<uint8_t> data(const std::string& format) const override {
        auto found = content.find(format);
        return found == content.end() ? std::vector<uint8_t>()
                                      : std::vector<uint8_t>(found->second.begin(), found->second.end());
    }
};

std::string textOf(const std::shared_ptr<HostData>& data, const std::string& format) {
    const auto bytes = data ? data->data(format) : std::vector<uint8_t>();
    return {bytes.begin(), bytes.end()};
}

// Records the calls of the host.
struct Client : HostClient {
    std::map<uint64_t, std::vector<uint32_t>> pixels;
    std::map<uint64_t, RECT> places;
    std::vector<std::string> log;
    std::shared_ptr<HostData> dropped;
    std::function<void()> whenMoved; // called when the pointer moves
    int clipboardChanges = 0;
    // The state that the test has asked for. A different one in stateChanged() comes from outside.
    SurfaceState askedState = SurfaceState::Normal;
    Host* host = nullptr;

    // The buffer belongs to this object and has the size of the surface's place, so place and
    // pixels must change together. The pointer is valid until fill() allocates anew.
    HostBuffer buffer(uint64_t surface) override {
        const RECT& place = places[surface];
        return {reinterpret_cast<uint8_t*>(pixels[surface].data()), size_t(place.width()) * 4, place.width(),
                place.height()};
    }
    // The host may call this while it is still being created, before the pointer to it is set.
    void exposed(uint64_t surface, std::span<const RECT> parts) override {
        if (host) host->present(surface, parts);
    }
    // Takes the size from the place, which must therefore be set first.
    void fill(uint64_t surface, uint32_t color) {
        pixels[surface].assign(size_t(places[surface].width()) * size_t(places[surface].height()), color);
    }
    // Writes lines such as "1 down 1 200,150": surface, action, button and screen position. A
    // button or wheel amount of 0 is left out, and so is the position when the pointer leaves.
    void pointer(uint64_t surface, const HostPointer& event) override {
        static const char* actions[] = {"move", "down", "up", "wheel", "leave"};
        std::string text = std::to_string(surface) + " " + actions[int(event.action)];
        if (event.button) text += " " + std::to_string(event.button);
        if (event.wheel) text += " " + std::to_string(event.wheel);
        if (event.action != PointerAction::Leave)
            text += " " + std::to_string(event.screen.x) + "," + std::to_string(event.screen.y);
        log.push_back(text);
        if (event.action == PointerAction::Move && whenMoved) whenMoved();
    }
    // Text that starts with a control character isn't logged, so Return appears without a text.
    void key(uint64_t, const HostKey& event) override {
        log.push_back((event.down ? "down " : "up ") + std::to_string(event.virtualKey) +
                      (event.shift ? " shift" : "") + (event.control ? " control" : "") + (event.alt ? " alt" : "") +
                      (event.extended ? " extended" : "") + (event.repeat ? " repeat" : "") +
                      (event.text.empty() || (event.text[0] && event.text[0] < ' ') ? "" : " '" + event.text + "'"));
    }
    void inputText(uint64_t, const std::string& text) override { log.push_back("text " + text); }
    void composing(const std::string& text) override { log.push_back("composing " + text); }
    RECT caret() override { return {210, 140, 211, 160}; }
    void placed(uint64_t surface, const RECT& place) override {
        const RECT before = std::exchange(places[surface], place);
        // A new size needs a new buffer, which gets a color of its own by which tests recognize
        // it. A window that only moves keeps its pixels.
        if (before.width() != place.width() || before.height() != place.height()) fill(surface, 0x336699);
    }
    void stateChanged(uint64_t surface, SurfaceState state) override {
        log.push_back("state " + std::to_string(int(state)));
        // Like the window layer, which then assumes a place until it is told the real one.
        if (std::exchange(askedState, state) != state) places[surface] = {};
    }
    void activated(uint64_t surface, bool active) override {
        log.push_back(std::to_string(surface) + (active ? " active" : " inactive"));
    }
    void closeAsked(uint64_t) override { log.push_back("close"); }
    void endAsked(bool isGone) override { log.push_back(isGone ? "gone" : "end"); }
    unsigned drag(uint64_t surface, const HostDrag& event) override {
        static const char* steps[] = {"enter", "over", "leave", "drop"};
        std::string text = std::to_string(surface) + " " + steps[event.step];
        // Repeated steps are logged once, since the number of "over" events depends on the timing.
        if (log.empty() || log.back() != text) log.push_back(text);
        if (event.step == HostDrag::Drop) dropped = event.data;
        // This client accepts only moves: if copy and move are allowed it answers move, if only
        // copy is allowed it refuses.
        return event.allowed & DropMove;
    }
    void clipboardChanged() override { ++clipboardChanges; }
    void inputLanguageChanged() override { log.push_back("language"); }
    void trayClicked(uint64_t, int, bool, POINT) override {}
};

// Qt allows one application object in a process, so all tests share one host.
class HostTest : public testing::Test {
protected:
    static void SetUpTestSuite() {
        // Static, so the display outlives all tests. If it doesn't work, the host stays null and
        // SetUp() skips each test.
        static VirtualDisplay screen;
        if (host || !screen.works()) return;
        // The library is looked up relative to the test program, so the current directory doesn't
        // matter.
        void* library =
            dlopen((std::filesystem::read_symlink("/proc/self/exe").parent_path() / "../lib/libDesktopHost.so").c_str(),
                   RTLD_NOW);
        ASSERT_TRUE(library) << dlerror();
        double scale = 0;
        host = reinterpret_cast<CreateHostFunction>(dlsym(library, "createHost"))(client, &scale);
        client.host = host;
        // The display of 1280 by 800 is smaller than the 1500 by 920 that the large scale needs.
        EXPECT_EQ(1, scale);
    }
    void SetUp() override {
        if (!host) GTEST_SKIP() << "no virtual display";
        client.log.clear();
    }
    void TearDown() override {
        // All tests share the host, so surfaces have to go before the next test uses the same
        // numbers again.
        for (auto& [surface, place] : client.places)
            host->destroySurface(surface);
        client.places.clear();
        settle();
    }

    // Lets the host handle events until the condition holds or the time is up. The condition is
    // checked once more at the end, so the result is never outdated.
    static bool until(const std::function<bool()>& done, std::chrono::milliseconds limit = 30s) {
        const auto end = std::chrono::steady_clock::now() + limit;
        while (!done() && std::chrono::steady_clock::now() < end)
            host->wait(5);
        return done();
    }
    static void settle(std::chrono::milliseconds time = 120ms) {
        // The condition never holds, so this handles events for the whole time.
        until([] { return false; }, time);
    }
    // Runs another program's work on a thread, since it may have to wait for answers of the host.
    template <typename Work>
    static void serve(const Work& work) {
        std::atomic<bool> done = false;
        std::thread other([&] {
            work();
            done = true;
        });
        // The host must go on handling events here: a program that waits for our clipboard would
        // otherwise block the thread, and join() would never return.
        while (!done)
            host->wait(5);
        other.join();
    }
    static std::string pasted(const std::string& target) {
        std::string text;
        serve([&] { text = output("xclip -selection clipboard -o -t " + target); });
        return text;
    }
    // Simulates input and waits until all of it has arrived.
    static void hands(const std::string& commands) {
        serve([&] { EXPECT_EQ(0, std::system(("xdotool " + commands).c_str())); });
        // The input has arrived when the log stops growing for 200 ms.
        size_t seen = 0;
        do {
            seen = client.log.size();
            settle(200ms);
        } while (client.log.size() != seen);
    }
    static uint32_t pixel(int x, int y) {
        const auto bytes = host->screenPixels({x, y, x + 1, y + 1});
        // The bytes are blue, green and red, so 00 88 FF becomes 0xFF8800, the form in which the
        // tests write colors.
        return uint32_t(bytes.at(0)) | uint32_t(bytes.at(1)) << 8 | uint32_t(bytes.at(2)) << 16;
    }
    static void open(uint64_t surface, const RECT& place, uint32_t color, SurfaceKind kind = SurfaceKind::Normal,
                     uint64_t owner = 0) {
        // Place and pixels must exist before the surface is created, since the host may ask for
        // the buffer from then on.
        client.places[surface] = place;
        client.fill(surface, color);
        HostSurfaceOptions options;
        options.kind = kind;
        options.owner = owner;
        options.place = place;
        options.title = "Test";
        ASSERT_TRUE(host->createSurface(surface, options));
        // Only normal windows are activated when they are shown; dialogs and popups appear without
        // the focus.
        host->show(surface, true, kind == SurfaceKind::Normal);
        // Checks a pixel slightly inside the corner, since the window appears some time after the
        // call.
        ASSERT_TRUE(until([&] { return pixel(place.left + 5, place.top + 5) == color; }))
            << std::hex << pixel(place.left + 5, place.top + 5);
        if (kind == SurfaceKind::Normal) // waits, since the window manager takes some time
            until([&] { return std::ranges::count(client.log, std::to_string(surface) + " active") > 0; });
        settle();
    }

    static inline Client client;
    static inline Host* host = nullptr;
};

TEST_F(HostTest, showsTheBufferWhereItIsAskedTo) {
    open(1, {100, 80, 500, 380}, 0xFF8800);
    EXPECT_EQ(0xFF8800u, pixel(100, 80));
    // Right and bottom edges are exclusive: 499 and 379 are the last column and row of the window.
    EXPECT_EQ(0xFF8800u, pixel(499, 379));
    EXPECT_NE(0xFF8800u, pixel(500, 380));

    client.fill(1, 0x00CC44);
    // The second rectangle reaches far beyond the window of 400 by 300, so the host has to clip
    // it.
    const RECT dirty[] = {{10, 10, 20, 20}, {390, 290, 1000, 1000}};
    host->present(1, dirty);
    ASSERT_TRUE(until([&] { return pixel(495, 375) == 0x00CC44; }));
    EXPECT_EQ(0x00CC44u, pixel(110, 90));
    // This is (20, 20) in the window, just outside the first rectangle, so it keeps the old color
    // although the buffer has changed there.
    EXPECT_EQ(0xFF8800u, pixel(120, 100));

    host->place(1, {300, 200, 900, 700});
    // The new size makes the client fill its buffer with 0x336699, so that color in the new corner
    // shows that the larger buffer is used.
    ASSERT_TRUE(until([&] { return client.places[1] == RECT{300, 200, 900, 700}; }));
    const RECT all[] = {{0, 0, 600, 500}};
    host->present(1, all);
    EXPECT_TRUE(until([&] { return pixel(899, 699) == 0x336699; }));

    // Only the left 100 columns remain. (899, 699) is outside of them, while (350, 650) is (50,
    // 450) in the window and still visible.
    const RECT shape[] = {{0, 0, 100, 500}};
    host->setShape(1, shape);
    EXPECT_TRUE(until([&] { return pixel(899, 699) != 0x336699; }));
    EXPECT_EQ(0x336699u, pixel(350, 650));
}

TEST_F(HostTest, tellsPointerAndKeys) {
    open(1, {100, 100, 500, 400}, 0x202020);
    client.log.clear();
    // Button 3 of the X server is expected as button 2, and its buttons 4 and 5 as the wheel. The
    // double click arrives as two ordinary pairs of press and release.
    hands("mousemove 200 150 click 1 click --repeat 2 --delay 20 1 click 3 click 4 click 5");
    std::vector<std::string> clicks;
    // Moves are left out, since their number may vary.
    for (const std::string& line : client.log)
        if (line.find("move") == std::string::npos) clicks.push_back(line);
    EXPECT_THAT(clicks, ElementsAre("1 down 1 200,150", "1 up 1 200,150", "1 down 1 200,150", "1 up 1 200,150",
                                    "1 down 1 200,150", "1 up 1 200,150", "1 down 2 200,150" + std::string(),
                                    "1 up 2 200,150", "1 wheel 120 200,150", "1 wheel -120 200,150"));

    client.log.clear();
    hands("key a shift+b ctrl+c Return Left F10 alt+f");
    EXPECT_THAT(client.log,
                ElementsAre("down 65 'a'", "up 65", "down 16 shift", "down 66 shift 'B'", "up 16 shift", "up 66 shift",
                            "down 17 control", "down 67 control", "up 17 control", "up 67 control", "down 13", "up 13",
                            "down 37 extended", "up 37 extended", "down 121", "up 121", "down 18 alt",
                            "down 70 alt 'f'", "up 18 alt", "up 70 alt"));

    client.log.clear();
    // These keys have printable characters. Unlike that of ctrl+c, their text would appear in the
    // log if the host passed it on in spite of Control.
    hands("key ctrl+minus ctrl+9 ctrl+space");
    EXPECT_THAT(client.log, ElementsAre("down 17 control", "down 189 control", "up 17 control", "up 189 control",
                                        "down 17 control", "down 57 control", "up 17 control", "up 57 control",
                                        "down 17 control", "down 32 control", "up 17 control", "up 32 control"));

    client.log.clear();
    // A dead key needs the international layout that was set at the start. The composed letter
    // arrives as input text, not with a key.
    hands("key dead_acute e");
    EXPECT_THAT(client.log, Contains("text é"));
}

TEST_F(HostTest, TellsWhenTheKeyboardWritesInAnotherLanguage) {
    open(1, {100, 100, 500, 400}, 0x202020);
    output("setxkbmap -layout us,gr");
    // Makes the first layout the known one, so that the change to Greek is reported as new.
    hands("key a");
    client.log.clear();
    hands("key Greek_alpha key b"); // each key is typed with a layout that contains it
    EXPECT_THAT(client.log, ElementsAre("language", "down 65", "up 65", "language", "down 66 'b'", "up 66"));
    // Restores the layout with dead keys, which other tests need.
    output("setxkbmap -layout us -variant intl -option ''");
}

TEST_F(HostTest, AClickFinishesTheTextThatIsBeingComposed) {
    open(1, {100, 100, 500, 400}, 0x202020);
    hands("mousemove 200 150");
    client.log.clear();
    // Plays the part of an input method: the first text is still being composed, the second one is
    // finished. The event goes straight to the object that has Qt's focus.
    const auto compose = [](const char* unfinished, const char* done) {
        QInputMethodEvent event(unfinished, {});
        event.setCommitString(done);
        QCoreApplication::sendEvent(QGuiApplication::focusObject(), &event);
    };
    compose("글", "한");
    // The client gives its caret as (210, 140) on the screen. The window starts at (100, 100), so
    // Qt must get (110, 40).
    EXPECT_EQ(QGuiApplication::inputMethod()->cursorRectangle(), QRectF(110, 40, 1, 20));
    hands("click 1");
    compose("", "글"); // some input methods send it again
    // The same letter composed again after that is new text. The host must drop only the copy that
    // follows the click.
    compose("글", "");
    compose("", "글");
    EXPECT_THAT(client.log, ElementsAre("text 한", "composing 글", "text 글", "composing ", "1 down 1 200,150",
                                        "1 up 1 200,150", "composing ", "composing 글", "text 글", "composing "));
}

TEST_F(HostTest, changesStatesAndComesBack) {
    const RECT place = {100, 100, 500, 400};
    const uint32_t color = 0x336699;
    open(1, place, color);
    const auto ask = [](SurfaceState state) {
        // Set before the call, so the client takes the change for its own and keeps its place.
        client.askedState = state;
        host->setState(1, state);
    };
    for (SurfaceState state : {SurfaceState::Maximized, SurfaceState::FullScreen}) {
        ask(state);
        EXPECT_TRUE(until([&] { return client.places[1] == RECT{0, 0, 1280, 800}; }));
        ask(SurfaceState::Normal);
        EXPECT_TRUE(until([&] { return client.places[1] == place; }));
    }
    // The other program needs the window number of the X server, which the surface number isn't.
    const auto window = xcb_window_t(std::stoul(output("xdotool getactivewindow")));
    const OtherProgram panel;
    for (const bool isMaximized : {true, false}) {
        panel.maximize(window, isMaximized);
        // The client hasn't asked for this state and so forgets its place. The condition can hold
        // only if the host reports the place again.
        EXPECT_TRUE(until([&] { return client.places[1] == (isMaximized ? RECT{0, 0, 1280, 800} : place); }));
        settle();
    }
    ask(SurfaceState::Minimized);
    EXPECT_TRUE(until([&] { return pixel(200, 200) != color; }));
    settle();
    ask(SurfaceState::Normal);
    EXPECT_TRUE(until([&] { return pixel(200, 200) == color; }));
    ask(SurfaceState::Maximized);
    EXPECT_TRUE(until([&] { return client.places[1] == RECT{0, 0, 1280, 800}; }));
    settle();
    ask(SurfaceState::Minimized); // it stays maximized meanwhile
    EXPECT_TRUE(until([&] { return pixel(200, 200) != color; }));
    settle();
    // Keeps only the lines that start with "state".
    client.log.erase(std::remove_if(client.log.begin(), client.log.end(),
                                    [](const std::string& line) { return line.find("state") != 0; }),
                     client.log.end());
    // 0 is normal, 1 minimized, 2 maximized and 3 full screen. The list also proves that each
    // change is told once, and that minimizing a maximized window doesn't report a normal state in
    // between.
    EXPECT_THAT(client.log, ElementsAre("state 2", "state 0", "state 3", "state 0", "state 2", "state 0", "state 1",
                                        "state 0", "state 2", "state 1"));
}

// As on a screen that mirrors a larger one.
TEST_F(HostTest, FullWindowsMayBeLargerThanTheirScreen) {
    constexpr RECT large = {0, 0, 4000, 3000};
    open(1, {100, 100, 500, 400}, 0x202020);
    host->place(1, large);
    ASSERT_TRUE(until([&] { return client.places[1] == large; }));
    host->setState(1, SurfaceState::Maximized); // the window manager makes it smaller only later
    host->present(1, {&large, 1});
    EXPECT_TRUE(until([&] { return client.places[1] != large; }));
}

TEST_F(HostTest, ReadsPixelsAfterTheScreenBecameSmaller) {
    open(1, {100, 100, 500, 380}, 0x202020);
    // The window still fits on the smaller screen, so it needn't move, but the area that is read
    // below is larger than the screen.
    output("xrandr --output screen --off --fb 640x400");
    // The result must keep rows of 1280 pixels although the screen has only 640. Pixel (200, 200)
    // then starts at byte 1,024,800.
    EXPECT_TRUE(until([] { return host->screenPixels({0, 0, 1280, 800}).at((200 * 1280 + 200) * 4) == 0x20; }));
    output("xrandr --output screen --auto");
    settle();
}

TEST_F(HostTest, AWindowDoesntHangOnThePointerIfTheButtonWasReleasedTooSoon) {
    open(1, {100, 100, 500, 400}, 0x202020);
    hands("mousemove 200 150 mousedown 1");
    // Starts the move from within the pointer event, when the release is already on its way. The
    // window manager could then wait for a release that never comes.
    client.whenMoved = [] { EXPECT_TRUE(host->startMove(1)); };
    output("xdotool mousemove 206 155 mouseup 1 sleep 0.1"); // both arrive before the program handles the first
    settle();
    // The client is shared, so the callback would otherwise be called in later tests too.
    client.whenMoved = nullptr;
    // If the move was still going on, the window would follow the pointer, and its old place would
    // lose the color.
    hands("mousemove 600 450");
    EXPECT_EQ(pixel(110, 110), 0x202020u);
    hands("click 1");
}

TEST_F(HostTest, aWindowThatAppearsWithoutTheKeysCanTakeTheFront) {
    open(1, {100, 100, 500, 400}, 0x202020);
    open(2, {300, 100, 900, 400}, 0x404040, SurfaceKind::Dialog);
    // open() doesn't activate dialogs, so only takeFront() can cause the activation below.
    EXPECT_THAT(client.log, testing::Not(Contains("2 active")));
    host->takeFront(2);
    EXPECT_TRUE(until([] { return std::ranges::count(client.log, "2 active") > 0; }));
}

TEST_F(HostTest, popupKeepsTheFocusAwayAndGetsAllClicks) {
    open(1, {100, 100, 500, 400}, 0x202020);
    ASSERT_THAT(client.log, Contains("1 active"));
    client.log.clear();
    open(2, {300, 300, 700, 600}, 0x00AA00, SurfaceKind::Popup, 1);
    EXPECT_TRUE(host->grab(2, true));
    // The point is outside both windows, so the popup can get this click only through the grab.
    hands("mousemove 1000 50 click 1 key x");
    EXPECT_THAT(client.log, Contains("2 down 1 1000,50"));
    EXPECT_THAT(client.log, Contains("down 88 'x'"));
    // The first window has to look active while its popup is open.
    EXPECT_THAT(client.log, testing::Not(Contains("1 inactive")));
    EXPECT_TRUE(host->grab(2, false));
    client.log.clear();
    // One pixel lower than before, so that this click has a different line in the log.
    hands("mousemove 1000 51 click 1");
    EXPECT_THAT(client.log, testing::Not(Contains("2 down 1 1000,51")));
}

TEST_F(HostTest, sharesTheClipboardWithOtherPrograms) {
    open(1, {100, 100, 500, 400}, 0x202020);
    const int before = client.clipboardChanges;
    // The second value contains a zero byte and needs its length, or the string would be empty.
    auto offered = std::make_shared<TestData>(
        std::map<std::string, std::string>{{"text/plain", "Grüße"}, {"application/x-own", std::string("\0\1", 2)}});
    host->setClipboard(offered);
    EXPECT_TRUE(until([&] { return client.clipboardChanges > before; }));
    // Gives a second notification the time to arrive, since a single change must be reported only
    // once.
    settle();
    EXPECT_EQ(before + 1, client.clipboardChanges);
    // Our own data come back as the same object, not as a copy.
    EXPECT_EQ(offered, host->clipboard());
    // The text was offered only as text/plain, so the host must also serve it under the name that
    // X programs use.
    EXPECT_EQ(pasted("UTF8_STRING"), "Grüße");
    EXPECT_EQ(pasted("application/x-own"), std::string("\0\1", 2));

    // The output is redirected since xclip stays in the background to serve the selection, and
    // would keep the output of the tests open.
    std::system("printf 'from outside' | xclip -selection clipboard -i > /dev/null 2>&1");
    ASSERT_TRUE(until([&] { return client.clipboardChanges == before + 2; }));
    const auto foreign = host->clipboard();
    EXPECT_THAT(foreign->formats(), Contains("text/plain"));
    EXPECT_EQ("from outside", textOf(foreign, "text/plain"));
    host->setClipboard(nullptr);
    settle();
    EXPECT_EQ("", textOf(foreign, "text/plain")); // the old content was replaced
}

TEST_F(HostTest, dragsFromOneWindowToAnother) {
    open(1, {100, 100, 400, 400}, 0x202020);
    open(2, {600, 100, 900, 400}, 0x404040);
    hands("mousemove 200 200 mousedown 1");
    client.log.clear();
    std::atomic<bool> isDragging = false;
    // dragOut() returns only when the drag is over, so the mouse has to be moved from another
    // thread. That thread waits for the first tick, or the movement could be over before the drag
    // begins.
    std::thread user([&] {
        isDragging.wait(false);
        std::system("xdotool mousemove 220 220 sleep 0.05 mousemove 650 200 sleep 0.05 mousemove 700 250 "
                    "sleep 0.1 mouseup 1");
    });
    int ticks = 0;
    const auto tick = [&] {
        isDragging = true;
        isDragging.notify_all();
        // Ends the drag after many ticks, so that a drag that hangs fails the test instead of
        // blocking it.
        return ++ticks < 50'000;
    };
    auto data = std::make_shared<TestData>(std::map<std::string, std::string>{{"text/uri-list", "file:///a"}});
    const unsigned done = host->dragOut(1, data, DropCopy | DropMove, {}, tick);
    tick(); // the drag may have been refused at the first attempt
    user.join();
    settle();
    // Copy was allowed too, but the client accepts only moves, and the source must learn that.
    EXPECT_EQ(unsigned(DropMove), done);
    EXPECT_GT(ticks, 5);
    EXPECT_EQ(data, client.dropped);
    std::vector<std::string> steps;
    for (const std::string& line : client.log)
        if (line[0] == '2' && line.find("active") == std::string::npos) steps.push_back(line);
    EXPECT_THAT(steps, testing::AllOf(Contains("2 enter"), Contains("2 drop")));
}

// File managers based on libfm give the time of day in place of the X server's, GNOME an earlier time.
TEST_F(HostTest, givesDraggedFilesAtAnyTimeAndCopiesAfterwards) {
    open(1, {100, 100, 400, 400}, 0x202020);
    hands("mousemove 200 200 mousedown 1");
    std::vector<std::string> received;
    std::atomic<bool> isDragging = false;
    std::thread user([&] {
        isDragging.wait(false);
        std::system("xdotool mousemove 220 220");
        const OtherProgram receiver;
        // The first time is the time of day, the second lies far before the drag. Both must give
        // the list of formats and the data.
        for (const xcb_timestamp_t time : {uint32_t(std::time(nullptr)), 1u})
            for (const char* format : {"TARGETS", "text/uri-list"})
                received.push_back(receiver.dragged(format, time));
        std::system("xdotool mouseup 1");
    });
    using Content = std::map<std::string, std::string>;
    const auto tick = [&] {
        isDragging = true;
        isDragging.notify_all();
        // This drag has no limit of its own and ends with the release of the button in the other
        // thread.
        return true;
    };
    host->dragOut(1, std::make_shared<TestData>(Content{{"text/uri-list", "file:///a"}}), DropCopy, {}, tick);
    tick();
    user.join();
    EXPECT_THAT(received, ElementsAre("text/uri-list ", "file:///a", "text/uri-list ", "file:///a"));

    // If Qt had taken over one of the odd times, the X server would ignore this claim and the text
    // couldn't be pasted.
    host->setClipboard(std::make_shared<TestData>(Content{{"text/plain", "copied"}}));
    EXPECT_EQ(pasted("UTF8_STRING"), "copied");
}

TEST_F(HostTest, waitsUntilTheTimeIsUpOrAThreadWakesIt) {
    // Handles events that are still waiting, since they could end the measured wait early.
    settle();
    const auto start = std::chrono::steady_clock::now();
    host->wait(60);
    // A wait of 60 ms may end slightly early, so 50 ms are enough.
    EXPECT_GE(std::chrono::steady_clock::now() - start, 50ms);

    host->wake(); // before the wait begins
    std::thread other([] {
        std::this_thread::sleep_for(50ms);
        host->wake();
    });
    host->wait(60'000);
    // The first wait should end through the early call and the second through the thread. If one
    // of the calls was lost, a wait would take 60 seconds and break the limit below.
    host->wait(60'000);
    other.join();
    EXPECT_LT(std::chrono::steady_clock::now() - start, 50s);
}

TEST_F(HostTest, KnowsKeysThatWereHeldBefore) {
    // No window is open, so the host gets no key events and has to ask the display for the state.
    for (const auto& [name, key] :
         {std::pair("F8", VK_F8), std::pair("Delete", VK_DELETE), std::pair("Left", VK_LEFT)}) {
        EXPECT_FALSE(host->keyDown(key)) << name;
        output(std::string("xdotool keydown ") + name);
        EXPECT_TRUE(host->keyDown(key)) << name;
        output(std::string("xdotool keyup ") + name);
        EXPECT_FALSE(host->keyDown(key)) << name;
    }
}

TEST_F(HostTest, TellsRepeatsFromNewPressesBetterThanQt) {
    open(1, {100, 100, 500, 400}, 0x202020);
    client.log.clear();
    constexpr int returnKey = 36;
    // Sends key events with chosen timestamps directly to Qt's focus object, since real input
    // wouldn't allow exact times.
    const auto send = [](QEvent::Type type, uint64_t time, bool isRepeat = false) {
        QKeyEvent event(type, Qt::Key_Return, Qt::NoModifier, returnKey, 0xFF0D, 0, {}, isRepeat);
        event.setTimestamp(time);
        QCoreApplication::sendEvent(QGuiApplication::focusObject(), &event);
    };
    output("xdotool keydown Return");
    EXPECT_TRUE(until([] { return !client.log.empty(); }));
    for (const uint64_t time : {100, 140}) { // as if the key was held
        // A release and a press with the same time come from a held key: the release must not be
        // reported, and the press counts as a repeat.
        send(QEvent::KeyRelease, time);
        send(QEvent::KeyPress, time);
    }
    // Here the times differ by 50 ms, so these are a real release and a new press, although both
    // are waiting together.
    send(QEvent::KeyRelease, 200);
    send(QEvent::KeyPress, 250); // pressed anew before the release was handled
    output("xdotool keyup Return");
    EXPECT_TRUE(until([] { return client.log.back() == "up 13" && client.log.size() == 6; }));
    EXPECT_THAT(client.log, ElementsAre("down 13", "down 13 repeat", "down 13 repeat", "up 13", "down 13", "up 13"));
    // Qt marks this press as a repeat, but the last thing the client heard was a release, so it
    // must be told as a new press.
    send(QEvent::KeyPress, 300, true); // the key was released in another program while it was held
    EXPECT_EQ(client.log.back(), "down 13");
}

TEST_F(HostTest, ASignalAsksForTheEnd) {
    // The handler only writes to a socket; the client is told when the host handles events in
    // until(). The signal's default action is restored after the first one, so a second SIGTERM
    // would end the test program.
    raise(SIGTERM);
    EXPECT_TRUE(until([] { return !client.log.empty(); }));
    EXPECT_EQ(client.log.front(), "end");
}

} // namespace
