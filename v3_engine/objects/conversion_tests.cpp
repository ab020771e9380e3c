// Converted pages are compared with pictures that another program painted from the same pages in SVG. The records of
// the conversion are checked too.
#include <cstdlib>

#include <gtest/gtest.h>

#include "drawing/geometry/dashes.h"
#include "drawing/geometry/shapes.h"
#include "drawing/objects/style_data.h"
#include "platform/base/file.h"
#include "v3_engine/conversion/test_conversion.h"
#include "v3_engine/objects/ellipse.h"

namespace {
TEST_F(Conversion, pagesLookAsBefore) {
    const DrawingLibrary::Call library;
    for (const char* name : {"shapes", "groups", "embedded", "texts", "table"}) {
        const auto old = loadOldDrawing(name);
        const auto file = readFile("v3_engine/objects/fixtures/" + std::string(name) + ".png");
        // The wanted picture also sets the size to paint, so nothing can be compared without it
        // and the test ends here.
        ASSERT_TRUE(file);
        const Pixels wanted = readPng(*file);
        const auto document = convert(*old->GetData(), *library.operator->());
        const Pixels painted = paint(*document, {wanted->width, wanted->height});
        EXPECT_LT(differentPart(*painted, *wanted), 0.004) << name;
    }
}

// Styles are numbered from 100 in the order of their records, so an id minus 100 is the index of
// its record in the listener. A look that needs no style gives -1 and sends nothing.
TEST_F(Conversion, looksBecomeStylesThatAreSentOnce) {
    const DrawingLibrary::Call library;
    const auto listener = Holder<RecordListener>::take(new RecordListener);
    V3Conversion conversion(*listener, nullptr);
    CV3Pen pen;
    EXPECT_EQ(conversion.SendPen(pen), -1);
    pen.style = 2;
    pen.startArrow = 101;
    pen.endArrow = 5;
    // The start arrow becomes record 0 with id 100 and the end arrow record 1 with id 101, which
    // leaves 102 for the pen.
    EXPECT_EQ(conversion.SendPen(pen), 102); // after both arrows
    // An equal pen gets its earlier id back, and the count of three records below shows that
    // nothing was sent again.
    EXPECT_EQ(conversion.SendPen(pen), 102);
    ASSERT_EQ(listener->records.size(), 3);
    constexpr size_t start = sizeof(tagVNXTRANSPORTHEADER);
    const auto data = listener->read<tagVNXPENSTYLEDATA>(2, start);
    EXPECT_EQ(data.dash[0], 0x80000007);
    EXPECT_EQ(data.dash[1], 0x18C80000);
    // The pen refers to its arrows by id, the start first and the end second.
    EXPECT_EQ(referenceAt(listener->at(2), 0).id, 100);
    EXPECT_EQ(referenceAt(listener->at(2), 1).id, 101);

    // The dashes grow with the pen up to a limit. The runs of the three widths add up to 14, 28
    // and 42; the next step of the same pattern, 16, 16, 8 and 16, would need 56.
    pen.style = 3;
    for (const auto& [width, runs] : {std::pair(400, std::vector{4, 4, 2, 4}),
                                      {600, {8, 8, 4, 8}},
                                      {5000, {12, 12, 6, 12}}}) { // 50 bits have no room for more
        pen.width = width;
        conversion.SendPen(pen);
        // The pen just sent is the last record, whatever was sent before it.
        const auto dashed = listener->read<tagVNXPENSTYLEDATA>(listener->records.size() - 1, start);
        std::vector<int> found(maximumDashes);
        // The function fills the buffer and returns the number of runs. The buffer therefore
        // starts at the greatest length and is cut afterwards.
        found.resize(size_t(CreatePatternArray(&dashed, found.data())));
        EXPECT_EQ(found, runs) << width;
    }
    // The next record will get this id, since ids follow the number of records.
    const int32_t sent = 100 + int32_t(listener->records.size());

    CV3Shadow shadow;
    EXPECT_EQ(conversion.SendShadow(shadow), -1);
    shadow.type = CV3Shadow::tinted;
    shadow.kind = CV3Shadow::percent;
    shadow.offsetX = 10;
    EXPECT_EQ(conversion.SendShadow(shadow), sent);
    const auto sentShadow = listener->read<tagVNXSHADOWSTYLEDATA>(size_t(sent - 100), start);
    EXPECT_EQ(sentShadow.type, 0x12);
    // An offset of 10 percent is sent as the fraction 0.1.
    EXPECT_FLOAT_EQ(sentShadow.x.part, 0.1f);
}

// Old angles are independent of the frame's rotation, those of the drawing library are relative to the frame.
TEST_F(Conversion, arcsInTurnedFramesKeepTheirEnds) {
    const DrawingLibrary::Call library;
    const auto listener = Holder<RecordListener>::take(new RecordListener);
    V3Conversion conversion(*listener, nullptr);
    CV3Ellipse ellipse;
    ellipse.SetCorners({POINT{0, 0}, {20000, 0}, {20000, 8000}, {0, 8000}}, nullptr);
    // The arc must be open and its angles must differ, or it would have no line ends and the
    // arrows would not be exchanged.
    ellipse.SetArc({20, 130, false}, nullptr);
    ellipse.Rotate({0, 0}, 40, nullptr);
    CV3Pen pen;
    pen.style = 0;
    pen.startArrow = 101;
    pen.endArrow = 105;
    ellipse.SetPen(pen, nullptr);
    EXPECT_TRUE(ellipse.ConvertToTransport(conversion));
    // Records 0 and 1 are the arrows, 2 is the pen that refers to them, and 3 is the ellipse.
    ASSERT_EQ(listener->records.size(), 4);
    const auto insetOf = [&](uint32_t arrow) { // the start's is twice that of the end, since the ends are exchanged
        return listener->read<float>(size_t(referenceAt(listener->at(2), arrow).id - 100),
                                     sizeof(tagVNXTRANSPORTHEADER));
    };
    EXPECT_FLOAT_EQ(insetOf(0), 2 * insetOf(1));
    const auto record = listener->read<ObjectRecordHead>(3, 0);
    const auto body = listener->read<EllipseBody>(3, sizeof record);
    const ObjectFrame& f = record.frame;
    // The drawing library builds the outline from the frame and the angles that were sent, so the
    // comparison covers what it will really draw.
    const OutlineHolder outline(CreateMegaPPLineAsCircle(&f[0], &f[1], &f[2], &f[3], body.start, body.end, body.open));
    const auto path = ellipse.GetPath(); // in the opposite direction
    const tagMEGAPLINE& line = outline->lines[0];
    // Rounding shifts an end by up to half a degree, which is about 87 units at the longer radius
    // of 10000.
    constexpr double tolerance = 200; // document units, since angles are whole degrees
    EXPECT_NEAR(line.points[0].x, path.back().x, tolerance);
    EXPECT_NEAR(line.points[0].y, path.back().y, tolerance);
    EXPECT_NEAR(line.points[line.count - 1].x, path.front().x, tolerance);
    EXPECT_NEAR(line.points[line.count - 1].y, path.front().y, tolerance);
}

// The group is sent in place of its upper member, which is on the upper layer. With option 150 its members are sent
// without it.
TEST_F(Conversion, groupsHoldTheirMembers) {
    const DrawingLibrary::Call library;
    const auto old = loadOldDrawing("groups");
    for (const bool ungroups : {false, true}) {
        const auto listener = Holder<RecordListener>::take(new RecordListener);
        V3Conversion conversion(*listener, nullptr);
        conversion.ungroups = ungroups;
        send(*old->GetData(), conversion);
        auto types = listener->types();
        // Drops the records with lower type numbers, so that the lists below hold just the objects
        // and the marks around them.
        std::erase_if(types, [](uint32_t type) { return type < recordRectangle; });
        const std::vector<uint32_t> together = {recordCurve,     recordBlendBegin,   recordRectangle,  recordCurve,
                                                recordRectangle, recordContainerEnd, recordGroupBegin, recordRectangle,
                                                recordRectangle, recordContainerEnd};
        // Apart, the lower member stands first, at its own place on the page. Together, it moves
        // behind the blend into the group, whose two marks make ten records out of eight. Blends
        // and groups close with the same mark.
        const std::vector<uint32_t> apart = {recordRectangle, recordCurve,     recordBlendBegin,   recordRectangle,
                                             recordCurve,     recordRectangle, recordContainerEnd, recordRectangle};
        EXPECT_EQ(types, ungroups ? apart : together);
    }
}
} // namespace
