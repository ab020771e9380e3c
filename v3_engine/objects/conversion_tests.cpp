// Pages of old drawings as the drawing library shows them, beside what another program painted from the same page in
// SVG; and the records on the way.
#include <cstdlib>

#include <gtest/gtest.h>

#include "common/components/drawing_library.h"
#include "common/drawing/document.h"
#include "common/test_drawings.h"
#include "drawing/geometry/shapes.h"
#include "drawing/objects/style_data.h"
#include "platform/base/file.h"
#include "platform/objects/component.h"
#include "platform/objects/png.h"
#include "v3_engine/conversion/conversion.h"
#include "v3_engine/document/document.h"
#include "v3_engine/objects/ellipse.h"

namespace {
Holder<CV3Document> load(const std::string& name) {
    auto document = Holder<CV3Document>::take(new CV3Document);
    Holder<IStorage> file;
    EXPECT_EQ(StgOpenStorage("v3_engine/fixtures/" + name + ".kmf", STGM_READ | STGM_SHARE_DENY_WRITE, file.out()),
              S_OK);
    EXPECT_EQ(document->Load(file.get()), S_OK);
    return document;
}

void send(const CV3DocData& from, V3Conversion& to) {
    for (const auto& layer : (*from.pages.GetAt(1))->layers)
        for (const auto& object : (*layer)->objects)
            to.Send(*object->object);
}

class Conversion : public testing::Test {
protected:
    void SetUp() override { ASSERT_TRUE(DrawingLibrary::open()); }
    void TearDown() override { DrawingLibrary::close(); }
};

Holder<IVnxDocument> convert(const CV3DocData& from, IVnxLibraryServices& library) {
    Holder<IUnknown> made;
    const RECT& page = from.GetMeasure().page;
    const SIZE size = {page.width(), page.height()};
    EXPECT_EQ(library.CreateDocument(made.out(), nullptr, &size), S_OK);
    const auto document = Holder<IVnxDocument>::query(made.get());
    const auto file = Holder<IVnxDocumentFile>::query(made.get());
    RECT target;
    document->GetPageRect(&target);
    CRecordTarget* records = nullptr;
    EXPECT_EQ(file->CreateImportTarget(&records), S_OK);
    V3Conversion conversion(*file, records);
    conversion.origin = {page.left - target.left, page.top - target.top};
    send(from, conversion);
    EXPECT_EQ(file->FreeTarget(records), S_OK);
    return document;
}

Pixels paint(IVnxDocument& document, SIZE size) {
    RECT page;
    document.GetPageRect(&page);
    Pixels pixels = createPixels({size.cx, size.cy, 32, true});
    const HBITMAP bitmap = bitmapFromPixels(pixels);
    const tagCOLORDATALITE white = {0, 0xFFFFFF, 0};
    const DrawRequest request = {.source = page, .device = {.quality = 6}, .background = &white};
    EXPECT_EQ(document.DrawPageToBitmaps(bitmap, nullptr, {0, 0, size.cx, size.cy}, request), S_OK);
    DeleteObject(bitmap);
    return pixels;
}

// How much of the picture looks different; edges are a little softer here or there.
double differentPart(const PixelMemory& a, const PixelMemory& b) {
    constexpr int visible = 64;
    int different = 0;
    for (int y = 0; y < a.height; ++y)
        for (int x = 0; x < a.width; ++x) {
            int most = 0;
            for (int channel = 0; channel < 3; ++channel)
                most = std::max(most, std::abs(a.row(y)[4 * x + channel] - b.row(y)[4 * x + channel]));
            different += most > visible;
        }
    return double(different) / (a.width * a.height);
}

TEST_F(Conversion, pagesLookAsBefore) {
    const DrawingLibrary::Call library;
    for (const char* name : {"shapes", "groups", "embedded"}) {
        const auto old = load(name);
        const auto file = readFile("v3_engine/objects/fixtures/" + std::string(name) + ".png");
        ASSERT_TRUE(file);
        const Pixels wanted = readPng(*file);
        const auto document = convert(*old->GetData(), *library.operator->());
        const Pixels painted = paint(*document, {wanted->width, wanted->height});
        EXPECT_LT(differentPart(*painted, *wanted), 0.004) << name;
    }
}

// Keeps the records, and numbers styles as a document does.
class Listener final : public Component<SilentDocumentFile> {
public:
    std::vector<std::vector<uint8_t>> records;
    HRESULT PutRecord(tagVNXTRANSPORTHEADER* record, uint32_t, CRecordTarget*) override {
        if (record->type <= recordTextStyle) record->ownStyle = int32_t(100 + records.size());
        const auto* bytes = reinterpret_cast<const uint8_t*>(record);
        records.emplace_back(bytes, bytes + record->size);
        return S_OK;
    }
    const tagVNXTRANSPORTHEADER& at(size_t index) const {
        return reinterpret_cast<const tagVNXTRANSPORTHEADER&>(*records[index].data());
    }
    std::vector<uint32_t> types() const {
        std::vector<uint32_t> types;
        for (size_t i = 0; i < records.size(); ++i)
            types.push_back(at(i).type);
        return types;
    }
    template <typename Value>
    Value read(size_t index, size_t offset) const {
        Value value;
        EXPECT_TRUE(readRecord(at(index), offset, value));
        return value;
    }
};

TEST_F(Conversion, looksBecomeStylesThatAreSentOnce) {
    const DrawingLibrary::Call library;
    const auto listener = Holder<Listener>::take(new Listener);
    V3Conversion conversion(*listener, nullptr);
    CV3Pen pen;
    EXPECT_EQ(conversion.SendPen(pen), -1);
    pen.style = 2;
    pen.startArrow = 101;
    pen.endArrow = 5;
    EXPECT_EQ(conversion.SendPen(pen), 100);
    EXPECT_EQ(conversion.SendPen(pen), 100);
    ASSERT_EQ(listener->records.size(), 1);
    constexpr size_t start = sizeof(tagVNXTRANSPORTHEADER);
    const auto data = listener->read<tagVNXPENSTYLEDATA>(0, start);
    EXPECT_EQ(data.dash[0], 0x80000007);
    EXPECT_EQ(data.dash[1], 0x18C80000);
    EXPECT_EQ(referenceAt(listener->at(0), 0).id, 22);
    EXPECT_EQ(referenceAt(listener->at(0), 1).id, 16);

    CV3Shadow shadow;
    EXPECT_EQ(conversion.SendShadow(shadow), -1);
    shadow.type = CV3Shadow::tinted;
    shadow.kind = CV3Shadow::percent;
    shadow.offsetX = 10;
    EXPECT_EQ(conversion.SendShadow(shadow), 101);
    EXPECT_EQ(listener->read<tagVNXSHADOWSTYLEDATA>(1, start).type, 0x12);
    EXPECT_FLOAT_EQ(listener->read<tagVNXSHADOWSTYLEDATA>(1, start).x.part, 0.1f);
}

// Old angles count from the page's edge, new ones in the frame.
TEST_F(Conversion, arcsInTurnedFramesKeepTheirEnds) {
    const DrawingLibrary::Call library;
    const auto listener = Holder<Listener>::take(new Listener);
    V3Conversion conversion(*listener, nullptr);
    CV3Ellipse ellipse;
    ellipse.SetCorners({POINT{0, 0}, {20000, 0}, {20000, 8000}, {0, 8000}}, nullptr);
    ellipse.SetArc({20, 130, false}, nullptr);
    ellipse.Rotate({0, 0}, 40, nullptr);
    EXPECT_TRUE(ellipse.ConvertToTransport(conversion));
    const auto record = listener->read<ObjectRecordHead>(0, 0);
    const auto body = listener->read<EllipseBody>(0, sizeof record);
    const ObjectFrame& f = record.frame;
    const OutlineHolder outline(CreateMegaPPLineAsCircle(&f[0], &f[1], &f[2], &f[3], body.start, body.end, body.open));
    const auto path = ellipse.GetPath(); // runs the other way
    const tagMEGAPLINE& line = outline->lines[0];
    constexpr double tolerance = 200; // whole degrees
    EXPECT_NEAR(line.points[0].x, path.back().x, tolerance);
    EXPECT_NEAR(line.points[0].y, path.back().y, tolerance);
    EXPECT_NEAR(line.points[line.count - 1].x, path.front().x, tolerance);
    EXPECT_NEAR(line.points[line.count - 1].y, path.front().y, tolerance);
}

// Members come in the page's order, and only through their groups; with option 150 they come alone.
TEST_F(Conversion, groupsHoldTheirMembers) {
    const DrawingLibrary::Call library;
    const auto old = load("groups");
    for (const bool ungroups : {false, true}) {
        const auto listener = Holder<Listener>::take(new Listener);
        V3Conversion conversion(*listener, nullptr);
        conversion.ungroups = ungroups;
        send(*old->GetData(), conversion);
        auto types = listener->types();
        std::erase_if(types, [](uint32_t type) { return type < recordRectangle; });
        const std::vector<uint32_t> together = {
            recordGroupBegin, recordRectangle, recordRectangle, recordContainerEnd, recordCurve,
            recordBlendBegin, recordRectangle, recordCurve,     recordRectangle,    recordContainerEnd};
        const std::vector<uint32_t> apart = {recordRectangle, recordCurve,     recordBlendBegin,   recordRectangle,
                                             recordCurve,     recordRectangle, recordContainerEnd, recordRectangle};
        EXPECT_EQ(types, ungroups ? apart : together);
    }
}
} // namespace
