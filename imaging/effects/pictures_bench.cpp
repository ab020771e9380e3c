// Resizes a picture of 12 megapixels, reduces its colours, rotates and changes it, compared with other programs and
// with copying its memory. The other programs get the decoded picture; starting them takes about 20 ms.
#include <benchmark/benchmark.h>

#include <cstdlib>
#include <cstring>

#include "imaging/core/image_store.h"
#include "imaging/core/images.h"
#include "imaging/effects/colors/depths.h"
#include "imaging/effects/image_header.h"
#include "imaging/effects/parallel_rows.h"
#include "imaging/effects/processing.h"
#include "imaging/effects/resample.h"
#include "imaging/effects/rotation.h"
#include "platform/base/random.h"
#include "platform/base/test_folder.h"

namespace {
constexpr int width = 4000, height = 3000;

// A smooth pattern with some noise.
Pixels clouds() {
    // The 80 x 60 random pixels are enlarged 50 times with cubic interpolation, which gives soft
    // blobs, and noise of -4 to 4 per byte is added. The fixed seed makes the same picture in each
    // run, so results stay comparable.
    Pixels small = newPixels(80, 60, 24), large = newPixels(width, height, 24);
    Random random(2);
    for (size_t i = 0; i < small->byteCount(); ++i)
        small->bits[i] = uint8_t(random.next() >> 3);
    resample(viewOf(*small), viewOf(*large), Sampling::cubic);
    for (size_t i = 0; i < large->byteCount(); ++i)
        large->bits[i] = uint8_t(std::clamp(large->bits[i] + random.next() % 9 - 4, 0, 255));
    return large;
}

struct Picture {
    // The order of these members matters: path is built from folder, so folder must be initialized
    // first.
    const TestFolder folder;
    const OwnedImage image = createImage(clouds());
    const std::string path = folder.path + "/in.ppm";
    Picture() {
        std::FILE* file = std::fopen(path.c_str(), "wb");
        std::fprintf(file, "P6 %d %d 255\n", width, height);
        const ReadLock reading(image.get());
        // Writes 3 * width bytes of each row separately, since a PPM file has no padding between
        // rows.
        for (int y = 0; y < height; ++y)
            std::fwrite(reading.pixels().row(y), 1, 3 * width, file);
        // Closing flushes the file, so it must come before vips reads it.
        std::fclose(file);
        prepared = std::system(("vips copy " + path + " " + folder.path + "/in.v 2>/dev/null").c_str()) == 0;
    }
    bool prepared;
};
// Built at the first call and then shared by the benchmarks, so none of them may change its
// pixels.
const Picture& picture() {
    static const Picture one;
    return one;
}

void run(benchmark::State& state, const std::string& command) {
    // Fetching the picture before the loop keeps its creation out of the measured time. The cd
    // lets commands use plain names such as in.v. Each iteration starts a new shell, and an exit
    // code other than 0 counts as a failure.
    const std::string inFolder = "cd " + picture().folder.path + " && " + command + " 2>/dev/null";
    for (auto _ : state)
        if (std::system(inFolder.c_str()) != 0) state.SkipWithError("the tool isn't there");
}

void resizeHere(benchmark::State& state) {
    const HIMAGE source = picture().image.get();
    const OwnedImage target(KBLCreateImage(1600, 1200, 24));
    fixThreads(int(state.range(0)));
    for (auto _ : state)
        IPLResize(source, target.get(), 1600, 1200, int(state.range(1)));
    // The setting outlives this function, so it is put back for the benchmarks that follow.
    fixThreads(0);
}
BENCHMARK(resizeHere)
    ->Name("resize to 1600 x 1200, limit 1: threads, interpolation")
    ->Args({1, 3})
    ->Args({1, 2})
    ->Args({0, 3})
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

// 0.4 * 4000 = 1600 and 0.4 * 3000 = 1200, the size that resizeHere produces. Real time is needed
// because the benchmark's own CPU time doesn't include child processes.
void resizeThere(benchmark::State& state) { run(state, "VIPS_CONCURRENCY=1 vips resize in.v out.v 0.4"); }
BENCHMARK(resizeThere)->Name("  vips resize, one thread")->UseRealTime()->Unit(benchmark::kMillisecond);
// Cuts out as many pixels as resizeThere writes, so the difference between the two is roughly the
// cost of resampling.
void copyThere(benchmark::State& state) { run(state, "VIPS_CONCURRENCY=1 vips extract_area in.v out.v 0 0 1600 1200"); }
BENCHMARK(copyThere)->Name("  vips, only its start and a cut")->UseRealTime()->Unit(benchmark::kMillisecond);

void reduceHere(benchmark::State& state) {
    for (auto _ : state) {
        // Unlike in resizeHere, creating and freeing the target is measured too. Both headers are
        // deleted before the target frees its image at the end of the scope.
        const OwnedImage target(KBLCreateImage(width, height, 8));
        tagKblImageHeader *from = KblCreateImageHeader(picture().image.get()), *to = KblCreateImageHeader(target.get());
        to->paletteCount = 0;
        KblQuantize(from, to, 8, 0, 2, 0, nullptr, 0);
        KblDeleteImageHeader(from);
        KblDeleteImageHeader(to);
    }
}
BENCHMARK(reduceHere)->Name("256 colours with diffusion, limit 1")->UseRealTime()->Unit(benchmark::kMillisecond);
void reduceThere(benchmark::State& state) { run(state, "convert in.ppm -dither FloydSteinberg -colors 256 out.mpc"); }
BENCHMARK(reduceThere)->Name("  convert -colors 256")->UseRealTime()->Iterations(1)->Unit(benchmark::kMillisecond);

void copyMemory(benchmark::State& state) {
    const OwnedImage target(KBLCreateImage(width, height, 24));
    const ReadLock reading(picture().image.get());
    for (auto _ : state)
        std::memcpy(KBLGetBits(target.get()), reading.pixels().bits, reading.pixels().byteCount());
}
BENCHMARK(copyMemory)->Name("plain copy of the picture")->UseRealTime()->Unit(benchmark::kMillisecond);

// The operation returns a new image, so allocating and deleting it is part of the time. A plain
// function pointer is enough because the lambdas capture nothing.
void work(benchmark::State& state, HIMAGE (*operation)(HIMAGE)) {
    fixThreads(1);
    for (auto _ : state)
        KBLDeleteImage(operation(picture().image.get()));
    fixThreads(0);
}
void changeInPlace(benchmark::State& state, int (*operation)(HIMAGE)) {
    // Works on its own copy to spare the shared picture. Each iteration gets the result of the one
    // before: inverting, for example, alternates between negative and original.
    const OwnedImage image = createImage(copyPixels(ReadLock(picture().image.get()).pixels()));
    fixThreads(1);
    for (auto _ : state)
        operation(image.get());
    fixThreads(0);
}
// The name must be a string literal, as it is joined to the prefix; the other arguments are the
// function, the case and the lambda.
#define ONE_THREAD(name, ...)                                                                                          \
    BENCHMARK_CAPTURE(__VA_ARGS__)->Name("  one thread: " name)->UseRealTime()->Unit(benchmark::kMillisecond)
ONE_THREAD("to 8 bits", work, eight, [](HIMAGE image) { return KBLColorConvert(image, 8, 0, 0, 0, nullptr, nullptr); });
ONE_THREAD("to grey", work, grey, [](HIMAGE image) { return KBLColorConvert(image, 8, 0, 0, 1, nullptr, nullptr); });
ONE_THREAD("to 8 bits, diffused", work, diffused,
           [](HIMAGE image) { return KBLColorConvert(image, 8, 2, 0, 0, nullptr, nullptr); });
ONE_THREAD("quarter turn", work, quarter, [](HIMAGE image) { return KBLRotateImage(image, 90, 0, nullptr); });
ONE_THREAD("turn by 7 degrees", work, turn, [](HIMAGE image) { return KBLRotateImageEx(image, 7); });
ONE_THREAD("inverted", changeInPlace, inverted, [](HIMAGE image) { return IPLNot(image, image); });
ONE_THREAD("gamma table", changeInPlace, gamma, [](HIMAGE image) { return IPLGamma(image, 0.9); });
ONE_THREAD("blur of 31 x 31", changeInPlace, blur, [](HIMAGE image) { return IPLBlurCenter(image, image, 31); });
ONE_THREAD("median of 5 x 5", work, median, [](HIMAGE image) { return IPLMedianFilter(image, 5, 5, 2, 2); });
ONE_THREAD("hue", changeInPlace, hue, [](HIMAGE image) {
    return IPLHLSColorBalance(image, image, {0, 0, width, height}, 20, 10, 10);
});
} // namespace
