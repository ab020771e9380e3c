/*
 * Walks through a GIF file once and records each block with its place and size. The constructor of
 * GifWalk takes the header and the global colours, then run() picks a method by the introducer
 * byte. These methods must read a block to its end before they call add(), because its length is
 * whatever was consumed since `start`. list() serves both exported functions and copies out what
 * fits.
 */
#include "imaging/animation/gif_details.h"

#include <algorithm>
#include <cstring>

#include "imaging/codecs/gif_extensions.h"
#include "platform/base/text.h"

namespace {
class GifWalk {
public:
    GifWalk(ByteStream& from, bool withVersion)
        : from(from) {
        uint8_t head[13];
        if (from.read(head, sizeof head) != sizeof head || std::memcmp(head, "GIF", 3) != 0)
            throw KxlError::wrongFormat;
        GifDetail detail{.type = GifDetail::header, .width = head[6] | head[7] << 8, .height = head[8] | head[9] << 8};
        if (withVersion) std::copy_n(head, 6, detail.text);
        add(detail);
        if (head[10] & 0x80) addColors(GifDetail::globalColors, head[10]);
    }

    void run() {
        // The trailer and the end of the data both end the walk without an entry. Bytes of 0xFF
        // between blocks are passed over and count towards the length of the next one.
        for (;;) {
            const int introducer = from.getByte();
            if (introducer == 0x21)
                takeExtension();
            else if (introducer == 0x2C)
                takePicture();
            else if (introducer != 0xFF)
                return;
        }
    }
    std::vector<GifDetail> details;

private:
    // The block consists of everything that was read since the previous one.
    void add(GifDetail detail) {
        detail.position = int32_t(start);
        detail.length = int32_t(from.position() - start);
        start = from.position();
        details.push_back(detail);
    }
    void addColors(GifDetail::Type type, int flags) {
        const int bits = (flags & 7) + 1;
        // Large enough for the longest table: flags of 7 mean 8 bits, and 3 << 8 is 768.
        uint8_t colors[768];
        from.readExactly(colors, size_t(3) << bits);
        add({.type = type, .flags = bits});
    }

    void takeExtension() {
        const int label = from.getByte();
        if (label < 0) throw KxlError::read;
        GifBlocks blocks(from);
        GifDetail detail;
        if (label == gifControl) {
            const auto control = blocks.block();
            detail.type = GifDetail::control;
            detail.flags = control.empty() ? 0 : control[0];
        } else if (label == gifComment) {
            constexpr size_t shown = 45;
            detail.type = GifDetail::comment;
            std::string text = readGifText(blocks);
            // 45 bytes and the two dots make 47, which leaves the last byte of the 48 as the
            // terminating zero.
            if (text.size() >= shown) text = std::string(cutText(text, shown)) + "..";
            std::ranges::copy(text, detail.text);
        } else if (label == gifApplication) {
            const auto name = blocks.block();
            detail.type = GifDetail::application;
            std::copy_n(name.begin(), std::min(name.size(), size_t(11)), detail.text);
        } else if (label == gifPlainText) {
            detail.type = GifDetail::plainText;
        }
        blocks.skip();
        add(detail);
    }

    void takePicture() {
        uint8_t head[9];
        from.readExactly(head, sizeof head);
        const uint64_t pictureStart = start;
        if (head[8] & 0x80) {
            addColors(GifDetail::localColors, head[8]);
            // With 16 local colours 10 + 48 bytes were read, and the table keeps 48. Its position
            // stays at the descriptor; the picture gets the 10 bytes back below, so that the sum
            // of the lengths still holds.
            details.back().length -= 10; // the first 10 bytes are counted with the picture
        }
        from.getByte(); // the code size
        GifBlocks(from).skip();
        const bool ownColors = start != pictureStart;
        add({.type = GifDetail::picture,
             .width = head[4] | head[5] << 8,
             .height = head[6] | head[7] << 8,
             .flags = head[8]});
        if (ownColors) details.back().length += 10;
    }

    ByteStream& from;
    uint64_t start = 0;
};

int list(const char* path, GifDetail* out, int capacity, bool strict) {
    return kxlExported([&] {
        if (!path || !out) return 0;
        FileStream stream(path);
        GifWalk walk(stream, strict);
        // Damage behind the header is caught here, so that the lenient variant can still return
        // the blocks found before it.
        const KxlError error = errorOf([&] { walk.run(); });
        if (error != KxlError::none && strict) return 0;
        std::copy_n(walk.details.begin(), std::min(walk.details.size(), size_t(std::max(capacity, 0))), out);
        return int(walk.details.size());
    });
}
} // namespace

int KBLGetGifDetails(const char* path, GifDetail* details, int capacity) { return list(path, details, capacity, true); }
int KBLGetGIFDetailsEx(const char* path, GifDetail* details, int capacity) {
    return list(path, details, capacity, false);
}
