/*
 * Checks that a style's record can be loaded again without change, that unusable data is refused,
 * and that the style list counts the uses of its entries. recordOf() turns a style into bytes,
 * which the first test loads into a new style of the same class and compares. Gradient supplies a
 * fill whose block also holds its stops, and the second test spoils copies of it. The steps of the
 * last test depend on their order, since ids and use counts carry over from one expectation to the
 * next.
 */
#include "drawing/objects/styles.h"

#include <gtest/gtest.h>

#include "drawing/geometry/arrows.h"
#include "drawing/objects/built_in_styles.h"
#include "drawing/objects/pen_pack.h"
#include "drawing/objects/styled_text.h"
#include "drawing/objects/test_objects.h"
#include "drawing/services/color.h"

namespace {
Bytes recordOf(IVnxStyle& style) {
    uint32_t size = 0;
    EXPECT_EQ(style.GetDataSize(&size), S_OK);
    Bytes record(size);
    EXPECT_EQ(style.ReadData(size, record.data()), S_OK);
    return record;
}

// The stops lie in the same block as the fill. firstStop is their distance in bytes from the start
// of the block, and size covers both parts.
struct Gradient {
    tagVNXFILLSTYLEDATA fill;
    uint32_t reserved = 0;
    tagFILLSTOP stops[3] = {{{0, 0xFF, 0}, 0}, {{0, 0xFF00, 0}, 0.5f}, {{0, 0xFF0000, 0}, 1}};
    Gradient() {
        fill.kind = tagVNXFILLSTYLEDATA::radial;
        fill.size = sizeof *this;
        fill.stops = 3;
        fill.firstStop = offsetof(Gradient, stops);
    }
};

TEST(Styles, GiveTheRecordThatTheyWereMadeFrom) {
    const auto styles = createObject<IVnxStyleList>(CLSID_VnxStyleTable);
    const Gradient gradient;
    const StyleReference arrows[] = {{firstArrow, startArrow}, {firstArrow + 12, endArrow}};
    const tagVNXPENSTYLEDATA pen;
    const tagVNXSHADOWSTYLEDATA shadow;
    // The sizes are those of whole records. A reference takes 8 bytes, so a pen with two arrows
    // needs 88 + 2 * 8 = 104.
    const struct {
        Holder<IVnxStyle> style;
        size_t size;
    } cases[] = {
        {builtInStyle(whiteFill), 68},
        {builtInStyle(halfTransparency), 68},
        {makeStyle(CLSID_VnxFillStyle, &gradient, sizeof gradient), 68 + 3 * 16},
        {makeStyle(CLSID_VnxPenStyle, &pen, sizeof pen), 88},
        {makeStyle(CLSID_VnxPenStyle, &pen, sizeof pen, arrows), 88 + 2 * 8},
        {makeStyle(CLSID_VnxShadowStyle, &shadow, sizeof shadow), 68},
        {builtInStyle(plainFont), 100 - 2 * 8},
        {makeFont({"Liberation Serif", 5, 10.5f, 238, blackFill, thinPen}), 100},
        {makeFont({std::string(60, 'x'), 0, 10, 1, -1, -1}), 100 + 32},
        {builtInStyle(plainParagraph), 56 - 8},
        {makeText({{plainParagraph, {{"Grüße", plainFont}, {"", -1}}}, {-1, {{"2nd"}}}}), 32 + 16 + 12 * 5 + 2 * 10},
        {builtInStyle(firstArrow + 13), 28 + 4 + size_t(fmpplFMegaPackCalcSize(2, 26))},
    };
    for (const auto& c : cases) {
        ASSERT_TRUE(c.style);
        const Bytes record = recordOf(*c.style);
        EXPECT_EQ(record.size(), c.size);
        CLSID id;
        c.style->GetClassID(&id);
        Holder<IVnxStyle> other;
        ASSERT_EQ(styles->CreateStyle(id, other.out()), S_OK);
        EXPECT_EQ(other->WriteData(headerOf(record)), S_OK);
        EXPECT_EQ(recordOf(*other), record);
        // Only the size at the start of the header is lowered; the buffer keeps its length. A
        // refused record must also leave the loaded data as it was, which the comparison after the
        // loop checks.
        for (uint32_t size = sizeof(tagVNXTRANSPORTHEADER); size < record.size(); size += 4) {
            Bytes shorter = record;
            memcpy(shorter.data(), &size, sizeof size);
            EXPECT_NE(other->WriteData(headerOf(shorter)), S_OK) << size;
        }
        EXPECT_EQ(recordOf(*other), record);
    }
}

TEST(Styles, TakeNothingThatCanNotBeUsed) {
    Gradient outside;
    // Three stops of 16 bytes from byte 100 would end at 148, but even the whole record has only
    // 68 + 48 = 116 bytes.
    outside.fill.firstStop = 100;
    Gradient endless;
    // This count times 16 bytes doesn't fit into 32 bits, so a check that multiplies in 32 bits
    // could be passed by mistake.
    endless.fill.stops = INT32_MAX;
    Gradient beyond;
    beyond.stops[1].position = 7;
    for (const Gradient& gradient : {outside, endless, beyond})
        EXPECT_FALSE(makeStyle(CLSID_VnxFillStyle, &gradient, sizeof gradient));
    tagVNXPENSTYLEDATA pen;
    // A palette colour doesn't make the pen invalid: it is accepted, but stored as an RGB colour
    // without a palette.
    pen.color = {ColorModel::palette, 3, 0xDEAD};
    const auto made = makeStyle(CLSID_VnxPenStyle, &pen, sizeof pen);
    EXPECT_EQ(dataOf<tagVNXPENSTYLEDATA>(made)->color.palette, 0u) << "no number from outside names a palette";
    EXPECT_EQ(dataOf<tagVNXPENSTYLEDATA>(made)->color.model, ColorModel::rgb);
    pen.width = -1;
    EXPECT_FALSE(makeStyle(CLSID_VnxPenStyle, &pen, sizeof pen));
}

TEST(StyleList, KeepsStylesAsLongAsTheyAreUsed) {
    const auto styles = createObject<IVnxStyleList>(CLSID_VnxStyleTable);
    auto add = [&](std::span<const StyleReference> references = {}) {
        const tagVNXPENSTYLEDATA pen;
        // Stays -1 if the list refuses the style.
        int32_t id = -1;
        styles->AddStyle(makeStyle(CLSID_VnxPenStyle, &pen, sizeof pen, references).get(), &id);
        return id;
    };
    auto exists = [&](int32_t id) { return bool(styleOf(styles.get(), id)); };
    for (int32_t id = 0; id < IVnxStyleList::builtInCount; ++id)
        EXPECT_TRUE(exists(id)) << id;
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(styles->ReleaseStyleRef(blackFill), S_OK); // built-in styles are never deleted

    // Adding a style counts as its first use. The first one goes from 1 to 2 and back to 1, where
    // it still exists, and is deleted at 0.
    const int32_t first = add(), second = add();
    EXPECT_EQ(first, 25);
    EXPECT_EQ(second, 26);
    EXPECT_EQ(styles->AddStyleRef(first), S_OK);
    EXPECT_EQ(styles->ReleaseStyleRef(first), S_OK);
    EXPECT_TRUE(exists(first));
    EXPECT_EQ(styles->ReleaseStyleRef(first), S_OK);
    EXPECT_FALSE(exists(first));
    EXPECT_EQ(add(), first) << "a free id is given again";
    // Ids 25 and 26 are taken at this point, so 27 is the first one past the end.
    for (const int32_t wrong : {-1, 27, INT32_MAX, INT32_MIN}) {
        EXPECT_EQ(styles->AddStyleRef(wrong), E_INVALIDARG);
        EXPECT_EQ(styles->ReleaseStyleRef(wrong), E_INVALIDARG);
    }

    // A style keeps the styles to which it refers. References to missing styles are dropped.
    const int32_t user = add(std::vector<StyleReference>{{second, startArrow}});
    styles->ReleaseStyleRef(second);
    EXPECT_TRUE(exists(second));
    styles->ReleaseStyleRef(user);
    EXPECT_FALSE(exists(second));
    // The reference names a style that was just deleted, so the new style isn't added.
    EXPECT_EQ(add(std::vector<StyleReference>{{second, startArrow}}), -1);

    Holder<IVnxStyle> copy;
    EXPECT_EQ(styles->CopyStyle(first, copy.out()), S_OK);
    EXPECT_EQ(recordOf(*copy), recordOf(*styleOf(styles.get(), first)));
    int32_t position = 0, id = 0, pens = 0;
    while (styles->NextStyle(CLSID_VnxPenStyle, &position, &id) == S_OK)
        ++pens;
    // Six built-in pens and the one that got the first id again. The copy was never added to the
    // list.
    EXPECT_EQ(pens, 6 + 1);
}
} // namespace
