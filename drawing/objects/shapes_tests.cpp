/*
 * Checks drawing objects through the records they load and give back, and through their bounds,
 * hit tests, frames and colours. Small builders make the records as bytes, and the fixture loads
 * them into new objects that share one document with a style table. Expected values come from the
 * source record, from an object of another class with the same outline, or from the geometry
 * functions called directly. The builders share one frame, 4000 wide and 2000 high, and many
 * numbers in the tests are derived from it.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "drawing/geometry/bounds.h"
#include "drawing/geometry/matrix.h"
#include "drawing/geometry/reach.h"
#include "drawing/geometry/shapes.h"
#include "drawing/objects/built_in_styles.h"
#include "drawing/objects/pen_pack.h"
#include "drawing/objects/styles.h"
#include "drawing/objects/test_objects.h"

namespace {
constexpr POINT frame[4] = {{1000, 2000}, {5000, 2000}, {5000, 4000}, {1000, 4000}};
constexpr int32_t none[4] = {-1, -1, -1, -1};
constexpr int32_t filled[4] = {whiteFill, halfTransparency, widePen, -1};

// The points follow the corners of `frame` and end where they began. The outline test compares a
// plain rectangle's curve with these bytes, so points, flags and frame have to change together.
Bytes curveRecord(const int32_t (&styles)[4] = filled) {
    TestCurve<5> curve;
    const POINT points[] = {{1000, 2000}, {5000, 2000}, {5000, 4000}, {1000, 4000}, {1000, 2000}};
    const int32_t flags[] = {1, 1, 1, 1, 100};
    std::copy_n(points, 5, curve.point);
    std::copy_n(flags, 5, curve.flag);
    curve.closed = 1;
    return shapeRecord(recordCurve, frame, curve, styles);
}
Bytes rectangleRecord(const int32_t (&styles)[4] = filled) {
    return shapeRecord(recordRectangle, frame, TestRectangle{2, 0.4f}, styles);
}
Bytes ellipseRecord(const int32_t (&styles)[4] = filled) {
    return shapeRecord(recordEllipse, frame, TestEllipse{0.5f, 2, 1}, styles);
}
// A record that is only a header, for the group marks, which have neither frame nor body.
Bytes bare(uint32_t kind) {
    Bytes record(sizeof(tagVNXTRANSPORTHEADER));
    RecordWriter(record.data(), kind, uint32_t(record.size()));
    return record;
}

// `id` is a reference, so it has to name one of the class id constants and not a temporary. `size`
// is the expected length of the whole record; a test that doesn't compare it passes 0.
struct Case {
    const CLSID& id;
    Bytes record;
    size_t size;
};
// The sizes are written as numbers so that a changed layout is noticed. A node takes 12 bytes, 8
// for the point and 4 for its flag: the curve's five nodes make 100 + 32 + 60 = 192, the star's
// three make 116 + 36 = 152.
std::vector<Case> everyClass() {
    return {{CLSID_VnxRectangle, rectangleRecord(), 108},
            {CLSID_VnxEllipse, ellipseRecord(), 112},
            {CLSID_VnxCurve, curveRecord(), 100 + 32 + 12 * 5},
            {CLSID_VnxStar, shapeRecord(recordStar, frame, TestStar(), filled), 116 + 12 * 3},
            {CLSID_VnxGroupBegin, bare(recordGroupBegin), 28},
            {CLSID_VnxGroupEnd, bare(recordContainerEnd), 28}};
}

struct Shapes : testing::Test {
    // Made anew for each test, so styles that one test adds can't be seen by another.
    Holder<StylesOnly> document = Holder<StylesOnly>::take(new StylesOnly);
    // Uses EXPECT because the ASSERT macros return without a value and so don't compile in a
    // function that returns an object.
    Holder<IVnxDrawObject> make(const CLSID& id, const Bytes& record) {
        auto object = newObject(id, *document);
        EXPECT_EQ(object->WriteData(headerOf(record)), S_OK);
        return object;
    }
};

TEST_F(Shapes, GiveTheRecordThatTheyWereMadeFrom) {
    for (const Case& c : everyClass()) {
        const auto object = make(c.id, c.record);
        EXPECT_EQ(c.record.size(), c.size);
        EXPECT_EQ(recordOf(*object), c.record);
        // The second round shows that a record given by an object can itself be loaded, without a
        // change.
        EXPECT_EQ(recordOf(*make(c.id, recordOf(*object))), c.record);
    }
}

TEST_F(Shapes, RefuseDamagedRecordsAndStayAsTheyWere) {
    for (const Case& c : everyClass()) {
        const auto object = make(c.id, c.record);
        // Tries each length from the bare header to one byte less than the full record, for a
        // rectangle 28 to 107. For the group marks the loop doesn't run, since their record is
        // just the header.
        for (uint32_t size = sizeof(tagVNXTRANSPORTHEADER); size < c.record.size(); ++size) {
            Bytes shorter = c.record;
            // The size at the start of the record is set to the shortened length, so the object
            // has to notice the missing content and not a size that contradicts the buffer.
            memcpy(shorter.data(), &size, sizeof size);
            shorter.resize(size);
            EXPECT_NE(object->WriteData(headerOf(shorter)), S_OK) << size;
        }
        Bytes other = c.record;
        other[4] = 1;
        EXPECT_NE(object->WriteData(headerOf(other)), S_OK);
        // The same object has seen all the failed loads above, so a single one that changed it
        // would show here.
        EXPECT_EQ(recordOf(*object), c.record);
    }
    // The first two bodies are wrong in their first value, the others in their second. NAN needs
    // its own case because each ordered comparison with it is false, so a check like `x < 0 || x >
    // 1` would let it pass.
    const TestRectangle wrong[] = {{0, 0}, {5, 0}, {1, -1}, {1, 1.5f}, {1, NAN}};
    for (const TestRectangle& body : wrong)
        EXPECT_NE(newObject(CLSID_VnxRectangle, *document)
                      ->WriteData(headerOf(shapeRecord(recordRectangle, frame, body, none))),
                  S_OK);
}

TEST_F(Shapes, GiveTheirOutlineAsACurve) {
    const auto rectangle = make(CLSID_VnxRectangle, shapeRecord(recordRectangle, frame, TestRectangle(), filled));
    EXPECT_EQ(recordOf(*rectangle, recordCurve), curveRecord());
    // Turns the ellipse's outline into a curve object. Equal bounds including the pen show that
    // both the shape and the pen style came along.
    const auto curve = make(CLSID_VnxCurve, recordOf(*make(CLSID_VnxEllipse, ellipseRecord()), recordCurve));
    RECT bounds, expected;
    curve->GetBounds(&bounds, IVnxDrawObject::withPen);
    make(CLSID_VnxEllipse, ellipseRecord())->GetBounds(&expected, IVnxDrawObject::withPen);
    EXPECT_EQ(bounds, expected);
    // S_FALSE is a plain "no" and not an error: a group mark has no outline to give.
    EXPECT_EQ(make(CLSID_VnxGroupBegin, bare(recordGroupBegin))->CanGiveRecord(recordCurve, 0), S_FALSE);

    // Without styles the record contains only the shape. Loading it keeps the object's styles.
    const Bytes shape = recordOf(*rectangle, recordCurve, IVnxDrawObject::withoutStyles);
    // The styles account for 32 bytes, so 192 become 160.
    EXPECT_EQ(shape.size(), curveRecord().size() - 32);
    // Starts without styles and then gets a black fill. The shape comes from a rectangle with a
    // white fill, so black can only remain if loading leaves the styles alone.
    const auto other = make(CLSID_VnxCurve, curveRecord(none));
    other->SetStyle(fillRole, blackFill);
    EXPECT_EQ(other->WriteData(headerOf(shape)), S_OK);
    EXPECT_EQ(other->GetStyle(fillRole), blackFill);
}

TEST_F(Shapes, StarsHaveTheirFirstCornerBetweenTheSecondAndTheThirdOfTheFrame) {
    struct Simple {
        int32_t isPolygon, corners;
        float inner;
    };
    // The second corner is (9000, -9000) and the third (-9000, -9000), so the first corner of the
    // star is expected in the middle between them, at (0, -9000).
    const POINT around[4] = {{9000, 9000}, {9000, -9000}, {-9000, -9000}, {-9000, 9000}};
    // The outline repeats its first point at the end. A polygon has one point per corner, 6 + 1 =
    // 7; a star has an inner point after each outer one, 5 * 2 + 1 = 11.
    const struct {
        Simple body;
        int points;
    } cases[] = {{{1, 6, 0}, 7}, {{0, 5, 0.3f}, 11}};
    for (const auto& c : cases) {
        const auto star = make(CLSID_VnxStar, shapeRecord(recordSimpleStar, around, c.body, none));
        std::vector<StyledShape> shapes;
        ASSERT_EQ(star->GetShapes(&shapes), S_OK);
        const tagMEGAPLINE& line = shapes[0].outline->lines[0];
        EXPECT_EQ(line.count, c.points);
        // The tolerance of 3 units leaves room for rounding to whole coordinates.
        EXPECT_NEAR(line.points[0].x, 0, 3);
        EXPECT_NEAR(line.points[0].y, -9000, 3);
        // Compared with the object's own record, not with the source: a star writes the general
        // form with its nodes even if it was loaded from the simple one.
        EXPECT_EQ(recordOf(*make(CLSID_VnxStar, recordOf(*star))), recordOf(*star));
    }
    // No corners, more corners than a star may have, and an inner radius that isn't a number.
    for (const Simple& body : {Simple{1, 0, 0}, Simple{1, 1 << 30, 0}, Simple{0, 5, NAN}})
        EXPECT_NE(
            newObject(CLSID_VnxStar, *document)->WriteData(headerOf(shapeRecord(recordSimpleStar, around, body, none))),
            S_OK);
}

TEST_F(Shapes, TakeUpWhatTheirPenAndShadowCover) {
    tagVNXSHADOWSTYLEDATA shadow;
    shadow.x.units = 300;
    shadow.y.units = -700;
    int32_t falling = -1, relative = -1;
    document->styles->AddStyle(makeStyle(CLSID_VnxShadowStyle, &shadow, sizeof shadow).get(), &falling);
    // `units` and `part` share their memory, so with this flag both offsets have to be written
    // again as fractions.
    shadow.type |= tagVNXSHADOWSTYLEDATA::relative;
    shadow.x.part = 0.5f;
    shadow.y.part = 2;
    document->styles->AddStyle(makeStyle(CLSID_VnxShadowStyle, &shadow, sizeof shadow).get(), &relative);

    // Repeats the frame and the values of ellipseRecord(), so that the bounds can be computed
    // without the object. The two have to be changed together.
    const OutlineHolder outline(CreateMegaPPLineAsCircle(&frame[0], &frame[1], &frame[2], &frame[3], 0.5f, 2, 1));
    const PenPack pen(document->styles.get(), widePen);
    RECT own, stroke;
    GetMPPLineBounds(outline.get(), pen.get(), &own, &stroke);

    const auto ellipse = make(CLSID_VnxEllipse, ellipseRecord());
    auto bounds = [&](int extent) {
        RECT box;
        EXPECT_EQ(ellipse->GetBounds(&box, extent), S_OK);
        return box;
    };
    EXPECT_EQ(bounds(IVnxDrawObject::ownExtent), own);
    EXPECT_EQ(bounds(IVnxDrawObject::withPen), stroke);
    // Without a shadow style the extent with shadow is that of the pen.
    EXPECT_EQ(bounds(IVnxDrawObject::withShadow), stroke);
    ellipse->SetStyle(shadowRole, falling);
    // The box covers the stroke and its shifted copy, so it grows only towards the shadow: 300 to
    // the right and 700 to the top, while left and bottom stay.
    EXPECT_EQ(bounds(IVnxDrawObject::withShadow),
              (RECT{stroke.left, stroke.top - 700, stroke.right + 300, stroke.bottom}));
    // Fractions are taken from the object's own size without the pen: half its width to the right,
    // twice its height downwards.
    ellipse->SetStyle(shadowRole, relative);
    EXPECT_EQ(bounds(IVnxDrawObject::withShadow),
              (RECT{stroke.left, stroke.top, stroke.right + own.width() / 2, stroke.bottom + own.height() * 2}));
    ellipse->SetStyle(penRole, -1);
    EXPECT_EQ(bounds(IVnxDrawObject::withPen), own);
}

// Coordinates are limited, since tools add and subtract them without checks.
TEST_F(Shapes, LieWhereTheirMeasuresFitIntoNumbers) {
    // The full range is 2^32 - 1 wide, which a 32-bit width can't hold. The bounds therefore have
    // to be cut to the reach, whose width still fits.
    constexpr int32_t low = INT32_MIN, high = INT32_MAX;
    constexpr POINT corners[4] = {{low, low}, {high, low}, {high, high}, {low, high}};
    TestCurve<4> curve;
    std::copy_n(corners, 4, curve.point);
    std::ranges::fill(curve.flag, 1);
    const Case cases[] = {{CLSID_VnxRectangle, shapeRecord(recordRectangle, corners, TestRectangle(), filled), 0},
                          {CLSID_VnxEllipse, shapeRecord(recordEllipse, corners, TestEllipse(), filled), 0},
                          {CLSID_VnxCurve, shapeRecord(recordCurve, corners, curve, filled), 0}};
    for (const Case& c : cases) {
        RECT box;
        ASSERT_EQ(make(c.id, c.record)->GetBounds(&box, IVnxDrawObject::ownExtent), S_OK);
        EXPECT_EQ(box, withinReach({low, low, high, high}));
        EXPECT_EQ(box.width(), 2 * farthestPlace);
    }
}

TEST_F(Shapes, AreHitWhereTheyAreSeen) {
    // With `whole` the inside counts even without a fill.
    constexpr int mode = IVnxDrawObject::visibleParts, whole = IVnxDrawObject::wholeArea;
    constexpr int32_t onlyPen[4] = {-1, -1, widePen, -1};
    struct Hit {
        const int32_t (&styles)[4];
        POINT at;
        int tolerance, mode;
        intptr_t expected;
    };
    const Hit hits[] = {
        {filled, {3000, 3000}, 10, mode, IVnxDrawObject::hitInside},
        {none, {3000, 3000}, 10, mode, 0},
        {none, {3000, 3000}, 10, whole, IVnxDrawObject::hitInside},
        {none, {3000, 1995}, 10, mode, IVnxDrawObject::hitOutline}, // without a fill only the outline can be hit
        {none, {3000, 1900}, 10, mode, 0},
        {onlyPen, {3000, 1600}, 10, mode, IVnxDrawObject::hitOutline}, // half the pen's width outside of the outline
        {onlyPen, {3000, 1400}, 10, mode, 0},
        {filled, {9000, 3000}, 10, whole, 0},
    };
    // Both classes have the same outline here, so the same points have to give the same answers.
    for (const CLSID* id : {&CLSID_VnxRectangle, &CLSID_VnxCurve})
        for (const Hit& hit : hits) {
            const auto object =
                make(*id, *id == CLSID_VnxCurve ? curveRecord(hit.styles)
                                                : shapeRecord(recordRectangle, frame, TestRectangle(), hit.styles));
            intptr_t detail = 0;
            // A miss is S_FALSE and leaves `detail` at 0. The top edge lies at y = 2000: 1995 is 5
            // away and within the tolerance of 10, 1900 is not. The pen is 1000 wide and reaches
            // 500 outwards, so 1600 is on it and 1400 isn't.
            EXPECT_EQ(object->HitTest(&hit.at, hit.tolerance, hit.mode, &detail), hit.expected ? S_OK : S_FALSE);
            EXPECT_EQ(detail, hit.expected) << hit.at.x << "," << hit.at.y;
        }
}

TEST_F(Shapes, ComeBackFromAnyFrame) {
    // A frame without width. An object that scaled its points from frame to frame would lose their
    // x positions here and couldn't return.
    const POINT flat[4] = {{0, 0}, {0, 0}, {0, 900}, {0, 900}};
    const POINT turned[4] = {{0, 1000}, {1000, 0}, {3000, 2000}, {2000, 3000}};
    for (const Case& c : everyClass()) {
        if (c.size == sizeof(tagVNXTRANSPORTHEADER)) continue;
        const auto object = make(c.id, c.record);
        POINT old[4], now[4];
        ASSERT_EQ(object->GetFrame(old), S_OK);
        // The old frame comes last, so the record can be compared with the first one afterwards.
        // The cast gives the list a single element type, since `old` isn't const.
        for (const POINT* next : {flat, turned, static_cast<const POINT*>(old)}) {
            object->SetFrame(next);
            object->GetFrame(now);
            EXPECT_TRUE(std::equal(now, now + 4, next));
        }
        EXPECT_EQ(recordOf(*object), c.record);
    }
}

TEST_F(Shapes, AreTransformedWithTheirFrame) {
    tagTRANSFORMMATRIX2D move;
    mtMakeOffsetMatrix(&move, nullptr, 100, -50);
    for (const Case& c : everyClass()) {
        const auto object = make(c.id, c.record);
        RECT before, after;
        // Group marks have no bounds and are skipped.
        if (object->GetBounds(&before, IVnxDrawObject::ownExtent) != S_OK) continue;
        EXPECT_EQ(object->Transform(&move), S_OK);
        object->GetBounds(&after, IVnxDrawObject::ownExtent);
        EXPECT_EQ(after, (RECT{before.left + 100, before.top - 50, before.right + 100, before.bottom - 50}));
        POINT corners[4];
        object->GetFrame(corners);
        // The third corner of the frame, (5000, 4000), moved by (100, -50).
        EXPECT_EQ(corners[2], (POINT{5100, 3950}));
    }
}

TEST_F(Shapes, TakeColoursAndStylesFromRecords) {
    struct Color {
        uint32_t target;
        tagCOLORDATALITE color;
    };
    const auto object = make(CLSID_VnxRectangle, rectangleRecord());
    auto apply = [&](const Color& change) {
        Bytes record(sizeof(tagVNXTRANSPORTHEADER) + sizeof change);
        RecordWriter(record.data(), recordApplyColor, uint32_t(record.size())).put(28, change);
        return object->WriteData(headerOf(record));
    };
    // Returns 64 bits so that -1 for "no colour" differs from each 32-bit colour value.
    auto colorOf = [&](StyleRole role) {
        tagCOLORDATALITE color;
        return object->GetColor(role, &color) == S_OK ? int64_t(color.color) : -1;
    };
    EXPECT_EQ(apply({2, {0, 0x1122FF, 0}}), S_OK);
    EXPECT_EQ(apply({1, {0, 0x334455, 0}}), S_OK);
    EXPECT_EQ(colorOf(fillRole), 0x1122FF);
    EXPECT_EQ(colorOf(penRole), 0x334455);
    const PenPack pen(document->styles.get(), object->GetStyle(penRole));
    EXPECT_EQ(pen.get()->pen->width, 1000) << "only its colour changes";
    // This target with an empty colour takes the fill away, after which the object has no fill
    // colour to give.
    EXPECT_EQ(apply({0x102, {}}), S_OK);
    EXPECT_EQ(colorOf(fillRole), -1);

    Bytes record(sizeof(tagVNXTRANSPORTHEADER) + 2 * referenceSize);
    RecordWriter writer(record.data(), recordApplyStyles, uint32_t(record.size()));
    // The record is accepted although the table has no style 4711: the fill is still applied and
    // the pen becomes none.
    putReferences(writer, sizeof(tagVNXTRANSPORTHEADER),
                  std::vector<StyleReference>{{blackFill, fillRole}, {4711, penRole}});
    EXPECT_EQ(object->WriteData(headerOf(record)), S_OK);
    EXPECT_EQ(colorOf(fillRole), 0);
    EXPECT_EQ(object->GetStyle(penRole), -1) << "an unknown style is none";
}
} // namespace
