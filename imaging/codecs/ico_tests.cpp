/*
 * Writes icons into memory, patches single bytes of the files and reads them back. The reader and
 * readInfo are both tried, since they must settle on the same picture of the icon. The patches
 * rely on the layout of icon files: a header of 6 bytes, a list with 16 bytes for each picture,
 * then the pictures themselves.
 */
#include "imaging/codecs/test_foreign.h"
#include "imaging/core/formats.h"
#include "imaging/core/pages.h"

namespace {
OwnedImage plain(int side, int depth) {
    OwnedImage image = createImage(side, side, depth);
    WriteLock(image.get()).pixels().row(0)[0] = 0xFF;
    return image;
}

SIZE toldSize(std::span<const uint8_t> file, int depth) {
    KblCodecHeader header;
    MemoryStream stream(file);
    findCodec(icoFormat)->rows->readInfo(stream, header);
    EXPECT_EQ(header.bpp, depth);
    return {header.width, header.height};
}

TEST(Icons, ChooseTheLargestPictureAndTellOfIt) {
    const OwnedImage icon = plain(32, 4);
    KblAddPage(icon.get(), plain(16, 8).release(), 1);
    KblAddPage(icon.get(), plain(48, 8).release(), 2);
    const auto file = written(icoFormat, icon.get());
    EXPECT_EQ(readBack(icoFormat, file).width, 48);
    const auto few = std::span(file);
    std::vector<uint8_t> two(few.begin(), few.end());
    // Byte 4 is the low byte of the count. Only the pictures of 32 and 16 pixels are still listed,
    // so 32 is now the largest, though the bytes of the third remain in the file.
    two[4] = 2; // removes the last picture from the list
    EXPECT_EQ(readBack(icoFormat, two).width, 32);
    EXPECT_EQ(toldSize(two, 4), (SIZE{32, 32}));

    KblLoadRequest second;
    // An explicit index replaces the choice of the largest: index 1 is the picture of 16 pixels,
    // while the count still tells of all 3.
    second.request = requestAll | requestIndex | requestTransparency;
    second.index = 1;
    MemoryStream again(file);
    findCodec(icoFormat)->reader->read(again, second, Transfer(Transfer::load));
    EXPECT_EQ(second.count, 3);
    EXPECT_EQ(ReadLock(second.image.get()).pixels().width, 16);
    EXPECT_EQ(again.position(), file.size());
}

TEST(Icons, KeepTheirTransparency) {
    const ForeignPictures pictures;
    for (int depth : {1, 8}) {
        // A width of 300 doesn't fit into the single byte that the list has for it, so it must
        // come from the picture's own header.
        const OwnedImage icon = createImage(gradient(300, 20));
        const Pixels mask = newPixels(300, 20, depth);
        // At 1 bit, byte 3 covers the pixels 24 to 31; at 8 bits it is pixel 3 alone.
        mask->row(2)[3] = depth == 1 ? 0xFF : 77;
        WriteLock(icon.get())->alphaImage = createImage(mask);
        const auto file = written(icoFormat, icon.get());
        const KblLoadRequest back = readBack(icoFormat, file);
        EXPECT_EQ(back.width, 300);
        const ReadLock reading(back.image.get()), readMask(reading->alphaImage.get());
        ASSERT_EQ(readMask.pixels().bitsPerPixel, depth);
        EXPECT_TRUE(std::equal(mask->row(2), mask->row(2) + mask->rowBytes, readMask.pixels().row(2)));
        // Read without requestTransparency, transparent pixels become white. A set bit means
        // transparent in a mask of 1 bit, hence pixel 24; with 8 bits it is the value 0, hence
        // pixel 0.
        EXPECT_EQ(colorAt(readBack(icoFormat, file, requestAll).image.get(), depth == 1 ? 24 : 0, 2), 0xFFFFFFu);
    }
}

// Like today's icons: the largest picture is a PNG file, and its size of 256 is stored as 0.
TEST(Icons, HoldPngPictures) {
    const OwnedImage large = createImage(gradient(256, 256));
    const Pixels alpha = newPixels(256, 256, 8);
    alpha->row(2)[3] = 77;
    WriteLock(large.get())->alphaImage = createImage(alpha);
    const auto png = written(pngFormat, large.get());
    auto file = written(icoFormat, plain(16, 8).get());
    // The new list entry shifts everything behind it by 16 bytes, so the PNG file will begin 16
    // bytes after the present end.
    const auto size = uint32_t(png.size()), offset = uint32_t(file.size() + 16);
    std::vector<uint8_t> entry = {0, 0, 0, 0, 1, 0, 32, 0};
    for (const uint32_t number : {size, offset})
        for (int shift = 0; shift < 32; shift += 8)
            entry.push_back(uint8_t(number >> shift));
    file[4] = 2;
    file[18] = uint8_t(file[18] + 16); // moves the first picture
    file.insert(file.begin() + 22, entry.begin(), entry.end());
    file.insert(file.end(), png.begin(), png.end());
    const KblLoadRequest back = readBack(icoFormat, file);
    EXPECT_EQ(back.width, 256);
    // The list entry claims 32 bits, but the expected depth is 24: the alpha channel is not
    // counted.
    EXPECT_EQ(toldSize(file, 24), (SIZE{256, 256}));
    const ReadLock reading(back.image.get()), mask(reading->alphaImage.get());
    EXPECT_GT(psnr(reading.pixels(), *gradient(256, 256)), 99);
    EXPECT_EQ(mask.pixels().row(2)[3], 77);
    EXPECT_EQ(colorAt(readBack(icoFormat, file, requestAll).image.get(), 0, 0), 0xFFFFFFu);
}

TEST(Icons, AreNoCursors) {
    auto file = written(icoFormat, plain(16, 8).get());
    file[2] = 2;
    EXPECT_EQ(errorOf([&] { readBack(icoFormat, file); }), KxlError::wrongFormat);
    // With the type of an icon restored, 200 bytes hold the whole list but only a part of the
    // picture. That is a read error, not a wrong format.
    file[2] = 1;
    EXPECT_EQ(errorOf([&] { readBack(icoFormat, std::span(file).first(200)); }), KxlError::read);
}
} // namespace
