// MacPaint pictures: one page of 576 x 720 pixels in black and white.
#include <algorithm>
#include <cstring>

#include "KXL5Res_formats_ids.h"
#include "imaging/codecs/bilevel_rows.h"
#include "imaging/codecs/codecs.h"
#include "imaging/core/texts.h"
#include "platform/base/text.h"
#include "platform/base/time.h"

using namespace KXL5Res_ids;

namespace {
constexpr int pageWidth = 576, pageHeight = 720;
constexpr size_t lineBytes = pageWidth / 8, binHeader = 128, paintHeader = 512;

bool isPainted(const uint8_t (&head)[binHeader]) { return std::memcmp(head + 65, "PNTG", 4) == 0; }

// In files, set bits are black.
void readLine(ByteStream& from, uint8_t* to) {
    // Codes below 0x80 announce code + 1 single bytes, codes above it one byte to be repeated 257
    // - code times: 0xFE 0x0F becomes three bytes of 0xF0, as the bits are inverted. What exceeds
    // the line is read but dropped, so that the buffer isn't overrun.
    for (size_t at = 0; at < lineBytes;) {
        const int code = from.getByte();
        if (code < 0) throw KxlError::read;
        if (code == 0x80) continue;
        const size_t count = size_t(code < 0x80 ? code + 1 : 257 - code);
        int value = 0;
        for (size_t i = 0; i < count; ++i) {
            if (i == 0 || code < 0x80) value = from.getByte();
            if (value < 0) throw KxlError::read;
            if (at < lineBytes) to[at++] = uint8_t(~value);
        }
    }
}

// Packs one line in the form that readLine() expects. A run or a group of single bytes must not
// exceed 128, the most that a code can express; lines of 72 bytes stay below this. A white line
// becomes the two bytes 185 and 0.
void writeLine(ByteStream& to, std::span<const uint8_t> line) {
    size_t at = 0, literals = 0; // literals: the number of pending literal bytes before `at`
    const auto flush = [&] {
        if (literals == 0) return;
        to.putByte(uint8_t(literals - 1));
        for (; literals > 0; --literals)
            to.putByte(uint8_t(~line[at - literals]));
    };
    while (at < line.size()) {
        size_t run = 1;
        while (at + run < line.size() && line[at + run] == line[at])
            ++run;
        if (run > 1) {
            // The pending bytes are found by their distance from the current position, so they
            // must be written before it moves on.
            flush();
            to.putByte(uint8_t(257 - run));
            to.putByte(uint8_t(~line[at]));
            at += run;
        } else {
            ++literals;
            ++at;
        }
    }
    flush();
}

void putBigEndian(uint8_t* to, uint32_t value) {
    for (int shift = 24; shift >= 0; shift -= 8)
        *to++ = uint8_t(value >> shift);
}

// The MacBinary header, which contains name, type and times of the file.
void fillBinHeader(uint8_t (&head)[binHeader], const std::string& fileName) {
    // The name starts at offset 2 and may fill 63 bytes, as the type follows at 65. MY PIC becomes
    // My pic-KAVEX. Bytes that aren't set here keep their value, so the caller passes zeros.
    std::string name = fileName;
    std::ranges::transform(name, name.begin(), [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; });
    if (!name.empty() && name[0] >= 'a' && name[0] <= 'z') name[0] = char(name[0] - 32);
    name += "-KAVEX";
    const std::string_view kept = cutText(name, 63);
    head[1] = uint8_t(kept.size());
    std::ranges::copy(kept, head + 2);
    std::memcpy(head + 65, "PNTGMPNT", 8);
    const auto now = uint32_t(toUnixTime(currentFileTime()) + 2082830400);
    putBigEndian(head + 91, now);
    putBigEndian(head + 95, now);
}

class MacCodec final : public RowCodec {
public:
    void readInfo(ByteStream& from, KblCodecHeader& header) const override {
        uint8_t head[binHeader];
        from.seek(0);
        from.readExactly(head, sizeof head);
        if (isPainted(head)) header.description = resourceText(HeldMacpaint);
        header.width = pageWidth;
        header.height = pageHeight;
        header.bpp = 1;
        header.fileSize = from.size();
        // Set bits are white here, because readLine() inverts those of the file.
        header.palette[1] = {255, 255, 255, 0};
    }

    void readRows(ByteStream& from, KblCodecHeader& header, RowSink& rows) const override {
        uint8_t head[binHeader];
        from.seek(0);
        from.readExactly(head, sizeof head);
        // The type is checked first, because a MacBinary header can also start with 0: after it,
        // the lines begin at 640. Otherwise, a first byte of 0 means that only the 512-byte header
        // is skipped, and with any other value the lines begin at once.
        from.seek(isPainted(head) ? binHeader + paintHeader : head[0] == 0 ? paintHeader : 0);
        for (int y = 0; y < header.height; ++y) {
            readLine(from, rows.row(y));
            rows.tell(y);
        }
    }

    // The format has a fixed size: smaller pictures are placed at the top left of a white page, larger ones are cut.
    void writeRows(ByteStream& to, const KblCodecHeader& header, const RowSource& rows) const override {
        if (rows.depth() != 1) throw KxlError::unsupported;
        uint8_t head[binHeader + paintHeader] = {};
        fillBinHeader(reinterpret_cast<uint8_t(&)[binHeader]>(head), header.fileName);
        putBigEndian(head + binHeader, 2);
        to.write(head, sizeof head);
        BilevelRows bilevel(header, rows);
        uint8_t line[lineBytes];
        for (int y = 0; y < pageHeight; ++y) {
            std::memset(line, 0xFF, sizeof line);
            if (y < header.height) {
                std::copy_n(bilevel.row(y), std::min(lineBytes, rows.rowBytes()), line);
                // The copied bytes can include padding up to the next multiple of 32 pixels. It is
                // set to white: with a width of 100, these are the bits of pixels 100 to 127.
                for (int x = header.width; x < pageWidth && x % 32 != 0; ++x)
                    line[x / 8] |= uint8_t(0x80 >> x % 8);
            }
            writeLine(to, line);
        }
        // The length of the data is known only now. It goes into the MacBinary header at offset 83
        // and doesn't count that header's 128 bytes; then the position returns to the end.
        const uint64_t end = to.position();
        uint8_t length[4];
        putBigEndian(length, uint32_t(end - binHeader));
        to.seek(83);
        to.write(length, sizeof length);
        to.seek(end);
    }
};
const MacCodec codec;
} // namespace

FormatCodec macCodec() {
    return {.id = macFormat,
            .names = {{".mac", FormatMacpaintPicture}},
            .recognises = [](const FirstBytes& bytes) { return bytes[0] == 0; },
            .onlyByName = true,
            .rows = &codec};
}
