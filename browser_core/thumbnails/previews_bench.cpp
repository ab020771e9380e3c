// Previews of large photographs through the loader, compared with the decoders alone on all cores; and a screen full of
// previews from the cache file.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <atomic>
#include <filesystem>
#include <thread>

#include "browser_core/previews.h"
#include "browser_core/thumbnails/recent_previews.h"
#include "browser_core/thumbnails/test_pictures.h"
#include "imaging/core/loading.h"
#include "imaging/effects/previews.h"
#include "platform/base/file.h"

namespace {
constexpr int screen = 96; // number of visible previews

// Only one photograph is encoded. Copying it 95 times keeps the setup short, and each path is
// still a file of its own for the loader.
struct Photographs {
    Photographs() {
        savePicture(path(0), RGB(90, 120, 60), 4000, 3000);
        for (int i = 1; i < screen; ++i)
            std::filesystem::copy(path(0), path(i));
    }
    std::string path(int i) const { return folder.path + "/" + std::to_string(i) + ".jpg"; }
    TestFolder folder;
};
// Made on the first call and never deleted, so its destructor does not run at exit and the
// benchmarks share the same files.
const Photographs& photographs() {
    static const Photographs* all = new Photographs;
    return *all;
}

struct Screen {
    Screen() {
        KpxInit();
        // Writes the pictures now, so that the first measured turn does not pay for it.
        photographs();
        newCache();
        notify = KpxNotifyCreateFromCallback(
            context,
            [](void* self, KpxContext, int32_t, uintptr_t, uintptr_t image) {
                // The callback owns the image it is given and has to free it.
                KBLDeleteImage(HIMAGE(image));
                return int32_t(--static_cast<Screen*>(self)->missing);
            },
            this);
    }
    ~Screen() {
        KpxNotifyClose(notify);
        KpxContextClose(context);
        KpxDone();
    }
    void newCache() {
        const KpxPreviewParams params;
        const std::string path = folder.path + "/cache.dat";
        if (!context) context = KpxContextCreate_V5(path.c_str(), &params);
        KpxContextChangeCache_V5(context, path.c_str(), &params);
    }
    void show() {
        // Set before the first request, since each notification counts it down.
        missing = screen;
        for (int i = 0; i < screen; ++i)
            KpxGetFilePreviewAsync(context, photographs().path(i).c_str(), notify);
        while (missing > 0) {
            const auto start = std::chrono::steady_clock::now();
            KpxCheckForEvents(100);
            const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
            // Only the call itself is timed, without the Sleep() below, and the maximum runs over
            // all turns of all screens.
            longestWait = std::max(longestWait, time.count());
            Sleep(1);
        }
    }
    TestFolder folder;
    KpxContext context = nullptr;
    KpxNotify notify = nullptr;
    int missing = 0;
    double longestWait = 0;
};

// The threads join when the vector goes at the end of each turn, before the counter that they use,
// so the time includes starting and ending them.
void decodeRival(benchmark::State& state) {
    photographs();
    for (auto _ : state) {
        std::atomic<int> next = 0;
        std::vector<std::jthread> threads;
        for (unsigned i = 0; i < std::thread::hardware_concurrency(); ++i)
            threads.emplace_back([&] {
                // The atomic counter hands each index out once; a thread ends when it draws 96 or
                // more. The box fits the photographs exactly: 3000 * 92 / 4000 = 69.
                for (int i; (i = next++) < screen;)
                    KBLDeleteImage(
                        KBLLoadImagePreviewOffset(nullptr, photographs().path(i).c_str(), 0, 92, 69, nullptr));
            });
    }
}
// Real time is needed because the work is done on other threads, which the processor time of the
// main thread leaves out.
BENCHMARK(decodeRival)->Name("new previews, bare decoders")->Unit(benchmark::kMillisecond)->UseRealTime();

void decode(benchmark::State& state) {
    Screen shown;
    for (auto _ : state) {
        shown.newCache();
        shown.show();
    }
    // Should be at most 100, the time limit of KpxCheckForEvents().
    state.counters["longest wait of the owner, ms"] = shown.longestWait;
}
BENCHMARK(decode)->Name("new previews")->Unit(benchmark::kMillisecond)->UseRealTime();

void fromCache(benchmark::State& state) { // should take at most 50 ms
    Screen shown;
    // Makes the previews once outside of the measurement, so that the loop finds them kept.
    shown.show();
    for (auto _ : state) {
        // Without this the previews would be found in memory.
        RecentPreviews::shared().clear();
        shown.show();
    }
}
BENCHMARK(fromCache)->Name("a screen from the cache file")->Unit(benchmark::kMillisecond)->UseRealTime();
} // namespace
