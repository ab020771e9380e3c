/*
 * Tests the class with real files: a photograph from a helper, and pictures that cjpeg and convert
 * produce on the spot. Two of the tests delete the file as soon as it is open, so that later
 * answers can only come from the open stream. The expected sizes are those of the upright picture.
 */
#include "imaging/metadata/photograph.h"

#include "imaging/codecs/test_foreign.h"
#include "imaging/core/file_sync.h"
#include "imaging/core/formats.h"
#include "imaging/core/images.h"
#include "imaging/core/loading.h"
#include "imaging/effects/previews.h"
#include "imaging/metadata/test_photograph.h"
#include "imaging/metadata/turned_image.h"
#include "platform/base/file.h"

namespace {
// Number of file locks that are held at the moment. It is global because the handlers are lambdas
// without captures.
int held = 0;

const PixelMemory& upright(const OwnedImage& image) { // rotates a photograph from a camera that was held sideways
    // Changes the image in place, so each image may be passed only once.
    turnImage(image.get(), Turn::right);
    return ReadLock(image.get()).pixels();
}

TEST(Photograph, TellsEverythingByOneOpening) {
    const Photograph photo;
    const char* path = photo.path.c_str();
    const OwnedImage small(KBLLoadImagePreviewOffset(nullptr, path, 0, 100, 100, nullptr));
    // The sides are exchanged compared with atLeast(200, 300) below, because this function gets
    // the size of the stored picture.
    const OwnedImage large(KblLoadImageAtLeast(path, 300, 200));
    // Installed after the reference images have been loaded, so that only the locks of the
    // photograph are counted.
    KblSetFileSyncHandlers([] { ++held; }, nullptr, [] { --held; });
    {
        KblPhotograph photograph(path);
        ASSERT_TRUE(photograph);
        EXPECT_EQ(held, 0) << "another thread may read and close it";
        ASSERT_TRUE(deleteFile(photo.path)); // the open file can still be read
        EXPECT_TRUE(photograph.isReducible());
        EXPECT_EQ(photograph.size(), (SIZE{480, 640}));
        const OwnedImage preview(photograph.preview(100, 100)), whole(photograph.atLeast(200, 300)),
            fitting(photograph.within({1000, 160}));
        EXPECT_GT(psnr(ReadLock(preview.get()).pixels(), upright(small)), 99);
        EXPECT_GT(psnr(ReadLock(whole.get()).pixels(), upright(large)), 99);
        // 480 x 640 has to shrink to a quarter to be 160 high, which makes it 120 wide.
        EXPECT_EQ(KBLWidth(fitting.get()), 120);
    }
    EXPECT_EQ(held, 0);
    KblSetFileSyncHandlers(nullptr, nullptr, nullptr);
    // Only the first half of a GIF signature, which has six bytes.
    photo.put({'G', 'I', 'F'});
    KblPhotograph other(path);
    EXPECT_FALSE(other);
    EXPECT_EQ(other.preview(10, 10), 0);
}

TEST(Photograph, PanoramasWiderThanImagesHaveAPreviewOrAReason) {
    const ForeignPictures pictures;
    // A black picture: 40000 x 30 pixels of 3 bytes are 3600000 zeros.
    pictures.run("(echo P6 40000 30 255; head -c 3600000 /dev/zero) | cjpeg > #/a.jpg");
    const std::string path = pictures.path("a.jpg");
    const OwnedImage preview(KblPhotograph(path.c_str()).preview(200, 200));
    EXPECT_EQ(KBLWidth(preview.get()), 200);
    // The full width doesn't fit into an image, and KblIsTooLarge() must be able to tell users
    // why.
    EXPECT_EQ(KblPhotograph(path.c_str()).withTransparency(), 0);
    EXPECT_TRUE(KblIsTooLarge(path.c_str()));
}

TEST(Photograph, KeepsThinLinesOfPlans) {
    const ForeignPictures pictures;
    const std::string path = pictures.path("plan.png");
    pictures.run("convert -size 600x400 xc:white +antialias -draw 'line 301,0 301,399' -monochrome " + path);
    const OwnedImage shown(KblPhotograph(path.c_str()).within({150, 100}));
    ASSERT_EQ(KBLWidth(shown.get()), 150);
    // Each pixel is the mean of 4 x 4 pixels. Column 75 covers the columns 300 to 303, of which
    // 301 is black: 255 * 3 / 4 = 191.
    EXPECT_EQ(ReadLock(shown.get()).pixels().row(50)[75 * 3], 191) << "a line as wide as a quarter of a pixel";
}

TEST(Photograph, ServesEveryFormat) {
    const ForeignPictures pictures;
    // `made` is put directly before the path in the command, hence the space at its end. "tiff:"
    // without a space makes convert write a TIFF file despite the name, so the format must come
    // from the content.
    const struct {
        const char *name, *made;
        int format;
        SIZE size;
        bool isAnimation = false;
    } cases[] = {
        {"a.png", "xc:red ", pngFormat, {60, 40}},
        {"a.gif", "xc:red ", gifFormat, {60, 40}},
        {"two.gif", "xc:red xc:blue ", gifFormat, {60, 40}, true},
        {"a.bmp", "xc:red ", bmpFormat, {60, 40}},
        {"lie.png", "xc:red tiff:", tiffFormat, {60, 40}},
        {"held.tif", "xc:red -orient RightTop ", tiffFormat, {40, 60}},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        const std::string path = pictures.path(each.name);
        pictures.run("convert -size 60x40 " + std::string(each.made) + path);
        tagKblFileInfo info{};
        EXPECT_TRUE(KblGetShownInfo(path.c_str(), &info));
        EXPECT_EQ((SIZE{info.width, info.height}), each.size);
        KblPhotograph picture(path.c_str());
        ASSERT_TRUE(deleteFile(path)); // all following functions must use the open file
        EXPECT_EQ(picture.format(), each.format);
        EXPECT_EQ(picture.isAnimation(), each.isAnimation);
        const OwnedImage whole(each.isAnimation ? picture.frames() : picture.within({}));
        EXPECT_EQ((SIZE{KBLWidth(whole.get()), KBLHeight(whole.get())}), each.size);
        const OwnedImage preview(picture.preview(30, 30)), clear(picture.withTransparency());
        EXPECT_EQ(std::max(KBLWidth(preview.get()), KBLHeight(preview.get())), 30);
        // Checked last, because the size of these formats is unknown until a picture has been
        // decoded in full size.
        EXPECT_EQ(picture.size(), each.size);
    }
}
} // namespace
