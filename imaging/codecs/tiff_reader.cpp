// Reads TIFF files with one or more pages.
#include <algorithm>

#include "KXL5Res_formats_ids.h"
#include "imaging/codecs/codecs.h"
#include "imaging/codecs/tiff_page.h"
#include "imaging/core/exif_data.h"
#include "imaging/core/formats.h"
#include "imaging/core/pages.h"
#include "imaging/core/special_data.h"
#include "imaging/core/texts.h"

using namespace KXL5Res_ids;

namespace {
using Info = tagKxlFormatInfo;

// Ties a compression number of libtiff to the option and the description text that readInfo() and
// read() report. Several schemes share one option: all four CCITT ones are reported as group4, for
// example.
struct Compression {
    int tiff, option, text; // option: as in tagKxlFormatInfo
};
constexpr Compression compressions[] = {
    {COMPRESSION_NONE, Info::plain, HeldUncompressed},
    {COMPRESSION_CCITTRLE, Info::group4, HeldCcittCompression1D},
    {COMPRESSION_CCITTFAX3, Info::group4, HeldCcittCompressionGroup3},
    {COMPRESSION_CCITTFAX4, Info::group4, HeldCcittCompressionGroup4},
    {COMPRESSION_LZW, Info::lzw, HeldLzwCompression},
    {COMPRESSION_OJPEG, Info::jpeg, HeldJpegCompressionOldStyle},
    {COMPRESSION_JPEG, Info::jpeg, HeldJpegCompression},
    {COMPRESSION_ADOBE_DEFLATE, Info::deflate, HeldDeflateCompression},
    {COMPRESSION_NEXT, Info::packBits, HeldNextCompression},
    {COMPRESSION_CCITTRLEW, Info::group4, HeldCcittCompressionWordAligned},
    {COMPRESSION_PACKBITS, Info::packBits, HeldPackbitsCompression},
    {COMPRESSION_THUNDERSCAN, Info::packBits, HeldThunderscanCompression},
    {COMPRESSION_PIXARFILM, 0, HeldPixarFilmCompression},
    {COMPRESSION_PIXARLOG, 0, HeldPixarLogCompression},
    {COMPRESSION_DEFLATE, Info::deflate, HeldDeflateCompression},
    {COMPRESSION_JBIG, 0, HeldJbigCompression},
};
// The same for colour spaces. A `text` of 0 means that readInfo() adds nothing about the colours
// to the description.
struct Colors {
    int tiff, mode, text; // mode: as in tagKxlFormatInfo
};
constexpr Colors colorSpaces[] = {
    {PHOTOMETRIC_MINISWHITE, Info::greyFromWhite, 0},
    {PHOTOMETRIC_MINISBLACK, Info::grey, 0},
    {PHOTOMETRIC_RGB, Info::rgb, 0},
    {PHOTOMETRIC_PALETTE, Info::palette, 0},
    {PHOTOMETRIC_MASK, Info::unknownColors, HeldTransparencyMask},
    {PHOTOMETRIC_SEPARATED, Info::cmyk, HeldCmyk},
    {PHOTOMETRIC_YCBCR, Info::yCbCr, HeldYcbcr},
    {PHOTOMETRIC_CIELAB, Info::lab, HeldCieLab},
    {PHOTOMETRIC_ITULAB, Info::ituLab, 0},
    {PHOTOMETRIC_LOGL, Info::logLuminance, 0},
    {PHOTOMETRIC_LOGLUV, Info::logLuv, 0},
};

template <typename Row, size_t count>
Row rowOf(const Row (&table)[count], int value) {
    // An unlisted value gives a row of zeros instead of an error, so a file with a rare
    // compression is still described, with option and text 0. Callers must not use the `tiff`
    // field of the result, since 0 may also stand for "not found".
    const auto found = std::ranges::find(table, value, &Row::tiff);
    return found == std::end(table) ? Row{} : *found;
}

// Looks at the page that is current in the handle, so the answer changes with each
// TIFFReadDirectory().
bool isMarkedAsReduced(const TiffHandle& tiff) {
    return (tiff.value<uint32_t>(TIFFTAG_SUBFILETYPE) & FILETYPE_REDUCEDIMAGE) != 0;
}

// Reads all pages except the first. If one of them can't be read, returns none.
std::vector<OwnedImage> readFurtherPages(const TiffHandle& tiff, const TiffPage& first, bool keepTransparency,
                                         const Transfer& transfer) {
    // The handle must still stand on the first page here: the next line asks for the mark of that
    // page, and the loop goes on from there.
    std::vector<OwnedImage> pages;
    // Some scanners mark all pages as reduced copies, whatever they contain. Then the first one has the mark, too.
    const bool hasTrueMarks = !isMarkedAsReduced(tiff);
    while (TIFFReadDirectory(tiff)) {
        // errorOf() turns what the block throws into a code, so that one bad page doesn't lose the
        // first page, which is already loaded.
        const KxlError error = errorOf([&] {
            pages.push_back(readTiffPage(tiff, keepTransparency, transfer));
            const TiffPage page(tiff);
            const WriteLock writing(pages.back().get());
            writing->resolution = page.resolution;
            writing->format.colorMode = rowOf(colorSpaces, page.photometric).mode;
            // The mark alone isn't believed: a page with the mark that is as wide or as high as
            // the first one counts as a page of its own. The writer leaves out pages with this
            // flag, so a wrong one would lose a page on saving.
            const bool isSmaller = page.width < first.width && page.height < first.height;
            if (hasTrueMarks && isSmaller && isMarkedAsReduced(tiff)) writing->format.flags |= reducedCopy;
        });
        // Stopping must reach the caller. Treated like an unreadable page, it would end as a
        // successful load of the first page.
        if (error == KxlError::stopped) throw error;
        // Drops the pages read so far, too. read() then finds 0 + 1 pages instead of the counted
        // ones and reports the file as incomplete.
        if (error != KxlError::none) return {};
    }
    return pages;
}

struct PageCount {
    int pages = 0;
    bool isCutOff = false; // the last page refers to another one that doesn't exist
};

// libtiff doesn't count the last page if the file ends before the offset of the next one.
PageCount countPages(const TiffHandle& tiff) {
    // The handle counts errors over its whole life, so only the difference tells what happened
    // during the counting.
    const int errors = tiff.countErrors();
    const tdir_t count = TIFFNumberOfDirectories(tiff);
    // Directories are numbered from 0, so `count` is the one after those counted. With a single
    // page and no offset after it, the count is 0, directory 0 can be opened, and the result is 0
    // + 1 pages. `hasFailed` is settled before this attempt, whose own errors therefore don't
    // matter.
    const bool hasFailed = tiff.countErrors() != errors, more = TIFFSetDirectory(tiff, count) != 0;
    // Callers rely on the first page being current afterwards.
    if (!TIFFSetDirectory(tiff, 0)) throw KxlError::damaged;
    return {.pages = int(count) + more, .isCutOff = hasFailed && !more};
}

// Reads the Exif data and texts of a page. `place` is changed to that of the next page.
void readTexts(ByteStream& from, uint64_t& place, const KblLoadRequest& request, HIMAGE page) {
    const WriteLock writing(page);
    if (request.wants(requestMarkers))
        for (const ExifTagEntry& text : readTiffTexts(from, place))
            keepSpecialData(*writing, 30, text.tag, text.data);
    // Needed even if nobody wants the Exif data, because this call moves `place` on to the next
    // page. The texts must be read before it, while `place` still belongs to this page.
    auto exif = readTiffExif(from, place);
    if (request.wants(requestExif)) writing->exif = std::move(exif);
}

// Keeps no state: each call opens its own handle on the stream, so one constant object can serve
// as `rows` and `reader` in tiffCodec().
class TiffReader final : public RowCodec, public StreamReader {
public:
    void readInfo(ByteStream& from, KblCodecHeader& header) const override {
        const TiffHandle tiff(from, TiffHandle::read);
        header.imageCount = countPages(tiff).pages;
        const TiffPage page(tiff);
        // Sizes in the file have 32 bits without a sign. 3,000,000,000 becomes 2,147,483,647 here
        // instead of a negative number.
        header.width = int(std::min<uint32_t>(page.width, INT32_MAX));
        header.height = int(std::min<uint32_t>(page.height, INT32_MAX));
        header.bpp = page.depth();
        header.fileSize = from.size();
        header.description = resourceText(rowOf(compressions, page.compression).text);
        if (const int text = rowOf(colorSpaces, page.photometric).text)
            header.description.append(header.description.empty() ? "" : ", ").append(resourceText(text));
        // Values per centimetre become values per inch: 118.11 * 2.54 = 299.9994, and with the 0.5
        // added below the cast gives 300.
        const double perInch = page.resolution.unit == Resolution::centimetre ? 2.54 : 1;
        if (page.resolution.unit != Resolution::none) {
            // The limit is applied before the cast, since converting a double that doesn't fit
            // into an int is undefined.
            header.xDpi = int(std::min(page.resolution.x * perInch + 0.5, 1e6));
            header.yDpi = int(std::min(page.resolution.y * perInch + 0.5, 1e6));
        }
        if (page.indexed()) std::ranges::copy(page.colors(tiff), header.palette.begin());
    }

    void read(ByteStream& from, KblLoadRequest& request, const Transfer& transfer) const override {
        const TiffHandle tiff(from, TiffHandle::read);
        const PageCount count = countPages(tiff);
        request.count = count.pages;
        // An index past the end means the last page: 7 of 3 pages becomes 2. The count is at least
        // 1, because countPages() throws if directory 0 can't be opened, so the bounds of clamp()
        // are in order.
        request.index = request.wants(requestIndex) ? std::clamp(request.index, 0, request.count - 1) : 0;
        if (request.index > 0 && !TIFFSetDirectory(tiff, tdir_t(request.index))) throw KxlError::damaged;
        const TiffPage page(tiff);
        request.format = tiffFormat;
        request.width = int(std::min<uint32_t>(page.width, INT32_MAX));
        request.height = int(std::min<uint32_t>(page.height, INT32_MAX));
        request.bpp = page.depth();
        request.resolution = page.resolution;
        request.options = rowOf(compressions, page.compression).option;
        constexpr int fine = 95; // libtiff doesn't tell the quality of a page that it reads
        request.quality = request.options == Info::jpeg ? fine : 0;
        request.colorMode = rowOf(colorSpaces, page.photometric).mode;
        // Only these codecs know this tag.
        if ((request.options == Info::lzw || request.options == Info::deflate) &&
            tiff.value<uint16_t>(TIFFTAG_PREDICTOR) == PREDICTOR_HORIZONTAL)
            request.formatFlags |= Info::interlaced;
        if (request.wants(requestImage | requestPreview)) {
            const bool keep = request.wants(requestTransparency);
            // Counted from here on, so errors during the counting of pages matter only through
            // `isCutOff`. A missing offset after the last page therefore doesn't make the file
            // incomplete.
            const int errors = tiff.countErrors();
            request.image = readTiffPage(tiff, keep, transfer);
            bool hasAllPages = !count.isCutOff;
            // Further pages are attached only to the first one. A request for another page gets
            // that page alone.
            if (request.wants(requestPages) && request.index == 0 && request.count > 1) {
                const WriteLock writing(request.image.get());
                writing->pages = readFurtherPages(tiff, page, keep, transfer);
                hasAllPages = hasAllPages && writing->pages.size() + 1 == size_t(request.count);
            }
            // libtiff can report errors and still deliver a picture, so the error count is
            // compared even if all pages are there.
            if (!hasAllPages || tiff.countErrors() != errors) request.formatFlags |= tagKxlFormatInfo::incomplete;
        }
        if (!request.wants(requestMarkers | requestExif)) return;
        // From here the stream is read without libtiff, which may have left it at any position.
        from.seek(0);
        uint64_t place = firstTiffPage;
        // The results are thrown away; the calls only move `place` along the chain to the wanted
        // page.
        for (int i = 0; i < request.index; ++i)
            readTiffExif(from, place);
        if (!request.image) {
            request.exif = readTiffExif(from, place);
            return;
        }
        readTexts(from, place, request, request.image.get());
        // Locked only now, since readTexts() has just needed a write lock on the same image.
        const ReadLock reading(request.image.get());
        request.exif = reading->exif;
        for (const OwnedImage& further : reading->pages)
            readTexts(from, place, request, further.get());
    }
};
const TiffReader reader;
} // namespace

FormatCodec tiffCodec() {
    return {
        .id = tiffFormat,
        .names = {{".tif", FormatTiffPicture}},
        .abilities = {.transparency = PictureAbilities::Transparency::alpha,
                      .saved = true,
                      .options = {0x0F, 7, 7, 0x57},
                      .usualOption = 4},
        .recognises = [](const FirstBytes& bytes) { return startsWith(bytes, "II\x2A") || startsWith(bytes, "MM\0"); },
        .rows = &reader,
        .reader = &reader,
        .writer = &tiffWriter()};
}
