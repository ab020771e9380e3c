/*
 * Compares the filters with simple reference calculations on generated pictures. The tests of
 * window filters and convolution run them through filtered(), which also checks that working in
 * place gives the same result as writing to a separate picture. The tests of lookup tables change
 * a picture in place and compare it with a copy made before.
 */
#include <numeric>

#include "imaging/effects/convolution.h"
#include "imaging/effects/point_filters.h"
#include "imaging/effects/test_pictures.h"
#include "imaging/effects/window_filters.h"

namespace {
constexpr int width = 83, height = 61;

// Returns the result of the separate target. The filter is called twice, so it must not keep any
// state between calls.
template <typename Filter>
Pixels filtered(const Pixels& source, Filter filter) {
    const Pixels inPlace = copyPixels(*source);
    filter(viewOf(*inPlace), viewOf(*inPlace));
    Pixels result = withAnyThreads([&] {
        Pixels target = newPixels(source->width, source->height, source->bitsPerPixel);
        filter(viewOf(*source), viewOf(*target));
        return target;
    });
    // Pictures of 32 bits are exempt: one result began as a copy of the source, the other as new
    // memory.
    EXPECT_TRUE(source->bitsPerPixel == 32 || same(*result, *inPlace));
    return result;
}
} // namespace

TEST(Filters, WindowsEqualTheNaiveWay) {
    using Filter = void (*)(const ImageView&, ImageView, Window);
    using Pick = int (*)(std::vector<int>&);
    // Pairs each filter with a function that picks the expected level from all levels in the
    // window. The picks may reorder the vector, which is built anew for each pixel.
    const std::pair<Filter, Pick> cases[] = {
        {boxBlur,
         [](std::vector<int>& levels) {
             double sum = 0;
             for (const int level : levels)
                 sum += level;
             // Rounds halves up: a mean of 1.5 gives 2.
             return int(sum / double(levels.size()) + 0.5);
         }},
        {highest, [](std::vector<int>& levels) { return *std::max_element(levels.begin(), levels.end()); }},
        {lowest, [](std::vector<int>& levels) { return *std::min_element(levels.begin(), levels.end()); }},
        {median, [](std::vector<int>& levels) {
             // For an even number of levels, this is the upper one of the two in the middle: of
             // the 12 levels in a window of 6 x 2, the seventh smallest.
             std::nth_element(levels.begin(), levels.begin() + ptrdiff_t(levels.size() / 2), levels.end());
             return levels[levels.size() / 2];
         }}};
    // The windows include one of even size with its anchor in a corner, and one of 90 rows, which
    // is higher than the picture and reaches beyond its top at every pixel.
    for (const int depth : {8, 24, 32})
        for (const Window window :
             {Window::around(3, 3), Window{6, 2, 0, 1}, Window{1, 90, 0, 89}, Window::around(5, 9)})
            for (const auto& [filter, pick] : cases) {
                const Pixels source = noise(width, height, depth);
                const Pixels result =
                    filtered(source, [&](const ImageView& from, ImageView to) { filter(from, to, window); });
                // Checks only a part of the pixels, as the naive way reads the whole window for
                // each one.
                for (int y = 0; y < height; y += 4)
                    for (int x = 0; x < width; x += 3) {
                        // The coordinates can lie outside the picture, so sampleAt() has to treat
                        // the edges as the filters do.
                        std::vector<int> levels;
                        for (int v = 0; v < window.rows; ++v)
                            for (int u = 0; u < window.columns; ++u)
                                levels.push_back(sampleAt(*source, x + u - window.anchorX, y + v - window.anchorY, 0));
                        ASSERT_EQ(sampleAt(*result, x, y, 0), pick(levels)) << depth << " at " << x << "," << y;
                    }
            }
}

TEST(Filters, ConvolutionWeighsNeighbours) {
    // The weights add up to 32, and the shift by 5 bits divides by 32, so an area of a single
    // level keeps it.
    const int weights[9] = {1, -2, 3, -4, 40, -6, 7, -8, 1};
    const float real[9] = {1, -2, 3, -4, 40, -6, 7, -8, 1};
    const Pixels source = noise(width, height, 8);
    const Pixels result =
        filtered(source, [&](const ImageView& from, ImageView to) { convolve(from, to, weights, 5); });
    std::vector<float> plane(width * height), again(plane.size());
    // The version for floats neither divides nor limits the sums. They are whole numbers between
    // -5100 and 13260, which a float holds exactly, so they can be compared for equality.
    convolve(viewOf(*source), viewOf(plane.data(), width, height), real);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            int sum = 0;
            // Goes through the weights row by row: i = 5 is the right neighbour in the same row,
            // with the weight -6.
            for (int i = 0; i < 9; ++i)
                sum += weights[i] * sampleAt(*source, x + i % 3 - 1, y + i / 3 - 1, 0);
            ASSERT_EQ(sampleAt(*result, x, y, 0), std::clamp(sum >> 5, 0, 255));
            ASSERT_EQ(plane[size_t(y * width + x)], float(sum));
        }
    const float twice[9] = {0, 0, 0, 0, 2, 0, 0, 0, 0};
    convolve(viewOf(plane.data(), width, height), viewOf(again.data(), width, height), twice);
    // Position 500 is column 2 of row 6, away from the edges.
    EXPECT_EQ(again[500], plane[500] * 2);
}

TEST(Filters, TablesAndCountsKeepTheUnusedByte) {
    const Pixels picture = noise(width, height, 32), before = copyPixels(*picture);
    // The first two tables turn every level into 0; only the third one is filled, and inverts.
    Tables tables{};
    for (size_t i = 0; i < 256; ++i)
        tables[2][i] = uint8_t(255 - i);
    applyTables(viewOf(*picture), tables);
    // The third pixel of row 5, at 4 bytes each.
    const uint8_t* pixel = picture->row(5) + 8;
    const uint8_t* old = before->row(5) + 8;
    EXPECT_EQ(pixel[0], 0);
    EXPECT_EQ(pixel[2], 255 - old[2]);
    EXPECT_EQ(pixel[3], old[3]);
    std::array<int, 256> blue{}, others{};
    // Two channels are counted in the same array, which therefore has to contain twice the number
    // of pixels. The first channel is 0 everywhere after the tables.
    countLevels(viewOf(*picture), {blue, others, others});
    EXPECT_EQ(blue[0], width * height);
    EXPECT_EQ(std::accumulate(others.begin(), others.end(), 0), 2 * width * height);
}

TEST(Filters, TablesKeepToTheirChannelsInRowsOfAnyLength) {
    Tables tables;
    // The three tables differ, so a sample that is looked up in the wrong one is noticed.
    for (size_t i = 0; i < 256; ++i)
        tables[0][i] = uint8_t(i * 7 + 1), tables[1][i] = uint8_t(255 - i), tables[2][i] = uint8_t(i * i);
    // In bytes, these rows are 3, 63, 66, 129, 192, 255 and 600 long, and so end just before, at
    // or after multiples of 64.
    for (const int length : {1, 21, 22, 43, 64, 85, 200}) {
        const Pixels picture = newPixels(length, 2, 24);
        for (size_t i = 0; i < picture->byteCount(); ++i)
            picture->bits[i] = uint8_t(i * 37);
        const Pixels before = copyPixels(*picture);
        applyTables(viewOf(*picture), tables);
        for (int y = 0; y < 2; ++y)
            for (int i = 0; i < 3 * length; ++i)
                ASSERT_EQ(picture->row(y)[i], tables[size_t(i % 3)][before->row(y)[i]]) << length << ": " << i;
    }
}
