// Paints a page of ten thousand shapes with this engine, and with the drawing library after the import.
#include <cstdlib>

#include <benchmark/benchmark.h>

#include "common/components/drawing_library.h"
#include "common/drawing/document.h"
#include "platform/base/test_folder.h"
#include "platform/classes/gdi_objects.h"
#include "v3_engine/document/document.h"
#include "v3_engine/painting/page_painter.h"

namespace {
// In pixels, and the same for both benchmarks, so that their times can be compared.
constexpr SIZE size = {1200, 900};

struct Page {
    // Makes the drawing with a script, then loads it. A failure aborts, since times for a missing
    // drawing would mean nothing.
    Page() {
        const std::string make = "python3 tools/old_drawings/make.py '" + folder.path + "' many";
        if (!DrawingLibrary::open() || std::system(make.c_str()) != 0) std::abort();
        Holder<IStorage> file;
        StgOpenStorage(path, STGM_READ | STGM_SHARE_DENY_WRITE, file.out());
        if (old->Load(file.get()) != S_OK) std::abort();
    }
    ~Page() { DrawingLibrary::close(); }
    const TestFolder folder;
    // Uses `folder`, so it must stay below it.
    const std::string path = folder.path + "/many.kmf";
    const Holder<CV3Document> old = Holder<CV3Document>::take(new CV3Document);
};

void paintImported(benchmark::State& state) {
    // Comes first, so that it is destroyed last: its destructor closes the library, which the
    // objects below still use.
    const Page page;
    const DrawingLibrary::Call library;
    Holder<IUnknown> opened;
    if (library->OpenDocument(page.path.c_str(), opened.out()) != S_OK) std::abort();
    const auto document = Holder<IVnxDocument>::query(opened.get());
    const tagCOLORDATALITE white = {0, 0xFFFFFF, 0};
    DrawRequest request{.device = {.quality = DrawDevice::smooth}, .background = &white};
    // The source is the whole page, which gets scaled to the bitmap.
    document->GetPageRect(&request.source);
    // Opening and importing happen before the loop and aren't timed. Creating the bitmap is timed,
    // here and in the other benchmark alike.
    for (auto _ : state) {
        const CBitmap bitmap = bitmapFromPixels(createPixels({size.cx, size.cy, 32, true}));
        document->DrawPageToBitmaps(bitmap, nullptr, {0, 0, size.cx, size.cy}, request);
    }
}
BENCHMARK(paintImported)->Name("10,000 shapes after import")->Unit(benchmark::kMillisecond);

void paintOld(benchmark::State& state) {
    const Page page;
    const CV3DocData& drawing = *page.old->GetData();
    // Smooth quality and white paper, as in the request for the imported page; otherwise the two
    // would do different work.
    V3PagePass pass{drawing, *drawing.pages.GetAt(1), {.quality = DrawDevice::smooth}};
    pass.paper = CV3Color(RGB(255, 255, 255));
    for (auto _ : state) {
        const CBitmap bitmap = bitmapFromPixels(createPixels({size.cx, size.cy, 32, true}));
        drawPage(pass, drawing.GetMeasure().page, bitmap, nullptr, {0, 0, size.cx, size.cy});
    }
}
BENCHMARK(paintOld)->Name("10,000 shapes of an old drawing, limit 1.2")->Unit(benchmark::kMillisecond);
} // namespace
