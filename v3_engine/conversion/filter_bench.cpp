// Opens an old drawing with ten thousand objects, and the same drawing saved in today's format.
#include <cstdlib>

#include <benchmark/benchmark.h>

#include "common/components/drawing_library.h"
#include "common/drawing/files.h"
#include "platform/base/test_folder.h"

namespace {
// Makes both files in a temporary folder and aborts on any failure, so nothing is measured with a
// missing or unusable drawing.
struct Drawings {
    Drawings() {
        if (!DrawingLibrary::open()) std::abort();
        // The script path is relative, so the benchmark must be started in the folder that
        // contains tools.
        const std::string make = "python3 tools/old_drawings/make.py '" + folder.path + "' many";
        if (std::system(make.c_str()) != 0) std::abort();
        // Needs the library opened and the old file made by the steps before.
        if (Holder<IVnxDocumentFile>::query(open(old).get())->SaveFile(today.c_str(), true) != S_OK) std::abort();
    }
    ~Drawings() { DrawingLibrary::close(); }
    static Holder<IUnknown> open(const std::string& path) {
        const DrawingLibrary::Call library;
        Holder<IUnknown> document;
        if (library->OpenDocument(path.c_str(), document.out()) != S_OK) std::abort();
        return document;
    }
    const TestFolder folder;
    // Must stay below `folder`, as members are initialised in order of declaration.
    const std::string old = folder.path + "/many.kmf", today = folder.path + "/today.kmf";
};

// The files are made before the loop and aren't timed. Each round opens the document and releases
// it again.
void openFile(benchmark::State& state, std::string const Drawings::*file) {
    const Drawings drawings;
    for (auto _ : state)
        Drawings::open(drawings.*file);
}
BENCHMARK_CAPTURE(openFile, today, &Drawings::today)->Name("10,000 objects of today")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(openFile, old, &Drawings::old)
    ->Name("10,000 objects of an old drawing, limit 3.0")
    ->Unit(benchmark::kMillisecond);
} // namespace
