/*
 * Has ImageMagick build a GIF with two frames, one of them with its own colour table, and checks
 * the listed blocks for type, place, length and text.
 */
#include "imaging/animation/gif_details.h"

#include "imaging/codecs/test_foreign.h"

namespace {
TEST(GifDetails, ListEveryBlock) {
    const ForeignPictures pictures;
    pictures.run("convert -loop 2 -delay 5 -size 9x8 xc:red \\( -size 9x8 gradient:red-blue -colors 16 \\) "
                 "-set comment '" +
                 std::string(60, 'c') + "' #/in.gif");
    GifDetail details[20];
    const int count = KBLGetGifDetails(pictures.path("in.gif").c_str(), details, 20);
    std::vector<int> types;
    int end = 0;
    for (int i = 0; i < count; ++i) {
        types.push_back(details[i].type);
        // `end` is the sum of the lengths so far. A picture behind local colours starts 10 bytes
        // later, because its descriptor precedes the table but is counted in the picture's length.
        EXPECT_EQ(details[i].position, details[i].type == 7 && types[size_t(i) - 1] == 6 ? end + 10 : end);
        end += details[i].length;
    }
    EXPECT_EQ(types, (std::vector<int>{1, 2, 5, 3, 4, 7, 5, 3, 6, 7}));
    EXPECT_EQ(size_t(end) + 1, pictures.bytes("in.gif").size());
    EXPECT_STREQ(details[0].text, "GIF89a");
    EXPECT_STREQ(details[4].text, "NETSCAPE2.0");
    EXPECT_STREQ(details[3].text, (std::string(45, 'c') + "..").c_str());
    EXPECT_EQ(details[5].width, 9);
    EXPECT_EQ(details[8].length, 3 << details[8].flags);

    GifDetail few[3];
    EXPECT_EQ(KBLGetGIFDetailsEx(pictures.path("in.gif").c_str(), few, 2), count);
    EXPECT_EQ(few[2].type, 0);
    EXPECT_EQ(KBLGetGifDetails(pictures.path("in.png").c_str(), details, 20), 0);
}
} // namespace
