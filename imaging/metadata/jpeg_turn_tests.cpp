/*
 * Tests turning through the exported functions, on files that are written, turned and read back.
 * Coefficients are compared byte by byte with the result of jpegtran, and pictures behind the
 * photograph are cut out with exiftool, so both programs have to be installed. The later tests
 * follow what belongs to a photograph besides its pixels: orientation, thumbnail, gain map,
 * further views and film. Heights of 480 and 472 lead through the two ways of turning, with
 * coefficients and with decoded pixels.
 */
#include <fmt/format.h>

#include "imaging/codecs/exif_thumbnail.h"
#include "imaging/core/exif_data.h"
#include "imaging/core/formats.h"
#include "imaging/core/images.h"
#include "imaging/core/loading.h"
#include "imaging/metadata/exif_files.h"
#include "imaging/metadata/jpeg_segments.h"
#include "imaging/metadata/picture_index.h"
#include "imaging/metadata/test_commands.h"
#include "imaging/metadata/test_photograph.h"
#include "imaging/metadata/transforms.h"
#include "platform/base/bytes.h"

namespace {
// The position in this list is the code that is passed to KxlJpegLossless, so the order matters: 3
// is a quarter turn to the right.
constexpr const char* turns[] = {"-copy all",   "-flip vertical", "-flip horizontal", "-rotate 90",
                                 "-rotate 180", "-rotate 270",    "-transpose",       "-transverse"};

// Tests sizes with incomplete blocks at both edges, a picture that is smaller than a block, and all kinds of
// subsampling.
TEST(JpegTurn, MovesCoefficientsAsOthersDo) {
    const Photograph photo;
    const std::string rival = photo.folder.path + "/rival.jpg", ours = photo.folder.path + "/ours.jpg";
    // 203 x 157 leaves a rest for units of 8 and of 16, 10 x 10 is smaller than a unit of 16, and
    // 64 x 48 consists of whole units.
    for (const SIZE size : {SIZE{203, 157}, SIZE{10, 10}, SIZE{64, 48}})
        for (int sampling = 0; sampling < 5; ++sampling) {
            const OwnedImage image = createImage(gradient(size.cx, size.cy));
            // The first four rounds use the subsampling values 0 to 3; the fifth changes the
            // colour mode and uses 0 again.
            photo.put(
                written(jpegFormat, image.get(), {.colorMode = sampling == 4 ? 2 : 4, .subsampling = sampling & 3}));
            for (int code = 0; code < 8; ++code) {
                outputOf(std::string("jpegtran -trim ") + turns[code] + " -outfile " + rival + " " + photo.path);
                ASSERT_EQ(KxlJpegLossless(photo.path.c_str(), ours.c_str(), code), 1);
                EXPECT_EQ(*readFile(ours), *readFile(rival)) << size.cx << " " << sampling << turns[code];
            }
        }
    // The codes end at 7, so 8 has to be refused.
    EXPECT_EQ(KxlJpegLossless(photo.path.c_str(), ours.c_str(), 8), 0);
}

// For large pictures the thumbnail is created from the coefficients, for others from the pixels.
TEST(JpegTurn, BringsPhotographsUpright) {
    for (const SIZE size : {SIZE{640, 480}, SIZE{1280, 960}}) {
        const Photograph photo(size.cx, size.cy);
        // Source and target are the same file, so it is replaced in place.
        ASSERT_EQ(KblTransformByFlag(photo.path.c_str(), photo.path.c_str()), 1);
        const Bytes turned = photo.bytes();
        MemoryStream file(turned);
        // The beginning and the end come from two calls, which works because both refer to the
        // bytes of the same block.
        const Bytes block = exifBlock(file), small(exifThumbnail(block).begin(), exifThumbnail(block).end());
        const auto exif = parseExifBlock(block);
        // Tag 274 is the orientation, and 1 means upright.
        EXPECT_EQ(exif->FindImageTag(274)->word(), 1u);
        // Tag 40962 is the width. After a quarter turn it has to be the old height.
        EXPECT_EQ(exif->FindExifTag(40962)->word(), uint32_t(size.cy));
        EXPECT_EQ(exif->FindExifTag(34855)->word(), 400u) << "the rest stays";
        const KblLoadRequest picture = readBack(jpegFormat, turned), thumbnail = readBack(jpegFormat, small);
        EXPECT_EQ(picture.width, size.cy);
        // Both pictures have a ratio of 3 to 4 after the turn. In a box of 160 x 120 the height is
        // the limit, which gives 120 * 3 / 4 = 90 for the width.
        EXPECT_EQ(thumbnail.width, 90);
        EXPECT_EQ(thumbnail.height, 120);
        // Compares the four corners, so a thumbnail that is turned the wrong way is noticed. The
        // tolerance is for scaling and for the loss of JPEG compression.
        for (const POINT corner : {POINT{0, 0}, POINT{1, 0}, POINT{0, 1}, POINT{1, 1}}) {
            const uint32_t large = colorAt(picture.image.get(), corner.x * (size.cy - 1), corner.y * (size.cx - 1));
            const uint32_t little = colorAt(thumbnail.image.get(), corner.x * 89, corner.y * 119);
            for (int shift : {0, 8, 16})
                EXPECT_NEAR(int(large >> shift & 255), int(little >> shift & 255), 8);
        }
        // The photograph is upright now, so a second call has to succeed without changing a byte.
        ASSERT_EQ(KblTransformByFlag(photo.path.c_str(), photo.path.c_str()), 1);
        EXPECT_EQ(photo.bytes(), turned) << "nothing left to do";
    }
}

// The attributes have to close the start tag with ">" themselves, and can be followed by child
// elements. The length of 29 includes the zero behind the address.
Bytes packetOf(const std::string& attributes) {
    return segment(0xE1, std::string("http://ns.adobe.com/xap/1.0/\0", 29) +
                             "<x:xmpmeta xmlns:x='adobe:ns:meta/'><rdf:RDF "
                             "xmlns:rdf='http://www.w3.org/1999/02/22-rdf-syntax-ns#'><rdf:Description "
                             "xmlns:hdrgm='http://ns.adobe.com/hdr-gain-map/1.0/' " +
                             attributes + "</rdf:Description></rdf:RDF></x:xmpmeta>");
}

// As written by phones: a photograph with a gain map, another view, a gain map with incomplete blocks, and a film.
// After rotation, the gain map must still match the photograph.
TEST(JpegTurn, TurnsThePicturesBehindAPhotographWithIt) {
    const auto picture = [](int width, int height) {
        return written(jpegFormat, createImage(gradient(width, height)).get());
    };
    // The sizes of map and view are multiples of 16. Those of the last picture aren't even
    // multiples of 8, so it can't be turned completely by moving blocks.
    const Bytes map = withSegments(picture(64, 48), {packetOf("hdrgm:GainMapMax='2.5'>")}), view = picture(48, 64),
                rough = picture(60, 44), film = segment(0, "ftypmp42 film");
    for (const int height : {480, 472}) { // 472 has incomplete blocks, so the photograph is decoded
        const Photograph photo(640, height);
        const auto path = [&](const char* name) { return photo.folder.path + "/" + name; };
        const auto cutOut = [&](const char* name) {
            outputOf(fmt::format("exiftool -b -{} {} > {}", name, photo.path, path("cut.jpg")));
            return *readFile(path("cut.jpg"));
        };
        const auto namedSize = [&] { return outputOf("exiftool -s3 -XMP:DirectoryItemLength " + photo.path); };
        // The packet names the size of the gain map, which has to be updated when the turned map
        // has another size.
        const Bytes alone = withSegments(
            photo.bytes(),
            {packetOf(fmt::format("xmlns:Container='http://ns.google.com/photos/1.0/container/' "
                                  "xmlns:Item='http://ns.google.com/photos/1.0/container/item/'><Container:Directory>"
                                  "<rdf:Seq><rdf:li rdf:parseType='Resource'><Container:Item Item:Semantic='GainMap' "
                                  "Item:Length='{}'/></rdf:li></rdf:Seq></Container:Directory>",
                                  map.size()))});
        MemoryStream from(alone), file;
        // The third picture has only three bytes and stands for a damaged one. The film is
        // appended separately and isn't in the index.
        writeWithPicturesBehind(from, {{0, map}, {0, view}, {0, {0xFF, 0xD8, 0xFF}}, {0x10001, rough}}, file);
        file.write(film.data(), film.size());
        photo.put(file.take());
        ASSERT_EQ(namedSize(), fmt::format("{}\n", map.size()));
        ASSERT_TRUE(replaceFile(path("map.jpg"), asText(map)));
        // The expected gain map: jpegtran turns the coefficients and keeps the segments, among
        // them the packet.
        outputOf(fmt::format("jpegtran -copy all -rotate 90 -outfile {} {}", path("rival.jpg"), path("map.jpg")));

        const auto turn = [&] { return KblTransformBitmap(photo.path.c_str(), photo.path.c_str(), 3, 1); };
        ASSERT_EQ(turn(), 1);
        // The photograph itself counts as the first picture, so the gain map is the second.
        const Bytes turned = cutOut("MPImage2");
        EXPECT_EQ(turned, *readFile(path("rival.jpg")));
        EXPECT_EQ(namedSize(), fmt::format("{}\n", turned.size()));
        // The other view isn't turned with the photograph and keeps its bytes.
        EXPECT_EQ(cutOut("MPImage3"), view);
        const KblLoadRequest last = readBack(jpegFormat, cutOut("PreviewImage"));
        // 60 x 44 becomes 44 x 60 without a cut, although 44 isn't a multiple of 8.
        EXPECT_EQ(last.width, 44) << "the damaged one is gone";
        EXPECT_EQ(last.height, 60);
        EXPECT_TRUE(asText(photo.bytes()).ends_with("\xFF\xD9" + std::string(asText(film))));
        // Four more quarter turns lead back to the same position. As the map has only complete
        // blocks, even its bytes have to be the same.
        for (int times = 0; times < 4; ++times)
            ASSERT_EQ(turn(), 1);
        EXPECT_EQ(cutOut("MPImage2"), turned);
    }
}

// The photograph is followed by a picture that isn't in the index, and a film. 640 x 472 has incomplete blocks, so it
// is decoded.
TEST(JpegTurn, KeepsTheFilmBehindAPhotograph) {
    // The film contains start and end markers, which mustn't be taken for those of a picture.
    const Bytes film = segment(0, "ftypmp42 \xFF\xD8 \xFF\xD9");
    for (const int height : {480, 472}) {
        const Photograph photo(640, height);
        Bytes file = withSegments(photo.bytes(), {packetOf("hdrgm:Version='1.0' hdrgm:GainMapMax='2.5'>")});
        const Bytes map = written(jpegFormat, createImage(gradient(64, 48)).get());
        file.insert(file.end(), map.begin(), map.end());
        file.insert(file.end(), film.begin(), film.end());
        photo.put(file);
        const auto isKept = [&] {
            const Bytes now = photo.bytes();
            // The film has to follow the end of a picture directly, and the bytes of the map
            // mustn't be found anywhere.
            return asText(now).ends_with("\xFF\xD9" + std::string(asText(film))) &&
                   asText(now).find(asText(map).substr(2)) == std::string::npos;
        };
        ASSERT_EQ(KblTransformByFlag(photo.path.c_str(), photo.path.c_str()), 1);
        EXPECT_TRUE(isKept());
        // With the map, its announcement has to go too, or programs would look for a map that
        // isn't there.
        EXPECT_EQ(asText(photo.bytes()).find("hdrgm:Version"), std::string::npos) << "the map is gone";
        // The whole old width of 640 has become the height, so nothing was cut off.
        EXPECT_EQ(KBLHeight(OwnedImage(KBLLoadImage(nullptr, photo.path.c_str(), nullptr)).get()), 640);
    }
}
} // namespace
