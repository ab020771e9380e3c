// Many photographs made smaller and saved anew on all cores, beside mogrify started eight times. Only a few pictures
// may be in memory at a time: the peak is told beside the time.
#include <benchmark/benchmark.h>

#include <cstdlib>
#include <fstream>

#include "browser_core/thumbnails/test_pictures.h"
#include "imaging/core/owned_image.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/base/test_program.h"
#include "photo_browser/filters/file_works.h"
#include "photo_browser/filters/filter_pages.h"
#include "platform/base/file.h"
#include "platform/desktop/memory_host.h"

namespace {
constexpr int count = 48, width = 6000, height = 4000;

struct Photographs {
    Photographs() {
        const OwnedImage image(KBLCreateImage(width, height, 24));
        uint8_t* bits = KBLGetBits(image.get());
        uint32_t grain = 1;
        for (size_t i = 0; i < size_t(width) * height * 3; ++i) {
            grain = grain * 1664525 + 1013904223;
            bits[i] = uint8_t(60 + i / (width * 300) + (i % (width * 3)) / 200 + (grain >> 29));
        }
        KBLSaveImage(image.get(), (folder.path + "/0.jpg").c_str(), jpegFormat, 0, 90, nullptr);
        for (int i = 1; i < count; ++i)
            (void)copyFile(folder.path + "/0.jpg", path(i));
    }
    std::string path(int i) const { return folder.path + "/" + std::to_string(i) + ".jpg"; }
    TestFolder folder;
};

double peakMegabytes() {
    std::ifstream status("/proc/self/status");
    for (std::string word; status >> word;)
        if (double kilobytes = 0; word == "VmHWM:" && status >> kilobytes) return kilobytes / 1024;
    return 0;
}

void ownRun(benchmark::State& state) {
    const Photographs photographs;
    memoryHost();
    const TestProgram program;
    SettingsWriteInt("Dialogs\\Convert\\Format", "PFPalette", jpegFormat);
    SettingsWriteInt("Dialogs\\Convert\\Format", "PFJpegQuality", 85);
    SettingsWriteInt("Dialogs\\Convert\\Size", "PSNoCropWidth", 1920);
    SettingsWriteInt("Dialogs\\Convert\\Size", "PSNoCropHeight", 1280);
    SettingsWriteDword("Dialogs\\Convert\\Size", "Enabled", 1);
    CWnd frame;
    frame.Create({.cx = 1000, .cy = 676, .style = WS_VISIBLE});
    const auto page = MakeFilterPage(conversionPage);
    page->Create(frame);
    for (auto _ : state) {
        CFileStrip strip(CFileStrip::Arrangement::Column, 4);
        std::vector<CThumbItem> items;
        std::vector<std::string> paths;
        for (int i = 0; i < count; ++i)
            items.push_back({paths.emplace_back(photographs.path(i)), {}});
        strip.SetItems(std::move(items));
        FilePolicies policies;
        const auto work = MakeFileWork(*page, paths, strip, policies);
        policies.existing = ExistingFiles::Replace;
        FileRun run(frame, strip, *work);
        run.Run("Convert", 0);
        if (!strip.GetItems().empty()) state.SkipWithError("not converted");
    }
    state.counters["peak MB"] = peakMegabytes();
}
BENCHMARK(ownRun)
    ->Name("48 photographs made smaller, limit 1")
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond)
    ->Iterations(1);

void mogrify(benchmark::State& state) {
    const Photographs photographs;
    const std::string command =
        "ls '" + photographs.folder.path + "'/*.jpg | xargs -P8 -n6 mogrify -resize 1920x1280 -quality 85";
    for (auto _ : state)
        if (std::system(command.c_str()) != 0) state.SkipWithError("mogrify failed");
}
BENCHMARK(mogrify)->Name("mogrify by xargs -P8")->UseRealTime()->Unit(benchmark::kMillisecond)->Iterations(1);
} // namespace
