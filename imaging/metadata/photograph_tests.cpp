#include "imaging/metadata/photograph.h"

#include "imaging/core/file_sync.h"
#include "imaging/core/images.h"
#include "imaging/core/loading.h"
#include "imaging/effects/previews.h"
#include "imaging/metadata/test_photograph.h"
#include "platform/base/file.h"

namespace {
int held = 0;

TEST(Photograph, TellsEverythingByOneOpening) {
    const Photograph photo;
    const char* path = photo.path.c_str();
    const OwnedImage small(KBLLoadImagePreviewOffset(nullptr, path, 0, 100, 100, nullptr));
    const OwnedImage large(KblLoadImageAtLeast(path, 300, 200));
    KblSetFileSyncHandlers([] { ++held; }, nullptr, [] { --held; });
    {
        KblPhotograph photograph(path);
        ASSERT_TRUE(photograph);
        EXPECT_EQ(held, 0) << "another thread may read and close it";
        ASSERT_TRUE(deleteFile(photo.path)); // it is open already
        EXPECT_EQ(photograph.orientation(), 6);
        EXPECT_EQ(photograph.size(), (SIZE{640, 480}));
        const OwnedImage preview(photograph.preview(100, 100)), whole(photograph.atLeast(300, 200));
        EXPECT_GT(psnr(ReadLock(preview.get()).pixels(), ReadLock(small.get()).pixels()), 99);
        EXPECT_GT(psnr(ReadLock(whole.get()).pixels(), ReadLock(large.get()).pixels()), 99);
    }
    EXPECT_EQ(held, 0);
    KblSetFileSyncHandlers(nullptr, nullptr, nullptr);
    photo.put({'G', 'I', 'F'});
    KblPhotograph other(path);
    EXPECT_FALSE(other);
    EXPECT_EQ(other.preview(10, 10), 0);
}
} // namespace
