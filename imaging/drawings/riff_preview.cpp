/*
 * Walks through the top-level chunks of a RIFF drawing until one can hold a preview. The first
 * DISP chunk or page list ends the search, even if its bitmap turns out to be unusable.
 */
#include <algorithm>
#include <cstring>

#include "imaging/core/image_sources.h"
#include "imaging/drawings/embedded_previews.h"

namespace {
struct Chunk {
    char kind[4];
    uint32_t size;
};

bool isDrawing(const char* form) {
    constexpr const char* forms[] = {"CMX1", "CDRX", "CDRA", "CDR9", "CDR8", "CDR7", "CDR6", "CDR5", "CDR4", "CDR "};
    return std::ranges::any_of(forms, [&](const char* each) { return std::memcmp(form, each, 4) == 0; });
}

// Reads a bitmap that begins at an offset inside a chunk and extends to its end.
OwnedImage readBitmap(ByteStream& file, uint64_t chunkData, uint32_t chunkSize, uint32_t place) {
    // Without this test the unsigned subtraction below would wrap round: a chunk of 30 bytes has
    // nothing at offset 36.
    if (chunkSize <= place) return {};
    file.seek(chunkData + place);
    return imageOfPackedBitmap(file.readBlock(chunkSize - place));
}
} // namespace

OwnedImage ReadRiffDrawingPreview(const char* path) {
    FileStream file(path);
    char head[12];
    file.readExactly(head, sizeof head);
    if (std::memcmp(head, "RIFF", 4) != 0 || !isDrawing(head + 8)) return {};
    Chunk chunk;
    for (uint64_t at = sizeof head;; at += sizeof chunk + chunk.size) {
        // Seeks in each round, because reading a list's type has moved the stream away from the
        // chunk's end.
        file.seek(at);
        if (file.read(&chunk, sizeof chunk) != sizeof chunk) return {};
        const uint64_t data = file.position();
        if (std::memcmp(chunk.kind, "DISP", 4) == 0) return readBitmap(file, data, chunk.size, 4);
        if (std::memcmp(chunk.kind, "LIST", 4) != 0 || chunk.size <= 20) continue;
        char list[4];
        if (file.read(list, 4) == 4 && std::memcmp(list, "page", 4) == 0) return readBitmap(file, data, chunk.size, 36);
    }
}
