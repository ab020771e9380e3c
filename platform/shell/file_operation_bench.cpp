// Copies a folder with 1,000 small files, compared to "cp -r".
#include "platform/shell/file_operation.h"

#include <benchmark/benchmark.h>

#include <cstdlib>

#include "platform/base/file.h"
#include "platform/base/test_folder.h"

namespace {
// Writes 1,000 files of 20,000 bytes, 20 MB together, before the measurement begins.
struct SmallFiles {
    SmallFiles() {
        (void)createFolder(source);
        const std::string content(20'000, 'x');
        for (int i = 0; i < 1'000; ++i) {
            auto file = File::open(source + "/DSC_" + std::to_string(i) + ".jpg", FileMode::createNew);
            (void)file->write(content);
        }
    }
    TestFolder folder;
    // Must be declared after the folder, because members are initialised in this order and both
    // paths need it.
    const std::string source = folder.path + "/source", target = folder.path + "/target";
};

void measure(benchmark::State& state, void (*copy)(const SmallFiles&)) {
    const SmallFiles files;
    for (auto _ : state) {
        copy(files);
        // Checking and deleting the copy doesn't count. The target must be gone before the next
        // round, or its name would be taken.
        state.PauseTiming();
        if (!fileExists(files.target + "/DSC_999.jpg")) state.SkipWithError("not copied");
        std::filesystem::remove_all(files.target);
        state.ResumeTiming();
    }
}

// With a progress function, like the browser.
void own(const SmallFiles& files) {
    // Includes the cost of reporting progress in the measurement.
    FileOperationClient client;
    client.progress = [](const FileProgress&) { return true; };
    (void)runFileOperation({FileTask::copy, {files.source}, {files.target}}, client);
}
void copyProgram(const SmallFiles& files) {
    if (std::system(("cp -r '" + files.source + "' '" + files.target + "'").c_str()) != 0) std::abort();
}

// Measured by the clock, because the processor time of "cp" is spent in another process and
// wouldn't be counted.
BENCHMARK_CAPTURE(measure, own, own)
    ->Name("1,000 small files copied, limit 1")
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(measure, cp, copyProgram)->Name("cp -r")->UseRealTime()->Unit(benchmark::kMillisecond);
} // namespace
