// Makes a PDF file with contact sheets of a hundred photographs. Compared with ImageMagick's montage, which is told
// that small pictures are enough.
#include <benchmark/benchmark.h>

#include <fmt/format.h>

#include "common/components/drawing_library.h"
#include "common/drawing/printing.h"
#include "photo_browser/base/test_photographs.h"
#include "photo_browser/base/test_program.h"
#include "photo_browser/layouts/publish_sheet.h"

namespace {
constexpr int count = 100;

void contactSheet(benchmark::State& state) {
    const TestPhotographs photographs(count);
    const TestProgram program;
    if (!DrawingLibrary::open()) std::abort();
    for (auto _ : state) {
        CPublishComposer composer(nullptr);
        composer.SetTexts({"Summer", "{PAGE}/{PAGES}", "{NAME}", ""});
        if (!composer.Initialize() ||
            !composer.OpenTemplate(CPublishSheet::GetTemplateFolder() + "/Contact sheet.KPT/page.kmp"))
            return state.SkipWithError("there is no template");
        std::vector<std::string> paths;
        for (int i = 0; i < count; ++i)
            paths.push_back(photographs.path(i));
        composer.ExpectPictures(paths);
        for (int i = 0; i < count; ++i)
            if (!composer.PlaceAutomatically(i, paths[size_t(i)], PictureFit::whole, false))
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

// Writes the pages as JPEG files, since Debian disables PDF in ImageMagick. PDF files would contain the same JPEG data.
void montage(benchmark::State& state) {
    const TestPhotographs photographs(count);
    // The same sizes at the same resolution: 42 x 28 mm with 150 dpi.
    const std::string command =
        fmt::format("montage -define jpeg:size=496x332 -label '%t' {0}/*.jpg -tile 4x7 -geometry 248x165+12+14 "
                    "{0}/sheet.jpeg",
                    photographs.folder.path);
    for (auto _ : state)
        if (std::system(command.c_str()) != 0) state.SkipWithError("no file was written");
}
BENCHMARK(montage)->Name("montage")->UseRealTime()->Unit(benchmark::kMillisecond)->Iterations(1);
} // namespace
