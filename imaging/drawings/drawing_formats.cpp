/*
 * Lists the drawing formats and finds out which one a file has. The lists for import and export
 * are filtered from one table of formats and built at their first use, then served by index. To
 * recognise a file, DrawingHead reads its first bytes and compares them with known signatures;
 * compound files are opened to look for a header stream. What the contents reveal takes precedence
 * over the name.
 */
#include "imaging/drawings/drawing_formats.h"

#include <algorithm>
#include <cstring>

#include "KXL5Res_formats_ids.h"
#include "common/components/file_pages.h"
#include "imaging/core/byte_stream.h"
#include "imaging/core/errors.h"
#include "imaging/core/texts.h"
#include "imaging/drawings/drawings.h"
#include "platform/base/path.h"
#include "platform/base/text.h"

namespace {
using namespace KXL5Res_ids;

// Every format in drawingFileFormats needs an entry here, because drawingFormats() uses the result
// of its search without checking it.
constexpr std::pair<DrawingFormat, int> names[] = {
    {wmfDrawing, DrawingWmf},
    {emfDrawing, DrawingEmf},
    {kbrDrawing, DrawingKbr},
    {kmfDrawing, DrawingKmf},
    {kmfByNameDrawing, DrawingKmfPlain},
    {kmpDrawing, DrawingKmp},
    {kclDrawing, DrawingKcl},
    {cdrDrawing, DrawingCdr},
    {dxfDrawing, DrawingDxf},
    {pltDrawing, DrawingPlt},
    {hglDrawing, DrawingHgl},
    {epsDrawing, DrawingEps},
    {psDrawing, DrawingPs},
    {aiDrawing, DrawingAi},
    {pdfDrawing, DrawingPdf},
    {dwgDrawing, DrawingDwg},
    {cmxDrawing, DrawingCmx},
};

const std::vector<KblFormatRecord>& drawingFormats() {
    // Built once, at the first call, so the names keep the language that the texts had then.
    static const auto all = [] {
        std::vector<KblFormatRecord> records;
        for (const DrawingFileFormat& format : drawingFileFormats) {
            // The record starts zeroed. The name is cut to one byte less than its field, so a zero
            // always remains behind it.
            KblFormatRecord& record = records.emplace_back(KblFormatRecord{});
            std::strcpy(record.extension, format.extension);
            record.id = format.id;
            const auto* name = std::ranges::find(names, format.id, &std::pair<DrawingFormat, int>::first);
            std::ranges::copy(cutText(resourceText(name->second), sizeof record.name - 1), record.name);
        }
        return records;
    }();
    return all;
}

// Metafiles are listed regardless of their reader, since loadDrawing() handles them without the
// drawing library. Formats read by filters count only if FilePages can read them.
bool isRead(const DrawingFileFormat& format) {
    return format.reader == DrawingFileFormat::byDrawingLibrary || format.id == wmfDrawing ||
           (format.reader == DrawingFileFormat::byFilters && FilePages::canRead(format));
}
bool isWritten(const DrawingFileFormat& format) { return format.writer == DrawingFileFormat::written; }

// Each predicate makes its own instance with its own static list. The list is computed once, so a
// filter that becomes available later doesn't appear in it.
template <bool (*isListed)(const DrawingFileFormat&)>
const std::vector<int>& listed() {
    static const auto formats = [] {
        std::vector<int> ids;
        for (const DrawingFileFormat& format : drawingFileFormats)
            if (isListed(format)) ids.push_back(format.id);
        return ids;
    }();
    return formats;
}

int copyListed(const std::vector<int>& formats, int index, KblFormatRecord* out) {
    // A negative index or one past the end gives 0, so callers can count up from 0 until then.
    return index >= 0 && size_t(index) < formats.size() ? KVLGetFormatName(formats[size_t(index)], out) : 0;
}
} // namespace

DrawingHead::DrawingHead(const char* path) {
    FileStream file(path);
    // A short file gives a smaller size. The tests below ask holds() first, so that they don't
    // judge bytes that weren't read.
    size = file.read(bytes.data(), bytes.size());
}

DrawingHead::DrawingHead(std::span<const uint8_t> from)
    : size(std::min(from.size(), bytes.size())) {
    // Takes only as many bytes as fit; the rest of a longer span is ignored.
    std::copy_n(from.begin(), size, bytes.begin());
}

// The lowest byte comes first: D7 CD C6 9A is read as 0x9AC6CDD7. There is no check of the range
// here, so callers must stay within the array.
uint16_t DrawingHead::u16(size_t at) const { return uint16_t(bytes[at] | bytes[at + 1] << 8); }
uint32_t DrawingHead::u32(size_t at) const { return u16(at) | uint32_t(u16(at + 2)) << 16; }

bool DrawingHead::isPlacedMetafile() const { return holds(22) && u32(0) == 0x9AC6CDD7; }
bool DrawingHead::isMetafile() const { return isPlacedMetafile() || (holds(22) && u16(0) == 1 && u16(4) == 0x300); }
// For example, the bytes 9A 02 03 00 pass: 0x029A is 666, and 3 is between 1 and 5.
bool DrawingHead::isKbr() const { return holds(4) && u16(0) == 666 && u16(2) >= 1 && u16(2) <= 5; }
bool DrawingHead::isCompound() const { return holds(8) && u32(0) == 0xE011CFD0 && u32(4) == 0xE11AB1A1; }
// In the file, this number is the letters PK followed by the bytes 3 and 4.
bool DrawingHead::isZip() const { return holds(4) && u32(0) == 0x04034B50; }
bool DrawingHead::isPlainKmf() const {
    // Requires a completely filled head, so shorter files are never recognised as this format.
    return holds(bytes.size()) && u32(4) == 0xD4015ADD && u32(8) == 0x12345678 && u32(12) <= 1;
}

Holder<IStream> compoundStream(const char* path, const char* name) {
    const FileAccess access(FileAccess::read);
    Holder<IStorage> storage;
    Holder<IStream> stream;
    if (SUCCEEDED(StgOpenStorage(path, STGM_READ | STGM_SHARE_DENY_WRITE, storage.out())))
        storage->OpenStream(name, STGM_READ | STGM_SHARE_EXCLUSIVE, stream.out());
    // Empty if the file isn't a compound one or has no stream of this name; callers have to check.
    return stream;
}

std::optional<std::array<uint8_t, kmfHeaderSize>> compoundKmfHeader(const char* path) {
    const auto stream = compoundStream(path, "Header");
    std::array<uint8_t, kmfHeaderSize> header;
    uint32_t count = 0;
    // A stream that ends early is refused too, so the returned header is always completely filled.
    if (!stream || FAILED(stream->Read(header.data(), kmfHeaderSize, &count)) || count != kmfHeaderSize) return {};
    const DrawingHead numbers(header);
    // The signature must match, and the number behind it may be at most 0x30000.
    if (numbers.u32(4) != 0x24522690 || numbers.u32(8) > 0x30000) return {};
    return header;
}

int KVLCountImportFormats() {
    return kxlExported([&] { return int(listed<isRead>().size()); });
}
int KVLCountExportFormats() {
    return kxlExported([&] { return int(listed<isWritten>().size()); });
}
int KVLEnumerateImportFormats(int index, KblFormatRecord* out) {
    return kxlExported([&] { return copyListed(listed<isRead>(), index, out); });
}
int KVLEnumerateExportFormats(int index, KblFormatRecord* out) {
    return kxlExported([&] { return copyListed(listed<isWritten>(), index, out); });
}

int KVLGetFormatName(int id, KblFormatRecord* out) {
    return kxlExported([&]() -> int {
        const auto found = std::ranges::find(drawingFormats(), id, &KblFormatRecord::id);
        // A null `out` gives 0 even for a known format.
        if (found == drawingFormats().end() || !out) return 0;
        *out = *found;
        return 1;
    });
}

int KVLGetFormatFileExt(const char* path) {
    return kxlExported([&]() -> int {
        if (!path || std::strcmp(path, "*") == 0) return 0;
        const DrawingFileFormat* format = drawingFormatOf(path);
        return format ? format->id : 0;
    });
}

int KVLGetFormatFileNDA(const char* path) {
    return kxlExported([&] { return path && path::baseName(path) != "*" ? KVLGetFormatFileExt(path) : 0; });
}

int KVLGetFormatFile(const char* path) {
    // Serves as the fallback: a metafile named picture.cdr is reported as wmfDrawing, but a file
    // with unknown contents gets the format of its name.
    const int named = KVLGetFormatFileNDA(path);
    const int held = kxlExported([&]() -> int {
        if (!path) return 0;
        const DrawingHead head(path);
        if (head.isMetafile()) return wmfDrawing;
        if (head.isKbr()) return kbrDrawing;
        // Other programs use compound files too, so such a file needs a valid header stream.
        // Without one, the result is 0 and the name decides.
        return (head.isCompound() ? compoundKmfHeader(path).has_value() : head.isPlainKmf()) ? kmfDrawing : 0;
    });
    return held ? held : named;
}

int KVLGetFormatFileOffset(const char* path, int64_t) { return KVLGetFormatFile(path); }
