// Detecting the formats of many files must not take longer than opening them and reading their first bytes.
#include <benchmark/benchmark.h>

#include <fcntl.h>
#include <unistd.h>

#include "imaging/core/formats.h"
#include "platform/base/file.h"
#include "platform/base/test_folder.h"

namespace {
struct Files {
    const TestFolder folder;
    std::vector<std::string> paths;
    Files() {
        for (int i = 0; i < 10000; ++i) {
            paths.push_back(folder.path + "/" + std::to_string(i) + ".jpg");
            if (!File::open(paths.back(), FileMode::create)->write("\x89PNG\r\n\x1A\n and more")) std::abort();
        }
    }
};
const Files& files() {
    static const Files all;
    return all;
}

void recognise(benchmark::State& state) {
    const Files& all = files(); // the first call creates the files, which takes longest
    for (auto _ : state)
        for (const std::string& path : all.paths)
            benchmark::DoNotOptimize(KBLGetFormatFile(path.c_str()));
}
BENCHMARK(recognise)->Name("recognise 10,000 files, limit 1.5")->Unit(benchmark::kMillisecond);

void readFirstBytes(benchmark::State& state) {
    const Files& all = files();
    char bytes[10];
    for (auto _ : state)
        for (const std::string& path : all.paths) {
            const int file = open(path.c_str(), O_RDONLY);
            benchmark::DoNotOptimize(read(file, bytes, sizeof bytes));
            close(file);
        }
}
BENCHMARK(readFirstBytes)->Name("read their first bytes")->Unit(benchmark::kMillisecond);
} // namespace
