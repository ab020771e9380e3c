// Reads the properties of all items in a folder with 10,000 files, compared to "ls -l", which reads less.
#include "platform/shell/shell_folder.h"

#include <benchmark/benchmark.h>

#include <cstdio>

#include "platform/base/file.h"
#include "platform/base/test_folder.h"
#include "platform/shell/special_folders.h"

namespace {
// Both benchmarks read the same folder. It is filled at the first call, outside the measured
// loops, and lasts until the program ends.
const std::string& manyFiles() {
    static const TestFolder folder;
    static const bool made = [] {
        // 7919 and 10,000 have no common factor, so each number occurs once, as createNew needs,
        // but out of order: 0, 7919, 5838, 3757.
        for (int i = 0; i < 10'000; ++i)
            (void)File::open(folder.path + "/DSC_" + std::to_string(i * 7919 % 10'000) + ".jpg", FileMode::createNew);
        return true;
    }();
    (void)made;
    return folder.path;
}

void ownList(benchmark::State& state) {
    const auto place = *SHParseDisplayName(manyFiles());
    for (auto _ : state) {
        auto items = (*openShellFolder(place))->EnumObjects(UINT(state.range(0)));
        benchmark::DoNotOptimize(items);
    }
}
BENCHMARK(ownList)
    ->Name("10,000 items, limit 3")
    ->Arg(SHCONTF_FOLDERS | SHCONTF_NONFOLDERS)
    ->Arg(SHCONTF_FOLDERS)
    ->Unit(benchmark::kMillisecond);

void lsLong(benchmark::State& state) {
    const std::string command = "ls -l '" + manyFiles() + "'";
    char buffer[1 << 16];
    for (auto _ : state) {
        FILE* pipe = popen(command.c_str(), "r");
        // Reads to the end, so that ls can write its whole list.
        while (fread(buffer, 1, sizeof buffer, pipe) > 0) {
        }
        pclose(pipe);
    }
}
// The work is done in another process, whose processor time wouldn't be counted here, so the
// elapsed time is measured.
BENCHMARK(lsLong)->Name("ls -l")->UseRealTime()->Unit(benchmark::kMillisecond);
} // namespace
