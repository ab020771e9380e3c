/*
 * Tests the previews stored in drawing files. Helpers build each file in memory, byte by byte,
 * around a small bitmap or TIFF picture; DrawingFiles writes it to disk, and Preview loads it
 * through the exported function. The extension of the file name thus selects the reader, and the
 * content decides whether it finds something. The tests then compare the size and a few pixels, or
 * expect an empty image for files that are damaged, cut off or without a preview.
 */
#include "imaging/core/formats.h"
#include "imaging/drawings/embedded_previews.h"

#include <fmt/format.h>

#include "imaging/core/images.h"
#include "imaging/drawings/drawings.h"
#include "imaging/drawings/test_drawing_files.h"
#include "platform/objects/storage.h"

namespace {
// An empty image stands for a failed load, so the tests can check a Preview like a bool.
struct Preview : OwnedImage {
    explicit Preview(const std::string& path, int width = 100, int height = 100)
        : OwnedImage(KVLLoadImagePreviewOffset(path.c_str(), 0, width, height, nullptr)) {}
    SIZE size() const { return {KBLWidth(get()), KBLHeight(get())}; }
};

constexpr SIZE pictureSize{20, 16};

std::string bitmap() { return bitmapFile(pictureSize.cx, pictureSize.cy); }
// Without the file header of 14 bytes, a bitmap file becomes the packed form that RIFF chunks
// contain.
std::string packed() { return bitmap().substr(14); }
std::string chunk(const std::string& kind, const std::string& data) {
    return kind + word32(uint32_t(data.size())) + data;
}
// The size is 9 whatever follows, so a preview is found only if the reader doesn't take this
// number as the end.
std::string riff(const std::string& form, const std::string& chunks) { return "RIFF" + word32(9) + form + chunks; }

// The header has 4 bytes of signature, three pairs of offset and length, and 2 bytes of checksum,
// which makes 30; the first part begins there. The script is 35 bytes long, so the next part that
// isn't empty begins at 65.
std::string dosEps(const std::string& metafile, const std::string& tiff) {
    const std::string script = "%!PS\r\n%%CREATOR:  Drawing Maker 3\r\n";
    // Keeps its own running offset between calls, so the parts must be passed in the order in
    // which they are written. An empty part gets the offset 0.
    auto part = [at = uint32_t(30)](const std::string& bytes) mutable {
        const std::string place = word32(bytes.empty() ? 0 : at) + word32(uint32_t(bytes.size()));
        at += uint32_t(bytes.size());
        return place;
    };
    std::string head = word32(0xC6D3D0C5);
    for (const std::string* each : {&script, &metafile, &tiff})
        head += part(*each);
    return head + words({0xFFFF}) + script + metafile + tiff;
}

std::string tiff() {
    const OwnedImage image = createImage(gradient(pictureSize.cx, pictureSize.cy));
    const std::vector<uint8_t> bytes = written(tiffFormat, image.get(), {.options = 1});
    return {bytes.begin(), bytes.end()};
}

std::string hexLines(std::string_view bytes) {
    std::string text;
    // Begins a new comment line every 30 bytes. The cast keeps bytes from 0x80 up from being
    // formatted as negative numbers.
    for (size_t i = 0; i < bytes.size(); ++i)
        text += fmt::format("{}{:02X}", i % 30 == 0 ? "\n%" : "", uint8_t(bytes[i]));
    return text + "\n";
}

std::string compound(const std::string& stream, const std::string& content) {
    const TestFolder folder;
    const std::string path = folder.path + "/compound.kmf";
    Holder<IStorage> storage;
    Holder<IStream> out;
    EXPECT_EQ(StgCreateDocfile(path, STGM_CREATE | STGM_READWRITE | STGM_SHARE_EXCLUSIVE, storage.out()), S_OK);
    storage->CreateStream(stream, STGM_CREATE | STGM_WRITE | STGM_SHARE_EXCLUSIVE, out.out());
    out->Write(content.data(), uint32_t(content.size()), nullptr);
    // The stream and the storage are open for exclusive use and must be released before the file
    // is read back.
    out.reset();
    storage->Commit(0);
    storage.reset();
    const std::vector<uint8_t> bytes = readFile(path).valueOr({});
    return {bytes.begin(), bytes.end()};
}

// The offset field ends at byte 40, and zeros fill the header up to 92. The 9 characters of
// "behind it" follow, so the bitmap begins at 101, the offset that the tests pass.
std::string plainKmf(int version, uint32_t bitmapAt) {
    std::string head = word32(0) + word32(0xD4015ADD) + word32(0x12345678) + word32(uint32_t(version));
    head += std::string(20, 0) + word32(bitmapAt);
    return head + std::string(92 - head.size(), 0) + "behind it" + bitmap();
}
} // namespace

TEST(EmbeddedPreviews, ComeFromWhereEachFormatKeepsThem) {
    const DrawingFiles files;
    const std::string other = chunk("LIST", "info" + std::string(60, 0)), display = chunk("DISP", word32(8) + packed());
    // Some cases show which source is used. The small CMX page has no bitmap of its own, so the
    // DISP chunk supplies it. The cut-off chunk ends 18 bytes into its bitmap. In compound files
    // the stream is found in either spelling, as their names don't depend on case.
    struct {
        const char* name;
        std::string bytes;
        bool found;
    } cases[] = {
        {"display.cdr", riff("CDR ", other + display), true},
        {"page.cmx", riff("CMX1", chunk("LIST", "page" + std::string(32, 0) + packed())), true},
        {"small page.cmx", riff("CMX1", chunk("LIST", "page") + display), true},
        {"other form.cdr", riff("CDR3", display), false},
        {"no preview.cdr", riff("CDR9", other), false},
        {"cut off.cdr", riff("CDR9", display.substr(0, 30)), false},
        {"tiff.eps", dosEps(placedMetafile(0, 0, 100, 50, 100), tiff()), true},
        {"nothing.eps", dosEps("", ""), false},
        {"plain.kmf", plainKmf(1, 101), true},
        {"later version.kmf", plainKmf(2, 101), false},
        {"without bitmap.kmf", plainKmf(0, 0), false},
        {"compound.kmf", compound("preview.bmp", bitmap()), true},
        {"compound.kcl", compound("Preview.bmp", bitmap()), true},
        {"other stream.kmp", compound("Header", bitmap()), false},
    };
    for (const auto& each : cases) {
        const Preview preview(files.put(each.name, each.bytes));
        EXPECT_EQ(bool(preview), each.found) << each.name;
        if (!preview) continue;
        // The box is 100 by 100, so small previews aren't enlarged. For tiff.eps this also proves
        // that the TIFF comes before the metafile, which would have been drawn to fill the box.
        EXPECT_EQ(preview.size(), pictureSize) << each.name;
        EXPECT_EQ(colorAt(preview.get(), 0, 0), 0xFF0000u) << each.name;
    }
    // Larger previews are reduced in proportion: 20 by 16 has to be halved to fit into 10 by 10.
    EXPECT_EQ(Preview(files.put("large.kmf", plainKmf(1, 101)), 10, 10).size(), (SIZE{10, 8}));
}

TEST(EmbeddedPreviews, MetafilesInPostScriptAreDrawnOnWhite) {
    const DrawingFiles files;
    const Preview preview(files.put("a.eps", dosEps(placedMetafile(0, 0, 100, 50, 100), "")), 60, 60);
    ASSERT_EQ(preview.size(), (SIZE{60, 60}));
    // The drawing of 100 by 50 becomes 60 by 30 and covers rows 15 to 44, so the first point is in
    // the white margin and the other two are inside the drawing.
    EXPECT_EQ(colorAt(preview.get(), 5, 5), 0xFFFFFFu);
    EXPECT_EQ(colorAt(preview.get(), 5, 30), 0xFF0000u);
    EXPECT_EQ(colorAt(preview.get(), 45, 30), 0xFFFFFFu);
}

// In the form that ps2epsi writes: the top row comes first, and high numbers are dark.
TEST(EmbeddedPreviews, HexDigitsInComments) {
    const DrawingFiles files;
    const auto epsi = [&](int depth, std::string_view row) {
        std::string rows = std::string(row);
        rows.resize(row.size() * 15); // the other rows are white
        // The size expected below is that of the second header, so the first one, which no digits
        // follow, must not be used. The lines end with a bare carriage return, and the keyword is
        // in capitals. The digits after %%EndPreview don't belong to the picture.
        const std::string comment = fmt::format("%!PS\r%%BeginPreview: 14 15 8 1\r%%BEGINPREVIEW: 16 15 {} 15", depth);
        return Preview(files.put("a.eps", comment + hexLines(rows) + "%%EndPreview\n%FF"));
    };
    // Each row starts with two black pixels and a white one. The fourth is a third of full
    // darkness where the depth allows it: 1 of 3, 5 of 15 or 0x55 of 255, so its colour is 255 -
    // 85 = 0xAA. With 1 bit it is white.
    const struct {
        int depth;
        std::string_view row;
    } cases[] = {
        {1, "\xC0\0"}, {2, "\xF1\0\0\0"}, {4, "\xFF\x05\0\0\0\0\0\0"}, {8, "\xFF\xFF\0\x55\0\0\0\0\0\0\0\0\0\0\0\0"}};
    for (const auto& [depth, row] : cases) {
        // A view made from a literal ends at its first zero byte, so the full length is restored
        // here: 16 pixels of `depth` bits take 2 * depth bytes.
        const std::string_view whole(row.data(), size_t(depth) * 2);
        const Preview preview = epsi(depth, whole);
        ASSERT_EQ(preview.size(), (SIZE{16, 15})) << depth;
        EXPECT_EQ(colorAt(preview.get(), 1, 0), 0u) << depth;
        EXPECT_EQ(colorAt(preview.get(), 2, 0), 0xFFFFFFu) << depth;
        EXPECT_EQ(colorAt(preview.get(), 3, 0), depth == 1 ? 0xFFFFFFu : 0xAAAAAAu) << depth;
        EXPECT_EQ(colorAt(preview.get(), 0, 1), 0xFFFFFFu) << depth;
    }
    // A preview that begins only after 6000 other characters isn't found.
    EXPECT_FALSE(
        Preview(files.put("late.eps", "%!PS\n" + std::string(6000, '%') + "\n%%BeginPreview: 16 15 1 1\n%00\n")));
    EXPECT_FALSE(Preview(files.put("old.eps", "%!PS-Adobe-3.0\r%%Title: of a Macintosh\r"))) << "and comes to an end";
}

TEST(EmbeddedPreviews, Thumbnails) {
    const DrawingFiles files;
    // 256 colours of three bytes each, red first.
    std::string palette(768, 0);
    palette[3] = char(0xFF); // colour 1 is red
    const auto thumbnail = [&](const std::string& pixels, int missing = 0) {
        // The stated count is in hex digits, two per byte: 1552 for the palette and 8 pixels. With
        // `missing`, it promises more digits than there are.
        const std::string bytes = palette + pixels;
        return Preview(files.put("a.ai", fmt::format("%PDF-1.4\n%AI7_Thumbnail: 4 2 8\n%%BeginData: {} Hex Bytes",
                                                     bytes.size() * 2 + size_t(missing)) +
                                             hexLines(bytes) + "%%EndData\n"));
    };
    // Both forms describe 4 by 2 pixels. After "RLE", 0xFD introduces a run, with its length and
    // then its colour: the run of length 0 adds nothing, and the one of length 6 completes the 2
    // single pixels to 8.
    const std::string plain("\0\1\0\0\0\0\0\0", 8), runs("RLE\0\1\xFD\0\7\xFD\6\0", 11);
    for (const std::string& pixels : {plain, runs}) {
        const Preview preview = thumbnail(pixels);
        ASSERT_EQ(preview.size(), (SIZE{4, 2}));
        EXPECT_EQ(colorAt(preview.get(), 1, 0), 0xFF0000u);
        EXPECT_EQ(colorAt(preview.get(), 1, 1), 0u);
    }
    EXPECT_FALSE(thumbnail(plain, 2));
    EXPECT_FALSE(thumbnail(std::string("RLE\xFD\x09\0", 6))); // contains one pixel too many
}

TEST(EmbeddedPreviews, CreatorsOfPostScript) {
    const DrawingFiles files;
    const std::string path = files.put("a.eps", dosEps("", tiff()));
    // The text is compared without regard to case, and only with the value of the comment, not
    // with its keyword.
    EXPECT_TRUE(KvlEpsTestCreator(path.c_str(), "drawing MAKER"));
    EXPECT_FALSE(KvlEpsTestCreator(path.c_str(), "creator"));
    // The creator is the same here, but the file has no preview.
    EXPECT_FALSE(KvlEpsTestCreator(files.put("plain.eps", dosEps("", "")).c_str(), "maker"));
    const std::string late = "%!PS\n%%BeginPreview: 20 20 1 1\n" + std::string(49, '\n') + "%%Creator: Maker\n";
    EXPECT_FALSE(KvlEpsTestCreator(files.put("late.eps", late).c_str(), "maker"));
}

TEST(EmbeddedPreviews, OfKbrDrawings) {
    const DrawingFiles files;
    const auto kbr = [&](int type, size_t missing = 0) {
        // 16 colours of 4 bytes. The second one is red, and the others are black.
        const std::string colors = word32(0) + word32(0xFF0000) + std::string(56, 0);
        // A row of 100 pixels with 4 bits each takes 50 bytes, padded to 52, and 100 rows make
        // 5200. Each 0x11 is two pixels of colour 1.
        const std::string rows = std::string(5148, 0) + std::string(52, 0x11); // the last row is the top one
        return Preview(files.put("a.kbr", words({666, type}) + std::string(100, 0) + colors + rows.substr(missing)));
    };
    const Preview preview = kbr(5);
    ASSERT_EQ(preview.size(), (SIZE{100, 100}));
    EXPECT_EQ(colorAt(preview.get(), 0, 0), 0xFF0000u);
    EXPECT_EQ(colorAt(preview.get(), 0, 1), 0u);
    // The first file has a type that isn't accepted; the second lacks a single byte of its rows.
    EXPECT_FALSE(kbr(6));
    EXPECT_FALSE(kbr(0, 1));
}
