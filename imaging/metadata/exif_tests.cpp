/*
 * Checks the reading, wording and writing of Exif data, partly with exiftool and exiv2 as
 * independent readers. Small helpers make single entries, and blockOf wraps them in a complete
 * block with a chosen byte order, which parseExifBlock then reads. Other tests go the opposite
 * way: they fill a CImageExifData, have it written into a JPEG file or a block, and compare what
 * is found there. Entries made by hand hold their numbers in the byte order of the machine.
 */
#include <cstring>

#include "imaging/codecs/exif_thumbnail.h"
#include "imaging/codecs/test_segments.h"
#include "imaging/core/formats.h"
#include "imaging/core/test_images.h"
#include "imaging/metadata/exif_tags.h"
#include "imaging/metadata/exif_values.h"
#include "imaging/metadata/test_commands.h"
#include "imaging/metadata/tiff_file.h"
#include "platform/base/bytes.h"
#include "platform/base/locale.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"

namespace {
using Entry = ExifTagEntry;
using Type = ExifType;

Entry fraction(int tag, uint32_t a, uint32_t b) { return Entry::fraction(tag, a, b); }
Entry value(int tag, uint32_t number) { return Entry::number(tag, Type::shortNumber, number); }
// Takes eight bytes for the character code whatever the length of the view, because a view made
// from a literal such as "JIS\0\0\0\0\0" ends at the first zero. The literal must therefore
// contain at least eight bytes.
Entry comment(std::string_view code, std::string_view text) {
    return Entry::bytes(37510, std::string(code.data(), 8) + std::string(text));
}
Entry shorts(int tag, std::initializer_list<uint16_t> numbers) {
    Entry entry{uint16_t(tag), Type::shortNumber, std::vector<uint8_t>(numbers.size() * 2)};
    // Copies the numbers as they are in memory, which is the order that entries have outside of
    // files.
    std::memcpy(entry.data.data(), numbers.begin(), entry.data.size());
    return entry;
}

// Shutter speeds and apertures are logarithmic. 6906/1000 means 2^6.906, about 120, hence 1/120 s;
// -1 means 2 s, and 321928/1000000 means 2^-0.32 = 0.8 s. An aperture of 4 is the f-number √2^4 =
// 4.00. Extreme speeds are limited: 4000000000 is negative when read as signed and gives 2^31
// instead of an overflow.
TEST(Exif, PutsValuesIntoWords) {
    const struct {
        Entry entry;
        std::string value, extra = {};
    } cases[] = {
        {fraction(37377, 6906, 1000), "1/120"},
        {fraction(37377, uint32_t(-1), 1), "2"},
        {fraction(37377, 0, 0), "0/0"},
        {fraction(37377, 4000000000, 1), "2147483648"},
        {fraction(37378, 4, 1), "4.00"},
        {fraction(37378, 0, 0), "0/0 APEX"},
        {fraction(37380, uint32_t(-1), 3), "-0.33"},
        {fraction(37382, 0xFFFFFFFF, 1), "Infinity"},
        {fraction(282, 300, 1), "300"},
        {fraction(282, 7, 2), "3"},
        {fraction(282, 1, 3), "1/3"},
        {fraction(33434, 10, 1250), "1/125 s"},
        {fraction(33434, 6, 10), "0.6 s"},
        {fraction(33434, 25, 10), "2.5 s"},
        {fraction(33434, 30, 1), "30 s"},
        {fraction(37377, 321928, 1000000), "0.8"},
        {fraction(37386, 233, 10), "23.30 mm"},
        {value(274, 6), "Rotated right"},
        {value(274, 9), "Unknown"},
        {value(37384, 10), "Cloudy weather"},
        {value(37384, 16), "Warm white fluorescent"},
        {value(37384, 23), "D50"},
        {value(37384, 24), "ISO studio tungsten"},
        {value(37384, 25), "Unknown"},
        {value(37385, 0x10), "Did not fire"},
        {value(37385, 0x19), "Fired"},
        {value(37385, 0x20), "No flash"},
        {value(37385, 2), ""},
        {value(40961, 0xFFFF), "Uncalibrated"},
        {shorts(37396, {1, 2, 3}), "1, 2, 3"},
        {shorts(37396, {1}), ""},
        {Entry::bytes(37121, std::string_view("\1\2\3\0", 4)), "YCbCr"},
        {Entry::text(271, "Caf\xE9"), "Café"},
        {Entry::text(33432, std::string_view("A\0B", 3)), "A", "B"},
        {Entry::text(33432, "A"), "A"},
        {Entry::text(270, std::string(31, ' ')), ""},
        {Entry::text(270, "A lake" + std::string(25, ' ')), "A lake"},
        {comment("ASCII\0\0\0", "a line\r\nKeywords: b;c"), "a line", "b;c"},
        {comment("UNICODE\0", std::string_view("\x42\x01\r\0\n\0K\0", 8)), "ł\r\nK"},
        {comment("JIS\0\0\0\0\0", "text"), ""},
        {comment("ASCII\0\0\0", ""), ""},
    };
    for (const auto& one : cases) {
        // The static function needs only the entry, so no picture or file is involved.
        const ImageInfoField field = CImageExifData::FormatTagDisplayValue(&one.entry);
        EXPECT_EQ(field.value, one.value) << one.entry.tag;
        EXPECT_EQ(field.extra, one.extra) << one.entry.tag;
    }
    // A missing entry gives an empty field, which lets callers pass on the result of a search
    // unchecked.
    EXPECT_EQ(CImageExifData::FormatTagValue(nullptr).label, "");
    EXPECT_EQ(ExifDateText("2004:07:15 13:05:59"), "Thursday, July 15, 2004 1:05:59 PM");
    EXPECT_EQ(ExifDateText("2004:07:15 00:00:00"), "Thursday, July 15, 2004") << "the time is unknown";
    EXPECT_EQ(ExifDateText("0000:00:00 00:00:00"), "");
    // An impossible month gives no text, whereas text that isn't in the usual form, as in the next
    // line, is returned unchanged.
    EXPECT_EQ(ExifDateText("2004:99:15 13:05:59"), "");
    EXPECT_EQ(ExifDateText("2004:07:15"), "2004:07:15");
}

TEST(Exif, SumsUpThePhotograph) {
    CImageExifData exif;
    EXPECT_TRUE(exif.GetShortInfoTags().empty());
    // The f-number and the exposure time are set instead of the aperture and shutter speed tags,
    // so the summary must fall back on them.
    exif.SetExifTag(fraction(33437, 28, 10));
    exif.SetExifTag(fraction(33434, 10, 1250));
    exif.SetImageTag(Entry::text(271, "Maker"));
    std::string all;
    for (const ImageInfoField& field : exif.GetShortInfoTags())
        all += field.label + "=" + field.value + ";";
    // The list has eight rows in a fixed order, with "-" for those without a value. The exposure
    // time 10/1250 appears as 1/125 without a unit because it stands in for the shutter speed.
    EXPECT_EQ(all, "Aperture value=2.80;Shutter speed value=1/125;Focal length=-;ISO speed ratings=-;Exposure bias "
                   "value=-;Exposure program=-;Make=Maker;Model=-;");
    EXPECT_EQ(exif.GetExifList().size(), 4u) << "with both versions";
    // The two version tags are hidden here, which leaves the f-number and the exposure time.
    EXPECT_EQ(exif.GetTagTextList().size(), 2u);
    EXPECT_TRUE(exif.RemoveExifTag(33437));
    // The second removal finds nothing and says so.
    EXPECT_FALSE(exif.RemoveExifTag(33437));
}

// Tags of every type, with values inside and outside the entry.
dsDoubleList<Entry> everyKind() {
    // 12 types with 1 and 3 elements give 24 entries with the tags 50000 to 50023. A value of up
    // to 4 bytes is stored in the entry itself: one long number fits, three need 12 bytes
    // elsewhere.
    dsDoubleList<Entry> list;
    for (int type = 1; type <= 12; ++type)
        for (size_t count : {size_t(1), size_t(3)}) {
            Entry entry{uint16_t(50000 + list.size()), Type(type), {}};
            for (size_t i = 0; i < count * Entry::elementSize(Type(type)); ++i)
                entry.data.push_back(uint8_t(i + 1));
            // The tag was derived from the size of the list, so the entry may only be added after
            // it is complete.
            list.push_back(std::move(entry));
        }
    return list;
}

std::vector<uint8_t> blockOf(const dsDoubleList<Entry>& entries, bool bigEndian, int directory = cameraTag) {
    MemoryStream out;
    // The length is given because the header contains zeros: 6 bytes before the TIFF header and 8
    // for the header itself.
    out.write(bigEndian ? "Exif\0\0MM\0\x2A\0\0\0\x08" : "Exif\0\0II\x2A\0\x08\0\0\0", 14);
    // The first directory starts at 8 and has one entry, so it takes 2 + 12 + 4 = 18 bytes and the
    // second one starts at 26. A further entry here would move that address.
    const auto first = directoryBytes({Entry::number(directory, Type::longNumber, 26)}, 8, 0, bigEndian);
    const auto second = directoryBytes(entries, 26, 0, bigEndian);
    out.write(first.data(), first.size());
    out.write(second.data(), second.size());
    return out.take();
}

// Returns the types and values that exiv2 reads.
std::string readByOthers(const std::vector<uint8_t>& block) {
    const TestFolder folder;
    const std::string path = folder.path + "/a.jpg";
    const OwnedImage image = createImage(gradient(8, 8));
    const Bytes file = withSegments(written(jpegFormat, image.get()), {segment(0xE1, asText(block))});
    EXPECT_TRUE(replaceFile(path, asText(file)));
    // -u includes tags that exiv2 doesn't know, such as those from everyKind.
    return outputOf("exiv2 -u -g Photo -PEyv " + path);
}

TEST(Exif, ReadsBothByteOrders) {
    const dsDoubleList<Entry> camera = everyKind();
    for (bool bigEndian : {false, true}) {
        const auto exif = parseExifBlock(blockOf(camera, bigEndian));
        ASSERT_TRUE(exif);
        // The loop below uses the same index for both lists, so their sizes must agree first.
        ASSERT_EQ(exif->GetExifList().size(), camera.size());
        for (size_t i = 0; i < camera.size(); ++i)
            EXPECT_EQ(exif->GetExifList()[i].data, camera[i].data) << i;
    }
    // Reading with our own code alone would not reveal a mistake that the writer and the reader
    // share.
    EXPECT_EQ(readByOthers(blockOf(camera, true)), readByOthers(blockOf(camera, false)));
    // Two empty outputs would be equal too, so the beginning is checked as well: the first entry
    // is a byte with the value 1, and the second is of the same type.
    EXPECT_EQ(readByOthers(blockOf(camera, true)).substr(0, 17), "Byte       1\nByte");
    // The byte order of the file is used, unless there is a byte order mark.
    for (const std::string_view text : {std::string_view("A\0", 2), std::string_view("\xFE\xFF\0\x41", 4)})
        EXPECT_EQ(exifComment(*parseExifBlock(blockOf({comment("UNICODE\0", text)}, true))->FindExifTag(37510)), "A");
    for (const char* text : {"Sea", "An ordinary text"}) // without a character code, as some programs store it
        for (const bool bigEndian : {false, true}) {
            // "Sea" is shorter than the eight bytes of a character code, while the first eight
            // bytes of the longer text could be mistaken for one.
            const auto exif = parseExifBlock(blockOf({Entry::text(37510, text)}, bigEndian));
            EXPECT_EQ(CImageExifData::FormatTagValue(exif->FindExifTag(37510)).value, text);
        }
}

// The parts are combined before they are split again. 8.2292 minutes are 8' 13.75". 48.1999999° is
// 48° 11' 59.9996", which must become 12' 0.00" and not 11' 60.00".
TEST(Exif, GivesPlacesInSeconds) {
    const struct {
        const char* name;
        std::vector<uint32_t> parts; // numerators and denominators of degrees, minutes and seconds
        const char* text;
    } cases[] = {
        {"seconds", {48, 1, 8, 1, 1375, 100}, "48.00° 8.00' 13.75\" N"},
        {"fractions of minutes", {48, 1, 82292, 10000, 0, 1}, "48.00° 8.00' 13.75\" N"},
        {"fractions of degrees", {481999999, 10000000, 0, 1, 0, 1}, "48.00° 12.00' 0.00\" N"},
    };
    for (const auto& [name, parts, text] : cases) {
        Entry latitude{2, Type::rational, std::vector<uint8_t>(parts.size() * sizeof parts[0])};
        std::memcpy(latitude.data.data(), parts.data(), latitude.data.size());
        // No reference tag is present, so the latitude counts as north.
        const auto places = parseExifBlock(blockOf({latitude}, false, placeTag))->GetGpsTextList();
        ASSERT_EQ(places.size(), 1u) << name;
        EXPECT_EQ(places[0].value, text) << name;
    }
}

CImageExifData cameraData() {
    CImageExifData exif;
    exif.SetImageTag(Entry::text(270, "A lake"));
    // The zero separates the photographer from the editor, so the length has to be given.
    exif.SetImageTag(Entry::text(33432, std::string_view("Anna\0Ben", 8)));
    exif.SetImageTag(value(274, 6));
    exif.SetImageTag(fraction(282, 300, 1));
    exif.SetExifTag(fraction(33434, 1, 125));
    exif.SetExifTag(value(34855, 400));
    exif.SetExifTag(comment("UNICODE\0", std::string_view("\x42\x01", 2)));
    return exif;
}

TEST(Exif, WritesWhatOthersRead) {
    const OwnedImage image = createImage(gradient(640, 400));
    // The data are attached to the picture, from which the JPEG writer takes them.
    WriteLock(image.get())->exif = std::make_shared<CImageExifData>(cameraData());
    const TestFolder folder;
    const std::string path = folder.path + "/a.jpg";
    const auto file = written(jpegFormat, image.get());
    ASSERT_TRUE(replaceFile(path, asText(file)));
    EXPECT_EQ(outputOf("exiftool -s3 -n -ImageDescription -Copyright -Orientation -XResolution -ExposureTime -ISO "
                       "-UserComment -ExifImageWidth -ThumbnailLength -Warning " +
                       path)
                  .substr(0, 39),
              "A lake\nAnna.Ben\n1\n300\n0.008\n400\nł\n640\n");
    EXPECT_EQ(outputOf("exiv2 -K Exif.Photo.ISOSpeedRatings -K Exif.Thumbnail.Compression -PEv " + path), "400\n6\n");
    const auto back = readBack(jpegFormat, file);
    // The inner zero is preserved and a final one is added: 4 + 1 + 3 + 1 = 9 characters.
    EXPECT_EQ(back.exif->FindImageTag(33432)->characters(), std::string_view("Anna\0Ben\0", 9));
}

TEST(Exif, DropsTheThumbnailBeforeAnythingElse) {
    const OwnedImage image = createImage(gradient(640, 400));
    CImageExifData exif = cameraData();
    const auto usual = buildExifBlock(exif, 640, 400, image.get());
    const auto thumbnail = exifThumbnail(usual);
    const KblLoadRequest small = readBack(jpegFormat, thumbnail);
    // The thumbnail keeps the proportions of the picture: 640 x 400 becomes 160 x 100.
    EXPECT_EQ(small.width, 160);
    EXPECT_EQ(small.height, 100);
    // The size of the block without its thumbnail is subtracted from the longest possible block. A
    // note of this size uses up the rest, so that everything but the thumbnail can be stored.
    const size_t room = 65533 - (usual.size() - thumbnail.size());
    exif.SetExifTag(Entry::bytes(37500, std::string(room, 'm')));
    const auto full = buildExifBlock(exif, 640, 400, image.get());
    EXPECT_GT(full.size(), 65000u);
    EXPECT_TRUE(exifThumbnail(full).empty());
    // This note alone is as long as the longest block, so no room is left for the header and
    // directories, and the result is empty rather than cut off.
    exif.SetExifTag(Entry::bytes(37500, std::string(65533, 'm')));
    EXPECT_TRUE(buildExifBlock(exif, 640, 400, 0).empty());
}
} // namespace
