/*
 * Checks loading end to end: pictures are made in memory, saved to a temporary folder or a stream,
 * loaded through the exported functions and compared. The Loading fixture supplies the folder and
 * a gradient of 300 x 200 pixels, so these numbers recur as expected sizes. Lossless formats are
 * compared by pixels, JPEG files by size or with a tolerance. Cancelling uses state shared by the
 * whole process, so a test that locks it has to unlock it again.
 */
#include "imaging/core/loading.h"

#include <thread>

#include "imaging/core/formats.h"
#include "imaging/core/images.h"
#include "imaging/core/palettes.h"
#include "imaging/core/saving.h"
#include "imaging/core/test_images.h"
#include "imaging/effects/previews.h"
#include "platform/base/test_folder.h"
#include "platform/objects/streams.h"

namespace {
// Googletest builds a new fixture for each test, so names like a.png can be used again in several
// tests.
struct Loading : testing::Test {
    std::string save(const std::string& name, int format, HIMAGE image) {
        const std::string path = folder.path + "/" + name;
        // EXPECT instead of ASSERT, because a function that returns a value can't use the latter.
        // The path is returned even if saving has failed.
        EXPECT_EQ(KBLSaveImage(image, path.c_str(), format, 0, 95, nullptr), 1);
        return path;
    }
    const TestFolder folder;
    const OwnedImage picture = createImage(gradient(300, 200));
};

// Cameras and users give files wrong extensions.
TEST_F(Loading, GoesByTheContent) {
    // 3 formats under 5 names give 15 files. The TGA and GIF names never match the content, the
    // others match once each.
    for (int format : {bmpFormat, jpegFormat, pngFormat})
        for (const char* name : {"a.bmp", "a.jpg", "a.png", "a.tga", "a.gif"}) {
            const std::string path = save(name, format, picture.get());
            const OwnedImage image(KBLLoadImage(nullptr, path.c_str(), nullptr));
            EXPECT_EQ(KBLWidth(image.get()), 300) << name << " with " << format;
            // Format 0 at offset 0 takes the format from the extension, so this covers the
            // correction in settledFormat() too.
            const OwnedImage asItIs(KblLoadImageFromFile(path.c_str(), 0, 0, 0, nullptr, nullptr, nullptr));
            EXPECT_EQ(KBLHeight(asItIs.get()), 200) << name << " with " << format;
            tagKblFileInfo info{};
            EXPECT_EQ(KBLGetInfoFile(path.c_str(), &info), 1) << name << " with " << format;
            EXPECT_EQ(info.format, format) << name;
        }
    EXPECT_EQ(KBLLoadImage(nullptr, (folder.path + "/missing.png").c_str(), nullptr), 0);
}

TEST_F(Loading, FindsAPictureInsideAFile) {
    const std::string path = folder.path + "/album.dat";
    File file = *File::open(path, FileMode::create);
    const auto png = written(pngFormat, picture.get());
    // The 77 bytes in front belong to no picture. Loading from the start must therefore fail, and
    // loading at offset 77 must find the PNG in spite of the extension.
    ASSERT_TRUE(file.write(std::string(77, 'x')) && file.write(png.data(), png.size()) && file.close());
    EXPECT_EQ(KBLLoadImage(nullptr, path.c_str(), nullptr), 0);
    const OwnedImage image(KBLLoadImageOffset(nullptr, path.c_str(), 77, nullptr));
    // PNG is lossless, so the ratio has to be far above what a lossy format reaches.
    EXPECT_GT(psnr(ReadLock(image.get()).pixels(), *gradient(300, 200)), 99);
    EXPECT_EQ(KblGetFileFormat(path.c_str(), 77), pngFormat);
}

TEST_F(Loading, KnowsFilesWithoutDecodingThem) {
    tagKblFileInfo info;
    WriteLock(picture.get())->resolution = {Resolution::inch, 300, 300};
    ASSERT_EQ(KBLGetInfoFile(save("a.jpg", jpegFormat, picture.get()).c_str(), &info), 1);
    EXPECT_EQ(info.width, 300);
    EXPECT_EQ(info.xDpi, 300);
    // 300 pixels of 3 bytes are 900 bytes per row, which is a multiple of 4 and needs no padding.
    EXPECT_EQ(info.imageSize, 900 * 200);
    EXPECT_STREQ(info.description, "JPEG compression, YCbCr");
    ASSERT_EQ(KBLGetInfoFile(save("a.png", pngFormat, picture.get()).c_str(), &info), 1);
    // PNG stores whole dots per metre: 300 dpi become 11811, which are 299.9994 dpi when converted
    // back. The value has to be rounded, not cut off.
    EXPECT_EQ(info.xDpi, 300);
    EXPECT_EQ(info.bpp, 24);
}

TEST_F(Loading, TellsGreyPicturesFromColouredOnes) {
    for (const int format : {bmpFormat, pcxFormat, tgaFormat, pngFormat, bmiFormat})
        for (const bool isGrey : {false, true}) {
            // The palette from newPixels() must contain a colour for the second case; only
            // setGreyRamp() makes it grey.
            const Pixels pixels = newPixels(30, 20, 8);
            if (isGrey) setGreyRamp(*pixels);
            KblFormatRecord record;
            ASSERT_TRUE(KBLGetFormatName(format, &record));
            const std::string path = save(std::string("a") + record.extension, format, createImage(pixels).get());
            const OwnedImage image(KblLoadImageFromFile(path.c_str(), 0, 0, 0xFFFF, nullptr, nullptr, nullptr));
            EXPECT_EQ(ReadLock(image.get())->format.colorMode == tagKxlFormatInfo::grey, isGrey) << path;
        }
}

TEST_F(Loading, GoesThroughStreams) {
    Holder<IStream> stream;
    ASSERT_TRUE(SUCCEEDED(CreateStreamOnHGlobal(nullptr, true, stream.out())));
    ASSERT_EQ(KBLSaveImageOleStream(picture.get(), stream.get(), bmpFormat), 1);
    // A marker behind the picture, to see where loading leaves the stream.
    const uint32_t after = 12345;
    stream->Write(&after, 4, nullptr);
    EXPECT_EQ(KBLSaveImageOleStream(picture.get(), stream.get(), pngFormat), 0)
        << "only two formats are kept in streams";

    stream->Seek(0, STREAM_SEEK_SET, nullptr);
    const OwnedImage image(KBLLoadImageOleStream(nullptr, stream.get(), nullptr));
    EXPECT_GT(psnr(ReadLock(image.get()).pixels(), *gradient(300, 200)), 99);
    uint32_t next = 0;
    stream->Read(&next, 4, nullptr);
    // Fails if loadFromStream() reads ahead without returning to the end of the picture.
    EXPECT_EQ(next, after);
}

TEST_F(Loading, StopsWhenAskedTo) {
    const std::string path = save("a.png", pngFormat, picture.get());
    // Static, because the lambda has to convert to a plain function pointer and so can't capture
    // anything.
    static int calls;
    calls = 0;
    const KblYield stop = [] {
        if (++calls == 5) KBLBreakLoad();
    };
    EXPECT_EQ(KBLLoadImage(nullptr, path.c_str(), stop), 0);
    // The load must end at the fifth call, without calling back once more.
    EXPECT_EQ(calls, 5);
    // The same callback now asks for a stop in vain, and the load has to finish.
    KBLLockBreakLoad(1);
    calls = 0;
    EXPECT_NE(OwnedImage(KBLLoadImage(nullptr, path.c_str(), stop)).get(), 0);
    // Without this, later loads in the process could not be cancelled.
    KBLLockBreakLoad(0);
}

TEST_F(Loading, MakesPreviewsThatFit) {
    for (const char* name : {"a.jpg", "a.png"}) {
        const std::string path = save(name, KBLGetFormatFileNDA(name), picture.get());
        const OwnedImage preview(KBLLoadImagePreviewOffset(nullptr, path.c_str(), 0, 92, 69, nullptr));
        EXPECT_EQ(KBLWidth(preview.get()), 92);
        // The width is the limit: 200 * 92 / 300 is 61.3, so 61 rows. Using the full 69 rows would
        // need a width of 103.
        EXPECT_EQ(KBLHeight(preview.get()), 61);
        EXPECT_NEAR(int(colorAt(preview.get(), 46, 30) & 255), 128, 4);
    }
}

// 40 x 30 fits into 92 x 69, so nothing has to be averaged and the depth can stay at 1 bit.
TEST_F(Loading, PlansOfOneBitTakeNoMoreForTheirPreviews) {
    const std::string path = save("plan.png", pngFormat, OwnedImage(KBLCreateImage(40, 30, 1)).get());
    const OwnedImage preview(KBLLoadImagePreviewOffset(nullptr, path.c_str(), 0, 92, 69, nullptr));
    EXPECT_EQ(KBLbpp(preview.get()), 1);
}

TEST_F(Loading, SharpensReducedPreviews) {
    const Pixels pixels = newPixels(200, 100, 24);
    // The inner call fills 300 bytes, or 100 pixels, with 100 and returns the place where the
    // outer one continues with 200. The edge is at x = 100.
    for (int y = 0; y < 100; ++y)
        std::fill_n(std::fill_n(pixels->row(y), 300, uint8_t(100)), 300, uint8_t(200));
    const std::string path = save("edge.png", 100, createImage(pixels).get());
    const OwnedImage reduced(KBLLoadImagePreviewOffset(nullptr, path.c_str(), 0, 50, 50, nullptr));
    // 200 x 100 becomes 50 x 25, so the edge moves to x = 25. Sharpening pushes the first bright
    // pixel above its 200, while the one at 40 is too far away to change.
    EXPECT_GT(colorAt(reduced.get(), 25, 9) & 255, 205u);
    EXPECT_EQ(colorAt(reduced.get(), 40, 9) & 255, 200u);
    const OwnedImage whole(KBLLoadImagePreviewOffset(nullptr, path.c_str(), 0, 500, 500, nullptr));
    EXPECT_EQ(colorAt(whole.get(), 100, 9) & 255, 200u) << "it fits as it is";
}

TEST(Previews, AreExactAverages) {
    const OwnedImage image = createImage(5, 2, 1);
    // 0xF8 is 11111000 in binary: the five pixels of the first row are set, those of the second
    // are not.
    WriteLock(image.get()).pixels().row(0)[0] = 0xF8;
    EXPECT_EQ(KxlNormalizePreviewSize(image.get(), 9, 9, 0), 0) << "it fits";
    // 2 * 2 / 5 is 0.8 rows, which would become 0 if it were cut off.
    const OwnedImage half(KxlNormalizePreviewSize(image.get(), 2, 9, 0));
    EXPECT_EQ(KBLHeight(half.get()), 1) << "never without any row";
    // One black and one white row average to 127.5, rounded up to 128 or 0x80.
    EXPECT_EQ(colorAt(half.get(), 0, 0), 0x808080u);
    const HIMAGE small = KBLCreateImage(5, 5, 8);
    // With 1 as the last argument an image that fits is returned itself instead of 0. The
    // OwnedImage around the result deletes it, so `small` must not be deleted again.
    EXPECT_EQ(OwnedImage(KxlNormalizePreviewSize(small, 9, 9, 1)).get(), small);
}

// 40 loads of the same file on 8 threads, to show that they don't disturb each other through
// shared state.
TEST_F(Loading, RunsOnManyThreadsAtOnce) {
    const std::string path = save("a.jpg", jpegFormat, picture.get());
    std::vector<std::thread> threads;
    for (int i = 0; i < 8; ++i)
        threads.emplace_back([&] {
            for (int n = 0; n < 5; ++n)
                EXPECT_EQ(KBLWidth(OwnedImage(KBLLoadImage(nullptr, path.c_str(), nullptr)).get()), 300);
        });
    // The threads refer to `path` and must have ended before it is destroyed.
    for (std::thread& thread : threads)
        thread.join();
}
} // namespace
