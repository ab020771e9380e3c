#include "common/packing/drawing_preview.h"

#include <cstring>

#include "common/packing/zip_archive.h"
#include "platform/base/bytes.h"
#include "platform/base/exported.h"
#include "platform/base/numbers.h"
#include "platform/base/path.h"
#include "platform/base/reader.h"
#include "platform/base/text.h"

namespace {
constexpr uint64_t largestPreview = 64 << 20;
constexpr uint32_t fileHeaderSize = 14, infoHeaderSize = 40, fields = 3;

// The preview is a separate member with the same name as in compound files.
const ZipMember* previewOf(const ZipArchive& archive) {
    for (const ZipMember& member : archive.members())
        if (equalNoCase(path::fileName(member.name), "preview.bmp")) return &member;
    return nullptr;
}

struct BitmapParts {
    size_t head = 0; // size of the info header, masks and colours
    size_t rows = 0;
};

// Only uncompressed bitmaps: for compressed ones the size would have to be taken from the header, which is untrusted.
std::optional<BitmapParts> measure(ByteReader reader) {
    uint32_t headerSize = reader.u32();
    int64_t width = reader.i32(), height = reader.i32();
    reader.skip(2);
    uint32_t depth = reader.u16(), compression = reader.u32();
    reader.skip(12);
    uint64_t colors = reader.u32();
    bool known = depth == 1 || depth == 4 || depth == 8 || depth == 16 || depth == 24 || depth == 32;
    bool plain = compression == 0 || (compression == fields && (depth == 16 || depth == 32));
    if (reader.failed() || headerSize < infoHeaderSize || width <= 0 || height == 0 || !known || !plain) return {};
    if (colors == 0 && depth <= 8) colors = 1u << depth;
    uint64_t masks = compression == fields && headerSize == infoHeaderSize ? 12 : 0;
    auto head = (CheckedSize(headerSize) + masks + CheckedSize(colors) * 4).upTo(largestPreview);
    uint64_t rowBytes = (uint64_t(width) * depth + 31) / 32 * 4;
    auto rows = (CheckedSize(rowBytes) * uint64_t(height < 0 ? -height : height)).upTo(largestPreview);
    if (!head || !rows) return {};
    return BitmapParts{*head, *rows};
}
} // namespace

HGLOBAL packedBitmap(std::string_view bitmapFile) {
    ByteReader reader(asBytes(bitmapFile));
    if (reader.text(2) != "BM") return nullptr;
    reader.skip(8);
    uint32_t rowsAt = reader.u32();
    auto parts = measure(reader);
    auto head = reader.bytes(parts ? parts->head : 0);
    // In the file, there may be a gap before the rows; in a packed bitmap there must be none.
    if (!parts || rowsAt < fileHeaderSize + parts->head || !reader.seek(rowsAt)) return nullptr;
    auto rows = reader.bytes(parts->rows);
    if (reader.failed()) return nullptr;
    HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, head.size() + rows.size());
    BlockLock<uint8_t> target(block);
    if (!target) return nullptr;
    std::memcpy(target.get(), head.data(), head.size());
    std::memcpy(target.get() + head.size(), rows.data(), rows.size());
    return block;
}

HGLOBAL Kmf40_LoadPreviewData(const char* path) {
    if (!path) return nullptr;
    return exported([&]() -> HGLOBAL {
        auto archive = ZipArchive::open(path);
        const ZipMember* preview = archive ? previewOf(*archive) : nullptr;
        if (!preview) return nullptr;
        auto content = archive->read(*preview, largestPreview);
        return content ? packedBitmap(*content) : nullptr;
    });
}
