// A contact sheet of a hundred photographs becomes a PDF, beside ImageMagick's montage, which gets the hint that small
// pictures are enough.
#include <benchmark/benchmark.h>

#include <fmt/format.h>

#include "common/components/drawing_library.h"
#include "common/drawing/printing.h"
#include "photo_browser/base/test_photographs.h"
#include "photo_browser/base/test_program.h"
#include "photo_browser/layouts/publish_sheet.h"

namespace {
constexpr int files = 25, count = 100; // each file is shown several times

void contactSheet(benchmark::State& state) {
    const TestPhotographs photographs(files);
    const TestProgram program;
    if (!DrawingLibrary::open()) std::abort();
    for (auto _ : state) {
        CPublishComposer composer(nullptr);
        composer.SetTexts({"Summer", "{PAGE}/{PAGES}", "{NAME}", ""});
        if (!composer.Initialize() ||
            !composer.OpenTemplate(CPublishSheet::GetTemplateFolder() + "/Contact sheet.KPT/page.kmp"))
            return state.SkipWithError("there is no template");
        for (int i = 0; i < count; ++i)
            if (!composer.PlaceAutomatically(i, photographs.path(i % files), PictureFit::whole, false))
                return state.SkipWithError("a photograph can't be read");
        composer.UpdatePageTexts();
        const std::string pdf = photographs.folder.path + "/sheet.pdf";
        const auto file = Holder<IVnxDocumentFile>::query(composer.GetDocument());
        if (file->ExportPdf(pdf.c_str(), {}) != S_OK) return state.SkipWithError("no file was written");
    }
    state.counters["peak MB"] = peakMegabytes();
    DrawingLibrary::close();
}
BENCHMARK(contactSheet)
    ->Name("contact sheet of 100 photographs, limit 0.5")
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond)
    ->Iterations(1);

void montage(benchmark::State& state) {
    const TestPhotographs photographs(files);
    std::string command = "montage -define jpeg:size=496x332 -label '%t'";
    for (int i = 0; i < count; ++i)
        command += " " + photographs.path(i % files);
    // The same places at the same resolution: 42 x 28 mm with 150 pixels to the inch.
    command += fmt::format(" -density 150 -tile 4x7 -geometry 248x165+12+14 {}/montage.pdf", photographs.folder.path);
    for (auto _ : state)
        if (std::system(command.c_str()) != 0) state.SkipWithError("no file was written");
}
BENCHMARK(montage)->Name("montage")->UseRealTime()->Unit(benchmark::kMillisecond)->Iterations(1);
} // namespace
