/*
 * Unpacks run-length encoded bitmaps with 4 or 8 bits per pixel. Codes are read in pairs of bytes:
 * a count with a value to repeat, or a zero followed by a command or by the number of literal
 * pixels. Decoding ends at the end command, above the top row or when the codes run out; pixels
 * not reached keep their contents.
 */
#include "platform/base/reader.h"
#include "platform/graphics/dib.h"

namespace {

// The position of the next pixel. Rows are counted from the bottom.
class Cursor {
public:
    explicit Cursor(PixelMemory& out)
        : out(out)
        , view(viewOf(out)) {}
    bool below() const { return y < out.height; }
    void put(uint32_t value) {
        // Pixels beyond the right edge are dropped and don't continue in the next row.
        if (x < out.width) view.setPixel(x++, out.height - 1 - y, value);
    }
    void endRow() {
        x = 0;
        ++y;
    }
    void move(int dx, int dy) {
        x = std::min(out.width, x + dx);
        y += dy;
    }

private:
    PixelMemory& out;
    Bitmap view;
    int x = 0, y = 0;
};

} // namespace

void decodeRunLengths(std::span<const uint8_t> codes, PixelMemory& out) {
    ByteReader reader(codes);
    Cursor cursor(out);
    bool half = out.bitsPerPixel == 4;
    while (reader.left() >= 2 && cursor.below()) {
        int count = reader.u8(), value = reader.u8();
        if (count > 0) {
            // With 4 bits, the two halves of the byte alternate, upper half first: count 3 and
            // value 0x4A give 4, 10, 4.
            for (int i = 0; i < count; ++i)
                cursor.put(uint32_t(!half ? value : i & 1 ? value & 15 : value >> 4));
        } else if (value == 0) {
            cursor.endRow();
        } else if (value == 1) {
            return;
        } else if (value == 2) {
            int dx = reader.u8();
            cursor.move(dx, reader.u8());
        } else {
            int bytes = half ? (value + 1) / 2 : value;
            auto pixels = reader.bytes(std::min(reader.left(), size_t(bytes)));
            for (int i = 0; i < value && size_t(half ? i / 2 : i) < pixels.size(); ++i)
                cursor.put(uint32_t(!half   ? pixels[size_t(i)]
                                    : i & 1 ? pixels[size_t(i / 2)] & 15
                                            : pixels[size_t(i / 2)] >> 4));
            // Literal pixels are padded to an even number of bytes: five 4-bit pixels take three
            // bytes and one of padding.
            if (bytes & 1) reader.skip(std::min<size_t>(1, reader.left()));
        }
    }
}
