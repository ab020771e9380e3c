// Enhancements and effects on a photograph of 24 megapixels, beside a plain copy of its memory: a filter that looks at
// single pixels may take 5 copies, a table about one. Effects that look around take a smaller one, as do the other
// people's tools; their start costs about 20 ms.
#include <benchmark/benchmark.h>

#include <cstdlib>
#include <cstring>
#include <functional>

#include "imaging/core/enhancement.h"
#include "imaging/core/image_store.h"
#include "imaging/core/images.h"
#include "imaging/core/pixel_effects.h"
#include "imaging/effects/parallel_rows.h"
#include "imaging/effects/processing.h"
#include "imaging/effects/resample.h"
#include "platform/base/random.h"
#include "platform/base/test_folder.h"

namespace {
// Soft clouds of pale colours with some grain.
Pixels clouds(int width, int height) {
    Pixels small = newPixels(60, 40, 24), large = newPixels(width, height, 24);
    Random random(2);
    for (size_t i = 0, light = 0; i < small->byteCount(); ++i) {
        if (i % 3 == 0) light = size_t(random.next() % 200);
        small->bits[i] = uint8_t(light + size_t(random.next() % 56));
    }
    resample(viewOf(*small), viewOf(*large), Sampling::cubic);
    for (size_t i = 0; i < large->byteCount(); ++i)
        large->bits[i] = uint8_t(std::clamp(large->bits[i] + random.next() % 9 - 4, 0, 255));
    return large;
}

struct Pictures {
    const TestFolder folder;
    const OwnedImage large = createImage(clouds(6000, 4000)), small = createImage(clouds(1500, 1000));
    Pictures() {
        std::FILE* file = std::fopen((folder.path + "/in.ppm").c_str(), "wb");
        std::fprintf(file, "P6 1500 1000 255\n");
        const ReadLock reading(small.get());
        for (int y = 0; y < 1000; ++y)
            std::fwrite(reading.pixels().row(y), 1, 4500, file);
        std::fclose(file);
    }
};
const Pictures& pictures() {
    static const Pictures both;
    return both;
}

using Work = void (*)(HIMAGE source, HIMAGE target, const RECT& all);
struct Measure {
    const char* name;
    Work work;
};

// What changes its image in place gets a fresh one each time.
#define IN_PLACE(...)                                                                                                  \
    [](HIMAGE source, HIMAGE image, const RECT&) {                                                                     \
        refresh(source, image);                                                                                        \
        __VA_ARGS__;                                                                                                   \
    }
#define EFFECT(...) [](HIMAGE source, HIMAGE target, const RECT& all) { __VA_ARGS__; }

void refresh(HIMAGE source, HIMAGE image) {
    std::memcpy(KBLGetBits(image), ReadLock(source).pixels().bits, KBLSizeImage(source));
}

const Measure large[] = {
    {"24 MP: plain copy", IN_PLACE()},
    {"brightness and contrast", EFFECT(BrightnessContrast(source, target, all, 20, 30))},
    {"colour balance", EFFECT(ColorBalance(source, target, all, 20, 30, 40))},
    {"desaturated", EFFECT(Desaturate(source, target, all))},
    {"sepia", EFFECT(Sepia(source, target, all, 20))},
    {"mosaic", EFFECT(KblPixelize(source, target, all, 9, 9))},
    {"wave", EFFECT(Wave(source, target, all, 10, 15, 0, 1, 0))},
    {"explosion", EFFECT(Explosion(source, target, all, 15))},
    {"edges", EFFECT(Edge(source, target, all, 2, 1))},
    {"copy + contrast", IN_PLACE(KblAIPIncreaseContrast(image, 1, 1, 50))},
    {"copy + gains", IN_PLACE(KblAIPFixColors(image, 1.1, 1, 0.9, -1))},
    {"copy + gamma", IN_PLACE(KblAIPFixLuminosityAndContrast(image, 0.8, 0))},
    {"copy + gamma and levels", IN_PLACE(KblAIPFixLuminosityAndContrast(image, 0.8, 1))},
    {"copy + balance", IN_PLACE(KblAIPBalanceImage(image, 1.1, 1, 1, 1.2, 1, 1, 1, -1, 1))},
    {"copy + equalized", IN_PLACE(KblAIPEqualizeHistogram(image, 1, 1, 100))},
    {"copy + equalized channels", IN_PLACE(KblAIPEqualizeHistogramRGB(image, 100))},
    {"copy + exposure", IN_PLACE(KblAIPEnhanceExposure(image, 1, 1, 100, -1, 2))},
    {"copy + automatic", IN_PLACE(KblAIPAutoEnhance(image, 1))},
    {"copy + temperature", IN_PLACE(KblAIPConvertTemperature(image, 6500, 5000, 100))},
    {"copy + sharpened", IN_PLACE(KblAIPSharpen(image, 1, 1, -1))},
    {"copy + sharpened luminance", IN_PLACE(KblAIPSharpen(image, 1, 0, -1))},
    {"copy + vignetting", IN_PLACE(KblAIPAntiVignetting(image, 60))},
};

constexpr int ones[7][7] = {{1, 1, 1, 1, 1, 1, 1}, {1, 1, 1, 1, 1, 1, 1}, {1, 1, 1, 1, 1, 1, 1}, {1, 1, 1, 1, 1, 1, 1},
                            {1, 1, 1, 1, 1, 1, 1}, {1, 1, 1, 1, 1, 1, 1}, {1, 1, 1, 1, 1, 1, 1}};
const Measure small[] = {
    {"1.5 MP: 7 x 7 weights", EFFECT(KblConvolve7x7(source, target, all, ones, 0, 0, 0, 49, 1))},
    {"box blur of 5 x 5", EFFECT((void)all, IPLBlurCenter(source, target, 5))},
    {"box blur of 101 x 101", EFFECT((void)all, IPLBlurCenter(source, target, 101))},
    {"oil of 5 x 5", EFFECT(OilifyIntensity(source, target, all, 5))},
    {"oil of 21 x 21", EFFECT(OilifyIntensity(source, target, all, 21))},
    {"oil of 201 x 201", EFFECT(OilifyIntensity(source, target, all, 201))},
    {"oil of channels, 5 x 5", EFFECT(OilifyRGB(source, target, all, 5))},
    {"oil of channels, 51 x 51", EFFECT(OilifyRGB(source, target, all, 51))},
};
constexpr const char* rivals[] = {"-morphology Convolve Square:3", "-paint 2", "-paint 10"};

void run(benchmark::State& state, HIMAGE source, Work work) {
    const RECT all = {0, 0, KBLWidth(source) - 1, KBLHeight(source) - 1};
    const OwnedImage target = createImage(copyPixels(ReadLock(source).pixels()));
    for (auto _ : state)
        work(source, target.get(), all);
}

void runRival(benchmark::State& state, const char* options) {
    const std::string command =
        "cd " + pictures().folder.path + " && convert in.ppm " + options + " out.ppm 2>/dev/null";
    for (auto _ : state)
        if (std::system(command.c_str()) != 0) state.SkipWithError("the tool isn't there");
}

void add(const char* name, const std::function<void(benchmark::State&)>& measure) {
    benchmark::RegisterBenchmark(name, measure)->UseRealTime()->Unit(benchmark::kMillisecond);
}

const bool added = [] {
    for (const Measure& one : large)
        add(one.name, [&](benchmark::State& state) { run(state, pictures().large.get(), one.work); });
    for (const Measure& one : small)
        add(one.name, [&](benchmark::State& state) { run(state, pictures().small.get(), one.work); });
    for (const char* options : rivals)
        add((std::string("  convert ") + options).c_str(), [=](benchmark::State& state) { runRival(state, options); });
    return true;
}();
} // namespace
