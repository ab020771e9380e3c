/*
 * Decodes a Photo CD picture from a stream into upright pixels of 24 bits. PcdFile checks the
 * header first and tells which sizes exist and how the picture is turned; readPcdPicture needs
 * that result and a size from it. Sizes up to the base are read as plain planes. For larger ones
 * the planes are doubled step by step, and Differences corrects the doubled rows in place, so a
 * size can't be reached without every step between it and the base. Colours are converted and the
 * picture is turned in one last pass.
 */
#include "imaging/codecs/pcd_picture.h"

#include <algorithm>
#include <cstring>

#include "imaging/core/image_store.h"

namespace {
constexpr uint64_t sector = 2048;
// A size takes 1.5 bytes per pixel. Example: 192 x 128 has 36 864 bytes, or 18 sectors, and so
// ends at sector 22, before the next size begins at 23.
constexpr uint64_t plainAt[] = {0, 4 * sector, 23 * sector, 96 * sector}; // position by resolution
constexpr uint64_t differencesAt = 388 * sector;                          // position of the next larger size

struct Plane {
    Plane(int width, int height)
        : width(width)
        , height(height)
        , levels(size_t(width) * size_t(height)) {}
    uint8_t* row(int y) { return levels.data() + size_t(y) * size_t(width); }
    const uint8_t* row(int y) const { return const_cast<Plane*>(this)->row(y); }
    int width, height;
    std::vector<uint8_t> levels;
};
using Planes = std::array<Plane, 3>; // luminance, blue and red

Planes planesOf(int resolution) {
    const int width = 96 << resolution, height = 64 << resolution;
    return {Plane(width, height), Plane(width / 2, height / 2), Plane(width / 2, height / 2)};
}

// Doubles the size. New values are the average of their neighbours; at the edge the last one is repeated.
Plane doubled(const Plane& plane) {
    // Old values go to the even columns and rows, the new ones between them. Sums are rounded:
    // between 10 and 13 the new value is (10 + 13 + 1) / 2 = 12.
    Plane large(plane.width * 2, plane.height * 2);
    const auto widen = [&](const uint8_t* from, uint8_t* to) {
        for (int x = 0; x < plane.width; ++x) {
            to[2 * x] = from[x];
            to[2 * x + 1] = uint8_t((from[x] + from[std::min(x + 1, plane.width - 1)] + 1) / 2);
        }
    };
    for (int y = 0; y < plane.height; ++y)
        widen(plane.row(y), large.row(2 * y));
    for (int y = 0; y < plane.height; ++y) {
        const uint8_t *above = plane.row(y), *below = plane.row(std::min(y + 1, plane.height - 1));
        uint8_t* out = large.row(2 * y + 1);
        for (int x = 0; x < plane.width; ++x) {
            const int next = std::min(x + 1, plane.width - 1);
            out[2 * x] = uint8_t((above[x] + below[x] + 1) / 2);
            out[2 * x + 1] = uint8_t((above[x] + above[next] + below[x] + below[next] + 2) / 4);
        }
    }
    return large;
}

// The file alternates between two rows of luminance and one of each colour.
Planes readPlain(ByteStream& from, int resolution) {
    Planes planes = planesOf(resolution);
    from.seek(plainAt[resolution]);
    for (int y = 0; y < planes[0].height; y += 2) {
        // Both rows are read at once, since the rows of a plane follow each other without gaps.
        from.readExactly(planes[0].row(y), size_t(planes[0].width) * 2);
        for (int color : {1, 2})
            from.readExactly(planes[size_t(color)].row(y / 2), size_t(planes[0].width) / 2);
    }
    return planes;
}

// Differences from the smaller size, in variable-length codes of 1 to 16 bits. Each row begins with a mark that can't
// occur in the codes.
class Differences {
public:
    explicit Differences(ByteStream& from)
        : from(from) {
        fill();
    }

    // Turns a list of codes into a table with an entry for every sequence of 16 bits, so that
    // addLine finds a code of any length with one look. Sequences that begin with no code keep the
    // length 0.
    void readTable() {
        codes.emplace_back(size_t(1) << 16);
        for (int entries = take(8) + 1; entries > 0; --entries) {
            const int length = take(8) + 1;
            const uint32_t code = uint32_t(take(16));
            const auto value = int8_t(take(8));
            // Must come before the shifts, whose distance would be negative for a longer code.
            if (length > 16) throw KxlError::damaged;
            // Clears the bits behind the code, so that its range stays within the table. Example:
            // 0xA123 with length 3 becomes 0xA000 and fills 8192 entries, up to 0xBFFF.
            const uint32_t first = code >> (16 - length) << (16 - length);
            std::fill_n(codes.back().begin() + first, size_t(1) << (16 - length), Code{uint8_t(length), value});
        }
    }

    // Ends at a row number behind the last row.
    void addTo(Planes& planes, const Transfer& transfer) {
        while (findMark()) {
            // After the mark come 2 bits for the plane, 13 for the row and one that is skipped.
            // Rows are counted in luminance rows for the colours too, hence y / 2 below.
            take(24);
            const int plane = take(2), y = take(13);
            take(1);
            if (y >= planes[0].height) return;
            if (plane == 1) throw KxlError::damaged;
            // Planes 0, 2 and 3 are kept at 0, 1 and 2. If there is a single table, all of them
            // use it.
            const size_t color = plane == 0 ? 0 : size_t(plane) - 1;
            addLine(planes[color], color == 0 ? y : y / 2, codes[std::min(color, codes.size() - 1)]);
            if (color == 0) transfer.report(y, planes[0].height);
        }
    }

    // Bytes are read ahead, so those still unused are subtracted; one that is used in part counts
    // as used. With 60 bits left, the position is 7 bytes back.
    uint64_t position() const { return from.position() - size_t(count) / 8; }

private:
    struct Code {
        uint8_t length = 0;
        int8_t value = 0;
    };
    static constexpr uint64_t mark = 0xFFFFFE;

    void addLine(Plane& plane, int y, const std::vector<Code>& table) {
        uint8_t* row = plane.row(y);
        // A mark ends a row that has fewer codes than pixels; the remaining pixels keep their
        // doubled values.
        for (int x = 0; x < plane.width && peek(24) != mark; ++x) {
            const Code code = table[peek(16)];
            if (code.length == 0) return; // continues with the next row, which may be undamaged
            take(code.length);
            row[x] = uint8_t(std::clamp(row[x] + code.value, 0, 255));
        }
    }

    bool findMark() {
        while (peek(24) != mark) {
            // The buffer contains at most 8 bytes, so after more than 8 bytes beyond the end it
            // consists of added zeros and no mark can follow.
            if (ended > 8) return false;
            take(1);
        }
        return true;
    }

    uint64_t peek(int length) const { return bits >> (64 - length); }
    int take(int length) {
        const int value = int(peek(length));
        bits <<= length;
        count -= length;
        fill();
        return value;
    }
    void fill() {
        // Keeps at least 57 bits ready, more than any peek needs. The unused bits are at the top
        // and a new byte goes right below them: with 50 left, it is shifted by 6.
        for (; count <= 56; count += 8) {
            const int byte = from.getByte();
            if (byte < 0) ++ended;
            bits |= uint64_t(std::max(byte, 0)) << (56 - count);
        }
    }

    ByteStream& from;
    uint64_t bits = 0;
    int count = 0, ended = 0; // ended: bytes read beyond the end
    std::vector<std::vector<Code>> codes;
};

Planes readPlanes(ByteStream& from, int resolution, const Transfer& transfer) {
    Planes planes = readPlain(from, std::min(resolution, PcdFile::base));
    from.seek(differencesAt);
    for (int step = PcdFile::base + 1; step <= resolution; ++step) {
        // The colours are doubled along with the luminance, so they stay at half its size.
        for (Plane& plane : planes)
            plane = doubled(plane);
        Differences differences(from);
        for (int table = 0; table < (step == PcdFile::base + 1 ? 1 : 3); ++table)
            differences.readTable();
        differences.addTo(planes, transfer);
        constexpr uint64_t between = 12;
        // The next size begins 12 sectors after the end of the last sector used. Example: byte 800
        // 000 is in sector 390, so reading goes on at 391 + 12 = 403.
        from.seek((differences.position() + sector - 1) / sector * sector + between * sector);
    }
    return planes;
}

// The format can store highlights that are 1.36 times as bright as white.
void putColor(int level, int blue, int red, uint8_t* out) {
    // At 156 and 137 both colour terms are 0 and the result is grey. Such a grey is white from
    // level 188 on, as 1.3584 * 188 = 255.4.
    const double brightness = 1.3584 * level, toBlue = 2.2179 * (blue - 156), toRed = 1.8215 * (red - 137);
    const auto byte = [](double value) { return uint8_t(std::clamp(value + 0.5, 0.0, 255.0)); };
    out[0] = byte(brightness + toBlue);
    out[1] = byte(brightness - 0.194 * toBlue - 0.509 * toRed);
    out[2] = byte(brightness + toRed);
}
} // namespace

PcdFile::PcdFile(ByteStream& from) {
    uint8_t head[2 * sector];
    from.seek(0);
    if (from.read(head, sizeof head) != sizeof head || std::memcmp(head + sector, "PCD_IPI", 7) != 0)
        throw KxlError::wrongFormat;
    const int attributes = head[0xE02];
    quarters = attributes & 3;
    // Bits 2 and 3 tell how many larger sizes there are, of which two can be read. If the file
    // ends too early for them, the base size remains the highest, whatever the bits say.
    if (from.size() > differencesAt + sector) highest = std::min(base + (attributes >> 2 & 3), largest);
}

SIZE PcdFile::sizeOf(int resolution) const {
    const SIZE size{96 << resolution, 64 << resolution};
    return quarters % 2 ? SIZE{size.cy, size.cx} : size;
}

Pixels readPcdPicture(ByteStream& from, const PcdFile& file, int resolution, const Transfer& transfer) {
    const Planes planes = readPlanes(from, resolution, transfer);
    const Plane &brightness = planes[0], blue = doubled(planes[1]), red = doubled(planes[2]);
    const SIZE size = file.sizeOf(resolution);
    const Pixels pixels = newPixels(size.cx, size.cy, 24);
    for (int y = 0; y < size.cy; ++y) {
        uint8_t* out = pixels->row(y);
        for (int x = 0; x < size.cx; ++x, out += 3) {
            // Finds the stored pixel for an upright one; the index is the number of quarter turns.
            // With one turn, the upright corner (0, 0) of the base size comes from column 767 in
            // row 0. Entries for the other turns may lie outside the picture, but aren't used.
            const int across[] = {x, brightness.width - 1 - y, brightness.width - 1 - x, y};
            const int down[] = {y, x, brightness.height - 1 - y, brightness.height - 1 - x};
            const int column = across[file.quarters], row = down[file.quarters];
            putColor(brightness.row(row)[column], blue.row(row)[column], red.row(row)[column], out);
        }
    }
    return pixels;
}
