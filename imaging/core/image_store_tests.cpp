/*
 * Checks the image store both through the exported KBL functions and through the internal locks,
 * so the two views of one image are compared with each other. The first tests fix the numbering of
 * handles, depths and row sizes, the next ones the sharing of pixels and headers, and the last
 * ones locks, deletion and use by many threads. The store belongs to the whole process, so tests
 * that expect certain handles or a certain number of images depend on which images are alive when
 * they begin.
 */
#include "imaging/core/image_store.h"

#include <atomic>
#include <cstring>
#include <thread>

#include <gtest/gtest.h>

#include "imaging/core/errors.h"
#include "imaging/core/images.h"
#include "platform/base/memory_block.h"

namespace {
using namespace std::chrono_literals;

TEST(Images, TakeTheLowestFreeHandle) {
    HIMAGE images[5];
    for (HIMAGE& image : images)
        image = KBLCreateImage(4, 4, 24);
    // The higher handle is freed first, so a store that reused handles in the order of their
    // release would return images[3] first and fail.
    KBLDeleteImage(images[3]);
    KBLDeleteImage(images[1]);
    EXPECT_EQ(KBLCreateImage(4, 4, 8), images[1]);
    EXPECT_EQ(KBLCreateImage(4, 4, 8), images[3]);
    for (HIMAGE image : images)
        KBLDeleteImage(image);
    EXPECT_EQ(KBLWidth(images[0]), 0);
    // The image is already gone, but KBLDeleteImage() returns 1 for any handle except 0.
    EXPECT_EQ(KBLDeleteImage(images[0]), 1);
    EXPECT_EQ(KBLDeleteImage(0), 0);
}

TEST(Images, AreLimitedInNumberNotByAccident) {
    std::vector<OwnedImage> all;
    // Ends when the creation returns 0, which happens at the limit. An image that is still alive
    // from elsewhere would make the count smaller than 32767.
    while (HIMAGE image = KBLCreateImage(1, 1, 1))
        all.emplace_back(image);
    EXPECT_EQ(all.size(), 32767u);
    EXPECT_EQ(KBLWidth(all.back().get()), 1);
    all.pop_back();
    // Handles were given out in ascending order, so pop_back() freed the highest one. The new
    // image isn't in `all` and has to be deleted by its number.
    EXPECT_EQ(KBLCreateImage(1, 1, 1), 32767);
    KBLDeleteImage(32767);
}

TEST(Images, HaveTheDepthsOfTheLibrary) {
    struct Case {
        int asked, depth;
        size_t colors;
    };
    for (const auto& [asked, depth, colors] : {Case{1, 1, 2}, Case{2, 4, 16}, Case{5, 8, 256}, Case{12, 24, 0},
                                               Case{16, 24, 0}, Case{30, 32, 0}, Case{16000, 16, 0}}) {
        const OwnedImage image(KBLCreateImage(10, 10, asked));
        EXPECT_EQ(KBLbpp(image.get()), depth) << asked;
        const BITMAPINFO* info = KBLGetBitmapInfoHeader(image.get());
        // Also 0 for 16 bits, although three masks follow the header there.
        EXPECT_EQ(info->bmiHeader.biClrUsed, colors);
        EXPECT_EQ(info->bmiHeader.biSizeImage, DWORD(KBLCalcScanBytes(10, depth) * 10));
        if (depth == 16) {
            // The masks are little-endian 32-bit numbers: F800 for red, 07E0 for green, 001F for
            // blue.
            EXPECT_EQ(std::memcmp(info->bmiColors, "\0\xF8\0\0\xE0\7\0\0\x1F\0\0\0", 12), 0);
        } else if (depth <= 8) {
            EXPECT_EQ(info->bmiColors[colors - 1], (RGBQUAD{255, 255, 255, 0}));
        }
    }
    EXPECT_EQ(KBLCalcScanBytes(1, 1), 4);
    EXPECT_EQ(KBLCalcScanBytes(3, 24), 12);
    EXPECT_EQ(KBLCalcScanBytes(33, 1), 8);
    // In the last size both sides are allowed, but rows of 98304 bytes times 32767 need about 3.2
    // GB, so the total size must be rejected too.
    for (auto [width, height] : {SIZE{0, 5}, SIZE{5, -1}, SIZE{32768, 1}, SIZE{32767, 32767}})
        EXPECT_EQ(KBLCreateImage(width, height, 24), 0) << width << " x " << height;
}

// Copies share their pixels until one of them can be modified.
TEST(Images, ShareTheirPixelsUntilTheyAreWritten) {
    const OwnedImage first = createImage(100, 100, 24);
    const OwnedImage second = createImage(sharedPixels(ReadLock(first.get())));
    EXPECT_EQ(ReadLock(first.get())->pixels, ReadLock(second.get())->pixels);

    // The lock is a temporary that ends with this statement. pixels() gives `first` its own memory
    // before the write, so `second` still reads 0.
    WriteLock(first.get()).pixels().bits[0] = 7;
    EXPECT_EQ(ReadLock(second.get()).pixels().bits[0], 0);

    const OwnedImage third = createImage(sharedPixels(ReadLock(second.get())));
    uint8_t* bits = KBLGetBits(second.get());
    // Made after the address was passed out, so it must receive a copy: the store can't notice a
    // later write through `bits`. `third` was made before and keeps the old shared pixels.
    const OwnedImage fourth = createImage(sharedPixels(ReadLock(second.get())));
    bits[0] = 9; // through an address that a caller has kept
    EXPECT_EQ(ReadLock(second.get()).pixels().bits[0], 9);
    EXPECT_EQ(ReadLock(third.get()).pixels().bits[0], 0);
    EXPECT_EQ(ReadLock(fourth.get()).pixels().bits[0], 0);
    EXPECT_EQ(KBLGetBits(second.get()), bits);
}

TEST(Images, TakeOverColorsThatCallersChange) {
    const OwnedImage image = createImage(4, 4, 8);
    const OwnedImage copy = createImage(sharedPixels(ReadLock(image.get())));
    // This write happens without a lock. The next lock of the image finds the change and must
    // separate the pixels first, or `copy` would change its colours as well.
    KBLGetBitmapInfoHeader(image.get())->bmiColors[3] = {1, 2, 3, 0};
    EXPECT_EQ(ReadLock(image.get()).pixels().colors[3], (RGBQUAD{1, 2, 3, 0}));
    EXPECT_NE(ReadLock(copy.get()).pixels().colors[3], (RGBQUAD{1, 2, 3, 0}));
    WriteLock(image.get()).pixels().colors[4] = {4, 5, 6, 0};
    // The opposite direction: a colour that was changed under a lock has to appear in the header
    // that callers see.
    EXPECT_EQ(KBLGetBitmapInfoHeader(image.get())->bmiColors[4], (RGBQUAD{4, 5, 6, 0}));
}

TEST(Images, GiveTheirBitmapAway) {
    const HIMAGE image = KBLCreateImage(5, 3, 24);
    KBLGetBits(image)[0] = 42;
    // Detaching releases the only reference, so the handle ends while the bitmap lives on.
    HBITMAP bitmap = KBLDeleteImageDetach(image);
    EXPECT_EQ(KBLWidth(image), 0);
    ASSERT_TRUE(pixelsOfBitmap(bitmap));
    EXPECT_EQ(pixelsOfBitmap(bitmap)->bits[0], 42);
    const OwnedImage again = attachBitmap(bitmap);
    // The image uses the attached bitmap itself, not a copy, and now owns it again.
    EXPECT_EQ(KBLGetBitmap(again.get()), bitmap);
}

TEST(Images, PackThemselvesForTheClipboard) {
    const OwnedImage image = createImage(3, 2, 4);
    KBLGetBits(image.get())[0] = 0x5A;
    HGLOBAL block = KBLGetGlobalBlock(image.get());
    // A header of 40 bytes, 16 colours of 4 bytes, and 2 rows of 3 * 4 = 12 bits, each padded to 4
    // bytes: 112 in all. The pixels therefore begin at 104.
    EXPECT_EQ(GlobalSize(block), 40u + 16 * 4 + 2 * 4);
    EXPECT_EQ(BlockLock<uint8_t>(block).get()[40 + 64], 0x5A);
    GlobalFree(block);
}

TEST(ImageLocks, ShareReadersAndLetAThreadEnterAgain) {
    const OwnedImage image = createImage(4, 4, 24);
    ReadLock reading(image.get());
    std::thread([&] { EXPECT_TRUE(ReadLock(image.get())); }).join();
    WriteLock writing(image.get()); // no other thread is reading
    EXPECT_TRUE(writing);
    EXPECT_TRUE(ReadLock(image.get()));
}

TEST(ImageLocks, KeepAWriterOutUntilTheLastReaderLeaves) {
    const OwnedImage image = createImage(4, 4, 24);
    std::atomic<int> readers = 2;
    std::atomic<bool> started = false;
    std::optional<ReadLock> first(std::in_place, image.get());
    std::thread other([&] {
        ReadLock second(image.get());
        started = true;
        std::this_thread::sleep_for(50ms);
        --readers;
    });
    // Without this wait, the writer could enter before the other thread has its lock, and the test
    // would prove nothing.
    while (!started)
        std::this_thread::yield();
    // Both threads count down before they release their lock, so a writer that has entered must
    // find 0.
    --readers;
    first.reset();
    WriteLock writing(image.get());
    EXPECT_TRUE(writing);
    EXPECT_EQ(readers, 0);
    other.join();
}

TEST(ImageLocks, GiveUpAfterThreeSeconds) {
    const OwnedImage image = createImage(4, 4, 24);
    WriteLock writing(image.get());
    const auto start = std::chrono::steady_clock::now();
    // Needs a second thread, because the thread that holds the write lock would be let in at once.
    // The limit below is a little under 3 seconds to allow for inexact timing.
    std::thread([&] { EXPECT_FALSE(ReadLock(image.get())); }).join();
    EXPECT_GE(std::chrono::steady_clock::now() - start, 2900ms);
}

TEST(ImageLocks, KeepADeletedImageUntilItIsLeft) {
    const HIMAGE image = KBLCreateImage(4, 4, 24);
    {
        ReadLock reading(image);
        // Only marks the image as deleted, since a lock is held. Its pixels stay readable, this
        // thread may lock it again, other threads are refused, and its handle isn't given out yet.
        EXPECT_EQ(KBLDeleteImage(image), 1);
        EXPECT_EQ(reading.pixels().width, 4);
        EXPECT_TRUE(ReadLock(image));
        std::thread([&] { EXPECT_FALSE(ReadLock(image)); }).join();
        EXPECT_NE(KBLCreateImage(1, 1, 1), image);
    }
    EXPECT_FALSE(ReadLock(image));
    // The end of the last lock has destroyed the image, so its handle is free again.
    EXPECT_EQ(KBLCreateImage(1, 1, 1), image);
}

TEST(Images, EndWithAllThatBelongsToThem) {
    OwnedImage head = createImage(1, 1, 1);
    std::vector<HIMAGE> chain{head.get()};
    // If each frame destroyed the next one from its own destructor, the calls would nest 20000
    // deep and could exhaust the stack.
    for (int i = 0; i < 20000; ++i) {
        const HIMAGE next = KBLCreateImage(1, 1, 1);
        // Hands the ownership to the previous frame, so releasing `head` has to end the whole
        // chain.
        WriteLock(chain.back())->nextFrame.reset(next);
        chain.push_back(next);
    }
    head.reset();
    for (HIMAGE image : chain)
        ASSERT_EQ(KBLWidth(image), 0);
}

// To be run with the thread sanitizer: many threads use a few images in every way.
TEST(Images, SurviveManyThreads) {
    std::array<OwnedImage, 4> images;
    for (OwnedImage& image : images)
        image = createImage(64, 64, 24);
    std::vector<std::thread> threads;
    for (int t = 0; t < 8; ++t)
        threads.emplace_back([&, t] {
            for (int i = 0; i < 300; ++i) {
                // Each thread starts at another image and goes round, so all images are in use by
                // several threads.
                const HIMAGE image = images[size_t(i + t) % images.size()].get();
                OwnedImage copy = createImage(sharedPixels(ReadLock(image)));
                // The reference outlives its lock, which works because no other thread knows
                // `copy`.
                uint8_t& own = WriteLock(copy.get()).pixels().bits[100];
                // Both bytes are incremented under one write lock, so a difference would mean that
                // the pixels were shared in the middle of a change.
                ASSERT_EQ(own, ReadLock(copy.get()).pixels().bits[101]);
                WriteLock writing(image);
                PixelMemory& pixels = writing.pixels();
                ++pixels.bits[100];
                ++pixels.bits[101];
            }
        });
    for (std::thread& thread : threads)
        thread.join();
    int total = 0;
    for (const OwnedImage& image : images)
        total += ReadLock(image.get()).pixels().bits[100];
    // The bytes overflow, but only by multiples of 256: each image gets 600 increments and ends at
    // 88, and 4 * 88 = 352 leaves 96, as does 2400.
    EXPECT_EQ(total % 256, 8 * 300 % 256);
}
} // namespace
