/*
 * Tests the format interfaces without any document: an Owner holds a bare look, and the functions
 * it hands out let a format read and replace it. A typical test changes the look through one
 * format, copies it with CopyTo() to a second format on another Owner, and then checks the structs
 * directly. The fill tests also look into picture stores, to see that a bitmap arrives with the
 * copy and goes away with its last user.
 */
#include "v3_engine/document/formats.h"

#include <gtest/gtest.h>

#include "imaging/core/image_sources.h"
#include "v3_engine/geometry/mapper.h"

namespace {
// Looks store thousandths of this unit: a width of 1.5 set through this mapper is expected as
// 1500.
const CV3Mapper millimetres({}, CV3Unit::Of(CV3Unit::millimetres));

// The look of an object, and how many times it was changed.
template <typename Look>
struct Owner {
    Look look;
    int changes = 0;
    // Both functions capture `this`, so the Owner must stay where it is and outlive the format.
    // The tests declare it first, so that it is destroyed last.
    LookPlace<Look> place() {
        return {[this]() -> const Look& { return look; },
                [this](const Look& to) {
                    look = to;
                    ++changes;
                }};
    }
};
} // namespace

TEST(Formats, outlines) {
    Owner<CV3Pen> from, to;
    const auto format = createFormat(from.place()), target = createFormat(to.place());
    const CV3ColorValue red{.value = RGB(255, 0, 0), .name = "red"};
    EXPECT_EQ(S_OK, format->SetStyle(2));
    EXPECT_EQ(S_OK, format->SetWidth(1.5, &millimetres));
    EXPECT_EQ(S_OK, format->SetCap(3));
    EXPECT_EQ(S_OK, format->SetJoin(104));
    EXPECT_EQ(S_OK, format->SetColor(&red));
    // One change for each successful setter. The count is checked again after the failing calls,
    // which must not reach `set` at all.
    EXPECT_EQ(5, from.changes);
    EXPECT_EQ(1500, from.look.width);

    EXPECT_EQ(S_OK, format->CopyTo(&millimetres, target.get()));
    EXPECT_EQ(1500, to.look.width);
    EXPECT_EQ(2, to.look.style);
    EXPECT_EQ(3, to.look.startArrow);
    EXPECT_EQ(104, to.look.endArrow);
    EXPECT_EQ("red", to.look.color.name);

    double width = 0;
    EXPECT_EQ(E_INVALIDARG, format->SetWidth(7, nullptr));
    EXPECT_EQ(E_INVALIDARG, format->GetWidth(nullptr, &width));
    EXPECT_EQ(E_INVALIDARG, format->GetStyle(nullptr));
    EXPECT_EQ(E_INVALIDARG, format->SetColor(nullptr));
    // The width is converted on its way to the target, so even a copy between two looks needs a
    // mapper.
    EXPECT_EQ(E_INVALIDARG, format->CopyTo(nullptr, target.get()));
    EXPECT_EQ(5, from.changes);

    void* other = nullptr;
    EXPECT_EQ(E_NOINTERFACE, format->QueryInterface(IV3FillFormat::iid, &other));
}

TEST(Formats, shadows) {
    Owner<CV3Shadow> from, to;
    const auto format = createFormat(from.place()), target = createFormat(to.place());
    // Set directly in the look, so that only the offsets pass through the interface. They are
    // converted by the mapper even for a percent shadow: 2 becomes 2000.
    from.look.kind = CV3Shadow::percent;
    from.look.type = 0x11;
    from.look.strength = 40;
    EXPECT_EQ(S_OK, format->SetParam2(&millimetres, 2));
    EXPECT_EQ(S_OK, format->SetParam3(&millimetres, -3));
    EXPECT_EQ(S_OK, format->CopyTo(&millimetres, target.get()));
    EXPECT_EQ(CV3Shadow::percent, to.look.kind);
    EXPECT_EQ(0x11, to.look.type);
    EXPECT_EQ(2000, to.look.offsetX);
    EXPECT_EQ(-3000, to.look.offsetY);
    EXPECT_EQ(40, to.look.strength);
}

TEST(Formats, fills) {
    Owner<CV3Fill> from, to;
    // Two stores, as for two documents: the copied fill must get an entry of its own in `others`.
    const auto pictures = std::make_shared<CV3Pictures>(), others = std::make_shared<CV3Pictures>();
    const auto format = createFormat(from.place(), pictures), target = createFormat(to.place(), others);
    const CV3ColorValue black, white{.value = RGB(255, 255, 255)}, red{.value = RGB(255, 0, 0)};
    format->SetKind(CV3Fill::bitmap);
    format->AddStop(&black, 0);
    // This stop and the next share position 50. Neither may replace the other: the copy has three
    // stops, with red, the last one added, at index 1.
    format->AddStop(&white, 50);
    format->AddStop(&red, 50);

    const HIMAGE image = KBLCreateImage(4, 3, 24);
    const double size[] = {20, 10};
    // Tiling needs a mapper for the size, and this is checked before the missing bitmap is.
    // Without tiling, the next call gets as far as the bitmap and fails with another code.
    EXPECT_EQ(E_INVALIDARG, format->SetBitmap(nullptr, 1, nullptr, size));
    EXPECT_EQ(E_FAIL, format->SetBitmap(nullptr, 0, nullptr, nullptr));
    EXPECT_EQ(S_OK, format->SetBitmap(KBLDeleteImageDetach(image), 1, &millimetres, size));
    EXPECT_EQ(1u, from.look.picture.image.GetHandle());

    EXPECT_EQ(S_OK, format->CopyTo(target.get(), &millimetres));
    ASSERT_EQ(3u, to.look.stops.size());
    EXPECT_EQ(RGB(255, 0, 0), to.look.stops[1].color.rgb);
    EXPECT_EQ(20000, to.look.picture.tileWidth);
    EXPECT_EQ(10000, to.look.picture.tileHeight);
    EXPECT_EQ(0, to.look.picture.keepsAspect);
    ASSERT_NE(nullptr, others->GetEntry(1));
    EXPECT_EQ(4, KBLWidth(others->GetEntry(1)->value.GetImage()));

    double found[2] = {};
    // Only the size depends on the mapper, so asking for it without one is an error. The bitmap
    // and the tile flag may be left out.
    EXPECT_EQ(E_INVALIDARG, format->GetBitmap(nullptr, nullptr, nullptr, found));
    EXPECT_EQ(S_OK, format->GetBitmap(nullptr, nullptr, &millimetres, found));
    EXPECT_EQ(20, found[0]);

    // Other kinds of fill release the picture.
    EXPECT_EQ(S_OK, format->SetKind(CV3Fill::linear));
    // The first look was the only user of this entry, since the copy uses the one in `others`.
    EXPECT_EQ(nullptr, pictures->GetEntry(1));
    EXPECT_EQ(S_OK, format->ClearStops());
    EXPECT_TRUE(from.look.stops.empty());
}

TEST(Formats, picturesGoAlongIntoAnotherDocument) {
    const auto here = std::make_shared<CV3Pictures>(), there = std::make_shared<CV3Pictures>();
    CV3Fill fill;
    fill.SetKind(CV3Fill::bitmap);
    fill.picture.image = addPicture(here, OwnedImage(KBLCreateImage(4, 3, 24)));
    const CV3Fill copy = fill;
    // Copying a fill doesn't duplicate the image, but adds a use to its entry.
    EXPECT_EQ(2u, here->GetEntry(1)->uses);
    // Takes back one use here and makes an entry there. The first store keeps its image, because
    // `copy` still uses it.
    fill.MoveTo(there);
    EXPECT_EQ(1u, here->GetEntry(1)->uses);
    ASSERT_NE(nullptr, there->GetEntry(1));
    EXPECT_EQ(3, KBLHeight(there->GetEntry(1)->value.GetImage()));
}
