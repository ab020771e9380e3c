// A document with all kinds of outlines and styles, for tests, benchmarks and the tool that paints it.
#pragma once

#include <cmath>
#include <cstring>
#include <vector>

#include "drawing/document/document_data.h"
#include "drawing/document/draw_object.h"
#include "drawing/document/object_records.h"
#include "drawing/document/record_block.h"
#include "drawing/geometry/arrows.h"
#include "drawing/geometry/dashes.h"
#include "drawing/geometry/path.h"
#include "drawing/objects/built_in_styles.h"
#include "drawing/objects/picture_record.h"
#include "drawing/objects/styled_text.h"
#include "drawing/objects/styles.h"
#include "drawing/services/class_table.h"
#include "drawing/services/library.h"
#include "drawing/services/open_documents.h"

// Wraps a document and its style table, so that tests can add styles and objects in a line each.
// Styles come first: the methods that make them return an id in the table, and a Look passes these
// ids to the objects. Most shapes go through place(), which sets their styles and inserts them.
// fill() uses these methods to draw a complete sample page.
class TestSheet {
public:
    explicit TestSheet(Holder<IVnxDocument> given = {}) // must be new and empty; null: creates one
        : document(std::move(given)) {
        // The library has to be started before an object is created; the destructor ends it again.
        KmfInit(0, 0, nullptr);
        if (!document) {
            document = createObject<IVnxDocument>(CLSID_VnxDocument);
            document->InitNew(1, true, true, nullptr, nullptr);
        }
        document->GetStyleTable(styles.out());
    }
    ~TestSheet() {
        // The holders are emptied by hand, because members are destroyed only after this body,
        // when the library would already have ended.
        styles.reset();
        document.reset();
        KmfDone(0);
    }
    CKWDoc& data() const { return *KmfGetKWDocFromIUnknownNR(document.get()); }

    // Ids of styles in the table; -1 stands for no style and is passed on to the object as it is.
    struct Look {
        int32_t fill = -1, pen = -1, shadow = -1, clearness = -1;
    };
    int32_t add(const Holder<IVnxStyle>& style) const {
        // Stays -1 if the table doesn't give an id, which a Look takes as no style.
        int32_t id = -1;
        styles->AddStyle(style.get(), &id);
        return id;
    }
    // The lowest byte is red: 0x3030D0 is a red and 0xA05020 a blue. With another class id, the
    // same data describes a different style, as for transparency.
    int32_t solid(uint32_t rgb, const CLSID& id = CLSID_VnxFillStyle) const {
        tagVNXFILLSTYLEDATA fill;
        fill.kind = tagVNXFILLSTYLEDATA::solid;
        fill.setColor({0, rgb, 0});
        return add(makeStyle(id, &fill, sizeof fill));
    }
    // Describes a gradient for gradient(): the stops have positions from 0 to 1, and x and y give
    // the centre, which is in the middle by default.
    struct Gradient {
        int32_t kind;
        std::vector<tagFILLSTOP> stops;
        float degrees = 0, x = 0.5f, y = 0.5f;
        int32_t steps = 0;
    };
    int32_t gradient(const Gradient& wanted, const CLSID& id = CLSID_VnxFillStyle) const {
        tagVNXFILLSTYLEDATA fill;
        fill.kind = wanted.kind;
        fill.stops = int32_t(wanted.stops.size());
        // The stops follow directly after the structure in one block, so the offset of the first
        // one is the size of the structure. Three stops need sizeof fill + 3 * sizeof(tagFILLSTOP)
        // bytes.
        fill.firstStop = sizeof fill;
        fill.centerX = wanted.x;
        fill.centerY = wanted.y;
        // The record wants radians: 30 degrees become about 0.52.
        fill.angle = wanted.degrees * float(M_PI / 180);
        fill.steps = wanted.steps;
        std::vector<char> block(sizeof fill + wanted.stops.size() * sizeof(tagFILLSTOP));
        std::memcpy(block.data(), &fill, sizeof fill);
        std::memcpy(block.data() + sizeof fill, wanted.stops.data(), block.size() - sizeof fill);
        return add(makeStyle(id, block.data(), uint32_t(block.size())));
    }
    // Arrows are numbered from 0 among the built-in ones, and -1 leaves an end without one.
    int32_t pen(const tagVNXPENSTYLEDATA& pen, int startArrow = -1, int endArrow = -1) const {
        std::vector<StyleReference> arrows;
        // The parameter hides the role of the same name, so the role needs the `::`.
        if (startArrow >= 0) arrows.push_back({firstArrow + startArrow, ::startArrow});
        if (endArrow >= 0) arrows.push_back({firstArrow + endArrow, ::endArrow});
        return add(makeStyle(CLSID_VnxPenStyle, &pen, sizeof pen, arrows));
    }

    // For shapes that are fully described by a frame. The corners go around from the upper left:
    // upper right, lower right, lower left.
    void put(const CLSID& id, const POINT (&frame)[4], const Look& look, int page = 1) const {
        const auto shape = createObject<IVnxDrawObject>(id);
        shape->Init(document.get());
        shape->SetFrame(frame);
        place(*shape, look, page);
    }
    void rectangle(const RECT& r, const Look& look, int page = 1) const {
        put(CLSID_VnxRectangle, {{r.left, r.top}, {r.right, r.top}, {r.right, r.bottom}, {r.left, r.bottom}}, look,
            page);
    }
    void ellipse(const RECT& r, const Look& look, int page = 1) const {
        put(CLSID_VnxEllipse, {{r.left, r.top}, {r.right, r.top}, {r.right, r.bottom}, {r.left, r.bottom}}, look, page);
    }
    void text(const RECT& r, const std::string& characters, int page = 1) const {
        const auto shape = createObject<IVnxDrawObject>(CLSID_VnxTextObject);
        shape->Init(document.get());
        const POINT frame[] = {{r.left, r.top}, {r.right, r.top}, {r.right, r.bottom}, {r.left, r.bottom}};
        shape->SetFrame(frame);
        // Sets only the text and doesn't use place(), so the roles for fill, pen, shadow and
        // transparency aren't touched.
        shape->SetStyle(textRole, add(makeText({{plainParagraph, {{characters}}}})));
        document->InsertCustomObject(shape.get(), page, 0, nullptr);
    }
    int32_t pictureStyle(const std::string& path) const {
        // The path begins at byte 40, and the additional byte stays 0 to end it: a path of 10
        // characters gives 51 bytes, with the zero in byte 50.
        std::vector<char> record(41 + path.size());
        RecordWriter source(record.data(), recordBitmapStyle, uint32_t(record.size()));
        source.header()->reserved = uint32_t(PictureSource::path);
        // Byte 36 holds the offset of the path.
        source.put(36, 40);
        source.putBytes(40, path.data(), path.size());
        const auto style = createObject<IVnxStyle>(CLSID_VnxBitmapStyle);
        // A record that the style doesn't accept gives noStyle, and nothing is added to the table.
        return style->WriteData(source.header()) == S_OK ? add(style) : IVnxStyleList::noStyle;
    }
    void picture(const std::string& path, const RECT& r, uint32_t fit = 0, int page = 1) const {
        const POINT frame[] = {{r.left, r.top}, {r.right, r.top}, {r.right, r.bottom}, {r.left, r.bottom}};
        // The four corners take the 32 bytes from 36 to 68, then come the fit at 68 and one style
        // reference in the last 8 bytes. A larger record is needed for more references.
        char object[80] = {};
        RecordWriter writer(object, recordBitmap, sizeof object);
        writer.put(36, frame);
        writer.put(68, fit);
        putReferences(writer, 72, std::vector<StyleReference>{{pictureStyle(path), bitmapRole}});
        const auto shape = createObject<IVnxDrawObject>(CLSID_VnxBitmapObject);
        shape->Init(document.get());
        shape->WriteData(writer.header());
        document->InsertCustomObject(shape.get(), page, 0, nullptr);
    }
    void curve(const Path& path, const Look& look, int page = 1) const {
        // A curve gets its shape from a record instead of a frame, so it can't use put().
        const OutlineHolder outline = toOutline(path);
        auto record = makeCurveRecord(*outline, {});
        const auto shape = createObject<IVnxDrawObject>(CLSID_VnxCurve);
        shape->Init(document.get());
        shape->WriteData(record->header());
        place(*shape, look, page);
    }
    // Joins the points with straight lines; there must be at least one. A closed line repeats its
    // first point as the end, so three points give four nodes.
    static Path line(const std::vector<POINT>& points, bool closed = false) {
        Path path;
        path.closed = closed;
        for (const POINT point : points)
            path.add(point, nodeLine);
        if (closed) path.add(points.front(), nodeEnd);
        // An open line needs this, as its last point was added like the ones before.
        path.flags.back() = nodeEnd;
        return path;
    }

    // A sheet of 20 x 24 cm at the page's corner.
    static constexpr SIZE size = {200'000, 240'000};
    RECT area() const {
        const POINT at = corner();
        return {at.x, at.y, at.x + size.cx, at.y + size.cy};
    }
    void fill(int bands = 0) const; // number of bands in gradients; 0: the number of colours

    Holder<IVnxDocument> document;
    Holder<IVnxStyleList> styles;

private:
    POINT corner() const { return {data().GetPageRect()->left, data().GetPageRect()->top}; }
    // Sets the styles and then inserts the object, whose shape must be complete by now. The roles
    // are consecutive numbers from 1, in the order of `ids`.
    void place(IVnxDrawObject& shape, const Look& look, int page) const {
        const int32_t ids[] = {look.fill, look.pen, look.shadow, look.clearness};
        for (uint32_t role = fillRole; role <= transparencyRole; ++role)
            shape.SetStyle(role, ids[role - 1]);
        document->InsertCustomObject(&shape, page, 0, nullptr);
    }
};

// Draws the rows of the sample from top to bottom. Positions are in millimetres from the corner of
// the sheet and are multiplied by 1000 for the document. The order of the calls decides what lies
// above what where objects overlap.
inline void TestSheet::fill(int bands) const {
    const POINT o = corner();
    // box(5, 185, 40, 22) reaches from 5000 to 45,000 across and from 185,000 to 207,000 down.
    auto box = [&](int x, int y, int w, int h) {
        return RECT{o.x + x * 1000, o.y + y * 1000, o.x + (x + w) * 1000, o.y + (y + h) * 1000};
    };
    auto zigzag = [&](int x, int y) {
        return line({{o.x + x * 1000, o.y + (y + 18) * 1000},
                     {o.x + (x + 9) * 1000, o.y + y * 1000},
                     {o.x + (x + 18) * 1000, o.y + (y + 18) * 1000},
                     {o.x + (x + 30) * 1000, o.y + (y + 14) * 1000}});
    };
    auto wave = [&](int x, int y, int width) {
        Path path;
        const int w = width * 1000;
        // The control points lie at a third and two thirds of the width, 12 mm above and below the
        // ends, which gives an S-shaped line.
        path.addCurve({o.x + x * 1000, o.y + y * 1000}, {o.x + x * 1000 + w / 3, o.y + y * 1000 - 12'000},
                      {o.x + x * 1000 + w * 2 / 3, o.y + y * 1000 + 12'000});
        path.add({o.x + x * 1000 + w, o.y + y * 1000}, nodeEnd);
        return path;
    };
    const uint32_t blue = 0xA05020, red = 0x3030D0, yellow = 0x40D0F8, white = 0xFFFFFF, green = 0x509030;

    // Joins and caps, first with plain pens, then with broad nibs.
    for (int i = 0; i < 5; ++i) {
        tagVNXPENSTYLEDATA p;
        p.width = 4000;
        p.color.color = blue;
        // The first three pens show the values 0, 1 and 2 for joins and caps together; the two
        // with broad nibs repeat 0 and 1.
        p.join = i % 3;
        p.cap = i % 3;
        p.miterLimit = 4;
        if (i >= 3) {
            p.nibAngle = i == 3 ? 0.7f : 0;
            p.nibRatio = i == 3 ? 0.2f : 0.5f;
        }
        curve(zigzag(5 + i * 39, 6), {-1, pen(p)});
    }
    // Dashes: thin, wide, wide with round caps.
    for (int i = 0; i < 12; ++i) {
        // The pattern always has four lengths, so the ones with a single dash are written twice.
        const int lengths[][4] = {
            {254, 508, 254, 508}, {1524, 762, 1524, 762}, {2032, 762, 254, 762}, {4064, 1016, 1016, 1016}};
        tagVNXPENSTYLEDATA p;
        p.width = i < 4 ? 100 : i < 8 ? 700 : 1400;
        p.cap = i < 8 ? 0 : 2;
        PatternFromDashes(&p, lengths[i % 4], 4, 0);
        curve(wave(5 + i / 4 * 65, 38 + i % 4 * 5, 58), {-1, pen(p)});
    }
    // Arrows at both ends.
    for (int i = 0; i < defaultArrowCount; ++i) {
        tagVNXPENSTYLEDATA p;
        p.width = 1000;
        p.color.color = green;
        // Four lines in a row with the same arrow at both ends. Arrow 5 is at 12 + 48 = 60 mm
        // across and 70 + 11 = 81 mm down.
        curve(wave(12 + i % 4 * 48, 70 + i / 4 * 11, 34), {-1, pen(p, i, i)});
    }
    // All kinds of gradients, in ellipses and in a star.
    const std::vector<tagFILLSTOP> stops = {{{0, red, 0}, 0}, {{0, yellow, 0}, 0.5f}, {{0, blue, 0}, 1}};
    // Relies on consecutive numbers for the kinds from linear to wave; a kind added between them
    // gets its own column, 32 mm further on.
    for (int kind = tagVNXFILLSTYLEDATA::linear; kind <= tagVNXFILLSTYLEDATA::wave; ++kind) {
        const int i = kind - tagVNXFILLSTYLEDATA::linear;
        const Look look = {gradient({kind, stops, 30, 0.4f, 0.45f, bands}), thinPen};
        ellipse(box(5 + i * 32, 115, 28, 28), look);
        std::vector<POINT> star;
        for (int k = 0; k < 10; ++k) {
            // Ten corners, 36 degrees apart, alternate between the outer radius of 15 mm and the
            // inner one of 6.5 mm. The first is at -90 degrees, which is the top, as y grows
            // downwards.
            const double angle = k * M_PI / 5 - M_PI / 2, radius = k % 2 ? 6500 : 15'000;
            star.push_back({o.x + 19'000 + i * 32'000 + LONG(radius * std::cos(angle)),
                            o.y + 162'000 + LONG(radius * std::sin(angle))});
        }
        curve(line(star, true), look);
    }
    // Shadows and transparency.
    tagVNXSHADOWSTYLEDATA shadow;
    shadow.x.units = shadow.y.units = 2500;
    shadow.color.color = 0xB0B0B0;
    const int32_t cast = add(makeStyle(CLSID_VnxShadowStyle, &shadow, sizeof shadow));
    // The next three shapes overlap their neighbours, so that the transparency of the later ones
    // shows what is below.
    rectangle(box(5, 185, 40, 22), {solid(yellow), thinPen, cast});
    ellipse(box(30, 195, 40, 30), {solid(red), widePen, -1, halfTransparency});
    const int32_t fading =
        gradient({tagVNXFILLSTYLEDATA::linear, {{{0, 0, 0}, 0}, {{0, white, 0}, 1}}}, CLSID_VnxTransparencyStyle);
    rectangle(box(60, 185, 80, 35), {solid(blue), -1, -1, fading});
    // A ring with a hole, and a closed line without a fill.
    ellipse(box(150, 185, 40, 40), {-1, widePen});
    text(box(5, 228, 150, 10), "Strokes, arrows, gradients and transparency");
}
