/*
 * Lists the formats that the library knows and finds out which of them a file, an embedded picture
 * or a stream has. The picture lists are built once from formatTable(), and the lookup by
 * extension searches them. Detection by content takes the format of the extension as a guess and
 * lets the codecs test the first bytes. The information functions then pass the detected format to
 * its row codec, except that files named as GIF try the stream reader first. The helpers report
 * errors by throwing KxlError, so the exported functions run them inside kxlExported().
 */
#include "imaging/core/formats.h"

#include <algorithm>
#include <cstring>

#include "KXL5Res_formats_ids.h"
#include "imaging/core/codec.h"
#include "imaging/core/errors.h"
#include "imaging/core/texts.h"
#include "platform/base/path.h"
#include "platform/base/text.h"

using namespace KXL5Res_ids;

namespace {
struct Source {
    const char* extension;
    int id, name;
};

// Each record starts zeroed and a name is cut to 51 bytes, so both texts end with a zero. An
// extension must not exceed 7 characters, the dot included.
std::vector<KblFormatRecord> records(const std::vector<Source>& sources) {
    std::vector<KblFormatRecord> all;
    for (const Source& source : sources) {
        KblFormatRecord& record = all.emplace_back(KblFormatRecord{});
        std::strcpy(record.extension, source.extension);
        record.id = source.id;
        const auto name = cutText(resourceText(source.name), sizeof record.name - 1);
        std::copy(name.begin(), name.end(), record.name);
    }
    return all;
}

enum class SomeFormats { all, saved };

// Sorted by id. Formats that can be saved are listed only with their default extension.
std::vector<Source> namesByFormat(SomeFormats which) {
    std::vector<Source> sources;
    for (const FormatCodec& codec : formatTable()) {
        if (which == SomeFormats::saved && !codec.abilities.saved) continue;
        for (const FormatCodec::Name& name : codec.names) {
            sources.push_back({name.extension, codec.id, name.text});
            if (which == SomeFormats::saved) break;
        }
    }
    // The sort must be stable: it keeps the codec's order of names, so the first record of an id
    // has the default extension. KBLGetFormatName() returns that one.
    std::ranges::stable_sort(sources, {}, &Source::id);
    return sources;
}

const std::vector<KblFormatRecord>& savedFormats() {
    // Built by the first call and then unchanged, so references to the list and its records stay
    // valid.
    static const auto all = records(namesByFormat(SomeFormats::saved));
    return all;
}

int copyRecord(const KblFormatRecord& record, KblFormatRecord* out) {
    if (!out) return 0;
    *out = record;
    return 1;
}

// Takes a function instead of the list, so that the first call builds the list inside
// kxlExported(). An index outside 0 to size - 1 returns 0 and leaves `out` unchanged.
int enumerated(const std::vector<KblFormatRecord>& (*formats)(), int index, KblFormatRecord* out) {
    return kxlExported(
        [&] { return index >= 0 && index < int(formats().size()) ? copyRecord(formats()[size_t(index)], out) : 0; });
}

void fillInfo(const KblCodecHeader& header, int format, tagKblFileInfo& info) {
    info = {};
    info.format = format;
    const auto description = cutText(header.description, sizeof info.description - 1);
    std::copy(description.begin(), description.end(), info.description);
    info.width = header.width;
    info.height = header.height;
    info.xDpi = header.xDpi;
    info.yDpi = header.yDpi;
    // Must be set before imageSize, which derives the length of a row from it.
    info.bpp = normalDepth(header.bpp);
    // The record has only 32 bits for a size: 3,000,000,000 bytes are reported as 2,147,483,647
    // instead of a negative number.
    const auto clamped = [](uint64_t size) { return int32_t(std::min<uint64_t>(size, INT32_MAX)); };
    info.fileSize = clamped(header.fileSize);
    info.imageSize =
        clamped(header.imageSize ? header.imageSize : rowBytesFor(header.width, info.bpp) * uint64_t(header.height));
    info.count = header.imageCount;
    info.rotateAngle = header.rotateAngle;
}

void readInfo(ByteStream& stream, int format, tagKblFileInfo& info) {
    const FormatCodec* codec = findCodec(format);
    if (!codec || !codec->rows) throw KxlError::unsupported;
    KblCodecHeader header;
    codec->rows->readInfo(stream, header);
    // Checked before fillInfo(), so `info` keeps its old contents if the picture is refused.
    if (header.width < 1 || header.height < 1) throw KxlError::damaged;
    fillInfo(header, format, info);
}

// Uses the stream reader, since the row codec would decode the first frame.
void readGifInfo(ByteStream& stream, const StreamReader& reader, tagKblFileInfo& info) {
    KblLoadRequest request;
    request.request = requestInfo | requestCount;
    reader.read(stream, request, Transfer(Transfer::load));
    KblCodecHeader header;
    header.description = resourceText(request.options == 4   ? HeldLzwCompression
                                      : request.options == 8 ? HeldInterlaced
                                                             : HeldUnknownCompression);
    header.width = request.width;
    header.height = request.height;
    header.bpp = request.bpp;
    header.xDpi = int(request.resolution.x);
    header.yDpi = int(request.resolution.y);
    header.imageCount = request.count;
    fillInfo(header, gifFormat, info);
    // Must follow fillInfo(), which calculates a size from the dimensions if the header has none.
    info.imageSize = 0;
}
} // namespace

// For 8 bits, either of two abilities is enough if the picture is grey. A format with only greys
// (8) holds a grey picture, since 8 & (4 | 8) is 8, but not a coloured one, since 8 & 4 is 0.
// Depths other than 1, 4 and 8 count as true colours.
bool PictureAbilities::holds(int bitsPerPixel, bool isGrey) const {
    switch (bitsPerPixel) {
    case 1: return colors & twoColors;
    case 4: return colors & sixteenColors;
    case 8: return colors & (isGrey ? palettes | greys : palettes);
    default: return colors & trueColors;
    }
}

// Here 32 bits give 0, although holds() treats them like 24 bits.
uint32_t PictureAbilities::optionsFor(int bitsPerPixel) const {
    switch (bitsPerPixel) {
    case 1: return options[0];
    case 4: return options[1];
    case 8: return options[2];
    case 24: return options[3];
    default: return 0;
    }
}

PictureAbilities abilitiesOf(int format) {
    const FormatCodec* codec = findCodec(format);
    return codec ? codec->abilities : PictureAbilities();
}

const std::vector<KblFormatRecord>& pictureFormats() {
    static const auto all = records(namesByFormat(SomeFormats::all));
    return all;
}

// Written out here instead of being taken from formatTable(). KBLGetFormatFileExt() doesn't search
// this list or the one of sounds.
const std::vector<KblFormatRecord>& videoFormats() {
    static const auto all = records({{".avi", 2010, AviVideo},
                                     {".fli", 2020, FliAnimation},
                                     {".flc", 2030, FlcAnimation},
                                     {".mpg", 2040, MpgVideo},
                                     {".mpeg", 2050, MpegVideo},
                                     {".m1v", 2060, Mpeg1Video},
                                     {".mpa", 2070, MpaVideo},
                                     {".mpe", 2080, MpeVideo},
                                     {".enc", 2090, EncVideo},
                                     {".mov", 2100, MovFilm},
                                     {".qt", 2110, QtFilm}});
    return all;
}

const std::vector<KblFormatRecord>& audioFormats() {
    static const auto all = records({{".wav", 3010, WavSound},
                                     {".mid", 3020, MidMusic},
                                     {".rmi", 3030, RmiMusic},
                                     {".au", 3040, AuSound},
                                     {".snd", 3050, SndSound},
                                     {".aif", 3060, AifSound},
                                     {".aifc", 3070, AifcSound},
                                     {".aiff", 3080, AiffSound},
                                     {".mp2", 3090, Mp2Sound}});
    return all;
}

int formatOfExtension(const char* path) {
    // The base name lacks the extension, so the pattern "*.bmp" gives 0 here, whereas
    // KBLGetFormatFileExt() returns bmpFormat for it.
    if (!path || path::baseName(path) == "*") return 0;
    return KBLGetFormatFileExt(path);
}

// The first codec in the table that recognises the bytes wins, so the order of the table matters.
// A codec marked onlyByName is asked only if the extension names it too. If none matches, the
// guess stands only if its codec has no test for bytes. Failing that, an embedded picture counts
// as TGA: 50 bytes into a file full of "x", the result is tgaFormat, not 0.
static int formatOfBytes(const FirstBytes& bytes, int guess, bool isInside) {
    for (const FormatCodec& codec : formatTable())
        if (codec.recognises && (!codec.onlyByName || codec.id == guess) && codec.recognises(bytes)) return codec.id;
    const FormatCodec* named = findCodec(guess);
    if (named && !named->recognises) return guess;
    return isInside ? tgaFormat : 0;
}

int formatOfContent(const char* path, int64_t offset, int guess) {
    FirstBytes bytes;
    // Declared before the file, so it is destroyed after it: the end hook runs when the file is
    // closed again. It also runs if the file can't be opened.
    const FileAccess access(FileAccess::read);
    Result<File> file = File::open(path);
    if (!file || (offset != 0 && !file->seek(offset))) return 0;
    // A failed or short read means no format, even if the signature is complete: a file with only
    // "BM12345" gives 0.
    const bool isWhole = file->read(bytes.data(), bytes.size()).valueOr(0) == bytes.size();
    return isWhole ? formatOfBytes(bytes, guess, offset > 0) : 0;
}

int formatOfContent(ByteStream& stream, int guess, bool isInside) {
    FirstBytes bytes;
    stream.seek(0);
    const bool isWhole = stream.read(bytes.data(), bytes.size()) == bytes.size();
    // Leaves the stream at its beginning, wherever it was before. formatOfStream() returns to the
    // caller's position instead.
    stream.seek(0);
    return isWhole ? formatOfBytes(bytes, guess, isInside) : 0;
}

int formatOfStream(ByteStream& stream) {
    const uint64_t start = stream.position();
    FirstBytes bytes{};
    const bool whole = stream.read(bytes.data(), bytes.size()) == bytes.size();
    // Comes before the check of the length, so that the position is restored after a short read
    // too.
    stream.seek(start);
    if (!whole) return 0;
    if (std::memcmp(bytes.data(), "KavexBMI", 8) == 0) return bmiFormat;
    return std::memcmp(bytes.data(), "BM", 2) == 0 ? bmpFormat : 0;
}

int KBLCountImportFormats() {
    return kxlExported([&] { return int(pictureFormats().size()); });
}
int KBLCountExportFormats() {
    return kxlExported([&] { return int(savedFormats().size()); });
}
int KBLEnumerateImportFormats(int index, KblFormatRecord* out) { return enumerated(pictureFormats, index, out); }
int KBLEnumerateExportFormats(int index, KblFormatRecord* out) { return enumerated(savedFormats, index, out); }

int KBLGetFormatName(int id, KblFormatRecord* out) {
    return kxlExported([&]() -> int {
        const auto& all = pictureFormats();
        const auto found = std::find_if(all.begin(), all.end(), [&](const auto& record) { return record.id == id; });
        return found == all.end() ? 0 : copyRecord(*found, out);
    });
}

int KBLGetFormatFileNDA(const char* path) {
    return kxlExported([&] { return formatOfExtension(path); });
}

int KBLGetFormatFileExt(const char* path) {
    return kxlExported([&]() -> int {
        if (!path || std::strcmp(path, "*") == 0) return 0;
        const std::string extension = path::extension(path);
        for (const KblFormatRecord& record : pictureFormats())
            if (equalAsciiNoCase(extension, record.extension)) return record.id;
        return 0;
    });
}

int KBLGetFormatFile(const char* path) { return KBLGetFormatFileOffset(path, 0); }

int KBLGetFormatFileOffset(const char* path, int64_t offset) {
    return kxlExported([&] {
        const int guess = formatOfExtension(path);
        // At offset 0, a file without a picture extension isn't even opened. At other offsets the
        // extension may be that of the container, so the bytes are examined without a guess as
        // well.
        return !path || (guess == 0 && offset == 0) ? 0 : formatOfContent(path, offset, guess);
    });
}

int KBLGetInfoFile(const char* path, tagKblFileInfo* info) { return KBLGetInfoFileOffset(path, 0, info); }

int KBLGetInfoFileOffset(const char* path, int64_t offset, tagKblFileInfo* info) {
    return kxlExported([&] {
        if (!path || !info) return 0;
        // A file named as GIF goes to the stream reader without prior detection. If it is really a
        // PNG, for example, wrongFormat leads to the detection below. readGifInfo() writes to
        // `info` only after reading, so the failed attempt leaves no traces there.
        const FormatCodec* gif = formatOfExtension(path) == gifFormat ? findCodec(gifFormat) : nullptr;
        if (gif && gif->reader) {
            FileStream stream(path, uint64_t(offset));
            const KxlError error = errorOf([&] { readGifInfo(stream, *gif->reader, *info); });
            if (error == KxlError::none) return 1;
            if (error != KxlError::wrongFormat) throw error; // otherwise the file has a misleading extension
        }
        const int format = KBLGetFormatFileOffset(path, offset);
        // This includes files that can't be opened, which formatOfContent() doesn't distinguish
        // from unknown ones.
        if (format == 0) return 0;
        FileStream stream(path, uint64_t(offset));
        readInfo(stream, format, *info);
        return 1;
    });
}

int KBLGetInfoFileStreamCB(tagSTREAMCB* stream, tagKblFileInfo* info) {
    return kxlExported([&] {
        if (!info) return 0;
        CallbackStream bytes(stream);
        const int format = formatOfStream(bytes);
        if (format == 0) return 0;
        readInfo(bytes, format, *info);
        // Must follow readInfo(), which fills these fields from the header. The dimensions and
        // imageSize are kept.
        info->fileSize = info->xDpi = info->yDpi = 0;
        return 1;
    });
}

int KBLSupportGifLicenseText(char* buffer, int size) {
    return kxlExported([&]() -> int {
        // Having no buffer counts as success. With a size of 1, the text is cut to nothing and
        // only the final zero is written.
        if (!buffer || size < 1) return 1;
        const std::string_view text = cutText(resourceText(GifLicence), size_t(size) - 1);
        *std::copy(text.begin(), text.end(), buffer) = 0;
        return 1;
    });
}
