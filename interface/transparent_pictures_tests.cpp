/*
 * Replaces the transparency in two overlapping places of a clear picture, first by an opaque part
 * and then by a clear one, and compares the levels in memory.
 */
#include "interface/transparent_pictures.h"

#include <gtest/gtest.h>

#include "imaging/core/image_sources.h"
#include "imaging/core/images.h"
#include "imaging/effects/transparency.h"

TEST(TransparentPictures, ChangedPartsTellWhatIsTransparentThere) {
    const OwnedImage whole(KBLCreateImage(8, 4, 24)), opaque(KBLCreateImage(2, 2, 24));
    const HIMAGE clear = KBLCreateImage(8, 4, 8);
    ASSERT_TRUE(KBLSetImageTransparentEx(whole.get(), clear));
    TakeTransparencyOfPart(whole.get(), {1, 1, 3, 3}, opaque.get());
    ASSERT_TRUE(KBLSetImageTransparentEx(opaque.get(), KBLCreateImage(2, 2, 8)));
    TakeTransparencyOfPart(whole.get(), {2, 1, 6, 2}, opaque.get()); // the part is smaller than its place
    // The bottom row comes first in memory.
    const uint8_t* levels = KBLGetBits(KBLGetImageTransparentImageEx(whole.get()));
    // Rows of 8 levels need no padding, so these 32 bytes are the four rows. In the third, y = 1,
    // the second call cleared column 2 again and left column 1.
    const std::string seen(levels, levels + 32);
    EXPECT_EQ(seen, std::string(8, '\0') + std::string("\0\xFF\xFF\0\0\0\0\0", 8) +
                        std::string("\0\xFF\0\0\0\0\0\0", 8) + std::string(8, '\0'));
}
