// Searches in 100,000 files in 1,000 folders, compared with find.
#include <benchmark/benchmark.h>

#include <filesystem>
#include <fstream>

#include "browser_core/filters.h"
#include "browser_core/folders.h"
#include "browser_core/thumbnails/test_pictures.h"
#include "imaging/metadata/exif_files.h"
#include "platform/base/file.h"

namespace {
constexpr int folders = 1000, filesInEach = 100;

// `disk` must be declared before `place`, which is built from its path; both are ready when the
// constructor's body runs.
struct LargeTree {
    LargeTree() {
        for (int i = 0; i < folders; ++i) {
            // Puts 40 folders into each of 25 upper ones: number 999 becomes "24/999".
            const std::string inside = place + "/" + std::to_string(i / 40) + "/" + std::to_string(i);
            std::filesystem::create_directories(inside);
            for (int k = 0; k < filesInEach; ++k)
                std::ofstream(inside + "/IMG_" + std::to_string(i * filesInEach + k) + ".jpg") << "a few bytes";
        }
        // These two are the only matches for "holiday*". Their 100,000 bytes are above the limit
        // of 50,000 in the size searches, while the numbered files have only a few bytes.
        std::ofstream(place + "/0/holiday.jpg") << std::string(100'000, ' ');
        std::ofstream(place + "/7/holiday.jpg") << std::string(100'000, ' ');
        savePicture(place + "/8/described.jpg", RGB(9, 99, 200), 64, 48);
        CImageExifData exif;
        // The text that both grep and byText look for.
        exif.SetImageTag(ExifTagEntry::text(270, "Sunset at home"));
        (void)KxlExifJPGUpdateData((place + "/8/described.jpg").c_str(), &exif, 0, 0);
    }
    TestFolder disk;
    const std::string place = disk.path + "/tree";
};
// Built at the first call on a thread, then reused. Call it before the timed loop, or writing the
// tree is measured too.
const LargeTree& largeTree() {
    static const thread_local LargeTree tree;
    return tree;
}

void rival(benchmark::State& state, const std::string& program, const char* question) {
    const std::string command = program + " " + largeTree().place + " " + question + " > /dev/null";
    // grep also returns an error code if nothing matches, but find doesn't.
    for (auto _ : state)
        if (std::system(command.c_str()) != 0) state.SkipWithError("not found");
}

void search(benchmark::State& state, const KpxAdvFilter& filter) { // should be as fast as find
    const RunningCore core;
    const auto start = KpxFolderGetPIDLFromPath(largeTree().place.c_str(), nullptr);
    for (auto _ : state) {
        // Lies beside the tree, not in it, so the links aren't searched themselves. Creating and
        // removing this folder is part of the measured time.
        const std::string target = largeTree().disk.path + "/results";
        std::filesystem::create_directory(target);
        const KpxSearchCriteria criteria{
            .places = &*start, .count = 1, .targetFolder = target.c_str(), .subFolders = 1, .filter = filter};
        const KpxSearch running = KpxSearchStart(&criteria);
        while (KpxSearchStillRunning(running))
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        // Ends the search before its target folder is removed, so that no thread can still put
        // links there.
        KpxSearchStop(running);
        // A search that finds nothing would otherwise pass for a very fast one.
        if (std::filesystem::is_empty(target)) state.SkipWithError("nothing found");
        std::filesystem::remove_all(target);
    }
}

const KpxAdvFilter byName{.namePattern = "holiday*"};
const KpxAdvFilter byText{.description = "sunset"};
const KpxAdvFilter bySize{.sizeCondition = 1, .sizeLimit = 50'000, .classMask = 255 & ~KpxFolders};
// Real time is needed throughout, since the work is done in other processes or threads and hardly
// shows in the CPU time of this one.
BENCHMARK_CAPTURE(rival, name, "find", "-iname 'holiday*'")
    ->Name("names, by find")
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();
BENCHMARK_CAPTURE(search, name, byName)->Name("names")->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(rival, size, "find", "-type f -size +50000c")
    ->Name("sizes, by find")
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();
// Here, both programs must read the files.
BENCHMARK_CAPTURE(rival, text, "grep -rl Sunset", "")
    ->Name("texts, by grep")
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();
BENCHMARK_CAPTURE(search, text, byText)->Name("texts")->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(search, size, bySize)->Name("sizes")->Unit(benchmark::kMillisecond)->UseRealTime();
} // namespace
