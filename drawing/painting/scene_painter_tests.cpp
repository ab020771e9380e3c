// Tests for whole pages on devices without transparency.
#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>

#include "drawing/geometry/styles.h"
#include "drawing/geometry/test_shapes.h"
#include "drawing/painting/canvas.h"
#include "drawing/painting/draw_context.h"
#include "drawing/painting/metafile_pages.h"
#include "platform/classes/gdi_objects.h"

namespace {
// Overlapping squares. Every second one is transparent.
struct Stack : PaintedScene {
    // Neighbours are shifted by a twentieth of their side, so up to 20 squares lie over each
    // other, and the first 1000 units of each one are covered by no later square. At x = 3500, for
    // example, squares 0 to 3 overlap and 3 is on top.
    static constexpr int step = 1000, side = 20'000; // in document units
    static COLORREF colorOf(size_t part) { return RGB(part * 2, 255 - part * 2, 100); }
    static RECT boxOf(size_t part) {
        const int left = int(part) * step;
        return {left, 0, left + side, side};
    }

    size_t size() const override { return 100; }
    void draw(size_t part, IVnxDrawContext& context) const override {
        ++drawn;
        tagVNXFILLSTYLEDATA fill;
        fill.kind = tagVNXFILLSTYLEDATA::solid;
        fill.setColor({0, colorOf(part), 0});
        const tagFillStylePack pack{&fill};
        const RECT at = boxOf(part);
        context.DrawOutline(outlineOf({box(at.left, at.top, at.right, at.bottom)}).get(), &pack, nullptr, nullptr);
    }
    bool getBounds(size_t part, RECT& bounds) const override {
        bounds = boxOf(part);
        return true;
    }
    // This only tells the painter how to treat a part. The fill is made in the same way for both
    // kinds, and the test expects its plain colour.
    bool isTransparent(size_t part) const override { return part % 2; }

    mutable std::atomic<size_t> drawn = 0;
};

TEST(OldMetafiles, ShowTransparentObjectsWithoutPaintingAllUnderEachAgain) {
    const Stack stack;
    const RECT page = {0, 0, int(stack.size()) * Stack::step + Stack::side, Stack::side};
    const auto paint = [&](HDC dc, const PagePlace& place, const RECT& area) {
        return paintScene(stack, {.state = DrawDevice{.output = DrawDevice::inMetafile}}, dc, place, area);
    };
    HMETAFILE made = nullptr;
    SIZE size;
    ASSERT_EQ(RecordMetafile(page, paint, &made, &size), S_OK);
    // Each odd square overlaps up to 19 squares below it. Painting these again for all 50 odd
    // squares would add 860 calls to the first 100, while the limit here is 200.
    EXPECT_LE(stack.drawn, stack.size() * 2);

    constexpr int unitsPerPixel = 100;
    const Canvas canvas(page.right / unitsPerPixel, page.bottom / unitsPerPixel);
    // The mapping mode has to come first: the viewport extent is ignored in modes with a fixed
    // scale.
    SetMapMode(canvas.dc(), MM_ANISOTROPIC);
    SetViewportExtEx(canvas.dc(), canvas.width, canvas.height);
    const Owned<HMETAFILE> metafile = made;
    PlayMetaFile(canvas.dc(), metafile);
    for (size_t part = 0; part < stack.size(); ++part) {
        // Reads the middle of the strip where this square is on top: part 3 gives (3000 + 500) /
        // 100 = pixel 35.
        const uint32_t shown =
            canvas.row(canvas.height / 2)[(int(part) * Stack::step + Stack::step / 2) / unitsPerPixel];
        const COLORREF color = Stack::colorOf(part);
        // A COLORREF has red in its lowest byte, while the canvas has blue there, so the bytes are
        // swapped before comparing. The mask drops the highest byte.
        EXPECT_EQ(shown & 0xFFFFFF, uint32_t(GetRValue(color) << 16 | GetGValue(color) << 8 | GetBValue(color)))
            << part;
    }
}

// A transparent square whose corner lies anywhere between the pixels of the picture that it becomes.
struct PlacedSquare : PaintedScene {
    explicit PlacedSquare(int corner)
        : place{corner, corner, corner + 2000, corner + 2000} {}
    size_t size() const override { return 1; }
    void draw(size_t, IVnxDrawContext& context) const override {
        tagVNXFILLSTYLEDATA fill;
        fill.kind = tagVNXFILLSTYLEDATA::solid;
        fill.setColor({0, 0, 0});
        const tagFillStylePack pack{&fill};
        context.DrawOutline(outlineOf({box(place.left, place.top, place.right, place.bottom)}).get(), &pack, nullptr,
                            nullptr);
    }
    bool getBounds(size_t, RECT& bounds) const override {
        bounds = place;
        return true;
    }
    bool isTransparent(size_t) const override { return true; }

    const RECT place;
};

TEST(EnhancedMetafiles, KeepThePlacesOfTransparentObjects) {
    // 300 is the default resolution of ScenePass, so a pixel of the picture is 84 units wide after
    // integer division.
    constexpr int unitsPerPixel = 10, pixelOfPicture = 25400 / 300;
    // Steps of 7 units over 200 units try 29 corners, about 12 within each pixel of the picture,
    // so that rounding in either direction shows up.
    for (int corner = 1000; corner < 1200; corner += 7) {
        const PlacedSquare scene(corner);
        const auto paint = [&](HDC dc, const PagePlace& place, const RECT& area) {
            return paintScene(scene, {.state = DrawDevice{.output = DrawDevice::inEnhMetafile}}, dc, place, area);
        };
        HENHMETAFILE made = nullptr;
        ASSERT_EQ(RecordEnhMetafile({0, 0, 5000, 5000}, paint, &made), S_OK);
        const Owned<HENHMETAFILE> metafile = made;
        const Canvas canvas(5000 / unitsPerPixel, 5000 / unitsPerPixel);
        const RECT all = {0, 0, canvas.width, canvas.height};
        FillSolidRect(canvas.dc(), all, RGB(255, 255, 255));
        PlayEnhMetaFile(canvas.dc(), metafile, all);
        const uint32_t* row = canvas.row((corner + 1000) / unitsPerPixel);
        const auto isDark = [](uint32_t pixel) { return (pixel & 0xFF) < 128; };
        const auto left = int(std::find_if(row, row + canvas.width, isDark) - row) * unitsPerPixel;
        // One pixel of the picture plus one of the canvas: 84 + 10 = 94 units.
        EXPECT_NEAR(left, corner, pixelOfPicture + unitsPerPixel);
    }
}
} // namespace
