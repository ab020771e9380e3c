#include "imaging/codecs/old_thumbnails.h"

#include <gtest/gtest.h>

namespace {
// If the search from each beginning read everything that follows, this would take hours.
TEST(OldThumbnails, AreFoundSoonInDataFullOfBeginnings) {
    const std::vector<uint8_t> beginning = {0xFF, 0xD8, 0xFF, 0xDA, 0, 2};
    std::vector<uint8_t> data;
    for (int i = 0; i < 1'000'000; ++i)
        data.insert(data.end(), beginning.begin(), beginning.end());
    EXPECT_FALSE(blankPictures(data));

    const JpegMarker other{0xE2, {'n', 'o', 't', 'e'}};
    std::vector<JpegMarker> markers(20'000, {0xE2, beginning});
    markers.push_back(other);
    dropOldThumbnails(markers);
    ASSERT_EQ(markers.size(), 1u);
    EXPECT_EQ(markers[0].data, other.data);
}
} // namespace
