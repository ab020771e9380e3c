/*
 * Checks how picture objects are mirrored, turned over, masked, converted to curves and moved to
 * another document. The fixture loads a file with three objects, which the tests reach by index
 * through at(). Changes made with a place leave undo records in the document data; the tests take
 * these back and compare the result with the first state. A separate test builds a presentation
 * stream by hand and plays the picture made from it.
 */
#include <gtest/gtest.h>

#include "drawing/painting/canvas.h"
#include "imaging/effects/picture_tools.h"
#include "imaging/effects/transparency.h"
#include "platform/base/memory_block.h"
#include "platform/graphics/metafiles/metafile.h"
#include "platform/objects/data_object.h"
#include "v3_engine/document/document.h"
#include "v3_engine/document/streams.h"
#include "v3_engine/objects/bitmap.h"
#include "v3_engine/objects/embedded_object.h"
#include "v3_engine/objects/metafile.h"
#include "v3_engine/objects/polyline.h"
#include "v3_engine/objects/presentation.h"

namespace {
// A page with a bitmap, a metafile and an embedded object.
class Pictures : public testing::Test {
protected:
    const Holder<CV3Document> document = Holder<CV3Document>::take(new CV3Document);
    CV3DocData* data = nullptr;
    std::vector<CV3Place> places;

    void SetUp() override {
        Holder<IStorage> file;
        ASSERT_EQ(StgOpenStorage("v3_engine/fixtures/embedded.kmf", STGM_READ | STGM_SHARE_DENY_WRITE, file.out()),
                  S_OK);
        ASSERT_EQ(document->Load(file.get()), S_OK);
        data = document->GetData();
        const auto layer = (*data->pages.GetAt(1))->layers.GetFirst();
        for (const auto& node : (*layer)->objects)
            places.push_back(data->FindPlace(*node));
        ASSERT_EQ(places.size(), 3);
        data->BeginUndoStep();
    }
    // Looks up what the node holds now, so after a conversion the same index gives the new object.
    // The reference cast throws if the kind is wrong.
    template <typename Kind>
    Kind& at(size_t index) {
        return dynamic_cast<Kind&>(*places[index].object->object);
    }
};

// The image itself is mirrored, so that its first corner is in the first corner of the frame again.
TEST_F(Pictures, bitmapsAreMirrored) {
    auto& bitmap = at<CV3Bitmap>(0);
    const Frame frame = bitmap.GetCorners();
    // The mirror line runs through the middle of the frame, so the frame maps onto itself and only
    // the pixels change places.
    const LONG middle = (frame[0].x + frame[1].x) / 2;
    const auto pixel = [&](int x, int y) { return KBLSuckColor(bitmap.GetImage(), x, y, x, y); };
    const COLORREF left = pixel(0, 0), right = pixel(4, 0);
    ASSERT_NE(left, right);
    bitmap.Mirror({middle, 0}, {middle, 100}, &places[0]);
    EXPECT_EQ(bitmap.GetCorners(), frame);
    EXPECT_EQ(pixel(0, 0), right);
    bitmap.Mirror({0, 0}, {70, 100}, &places[0]); // diagonal: changes nothing
    EXPECT_EQ(bitmap.GetCorners(), frame);
    auto records = data->TakeUndoRecords();
    // One record for two calls: the diagonal one files none.
    ASSERT_EQ(records.size(), 1);
    records[0].takeBack();
    EXPECT_EQ(pixel(0, 0), left);

    const RECT box = {frame[0].x, frame[0].y, frame[2].x, frame[2].y};
    bitmap.MapRect(box, {box.right, box.bottom, box.left, box.top}, nullptr); // mirrored in both directions
    EXPECT_EQ(bitmap.GetCorners(), frame);
    // In an image of 5 by 4 pixels, 4, 3 is opposite to 0, 0, so both directions were reversed.
    EXPECT_EQ(pixel(4, 3), left);
}

TEST_F(Pictures, turnedBitmapsLeanToTheOtherSideInAMirror) {
    auto& bitmap = at<CV3Bitmap>(0);
    const POINT corner = bitmap.GetCorners()[0];
    bitmap.Rotate(corner, 30, nullptr);
    const POINT right = bitmap.GetCorners()[1];
    bitmap.Mirror(corner, {corner.x, corner.y + 1}, nullptr);
    // Mirrored, 30 degrees become 360 - 30. The corners are reordered as well: the old second
    // corner, reflected about corner.x, is now the first, and the fixed corner is the second.
    EXPECT_EQ(bitmap.GetAngle(), 330);
    EXPECT_EQ(bitmap.GetCorners()[0], (POINT{2 * corner.x - right.x, right.y}));
    EXPECT_EQ(bitmap.GetCorners()[1], corner);
}

// Independent of the rotation of the frame.
TEST_F(Pictures, areTurnedOverWithTheirFrame) {
    auto& bitmap = at<CV3Bitmap>(0);
    const auto firstPixel = [&] { return KBLSuckColor(bitmap.GetImage(), 0, 0, 0, 0); };
    const auto pulledOver = [](const Frame& f) { // drags the second side across the last one
        // Reflects the second corner through the first: with the first at {0, 0}, {10, 0} becomes
        // {-10, 0}. The third corner follows along the unchanged last side.
        const POINT across = {2 * f[0].x - f[1].x, 2 * f[0].y - f[1].y};
        return Frame{f[0], across, {across.x + f[3].x - f[0].x, across.y + f[3].y - f[0].y}, f[3]};
    };
    // At 90 degrees the first side is vertical on the page, so comparing x coordinates alone would
    // not show that it is reversed.
    bitmap.Rotate(bitmap.GetCorners()[0], 90, nullptr);
    const COLORREF left = firstPixel();
    const Frame over = pulledOver(bitmap.GetCorners());
    bitmap.Reshape(over, &places[0]);
    // This is over with its corners exchanged in pairs. The first side points the way it did
    // before, which is why the angle stays 90 while the image is mirrored.
    EXPECT_EQ(bitmap.GetCorners(), (Frame{over[1], over[0], over[3], over[2]}));
    EXPECT_EQ(bitmap.GetAngle(), 90);
    EXPECT_NE(firstPixel(), left);
    data->TakeUndoRecords()[0].takeBack();
    EXPECT_EQ(firstPixel(), left);

    auto& embedded = at<CV3OleObject>(2); // pictures of embedded objects are never mirrored
    const Frame frame = embedded.GetCorners();
    embedded.Reshape(pulledOver(frame), nullptr);
    // The corner that stayed in place has become the second, so the frame runs in its old
    // direction again.
    EXPECT_EQ(embedded.GetCorners()[1], frame[0]);
}

TEST_F(Pictures, bitmapsTakeBlocksWithTheirMasks) {
    // A packed bitmap of one row, with space for the two colours of 1-bit images.
    struct Block {
        BITMAPINFOHEADER header;
        // For 1 bit the first two values are the colours and 0x80 is the row, whose top bit is the
        // first pixel. For 24 bits the row begins at data[0].
        uint32_t data[3] = {0, 0xFFFFFF, 0x80};
    };
    const auto block = [](uint16_t bits, int width = 1) {
        const HGLOBAL memory = GlobalAlloc(0, sizeof(Block));
        const BlockLock<Block> lock(memory);
        *lock.get() = {};
        lock->header.biSize = sizeof(BITMAPINFOHEADER);
        lock->header.biWidth = width;
        lock->header.biHeight = lock->header.biPlanes = 1;
        lock->header.biBitCount = bits;
        // Stored low byte first as 1E 14 0A, which is blue 30, green 20, red 10.
        if (bits == 24) lock->data[0] = 0x0A141E;
        return memory;
    };
    const HGLOBAL colors = block(24), mask = block(1), wideMask = block(1, 2);
    auto& bitmap = at<CV3Bitmap>(0);
    const uint32_t before = bitmap.GetImageHandle();
    EXPECT_EQ(bitmap.SetImageFromBlocks(colors, colors, {}), E_OUTOFMEMORY); // the mask must not have colours
    EXPECT_EQ(bitmap.SetImageFromBlocks(colors, wideMask, {}), E_OUTOFMEMORY);
    EXPECT_EQ(bitmap.SetImageFromBlocks(nullptr, mask, {}), E_OUTOFMEMORY);
    EXPECT_EQ(bitmap.GetImageHandle(), before);
    EXPECT_EQ(bitmap.SetImageFromBlocks(colors, mask, {}), S_OK);
    EXPECT_EQ(KBLSuckColor(bitmap.GetImage(), 0, 0, 0, 0), RGB(10, 20, 30));
    EXPECT_TRUE(KBLGetImageTransparentImageEx(bitmap.GetImage()));
    // The entry names the colour of the only pixel, so the image becomes transparent without a
    // mask.
    const KblTransparencyEntry entry{.red = 10, .green = 20, .blue = 30};
    EXPECT_EQ(bitmap.SetImageFromBlocks(colors, nullptr, {&entry, 1}), S_OK);
    EXPECT_TRUE(KBLIsImageTransparent(bitmap.GetImage()));
    // The blocks stay with the caller, who has passed colors several times by now.
    for (const HGLOBAL each : {colors, mask, wideMask})
        GlobalFree(each);
}

// The objects that a mirrored metafile is converted to are mirrored too.
TEST_F(Pictures, mirroredMetafilesStayMirrored) {
    auto& metafile = at<CV3Metafile>(1);
    const CV3Bounds frame = metafile.GetShapeBounds();
    // The line is the top edge, so the metafile ends up on its other side: top + 27000 becomes top
    // - 27000, and x stays.
    metafile.Mirror({0, frame.top}, {100, frame.top}, nullptr);
    const auto shapes = metafile.ConvertToCurves();
    ASSERT_EQ(shapes.size(), 2);
    const auto& red = dynamic_cast<const CV3Polyline&>(*shapes[0]);
    EXPECT_NEAR(red.GetNodes()[0].point.x, frame.left + 3000, 1);
    EXPECT_NEAR(red.GetNodes()[0].point.y, frame.top - 27000, 1);
}

TEST_F(Pictures, metafilesBreakUpIntoShapes) {
    const CV3Bounds frame = at<CV3Metafile>(1).GetShapeBounds();
    ASSERT_TRUE(data->ConvertToCurves(places[1]));
    const auto& objects = (*places[1].layer)->objects;
    ASSERT_EQ(objects.GetCount(), 4);
    // The first shape takes over the metafile's node, so places[1] still leads to it; the second
    // gets a node of its own behind it.
    const auto& red = at<CV3Polyline>(1);
    const auto& blue = dynamic_cast<const CV3Polyline&>(*objects.GetAt(2)->object);
    EXPECT_EQ(red.GetFill().color.rgb, RGB(220, 30, 40));
    EXPECT_EQ(red.GetPen().style, CV3Pen::noOutline);
    EXPECT_EQ(blue.GetFill().color.rgb, RGB(0, 0, 120));
    ASSERT_EQ(red.GetNodes().size(), 4);
    EXPECT_TRUE(red.IsClosedShape());
    // The red rectangle is at 100 to 900 of 1000 units, in a square of 30000.
    EXPECT_NEAR(red.GetNodes()[0].point.x, frame.left + 3000, 1);
    EXPECT_NEAR(red.GetNodes()[0].point.y, frame.top + 27000, 1);
    // Taken back from the last to the first, so that each record finds the state its change had
    // left.
    auto records = data->TakeUndoRecords();
    for (auto record = records.rbegin(); record != records.rend(); ++record)
        record->takeBack();
    EXPECT_EQ(objects.GetCount(), 3);
    EXPECT_EQ(at<CV3Metafile>(1).GetShapeBounds(), frame);
}

TEST_F(Pictures, embeddedObjectsShowWhatTheyLeft) {
    auto& object = at<CV3OleObject>(2);
    const Owned<HENHMETAFILE> picture = object.GetPicture();
    RECT frame, bounds;
    ASSERT_TRUE(GetEnhMetaFileFrame(picture, &frame, &bounds));
    EXPECT_NEAR(frame.width(), 4000, 40);
    EXPECT_NEAR(frame.height(), 3000, 40);
    EXPECT_GT(bounds.width(), 50);

    CV3DocData other{CV3PageSetup()};
    CV3PageNode& page = *other.pages.GetAt(1);
    other.TakeObjects(*data, *data->pages.GetAt(1), page, page->layers.GetFirst());
    EXPECT_EQ(object.GetStorageName(), "OleObj0");
    EXPECT_TRUE(object.GetPicture());
}

TEST(Presentation, picturesFillTheirSize) {
    constexpr int32_t numbered = -1, device = 4, side = 300, red = 0xFF0000; // side: 3 millimetres
    // The 44 bytes after the first ten values are a header of 40 and one row of three colour
    // bytes, padded to 4. Low byte first, 0xFF0000 is blue 0, green 0, red 255.
    const int32_t stream[] = {numbered, CF_DIB, device, 0,
                              0,        0,      0,      side,
                              side,     44, // the header
                              40,       1,      1,      1 | 24 << 16,
                              0,        0,      0,      0,
                              0,        0,      red}; // one pixel
    Holder<IStorage> storage;
    ASSERT_EQ(
        StgCreateDocfile("", STGM_CREATE | STGM_READWRITE | STGM_SHARE_EXCLUSIVE | STGM_DELETEONRELEASE, storage.out()),
        S_OK);
    const auto* bytes = reinterpret_cast<const uint8_t*>(stream);
    ASSERT_EQ(writeStream(*storage, "\2OlePres000", {bytes, sizeof stream}), S_OK);
    const Owned<HENHMETAFILE> picture = presentationOf(*storage, {});
    ASSERT_TRUE(picture);
    const Canvas canvas(100, 100);
    ASSERT_TRUE(PlayEnhMetaFile(canvas.dc(), picture, {0, 0, 100, 100}));
    // Its eleven pixels are a little smaller than the stated size.
    EXPECT_EQ(GetPixel(canvas.dc(), 95, 95), RGB(255, 0, 0));
}
} // namespace
