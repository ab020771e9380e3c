/*
 * Tests the exported functions for drawings with small files written into a temporary folder: the
 * lists of formats, detection, loading, saving, the clipboard, handles and previews of metafiles.
 * The table of handles and the count of library uses are shared by the whole process. Each test
 * therefore deletes the drawings it has loaded and balances its calls of KVLInitLibraries(), or
 * else the exact numbers expected elsewhere would shift.
 */
#include "imaging/drawings/drawings.h"

#include "imaging/core/images.h"
#include "imaging/drawings/drawing_formats.h"
#include "imaging/drawings/test_drawing_files.h"
#include "platform/objects/clipboard.h"

TEST(Drawings, OnlyWhatIsReadAndWrittenIsOffered) {
    const auto listed = [](int (*enumerate)(int, KblFormatRecord*)) {
        std::string extensions;
        KblFormatRecord format;
        // The enumerator ends the loop by returning 0 for the first index after the last format.
        for (int i = 0; enumerate(i, &format); ++i)
            extensions += format.extension;
        return extensions;
    };
    EXPECT_EQ(listed(KVLEnumerateImportFormats), ".wmf.emf.kmf.kmp.eps.ps.ai.kmf.kcl");
    EXPECT_EQ(listed(KVLEnumerateExportFormats), ".wmf.emf.kmf.kmp.dxf.plt.hgl.eps.ai.pdf");
    KblFormatRecord format;
    EXPECT_FALSE(KVLEnumerateImportFormats(-1, &format));
    EXPECT_FALSE(KVLGetFormatName(1000, &format));
    EXPECT_EQ(KVLGetFormatFileExt("photograph.tif"), 0);
}

TEST(Drawings, AreKnownByTheirFirstBytes) {
    const DrawingFiles files;
    // The content wins over the name: a.kmf holds a plain metafile and is 1010. Where the content
    // says nothing, as in b.KMF, the extension decides, in upper or lower case.
    const struct {
        const char* name;
        std::string bytes;
        int format;
    } cases[] = {{"a.kmf", plainMetafile(), 1010},
                 {"b.KMF", "something else", 1041},
                 {"c.kmf", word32(0) + word32(0xD4015ADD) + word32(0x12345678) + std::string(80, 0), 1040},
                 {"d.cdr", words({666, 5}), 1030},
                 {"*.eps", "", 0},
                 {"e.txt", "text", 0}};
    for (const auto& each : cases)
        EXPECT_EQ(KVLGetFormatFile(files.put(each.name, each.bytes).c_str()), each.format) << each.name;
    // Only the name counts here, so the result is 1090, although the same name gave 0 when the
    // file was examined.
    EXPECT_EQ(KVLGetFormatFileExt("*.eps"), 1090);
    EXPECT_EQ(KVLGetFormatFileExt("*"), 0);
}

TEST(Drawings, MetafilesKeepTheirSizeThroughEveryForm) {
    const DrawingFiles files;
    // The picture is 10000 by 5000 units at 1000 units per inch, so 10 by 5 inches. The file info
    // reports the units; the loaded drawing has hundredths of a millimetre, 2540 per inch, which
    // makes 25400 by 12700.
    const std::string path = files.put("a.wmf", placedMetafile(-5000, 0, 5000, 5000, 1000));
    KvlFileInfo info;
    ASSERT_TRUE(KVLGetInfoFile(path.c_str(), &info));
    EXPECT_EQ(info.width, 10000);
    EXPECT_EQ(info.height, 5000);

    const int drawing = KVLLoadImage(path.c_str(), nullptr);
    METAFILEPICT picture;
    ASSERT_TRUE(KVLGetMetafile(&picture, drawing));
    EXPECT_EQ(picture.xExt, 25400);
    EXPECT_EQ(picture.yExt, 12700);
    DeleteMetaFile(picture.hMF);

    const std::string saved = files.folder.path + "/saved.wmf";
    EXPECT_FALSE(KVLSaveImage(drawing, saved.c_str(), 1020, 0));
    ASSERT_TRUE(KVLSaveImage(drawing, saved.c_str(), 1010, 0));
    ASSERT_TRUE(KVLGetInfoFile(saved.c_str(), &info));
    EXPECT_EQ(info.width, 10000);

    EXPECT_FALSE(KVLCopyImageToClipboard(nullptr, drawing, CF_ENHMETAFILE, 1));
    ASSERT_TRUE(KVLCopyImageToClipboard(nullptr, drawing, CF_METAFILEPICT, 1));
    // The pasted drawing is a new entry with a handle of its own, so both have to be deleted.
    const int pasted = KVLCreateImageFromClipboard(nullptr);
    EXPECT_EQ(KVLWidth(pasted), 25400);
    EXPECT_TRUE(KVLDeleteImage(pasted));
    EXPECT_TRUE(KVLDeleteImage(drawing));
}

TEST(Drawings, HandlesAreTheLowestThatAreFree) {
    const DrawingFiles files;
    const std::string path = files.put("a.wmf", plainMetafile());
    const int first = KVLLoadImage(path.c_str(), nullptr), second = KVLLoadImage(path.c_str(), nullptr);
    // Holds only if no earlier test has left a drawing behind.
    EXPECT_EQ(first, 1);
    KVLDeleteImage(first);
    EXPECT_EQ(KVLLoadImage(path.c_str(), nullptr), first);
    EXPECT_EQ(KVLWidth(first), 299);
    KVLDeleteImage(first);
    KVLDeleteImage(second);
    EXPECT_EQ(KVLWidth(first), 0);
    // A header with 0 units per inch gives no usable size, and the file is refused.
    EXPECT_EQ(KVLLoadImage(files.put("b.wmf", placedMetafile(0, 0, 9, 9, 0)).c_str(), nullptr), 0);
}

TEST(Drawings, FilesOfTheDrawingLibraryThatItCannotReadAreRefused) {
    const DrawingFiles files;
    const std::string path = files.put("a.dxf", std::string(300, '?'));
    EXPECT_EQ(KVLLoadImage(path.c_str(), nullptr), 0); // the drawing library isn't open yet
    EXPECT_EQ(KVLInitLibraries(), 1);
    EXPECT_EQ(KVLInitLibraries(), 2);
    EXPECT_EQ(KVLLoadImage(path.c_str(), nullptr), 0);
    // One call more than the two that opened the library. The extra one must leave the count at 0,
    // so that the next opening returns 1 again.
    for (int i = 0; i < 3; ++i)
        KVLFreeLibraries();
    EXPECT_EQ(KVLInitLibraries(), 1);
    KVLFreeLibraries();
}

TEST(Drawings, PreviewsOfMetafilesKeepTheirProportions) {
    const DrawingFiles files;
    // The records contain no window, so the size in the header is used.
    std::string withoutWindow = placedMetafile(0, 0, 100, 50, 96);
    // Skips the placeable header of 22 bytes and the metafile header of 18, then removes the 20
    // bytes of records that set the window.
    withoutWindow.erase(22 + 18, 20);
    for (const std::string& metafile : {placedMetafile(0, 0, 100, 50, 96), plainMetafile(), withoutWindow}) {
        const std::string path = files.put("a.wmf", metafile);
        const OwnedImage preview(KVLLoadImagePreviewOffset(path.c_str(), 0, 40, 40, nullptr));
        ASSERT_EQ(KBLWidth(preview.get()), 40);
        // A drawing of 100 by 50 fills rows 10 to 29 of the 40 by 40 box. The first point lies in
        // the margin above it, the second in its red left part and the third in its unpainted
        // right part.
        EXPECT_EQ(colorAt(preview.get(), 5, 5), 0xFFFFFFu);
        EXPECT_EQ(colorAt(preview.get(), 5, 20), 0xFF0000u);
        EXPECT_EQ(colorAt(preview.get(), 30, 20), 0xFFFFFFu);
    }
}
