/*
 * Checks the interface, and some functions of CV3Object, on small shapes whose type code is chosen
 * by the test. Most tests need no document, since a change to an object without one simply runs;
 * the last test adds a document to count the notifications. The helper get() calls a getter and
 * checks its result code along the way.
 */
#include "v3_engine/document/object_interface.h"

#include <gtest/gtest.h>

#include <array>
#include <bit>

#include "v3_engine/base/palette.h"
#include "v3_engine/document/document_data.h"
#include "v3_engine/geometry/mapper.h"

namespace {
// An object of any kind with a fixed size.
struct Shape : CV3Object {
    // The type code alone decides how the interface and the census treat the object, so one class
    // can pass for all kinds.
    explicit Shape(uint16_t code)
        : code(code) {}
    uint16_t GetTypeCode() const override { return code; }
    // In the order left, top, right, bottom.
    CV3Bounds CalcShapeBounds() const override { return {1000, 2000, 5000, 9000, true}; }
    uint16_t code;
};
// Has type code 27 and a letter look that isn't null, which is what makes the interface choose
// between the letters and the object.
struct PathText : Shape {
    PathText()
        : Shape(27) {}
    const CV3LetterLook* GetLetterLook() const override { return &letters; }
    void SetLetterLook(const CV3LetterLook& look, const CV3Place*) override { letters = look; }
    CV3LetterLook letters;
};
template <typename Interface>
using Get = HRESULT (IV3Object::*)(Interface**, uint32_t);

// Checks the rule that S_OK comes with a format and S_FALSE with null. The returned holder is
// empty in the second case, so tests can use it as a condition.
template <typename Interface>
Holder<Interface> get(IV3Object& object, Get<Interface> what, uint32_t flags = 0) {
    Interface* out = nullptr;
    const HRESULT result = (object.*what)(&out, flags);
    EXPECT_EQ(out ? S_OK : S_FALSE, result);
    return Holder<Interface>::take(out);
}
} // namespace

TEST(ObjectInterface, kindsAndTheirLooks) {
    struct {
        uint16_t code;
        int32_t kind;
        bool fill, pen, shadow;
    } const cases[] = {{8, 3, true, true, true},     {9, 9, false, false, true},    {14, 5, true, true, true},
                       {19, 8, false, false, false}, {30, 14, false, false, false}, {32, 16, true, true, true}};
    for (const auto& [code, kind, fill, pen, shadow] : cases) {
        const auto object = createObjectInterface(std::make_shared<Shape>(code));
        int32_t found = 0;
        // Not zero at first, so that the test sees that the call clears it.
        uint32_t info[4] = {1, 2, 3, 4};
        EXPECT_EQ(S_OK, object->GetKind(&found, &info));
        EXPECT_EQ(kind, found);
        EXPECT_EQ(0u, info[3]);
        EXPECT_EQ(fill, bool(get(*object, &IV3Object::GetFill)));
        EXPECT_EQ(pen, bool(get(*object, &IV3Object::GetPen)));
        EXPECT_EQ(shadow, bool(get(*object, &IV3Object::GetShadow)));
    }
    int32_t kind = 0;
    // 7 has no row in the table of kinds. The call also shows that `info` may be null.
    EXPECT_EQ(E_FAIL, createObjectInterface(std::make_shared<Shape>(7))->GetKind(&kind, nullptr));
}

TEST(Objects, areCountedByKind) {
    CV3KindCensus census;
    int times = 0;
    // The codes follow the order of the fields in CV3KindCensus, and the n-th code is counted n
    // times. Each field thus expects a different number, and two that were mixed up would show.
    for (const uint16_t code : {14, 8, 16, 17, 18, 9, 29, 21, 20, 19, 27, 30, 31, 32}) {
        ++times;
        for (int i = 0; i < times; ++i)
            Shape(code).CountByKind(census);
    }
    // An unknown code must not change any field.
    Shape(7).CountByKind(census);
    // The cast works because the structure consists of exactly 14 fields of type int32_t; a new
    // field would stop this from compiling.
    EXPECT_EQ((std::array{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14}),
              (std::bit_cast<std::array<int32_t, 14>>(census)));
}

TEST(Objects, keepColorsOfDeletedPalettes) {
    auto palette = std::make_shared<CV3Palette>("Own", CV3Color::paletteColor, true);
    palette->AddColor(CV3Color({.model = CV3Color::paletteColor, .value = 0x102030, .name = "ink"}));
    const CV3Color entry({.model = CV3Color::paletteEntry, .value = 0, .palette = palette}), plain(RGB(1, 2, 3));
    Shape shape(8);
    shape.SetPenColor(&entry, nullptr);
    CV3Fill fill;
    fill.color = plain;
    // The palette's colour is used in the pen and in the second stop, so both places must be
    // covered.
    fill.stops = {{plain, 0}, {entry, 100}};
    shape.SetFill(fill, nullptr);
    // Must run while the palette exists, as the name and the value are taken from it.
    shape.MarkColorsDeleted();
    palette.reset();
    for (const CV3Color& color : {shape.GetPen().color, shape.GetFill().stops[1].color}) {
        EXPECT_EQ(CV3Color::paletteColor, color.model);
        EXPECT_EQ("ink", color.name);
        EXPECT_EQ(0x102030u, color.GetRGB());
    }
    // A colour that doesn't come from a palette keeps its model.
    EXPECT_EQ(CV3Color::rgbModel, shape.GetFill().color.model);
}

TEST(ObjectInterface, looksAndSizeChange) {
    const auto shape = std::make_shared<Shape>(8);
    const auto object = createObjectInterface(shape);
    const CV3Mapper mapper({}, CV3Unit::Of(CV3Unit::millimetres));
    RulerRect rect;
    EXPECT_EQ(S_OK, object->GetBounds(&mapper, &rect));
    // The shape's 1000 to 5000 and 2000 to 9000 become 1 to 5 and 2 to 9 in millimetres.
    EXPECT_EQ((RulerRect{1, 5, 2, 9}), rect);

    // A format keeps the object alive.
    const auto pen = get(*object, &IV3Object::GetPen);
    // The pen has no outline at first, so the style is set as well as the width.
    EXPECT_EQ(S_OK, pen->SetStyle(0));
    EXPECT_EQ(S_OK, pen->SetWidth(1, &mapper));
    EXPECT_EQ(S_OK, object->GetBounds(&mapper, &rect));
    // Each side moved outwards by 1. This also shows that the bounds cached by the first call were
    // discarded.
    EXPECT_EQ((RulerRect{0, 6, 1, 10}), rect);

    // Without the flag nothing is created, so the next call still finds the transparency missing.
    EXPECT_FALSE(get(*object, &IV3Object::GetTransparency));
    const auto transparency = get(*object, &IV3Object::GetTransparency, IV3Object::makesMissing);
    ASSERT_TRUE(transparency);
    EXPECT_EQ(S_OK, transparency->SetParam4(33));
    // The value replaced the 20 with which a new transparency starts, while its two stops
    // remained.
    EXPECT_EQ(33, shape->GetTransparency()->steps);
    EXPECT_EQ(2u, shape->GetTransparency()->stops.size());
}

TEST(ObjectInterface, lettersHaveTheirOwnLook) {
    const auto text = std::make_shared<PathText>();
    const auto object = createObjectInterface(text);
    get(*object, &IV3Object::GetFill)->SetKind(CV3Fill::solid);
    get(*object, &IV3Object::GetPen, IV3Object::ofObject)->SetStyle(3);
    // The call without flags reached only the letters, the one with `ofObject` only the object.
    // The other look of each pair still has its default.
    EXPECT_EQ(CV3Fill::solid, text->letters.fill.kind);
    EXPECT_EQ(CV3Fill::none, text->GetFill().kind);
    EXPECT_EQ(3, text->GetPen().style);
    EXPECT_EQ(CV3Pen::noOutline, text->letters.pen.style);
}

TEST(ObjectInterface, keepsDataOfCallers) {
    const auto object = createObjectInterface(std::make_shared<Shape>(8));
    // Not 0, so that the next call visibly sets it.
    uint32_t size = 9;
    char buffer[8] = "";
    EXPECT_EQ(S_FALSE, object->GetUserData(buffer, &size));
    EXPECT_EQ(0u, size);
    EXPECT_EQ(S_OK, object->SetUserData("data", 4));
    EXPECT_EQ(E_INVALIDARG, object->SetUserData(nullptr, 5));
    // The size is still that of the first data, so the refused call above changed nothing.
    EXPECT_EQ(S_OK, object->GetUserData(nullptr, &size));
    EXPECT_EQ(4u, size);
    EXPECT_EQ(S_OK, object->GetUserData(buffer, nullptr));
    // Only four bytes were copied, without a terminator; the zeros with which the buffer started
    // end the string.
    EXPECT_STREQ("data", buffer);
    EXPECT_EQ(E_INVALIDARG, object->GetUserData(nullptr, nullptr));
    EXPECT_EQ(S_OK, object->SetUserData(nullptr, 0));
    EXPECT_EQ(S_FALSE, object->GetUserData(buffer, nullptr));
}

TEST(ObjectInterface, windowsHearOfEachChange) {
    // Declared before the document, so that it is destroyed after the document that it listens to.
    struct Window : CV3DocumentListener {
        void OnChanging() override { ++changing; }
        void OnChanged(const CV3PageNode*, const CV3Bounds&) override { ++changed; }
        int changing = 0, changed = 0;
    } window;
    CV3DocData document{CV3PageSetup()};
    const auto text = std::make_shared<PathText>();
    // Without a document no CV3Change is opened, and the window would hear nothing.
    text->SetDocument(&document);
    document.AddListener(window);
    const auto object = createObjectInterface(text);
    EXPECT_EQ(S_OK, get(*object, &IV3Object::GetPen)->SetCap(1));
    EXPECT_EQ(S_OK, get(*object, &IV3Object::GetPen, IV3Object::ofObject)->SetCap(1));
    EXPECT_TRUE(get(*object, &IV3Object::GetTransparency, IV3Object::makesMissing));
    // One for the letters, one for the object's own pen and one for the transparency that was
    // added.
    EXPECT_EQ(window.changing, 3);
    EXPECT_EQ(window.changed, 3);
}
