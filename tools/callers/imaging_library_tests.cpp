// Calls the functions of the imaging library by name, like other programs.
#include <cstring>

#include "imaging/animation/frames.h"
#include "imaging/core/file_moves.h"
#include "imaging/core/file_sync.h"
#include "imaging/core/images.h"
#include "imaging/core/keywords.h"
#include "imaging/core/library.h"
#include "imaging/core/media_formats.h"
#include "imaging/core/saving.h"
#include "imaging/core/special_data.h"
#include "imaging/drawings/drawings.h"
#include "imaging/effects/colors/palette_tools.h"
#include "imaging/effects/image_header.h"
#include "imaging/effects/mask_tools.h"
#include "imaging/effects/painting.h"
#include "imaging/effects/picture_tools.h"
#include "imaging/effects/processing.h"
#include "imaging/effects/rotation.h"
#include "imaging/effects/transparency.h"
#include "imaging/metadata/exif_files.h"
#include "platform/base/file.h"
#include "platform/base/test_folder.h"
#include "tools/callers/by_name.h"

// Each test finds library functions by name, calls them through their declared signatures and
// checks the results on tiny pictures whose bytes can be worked out by hand. The macro KXL ties
// each call to the one library that imaging() opens, so the tests share whatever state that
// library keeps. Picture owns the image handles and frees them when a test ends. Tests that
// install callbacks take them out again before they return, because the library stays open for the
// next test.
#define KXL(function) CALL(imaging(), function)

namespace {
// The static local opens the library at the first call and keeps it open until the process ends.
// Function pointers found through it therefore stay valid in every test.
const OpenedLibrary& imaging() {
    static const OpenedLibrary library("KXL5");
    return library;
}

// Owns one image handle from construction to destruction. Copying is forbidden because two owners
// would delete the same handle. A const Picture still hands out a plain handle, so the library can
// write to it, as the test with ground does.
class Picture {
public:
    // Adopts a handle that a library function returned, such as the new image of IPLMinFilter, so
    // it must not be deleted elsewhere.
    explicit Picture(HIMAGE image)
        : image(image) {}
    // Copies the given bytes to the start of the pixel buffer, without a check that they fit.
    // Colours are in the order blue, green, red: {0, 0, 255} is a red pixel.
    Picture(int width, int height, int bitsPerPixel, std::vector<uint8_t> lowestRow = {})
        : image(KXL(KBLCreateImage)(width, height, bitsPerPixel)) {
        std::ranges::copy(lowestRow, KXL(KBLGetBits)(image));
    }
    Picture(const Picture&) = delete;
    ~Picture() { KXL(KBLDeleteImage)(image); }
    operator HIMAGE() const { return image; }
    // Copies the first count bytes of the buffer as ints, which a failed comparison prints as
    // numbers instead of characters. The caller must keep count within the buffer.
    std::vector<int> bytes(int count) const {
        const uint8_t* bits = KXL(KBLGetBits)(image);
        return {bits, bits + count};
    }

private:
    HIMAGE image;
};
using Bytes = std::vector<int>;

TEST(ImagingLibraryByName, ProcessesPixels) {
    const Picture grey(4, 1, 8, {10, 20, 30, 40}), color(2, 1, 24, {0, 0, 255, 255, 0, 0});
    Picture same(4, 1, 8), half(2, 1, 8), twice(8, 1, 8), tinted(2, 1, 24), wide(4, 1, 24);
    // Only the middle weight is 1, so each pixel becomes itself and the neighbours add nothing.
    const int itself[9] = {0, 0, 0, 0, 1, 0, 0, 0, 0};
    EXPECT_TRUE(KXL(IPLConvolve2D)(grey, same, itself, 0));
    EXPECT_EQ(same.bytes(4), (Bytes{10, 20, 30, 40}));
    // Halving the width averages pairs: (10 + 20) / 2 = 15 and (30 + 40) / 2 = 35. The checks
    // allow a difference of 1 for rounding.
    EXPECT_TRUE(KXL(IPLDecimate)(grey, half, 2, 1, 3));
    EXPECT_NEAR(half.bytes(2)[0], 15, 1);
    EXPECT_NEAR(half.bytes(2)[1], 35, 1);
    // The first rectangle is the target and the second the source. Right and bottom are inclusive:
    // 2 to 3 covers two pixels, those with 30 and 40.
    EXPECT_TRUE(KXL(IPLDecimate2)(grey, half, {0, 0, 1, 0}, {2, 0, 3, 0}, 0));
    EXPECT_EQ(half.bytes(2), (Bytes{30, 40}));
    // The factors are 2 across and 1 down, so each pixel appears twice in the row.
    EXPECT_TRUE(KXL(IPLZoom)(grey, twice, 2, 1, 1, 1, 0));
    EXPECT_EQ(twice.bytes(8), (Bytes{10, 10, 20, 20, 30, 30, 40, 40}));

    const Picture steps(2, 1, 24, {10, 11, 12, 20, 21, 22});
    // The minimum is taken for each channel over a window three pixels wide. The right pixel
    // therefore gets the 10, 11, 12 of its left neighbour, while the left pixel is already the
    // smaller one.
    EXPECT_EQ(Picture(KXL(IPLMinFilter)(steps, 3, 1, 1, 0)).bytes(6), (Bytes{10, 11, 12, 10, 11, 12}));
    EXPECT_TRUE(KXL(IPLTempFunction)(color, tinted));
    // These are the usual brightness weights: red gives 0.299 * 255 = 76 and blue gives 0.114 *
    // 255 = 29, written to all three channels.
    EXPECT_EQ(tinted.bytes(6), (Bytes{76, 76, 76, 29, 29, 29}));
    // Shifts of zero must give the colours back. The target still holds the greys from the call
    // before, so equal bytes prove that it was written.
    EXPECT_TRUE(KXL(IPLHSVColorBalance)(color, tinted, {0, 0, 1, 0}, 0, 0, 0));
    EXPECT_EQ(tinted.bytes(6), color.bytes(6));
    const Picture shade(2, 1, 8, {255, 0}), ground(2, 1, 24, {9, 9, 9, 9, 9, 9});
    // A shade of 255 puts down the full colour and 0 leaves the ground as it was. RGB(1, 2, 3)
    // appears in memory as 3, 2, 1.
    EXPECT_TRUE(KXL(IPLSoftShadow2)(RGB(1, 2, 3), ground, shade, 0, 0, {0, 0, 1, 0}, {0, 0, 1, 0}));
    EXPECT_EQ(ground.bytes(6), (Bytes{3, 2, 1, 9, 9, 9}));
}

TEST(ImagingLibraryByName, DrawsPictures) {
    const Picture picture(2, 1, 24, {0, 0, 255, 255, 0, 0});
    const Picture paper(4, 2, 24);
    const HDC dc = CreateCompatibleDC(nullptr);
    // From here on, drawing on the context changes the pixels of paper. The context is deleted
    // before paper goes out of scope, so the bitmap is no longer selected when its image is
    // deleted.
    SelectObject(dc, KXL(KBLGetBitmap)(paper));
    EXPECT_TRUE(
        KXL(KBLBitmapDrawVFW)(picture, nullptr, nullptr, dc, 0, 0, 2, 1, 0, 0, 2, 1, 0, 0, 4, 2, 1, SRCCOPY, nullptr));
    EXPECT_EQ(GetPixel(dc, 0, 0), RGB(255, 0, 0));
    // The plate for cyan: red contains none, blue does.
    EXPECT_TRUE(KXL(KBLStretchBltSeparate)(dc, 0, 0, 2, 1, picture, 0, 0, 4, 2, 1, SRCCOPY, 0, 1, 2));
    EXPECT_NE(GetPixel(dc, 0, 0), GetPixel(dc, 1, 0));
    EXPECT_EQ(KXL(KBLSet256PaletteToDC)(dc, false), 0);
    EXPECT_FALSE(KXL(KBLBitBltFrame)(dc, 0, 0, 0, 0, picture, 5, 0, 0, 4, 2, 1, SRCCOPY, 0));
    DeleteDC(dc);
    EXPECT_TRUE(KXL(KBLGetHPalette)());
    EXPECT_EQ(KXL(KBLUseVFW)(), 1);
}

TEST(ImagingLibraryByName, ChangesMasksAndColours) {
    Picture picture(2, 1, 24, {0, 0, 255, 255, 0, 0});
    EXPECT_EQ(KXL(KBLHeightFrameScreenReal)(picture), 0) << "it is no animation";
    // Source and target are the same picture, so the colour is replaced in place. The red first
    // pixel, 0, 0, 255 in memory, becomes 3, 2, 1.
    EXPECT_TRUE(KXL(KBLChangeColorToColorRef)(picture, picture, RGB(255, 0, 0), RGB(1, 2, 3)));
    EXPECT_EQ(picture.bytes(3), (Bytes{3, 2, 1}));
    const Picture first(2, 1, 1), second(2, 1, 1), third(2, 1, 1);
    const Picture combined(KXL(KBLCreateTranspCombine)(first, second, third));
    EXPECT_EQ(KXL(KBLWidth)(combined), 2);
    EXPECT_EQ(KXL(KBLHeight)(KXL(KBLGetImageRotateImageMask)(first, 90)), 2); // the mask keeps the ownership
    // The picture takes the ownership.
    EXPECT_TRUE(KXL(KBLSetImageTransparentMask)(picture, KXL(KBLCreateImage)(2, 1, 1)));
    EXPECT_TRUE(KXL(KBLClearTemporaryImages)(picture));
    EXPECT_FALSE(KXL(KblDeleteSpecialDataSection)(picture));
    EXPECT_EQ(KXL(KblCreateSubImage)(1, 2), 0);
}

TEST(ImagingLibraryByName, ListsFormats) {
    using Enumerate = int(int index, KblFormatRecord* out);
    // The two functions of a row belong together: the count limits the indexes passed to the
    // enumerating function, and each ID it reports must lie from first to last, both included.
    const struct {
        const char *count, *enumerate;
        int first, last; // range of the format IDs
    } lists[] = {{"KMLACountExportFormats", "KMLAEnumerateExportFormats", 2000, 2999},
                 {"KMLACountImportFormats", "KMLAEnumerateImportFormats", 2000, 2999},
                 {"KMLSCountExportFormats", "KMLSEnumerateExportFormats", 3000, 3999},
                 {"KMLSCountImportFormats", "KMLSEnumerateImportFormats", 3000, 3999},
                 {"KVLCountExportFormats", "KVLEnumerateExportFormats", 1000, 1999},
                 {"KVLCountImportFormats", "KVLEnumerateImportFormats", 1000, 1999}};
    for (const auto& list : lists) {
        // The names come from the table at run time, so KXL can't be used and the signature is
        // given by hand. It must match the exported function exactly, since nothing checks it.
        const int count = imaging().find<int()>(list.count)();
        EXPECT_GT(count, 0) << list.count;
        KblFormatRecord format;
        for (int i = 0; i < count; ++i) {
            EXPECT_TRUE(imaging().find<Enumerate>(list.enumerate)(i, &format)) << list.enumerate;
            EXPECT_TRUE(format.id >= list.first && format.id <= list.last) << list.enumerate << format.id;
        }
    }
    // Room for three characters and the terminator. A length below 4 afterwards means that the
    // text ends within the buffer.
    char licence[4] = "...";
    EXPECT_TRUE(KXL(KBLSupportGifLicenseText)(licence, sizeof licence));
    EXPECT_LT(std::strlen(licence), sizeof licence);
}

TEST(ImagingLibraryByName, TellsWhatFilesAre) {
    const char* film = "platform/media/fixtures/film.avi";
    EXPECT_EQ(KXL(KMLGetFormatFile)(film), 2010);
    KmlFileInfo info;
    EXPECT_TRUE(KXL(KMLAGetInfoFile)(film, &info));
    EXPECT_EQ(uint64_t(info.fileSize), fileInfo(film)->size);

    const char* drawing = "platform/graphics/metafiles/fixtures/wmf_fuzz/shapes.wmf";
    KvlFileInfo page;
    EXPECT_TRUE(KXL(KVLGetInfoFileOffset)(drawing, 0, &page));
    EXPECT_EQ(KXL(KVLGetFormatFileOffset)(drawing, 0), page.format);
    // The drawing is a plain number that no Picture owns, so it has to be released with
    // KVLDeleteImage at the end.
    const int opened = KXL(KVLLoadImageOffset)(drawing, 0, nullptr);
    EXPECT_GT(KXL(KVLHeight)(opened), 0);
    const Picture paper(40, 40, 24);
    // A row takes 40 * 3 = 120 bytes, a multiple of 4, so there is no padding between rows and
    // 4800 bytes cover the whole paper. The copy taken before drawing shows later that something
    // was drawn.
    const Bytes before = paper.bytes(40 * 40 * 3);
    const HDC dc = CreateCompatibleDC(nullptr);
    SelectObject(dc, KXL(KBLGetBitmap)(paper));
    KXL(KVLStretchDraw)(dc, 0, 0, 40, 40, opened);
    DeleteDC(dc);
    EXPECT_NE(paper.bytes(40 * 40 * 3), before);
    EXPECT_EQ(KXL(KVLBreakLoad)(0, 0, 0), 0);
    KXL(KVLDeleteImage)(opened);
}

// A stream in memory that the caller implements.
struct MemoryFile : tagSTREAMCB {
    explicit MemoryFile(std::string content)
        : content(std::move(content)) {
        // The function captures nothing and finds its file through the stream argument. Near the
        // end it copies fewer bytes than asked for, and at the end it returns 0.
        read = [](tagSTREAMCB* stream, void* to, int count) {
            auto& file = *static_cast<MemoryFile*>(stream);
            const size_t got = file.content.copy(static_cast<char*>(to), size_t(count), file.at);
            file.at += got;
            return int(got);
        };
        // Refuses each write with -1, so the content stays as it was given.
        write = [](tagSTREAMCB*, const void*, int) { return -1; };
        // Adds the offset to the start, the current place or the end. With 70 bytes, -10 from the
        // end gives 60, and 10 past the end is cut to 70. The limit matters because string::copy
        // throws when it starts beyond the end.
        seek = [](tagSTREAMCB* stream, int64_t offset, int origin) {
            auto& file = *static_cast<MemoryFile*>(stream);
            const size_t from = origin == SEEK_SET ? 0 : origin == SEEK_CUR ? file.at : file.content.size();
            file.at = std::min(size_t(int64_t(from) + offset), file.content.size());
            return 0;
        };
        tell = [](tagSTREAMCB* stream) { return int64_t(static_cast<MemoryFile*>(stream)->at); };
        // The handle points to this very object, so the object must stay in place while it is used
        // as a stream.
        handle = this;
    }
    std::string content;
    size_t at = 0;
};

TEST(ImagingLibraryByName, ReadsStreamsAndWhatHangsOnPictures) {
    const TestFolder folder;
    const std::string path = folder.path + "/a.bmp", photograph = "resources/pictures/First snow.jpg";
    const Picture picture(3, 2, 24);
    ASSERT_TRUE(KXL(KBLSaveImage)(picture, path.c_str(), bmpFormat, 0, 0, nullptr));
    MemoryFile stream(*readTextFile(path));
    tagKblFileInfo info;
    EXPECT_TRUE(KXL(KBLGetInfoFileStreamCB)(&stream, &info));
    EXPECT_EQ(info.width, 3);

    // Remembered before the transfer, to show that only the time of writing is taken from the
    // photograph and the time of access stays.
    const FILETIME accessed = fileInfo(path)->accessed;
    EXPECT_TRUE(KXL(KblTransferFileTime)(photograph.c_str(), path.c_str()));
    EXPECT_EQ(fileInfo(path)->written, fileInfo(photograph)->written);
    EXPECT_EQ(fileInfo(path)->accessed, accessed);

    dsDoubleList<ImageInfoField>* told = KXL(KxlExifGetShortInfo)(picture);
    EXPECT_FALSE(told);
    // The list is expected to be null here, so this also calls the deleting function without a
    // list.
    KXL(KxlExifDeleteShortInfo)(told);
    EXPECT_FALSE(KXL(KxlExifLoadExternFile)(path.c_str()));

    int keywords = KXL(KblCreateKeywordSet)();
    EXPECT_TRUE(KXL(KblClearKeywordSet)(keywords));
    // Keeps the old number whatever deleting does to the variable, so that the last check really
    // asks for a deleted set.
    const int stale = keywords;
    KXL(KblDeleteKeywordSet)(keywords);
    EXPECT_FALSE(KXL(KblClearKeywordSet)(stale));
}

TEST(ImagingLibraryByName, CallsItsHost) {
    // Static, so that the handlers can reach it without captures and convert to plain function
    // pointers.
    static std::string heard;
    KXL(KblSetFileSyncHandlers)([] { heard += "read "; }, [] { heard += "write "; }, [] { heard += "end "; });
    KXL(KblFileSyncReadStart)();
    KXL(KblFileSyncAccessEnd)();
    KXL(KblFileSyncWriteStart)();
    KXL(KblFileSyncAccessEnd)();
    EXPECT_EQ(heard, "read end write end ");
    // The handlers would otherwise stay in the shared library and go on adding to this test's
    // text.
    KXL(KblSetFileSyncHandlers)(nullptr, nullptr, nullptr);
    // The lambda is converted to a pointer first, so that the same address can be compared with
    // the one the library returns.
    BOOL (*callback)(MSG*) = [](MSG*) -> BOOL { return true; };
    KXL(KblSetMessageCallback)(callback);
    EXPECT_EQ(KXL(KblGetMessageCallback)(), callback);
    KXL(KblSetMessageCallback)(nullptr);
}
} // namespace
