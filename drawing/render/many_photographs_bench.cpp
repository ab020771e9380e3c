// Benchmark: pages with a thousand and with ten thousand placed photographs. The time should be proportional to their
// number.
#include <benchmark/benchmark.h>

#include <cmath>

#include "common/drawing/files.h"
#include "common/drawing/selection.h"
#include "drawing/render/test_sheet.h"
#include "imaging/core/formats.h"
#include "imaging/core/images.h"
#include "imaging/core/owned_image.h"
#include "imaging/core/saving.h"
#include "platform/base/test_folder.h"
#include "platform/objects/data_object.h"

namespace {
// A sheet with `count` pictures in a grid. They use the same 24 files in turn, so a larger page
// has more pictures but not more different ones.
class Page : public TestSheet {
public:
    explicit Page(int count) {
        constexpr int files = 24, width = 300, height = 200;
        const OwnedImage image(KBLCreateImage(width, height, 24));
        for (int i = 0; i < files; ++i) {
            uint8_t* row = KBLGetBits(image.get());
            // `x` counts bytes, three per pixel, while rows advance by the image's own row size,
            // which may include padding. The values stay between 38 and 218, and `i` shifts the
            // waves so that the files differ.
            for (int y = 0; y < height; ++y, row += KBLGetScanBytes(image.get()))
                for (int x = 0; x < 3 * width; ++x)
                    row[x] = uint8_t(128 + 90 * std::sin((x + 9 * i) * 0.01) * std::cos((y + 5 * i) * 0.013));
            KBLSaveImage(image.get(), pathOf(i).c_str(), jpegFormat, 0, 90, nullptr);
        }
        // One column more than the root gives enough cells in a square grid: 10,000 pictures get
        // 101 columns and fill 100 rows.
        const int columns = cut(std::sqrt(count)) + 1;
        const RECT& page = *data().GetPageRect();
        const int side = page.width() / columns;
        for (int i = 0; i < count; ++i) {
            const int left = page.left + i % columns * side, top = page.top + i / columns * side;
            // The picture takes 9/10 by 6/10 of a cell, which is 3:2 like the files of 300 by 200,
            // and leaves a gap to its neighbours.
            picture(pathOf(i % files), {left, top, left + side * 9 / 10, top + side * 6 / 10});
        }
        file = Holder<IVnxDocumentFile>::query(document.get());
    }
    std::string pathOf(int i) const { return folder.path + "/" + std::to_string(i) + ".jpg"; }

    const TestFolder folder;
    Holder<IVnxDocumentFile> file;
};

void paint(benchmark::State& state) {
    const Page page(int(state.range(0)));
    const RECT target = {0, 0, 1000, 1400};
    const HBITMAP bitmap = bitmapFromPixels(createPixels({target.right, target.bottom, 32, true}));
    const DrawRequest request = {.source = *page.data().GetPageRect(), .device = {.quality = DrawDevice::smooth}};
    // Page and bitmap are made before the loop, so only drawing is timed. A failure aborts, since
    // a call that gives up early would look fast.
    for (auto _ : state)
        if (page.document->DrawPageToBitmaps(bitmap, nullptr, target, request) != S_OK) std::abort();
    DeleteObject(bitmap);
}
void save(benchmark::State& state) {
    const Page page(int(state.range(0)));
    // Each pass writes to the same path, so files don't pile up in the folder.
    for (auto _ : state)
        if (page.file->SaveFile((page.folder.path + "/a.kmp").c_str(), true) != S_OK) std::abort();
}
void copy(benchmark::State& state) {
    const Page page(int(state.range(0)));
    Holder<IVnxSelection> selection;
    page.document->GetSelection(selection.out());
    selection->SelectAll(1);
    for (auto _ : state) {
        // Declared inside the loop, so that each pass starts with an empty holder and the end of
        // the copy is timed as well.
        Holder<IDataObject> copied;
        if (page.file->CreateDataObject(copied.out(), nullptr) != S_OK) std::abort();
    }
}
// `work` is both the function and, as text, the start of the name, as in "paint a page of
// photographs". The Arg values arrive as state.range(0). Real time also counts work done on other
// threads.
#define MEASURE(work)                                                                                                  \
    BENCHMARK(work)                                                                                                    \
        ->Name(#work " a page of photographs")                                                                         \
        ->Arg(1000)                                                                                                    \
        ->Arg(10'000)                                                                                                  \
        ->Unit(benchmark::kMillisecond)                                                                                \
        ->UseRealTime()
MEASURE(paint);
MEASURE(save);
MEASURE(copy);
} // namespace
