// Rotates a photograph of 12 megapixels to the right with this library and with jpegtran, on a file system in memory.
// This library also creates a new thumbnail; jpegtran keeps the old one.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <cstdlib>
#include <random>

#include "imaging/core/exif_data.h"
#include "imaging/core/formats.h"
#include "imaging/core/image_store.h"
#include "imaging/core/images.h"
#include "imaging/core/saving.h"
#include "imaging/metadata/transforms.h"
#include "platform/base/file.h"

namespace {
// Creates the test picture once, before main runs, so that neither benchmark measures it.
struct Photograph {
    std::string folder = "/dev/shm/turn-XXXXXX";
    std::string path, copy;

    Photograph() {
        // Replaces the X characters in place, so the paths can be built only afterwards.
        if (!mkdtemp(folder.data())) std::abort();
        path = folder + "/photo.jpg";
        copy = folder + "/copy.jpg";
        // A fixed seed gives the same picture in each run.
        std::mt19937 random(1);
        // Both sizes are multiples of 16, so a quarter turn cuts nothing off.
        const Pixels pixels = newPixels(4000, 3008, 24);
        for (int y = 0; y < pixels->height; ++y)
            for (int i = 0; i < pixels->width * 3; ++i) {
                // The noise grows from 0 at the left to at most 13 at the right, since 16 * 11999
                // / 14000 is 13.
                const int grain = int(random() % 17) * i / 14000;
                pixels->row(y)[i] = uint8_t(std::clamp((i / 60 + y / 16) % 220 + grain, 0, 255));
            }
        const OwnedImage image = createImage(pixels);
        WriteLock(image.get())->exif = std::make_shared<CImageExifData>();
        KBLSaveImage(image.get(), path.c_str(), jpegFormat, 0, 95, nullptr);
    }
    ~Photograph() { std::system(("rm -r " + folder).c_str()); }
};
const Photograph photograph;

void turnHere(benchmark::State& state) {
    for (auto _ : state)
        if (!KblTransformBitmap(photograph.path.c_str(), photograph.copy.c_str(), 3, 1)) std::abort();
}
BENCHMARK(turnHere)->Name("quarter turn, limit 1.1")->Unit(benchmark::kMillisecond)->UseRealTime();

void turnRival(benchmark::State& state) {
    const std::string command =
        "jpegtran -rotate 90 -trim -copy all -outfile " + photograph.copy + " " + photograph.path;
    for (auto _ : state)
        if (std::system(command.c_str()) != 0) std::abort();
    // Runs after the loop and isn't measured. If the size can't be read, the label shows 0.
    state.SetLabel("MB: " + std::to_string(File::open(photograph.path)->size().valueOr(0) / 1e6));
}
// Real time is needed for the comparison, because jpegtran runs in another process whose CPU time
// isn't counted here.
BENCHMARK(turnRival)->Name("quarter turn, as jpegtran")->Unit(benchmark::kMillisecond)->UseRealTime();
} // namespace
