// Tests for pictures in drawings: they are stored unchanged and fitted into their frame.
#include <gtest/gtest.h>

#include "drawing/objects/pen_pack.h"
#include "drawing/objects/picture_record.h"
#include "drawing/objects/test_objects.h"
#include "drawing/painting/canvas.h"
#include "drawing/painting/picture.h"
#include "drawing/render/test_sheet.h"
#include "imaging/core/formats.h"
#include "imaging/core/owned_image.h"
#include "imaging/core/saving.h"
#include "imaging/effects/transparency.h"
#include "platform/base/file.h"
#include "platform/base/test_folder.h"
#include "platform/classes/gdi_objects.h"
#include "platform/graphics/metafiles/metafile.h"
#include "platform/graphics/saved_state.h"

namespace {
// Checks the records of pictures and how pictures stand on a page. The quarters of most test
// pictures have different colours, so single pixels tell whether a picture was turned, mirrored or
// cut off. Styles are made from records, written out and read again; the fixture puts such styles
// on a sheet as objects, paints it directly or through a metafile and compares pixels. Positions
// there are pixels of 1000 units, counted from the corner of the page.
constexpr uint32_t red = 0x0000FF, green = 0x00FF00, blue = 0xFF0000, yellow = 0x00FFFF, white = 0xFFFFFF;

// A picture of four quarters: red and green at the top, blue and yellow at the bottom.
OwnedImage quarters(int width, int height) {
    OwnedImage image(KBLCreateImage(width, height, 24));
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const uint32_t color = y < height / 2 ? (x < width / 2 ? red : green) : (x < width / 2 ? blue : yellow);
            // Rows are stored from the bottom up, so y = 0 goes into the last one.
            uint8_t* pixel = KBLGetBits(image.get()) + (height - 1 - y) * KBLGetScanBytes(image.get()) + x * 3;
            pixel[0] = GetBValue(color);
            pixel[1] = GetGValue(color);
            pixel[2] = GetRValue(color);
        }
    return image;
}

// The record holds just the handle, so the image must live until styleOf has read the record.
Bytes ofImage(HIMAGE image) {
    Bytes record(36);
    RecordWriter(record.data(), recordBitmapStyle, 36).put(32, int32_t(image));
    return record;
}
// 40 bytes come before the path, and one more is left for its ending zero: 10 characters make 51
// bytes. The 1 in the header marks a record with a path, and the field at 36 says where it starts.
Bytes ofPath(const std::string& path) {
    Bytes record(41 + path.size());
    RecordWriter writer(record.data(), recordBitmapStyle, uint32_t(record.size()));
    writer.header()->reserved = 1;
    writer.put(36, 40);
    writer.putBytes(40, path.data(), path.size());
    return record;
}
// Returns an empty holder if the style refuses the record, which the checks of damaged records
// rely on.
Holder<IVnxStyle> styleOf(const Bytes& record) {
    auto style = createObject<IVnxStyle>(CLSID_VnxBitmapStyle);
    return style->WriteData(headerOf(record)) == S_OK ? style : Holder<IVnxStyle>();
}
Bytes recordOf(IVnxStyle& style) {
    uint32_t size = 0;
    EXPECT_EQ(style.GetDataSize(&size), S_OK);
    Bytes record(size);
    EXPECT_EQ(style.ReadData(size, record.data()), S_OK);
    return record;
}

TEST(Pictures, TravelAsTheFileThatTheyCameFrom) {
    const TestFolder folder;
    const OwnedImage image = quarters(640, 480);
    const std::string path = folder.path + "/a.jpg";
    ASSERT_TRUE(KBLSaveImage(image.get(), path.c_str(), jpegFormat, 0, 90, nullptr));
    const auto file = readFile(path);
    // Whether given as an image or as a path, the picture must end up inside the record, and a
    // style made from that record must write the same bytes again.
    for (const Bytes& source : {ofImage(image.get()), ofPath(path)}) {
        const auto style = styleOf(source);
        ASSERT_TRUE(style);
        const Bytes record = recordOf(*style);
        EXPECT_EQ(pictureSource(*headerOf(record)), PictureSource::record);
        const auto copy = styleOf(record);
        ASSERT_TRUE(copy);
        EXPECT_EQ(recordOf(*copy), record);
        const auto* picture = dataOf<Picture>(copy);
        EXPECT_EQ(picture->pixels({600, 400})->colors->width, 640);
        EXPECT_LT(picture->pixels({100, 75})->colors->width, 200) << "no larger than needed";
        for (const uint32_t size : {28u, 32u, 40u, uint32_t(record.size() / 2)}) {
            Bytes shorter(record.begin(), record.begin() + size);
            // The first field of the header is set to the shorter length, so the style must notice
            // the missing contents and not just a wrong size.
            memcpy(shorter.data(), &size, sizeof size);
            EXPECT_FALSE(styleOf(shorter)) << size;
        }
    }
    const auto kept = styleOf(ofPath(path));
    EXPECT_TRUE(std::ranges::equal(*dataOf<Picture>(kept)->file(), *file)) << "not coded anew";
    EXPECT_FALSE(styleOf(ofPath(folder.path + "/missing.jpg")));
    EXPECT_FALSE(styleOf(ofImage(0)));
}

class PictureObjects : public testing::Test {
protected:
    // Adds a picture with a record like those of the publishing program.
    void put(const POINT (&corners)[4], uint32_t fit, int32_t style) {
        // The corners take 32 bytes from 36, fit takes 4 from 68, and the single style reference
        // takes the rest from 72 to 80.
        Bytes record(80);
        RecordWriter writer(record.data(), recordBitmap, 80);
        writer.put(36, corners);
        writer.put(68, fit);
        putReferences(writer, 72, std::vector<StyleReference>{{style, bitmapRole}});
        const auto object = createObject<IVnxDrawObject>(CLSID_VnxBitmapObject);
        object->Init(sheet.document.get());
        ASSERT_EQ(object->WriteData(headerOf(record)), S_OK);
        const Bytes own = ::recordOf(*object);
        // The sheet gets this copy, made from the object's own record, so the painting tests also
        // show that nothing was lost in writing.
        const auto copy = createObject<IVnxDrawObject>(CLSID_VnxBitmapObject);
        copy->Init(sheet.document.get());
        ASSERT_EQ(copy->WriteData(headerOf(own)), S_OK);
        EXPECT_EQ(::recordOf(*copy), own);
        sheet.document->InsertCustomObject(copy.get(), 1, 0, nullptr);
    }
    POINT at(int x, int y) const {
        const RECT& page = *sheet.data().GetPageRect();
        return {page.left + x * 1000, page.top + y * 1000};
    }
    enum : int { inEnhancedMetafile = 100, inMetafile }; // used instead of a quality: draws with a metafile
    void paint(int quality = 5) {
        const POINT first = at(0, 0), last = at(100, 100);
        const RECT source = {first.x, first.y, last.x, last.y};
        const tagCOLORDATALITE paper = {0, white, 0};
        const DrawRequest request = {.source = source, .device = {.quality = quality}, .background = &paper};
        const RECT all = {0, 0, 100, 100};
        if (quality < inEnhancedMetafile) {
            ASSERT_EQ(sheet.document->DrawPage(canvas.dc(), all, request), S_OK);
        } else if (quality == inEnhancedMetafile) {
            HENHMETAFILE made = nullptr;
            ASSERT_EQ(sheet.document->GetPageEnhMetafile(&made, {.source = source, .background = &paper}), S_OK);
            // The temporary Owned deletes the metafile at the end of the statement, after it was
            // played.
            PlayEnhMetaFile(canvas.dc(), Owned<HENHMETAFILE>(made), all);
        } else {
            METAFILEPICT made;
            ASSERT_EQ(sheet.document->GetPageMetafile(&made, {.source = source, .background = &paper}), S_OK);
            // Brings back the mapping mode at the end of the block; otherwise GetPixel would read
            // at scaled positions.
            const SavedState kept(canvas.dc());
            SetMapMode(canvas.dc(), MM_ANISOTROPIC);
            SetViewportExtEx(canvas.dc(), all.right, all.bottom);
            PlayMetaFile(canvas.dc(), Owned<HMETAFILE>(made.hMF));
        }
    }
    uint32_t pixel(int x, int y) const { return GetPixel(canvas.dc(), x, y); }
    bool isHit(int x, int y) const {
        tagOBJECTDATA hit;
        return sheet.document->HitTest({at(x, y), 0, 1, 0}, &hit, nullptr) == S_OK;
    }

    // Must be declared before the styles, whose initialisers add to it. The temporary images there
    // live until their records have been read.
    TestSheet sheet;
    const int32_t square = sheet.add(styleOf(ofImage(quarters(40, 40).get())));
    const int32_t wide = sheet.add(styleOf(ofImage(quarters(80, 40).get())));
    const Canvas canvas{100, 100};
};

TEST_F(PictureObjects, StandAsTheirCornersSay) {
    put({at(10, 10), at(30, 10), at(30, 30), at(10, 30)}, 0, square);
    // Corners are given from the picture's point of view: upper left, upper right, lower right,
    // lower left. Here its upper edge runs down from 90, 10 to 90, 30, so red is found at 85, 15
    // and green at 85, 25.
    put({at(90, 10), at(90, 30), at(70, 30), at(70, 10)}, 0, square);  // rotated clockwise
    put({at(30, 70), at(10, 70), at(10, 90), at(30, 90)}, 0, square);  // mirrored
    put({at(70, 60), at(90, 80), at(70, 100), at(50, 80)}, 0, square); // rotated by 45 degrees
    for (const int quality : {4, 5, 6, int(inEnhancedMetafile), int(inMetafile)}) {
        SCOPED_TRACE(quality);
        paint(quality);
        // The last picture is a diamond around 70, 80 whose corners are 20 pixels away. 52, 64 is
        // inside its bounding box, but 18 + 16 is more than 20, so it must stay white.
        const struct {
            int x, y;
            uint32_t color;
        } expected[] = {{15, 15, red},   {25, 15, green}, {15, 25, blue}, {25, 25, yellow}, {5, 15, white},
                        {85, 15, red},   {85, 25, green}, {75, 15, blue}, {75, 25, yellow}, {25, 75, red},
                        {15, 75, green}, {25, 85, blue},  {70, 66, red},  {84, 80, green},  {70, 94, yellow},
                        {56, 80, blue},  {52, 64, white}, {88, 96, white}};
        for (const auto& e : expected)
            EXPECT_EQ(pixel(e.x, e.y), e.color) << e.x << "," << e.y;
    }
}

TEST_F(PictureObjects, LetShineThroughWhatTheirFileSays) {
    const OwnedImage picture = quarters(40, 40);
    OwnedImage opacity(KBLCreateImage(40, 40, 8));
    // As rows start at the bottom, the first half of the bytes is the lower half. 128 of 255 turns
    // blue over black into 0x80, and 0 in the upper half leaves the black rectangle unchanged.
    std::fill_n(KBLGetBits(opacity.get()), KBLSizeImage(opacity.get()) / 2, uint8_t(128)); // the lower half
    std::fill_n(KBLGetBits(opacity.get()) + KBLSizeImage(opacity.get()) / 2, KBLSizeImage(opacity.get()) / 2,
                uint8_t(0));
    KBLSetImageTransparentEx(picture.get(), opacity.release()); // the picture owns it now
    sheet.rectangle({at(0, 0).x, at(0, 0).y, at(100, 100).x, at(100, 100).y}, {sheet.solid(0)});
    put({at(10, 10), at(50, 10), at(50, 50), at(10, 50)}, 0, sheet.add(styleOf(ofImage(picture.get()))));
    for (const int quality : {5, int(inEnhancedMetafile), int(inMetafile)}) {
        paint(quality);
        EXPECT_EQ(pixel(20, 20), 0u) << quality;
        EXPECT_EQ(pixel(20, 40), 0x800000u) << quality;
    }
}

TEST_F(PictureObjects, HaveNoWhiteDotsAlongTurnedEdges) {
    const OwnedImage black(KBLCreateImage(40, 40, 24));
    std::fill_n(KBLGetBits(black.get()), KBLSizeImage(black.get()), uint8_t(0));
    // Black under black: wherever the turned edges were mixed with white, a pixel would differ
    // from 0.
    sheet.rectangle({at(0, 0).x, at(0, 0).y, at(100, 100).x, at(100, 100).y}, {sheet.solid(0)});
    put({at(30, 10), at(90, 30), at(70, 90), at(10, 70)}, 0, sheet.add(styleOf(ofImage(black.get()))));
    paint(inEnhancedMetafile);
    for (int y = 0; y < canvas.height; ++y)
        for (int x = 0; x < canvas.width; ++x)
            EXPECT_EQ(pixel(x, y), 0u) << x << "," << y;
}

TEST_F(PictureObjects, FitIntoTheirFrameOrFillIt) {
    // A picture of 80 x 40 in a square of 40: it shrinks to 40 x 20 and covers rows 20 to 40, so
    // row 15 is free.
    put({at(10, 10), at(50, 10), at(50, 50), at(10, 50)}, 1, wide);
    // Here it keeps 80 x 40 and loses 20 pixels on both sides. The quarters still meet in the
    // middle, so opposite corners are red and yellow.
    put({at(60, 10), at(100, 10), at(100, 50), at(60, 50)}, 2, wide);
    paint();
    EXPECT_EQ(pixel(30, 15), white) << "the whole picture leaves a part free";
    EXPECT_EQ(pixel(12, 22), red);
    EXPECT_EQ(pixel(48, 38), yellow);
    EXPECT_EQ(pixel(62, 12), red) << "the other one loses its sides";
    EXPECT_EQ(pixel(98, 48), yellow);
    EXPECT_FALSE(isHit(30, 15)) << "clicks there are meant for what lies below";
    EXPECT_TRUE(isHit(30, 22) && isHit(62, 12));
}
} // namespace
