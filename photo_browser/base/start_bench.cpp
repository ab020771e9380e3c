// Loads what each start needs: the skin and the settings. Together they may take 50 ms. For comparison, the last
// benchmark only decodes the same images from an open archive.
#include <benchmark/benchmark.h>

#include "common/packing/zip_archive.h"
#include "imaging/core/images.h"
#include "photo_browser/base/app_context.h"
#include "photo_browser/base/skin.h"
#include "photo_browser/base/template_package.h"

namespace {

void loadSkin(benchmark::State& state) {
    for (auto _ : state) {
        CSkin skin;
        if (!skin.Load(defaultSkinName)) state.SkipWithError("no skin");
    }
}
BENCHMARK(loadSkin)->Unit(benchmark::kMillisecond);

void loadPreferences(benchmark::State& state) {
    CAppContext context;
    for (auto _ : state)
        context.LoadPreferences();
}
BENCHMARK(loadPreferences)->Unit(benchmark::kMillisecond);

void decodePictures(benchmark::State& state) { // for comparison
    const auto archive = ZipArchive::open(GetSkinsFolder() + defaultSkinName);
    for (auto _ : state)
        for (const ZipMember& member : archive->members())
            if (member.name.ends_with(".png") && !member.name.starts_with("144/"))
                KBLDeleteImage(LoadImageFromMemory(archive->read(member).valueOr({})));
}
BENCHMARK(decodePictures)->Unit(benchmark::kMillisecond);

} // namespace
