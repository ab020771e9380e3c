// Reduces and saves many photographs on all cores, compared with eight processes of mogrify. Few pictures may be in
// memory at a time, so the peak memory is reported, too.
#include <benchmark/benchmark.h>

#include <cstdlib>

#include "KPX5Res_convert_ids.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/base/test_photographs.h"
#include "photo_browser/base/test_program.h"
#include "photo_browser/filters/file_works.h"
#include "photo_browser/filters/filter_pages.h"
#include "platform/base/file.h"
#include "platform/desktop/memory_host.h"

namespace {
// Shared by ownRun() and mogrify(), whose times can only be compared for the same number of
// photographs.
constexpr int count = 48;

// Converts all files with a page of the filter dialog.
void convert(benchmark::State& state, int pageId, const std::vector<std::string>& paths) {
    // The window and the page are created before the loop, so their cost isn't timed.
    CWnd frame;
    frame.Create({.cx = 1000, .cy = 676, .style = WS_VISIBLE});
    const auto page = MakeFilterPage(pageId);
    page->Create(frame);
    for (auto _ : state) {
        // Filled anew in each round, since a successful run leaves the strip empty.
        CFileStrip strip(CFileStrip::Arrangement::Column, 4);
        std::vector<CThumbItem> items;
        for (const std::string& path : paths)
            items.push_back({path, {}});
        strip.SetItems(std::move(items));
        FilePolicies policies;
        const auto work = MakeFileWork(*page, paths, strip, policies);
        // Nobody is there to answer a question about existing files, so they are replaced without
        // asking.
        policies.existing = ExistingFiles::Replace;
        policies.replacesOriginals = true;
        FileRun run(frame, strip, *work);
        run.Run("Convert", 0);
        // Items still in the strip belong to files that weren't converted, which would make the
        // time look too good.
        if (!strip.GetItems().empty()) state.SkipWithError("not converted");
    }
}

void ownRun(benchmark::State& state) {
    const TestPhotographs photographs(count);
    memoryHost();
    const TestProgram program;
    SettingsWriteInt("Dialogs\\Convert\\Format", "PFPalette", jpegFormat);
    // Quality and size are the same as in the command of mogrify(); change them in both places.
    SettingsWriteInt("Dialogs\\Convert\\Format", "PFJpegQuality", 85);
    SettingsWriteInt("Dialogs\\Convert\\Size", "PSNoCropWidth", 1920);
    SettingsWriteInt("Dialogs\\Convert\\Size", "PSNoCropHeight", 1280);
    SettingsWriteDword("Dialogs\\Convert\\Size", "Enabled", 1);
    std::vector<std::string> paths;
    for (int i = 0; i < count; ++i)
        paths.push_back(photographs.path(i));
    convert(state, conversionPage, paths);
    state.counters["peak MB"] = peakMegabytes();
}
// Wall-clock time counts, since the CPU time of the main thread would leave out the work done on
// other cores.
BENCHMARK(ownRun)
    ->Name("48 photographs made smaller, limit 1")
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond)
    ->Iterations(1);

// Small files, so that mainly the overhead of the file list is measured.
void inPlace(benchmark::State& state) {
    const TestPhotographs photographs(1);
    const TestFolder folder;
    memoryHost();
    const TestProgram program;
    const std::string first = folder.path + "/0.jpg";
    // One small file is made here, outside the timed loop, and the others are copies of it.
    if (std::system(("convert '" + photographs.path(0) + "' -resize 64x48 " + first).c_str()) != 0)
        return state.SkipWithError("no picture");
    std::vector<std::string> paths{first};
    while (std::ssize(paths) < state.range(0)) {
        // The size is read before the new path is added: with 0.jpg in the list, the next file is
        // 1.jpg, and 3,000 files end with 2999.jpg.
        paths.push_back(folder.path + "/" + std::to_string(paths.size()) + ".jpg");
        (void)copyFile(first, paths.back(), Existing::keep);
    }
    SettingsWriteInt("Dialogs\\Convert\\Format", "PFPalette", jpegFormat);
    convert(state, KPX5Res_ids::FormatPage, paths);
}
BENCHMARK(inPlace)
    ->Name("3,000 small files in their places, limit 3.5")
    ->Arg(3000)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond)
    ->Iterations(1);
// Tells whether the time grows faster than the number of files: if it is proportional, this run
// takes a third of the one above.
BENCHMARK(inPlace)->Name("1,000 of them")->Arg(1000)->UseRealTime()->Unit(benchmark::kMillisecond)->Iterations(1);

void mogrify(benchmark::State& state) {
    const TestPhotographs photographs(count);
    // With 48 files, six to a call, xargs starts eight calls, one for each of its eight processes.
    // The files are overwritten, so a second iteration would start from pictures that are already
    // small.
    const std::string command =
        "ls '" + photographs.folder.path + "'/*.jpg | xargs -P8 -n6 mogrify -resize 1920x1280 -quality 85";
    for (auto _ : state)
        if (std::system(command.c_str()) != 0) state.SkipWithError("mogrify failed");
}
BENCHMARK(mogrify)->Name("mogrify by xargs -P8")->UseRealTime()->Unit(benchmark::kMillisecond)->Iterations(1);
} // namespace
