// A folder with 10,000 pictures, compared with ls and reading the first bytes of each file.
#include <benchmark/benchmark.h>

#include <malloc.h>

#include <filesystem>
#include <fstream>

#include "browser_core/folders.h"
#include "browser_core/folders/item.h"
#include "browser_core/thumbnails/test_pictures.h"
#include "platform/base/file.h"

namespace {
// Also the divisor for the memory that each item takes.
constexpr int files = 10'000;

// Encodes one picture and writes its bytes under all other names. With 0.jpg, the folder holds
// 10,001 files, one more than `files`.
struct LargeFolder {
    LargeFolder() {
        savePicture(folder.path + "/0.jpg", RGB(1, 2, 3), 8, 8);
        const auto picture = readFile(folder.path + "/0.jpg");
        for (int i = 0; i < files; ++i)
            std::ofstream(folder.path + "/IMG_" + std::to_string(i) + ".jpg")
                .write(reinterpret_cast<const char*>(picture->data()), std::streamsize(picture->size()));
    }
    TestFolder folder;
};
// The folder is made at the first call and then shared by all benchmarks.
const std::string& largeFolder() {
    static const LargeFolder* large = new LargeFolder;
    return large->folder.path;
}

void listRival(benchmark::State& state) {
    // Asks for the folder before the loop, so that making it isn't timed here.
    const std::string command = "ls -l " + largeFolder() + " > /dev/null";
    for (auto _ : state) {
        if (std::system(command.c_str()) != 0) state.SkipWithError("no ls");
        // ls reads the names and attributes, but not the contents, so the first bytes are read
        // separately.
        for (const auto& entry : std::filesystem::directory_iterator(largeFolder())) {
            char bytes[10];
            auto file = File::open(entry.path());
            // Keeps the compiler from dropping the result as unused.
            benchmark::DoNotOptimize(file->read(bytes, sizeof bytes));
        }
    }
}
BENCHMARK(listRival)->Name("list, as ls -l and first bytes")->Unit(benchmark::kMillisecond)->UseRealTime();

void list(benchmark::State& state) { // should take at most 3 times as long as listRival()
    const RunningCore core;
    const KpxContext context = KpxContextCreate(nullptr, 1);
    const int keys[] = {KpxSortNatural};
    for (auto _ : state) {
        // Opened anew in each round, so that every file is new to the folder and has to be
        // classified again.
        const KpxFolder folder = KpxFolderOpenFromPath(context, largeFolder().c_str());
        KpxFolderSetSortOrder(folder, keys, 1);
        KpxFolderRescan(folder);
        // Not a test for equality, since 0.jpg is counted as well.
        if (KpxFolderGetItemCount(folder) < files) state.SkipWithError("incomplete");
        KpxFolderClose(folder, 0);
    }
    KpxContextClose(context);
}
BENCHMARK(list)->Name("list, classify and sort")->Unit(benchmark::kMillisecond)->UseRealTime();

void rescan(benchmark::State& state) { // should take at most 200 ms
    const RunningCore core;
    const KpxContext context = KpxContextCreate(nullptr, 1);
    const int keys[] = {KpxSortNatural};
    // Taken before the folder is opened, so that the difference includes the folder and all that
    // its items allocate.
    const size_t before = mallinfo2().uordblks;
    const KpxFolder folder = KpxFolderOpenFromPath(context, largeFolder().c_str());
    KpxFolderSetSortOrder(folder, keys, 1);
    // This first scan isn't timed. It fills the folder, so that the scans in the loop find only
    // known, unchanged files.
    KpxFolderRescan(folder);
    state.counters["bytes an item, with its texts"] = double(mallinfo2().uordblks - before) / files;
    // Plus its entries in Folder::order and in the ItemTable.
    state.counters["without"] = sizeof(Item) + sizeof(void*) + 24;
    for (auto _ : state)
        KpxFolderRescan(folder);
    KpxFolderClose(folder, 0);
    KpxContextClose(context);
}
BENCHMARK(rescan)->Name("list again")->Unit(benchmark::kMillisecond)->UseRealTime();
} // namespace
