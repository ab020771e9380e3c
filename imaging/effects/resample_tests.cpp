/*
 * Tests resample() through small helpers that create the target and save or load PPM files. Inputs
 * are noise pictures, and results are compared with sums worked out by hand, with the source
 * itself, with a result of another depth, or with pictures from ImageMagick's convert program. The
 * last comparison writes its source to a temporary folder, runs the command and reads back the
 * file it wrote, so convert must be installed.
 */
#include <cstdlib>

#include "imaging/effects/resample.h"
#include "imaging/effects/test_pictures.h"
#include "platform/base/test_folder.h"

namespace {
Pixels resized(const PixelMemory& source, int width, int height, Sampling sampling) {
    return withAnyThreads([&] {
        Pixels target = newPixels(width, height, source.bitsPerPixel);
        resample(viewOf(source), viewOf(*target), sampling);
        return target;
    });
}

void saveAsPpm(const PixelMemory& pixels, const std::string& path) {
    std::FILE* file = std::fopen(path.c_str(), "wb");
    std::fprintf(file, "P6\n%d %d\n255\n", pixels.width, pixels.height);
    // PPM stores red first, while the pixels in memory begin with blue, so i runs from 2 down to
    // 0. Going pixel by pixel also leaves out any padding at the row ends.
    for (int y = 0; y < pixels.height; ++y)
        for (int x = 0; x < pixels.width; ++x)
            for (int i = 2; i >= 0; --i)
                std::fputc(pixels.row(y)[x * 3 + i], file);
    std::fclose(file);
}

Pixels loadPpm(const std::string& path) {
    std::FILE* file = std::fopen(path.c_str(), "rb");
    int width = 0, height = 0;
    // The 255 is matched but not counted, so a complete header gives 2.
    if (!file || std::fscanf(file, "P6 %d %d 255", &width, &height) != 2) return nullptr;
    // Skips the single whitespace byte after 255. Without this, every sample would move by one
    // byte.
    std::fgetc(file);
    Pixels pixels = newPixels(width, height, 24);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            for (int i = 2; i >= 0; --i)
                pixels->row(y)[x * 3 + i] = uint8_t(std::fgetc(file));
    std::fclose(file);
    return pixels;
}
} // namespace

TEST(Resample, AreaIsTheExactMean) {
    for (const int depth : {8, 24, 32}) {
        const Pixels source = noise(601, 400, depth), target = resized(*source, 97, 43, Sampling::area);
        for (const auto [x, y] : {POINT{0, 0}, {96, 42}, {50, 20}, {31, 7}}) {
            double sum = 0; // sum over fractions of source pixels, 97 per column and 43 per row
            // Target pixel x covers the columns from x * 601 to (x + 1) * 601 in units of 1/97
            // source pixel, so u / 97 is the source column. For x = 96, u ends at 58296, and 58296
            // / 97 is 600, the last column.
            for (int v = y * 400; v < (y + 1) * 400; ++v)
                for (int u = x * 601; u < (x + 1) * 601; ++u)
                    sum += sampleAt(*source, u / 97, v / 43, 0);
            // Rounding to a whole byte can differ from the mean by 0.5; the rest allows for
            // inexact arithmetic.
            EXPECT_NEAR(sampleAt(*target, x, y, 0), sum / (601 * 400), 0.51) << depth;
        }
    }
}

TEST(Resample, KeepsPicturesOfTheSameSize) {
    const Pixels source = noise(33, 21, 24);
    for (const auto sampling : {Sampling::nearest, Sampling::linear, Sampling::cubic, Sampling::area})
        EXPECT_TRUE(same(*source, *resized(*source, 33, 21, sampling)));
}

TEST(Resample, GoesFromOneDepthToAnother) {
    for (const auto& [from, to] : {std::pair{24, 32}, {32, 24}})
        for (const int height : {9, 50}) {
            // Height 9 reduces the 21 rows and 50 enlarges them. The result in the source's own
            // depth serves as the reference.
            const Pixels source = noise(33, 21, from), alike = resized(*source, 40, height, Sampling::cubic);
            const Pixels target = newPixels(40, height, to);
            resample(viewOf(*source), viewOf(*target), Sampling::cubic);
            // Counts colour samples, 120 per row of 40 pixels. For i = 125 this is pixel 1 of row
            // 1, channel 2.
            for (int i = 0; i < 40 * height * 3; ++i)
                ASSERT_EQ(sampleAt(*target, i / 3 % 40, i / 120, i % 3), sampleAt(*alike, i / 3 % 40, i / 120, i % 3));
        }
}

TEST(Resample, NearestRepeatsWholePixels) {
    const Pixels source = noise(10, 7, 24), target = resized(*source, 30, 28, Sampling::nearest);
    // The factors are whole numbers, 30 / 10 and 28 / 7, so each source pixel must fill a block of
    // 3 by 4.
    for (int y = 0; y < 28; ++y)
        for (int x = 0; x < 30; ++x)
            ASSERT_EQ(sampleAt(*target, x, y, 1), sampleAt(*source, x / 3, y / 4, 1));
}

TEST(Resample, AgreesWithImageMagick) {
    const TestFolder folder;
    const Pixels grains = noise(640, 480, 24), source = resized(*grains, 500, 375, Sampling::area);
    saveAsPpm(*source, folder.path + "/in.ppm");
    for (const auto& [sampling, filter, width, height] :
         {std::tuple(Sampling::area, "box", 250, 125), std::tuple(Sampling::linear, "triangle", 333, 200),
          std::tuple(Sampling::cubic, "catrom", 211, 150), std::tuple(Sampling::cubic, "catrom", 901, 700)}) {
        // The exclamation mark makes convert use the exact size even if the proportions change, as
        // from 500x375 to 250x125. Depth 8 gives the one byte per sample that loadPpm() reads.
        const std::string command = "convert " + folder.path + "/in.ppm -filter " + filter + " -resize " +
                                    std::to_string(width) + "x" + std::to_string(height) + "! -depth 8 " + folder.path +
                                    "/out.ppm";
        ASSERT_EQ(std::system(command.c_str()), 0);
        // 45 dB corresponds to a root mean square difference of about 1.4 of 255 levels, which
        // leaves room for different rounding.
        EXPECT_GT(psnr(*resized(*source, width, height, sampling), *loadPpm(folder.path + "/out.ppm")), 45) << command;
    }
}
