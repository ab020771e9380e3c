/*
 * Loads drawings and describes their files. infoOf() takes what it can from the first bytes of a
 * file and throws if they contradict the format. loadDrawing() uses its result for the size, then
 * keeps a metafile in memory or leaves other formats to openDrawingDocument().
 */
#include <algorithm>

#include "KXL5Res_formats_ids.h"
#include "imaging/core/byte_stream.h"
#include "imaging/core/texts.h"
#include "imaging/drawings/drawing_formats.h"
#include "imaging/drawings/drawings.h"
#include "imaging/drawings/vector_picture.h"
#include "platform/base/text.h"

namespace {
// Stands for a width or height that the head of the file doesn't tell; only placed metafiles
// replace it.
constexpr int unknownSide = 299;

void describe(KvlFileInfo& info, int text) {
    // One byte is reserved for the final zero, which the next line writes behind the copied text.
    const auto description = cutText(resourceText(text), sizeof info.description - 1);
    *std::ranges::copy(description, info.description).out = 0;
}

KvlFileInfo infoOf(const char* path, int format) {
    KvlFileInfo info{.format = format, .width = unknownSide, .height = unknownSide};
    FileStream file(path);
    // The field has 32 bits, so a file of 3 GB is reported with 2147483647 bytes.
    info.fileSize = int32_t(std::min<uint64_t>(file.size(), INT32_MAX));
    const DrawingHead head(path);
    if (format == wmfDrawing) {
        if (!head.isMetafile()) throw KxlError::wrongFormat;
        describe(info, head.isPlacedMetafile() ? KXL5Res_ids::HeldPlacedMetafile : KXL5Res_ids::HeldMetafile);
        if (head.isPlacedMetafile()) {
            // The corners are signed 16-bit numbers: a left edge of 0xFF9C is -100, so with a
            // right edge of 500 the width is 600. The absolute value also accepts swapped corners.
            info.width = std::abs(int16_t(head.u16(10)) - int16_t(head.u16(6)));
            info.height = std::abs(int16_t(head.u16(12)) - int16_t(head.u16(8)));
        }
    } else if (format != kbrDrawing && head.isCompound()) {
        // A compound file must contain a valid header stream; being a container alone isn't
        // enough.
        const auto header = compoundKmfHeader(path);
        if (!header) throw KxlError::wrongFormat;
        info.headerValue = int32_t(DrawingHead(*header).u32(76));
    }
    return info;
}

} // namespace

Drawing loadDrawing(const char* path) {
    const int format = KVLGetFormatFileExt(path);
    if (format == 0) throw KxlError::wrongFormat;
    // Throws for a metafile with a wrong head, before the whole file is read.
    const KvlFileInfo info = infoOf(path, format);
    Drawing drawing{format, {info.width, info.height}, nullptr};
    if (format == wmfDrawing) {
        FileStream file(path);
        drawing.picture = std::make_shared<MetafilePicture>(file.readBlock(size_t(file.size())));
    } else {
        drawing.picture = openDrawingDocument(path);
    }
    return drawing;
}

int KVLGetInfoFile(const char* path, KvlFileInfo* info) {
    return kxlExported([&] {
        // Looks at the contents first, whereas loadDrawing() uses KVLGetFormatFileExt(). If
        // infoOf() throws, the caller's structure stays unchanged.
        const int format = KVLGetFormatFile(path);
        if (format == 0 || !info) return 0;
        *info = infoOf(path, format);
        return 1;
    });
}

int KVLGetInfoFileOffset(const char* path, int64_t, KvlFileInfo* info) { return KVLGetInfoFile(path, info); }
