// Tests for blends: the shapes between the two ends.
#include <gtest/gtest.h>

#include "common/drawing/selection.h"
#include "drawing/document/grouping.h"
#include "drawing/objects/test_objects.h"
#include "drawing/painting/canvas.h"
#include "drawing/render/test_sheet.h"
#include "imaging/core/formats.h"
#include "imaging/core/owned_image.h"
#include "imaging/core/saving.h"
#include "platform/base/test_folder.h"
#include "platform/classes/gdi_objects.h"
#include "platform/graphics/metafiles/metafile.h"

namespace {
// Builds blends and a table on small sheets and judges them mainly by the pixels they leave on a
// canvas. A millimetre is drawn as one pixel, so positions on the sheet can be read as pixels. One
// blend is made from a hand-written record, which is then varied with wrong values that must be
// refused; the other blends come from the selection, which has to contain the shapes first. The
// table is painted before and after its conversion to shapes. In the colours, 0x0000FF is red and
// 0xFF0000 is blue.
constexpr uint32_t white = 0xFFFFFF;

// The part of a blend's record that follows the first 28 bytes. The six numbers before `stops`
// take 24 bytes, which is the value of `firstColor`, an offset from the start of this body. A
// field inserted before `stops` would have to change it.
struct BlendRecord {
    uint32_t size = sizeof(BlendRecord), base = 0, colors = 2, firstColor = 24;
    int32_t steps = 3;
    float angle = 0;
    tagFILLSTOP stops[2] = {{{0, 0x00FF00, 0}, 0.5f}, {{0, 0xFFFF00, 0}, 0.75f}};
};

// Lays out 28 leading bytes, the body, and four style references with the index -1. The offsets
// given to the writer must follow the same sums as the size of the buffer.
Bytes blendRecord(const BlendRecord& body) {
    Bytes record(28 + sizeof body + 4 * referenceSize);
    RecordWriter writer(record.data(), recordBlendBegin, uint32_t(record.size()));
    writer.put(28, body);
    putReferences(writer, 28 + sizeof body,
                  std::vector<StyleReference>{{-1, fillRole}, {-1, transparencyRole}, {-1, penRole}, {-1, shadowRole}});
    return record;
}

TEST(BlendObjects, ShowTheirStepsAndNoMemberTwice) {
    const TestSheet sheet;
    const RECT& page = *sheet.data().GetPageRect();
    auto at = [&](int x, int y, int size) {
        return RECT{page.left + x * 1000, page.top + y * 1000, page.left + (x + size) * 1000,
                    page.top + (y + size) * 1000};
    };
    sheet.rectangle(at(0, 10, 10), {sheet.solid(0x0000FF)});
    sheet.rectangle(at(80, 10, 10), {sheet.solid(0xFF0000)});
    CStdNode* layer = pageOf(sheet.data().GetPage(1))->layers()->GetFirst();
    std::vector<tagOBJECTDATA> members;
    for (CStdNode* node = layerOf(layer)->objects()->GetFirst(); node; node = node->next())
        members.push_back({layer, sheet.data().GetPage(1), node, objectOf(node)});
    tagOBJECTDATA blend;
    ASSERT_EQ(MakeContainer(sheet.document.get(), CLSID_VnxBlendBegin, members, &blend), S_OK);
    IVnxDrawObject* const object = blend.object->implementation();
    const Bytes record = blendRecord({});
    ASSERT_EQ(object->WriteData(headerOf(record)), S_OK);
    EXPECT_EQ(recordOf(*object), record);
    // Each of these records has a single wrong field: an impossible number of steps, or colours
    // that reach beyond the record. The object is drawn afterwards, so a refused record must also
    // leave the earlier one in force.
    for (const BlendRecord& wrong : {BlendRecord{.steps = -1}, BlendRecord{.steps = 1 << 30},
                                     BlendRecord{.colors = 1 << 30}, BlendRecord{.firstColor = 4000}})
        EXPECT_NE(object->WriteData(headerOf(blendRecord(wrong))), S_OK);

    const Canvas canvas(100, 40);
    const RECT all = at(0, 0, 100), source = {all.left, all.top, all.right, all.top + 40000};
    const tagCOLORDATALITE paper = {0, white, 0};
    ASSERT_EQ(sheet.document->DrawPage(canvas.dc(), {0, 0, 100, 40}, {.source = source, .background = &paper}), S_OK);
    // With three steps between ends that are 80 mm apart, a square begins every 20 mm. The first
    // step is a quarter of the way, midway between red at 0 and green at 0.5, hence half of each.
    // The others are at 0.5 and 0.75, exactly on the two stops.
    const uint32_t expected[] = {0x0000FF, 0x008080, 0x00FF00, 0xFFFF00, 0xFF0000}; // every 20 pixels
    for (int i = 0; i < 5; ++i) {
        EXPECT_NEAR(int(GetPixel(canvas.dc(), 5 + 20 * i, 15) & 0xFF), int(expected[i] & 0xFF), 1) << i;
        EXPECT_NEAR(int(GetPixel(canvas.dc(), 5 + 20 * i, 15) >> 16), int(expected[i] >> 16), 1) << i;
        if (i < 4) {
            EXPECT_EQ(GetPixel(canvas.dc(), 15 + 20 * i, 15), white);
        }
    }
    // This point is 1 mm inside the middle step, which spans 40 to 50 mm, so neither of the two
    // original squares can be what is hit.
    const RECT step = at(41, 11, 1);
    const POINT inside = {step.left, step.top};
    EXPECT_TRUE(blend.object->HitTest(inside, 0, IVnxDrawObject::visibleParts, nullptr));
    RECT bounds;
    EXPECT_EQ(blend.object->GetBounds(&bounds, CCustomObject::own), S_OK);
    EXPECT_EQ(bounds, (RECT{at(0, 10, 10).left, at(0, 10, 10).top, at(80, 10, 10).right, at(80, 10, 10).bottom}));
}

TEST(BlendObjects, KeepTransparentMembersInMetafiles) {
    const TestSheet sheet;
    const RECT& page = *sheet.data().GetPageRect();
    const auto at = [&](int x) { return RECT{page.left + x, page.top, page.left + x + 10'000, page.top + 10'000}; };
    sheet.rectangle(at(0), {sheet.solid(0), -1, -1, halfTransparency});
    sheet.rectangle(at(90'000), {sheet.solid(0)});
    Holder<IVnxSelection> selection;
    ASSERT_EQ(sheet.document->GetSelection(selection.out()), S_OK);
    selection->SelectAll(1);
    ASSERT_EQ(selection->Blend(2, 0), S_OK);

    HENHMETAFILE made = nullptr;
    const RECT source = {page.left, page.top, page.left + 100'000, page.top + 10'000};
    ASSERT_EQ(sheet.document->GetPageEnhMetafile(&made, {.source = source}), S_OK);
    const Canvas canvas(100, 10);
    FillSolidRect(canvas.dc(), {0, 0, 100, 10}, white);
    PlayEnhMetaFile(canvas.dc(), Owned<HENHMETAFILE>(made), {0, 0, 100, 10});
    // Half-transparent black over white gives about 127, whereas a member painted opaquely would
    // give 0.
    EXPECT_NEAR(int(GetPixel(canvas.dc(), 5, 5) & 0xFF), 0x80, 2);
    EXPECT_EQ(GetPixel(canvas.dc(), 95, 5), 0u);
}

TEST(BlendObjects, FillTheirStepsWithThePictureOfTheFirstShape) {
    const TestFolder folder;
    const std::string path = folder.path + "/blue.bmp";
    const OwnedImage image(KBLCreateImage(8, 8, 24));
    // A row of 8 pixels has 24 bytes, which is a multiple of 4 and needs no padding, so the blue
    // bytes are a third of the whole buffer at regular distances.
    for (DWORD i = 0; i < KBLSizeImage(image.get()); ++i)
        KBLGetBits(image.get())[i] = i % 3 == 0 ? 0xFF : 0;
    ASSERT_TRUE(KBLSaveImage(image.get(), path.c_str(), bmpFormat, 0, 0, nullptr));
    const TestSheet sheet;
    const RECT& page = *sheet.data().GetPageRect();
    const auto at = [&](int x) { return RECT{page.left + x, page.top, page.left + x + 10'000, page.top + 10'000}; };
    tagVNXFILLSTYLEDATA fill;
    fill.kind = tagVNXFILLSTYLEDATA::bitmap;
    const StyleReference picture[] = {{sheet.pictureStyle(path), bitmapRole}};
    sheet.rectangle(at(0), {sheet.add(makeStyle(CLSID_VnxFillStyle, &fill, sizeof fill, picture))});
    sheet.rectangle(at(90'000), {sheet.solid(0)});
    Holder<IVnxSelection> selection;
    ASSERT_EQ(sheet.document->GetSelection(selection.out()), S_OK);
    selection->SelectAll(1);
    ASSERT_EQ(selection->Blend(2, 0), S_OK);
    const Canvas canvas(100, 10);
    const DrawRequest request = {.source = {page.left, page.top, page.left + 100'000, page.top + 10'000}};
    ASSERT_EQ(sheet.document->DrawPage(canvas.dc(), {0, 0, 100, 10}, request), S_OK);
    // Two steps between squares at 0 and 90 mm start at 30 and 60 mm. Columns 5, 35 and 65 are
    // thus the middles of the first square and of both steps.
    for (const int x : {5, 35, 65})
        EXPECT_EQ(GetPixel(canvas.dc(), x, 5), 0xFF0000u) << x;
}

TEST(TableObjects, LookTheSameAsShapes) {
    const TestSheet sheet;
    const RECT page = *sheet.data().GetPageRect();
    const auto table = createObject<IVnxDrawObject>(CLSID_VnxTable);
    table->Init(sheet.document.get());
    // The first cell gets a fill of its own, while the table as a whole gets another one below.
    // The conversion has to keep both.
    ASSERT_EQ(table->WriteData(headerOf(tableRecord([&](tagTABLEDATA& data) {
        itemsAt<tagTABLEDATA::Cell>(&data, data.firstCell)[0].styles[tagTABLEDATA::Cell::fill] = sheet.solid(0xFF0000);
    }))),
              S_OK);
    table->SetFrame(frameAround({page.left, page.top, page.left + 60'000, page.top + 60'000}).data());
    tagVNXSHADOWSTYLEDATA shadow;
    shadow.x.units = shadow.y.units = 10'000;
    table->SetStyle(fillRole, sheet.solid(0x00FFFF));
    table->SetStyle(shadowRole, sheet.add(makeStyle(CLSID_VnxShadowStyle, &shadow, sizeof shadow)));
    sheet.document->InsertCustomObject(table.get(), 1, 0, nullptr);
    // Copies the pixels out, since the canvas ends with the call. The source of 80 mm leaves room
    // for the shadow, which is displaced by 10 mm from a table of 60 mm.
    const auto colors = [&] {
        const Canvas canvas(80, 80);
        const DrawRequest request = {.source = {page.left, page.top, page.left + 80'000, page.top + 80'000}};
        EXPECT_EQ(sheet.document->DrawPage(canvas.dc(), {0, 0, 80, 80}, request), S_OK);
        return std::vector<uint32_t>(canvas.row(0), canvas.row(0) + 80 * 80);
    };
    const auto before = colors();
    Holder<IVnxSelection> selection;
    ASSERT_EQ(sheet.document->GetSelection(selection.out()), S_OK);
    selection->SelectAll(1);
    ASSERT_EQ(selection->ConvertToShapes(), S_OK);
    EXPECT_TRUE(colors() == before);
}
} // namespace
