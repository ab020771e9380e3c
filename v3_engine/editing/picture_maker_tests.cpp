// Pictures come from files of all kinds.
#include "v3_engine/editing/picture_maker.h"

#include "imaging/drawings/test_drawing_files.h"
#include "platform/classes/device_contexts.h"
#include "v3_engine/editing/test_hand.h"
#include "v3_engine/objects/bitmap.h"
#include "v3_engine/objects/metafile.h"

namespace {
class PlacedPictures : public OldPage {
protected:
    // True if the file was read, since placePicture returns null otherwise and no editor is
    // started.
    bool start(const std::string& name, const std::string& bytes) {
        startEditing(document, placePicture(files.put(name, bytes), document, *this));
        return document.editor != nullptr;
    }
    template <typename Kind>
    const Kind& placed() const {
        EXPECT_FALSE(document.editor) << "once is enough";
        return dynamic_cast<Kind&>(*document.selection.GetObjects().at(0).object->object);
    }
    const DrawingFiles files;
};

TEST_F(PlacedPictures, fillTheirFrameOrHaveTheirOwnSize) {
    // Writes an image of the given size and returns the bytes of the file, so that start can store
    // them under another name.
    const auto bitmapFile = [&](int width, int height) {
        const std::string path = files.folder.path + "/empty.bmp";
        const OwnedImage image(KBLCreateImage(width, height, 24));
        EXPECT_TRUE(KBLSaveImage(image.get(), path.c_str(), bmpFormat, 0, 0, nullptr));
        return readTextFile(path).valueOr({});
    };
    const std::string file = bitmapFile(96, 48);
    ASSERT_TRUE(start("a.bmp", file));
    // This drag goes towards smaller coordinates, yet the corners must come out in order.
    drag("43", "12");
    EXPECT_EQ(placed<CV3Bitmap>().GetCorners(), frameOf({at("12").x, at("12").y, at("43").x, at("43").y}));
    ASSERT_TRUE(start("a.bmp", file));
    // The frame is 4 by 2 steps, the proportion of 96 to 48 pixels, so Ctrl has nothing to
    // correct.
    drag("11", "53", MK_CONTROL);
    EXPECT_EQ(placed<CV3Bitmap>().GetCorners()[2], at("53"));
    ASSERT_TRUE(start("a.bmp", file));
    click("11");
    // 96 by 48 pixels at 96 per inch are 1 by 0.5 inches, or 25400 by 12700 units.
    EXPECT_EQ(placed<CV3Bitmap>().GetCorners()[2], (POINT{at("11").x + 25400, at("11").y + 12700}));
    EXPECT_EQ(KBLWidth(placed<CV3Bitmap>().GetImage()), 96);
    // 3000 pixels are 31.25 inches, more than the page is wide.
    ASSERT_TRUE(start("huge.bmp", bitmapFile(3000, 30)));
    click("11");
    EXPECT_EQ(placed<CV3Bitmap>().GetShapeBounds().Width(), document.GetMeasure().page.width());
    EXPECT_FALSE(start("a.txt", "no picture"));
}

TEST_F(PlacedPictures, areMetafilesToo) {
    // The header of the first gives 50 units per inch, so 100 by 50 units are 2 by 1 inches. The
    // second has no header, and its units count as pixels of the screen.
    const struct {
        const char* what;
        std::string bytes;
        double width, height; // inches
    } cases[] = {
        {"placed", placedMetafile(0, 0, 100, 50, 50), 2, 1},
        {"plain", plainMetafile(), 100 / 96.0, 50 / 96.0},
    };
    for (const auto& [what, bytes, width, height] : cases) {
        ASSERT_TRUE(start("a.wmf", bytes)) << what;
        click("11");
        const auto& metafile = placed<CV3Metafile>();
        EXPECT_NEAR(metafile.GetShapeBounds().Width(), width * 25400, 1) << what;
        EXPECT_NEAR(metafile.GetShapeBounds().Height(), height * 25400, 1) << what;
        EXPECT_EQ(metafile.GetExtent(), (RECT{0, 0, 100, 50})) << what;
        // The header is gone in both cases: what is kept equals the plain file.
        const std::string plain = plainMetafile();
        const std::vector<uint8_t> kept = GetMetaFileBitsEx(metafile.GetMetafile());
        EXPECT_EQ(std::string(kept.begin(), kept.end()), plain) << what;
    }
    // The header of 22 bytes is whole, but the records after it are cut off.
    EXPECT_FALSE(start("a.wmf", placedMetafile(0, 0, 100, 50, 50).substr(0, 30)));
}

TEST_F(PlacedPictures, recordEnhancedMetafilesAnew) {
    // That is 2 by 1 inches, as an inch has 2540 of these units.
    const RECT frame = {0, 0, 5080, 2540}; // hundredths of a millimetre
    HDC dc = CreateEnhMetaFile(nullptr, &frame);
    Rectangle(dc, 0, 0, 20, 20);
    const Owned<HENHMETAFILE> drawn = CloseEnhMetaFile(dc);
    const std::vector<uint8_t> bits = GetEnhMetaFileBits(drawn);
    ASSERT_TRUE(start("a.emf", {bits.begin(), bits.end()}));
    click("11");
    EXPECT_NEAR(placed<CV3Metafile>().GetShapeBounds().Width(), 2 * 25400, 100);
    int rectangles = 0;
    EnumMetaFile(CMemoryDC(nullptr), placed<CV3Metafile>().GetMetafile(),
                 [&](HDC, MetaHandles&, const MetaRecord& record) {
                     // Either of two records can stand for the rectangle, and together they must
                     // occur just once.
                     rectangles += record.function == 0x041B || record.function == 0x0324;
                     return true;
                 });
    EXPECT_EQ(rectangles, 1);
}
} // namespace
