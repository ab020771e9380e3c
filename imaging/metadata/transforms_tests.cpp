/*
 * Tests turning, loading upright and saving again with real files in temporary folders. Files are
 * made by the library itself or by command line tools such as convert, exiftool, tiffcp and
 * ffmpeg, turned through the exported functions, and then compared pixel by pixel or by what the
 * tools read from them. origin() is the independent reference for where a pixel has to come from;
 * other tests compare with turns in memory or with those of ImageMagick. Files that would lose
 * something must be refused with 0 and keep their bytes.
 */
#include "imaging/core/formats.h"
#include "imaging/metadata/transforms.h"

#include <algorithm>

#include <fmt/format.h>

#include "imaging/codecs/color_profile.h"
#include "imaging/codecs/foreign_texts.h"
#include "imaging/codecs/jpeg_coding.h"
#include "imaging/core/exif_data.h"
#include "imaging/core/image_info.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/images.h"
#include "imaging/core/loading.h"
#include "imaging/core/pages.h"
#include "imaging/core/saving.h"
#include "imaging/effects/picture_tools.h"
#include "imaging/metadata/exif_files.h"
#include "imaging/metadata/larger_files.h"
#include "imaging/metadata/marker_backup.h"
#include "imaging/metadata/picture_index.h"
#include "imaging/metadata/saving_again.h"
#include "imaging/metadata/test_commands.h"
#include "imaging/metadata/test_photograph.h"
#include "imaging/metadata/turned_image.h"
#include "platform/base/bytes.h"

namespace {
// Returns the source position of a pixel in the transformed picture.
POINT origin(int code, POINT at, SIZE old) {
    // Both limits are those of the old picture. For 5 by 3 they are 4 and 2, so after code 3 the
    // corner {0, 0} comes from {0, 2}, the old lower left corner. Entries for other codes may lie
    // outside the picture, so only the one for `code` has a meaning.
    const int right = old.cx - 1, bottom = old.cy - 1;
    const POINT from[] = {at,
                          {at.x, bottom - at.y},
                          {right - at.x, at.y},
                          {at.y, bottom - at.x},
                          {right - at.x, bottom - at.y},
                          {right - at.y, at.x},
                          {at.y, at.x},
                          {right - at.y, bottom - at.x}};
    return from[code];
}

// Gives one image everything that has positions or an orientation: a second page, an alpha image,
// a transparent region and camera data. After each turn, all of it must have moved in the same way
// as the pixels.
TEST(Transforms, TurnPicturesWithAllThatBelongsToThem) {
    const SIZE size{5, 3};
    for (int code = 1; code < 8; ++code) {
        const OwnedImage image = createImage(gradient(size.cx, size.cy));
        const OwnedImage page = createImage(gradient(size.cx, size.cy));
        {
            // The lock ends with this block, before the image is passed to the library again.
            const WriteLock writing(image.get());
            writing->exif = std::make_shared<CImageExifData>();
            writing->exif->SetImageTag(ExifTagEntry::number(274, ExifType::shortNumber, 6));
            writing->alphaImage = createImage(size.cx, size.cy, 8);
            // Marks a single pixel, the last one in the middle row. After code 3 it has to be at
            // {1, 4}, for which origin() gives x = 4 and y = 2 - 1 = 1.
            WriteLock(writing->alphaImage.get()).pixels().row(1)[4] = 200;
            // The region starts from the same pixel that is marked in the alpha image, so one
            // comparison with origin() serves both.
            writing->transparency[0] = {.kind = KblTransparencyEntry::region, .seedX = 4, .seedY = 1};
            writing->transparencyCount = 1;
        }
        // The image gets a copy, because `page` itself is needed for the comparison below.
        KblAddPage(image.get(), KBLCreateImageFrom(page.get(), 0), 1);
        const OwnedImage turned(KblTransformHIMAGE(image.get(), code, 1));
        ASSERT_TRUE(turned);
        // Codes 3, 5, 6 and 7 exchange width and height. Code 4 turns by 180 degrees and keeps
        // them.
        EXPECT_EQ(KBLWidth(turned.get()), code == 3 || code > 4 ? size.cy : size.cx);
        const ReadLock result(turned.get());
        const ReadLock alpha(result->alphaImage.get());
        for (int y = 0; y < KBLHeight(turned.get()); ++y)
            for (int x = 0; x < KBLWidth(turned.get()); ++x) {
                const POINT from = origin(code, {x, y}, size);
                EXPECT_EQ(colorAt(turned.get(), x, y), colorAt(image.get(), from.x, from.y)) << code;
                // Pages are counted from 1, so 2 is the one that was added.
                EXPECT_EQ(colorAt(KblGetPage(turned.get(), 2), x, y), colorAt(page.get(), from.x, from.y)) << code;
                const bool marked = from == POINT{4, 1};
                EXPECT_EQ(alpha.pixels().row(y)[x], marked ? 200 : 0) << code;
                // Each turn moves every pixel to exactly one place, so the seed is compared once
                // for each code.
                if (!marked) continue;
                EXPECT_EQ((POINT{result->transparency[0].seedX, result->transparency[0].seedY}), (POINT{x, y}));
            }
        // The 6 from above must not survive, or programs would turn the picture once more when
        // they display it.
        EXPECT_EQ(result->exif->FindImageTag(274)->word(), 1u);
    }
    const OwnedImage image = createImage(gradient(5, 3));
    // Mirroring without `copy` works on the image itself and returns the same handle, so there is
    // no second image to free.
    EXPECT_EQ(KblTransformHIMAGE(image.get(), 1, 0), image.get());
    // Code 0 has nothing to do, and the others are outside the range. All of them return 0 instead
    // of a copy.
    for (int code : {0, 8, -1})
        EXPECT_EQ(KblTransformHIMAGE(image.get(), code, 1), 0);
    EXPECT_EQ(KblTransformHIMAGE(0, 3, 1), 0);
}

// The blocks at the bottom edge are incomplete and would have to be moved to the left.
TEST(Transforms, LoseAlmostNothingWhenAPhotographDoesNotFit) {
    // The test goes on with the same quality of 60 below, where the saved file is compared with a
    // fresh one.
    const Photograph photo(200, 120, {.quality = 60});
    const char* path = photo.path.c_str();
    const std::string cut = photo.folder.path + "/cut.jpg";
    const OwnedImage before(KBLLoadImage(nullptr, path, nullptr));
    // Has to come before the exact turn below, which replaces the photograph that this one starts
    // from.
    ASSERT_EQ(KblTransformBitmap(path, cut.c_str(), 3, 0), 1);
    // 120 rows are seven blocks of 16 and 8 rows more. After a turn to the right the bottom edge
    // is on the left, so the incomplete blocks are cut off and 112 columns remain.
    EXPECT_EQ(KBLWidth(OwnedImage(KBLLoadImage(nullptr, cut.c_str(), nullptr)).get()), 112);
    ASSERT_EQ(KblTransformBitmap(path, path, 3, 1), 1);
    const OwnedImage after(KBLLoadImage(nullptr, path, nullptr));
    // Code 5 undoes code 3. The pixels were decoded and saved again, so they can only be similar,
    // not equal.
    const OwnedImage back(KblTransformHIMAGE(after.get(), 5, 1));
    EXPECT_GT(psnr(ReadLock(before.get()).pixels(), ReadLock(back.get()).pixels()), 42);
    const Bytes file = photo.bytes(), old = written(jpegFormat, photo.picture.get(), {.quality = 60});
    MemoryStream now(file), then(old);
    JpegCoding coding = readJpegCoding(then);
    // Across and down change places in a quarter turn, so the coding of the unturned picture has
    // to be exchanged before it can be compared. If both are equal then, the file was saved as
    // finely as it was before.
    coding.exchange();
    EXPECT_EQ(readJpegCoding(now).light, coding.light);
    EXPECT_EQ(readJpegCoding(now).colors, coding.colors);

    // Smaller than one block in both directions, so cutting off the incomplete blocks would leave
    // nothing. Such a picture is decoded even though requireExact is 0, and keeps all 7 columns.
    const Photograph tiny(9, 7);
    ASSERT_EQ(KblTransformBitmap(tiny.path.c_str(), tiny.path.c_str(), 3, 0), 1);
    EXPECT_EQ(KBLWidth(OwnedImage(KBLLoadImage(nullptr, tiny.path.c_str(), nullptr)).get()), 7);
}

// Tests all transforms of a picture that is displayed upright, for each orientation.
TEST(Transforms, GoOnFromWhatIsShown) {
    for (int orientation = 1; orientation <= 8; ++orientation) {
        // Both sides are multiples of 16, so no turn has incomplete blocks to move.
        const Photograph photo(64, 48);
        // Changes only the tag and leaves the pixels as they are, as a camera does that was held
        // in another way.
        outputOf("exiftool -q -n -overwrite_original -Orientation=" + std::to_string(orientation) + " '" + photo.path +
                 "' 2>/dev/null");
        // Loaded without regard to the orientation, since the loop below applies that turn itself.
        const OwnedImage stored(KBLLoadImage(nullptr, photo.path.c_str(), nullptr));
        for (int code = 0; code < 8; ++code) {
            const std::string path = photo.folder.path + "/turned.jpg";
            // Each code starts from a fresh copy, since KblTransformShown() changes the file in
            // place and resets its orientation.
            ASSERT_TRUE(copyFile(photo.path, path, Existing::replace));
            ASSERT_EQ(KblTransformShown(path.c_str(), code, 1), 1);
            const OwnedImage turned(KBLLoadImage(nullptr, path.c_str(), nullptr));
            OwnedImage expected(KblImageDuplicate(stored.get()));
            // The orientation comes first and the code second. The other order would give wrong
            // results, since mirroring and quarter turns can't be exchanged. Zero is skipped
            // because KblTransformHIMAGE() returns no image for it.
            for (const int turn : {KblTransformOfOrientation(orientation), code})
                if (turn) expected = OwnedImage(KblTransformHIMAGE(expected.get(), turn, 1));
            ASSERT_EQ(KBLWidth(turned.get()), KBLWidth(expected.get())) << orientation << " " << code;
            EXPECT_GT(psnr(ReadLock(turned.get()).pixels(), ReadLock(expected.get()).pixels()), 50)
                << orientation << " " << code;
            const std::unique_ptr<CImageExifData> exif(KblGetImageExifData(path.c_str(), nullptr));
            // Also holds where the two turns cancel out, such as orientation 6 with code 5. There
            // the pixels stay, but the tag has to change.
            EXPECT_EQ(exif->FindImageTag(274)->word(), 1u) << orientation << " " << code;
        }
    }
}

TEST(Transforms, TurnOtherFormatsInTheirPlace) {
    const Photograph photo(5, 3);
    const std::string path = photo.folder.path + "/a.png";
    // The second round puts a bitmap into a file named as PNG, so the turn has to go by the
    // content.
    for (const int format : {pngFormat, bmpFormat}) {
        const tagKxlFormatInfo info{.format = format};
        ASSERT_EQ(KblSaveImageToFile(path.c_str(), photo.picture.get(), &info, nullptr, nullptr, nullptr), 1);
        ASSERT_EQ(KblTransformBitmap(path.c_str(), path.c_str(), 3, 1), 1) << format;
        const OwnedImage turned(KBLLoadImage(nullptr, path.c_str(), nullptr));
        EXPECT_EQ(KBLWidth(turned.get()), 3);
        // In a turn to the right, the upper left corner becomes the upper right one, which is x =
        // 2 in a picture 3 wide.
        EXPECT_EQ(colorAt(turned.get(), 2, 0), colorAt(photo.picture.get(), 0, 0));
    }
    // The file now holds a bitmap, which has no orientation that KblTransformByFlag() would use.
    // It returns 0 for such formats, and code 8 is refused as well; neither may touch the file.
    const Bytes before = *readFile(path);
    EXPECT_EQ(KblTransformByFlag(path.c_str(), path.c_str()), 0);
    EXPECT_EQ(KblTransformBitmap(path.c_str(), path.c_str(), 8, 1), 0);
    EXPECT_EQ(*readFile(path), before);
    // The folder contains the photograph and a.png. A temporary file that remained after a failure
    // would be the third entry.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(photo.folder.path), {}), 2) << "nothing left behind";
}

// Many pictures from the web have the extension of another format. They must keep their format and all data.
TEST(Transforms, GoByWhatAFileHolds) {
    const TestFolder folder;
    const OwnedImage picture = createImage(gradient(32, 16));
    {
        const OwnedImage levels = createImage(32, 16, 8);
        const WriteLock writing(picture.get());
        // The alpha image is needed beyond this block, at whose end `levels` is destroyed, so it
        // is kept by sharing.
        writing->alphaImage = shareImage(levels.get());
    }
    for (const int format : {pngFormat, jpegFormat, gifFormat})
        for (const char* name : {"a.png", "a.jpg", "a.gif", "a.bmp"}) {
            const std::string path = folder.path + "/" + name;
            // The format is passed explicitly, so every name gets every format, and most of them
            // don't match.
            ASSERT_EQ(KBLSaveImageEx(picture.get(), path.c_str(), format, 0, 90, nullptr), 1);
            EXPECT_EQ(KblTransformBitmap(path.c_str(), path.c_str(), 3, 1), 1) << name << " with " << format;
            EXPECT_EQ(KBLGetFormatFile(path.c_str()), format) << name;
            const OwnedImage turned(KblLoadImageFromFile(path.c_str(), 0, format, 0, nullptr, nullptr, nullptr));
            // 32 by 16 has become 16 by 32.
            EXPECT_EQ(KBLWidth(turned.get()), 16) << name << " with " << format;
            // Only the PNG file had an alpha channel before the turn, so only there can it be
            // expected afterwards. In a file named a.jpg it would be lost if the name decided.
            EXPECT_EQ(ReadLock(turned.get())->alphaImage.get() != 0, format == pngFormat) << name;
        }
}

TEST(SavingAgain, ReplacesAFileThatOnlyHasTheNameOfAPhotograph) {
    const TestFolder folder;
    const std::string path = folder.path + "/a.jpg";
    ASSERT_EQ(KBLSaveImage(createImage(gradient(32, 16)).get(), path.c_str(), pngFormat, 0, 0, nullptr), 1);
    const OwnedImage picture(KblLoadUprightImage(nullptr, path.c_str()));
    tagKxlFormatInfo info;
    // The settings come from the loaded picture and therefore say PNG, in spite of the name a.jpg.
    ASSERT_EQ(KxlGetFormatInfo(picture.get(), info), 1);
    EXPECT_EQ(KblSaveImageAgain(path.c_str(), picture.get(), &info), 1);
    EXPECT_EQ(KBLGetFormatFile(path.c_str()), pngFormat) << "as it was";
    // A format that is chosen on purpose does replace the old one.
    info.format = jpegFormat;
    EXPECT_EQ(KblSaveImageAgain(path.c_str(), picture.get(), &info), 1);
    EXPECT_EQ(KBLGetFormatFile(path.c_str()), jpegFormat);
}

// As written by phones: with a gain map and a film. Other programs search for these if the XMP packet announces them.
TEST(SavingAgain, AnnouncesOnlyWhatIsInTheFile) {
    const Photograph photo;
    const auto path = [&](const char* name) { return photo.folder.path + "/" + name; };
    // The map has camera data of its own. KxlExifRemove() takes them out further below, which
    // changes the length that the packet has to announce.
    const Bytes map = withSegments(written(jpegFormat, createImage(gradient(64, 48)).get()), {photo.exif()}),
                film = segment(0, "ftypmp42 film");
    // Creates one entry of the directory in the packet. Other programs find the blocks behind the
    // photograph by these lengths, so an entry for a missing block or with a wrong length would
    // mislead them.
    const auto item = [](const char* kind, size_t size) {
        return fmt::format("<rdf:li rdf:parseType='Resource'><Container:Item Item:Mime='image/jpeg' "
                           "Item:Semantic='{}' Item:Length='{}'/></rdf:li>",
                           kind, size);
    };
    // Version announces the gain map and MotionPhoto the film, and the directory lists both again.
    // The rating has nothing to do with them and has to survive everything below.
    const std::string packet =
        std::string(packetMark) +
        "<x:xmpmeta xmlns:x='adobe:ns:meta/'><rdf:RDF xmlns:rdf='http://www.w3.org/1999/02/22-rdf-syntax-ns#'>"
        "<rdf:Description rdf:about='' xmlns:hdrgm='http://ns.adobe.com/hdr-gain-map/1.0/' "
        "xmlns:xmp='http://ns.adobe.com/xap/1.0/' xmlns:GCamera='http://ns.google.com/photos/1.0/camera/' "
        "xmlns:Container='http://ns.google.com/photos/1.0/container/' "
        "xmlns:Item='http://ns.google.com/photos/1.0/container/item/' "
        "hdrgm:Version='1.0' GCamera:MotionPhoto='1' xmp:Rating='4'><Container:Directory><rdf:Seq>" +
        item("Primary", 0) + item("GainMap", map.size()) + item("MotionPhoto", film.size()) +
        "</rdf:Seq></Container:Directory></rdf:Description></rdf:RDF></x:xmpmeta>";
    // The gain map is announced twice: in the XMP packet and in a segment of its own, which told()
    // looks for.
    const Bytes alone = withSegments(written(jpegFormat, photo.picture.get()),
                                     {segment(0xE1, packet), segment(0xE2, std::string(lightMapMark) + '\0')});
    MemoryStream from(alone), file;
    writeWithPicturesBehind(from, {{0, map}}, file);
    const Bytes withoutFilm = file.take();
    // The film comes last, behind the map. The file without it is kept for a later step.
    Bytes whole = withoutFilm;
    whole.insert(whole.end(), film.begin(), film.end());
    photo.put(whole);
    // Returns the values in the order of the options, separated by blanks. The result "4 "
    // therefore means that only the rating is left, and that exiftool had nothing to warn of.
    const auto told = [&](const std::string& name) {
        EXPECT_EQ(asText(*readFile(name)).find(lightMapMark), std::string::npos) << name;
        return outputOf("exiftool -a -s3 -XMP:Rating -XMP:Version -XMP:MotionPhoto -XMP:DirectoryItemSemantic "
                        "-Warning " +
                        name + " | tr '\\n' ' '");
    };

    const OwnedImage picture(KblLoadUprightImage(nullptr, photo.path.c_str()));
    // New files contain neither the map nor the film, whatever their format is, so nothing may
    // announce them.
    for (const auto& [name, format] : {std::pair{"a.jpg", jpegFormat}, {"a.png", pngFormat}, {"a.tif", tiffFormat}}) {
        ASSERT_EQ(KBLSaveImageEx(picture.get(), path(name).c_str(), format, 0, 90, nullptr), 1);
        EXPECT_EQ(told(path(name)), "4 ") << name;
    }
    // Made while the file still has both blocks, so the backup contains all announcements.
    const std::string backup = path("backup");
    ASSERT_EQ(KxlJPGMarkerBackup(photo.path.c_str(), backup.c_str()), 1);
    tagKxlFormatInfo info;
    ASSERT_EQ(KxlGetFormatInfo(picture.get(), info), 1);
    ASSERT_EQ(KblSaveImageAgain(photo.path.c_str(), picture.get(), &info), 1);
    // Rating, MotionPhoto and two entries of the directory. The version of the gain map and its
    // entry are gone, since the map shows the old pixels and was removed.
    EXPECT_EQ(told(photo.path), "4 1 Primary MotionPhoto ") << "the film stays";
    // The same without a film: now nothing is behind the photograph, and the whole directory has
    // to go.
    photo.put(withoutFilm);
    ASSERT_EQ(KblSaveImageAgain(photo.path.c_str(), picture.get(), &info), 1);
    EXPECT_EQ(told(photo.path), "4 ");
    // Restores the backup into a file that never had these blocks. The announcements in it must
    // not be taken over unchecked.
    photo.put(written(jpegFormat, picture.get()));
    ASSERT_EQ(KxlExifRemove(photo.path.c_str()), 1);
    ASSERT_EQ(KxlJPGMarkerRestore(photo.path.c_str(), backup.c_str(), 1), 1);
    EXPECT_EQ(told(photo.path), "4 ") << "from before another program wrote it";

    // Here the map is still behind the photograph, so its announcement has to come back, but with
    // the present length.
    photo.put(whole);
    ASSERT_EQ(KxlExifRemove(photo.path.c_str()), 1);
    ASSERT_EQ(KxlJPGMarkerRestore(photo.path.c_str(), backup.c_str(), 1), 1);
    // Measures the map as exiftool finds it in the file, so the expected length doesn't depend on
    // the code under test. The line break of wc also ends the expected text below.
    const std::string mapSize = outputOf("exiftool -b -MPImage2 " + photo.path + " | wc -c");
    EXPECT_EQ(outputOf("exiftool -a -s3 -XMP:Version -XMP:MotionPhoto -XMP:DirectoryItemSemantic "
                       "-XMP:DirectoryItemLength " +
                       photo.path),
              "1.0\nPrimary\nGainMap\n0\n" + mapSize)
        << "the film went with the camera data, and the map became smaller";
    // Proves that the length did change; otherwise the comparison above would also succeed with
    // the old number from the backup.
    EXPECT_LT(std::stoul(mapSize), map.size());
}

// Creates a display profile that contains a text with arbitrary bytes. The rest must be valid, since libraries check
// profiles.
std::vector<uint8_t> colorProfile() {
    // The text starts at 144 and is 100 bytes long, which makes 244. The same numbers are written
    // into the profile below as 0xF4, 0x90 and 0x64 and have to be changed together.
    std::vector<uint8_t> profile(244);
    for (size_t i = 144; i < profile.size(); ++i)
        profile[i] = uint8_t(i * i * 37 / 16);
    const auto put = [&](size_t at, std::string_view text) {
        std::ranges::copy(text, profile.begin() + ptrdiff_t(at));
    };
    put(3, "\xF4");
    put(8, "\2");
    put(12, "mntrRGB XYZ ");
    put(36, "acsp");
    // The length is given because the text contains zero bytes, at which it would end otherwise.
    put(68, std::string_view("\0\0\xF6\xD6\0\1\0\0\0\0\xD3\x2D", 12));
    put(128, std::string_view("\0\0\0\1cprt\0\0\0\x90\0\0\0\x64", 16));
    return profile;
}

TEST(Transforms, KeepTheMeaningOfColors) {
    const Photograph photo(5, 3);
    const std::vector<uint8_t> profile = colorProfile();
    for (const int format : {tiffFormat, pngFormat}) {
        const std::string path = photo.folder.path + (format == tiffFormat ? "/a.tif" : "/a.png");
        const tagKxlFormatInfo info{.format = format};
        // The profile is kept for the format that is written next, so this has to be repeated in
        // each round.
        keepProfile(*WriteLock(photo.picture.get()), format, profile);
        ASSERT_EQ(KblSaveImageToFile(path.c_str(), photo.picture.get(), &info, nullptr, nullptr, nullptr), 1);
        ASSERT_EQ(KblTransformBitmap(path.c_str(), path.c_str(), 3, 1), 1);
        const OwnedImage turned(KBLLoadImage(nullptr, path.c_str(), nullptr));
        EXPECT_TRUE(std::ranges::equal(keptProfile(*ReadLock(turned.get()), "RGB "), profile)) << format;
        // The profile is one for RGB. Asked for a grey one, keptProfile() must return nothing
        // instead of a profile that doesn't suit the pixels.
        EXPECT_TRUE(keptProfile(*ReadLock(turned.get()), "GRAY").empty());
    }
}

// Faxes and some scans have different horizontal and vertical resolutions.
TEST(Transforms, ExchangeTheResolutionsAcrossAndDown) {
    const TestFolder folder;
    const std::string path = folder.path + "/a.jpg";
    // The second size has incomplete blocks, so it is decoded and saved again.
    for (const std::string size : {"64x48", "33x47"})
        for (const bool hasCameraData : {false, true}) {
            // 200 across and 100 down, so that an exchange can be seen in the numbers.
            outputOf("convert -size " + size + " gradient:red-blue -density 200x100 -units PixelsPerInch " + path);
            // Then the same resolutions are in the file twice, in the JFIF header and in the
            // camera data, and both have to be exchanged.
            if (hasCameraData)
                outputOf("exiftool -q -overwrite_original -EXIF:XResolution=200 -EXIF:YResolution=100 " + path);
            ASSERT_EQ(KblTransformBitmap(path.c_str(), path.c_str(), int(Turn::right), 1), 1);
            // With -m, exiftool prints nothing for a missing tag instead of refusing the line.
            // Without camera data only the two blanks remain between and before the missing
            // values.
            EXPECT_EQ(outputOf("exiftool -m -p '$JFIF:XResolution $JFIF:YResolution $IFD0:XResolution "
                               "$IFD0:YResolution' " +
                               path),
                      hasCameraData ? "100 200 100 200\n" : "100 200  \n")
                << size;
        }
}

TEST(Transforms, KeepTheTextsOfOtherPrograms) {
    const TestFolder folder;
    const std::string gif = folder.path + "/a.gif";
    // GIF files take the way that saves all frames, which has to keep the comment too.
    outputOf("convert -size 9x5 gradient:red-blue -set comment Wall " + gif);
    ASSERT_EQ(KblTransformBitmap(gif.c_str(), gif.c_str(), 3, 1), 1);
    EXPECT_EQ(outputOf("exiftool -s3 -Comment " + gif), "Wall\n");
    // exiftool prints the values in this order and leaves out missing ones. PNG files get no
    // keywords here and TIFF files no comment, so the expected lists differ.
    const std::string tags = " -s3 -n -XMP:Title -IPTC:Keywords -EXIF:Artist -PNG:Comment -EXIF:Orientation ";
    for (const std::string name : {"/a.png", "/little.tif", "/big.tif"}) {
        const std::string path = folder.path + name;
        const bool png = name == "/a.png";
        // Only the name /big.tif has a b at this place, so only that file gets the big-endian byte
        // order.
        outputOf("convert -size 9x5 -depth 8 gradient:red-blue " + std::string(name[1] == 'b' ? "-endian MSB " : "") +
                 path);
        outputOf("exiftool -q -overwrite_original -n -XMP:Title=Wall -EXIF:Artist=Anna -EXIF:Orientation=6 " +
                 std::string(png ? "-PNG:Comment=Hello " : "-IPTC:Keywords=Berlin ") + path);
        // This function turns the stored pixels and doesn't add the turn of orientation 6. The tag
        // has to be 1 afterwards nevertheless.
        ASSERT_EQ(KblTransformBitmap(path.c_str(), path.c_str(), 3, 1), 1);
        EXPECT_EQ(outputOf("exiftool" + tags + path), png ? "Wall\nAnna\nHello\n1\n" : "Wall\nBerlin\nAnna\n1\n");
    }
}

TEST(Transforms, PanoramasAreWholeWhenTheyAreTurnedBackAndOrdinaryWhenTheyAreCropped) {
    const TestFolder folder;
    constexpr int right = 3;
    // Only the first one can be turned without decoding it.
    for (const auto& [name, width] : {std::pair{"/whole.jpg", 64}, {"/a.jpg", 50}, {"/a.png", 50}, {"/a.tif", 50}}) {
        const std::string path = folder.path + name;
        // The cropped area is as large as the picture, so the file describes a whole panorama,
        // twice as wide as high.
        outputOf(fmt::format(
            "convert -size {0}x{1} -depth 8 gradient:red-blue {2} && exiftool -q -overwrite_original -XMP:Rating=4 "
            "-XMP:ProjectionType=equirectangular -XMP:CroppedAreaImageWidthPixels={0} "
            "-XMP:CroppedAreaImageHeightPixels={1} {2}",
            width, width / 2, path));
        const std::string question = "exiftool -s3 -XMP:ProjectionType -XMP:Rating " + path;
        // Four quarter turns lead back to the start, so the picture is an upright panorama again
        // and has to be described as one.
        for (int quarter = 0; quarter < 4; ++quarter)
            ASSERT_EQ(KblTransformBitmap(path.c_str(), path.c_str(), right, 1), 1) << path;
        EXPECT_EQ(outputOf(question), "equirectangular\n4\n") << path;

        const OwnedImage whole(KblLoadImageWithExif(nullptr, path.c_str()));
        // A detail no longer covers the whole sphere. Viewers would distort it if the projection
        // stayed, while the rating still applies.
        const OwnedImage detail(KBLCropImage(whole.get(), 0, 0, 19, 19));
        const int format = KBLGetFormatFileNDA(path.c_str());
        ASSERT_EQ(KBLSaveImageEx(detail.get(), path.c_str(), format, 0, 90, nullptr), 1) << path;
        EXPECT_EQ(outputOf(question), "4\n") << path;
    }
}

TEST(Transforms, KeepTheTextsOfAllPages) {
    const TestFolder folder;
    const std::string one = folder.path + "/one.tif", two = folder.path + "/two.tif";
    outputOf("convert -size 9x5 -depth 8 gradient:red-blue " + one + " && exiftool -q -XMP:Title=Wall " + one +
             " && convert " + one + " " + one + " -depth 8 " + two);
    // Makes sure that the tools gave both pages a title, since otherwise the comparison after the
    // turn would prove nothing.
    ASSERT_EQ(outputOf("exiftool -a -s3 -XMP:Title " + two), "Wall\nWall\n");
    // The pages have to be decoded, because a file with several pages can't be turned by its
    // orientation alone.
    ASSERT_EQ(KblTransformShown(two.c_str(), 3, 1), 1);
    EXPECT_EQ(outputOf("exiftool -a -s3 -XMP:Title " + two), "Wall\nWall\n");
}

TEST(Transforms, KeepTheScaleOfElectronMicroscopes) {
    const TestFolder folder;
    const std::string path = folder.path + "/a.tif";
    for (const int settingsTag : {34118, 34680, 34682}) {
        outputOf("convert -size 90x50 -depth 8 gradient: " + path);
        MemoryStream tiff;
        const Bytes bare = readFile(path).valueOr({});
        tiff.write(bare.data(), bare.size());
        // The stream stands at its end after writing, and the tag has to be added to the file from
        // its start.
        tiff.seek(0);
        addExifToTiff(tiff, {}, {ExifTagEntry::text(settingsTag, "PixelSize = 3.2 nm")});
        ASSERT_TRUE(replaceFile(path, asText(tiff.take())));
        ASSERT_EQ(KblTransformShown(path.c_str(), 3, 1), 1);
        // With -auto-orient, the size is right whether the pixels were turned or only the
        // orientation was changed.
        EXPECT_EQ(outputOf("convert -quiet " + path + " -auto-orient -format %wx%h info:"), "50x90");
        // tiffinfo prints tags it doesn't know with their number, so the text has to follow the
        // number of this tag.
        EXPECT_NE(outputOf("tiffinfo " + path + " 2> /dev/null").find(fmt::format("{}: PixelSize", settingsTag)),
                  std::string::npos)
            << settingsTag;
    }
}

// Tests changes in place and new files, in which users wouldn't notice the loss.
TEST(Transforms, LeaveFilesThatWouldLoseSomething) {
    const TestFolder folder;
    // The commands end with a blank, because the path of the file is appended to them.
    const struct {
        const char *file, *made;
    } cases[] = {
        {"/deep.png", "convert -size 9x5 -depth 16 gradient:red-blue -define png:bit-depth=16 "},
        {"/deep.tif", "convert -size 9x5 -depth 16 gradient:red-blue "},
        {"/grey.tif", "convert -size 9x5 gradient: -alpha set -channel A -evaluate set 40% "},
        {"/clear.tga", "convert -size 9x5 gradient:red-blue -alpha set -channel A -evaluate set 40% "},
        {"/clear.bmp", "convert -size 9x5 gradient:red-blue -alpha set -channel A -evaluate set 40% "},
        {"/clear16.tga", "convert -size 9x5 xc:red \\( -size 3x5 xc:none \\) -append -depth 5 "},
        {"/wide.gif", "convert -size 9x5 xc:red \\( -size 9x5 xc:blue -repage 9x5+4+0 \\) "},
        {"/moving.png", "ffmpeg -v error -f lavfi -i testsrc=size=9x5:rate=2:duration=2 -f apng "},
        {"/inks.jpg", "convert -size 9x5 gradient:red-blue -colorspace CMYK "},
        {"/inks.tif", "convert -size 9x5 -depth 8 gradient:red-blue -colorspace CMYK "},
        {"/big.tif", "convert -size 9x5 -depth 8 gradient:red-blue TIFF64:"},
        {"/layers.tif", "convert -size 9x5 -depth 8 gradient:red-blue "},
        {"/map.tif", "convert -size 9x5 -depth 8 gradient:red-blue "},
        {"/two.ico", "convert -size 9x5 gradient:red-blue gradient:blue-red "},
    };
    for (const auto& [file, made] : cases) {
        // Skips the slash at the start of the name, so the copy becomes /copydeep.png, for
        // example, and keeps the extension.
        const std::string path = folder.path + file, copy = folder.path + "/copy" + (file + 1);
        outputOf(made + path);
        constexpr int layers = 37724, placeOnMap = 33922;
        const std::string_view name = file;
        // These two start as ordinary pictures and get an additional tag here. For all other names
        // the tag is 0 and the block is skipped.
        if (const int tag = name == "/layers.tif" ? layers : name == "/map.tif" ? placeOnMap : 0) {
            MemoryStream tiff;
            const Bytes flat = readFile(path).valueOr({});
            tiff.write(flat.data(), flat.size());
            tiff.seek(0);
            addExifToTiff(tiff, {}, {{uint16_t(tag), ExifType::undefined, Bytes(48)}});
            ASSERT_TRUE(replaceFile(path, asText(tiff.take())));
        }
        const Bytes before = readFile(path).valueOr({});
        // If a tool is missing, there is no file, and the turn would return 0 for that reason
        // alone. This stops the test instead of letting it succeed.
        ASSERT_FALSE(before.empty()) << file;
        // Code 3 is used for all of them, so JPEG files come to the same check: their 9 by 5
        // pixels don't fill a block.
        EXPECT_EQ(KblTransformBitmap(path.c_str(), path.c_str(), 3, 1), 0) << file;
        EXPECT_EQ(*readFile(path), before);
        EXPECT_EQ(KblTransformBitmap(path.c_str(), copy.c_str(), 3, 1), 0) << file;
    }
    // The format has a fixed size, which a rotated picture doesn't have.
    const std::string page = folder.path + "/page.mac";
    ASSERT_EQ(KBLSaveImage(createImage(576, 720, 1).get(), page.c_str(), macFormat, 0, 0, nullptr), 1);
    EXPECT_EQ(KblTransformBitmap(page.c_str(), page.c_str(), 3, 1), 0);
    // A turn by 180 degrees keeps width and height, so it is possible in this format.
    EXPECT_EQ(KblTransformBitmap(page.c_str(), page.c_str(), 4, 1), 1);
}

// BigTIFF files are larger than 4 GB, or written by programs that always use this format.
TEST(Transforms, ShowBigTiffFilesUprightAndKeepThem) {
    const TestFolder folder;
    const std::string path = folder.path + "/a.tif";
    // tiffcp writes the file in both byte orders, since the numbers of a BigTIFF file have to be
    // read in either of them.
    for (const std::string order : {"-L", "-B"}) {
        const std::string made = folder.path + "/made.tif ";
        // The two pages have different sizes and orientations, 6 and 8, so the widths below show
        // whether each was turned by its own.
        outputOf("convert -size 9x5 -depth 16 gradient:red-blue \\( -size 8x2 plasma: \\) " + made + "&& tiffcp -8 " +
                 order + " " + made + path + " && tiffset -d 0 -s 274 6 " + path + " && tiffset -d 1 -s 274 8 " + path);
        const Bytes before = readFile(path).valueOr({});
        const OwnedImage image(KblLoadUprightImage(nullptr, path.c_str()));
        // 9 by 5 becomes 5 by 9, and 8 by 2 becomes 2 by 8.
        EXPECT_EQ(KBLWidth(image.get()), 5) << order;
        EXPECT_EQ(KBLWidth(KblGetPage(image.get(), 2)), 2) << order;
        EXPECT_EQ(KblHoldsMoreThanImages(path.c_str()), 1) << order;
        // Loading works, but changing the file is refused: loadAll() throws for a file that holds
        // more than images, and that is before anything is written.
        EXPECT_EQ(KblTransformByFlag(path.c_str(), path.c_str()), 0) << order;
        EXPECT_EQ(KxlExifRemove(path.c_str()), 0) << order;
        EXPECT_EQ(readFile(path).valueOr({}), before) << order;
    }
}

// Large headers contain an alpha mask even if there is no alpha channel.
TEST(Transforms, TurnPlainBitmapsOfOtherPrograms) {
    const TestFolder folder;
    for (const char* colors : {"", "-colors 16 "}) {
        const std::string path = folder.path + "/a.bmp";
        outputOf(std::string("convert -size 9x5 gradient:red-blue ") + colors + path);
        // If the mask in the header were taken for an alpha channel, the file would be refused
        // like /clear.bmp in the test above.
        EXPECT_EQ(KblTransformBitmap(path.c_str(), path.c_str(), 3, 1), 1) << colors;
        EXPECT_EQ(outputOf("identify -format %wx%h " + path), "5x9");
    }
}

// 640 x 472 has incomplete blocks, so it is decoded.
TEST(Transforms, LeaveDamagedFilesToRescuers) {
    const TestFolder folder;
    for (const std::string name : {"/a.jpg", "/b.jpg", "/c.tif", "/cut.jpg"}) {
        const std::string path = folder.path + name;
        // 480 is 30 blocks of 16, so such JPEG files are turned without decoding, while 472 leaves
        // 8 rows over. Both ways have to notice the damage.
        const OwnedImage image = createImage(gradient(640, name == "/b.jpg" ? 472 : 480));
        Bytes file = written(name == "/c.tif" ? 30 : 90, image.get(), {.options = 4});
        // Overwrites 40 bytes behind the first third, where the picture data are. The first one is
        // 255, which introduces a marker in JPEG data. /cut.jpg is left out here, since it is only
        // shortened.
        for (size_t i = 0; i < 40 && name != "/cut.jpg"; ++i)
            file[file.size() / 3 + i] = uint8_t(i * 37 + 255);
        if (name == "/cut.jpg") file.resize(file.size() / 2);
        ASSERT_TRUE(replaceFile(path, asText(file)));
        // Loading is tolerant of damage. The refusal below therefore doesn't come from a file that
        // can't be read at all.
        EXPECT_TRUE(OwnedImage(KBLLoadImage(nullptr, path.c_str(), nullptr))) << "it can still be looked at";
        EXPECT_EQ(KblTransformBitmap(path.c_str(), path.c_str(), 3, 1), 0) << name;
        // The file was to be replaced by itself, which is the case where the damaged data would be
        // gone for good.
        EXPECT_EQ(*readFile(path), file);
    }
}

// Some raw formats are TIFF files in which a small preview comes first.
TEST(Transforms, LeaveRawPhotographs) {
    const TestFolder folder;
    const std::string path = folder.path + "/photo.nef";
    MemoryStream tiff;
    const Bytes preview = written(tiffFormat, createImage(gradient(8, 4)).get(), {.options = 1});
    tiff.write(preview.data(), preview.size());
    CImageExifData turned;
    turned.SetImageTag(ExifTagEntry::number(274, ExifType::shortNumber, 6));
    tiff.seek(0);
    // Because of orientation 6 the file isn't upright, so turnShown() can't just leave it alone
    // and report success. The result 0 shows that it was refused.
    addExifToTiff(tiff, turned, {ExifTagEntry::number(330, ExifType::longNumber, 8)});
    const Bytes raw = tiff.take();
    ASSERT_TRUE(replaceFile(path, asText(raw)));
    EXPECT_EQ(KblTransformByFlag(path.c_str(), path.c_str()), 0);
    EXPECT_EQ(*readFile(path), raw);
}

TEST(Transforms, TurnAnimationsWithAllFrames) {
    const TestFolder folder;
    const std::string in = folder.path + "/in.gif", out = folder.path + "/out.gif";
    // The second frame covers only 6 by 4 pixels and isn't in the middle, so a turn has to move it
    // as well as its pixels.
    outputOf("convert -delay 5 -size 19x11 gradient:red-blue \\( -size 6x4 xc:lime -repage +3+5 \\) " + in);
    // The index is the code. The first entry only fills the place of code 0, which the loop leaves
    // out.
    const char* others[] = {"",           "-flip",      "-flop", "-rotate 90", "-rotate 180", "-rotate 270",
                            "-transpose", "-transverse"};
    for (int code = 1; code < 8; ++code) {
        // Writes to another file, so that `in` stays the unturned source for the next code.
        ASSERT_EQ(KblTransformBitmap(in.c_str(), out.c_str(), code, 1), 1);
        // ImageMagick first completes all frames and then turns them, which gives the expected
        // result independently of how frames are stored.
        outputOf("convert " + in + " -coalesce " + others[code] + " +repage " + folder.path + "/want-%d.png");
        outputOf("convert " + out + " -coalesce " + folder.path + "/got-%d.png");
        // Compares the second frame, since the numbers start at 0. AE counts the differing pixels,
        // and compare writes the count to the error stream, hence the redirection.
        EXPECT_EQ(outputOf("cd " + folder.path + " && compare -metric AE want-1.png got-1.png null: 2>&1"), "0")
            << code;
    }
}

TEST(Transforms, KeepThePagesOfTiffFiles) {
    const TestFolder folder;
    const std::string path = folder.path + "/a.tif";
    const OwnedImage image = createImage(gradient(5, 3));
    WriteLock(image.get())->alphaImage = createImage(5, 3, 8);
    OwnedImage page = createImage(gradient(8, 2));
    WriteLock(page.get())->resolution = {Resolution::inch, 300, 200};
    // The image takes over the page, which is why it is released here and later reached through
    // KblGetPage().
    KblAddPage(image.get(), page.release(), 1);
    const tagKxlFormatInfo tiff{.format = tiffFormat, .options = 4};
    ASSERT_EQ(KblSaveImageToFile(path.c_str(), image.get(), &tiff, nullptr, nullptr, nullptr), 1);
    // Both pages get orientation 6, so both have to be turned to the right by
    // KblTransformByFlag().
    outputOf("exiftool -overwrite_original -n -IFD0:Orientation=6 -IFD1:Orientation=6 -Artist=Anna "
             "-IFD1:PageName=Two " +
             path);
    ASSERT_EQ(KblTransformByFlag(path.c_str(), path.c_str()), 1);
    EXPECT_EQ(outputOf("exiftool -s3 -IFD1:PageName " + path), "Two\n");
    EXPECT_EQ(outputOf("exiftool -s3 -n -Artist -Orientation " + path), "Anna\n1\n");
    const OwnedImage turned(KblLoadImageFromFile(path.c_str(), 0, 0, 0xFFFF, nullptr, nullptr, nullptr));
    ASSERT_EQ(KblGetPageCount(turned.get()), 2);
    EXPECT_EQ(KBLWidth(turned.get()), 3);
    EXPECT_EQ(KBLWidth(KblGetPage(turned.get(), 2)), 2);
    EXPECT_TRUE(ReadLock(turned.get())->alphaImage);
    // The page had 300 across and 200 down, which change places in a quarter turn.
    EXPECT_EQ(ReadLock(KblGetPage(turned.get(), 2))->resolution.x, 200);
    // The lower left pixel of the turned page, 2 by 8, comes from x = 7 and y = 1 - 0 = 1 of the
    // old one, which was 8 by 2.
    EXPECT_EQ(colorAt(KblGetPage(turned.get(), 2), 0, 7), colorAt(KblGetPage(image.get(), 2), 7, 1));
    std::stop_source cancelled;
    // Stopped before loading begins, so no picture may be returned, not even an incomplete one.
    cancelled.request_stop();
    EXPECT_FALSE(KblLoadUprightImage(nullptr, path.c_str(), cancelled.get_token()));

    // A fax in black and white comes first and a coloured page second, each with a compression of
    // its own.
    const std::string fax = folder.path + "/fax.tif", photo = folder.path + "/photo.tif";
    outputOf("convert -size 600x400 xc:white -monochrome -compress Group4 " + fax +
             " && convert -size 600x400 xc:red -depth 8 -compress LZW " + photo + " && tiffcp " + fax + " " + photo +
             " " + path);
    ASSERT_EQ(KblTransformShown(path.c_str(), 3, 1), 1);
    EXPECT_EQ(outputOf("identify -format '%wx%h ' " + path), "400x600 400x600 ");
    // Without compression, the coloured page alone would need 600 x 400 x 3 = 720,000 bytes.
    EXPECT_LT(fileInfo(path)->size, 60'000u) << "coloured pages behind a fax stay compressed";
}

// Each page has its own orientation. Afterwards, all pages must be displayed as before, or rotated from there.
TEST(Transforms, TurnEachPageFromItsOwnOrientation) {
    // `turn` is the code that is expected in addition to the orientation of each page. Loading
    // upright and saving adds none, just as KblTransformByFlag().
    const struct {
        const char* name;
        int turn;
        int (*change)(const char* path);
    } changes[] = {
        {"as held", 0, [](const char* path) { return KblTransformByFlag(path, path); }},
        {"to the right", 3, [](const char* path) { return KblTransformShown(path, 3, 1); }},
        {"saved", 0,
         [](const char* path) {
             const OwnedImage image(KblLoadUprightImage(nullptr, path));
             return KblSaveImageWithExif(nullptr, path, image.get(), nullptr);
         }},
    };
    const TestFolder folder;
    const std::string path = folder.path + "/a.tif";
    const OwnedImage image = createImage(gradient(5, 3));
    KblAddPage(image.get(), createImage(gradient(8, 2)).release(), 1);
    const tagKxlFormatInfo tiff{.format = tiffFormat, .options = 4};
    // In the second pair the first page is upright and only the second isn't. A check that stops
    // at the first page would leave such a file as it is.
    for (const auto& [first, second] : {std::pair{6, 3}, std::pair{1, 8}})
        for (const auto& [name, turn, change] : changes) {
            // Written anew for each change, since the one before has turned the file.
            ASSERT_EQ(KblSaveImageToFile(path.c_str(), image.get(), &tiff, nullptr, nullptr, nullptr), 1);
            outputOf(fmt::format("exiftool -q -overwrite_original -n -IFD0:Orientation={} -IFD1:Orientation={} {}",
                                 first, second, path));
            ASSERT_EQ(change(path.c_str()), 1) << name;
            const OwnedImage turned(KblLoadImageFromFile(path.c_str(), 0, 0, 0xFFFF, nullptr, nullptr, nullptr));
            for (const auto& [page, orientation] : {std::pair{1, first}, std::pair{2, second}}) {
                // Starts from the image in memory, which was never turned, so errors can't add up
                // from one change to the next.
                OwnedImage expected(KBLCreateImageFrom(KblGetPage(image.get(), page), 0));
                for (const int code : {KblTransformOfOrientation(orientation), turn})
                    if (code) expected = OwnedImage(KblTransformHIMAGE(expected.get(), code, 1));
                const HIMAGE now = KblGetPage(turned.get(), page);
                ASSERT_EQ(KBLWidth(now), KBLWidth(expected.get())) << name << ", page " << page;
                EXPECT_GT(psnr(ReadLock(expected.get()).pixels(), ReadLock(now).pixels()), 100)
                    << name << ", page " << page << " held as " << orientation;
            }
            // Pixels that are turned and still have their old orientation would be displayed
            // wrongly, so the tag has to be reset on both pages.
            EXPECT_EQ(outputOf("exiftool -a -s3 -n -IFD0:Orientation -IFD1:Orientation " + path), "1\n1\n") << name;
        }
}

// Scanners for slides save 16 bits. Each turn goes on from what is shown, as photographs are.
TEST(Transforms, KeepAllBitsOfScans) {
    const TestFolder folder;
    const std::string path = folder.path + "/a.tif", other = folder.path + "/other.tif";
    // `other` is the reference, whose pixels are really turned by mogrify. The XMP orientation is
    // only in `path`, to see whether it follows the other one.
    outputOf("convert -size 9x5 -seed 1 -depth 16 plasma:red-blue " + path + " && cp " + path + " " + other +
             " && exiftool -q -overwrite_original -XMP-tiff:Orientation=1 " + path);
    // The turns add up, since the file isn't renewed between them. Its orientation goes from 6 to
    // 5, then to 4, and ends at 1 again.
    for (const auto& [code, turn] : {std::pair{3, "-rotate 90"}, {2, "-flop"}, {5, "-rotate -90"}, {1, "-flip"}}) {
        ASSERT_EQ(KblTransformShown(path.c_str(), code, 1), 1) << turn;
        outputOf("mogrify " + std::string(turn) + " +repage " + other);
        const auto shown = [](const std::string& file) {
            // Prints depth, size and a checksum of the pixels as displayed, so one lost bit would
            // already make a difference.
            return outputOf("convert " + file + " -auto-orient -format '%z %wx%h %#' info:");
        };
        EXPECT_EQ(shown(path), shown(other)) << turn;
        EXPECT_EQ(KBLWidth(OwnedImage(KblLoadUprightImage(nullptr, path.c_str())).get()),
                  std::stoi(outputOf("identify -format %w " + other)))
            << turn;
        // Both orientations have to agree after each turn, or programs would show the file
        // differently depending on which one they read.
        EXPECT_EQ(outputOf("exiftool -s3 -IFD0:Orientation " + path),
                  outputOf("exiftool -s3 -XMP-tiff:Orientation " + path));
    }
    // Two pages of 16 bits can neither be decoded without loss nor be turned by the orientation of
    // the first page.
    outputOf("tiffcp " + other + " " + other + " " + path);
    EXPECT_EQ(KblTransformShown(path.c_str(), 3, 1), 0) << "of several pages, only one would turn";
}

TEST(Transforms, LoadPicturesUprightAndSaveThemSo) {
    const TestFolder folder;
    const std::string path = folder.path + "/a.jpg";
    const tagKxlFormatInfo jpeg{.format = jpegFormat, .quality = 90};
    ASSERT_EQ(KblSaveImageToFile(path.c_str(), createImage(gradient(40, 24)).get(), &jpeg, nullptr, nullptr, nullptr),
              1);
    outputOf("exiftool -overwrite_original -n -Orientation=6 -Artist=Anna " + path);
    const OwnedImage image(KblLoadUprightImage(nullptr, path.c_str()));
    // The stored 40 by 24 pixels are displayed as 24 by 40 with orientation 6.
    EXPECT_EQ(KBLWidth(image.get()), 24);
    ASSERT_EQ(KblSaveImageWithExif(nullptr, path.c_str(), image.get(), &jpeg), 1);
    // The artist was taken over from the old file, while the orientation was reset to suit the
    // pixels, which are now stored upright.
    EXPECT_EQ(outputOf("exiftool -s3 -n -Artist -Orientation -ImageSize " + path), "Anna\n1\n24 40\n");
}
} // namespace
