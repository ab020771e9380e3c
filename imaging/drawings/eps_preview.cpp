/*
 * Detects which kind of preview a PostScript file carries, reads it as an image, and tests the
 * creator named in the file's comments. Detection leaves the kind as its result and the offsets of
 * the parts in the header structure. TIFF and metafile previews are then read through a second
 * stream that opens the path at such an offset. Previews in comment lines are read from the first
 * stream, which has to be rewound before, since detection has moved it.
 */
#include <cstring>

#include "imaging/core/codec.h"
#include "imaging/core/formats.h"
#include "imaging/drawings/drawing_formats.h"
#include "imaging/drawings/drawings.h"
#include "imaging/drawings/embedded_previews.h"
#include "imaging/drawings/vector_picture.h"
#include "platform/base/reader.h"
#include "platform/base/text.h"

namespace {
constexpr uint64_t commentsEnd = 5000; // previews are declared before this position

OwnedImage tiffPreview(const char* path, uint32_t offset) {
    FileStream tiff(path, offset);
    KblLoadRequest request;
    request.request = requestImage;
    findCodec(tiffFormat)->reader->read(tiff, request, Transfer(Transfer::load));
    return std::move(request.image);
}

OwnedImage metafilePreview(const char* path, uint32_t offset, int width, int height) {
    FileStream file(path, offset);
    const std::vector<uint8_t> bytes = file.readBlock(size_t(file.size()));
    const DrawingHead head(bytes);
    Drawing drawing{wmfDrawing, {299, 299}, std::make_shared<MetafilePicture>(bytes)};
    // The rectangle in the placement header replaces the default size. Its corners are signed:
    // left -100 and right 200 give a width of 300, which unsigned values would not.
    if (head.isPlacedMetafile())
        drawing.size = {std::abs(int16_t(head.u16(10)) - int16_t(head.u16(6))),
                        std::abs(int16_t(head.u16(12)) - int16_t(head.u16(8)))};
    return renderDrawing(drawing, width, height);
}
} // namespace

bool ReadTextLine(ByteStream& from, std::string& line) {
    constexpr size_t longest = 64 << 10;
    line.clear();
    int byte = from.getByte();
    if (byte < 0) return false;
    // The rest of an overlong line is still consumed but not stored, so the next call begins at a
    // real line start and memory stays limited.
    for (; byte >= 0 && byte != '\n' && byte != '\r'; byte = from.getByte())
        if (line.size() < longest) line += char(byte);
    if (byte != '\r') return true;
    // A CR may stand alone or be followed by LF. Any other byte already belongs to the next line
    // and is put back.
    if (const int next = from.getByte(); next >= 0 && next != '\n') from.skip(-1);
    return true;
}

EpsPreview DetectEpsPreview(ByteStream& eps, DosEpsHeader& header) {
    uint8_t bytes[30];
    if (eps.read(bytes, sizeof bytes) != sizeof bytes) return EpsPreview::none;
    ByteReader numbers(bytes);
    if (numbers.u32() == 0xC6D3D0C5) {
        header.postScript = numbers.u32();
        numbers.skip(4);
        header.metafile = numbers.u32();
        const bool hasMetafile = header.metafile && numbers.u32();
        // The length of the metafile is read only if its offset isn't 0, so the position varies
        // here. The TIFF fields are at byte 20 in both cases.
        numbers.seek(20);
        header.tiff = numbers.u32();
        const bool hasTiff = header.tiff && numbers.u32();
        return hasTiff ? EpsPreview::tiff : hasMetafile ? EpsPreview::metafile : EpsPreview::none;
    }
    if (std::memcmp(bytes, "%!", 2) != 0 && std::memcmp(bytes, "%PDF", 4) != 0) return EpsPreview::none;
    eps.seek(0);
    // The limit is tested after a line has been read, so a declaration counts only if its line
    // ends within the limit.
    for (std::string line; ReadTextLine(eps, line) && eps.position() <= commentsEnd;) {
        if (startsWithNoCase(line, "%%beginpreview:")) return EpsPreview::hexBitmap;
        if (startsWithNoCase(line, "%ai7_thumbnail:")) return EpsPreview::thumbnail;
    }
    return EpsPreview::none;
}

OwnedImage ReadEpsPreview(const char* path, int width, int height) {
    FileStream eps(path);
    DosEpsHeader header;
    const EpsPreview kind = DetectEpsPreview(eps, header);
    eps.seek(0);
    switch (kind) {
    case EpsPreview::tiff: return tiffPreview(path, header.tiff);
    case EpsPreview::metafile: return metafilePreview(path, header.metafile, width, height);
    case EpsPreview::hexBitmap: return ReadEpsiPreview(eps);
    case EpsPreview::thumbnail: return ReadAiThumbnail(eps);
    default: return {};
    }
}

// Returns 0 for files without a preview.
int KvlEpsTestCreator(const char* path, const char* text) {
    return kxlExported([&] {
        if (!path || !text) return 0;
        FileStream eps(path);
        DosEpsHeader header;
        if (DetectEpsPreview(eps, header) == EpsPreview::none) return 0;
        eps.seek(header.postScript);
        constexpr int searchedLines = 51;
        constexpr std::string_view key = "%%creator:";
        std::string line;
        // The first creator line decides, even if it doesn't contain the text. The search in it
        // begins behind the key, so the key itself can't match.
        for (int i = 0; i < searchedLines && ReadTextLine(eps, line); ++i)
            if (startsWithNoCase(line, key)) return int(findNoCase(line, text, key.size()) != line.npos);
        return 0;
    });
}
