/*
 * Holds a Windows metafile as bytes without the placement header, and draws, copies or saves it.
 * The constructors take the bytes from a file or from a metafile handle and note the size in
 * millimetres where it is given. Drawing and copying create a GDI metafile from the bytes each
 * time, so no handle is kept between calls. Saving builds a new placement header from the
 * millimetres and writes it before the bytes.
 */
#include <cstring>
#include <tuple>

#include "imaging/core/errors.h"
#include "imaging/core/file_sync.h"
#include "imaging/drawings/drawing_formats.h"
#include "imaging/drawings/vector_picture.h"
#include "platform/base/numbers.h"
#include "platform/base/reader.h"
#include "platform/base/replace_file.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/metafiles/byte_writer.h"

namespace {
constexpr size_t placementSize = 22, headerSize = 18;
constexpr int setWindowOrigin = 0x20B, setWindowSize = 0x20C;
constexpr float millimetresPerInch = 25.4f;

// Owns a GDI metafile for the duration of a scope. The handle is null if GDI rejects the bytes, so
// callers test get() first. Copying is disabled because two owners would delete the same handle.
class Metafile {
public:
    explicit Metafile(std::span<const uint8_t> bits)
        : handle(SetMetaFileBitsEx(bits)) {}
    ~Metafile() {
        if (handle) DeleteMetaFile(handle);
    }
    Metafile(const Metafile&) = delete;
    HMETAFILE get() const { return handle; }

private:
    HMETAFILE handle;
};

// Creates the header for programs that need the size of the metafile: a rectangle from 0, 0 in thousandths of an inch.
std::vector<uint8_t> placement(const METAFILEPICT& picture) {
    // The extents are in hundredths of a millimetre: 2540 of them are one inch and become 1000.
    int right = cutHalf(picture.xExt * 0.3937008), bottom = cutHalf(picture.yExt * 0.3937008);
    // The header has signed 16-bit coordinates. Both sides are halved together to keep the
    // proportions: 40000 x 10000 becomes 20000 x 5000.
    while (right > 32000 || bottom > 32000) {
        right /= 2;
        bottom /= 2;
    }
    uint16_t words[11] = {0xCDD7, 0x9AC6, 0, 0, 0, uint16_t(right), uint16_t(bottom), 1000};
    // The last word is a checksum, the XOR of the ten words before it.
    for (int i = 0; i < 10; ++i)
        words[10] = uint16_t(words[10] ^ words[i]);
    std::vector<uint8_t> bytes(sizeof words);
    std::memcpy(bytes.data(), words, sizeof words);
    return bytes;
}

// Returns the size of the window that the records set, or 0 x 0 if there is none.
SIZE windowOf(std::span<const uint8_t> bits) {
    ByteReader records(bits);
    records.skip(headerSize);
    while (!records.failed()) {
        // A record begins with its size in 16-bit words, which includes the size field itself. A
        // size of 5 puts the next record 10 bytes after the start of this one.
        const size_t start = records.position(), next = start + size_t(records.u32()) * 2;
        if (records.u16() == setWindowSize) {
            // The parameters are stored in reverse order, so the height comes first.
            const int height = records.i16(), width = records.i16();
            return {std::abs(width), std::abs(height)};
        }
        if (next <= records.position()) break; // the last record has no parameters
        records.seek(next);
    }
    return {};
}

// Some metafiles specify their size only in the header. Adds records for the window, since programs that get the
// metafile without its header need them.
std::vector<uint8_t> withWindow(std::span<const uint8_t> file, POINT origin, SIZE size) {
    ByteWriter out;
    out.add(file.first(headerSize));
    for (const auto& [function, x, y] :
         {std::tuple(setWindowOrigin, origin.x, origin.y), std::tuple(setWindowSize, size.cx, size.cy)}) {
        // Two words for the size, one for the function and two for the parameters, y before x.
        constexpr int words = 5;
        out.u32(words);
        for (int value : {function, int(y), int(x)})
            out.u16(value);
    }
    // The header's total must cover the two inserted records of 5 words each, or it would no
    // longer match the data.
    out.putU32(6, uint32_t(ByteReader(file.subspan(6)).u32() + 10)); // the file size in 16-bit words
    out.add(file.subspan(headerSize));
    return std::move(out.bytes);
}
} // namespace

MetafilePicture::MetafilePicture(std::span<const uint8_t> file) {
    const DrawingHead head(file);
    if (!head.isMetafile()) throw KxlError::damaged;
    if (head.isPlacedMetafile()) {
        const int unitsPerInch = head.u16(14);
        if (unitsPerInch == 0) throw KxlError::damaged;
        // Distance between two header coordinates in millimetres: 2880 units at 1440 per inch are
        // 2 inches, or 50.8 mm.
        const auto length = [&](size_t from, size_t to) {
            return float(std::abs(int16_t(head.u16(to)) - int16_t(head.u16(from)))) * millimetresPerInch /
                   float(unitsPerInch);
        };
        widthMm = length(6, 10);
        heightMm = length(8, 12);
        file = file.subspan(placementSize);
    }
    // Lets GDI check the bytes once, so a file that it can't load is refused here and not at the
    // first drawing.
    if (!Metafile(file).get()) throw KxlError::damaged;
    bits.assign(file.begin(), file.end());
    // The head was made before the placement header was cut off, so these offsets still refer to
    // that header. The differences keep their sign, so a mirrored rectangle gives a mirrored
    // window.
    const SIZE window{int16_t(head.u16(10)) - int16_t(head.u16(6)), int16_t(head.u16(12)) - int16_t(head.u16(8))};
    if (head.isPlacedMetafile() && window.cx != 0 && window.cy != 0 && windowOf(bits) == SIZE{})
        bits = withWindow(file, {int16_t(head.u16(6)), int16_t(head.u16(8))}, window);
}

MetafilePicture::MetafilePicture(const METAFILEPICT& picture)
    : bits(GetMetaFileBitsEx(picture.hMF))
    , widthMm(float(picture.xExt) / 100)
    , heightMm(float(picture.yExt) / 100) {
    if (bits.empty()) throw KxlError::badArgument;
}

bool MetafilePicture::draw(HDC dc, const RECT& place) const {
    const Metafile metafile(bits);
    const int state = metafile.get() ? SaveDC(dc) : 0;
    if (state == 0) return false;
    // In this mode the window that the records set is stretched to the viewport, which is the
    // requested rectangle.
    SetMapMode(dc, MM_ANISOTROPIC);
    SetViewportOrgEx(dc, place.left, place.top);
    SetViewportExtEx(dc, place.width(), place.height());
    const bool played = PlayMetaFile(dc, metafile.get());
    // Also undoes the mapping and whatever else the played records changed in the device context.
    RestoreDC(dc, state);
    return played;
}

bool MetafilePicture::copyAsMetafile(METAFILEPICT& out) const {
    out = {MM_ANISOTROPIC, cut(widthMm * 100), cut(heightMm * 100), SetMetaFileBitsEx(bits)};
    return out.hMF;
}

// A size counts as known only if both sides are positive; otherwise the window in the records
// supplies the proportions.
SIZE MetafilePicture::proportions() const { return widthMm > 0 && heightMm > 0 ? SIZE() : windowOf(bits); }

void MetafilePicture::save(const char* path) const {
    const FileAccess access(FileAccess::write);
    Result<ReplaceFile> target = ReplaceFile::open(path);
    if (!target) throw KxlError::cannotOpen;
    const std::vector<uint8_t> head = placement({MM_ANISOTROPIC, cut(widthMm * 100), cut(heightMm * 100), nullptr});
    // The commit comes last and is reached only after both parts have been written completely.
    if (!target->write(head.data(), head.size()) || !target->write(bits.data(), bits.size()) || !target->commit())
        throw KxlError::write;
}
