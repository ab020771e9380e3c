// Tests for painting pages into bitmaps at every quality. Pixels outside of the objects mustn't change.
#include <gtest/gtest.h>

#include "common/drawing/layers.h"
#include "drawing/document/grouping.h"
#include "drawing/geometry/conversions.h"
#include "drawing/painting/canvas.h"
#include "drawing/painting/draw_context.h"
#include "drawing/painting/mapper.h"
#include "drawing/painting/outline_output.h"
#include "drawing/render/test_sheet.h"
#include "imaging/core/owned_image.h"
#include "platform/desktop/memory_host.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/metafiles/metafile.h"
#include "platform/graphics/text.h"

namespace {
// Draws shapes, letters and pictures into a small canvas and compares single pixels with the
// colours that they should have. Many tests add objects to the sheet of the fixture, paint it and
// read the canvas back with pixel(); objects pile up on the sheet, so later ones lie over earlier
// ones. Some go around the sheet and draw with a context of their own, others play a recorded
// metafile. Colours have red in their lowest byte, as in GDI.
constexpr uint32_t white = 0xFFFFFF, red = 0x0000FF, blue = 0xFF0000;

// Paints an area of 100 x 100 pixels, with 1000 units per pixel.
class Painting : public testing::Test {
protected:
    // Counts from the corner of the page, which needn't be at 0. at(20, 20, 60, 50) is 40,000 x
    // 30,000 units large, and negative numbers reach beyond the left or upper edge.
    RECT at(int left, int top, int right, int bottom) const {
        const RECT& page = *sheet.data().GetPageRect();
        return {page.left + left * 1000, page.top + top * 1000, page.left + right * 1000, page.top + bottom * 1000};
    }
    // 100,000 units land on 100 pixels, so the numbers given to at() are also those for pixel().
    // The paper covers what an earlier call left on the canvas.
    HRESULT paint(int quality, bool onlySelected = false) {
        const tagCOLORDATALITE paper = {0, white, 0};
        return sheet.document->DrawPage(canvas.dc(), {0, 0, 100, 100},
                                        {.source = at(0, 0, 100, 100),
                                         .device = {.quality = quality},
                                         .background = &paper,
                                         .onlySelected = onlySelected});
    }
    uint32_t pixel(int x, int y) const { return GetPixel(canvas.dc(), x, y); }

    TestSheet sheet;
    const Canvas canvas{100, 100};
};

TEST_F(Painting, ShapesStandWhereTheyShouldAtEveryQuality) {
    tagVNXPENSTYLEDATA thick;
    // 4 pixels, half of them on either side of the edge: the left line covers 18 to 22, so 19 is
    // blue and 15 stays white.
    thick.width = 4000;
    thick.color.color = blue;
    sheet.rectangle(at(20, 20, 60, 50), {sheet.solid(red), sheet.pen(thick)});
    for (const int quality : {2, 3, 4, 5, 6}) {
        SCOPED_TRACE(quality);
        ASSERT_EQ(paint(quality), S_OK);
        EXPECT_EQ(pixel(40, 35), red);
        EXPECT_EQ(pixel(15, 35), white);
        EXPECT_EQ(pixel(90, 90), white);
        if (quality == 2) continue; // this quality draws only hairlines
        EXPECT_EQ(pixel(19, 35), blue);
        EXPECT_EQ(pixel(59, 35), blue);
        EXPECT_EQ(pixel(40, 51), blue);
    }
    // The right edge lies at -10 and the pen reaches 20 pixels to both sides, up to x = 10. The
    // pixel at 5 shows whether objects are chosen by their painted extent rather than by their
    // frame.
    thick.width = 40'000; // from outside of the visible area
    thick.miterLimit = 1 << 30;
    sheet.rectangle(at(-30, 70, -10, 95), {-1, sheet.pen(thick)});
    ASSERT_EQ(paint(DrawDevice::normal), S_OK);
    EXPECT_EQ(pixel(5, 90), blue);
    ASSERT_EQ(paint(1), S_OK); // quality 1 draws only outlines
    EXPECT_EQ(pixel(40, 35), white);
    EXPECT_EQ(pixel(20, 35), 0u);
}

// Pages are painted in bands, and the outlines of a long text would be converted for each of them.
TEST_F(Painting, OnlyLettersNearTheVisibleAreaNeedOutlines) {
    Holder<IVnxMapper> mapper;
    Holder<IVnxDrawContext> context;
    const tagTRANSFORMMATRIX2D same;
    // DrawLetters answers S_FALSE when outlines are needed, and S_OK when it is done with a line,
    // here because that is too far from rows 40 to 60.
    const RECT band = {0, 40, 100, 60};
    ASSERT_EQ(KmfCreateMapper(mapper.out(), &same), S_OK);
    ASSERT_EQ(KmfCreateDrawContext(context.out(), canvas.dc(), mapper.get(), &band, nullptr), S_OK);
    const LOGFONT font;
    const int advances[] = {10, 10, 10};
    tagVNXFILLSTYLEDATA black;
    black.kind = tagVNXFILLSTYLEDATA::solid;
    const tagFillStylePack fill = {&black};
    // What counts as near grows with the letters. Those of 10 pixels need outlines at 20 and 95,
    // at most 35 pixels from the band, but not at -10 or 110, which are 50 away. Letters of 40
    // pixels make 110 near again, and three advances of 10 upwards lead from 110 to 80.
    const struct {
        POINT start, along, down; // the last two are relative to the first
        HRESULT expected;
    } lines[] = {
        {{10, 50}, {10, 0}, {0, 10}, S_FALSE},  {{10, 20}, {10, 0}, {0, 10}, S_FALSE},
        {{10, -10}, {10, 0}, {0, 10}, S_OK},    {{10, 95}, {10, 0}, {0, 10}, S_FALSE},
        {{10, 110}, {10, 0}, {0, 10}, S_OK},    {{10, 110}, {0, -10}, {10, 0}, S_FALSE}, // upwards, into the band
        {{10, 110}, {40, 0}, {0, 40}, S_FALSE},                                          // larger letters
    };
    for (const auto& [start, along, down, expected] : lines) {
        const LetterLine line = {"abc", &font, advances, 10, start, moved(start, along), moved(start, down)};
        EXPECT_EQ(context->DrawLetters(&line, &fill, nullptr), expected) << start.y << ", " << along.x;
    }
}

TEST_F(Painting, GradientsRunFromStopToStopWithinTheShapeOnly) {
    const std::vector<tagFILLSTOP> stops = {{{0, red, 0}, 0}, {{0, blue, 0}, 1}};
    struct Case {
        int32_t kind;
        float degrees;
        POINT first, last; // points whose colours are close to those of the stops
    };
    using Fill = tagVNXFILLSTYLEDATA;
    // The points also fix the directions: 0 degrees runs to the right, 90 degrees upwards, and a
    // radial gradient goes from the corners to the centre. At x = 1 a linear gradient has changed
    // by about 3 of 255, well within the tolerance of 20.
    const Case cases[] = {{Fill::linear, 0, {1, 50}, {98, 50}}, {Fill::linear, 90, {50, 98}, {50, 1}},
                          {Fill::radial, 0, {2, 2}, {50, 50}},  {Fill::conic, 0, {10, 50}, {90, 50}},
                          {Fill::cross, 0, {2, 2}, {50, 90}},   {Fill::square, 0, {50, 1}, {50, 50}},
                          {Fill::wave, 0, {50, 1}, {50, 50}}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.kind);
        const TestSheet::Look look = {sheet.gradient({c.kind, stops, c.degrees})};
        // Rectangles of earlier cases stay on the sheet, but this one covers them completely.
        sheet.rectangle(at(0, 0, 100, 100), look);
        ASSERT_EQ(paint(4), S_OK);
        auto isNear = [&](POINT place, uint32_t color) {
            const uint32_t found = pixel(place.x, place.y);
            EXPECT_NEAR(GetRValue(found), GetRValue(color), 20);
            EXPECT_NEAR(GetBValue(found), GetBValue(color), 20);
        };
        isNear(c.first, red);
        isNear(c.last, blue);
    }
    // Gradients must not draw outside of their shape, nor change the clip of the device.
    sheet.rectangle(at(0, 0, 100, 100), {sheet.solid(white)});
    // The pixel at 22, 22 is inside the frame of this ellipse but almost 40 pixels from its
    // centre, beyond the radius of 30, so a gradient that fills the frame would show there.
    sheet.ellipse(at(20, 20, 80, 80), {sheet.gradient({Fill::linear, stops})});
    const HRGN clip = CreateRectRgn(0, 0, 50, 100), after = CreateRectRgn(0, 0, 0, 0);
    FillSolidRect(canvas.dc(), {0, 0, 100, 100}, white);
    SelectClipRgn(canvas.dc(), clip);
    paint(4);
    EXPECT_EQ(GetClipRgn(canvas.dc(), after), 1);
    EXPECT_TRUE(EqualRgn(clip, after));
    // GetPixel fails outside of the clip region, and 70, 50 lies to the right of it, so the clip
    // must go before the pixels are read.
    SelectClipRgn(canvas.dc(), nullptr);
    EXPECT_EQ(pixel(22, 22), white);
    EXPECT_NE(pixel(30, 50), white);
    EXPECT_EQ(pixel(70, 50), white) << "what lies outside of the clip stays";
    DeleteObject(clip);
    DeleteObject(after);
}

TEST_F(Painting, TransparentShapesShowWhatLiesUnderThem) {
    sheet.rectangle(at(0, 0, 100, 50), {sheet.solid(0)});
    sheet.rectangle(at(20, 20, 80, 80), {sheet.solid(red), -1, -1, halfTransparency});
    // Half of the red over black gives 127 in the red channel at row 40. Over white paper, at row
    // 60, red stays 255 while blue falls to 128.
    for (const int quality : {4, 6}) {
        ASSERT_EQ(paint(quality), S_OK);
        EXPECT_NEAR(GetRValue(pixel(50, 40)), 127, 2);
        EXPECT_NEAR(GetBValue(pixel(50, 60)), 128, 2);
        EXPECT_EQ(GetRValue(pixel(50, 60)), 255);
        EXPECT_EQ(pixel(10, 10), 0u);
    }
}

TEST_F(Painting, PicturesFillShapesAsTilesOrStretched) {
    const OwnedImage image(KBLCreateImage(2, 2, 24)); // red on the left, blue on the right
    for (int y = 0; y < 2; ++y) {
        uint8_t* row = KBLGetBits(image.get()) + y * KBLGetScanBytes(image.get());
        // Pixels are stored as blue, green, red: byte 2 is the red of the left pixel and byte 3
        // the blue of the right one. The other bytes are expected to be 0 in a new image.
        row[2] = row[3] = 255;
    }
    const auto mapper = Holder<XVnxMapper>::take(new XVnxMapper(1, {}, {}, 0, {}, true));
    const POINT corners[] = {{10, 10}, {50, 10}, {50, 50}, {10, 50}, {10, 10}};
    const FOutlineHolder square(CreateFMegaPPLineFromPoints(corners, int(std::size(corners))));
    const OutlineHolder outline(FMegaPPLineToMegaPPLine(square.get()));
    // Stretched over 40 pixels, the picture is red from 10 to 30 and blue from 30 to 50. Tiles of
    // 20 pixels start again at 30, so red covers 10 to 20 and 30 to 40, and the pixels at 26 and
    // 34 swap their colours.
    for (const bool tiled : {false, true}) {
        tagVNXFILLSTYLEDATA fill;
        fill.kind = tagVNXFILLSTYLEDATA::bitmap;
        fill.tiled = tiled;
        fill.stops = fill.firstStop = 20; // the size of a tile
        const tagFillStylePack pack = {&fill, image.get()};
        FillSolidRect(canvas.dc(), {0, 0, 100, 100}, white);
        Holder<IVnxDrawContext> context;
        ASSERT_EQ(KmfCreateDrawContext(context.out(), canvas.dc(), mapper.get(), nullptr, nullptr), S_OK);
        EXPECT_EQ(context->DrawOutline(outline.get(), &pack, nullptr, nullptr), S_OK);
        EXPECT_EQ(pixel(5, 20), white);
        EXPECT_EQ(pixel(14, 20), red);
        EXPECT_EQ(pixel(26, 20), tiled ? blue : red);
        EXPECT_EQ(pixel(34, 20), tiled ? red : blue);
        EXPECT_EQ(pixel(46, 20), blue);
        EXPECT_EQ(pixel(55, 20), white);
    }
}

TEST_F(Painting, BlendsShowTheStepsBetweenTheirEnds) {
    std::vector<tagOBJECTDATA> members;
    for (const auto& [left, color] : {std::pair(5, red), std::pair(85, blue)}) {
        const auto shape = createObject<IVnxDrawObject>(CLSID_VnxRectangle);
        const RECT r = at(left, 40, left + 10, 60);
        const POINT frame[] = {{r.left, r.top}, {r.right, r.top}, {r.right, r.bottom}, {r.left, r.bottom}};
        shape->Init(sheet.document.get());
        shape->SetFrame(frame);
        shape->SetStyle(fillRole, sheet.solid(color));
        sheet.document->InsertCustomObject(shape.get(), 1, 0, &members.emplace_back());
    }
    tagOBJECTDATA blend;
    ASSERT_EQ(MakeContainer(sheet.document.get(), CLSID_VnxBlendBegin, members, &blend), S_OK);
    // Laid out like the record itself: the header followed by six fields of 4 bytes, which make
    // the 24 in size. header.size counts the whole struct.
    struct {
        tagVNXTRANSPORTHEADER header{.size = sizeof(*this), .type = recordBlendBegin};
        uint32_t size = 24, self = 0, stops = 0, firstStop = 0;
        // The ends have their centres at 10 and 90, so three steps stand 20 pixels apart at 30, 50
        // and 70. They are 10 wide, which leaves 40 white, and the middle one mixes half of red
        // and half of blue.
        int32_t steps = 3;
        float angle = 0;
    } record;
    ASSERT_EQ(blend.object->implementation()->WriteData(&record.header), S_OK);
    for (const int quality : {4, 6}) {
        ASSERT_EQ(paint(quality), S_OK);
        EXPECT_EQ(pixel(10, 50), red);
        EXPECT_EQ(pixel(50, 50), 0x800080u) << "the middle one of three";
        EXPECT_EQ(pixel(40, 50), white);
        EXPECT_EQ(pixel(90, 50), blue);
    }
}

TEST_F(Painting, OnlyVisibleLayersAndSelectedObjectsArePainted) {
    sheet.rectangle(at(10, 10, 40, 40), {sheet.solid(red)});
    sheet.rectangle(at(60, 10, 90, 40), {sheet.solid(blue)});
    constexpr uint32_t onlySelected = 1;
    ASSERT_EQ(paint(4, onlySelected), S_OK);
    EXPECT_EQ(pixel(20, 20), white);
    ASSERT_EQ(paint(4), S_OK);
    EXPECT_EQ(pixel(20, 20), red);
    Holder<IVnxVirtualLayers> layers;
    sheet.document->GetVirtualLayers(layers.out());
    const int visible = IVnxVirtualLayers::visible;
    intptr_t hidden = 0;
    // The first argument asks for writing; the two arrays hold one property and its new value for
    // layer 0.
    layers->AccessLayerProperties(true, 0, &visible, &hidden, 1);
    ASSERT_EQ(paint(4), S_OK);
    EXPECT_EQ(pixel(20, 20), white);
}

TEST_F(Painting, EachPlateShowsItsInk) {
    constexpr uint32_t magenta = 0xFF00FF;
    sheet.rectangle(at(20, 20, 60, 50), {sheet.solid(magenta), -1});
    const tagCOLORDATALITE paper = {0, red, 0}; // these are magenta and yellow
    // A single plate is shown in grey: 0 where its ink is full and white where there is none.
    // Magenta ink takes away green, yellow ink takes away blue. The shape lacks just green, so it
    // is empty on the yellow plate; the red paper lacks both and is black on both plates.
    const struct {
        int32_t plate;
        uint32_t shape, paper;
    } cases[] = {{ColorPlate::all, magenta, red},
                 {ColorPlate::cyan, white, white},
                 {ColorPlate::magenta, 0, 0},
                 {ColorPlate::yellow, white, 0},
                 {ColorPlate::black, white, white}};
    for (const auto& each : cases)
        for (const int32_t quality : {DrawDevice::normal, DrawDevice::smooth}) {
            SCOPED_TRACE(each.plate);
            const DrawRequest request = {.source = at(0, 0, 100, 100),
                                         .device = {.plate = each.plate, .quality = quality},
                                         .background = &paper};
            ASSERT_EQ(sheet.document->DrawPage(canvas.dc(), {0, 0, 100, 100}, request), S_OK);
            EXPECT_EQ(pixel(40, 35), each.shape);
            EXPECT_EQ(pixel(90, 90), each.paper);
        }
}

TEST_F(Painting, LayersOfTheMasterPageLieBetweenThoseOfThePage) {
    Holder<IVnxVirtualLayers> layers;
    sheet.document->GetVirtualLayers(layers.out());
    int upper = 0;
    const int visible = IVnxVirtualLayers::visible;
    intptr_t yes = true;
    ASSERT_EQ(layers->AddLayer(0, &upper, &visible, &yes, 1), S_OK);
    const auto put = [&](int left, uint32_t color, int page, int layer) {
        sheet.rectangle(at(left, 0, 80, 80), {sheet.solid(color)}, page);
        // rectangle() adds to layer 0, so the new object is the last one there and can be found
        // and moved up afterwards.
        tagOBJECTDATA last =
            objectOf(layerOf(pageOf(sheet.data().GetPage(page))->layer(0))->objects()->GetLast())->place();
        if (layer > 0) sheet.document->MoveObjectToLayer(&last, layer);
    };
    constexpr uint32_t green = 0x00FF00, black = 0;
    // Page 0 is the master of page 1. The rectangles share their right edge and start 20 pixels
    // apart, so strips of 20 pixels show the order of painting. If the master were finished before
    // the page, blue would cover green at 50.
    put(0, red, 0, 0);
    put(20, blue, 1, 0);
    put(40, green, 0, upper);
    put(60, black, 1, upper);
    ASSERT_EQ(paint(DrawDevice::normal), S_OK);
    for (const auto& [x, color] : {std::pair(10, red), {30, blue}, {50, green}, {70, black}})
        EXPECT_EQ(pixel(x, 40), color) << x;
}

TEST_F(Painting, MetafilesShowTheSamePicture) {
    memoryHost(); // coordinates in metafiles are rounded depending on the size of the screen
    sheet.fill(6);
    const RECT target = {0, 0, 500, 600};
    const Canvas direct(500, 600), played(500, 600);
    const tagCOLORDATALITE paper = {0, white, 0};
    const DrawRequest request = {.source = sheet.area(), .background = &paper};
    sheet.document->DrawPage(direct.dc(), target, request);

    HENHMETAFILE enhanced = nullptr;
    ASSERT_EQ(sheet.document->GetPageEnhMetafile(&enhanced, request), S_OK);
    METAFILEPICT old;
    ASSERT_EQ(sheet.document->GetPageMetafile(&old, request), S_OK);
    // The extents of an old metafile are in hundredths of a millimetre, ten units of the sheet.
    EXPECT_EQ(old.xExt, TestSheet::size.cx / 10);
    for (const bool isEnhanced : {true, false}) {
        SCOPED_TRACE(isEnhanced);
        FillSolidRect(played.dc(), target, white);
        if (isEnhanced) {
            PlayEnhMetaFile(played.dc(), enhanced, target);
        } else {
            // An old metafile leaves the size of its target to the player, who sets it as the
            // viewport. GDI accepts that in this mode but ignores it in MM_TEXT.
            SetMapMode(played.dc(), MM_ANISOTROPIC);
            SetViewportExtEx(played.dc(), target.right, target.bottom);
            PlayMetaFile(played.dc(), old.hMF);
            SetMapMode(played.dc(), MM_TEXT);
        }
        int different = 0;
        for (int y = 0; y < direct.height; ++y)
            for (int x = 0; x < direct.width; ++x) {
                const uint32_t a = direct.row(y)[x], b = played.row(y)[x];
                for (int shift = 0; shift < 24; shift += 8)
                    if (std::abs(int(a >> shift & 0xFF) - int(b >> shift & 0xFF)) > 40) {
                        ++different;
                        break;
                    }
            }
        // This allows 10,000 of the 300,000 pixels, for edges that are smoothed or rounded
        // differently.
        EXPECT_LT(different, direct.width * direct.height / 30) << "more than edges";
    }
    DeleteEnhMetaFile(enhanced);
    DeleteMetaFile(old.hMF);
}

TEST_F(Painting, MetafilesHoldAreasOfAnySize) {
    const tagCOLORDATALITE paper = {0, red, 0};
    HENHMETAFILE made = nullptr;
    // The width of 2,000,000,000 units still fits into 32 bits, but its double wouldn't. The area
    // is twice as wide as high, like the target.
    ASSERT_EQ(sheet.document->GetPageEnhMetafile(
                  &made, {.source = {-1'000'000'000, 0, 1'000'000'000, 1'000'000'000}, .background = &paper}),
              S_OK);
    FillSolidRect(canvas.dc(), {0, 0, 100, 50}, white);
    PlayEnhMetaFile(canvas.dc(), made, {0, 0, 100, 50});
    EXPECT_EQ(pixel(90, 40), red);
    DeleteEnhMetaFile(made);
}

// Otherwise copying thousands of small shapes would take minutes.
TEST_F(Painting, SmallShapesTakeLittleRoomInMetafiles) {
    tagVNXPENSTYLEDATA wide;
    wide.width = 500;
    const std::vector<tagFILLSTOP> stops = {{{0, red, 0}, 0}, {{0, blue, 0}, 1}};
    // An ellipse of a single pixel with a pen of half a pixel: its gradient could be recorded in
    // many steps that nobody would see.
    sheet.ellipse(at(50, 50, 51, 51), {sheet.gradient({tagVNXFILLSTYLEDATA::radial, stops}), sheet.pen(wide)});
    METAFILEPICT made;
    ASSERT_EQ(sheet.document->GetPageMetafile(&made, {.source = at(0, 0, 100, 100)}), S_OK);
    EXPECT_LT(GetMetaFileBitsEx(made.hMF).size(), 8000u);
    DeleteMetaFile(made.hMF);
}

TEST(OutlineOutput, ClosedPolylinesComeFirst) {
    // count serves as a name tag: polyline i has i + 1 points, so its old index can be read off
    // after the array was rearranged. The points themselves aren't set.
    tagMEGAPLINE lines[5];
    for (int i = 0; i < 5; ++i)
        lines[i].count = i + 1;
    for (const int closed : {1, 3, 4})
        lines[closed].closed = 1;
    tagMEGAPPLINE outline = {lines, 5};
    const ClosedAndOpen parts(&outline);
    EXPECT_EQ(parts.closed.count, 3);
    std::vector<int> order;
    for (const tagMEGAPLINE& line : outline)
        order.push_back(line.count - 1);
    // Swaps from both ends give this order, 0 with 4 and then 2 with 3. The order within the two
    // groups isn't kept.
    EXPECT_EQ(order, (std::vector{4, 1, 3, 2, 0}));
}
} // namespace
