/*
 * Runs the arranging functions on the same three rectangles and compares the results as text,
 * which makes a failure easy to read. The rectangles have different sizes and aren't sorted by
 * position, so edges, centres and gaps lead to different numbers.
 */
#include "common/drawing/selection.h"
#include "drawing/editing/arranging.h"

#include <gtest/gtest.h>

namespace {
using S = IVnxSelection;

// Writes a rectangle as "left,top widthxheight; ", so that a change of size shows as clearly as a
// move.
std::string text(const Places& places) {
    std::string all;
    for (const RECT& place : places)
        all += std::to_string(place.left) + "," + std::to_string(place.top) + " " + std::to_string(place.width()) +
               "x" + std::to_string(place.height()) + "; ";
    return all;
}

TEST(Arranging, PutsPlacesWhereTheFlagsSay) {
    const Places three = {{10, 0, 20, 10}, {100, 50, 130, 60}, {40, 20, 60, 60}};
    const RECT within = {0, 0, 200, 100};
    const struct {
        const char* what;
        // Aligning and distributing have the same signature and share the table. resizePlaces()
        // takes no outer rectangle and is checked below it.
        void (*work)(Places&, uint32_t, const RECT&);
        uint32_t flags;
        const char* places;
    } cases[] = {
        {"nothing", alignPlaces, 0, "10,0 10x10; 100,50 30x10; 40,20 20x40; "},
        {"top left", alignPlaces, S::lowX | S::lowY, "0,0 10x10; 0,0 30x10; 0,0 20x40; "},
        {"centre", alignPlaces, S::centerX | S::centerY, "95,45 10x10; 85,45 30x10; 90,30 20x40; "},
        {"bottom right", alignPlaces, S::highX | S::highY, "190,90 10x10; 170,90 30x10; 180,60 20x40; "},
        {"left edges", distributePlaces, S::lowX, "0,0 10x10; 90,50 30x10; 180,20 20x40; "},
        {"right edges", distributePlaces, S::highX, "0,0 10x10; 75,50 30x10; 180,20 20x40; "},
        {"centres", distributePlaces, S::centerX, "0,0 10x10; 82,50 30x10; 180,20 20x40; "},
        {"gaps", distributePlaces, S::equalGapsX | S::equalGapsY, "0,0 10x10; 80,30 30x10; 180,60 20x40; "},
    };
    for (const auto& each : cases) {
        Places places = three;
        each.work(places, each.flags, within);
        EXPECT_EQ(text(places), each.places) << each.what;
    }
    Places wide = three, average = three;
    resizePlaces(wide, S::largestWidth);
    // The centre of the third one is at 50, so a width of 30 starts at 35.
    EXPECT_EQ(text(wide), "0,0 30x10; 100,50 30x10; 35,20 30x40; ");
    resizePlaces(average, S::averageWidth | S::smallestHeight);
    // The widths 10, 30 and 20 have an average of 20, and the smallest height is 10. The third one
    // keeps its vertical centre of 40 and starts at 35.
    EXPECT_EQ(text(average), "5,0 20x10; 105,50 20x10; 40,35 20x10; ");

    // The left edges are 10, 100 and 40.
    EXPECT_EQ(orderOfPlaces(three, S::lowX), (std::vector<size_t>{0, 2, 1}));
    // The lower edges are 10, 60 and 60.
    EXPECT_EQ(orderOfPlaces(three, S::highY), (std::vector<size_t>{0, 1, 2})) << "equal ones keep their order";
    EXPECT_EQ(orderOfPlaces(three, S::lowX | S::lowY), (std::vector<size_t>{0, 1, 2}));
}
} // namespace
