/*
 * Checks the layout of packed blocks, their validation and the conversion of their curves. Small
 * shapes are packed and then compared word by word, node by node or through a PackedOutline. The
 * expected offsets follow from 16 bytes for the head, 16 for each table entry, 8 for each point
 * and 4 for each flag. Blocks to be moved or damaged are copied into vectors first, so that the
 * packed original stays intact.
 */
#include "drawing/geometry/packed_outline.h"

#include <gtest/gtest.h>

#include <cstring>
#include <vector>

#include "drawing/geometry/conversions.h"
#include "drawing/geometry/test_shapes.h"

namespace {
struct FreePack {
    void operator()(mpplMegaPack* block) const { mpplMegaPackFree(block); }
};
using Pack = std::unique_ptr<mpplMegaPack, FreePack>;

// Makes control points of all points between the first and the last. The list must not be empty,
// as front() and back() need an element.
Path quadratic(std::initializer_list<POINT> points) {
    Path path = polyline(points);
    std::fill(path.flags.begin(), path.flags.end(), nodeQuadraticControl);
    path.flags.front() = nodeQuadratic;
    path.flags.back() = nodeEnd;
    return path;
}

struct Node {
    LONG x, y;
    int32_t flag;
    bool operator==(const Node&) const = default;
};
std::vector<Node> nodes(const tagMEGAPLINE& line) {
    std::vector<Node> result;
    for (int i = 0; i < line.count; ++i)
        result.push_back({line.points[i].x, line.points[i].y, line.flags[i]});
    return result;
}
} // namespace

TEST(PackedOutline, sizes) {
    EXPECT_EQ(16, mpplMegaPackCalcSize(0, 0));
    // 16 for the head, 16 for one table entry and 2 * (8 + 4) for the points and flags.
    EXPECT_EQ(56, mpplMegaPackCalcSize(1, 2));
    EXPECT_EQ(0, mpplMegaPackCalcSize(1, INT32_MAX)) << "more bytes than the size field can tell";
    EXPECT_EQ(nullptr, mpplMegaPackAlloc(0, 5));
    EXPECT_EQ(nullptr, mpplMegaPackAlloc(1, 0));
}

TEST(PackedOutline, bytesStayInPlaceAndMayMove) {
    const OutlineHolder outline = outlineOf({polyline({{1, 2}, {3, 4}}), box(0, 0, 9, 9)});
    const Pack pack(mpplMegaPackAllocFromMPPL(outline.get()));
    // Points start at 16 + 2 * 16 = 48 and flags at 48 + 7 * 8 = 104. The second polyline comes
    // two points and two flags later, at 64 and 112.
    const uint32_t expected[] = {16 + 2 * 16 + 7 * 12,
                                 0,
                                 16,
                                 2, // size, base, table, polylines
                                 48,
                                 104,
                                 2,
                                 0,
                                 64,
                                 112,
                                 5,
                                 1,
                                 1,
                                 2, // both polylines, the first point
                                 3,
                                 4};
    EXPECT_EQ(0, std::memcmp(pack.get(), expected, sizeof expected));

    std::vector<uint32_t> moved(pack->size / 4);
    std::memcpy(moved.data(), pack.get(), pack->size);
    auto* copy = reinterpret_cast<mpplMegaPack*>(moved.data());
    ASSERT_EQ(copy, mpplMegaPackValidate(copy, pack->size));
    PackedOutline view(copy);
    EXPECT_TRUE(ComparePPLines(outline.get(), view.get(), 0));

    // In blocks of older documents all offsets are addresses.
    const uint32_t base = 0xFFFFFFF0;
    // These words are the base, the table and the points and flags of both polylines. The sums
    // wrap around: 16 becomes 0 and 48 becomes 32, so the view below works only if validation
    // takes the base off again with the same wrap.
    for (size_t word : {1, 2, 4, 5, 8, 9})
        moved[word] += base;
    ASSERT_EQ(copy, mpplMegaPackValidate(copy));
    EXPECT_TRUE(ComparePPLines(outline.get(), PackedOutline(copy), 0));
}

TEST(PackedOutline, damagedBlocksAreRefused) {
    const OutlineHolder outline = outlineOf({polyline({{1, 2}, {3, 4}}), box(0, 0, 9, 9)});
    const Pack pack(mpplMegaPackAllocFromMPPL(outline.get()));
    const struct {
        size_t word;
        uint32_t value;
        const char* what;
    } cases[] = {{0, 15, "smaller than its head"},        {0, 1000, "larger than its room"},
                 {3, 0x7FFFFFFF, "too many polylines"},   {3, 0xFFFFFFFF, "fewer than no polylines"},
                 {4, 16, "points in the table"},          {5, 128, "flags past the end"},
                 {6, 0x40000000, "more points than fit"}, {6, 0xFFFFFFFF, "fewer than no points"},
                 {10, 7, "arrays upon each other"}};
    // Words 4 to 7 are the first table entry, 8 to 11 the second. 0x40000000 points need 2^33
    // bytes, which is 0 in 32 bits. Seven points from 64 would end at 120, beyond the start of the
    // flags at 104.
    for (const auto& damage : cases) {
        std::vector<uint32_t> bytes(pack->size / 4);
        std::memcpy(bytes.data(), pack.get(), pack->size);
        bytes[damage.word] = damage.value;
        EXPECT_EQ(nullptr, mpplMegaPackValidate(reinterpret_cast<mpplMegaPack*>(bytes.data()), pack->size))
            << damage.what;
    }
}

TEST(PackedOutline, quadraticCurvesBecomeCubic) {
    const OutlineHolder outline = outlineOf(
        {quadratic({{0, 0}, {30, 30}, {60, 0}}), quadratic({{0, 0}, {30, 30}, {60, 0}, {90, 30}}), box(0, 0, 9, 9)});
    const Pack pack(mpplMegaPackAllocFromMPPL(outline.get())), cubic(mpplMegaPackReconvert(pack.get()));
    PackedOutline view(cubic.get());
    ASSERT_EQ(3, view->count);
    // Cubic control points lie two thirds of the way from an end to the quadratic one: from (60,
    // 0) towards (30, 30) that is (40, 20).
    EXPECT_EQ((std::vector<Node>{{0, 0, 2}, {20, 20, 3}, {40, 20, 4}, {60, 0, 100}}), nodes(view->lines[0]));
    EXPECT_EQ(
        (std::vector<Node>{{0, 0, 2}, {20, 20, 3}, {35, 25, 4}, {45, 15, 2}, {55, 5, 3}, {70, 10, 4}, {90, 30, 100}}),
        nodes(view->lines[1]))
        << "two control points have a point of the curve between them";
    EXPECT_EQ(nodes(outline->lines[2]), nodes(view->lines[2]));
    EXPECT_EQ(1, view->lines[2].closed);
}
