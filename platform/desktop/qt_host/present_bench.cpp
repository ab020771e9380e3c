// Presenting a changed picture and starting up, compared with the minimal way to do it: XCB with shared memory. Needs a
// display.
#include <benchmark/benchmark.h>
#include <dlfcn.h>
#include <spawn.h>
#include <sys/shm.h>
#include <sys/wait.h>
#include <unistd.h>
#include <xcb/shm.h>
#include <xcb/xcb.h>

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <memory>
#include <vector>

#include "platform/windows/host.h"

namespace {

constexpr int fullWidth = 1920, fullHeight = 1080;

// The least client that the host can work with: it serves one plain picture and notes the first
// expose event. All other reports are dropped.
struct Client : HostClient {
    // Keeps the full size even if width and height are reduced. With 1000 x 700, buffer() reports
    // rows of 4000 bytes, so only the first 2,800,000 of the 8,294,400 bytes are used.
    std::vector<uint32_t> pixels = std::vector<uint32_t>(size_t(fullWidth) * fullHeight, 0x336699);
    int width = fullWidth, height = fullHeight;
    // Set from within Host::wait() and ends the loop in the constructor of HostWindow.
    bool asked = false;
    HostBuffer buffer(uint64_t) override {
        return {reinterpret_cast<uint8_t*>(pixels.data()), size_t(width) * 4, width, height};
    }
    void exposed(uint64_t, std::span<const RECT>) override { asked = true; }
    void pointer(uint64_t, const HostPointer&) override {}
    void key(uint64_t, const HostKey&) override {}
    void inputText(uint64_t, const std::string&) override {}
    void placed(uint64_t, const RECT&) override {}
    void stateChanged(uint64_t, SurfaceState) override {}
    void activated(uint64_t, bool) override {}
    void closeAsked(uint64_t) override {}
    unsigned drag(uint64_t, const HostDrag&) override { return 0; }
    void clipboardChanged() override {}
    void trayClicked(uint64_t, int, bool, POINT) override {}
};

// The link leads to the running executable, so the library is found from any working directory.
std::filesystem::path ownPath() { return std::filesystem::read_symlink("/proc/self/exe"); }

// Loads the host's library at run time, creates surface 1 and returns after its first expose
// event. The host stays null if the library can't be loaded or the host can't be created, so users
// test it first.
struct HostWindow {
    Client client;
    Host* host = nullptr;
    HostWindow(int width, int height) {
        // The size must be set before the surface exists, since buffer() describes the picture
        // with it.
        client.width = width;
        client.height = height;
        void* library = dlopen((ownPath().parent_path() / "../lib/libDesktopHost.so").c_str(), RTLD_NOW);
        double scale = 0;
        if (library) host = reinterpret_cast<CreateHostFunction>(dlsym(library, "createHost"))(client, &scale);
        if (!host) return;
        HostSurfaceOptions options;
        options.place = {0, 0, width, height};
        host->createSurface(1, options);
        host->show(1, true, true);
        // The 100 ms limit a single round, not the whole loop: it goes on until the client was
        // asked to paint.
        while (!client.asked)
            host->wait(100);
    }
};

// The yardstick: a window whose picture lies in memory that this process and the X server share,
// so that no pixels pass through the connection. The constructor returns when the window was
// exposed.
class BareWindow {
public:
    BareWindow(int width, int height)
        : width(width)
        , height(height) {
        display = xcb_connect(nullptr, nullptr);
        // xcb_connect() returns an object even when it fails, so the error has to be queried. The
        // members after it then keep their initial values and works stays false.
        if (xcb_connection_has_error(display)) return;
        xcb_screen_t* screen = xcb_setup_roots_iterator(xcb_get_setup(display)).data;
        window = xcb_generate_id(display);
        const uint32_t events = XCB_EVENT_MASK_EXPOSURE;
        xcb_create_window(display, screen->root_depth, window, screen->root, 0, 0, uint16_t(width), uint16_t(height), 0,
                          XCB_WINDOW_CLASS_INPUT_OUTPUT, screen->root_visual, XCB_CW_EVENT_MASK, &events);
        context = xcb_generate_id(display);
        xcb_create_gc(display, context, window, 0, nullptr);
        const int id = shmget(IPC_PRIVATE, size_t(width) * size_t(height) * 4, IPC_CREAT | 0600);
        shared = shmat(id, nullptr, 0);
        segment = xcb_generate_id(display);
        xcb_shm_attach(display, segment, uint32_t(id), 0);
        xcb_map_window(display, window);
        xcb_flush(display);
        // The mask 0x7F removes the bit that marks events sent by other clients. A null event
        // means that the connection is lost, which must end the loop, too.
        for (bool exposed = false; !exposed;) {
            std::unique_ptr<xcb_generic_event_t, decltype(&std::free)> event(xcb_wait_for_event(display), std::free);
            exposed = !event || (event->response_type & 0x7F) == XCB_EXPOSE;
        }
        // The server handles requests in order, so the expose event shows that it has already
        // dealt with the attach request. The segment is now only marked: it exists until both
        // sides have detached, and none is left behind when the process ends.
        shmctl(id, IPC_RMID, nullptr);
        works = true;
    }
    // Needs width x height pixels of 4 bytes without gaps between the rows. The picture is copied
    // into the shared memory, drawn at the window's origin with a depth of 24, and the call
    // returns when the server is done.
    void present(const void* pixels) {
        std::memcpy(shared, pixels, size_t(width) * size_t(height) * 4);
        xcb_shm_put_image(display, window, context, uint16_t(width), uint16_t(height), 0, 0, uint16_t(width),
                          uint16_t(height), 0, 0, 24, XCB_IMAGE_FORMAT_Z_PIXMAP, 0, segment, 0);
        finish();
    }
    // The memory may be changed again only when the server has read it, so this waits for a reply.
    void finish() { std::free(xcb_get_input_focus_reply(display, xcb_get_input_focus(display), nullptr)); }
    bool works = false;

private:
    const int width, height;
    xcb_connection_t* display;
    xcb_window_t window = 0;
    xcb_gcontext_t context = 0;
    xcb_shm_seg_t segment = 0;
    void* shared = nullptr;
};

// The window is static, since the library calls this function repeatedly, for each size and while
// it looks for a suitable number of iterations. It always has the full size; the arguments only
// change the dirty part.
void presentHost(benchmark::State& state) {
    static HostWindow window(fullWidth, fullHeight);
    if (!window.host) return state.SkipWithError("no display");
    // Args({200, 200}) gives the rectangle 0, 0, 200, 200, the top left corner of the window.
    const RECT dirty[] = {{0, 0, int(state.range(0)), int(state.range(1))}};
    for (auto _ : state) {
        window.host->present(1, dirty);
        window.host->pointer(); // a round trip to the server, like in the comparison
    }
}

// Unlike above, each call opens a window of exactly the measured size. This happens before the
// loop and so isn't timed.
void presentBare(benchmark::State& state) {
    BareWindow window(int(state.range(0)), int(state.range(1)));
    if (!window.works) return state.SkipWithError("no display");
    std::vector<uint32_t> pixels(size_t(state.range(0) * state.range(1)), 0x336699);
    for (auto _ : state)
        window.present(pixels.data());
}

// From the start of a process until its first window of 1000 x 700 is painted; the limit is 100 ms.
void startUp(benchmark::State& state, const char* how) {
    if (!std::getenv("DISPLAY")) return state.SkipWithError("no display");
    const std::string program = ownPath();
    for (auto _ : state) {
        pid_t child = 0;
        // The program starts itself again with an option that main() recognizes. posix_spawn()
        // wants pointers to non-const characters but doesn't change them, hence the cast below.
        const char* arguments[] = {program.c_str(), how, nullptr};
        posix_spawn(&child, program.c_str(), nullptr, nullptr, const_cast<char**>(arguments), environ);
        int status = 0;
        waitpid(child, &status, 0);
        // Zero only if the child ended normally with exit code 0; a crash gives another value.
        if (status != 0) return state.SkipWithError("no window");
    }
}

// Real time counts, since the X server does a part of the work, which this process's CPU time
// doesn't include.
BENCHMARK(presentHost)
    ->Name("present, limit 1.5 in full HD")
    ->Args({fullWidth, fullHeight})
    ->Args({200, 200})
    ->UseRealTime()
    ->Unit(benchmark::kMicrosecond);
BENCHMARK(presentBare)
    ->Name("present, bare XCB")
    ->Args({fullWidth, fullHeight})
    ->Args({200, 200})
    ->UseRealTime()
    ->Unit(benchmark::kMicrosecond);
// The option becomes the parameter "how" of startUp(). The work is done in the child, so here,
// too, only real time is meaningful.
BENCHMARK_CAPTURE(startUp, host, "--open-host")
    ->Name("start to first picture, limit 100 ms")
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(startUp, bare, "--open-bare")
    ->Name("start to first picture, bare XCB")
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

} // namespace

// Runs the benchmarks, or, as a child of startUp(), opens a single window and tells by the exit
// code whether that worked.
int main(int count, char** arguments) {
    if (count == 2 && !std::strcmp(arguments[1], "--open-host")) {
        HostWindow window(1000, 700);
        if (window.host) window.host->pointer();
        // Ends at once without destructors and exit handlers, so that the measured time doesn't
        // include cleaning up.
        _exit(window.host ? 0 : 1);
    }
    if (count == 2 && !std::strcmp(arguments[1], "--open-bare")) {
        BareWindow window(1000, 700);
        if (window.works) window.present(std::vector<uint32_t>(1000 * 700, 0x336699).data());
        _exit(window.works ? 0 : 1);
    }
    benchmark::Initialize(&count, arguments);
    benchmark::RunSpecifiedBenchmarks();
}
