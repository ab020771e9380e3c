// Makes a web gallery of a thousand photographs. Compared with only decoding them on all cores in full size, as a
// simple program would.
#include <benchmark/benchmark.h>

#include "imaging/core/loading.h"
#include "photo_browser/base/file_helpers.h"
#include "photo_browser/base/test_photographs.h"
#include "photo_browser/base/test_program.h"
#include "photo_browser/publishing/script/script_host.h"
#include "platform/base/parallel.h"

namespace {
constexpr int files = 24, count = 1000; // each file is chosen many times

// Goes round the files in order, so files 0 to 15 are chosen 42 times and the other eight 41
// times.
std::vector<std::string> chosen(const TestPhotographs& photographs) {
    std::vector<std::string> paths;
    for (int i = 0; i < count; ++i)
        paths.push_back(photographs.path(i % files));
    return paths;
}

void gallery(benchmark::State& state) {
    const TestPhotographs photographs(files, TestPhotographs::Grain::coarse);
    const TestProgram program;
    const TestFolder folder;
    const std::string home = folder.path + "/template", output = folder.path + "/output/";
    // The template's path is relative, so the benchmark must start in the folder that contains
    // resources. Photographs, template and output folder are ready before the timed loop.
    if (!CopyFolderTree("resources/galleries/Photo wall", home) || !CreatePath(output)) std::abort();
    CScriptHost host(scriptDialogs(nullptr));
    // The time includes Setup(). An album is only requested if that succeeded, and an empty result
    // counts as a failure too.
    for (auto _ : state)
        if (!host.Setup(home) || host.CallGenerateAlbum(chosen(photographs), "", output).empty())
            state.SkipWithError(host.GetError().text.c_str());
    state.counters["peak MB"] = peakMegabytes();
    state.counters["MB each"] = double(fileInfo(photographs.path(0)).valueOr({}).size) / 1e6;
}
// Real time is reported, since the CPU time of the main thread would leave out work on other
// threads.
BENCHMARK(gallery)
    ->Name("gallery of 1,000 photographs, limit 1.25")
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond)
    ->Iterations(1);

void decoding(benchmark::State& state) {
    const TestPhotographs photographs(files, TestPhotographs::Grain::coarse);
    const std::vector<std::string> paths = chosen(photographs);
    for (auto _ : state)
        inParallel(count, threadsFor(count, 1), [&](int from, int to) {
            // Lives as long as this thread's share of the pictures. Each picture is deleted before
            // the next is loaded, so a thread holds one at a time.
            const WorksAlone alone;
            for (int i = from; i < to; ++i)
                KBLDeleteImage(KBLLoadImage(nullptr, paths[size_t(i)].c_str(), nullptr));
        });
}
BENCHMARK(decoding)->Name("decoding them on all cores")->UseRealTime()->Unit(benchmark::kMillisecond)->Iterations(1);
} // namespace
