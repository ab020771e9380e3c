// The drawing library must show converted objects as this engine paints them.
#include "platform/graphics/metafiles/metafile.h"
#include "v3_engine/conversion/test_conversion.h"
#include "v3_engine/objects/ellipse.h"
#include "v3_engine/objects/group.h"
#include "v3_engine/objects/metafile.h"
#include "v3_engine/objects/polyline.h"
#include "v3_engine/objects/rectangle.h"
#include "v3_engine/painting/page_painter.h"

namespace {
constexpr COLORREF red = RGB(220, 30, 40), green = RGB(30, 150, 60), blue = RGB(0, 0, 120);

// A page of 100 x 100 millimetres.
class Page {
public:
    CV3DocData drawing{CV3PageSetup{.width = 100 / 25.4, .height = 100 / 25.4}};

    // Layer 1, which the tests name as upper, is the one added here; calls that give no layer use
    // layer 0.
    Page() { drawing.AddLayer({"Upper"}, false); }
    // The number is an index into the pages: 0 is the master page and 1 the page that
    // paintItself() paints. The reference returned belongs to a node in the drawing, so it is of
    // use as long as the page lives.
    CV3ObjectNode& add(std::shared_ptr<CV3Object> object, size_t layer = 0, size_t number = 1) {
        const auto page = drawing.pages.GetAt(number)->shared_from_this();
        return drawing.InsertObject({page, (*page)->layers.GetAt(layer)->shared_from_this(), nullptr},
                                    std::move(object), nullptr, false);
    }
    Frame frame(int left, int top, int right, int bottom) const { // in millimetres
        // A millimetre is 1000 document units, counted from the corner of the page. A left of 10
        // thus becomes page.left + 10000.
        const RECT& page = drawing.GetMeasure().page;
        return frameOf(
            {page.left + left * 1000, page.top + top * 1000, page.left + right * 1000, page.top + bottom * 1000});
    }
    CV3ObjectNode& box(int left, int top, int right, int bottom, COLORREF color, size_t layer = 0, size_t page = 1) {
        const auto made = std::make_shared<CV3Rectangle>();
        made->SetCorners(frame(left, top, right, bottom), nullptr);
        made->SetFill(solid(color), nullptr);
        return add(made, layer, page);
    }
    CV3ObjectNode& group(std::initializer_list<CV3ObjectNode*> members) {
        const auto made = std::make_shared<CV3Group>();
        // The group must get its node before its members, because AddMember() refuses while there
        // is none. The group thereby lands on layer 0 behind the boxes made before it.
        CV3ObjectNode& node = add(made);
        made->SetNode(node);
        for (CV3ObjectNode* member : members)
            EXPECT_TRUE(made->AddMember(*member));
        return node;
    }
    static CV3Fill solid(COLORREF color) {
        CV3Fill fill;
        fill.kind = CV3Fill::solid;
        fill.color = CV3Color(color);
        return fill;
    }
    Pixels paintItself(SIZE size) const {
        V3PagePass pass{drawing, *drawing.pages.GetAt(1), {.output = DrawDevice::inBitmap, .quality = 6}};
        pass.paper = CV3Color(RGB(255, 255, 255));
        Pixels pixels = createPixels({size.cx, size.cy, 32, true});
        // The result is read from the pixels and not from the bitmap, so the bitmap has to share
        // their memory. Its handle can go as soon as the page is drawn.
        const HBITMAP bitmap = bitmapFromPixels(pixels);
        EXPECT_EQ(drawPage(pass, drawing.GetMeasure().page, bitmap, nullptr, {0, 0, size.cx, size.cy}), S_OK);
        DeleteObject(bitmap);
        return pixels;
    }
};

// Groups lie at the end of their layer, but their members are painted at their own places.
void groupsBelowOthers(Page& page) {
    // All three boxes overlap between 30 and 40 mm, with blue on top. If the members were painted
    // at the place of their group, which comes last, red and green would cover blue.
    CV3ObjectNode &low = page.box(10, 10, 40, 40, red), &high = page.box(30, 30, 60, 60, green);
    page.box(20, 20, 50, 50, blue);
    page.group({&low, &high});
}
void groupsAroundOthers(Page& page) {
    // Here blue lies between the two members, above red and below green. The outer group adds
    // nesting and a member on the upper layer, which overlaps green from 55 to 60 mm.
    CV3ObjectNode& low = page.box(10, 10, 40, 40, red);
    page.box(20, 20, 50, 50, blue);
    CV3ObjectNode &high = page.box(30, 30, 60, 60, green), &inner = page.group({&low, &high});
    CV3ObjectNode& above = page.box(55, 55, 80, 80, red, 1);
    page.group({&inner, &above});
}

// On each layer, the master page is painted first.
TEST_F(Conversion, groupsLeaveNoLayerForTheMasterPage) {
    const DrawingLibrary::Call library;
    for (const bool isCovered : {false, true}) {
        Page page;
        constexpr size_t upper = 1, master = 0;
        page.group({&page.box(10, 10, 40, 40, red), &page.box(60, 60, 90, 90, green, upper)});
        // The blue box of the master page is painted after red on layer 0 and before green on
        // layer 1. Starting at 30 mm it covers part of red, which ends at 40, so a group holding
        // red and green together would change the picture and none is begun. Starting at 45 mm it
        // touches neither, and one group is expected.
        page.box(isCovered ? 30 : 45, 20, 55, 30, blue, upper, master);
        const auto listener = Holder<RecordListener>::take(new RecordListener);
        V3Conversion conversion(*listener, nullptr);
        send(page.drawing, conversion);
        EXPECT_EQ(std::ranges::count(listener->types(), uint32_t(recordGroupBegin)), isCovered ? 0 : 1);
    }
}

// Twelve arrow codes make rows 7 mm apart, from 8 to 85 mm. Lines of width 0 run from 10 to 40 mm
// and those of width 300 from 60 to 90 mm, so that no two lines meet.
void arrowsOnThinLines(Page& page) {
    int top = 8;
    for (const int32_t code : {1, 2, 3, 4, 5, 6, 101, 102, 103, 104, 105, 106}) {
        for (const int32_t width : {0, 300}) {
            // Just the upper left corner of this frame is used; its right and bottom edges have no
            // effect.
            const POINT from = page.frame(width ? 60 : 10, top, 100, 100)[0];
            NodePath path;
            path.moveTo(from);
            path.lineTo({from.x + 30000, from.y});
            CV3Polyline look;
            CV3Pen pen;
            pen.style = 0;
            pen.width = width;
            pen.startArrow = pen.endArrow = code;
            look.SetPen(pen, nullptr);
            page.add(CV3Polyline::Create(path, look).front());
        }
        top += 7;
    }
}

void addSlice(Page& page, const Frame& frame, const CV3Ellipse::Arc& arc, const CV3Shadow& shadow = {}) {
    const auto slice = std::make_shared<CV3Ellipse>();
    slice->SetCorners(frame, nullptr);
    slice->SetArc(arc, nullptr);
    slice->SetFill(Page::solid(red), nullptr);
    slice->SetShadow(shadow, nullptr);
    page.add(slice);
}
void slimSlices(Page& page) {
    // The flat frame, 90 by 20 mm, squeezes angles near the vertical. The slice from 90 to 91
    // degrees spans about 0.22 degrees in the drawing library's count, so both ends round to 90,
    // and equal angles would mean the whole ellipse.
    for (const uint32_t degrees : {0, 89, 90, 135, 269})
        addSlice(page, page.frame(5, 40, 95, 60), {degrees + 1, degrees});
    addSlice(page, page.frame(5, 70, 95, 90), {30, 0});
}
void shadowsOfSlices(Page& page) {
    CV3Shadow shadow;
    shadow.type = CV3Shadow::colored;
    shadow.kind = CV3Shadow::percent;
    // The frame is 70 mm wide, so 20 percent of it are 14 mm. The visible slice is about 35 by 25
    // mm, and the same percentage of that would give a much shorter offset.
    shadow.offsetX = shadow.offsetY = 20;
    addSlice(page, page.frame(10, 10, 80, 80), {45, 0}, shadow);
}

void translucentMetafiles(Page& page) {
    page.box(0, 40, 100, 60, green);
    const HDC dc = CreateMetaFile();
    SelectObject(dc, GetStockPen(StockPen::Null));
    // Blue covers red from 300 to 700. Red would shine through there if the rectangles were made
    // translucent one by one instead of the finished picture.
    for (const auto& [color, left] : {std::pair(red, 0), {blue, 300}}) {
        SelectObject(dc, CreateSolidBrush(color));
        Rectangle(dc, left, 0, left + 700, 1000);
    }
    const HMETAFILE drawn = CloseMetaFile(dc);
    const CV3Fill half = Page::solid(RGB(128, 128, 128));
    const Frame plain = page.frame(10, 10, 45, 90), other = page.frame(55, 10, 90, 90);
    // Corners run clockwise from the upper left, so exchanging 0 with 1 and 2 with 3 swaps left
    // and right.
    for (const Frame& frame : {plain, Frame{other[1], other[0], other[3], other[2]}}) { // the second is mirrored
        const auto metafile = std::make_shared<CV3Metafile>();
        metafile->SetCorners(frame, nullptr);
        // Each object gets its own copy, so the handle that is deleted at the end is held by
        // neither of them.
        metafile->SetMetafile(CopyMetaFile(drawn), {0, 0, 1000, 1000});
        metafile->SetTransparency(&half, nullptr);
        page.add(metafile);
    }
    DeleteMetaFile(drawn);
}

TEST_F(Conversion, bothEnginesShowTheSame) {
    const struct {
        const char* name;
        void (*draw)(Page& page);
    } cases[] = {
        {"groups below others", groupsBelowOthers},  {"groups around others", groupsAroundOthers},
        {"arrows on thin lines", arrowsOnThinLines}, {"slim slices", slimSlices},
        {"shadows of slices", shadowsOfSlices},      {"translucent metafiles", translucentMetafiles},
    };
    const DrawingLibrary::Call library;
    for (const auto& [name, draw] : cases) {
        Page page;
        draw(page);
        // A page of 100 mm gets 4 pixels for each millimetre.
        constexpr SIZE size = {400, 400};
        const Pixels wanted = page.paintItself(size);
        const auto document = convert(page.drawing, *library.operator->());
        // A failed expectation doesn't end the loop, so the other cases still run, and the name
        // tells which one differs.
        EXPECT_LT(differentPart(*paint(*document, size), *wanted), 0.003) << name;
    }
}
} // namespace
