// Measures a folder with 10,000 photographs and stored previews: the time to open it, and from a movement of the wheel
// until the scrolled view is painted.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <filesystem>

#include "browser_core/thumbnails/test_pictures.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/test_program.h"
#include "photo_browser/browser/browser_wnd.h"
#include "platform/desktop/memory_host.h"

namespace {
constexpr int count = 10'000;

// The setup shared by both benchmarks. The constructor body depends on its order: the files must
// exist before the folder is opened, and the browser needs the cache and thumbnail mode before
// fillCache() asks it for items.
struct LargeFolder {
    LargeFolder() {
        std::filesystem::create_directory(place);
        savePicture(disk.path + "/picture.jpg", RGB(90, 120, 160), 640, 426);
        // Hard links give 10,000 names to one file, so the picture is written only once. Numbers
        // from 10000 to 19999 all have five digits, so the order by name is also the order by
        // number.
        for (int i = 0; i < count; ++i)
            std::filesystem::create_hard_link(disk.path + "/picture.jpg",
                                              place + "/DSC_" + std::to_string(10'000 + i) + ".jpg");
        const KpxPreviewParams params{.capacity = count + 100, .width = 160, .height = 120};
        cache = KpxContextCreate_V5((disk.path + "/cache.dat").c_str(), &params);
        GetApplicationState().cache = cache;
        window.Create({.cx = 1020, .cy = 730, .style = WS_VISIBLE});
        browser.Create(window, 0, GetClientRect(window));
        browser.Attach(cache, context);
        browser.SetListMode(ThumbnailMode);
        browser.OpenPath(place, {}, false);
        fillCache();
    }

    // Has previews made for the items that have no cell yet, so that the benchmarks run with
    // stored ones. It marks these items visible, waits until their previews are there and takes
    // the mark back.
    void fillCache() const {
        const KpxFolder folder = browser.GetFolder();
        int missing = 0;
        // Remembers exactly the items that are marked here. Those that already have a cell are
        // left out, so the last loop doesn't take their visibility away.
        std::vector<KpxItem> items;
        for (KpxItem item = nullptr; (item = KpxFolderGetNextItem(folder, item));)
            if (!GetBrowserItem(folder, item)->cell) items.push_back(item);
        for (const KpxItem item : items)
            KpxFolderSetItemVisible(folder, item, 1);
        // Gives up after 120 seconds, even if previews are still missing, so that the setup can't
        // hang.
        const uint64_t end = GetTickCount64() + 120'000;
        do {
            KpxCheckForEvents(0);
            KpxItemInfo info;
            // An item whose information can't be read isn't counted, since waiting for it could
            // never end the loop early.
            missing = int(std::ranges::count_if(items, [&](KpxItem item) {
                return KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons) && !info.preview;
            }));
            Sleep(20);
        } while (missing && GetTickCount64() < end);
        for (const KpxItem item : items)
            KpxFolderSetItemVisible(folder, item, 0);
    }

    MemoryHost& desktop = memoryHost();
    TestFolder disk;
    // Initialised from disk and therefore declared after it. The order of all these members
    // matters: they are destroyed in reverse, so the browser and its window go before the context,
    // the core and the folder on disk.
    const std::string place = disk.path + "/pictures";
    TestProgram program;
    RunningCore core;
    KpxContext cache = nullptr;
    CAppContext context;
    CWnd window;
    CBrowserWnd browser;
};

LargeFolder& largeFolder() {
    // Built at the first call. The benchmarks call this function before their loops, so the long
    // setup isn't part of the measured time.
    static thread_local LargeFolder folder; // must be destroyed before the thread's message queue
    return folder;
}

void opens(benchmark::State& state) {
    LargeFolder& folder = largeFolder();
    for (auto _ : state) {
        // Leaves for the parent folder first, so that each iteration opens the large folder anew.
        // The measured time includes both changes and the messages pumped afterwards.
        folder.browser.OpenPath(folder.disk.path, {}, false);
        folder.browser.OpenPath(folder.place, {}, false);
        folder.desktop.pump();
    }
}
BENCHMARK(opens)->Iterations(10)->Unit(benchmark::kMillisecond);

void scrolls(benchmark::State& state) {
    LargeFolder& folder = largeFolder();
    std::vector<double> times;
    const HWND view = folder.browser.GetThumbnails();
    const int last = folder.browser.GetThumbnails().GetGrid().lastPosition();
    int way = -1; // begins downwards
    for (auto _ : state) {
        // Turns round at either end and otherwise keeps its direction, so the wheel always has
        // somewhere to go. A negative wheel delta scrolls down: position 0 sets way to -1, the
        // last position sets it to 1.
        if (const int now = GetScrollPos(view, SB_VERT); now == 0 || now == last) way = now ? 1 : -1;
        const auto begin = std::chrono::steady_clock::now();
        // 120 is the delta of one wheel notch, and the benchmark's argument is the number of
        // notches sent at once: Arg(20) on the way down sends -2400.
        folder.desktop.wheel(view, {300, 300}, way * 120 * int(state.range(0)));
        const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - begin;
        times.push_back(time.count());
    }
    std::ranges::sort(times);
    // With 600 iterations the index is 600 * 99 / 100 = 594, so five of the sorted times are
    // slower than the reported one or equal to it.
    state.counters["ms_of_99_in_100"] = times[times.size() * 99 / 100];
    // A constant shown beside the result for comparison, in milliseconds. Exceeding it doesn't
    // make the benchmark fail.
    state.counters["limit"] = 16;
}
BENCHMARK(scrolls)->Arg(1)->Arg(20)->Iterations(600)->Unit(benchmark::kMillisecond);

} // namespace
