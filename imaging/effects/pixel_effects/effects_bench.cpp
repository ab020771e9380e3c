// Applies enhancements and effects to a photograph of 24 megapixels, compared with copying its memory. A filter that
// processes single pixels may take as long as 5 copies, a table about as long as one. Effects that read neighbouring
// pixels use a smaller photograph, and so do other programs, which take about 20 ms to start.
#include <benchmark/benchmark.h>

#include <chrono>
#include <cstdlib>
#include <cstring>
#include <functional>

#include "imaging/core/image_store.h"
#include "imaging/core/images.h"
#include "imaging/effects/enhancement.h"
#include "imaging/effects/parallel_rows.h"
#include "imaging/effects/pixel_effects.h"
#include "imaging/effects/pixel_effects/bitmap_effect.h"
#include "imaging/effects/processing.h"
#include "imaging/effects/resample.h"
#include "platform/base/random.h"
#include "platform/base/test_folder.h"

namespace {
// A smooth pattern of pale colours with some noise.
Pixels clouds(int width, int height) {
    // Enlarging 60 x 40 random pixels with cubic sampling gives the smooth areas; the noise is
    // added at full size, where it isn't smoothed away.
    Pixels small = newPixels(60, 40, 24), large = newPixels(width, height, 24);
    // The fixed seed gives the same picture in each run, so that times of different runs can be
    // compared.
    Random random(2);
    for (size_t i = 0, light = 0; i < small->byteCount(); ++i) {
        // A new base level for each pixel, shared by its three channels, keeps the colours pale.
        // At most 199 + 55 = 254 fits into a byte.
        if (i % 3 == 0) light = size_t(random.next() % 200);
        small->bits[i] = uint8_t(light + size_t(random.next() % 56));
    }
    resample(viewOf(*small), viewOf(*large), Sampling::cubic);
    for (size_t i = 0; i < large->byteCount(); ++i)
        large->bits[i] = uint8_t(std::clamp(large->bits[i] + random.next() % 9 - 4, 0, 255));
    return large;
}

// The members are initialized before the constructor's body, which writes the small picture to the
// folder as input for the other programs.
struct Pictures {
    const TestFolder folder;
    const OwnedImage large = createImage(clouds(6000, 4000)), small = createImage(clouds(1500, 1000));
    Pictures() {
        std::FILE* file = std::fopen((folder.path + "/in.ppm").c_str(), "wb");
        std::fprintf(file, "P6 1500 1000 255\n");
        const ReadLock reading(small.get());
        // Row by row, 1500 pixels of 3 bytes, because the file format has no padding between rows.
        for (int y = 0; y < 1000; ++y)
            std::fwrite(reading.pixels().row(y), 1, 4500, file);
        std::fclose(file);
    }
};
// Made on the first call, so registering the benchmarks doesn't create the pictures, and all
// benchmarks share them.
const Pictures& pictures() {
    static const Pictures both;
    return both;
}

using Work = void (*)(HIMAGE source, HIMAGE target, const RECT& all);
// work is a plain function pointer, so the lambdas of EFFECT can't capture anything and take their
// arguments as constants.
struct Measure {
    const char* name;
    Work work;
};

// Each run starts with a new copy of the source as target.
#define EFFECT(...)                                                                                                    \
    []([[maybe_unused]] HIMAGE source, [[maybe_unused]] HIMAGE target, [[maybe_unused]] const RECT& all) {             \
        __VA_ARGS__;                                                                                                   \
    }
// The values fill EffectValues in order, and omitted ones stay 0. The new image is discarded
// within the lambda, so its creation and release are part of the measured time; the target isn't
// used.
#define DIALOG(kind, ...) EFFECT(applyBitmapEffect(source, BitmapEffect::kind, {__VA_ARGS__}, nullptr))

// The number in brackets is the expected limit in copies, to be compared by eye with the counter
// of run(); nothing here enforces it. Entries that only take the target change it in place. Those
// without a number also read other pixels than the one they write.
const Measure large[] = {
    {"brightness and contrast (1)", EFFECT(BrightnessContrast(source, target, all, 20, 30))},
    {"colour balance (1)", EFFECT(ColorBalance(source, target, all, 20, 30, 40))},
    {"gamma of channels (1)", EFFECT(GammaCorrection(source, target, all, 1.4))},
    {"contrast (1)", EFFECT(KblAIPIncreaseContrast(target, 1, 1, 50))},
    {"desaturated (5)", EFFECT(Desaturate(source, target, all))},
    {"sepia (5)", EFFECT(Sepia(source, target, all, 20))},
    {"gains (5)", EFFECT(KblAIPFixColors(target, 1.1, 1, 0.9, -1))},
    {"gamma (5)", EFFECT(KblAIPFixLuminosityAndContrast(target, 0.8, 0))},
    {"gamma and levels (5)", EFFECT(KblAIPFixLuminosityAndContrast(target, 0.8, 1))},
    {"gamma of shadows (5)", EFFECT(KblAIPFixLuminosityAndContrastEx(target, 0.8, 1, 0, 1, -1))},
    {"balance (5)", EFFECT(KblAIPBalanceImage(target, 1.1, 1, 1, 1.2, 1, 1, 1, -1, 1))},
    {"balance by tables (5)", EFFECT(KblAIPBalanceImage(target, 1.1, 1, 1, 1.2, 1, 1, 1, -1, 0))},
    {"equalized (5)", EFFECT(KblAIPEqualizeHistogram(target, 1, 1, 100))},
    {"equalized channels (5)", EFFECT(KblAIPEqualizeHistogramRGB(target, 100))},
    {"exposure (5)", EFFECT(KblAIPEnhanceExposure(target, 1, 1, 100, -1, 2))},
    {"exposure by roots (5)", EFFECT(KblAIPEnhanceExposure(target, 1, 1, 100, -1, 3))},
    {"exposure stretched (5)", EFFECT(KblAIPEnhanceExposure(target, 1, 1, 100, -1, 5))},
    {"exposure of channels (5)", EFFECT(KblAIPEnhanceExposureRGB(target, 1, 1, 80, -1, 2))},
    {"exposure of channels' shadows (5)", EFFECT(KblAIPEnhanceExposureRGB(target, 0, 1, 80, -1, 2))},
    {"automatic (5)", EFFECT(KblAIPAutoEnhance(target, 1))},
    {"temperature (5)", EFFECT(KblAIPConvertTemperature(target, 6500, 5000, 100))},
    {"vignetting (5)", EFFECT(KblAIPAntiVignetting(target, 60))},
    {"new picture: brightness (5)", DIALOG(brightness, 20, 30)},
    {"new picture: channels (5)", DIALOG(channels, 20, 30, 40)},
    {"new picture: hue (5)", DIALOG(hue, 40, 30, 10)},
    {"new picture: negative (5)", DIALOG(negative)},
    {"new picture: colorized (5)", DIALOG(colorize, 20, 30, 0x2080FF)},
    {"mosaic", EFFECT(KblPixelize(source, target, all, 9, 9))},
    {"wave", EFFECT(Wave(source, target, all, 10, 15, 0, 1, 0))},
    {"explosion", EFFECT(Explosion(source, target, all, 15))},
    {"edges", EFFECT(Edge(source, target, all, 2, 1))},
    {"sharpened", EFFECT(KblAIPSharpen(target, 1, 1, -1))},
    {"sharpened luminance", EFFECT(KblAIPSharpen(target, 1, 0, -1))},
};

// Equal weights, 49 in number, which is the 49 passed along with them.
constexpr int ones[7][7] = {{1, 1, 1, 1, 1, 1, 1}, {1, 1, 1, 1, 1, 1, 1}, {1, 1, 1, 1, 1, 1, 1}, {1, 1, 1, 1, 1, 1, 1},
                            {1, 1, 1, 1, 1, 1, 1}, {1, 1, 1, 1, 1, 1, 1}, {1, 1, 1, 1, 1, 1, 1}};
// The same effect appears with small and large windows to show how its time grows with the size: a
// window of 201 x 201 has about 1600 times as many pixels as one of 5 x 5.
const Measure small[] = {
    {"1.5 MP: 7 x 7 weights", EFFECT(KblConvolve7x7(source, target, all, ones, 0, 0, 0, 49, 1))},
    {"box blur of 5 x 5", EFFECT(IPLBlurCenter(source, target, 5))},
    {"box blur of 101 x 101", EFFECT(IPLBlurCenter(source, target, 101))},
    {"oil of 5 x 5", EFFECT(OilifyIntensity(source, target, all, 5))},
    {"oil of 21 x 21", EFFECT(OilifyIntensity(source, target, all, 21))},
    {"oil of 201 x 201", EFFECT(OilifyIntensity(source, target, all, 201))},
    {"oil of channels, 5 x 5", EFFECT(OilifyRGB(source, target, all, 5))},
    {"oil of channels, 51 x 51", EFFECT(OilifyRGB(source, target, all, 51))},
};
// Radii of 3, 2 and 10 mean windows of 7, 5 and 21 pixels, the counterparts of entries in the
// table above.
constexpr const char* rivals[] = {"-morphology Convolve Square:3", "-paint 2", "-paint 10"};

// The steady clock can't jump when the system time is adjusted.
double secondsOf(const std::function<void()>& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// Measures an effect and, in the same loop, the copying that serves as its unit, so that both meet
// the same state of the machine.
void run(benchmark::State& state, HIMAGE source, Work work) {
    // The right and bottom edges belong to the rectangle, hence - 1.
    const RECT all = {0, 0, KBLWidth(source) - 1, KBLHeight(source) - 1};
    // A copy has the size and depth of the source, which the effects demand of their target, and
    // the same memory layout, which memcpy below relies on.
    const OwnedImage target = createImage(copyPixels(ReadLock(source).pixels()));
    double copying = 0, working = 0;
    for (auto _ : state) {
        // Also undoes the previous iteration. Without it, effects that work in place would be
        // applied again to their own result.
        copying += secondsOf(
            [&] { std::memcpy(KBLGetBits(target.get()), ReadLock(source).pixels().bits, KBLSizeImage(source)); });
        const double seconds = secondsOf([&] { work(source, target.get(), all); });
        // Reports the effect alone; the copying before it isn't included.
        state.SetIterationTime(seconds);
        working += seconds;
    }
    // The ratio of the sums over all iterations: 60 ms of work and 12 ms of copying give 5.
    state.counters["copies"] = working / copying;
}

// The time includes starting a shell and the program as well as reading and writing the files, so
// there is no counter of copies.
void runRival(benchmark::State& state, const char* options) {
    const std::string command =
        "cd " + pictures().folder.path + " && convert in.ppm " + options + " out.ppm 2>/dev/null";
    for (auto _ : state)
        state.SetIterationTime(secondsOf([&] {
            // A status other than 0 shows a message instead of a time that would mean nothing.
            if (std::system(command.c_str()) != 0) state.SkipWithError("the tool isn't there");
        }));
}

void add(const char* name, const std::function<void(benchmark::State&)>& measure) {
    // Manual time makes the library use the values of SetIterationTime() instead of its own clock,
    // which would include the copying.
    benchmark::RegisterBenchmark(name, measure)->UseManualTime()->Unit(benchmark::kMillisecond);
}

// The initializer registers everything before main() starts; the value itself has no use.
// Capturing by reference works because the entries of the tables exist until the program ends.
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
