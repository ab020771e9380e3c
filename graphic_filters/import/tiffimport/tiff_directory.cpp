/*
 * Reads the directories of a TIFF file, which form a chain: each gives the position of the next
 * one. The constructor finds the first from the header, and each call of readNext turns one
 * directory into a picture description and moves on. Entries are applied one at a time, while
 * rules that connect several of them are checked after the last. Positions already visited are
 * remembered, so a chain that leads back to itself ends.
 */
#include "graphic_filters/import/tiffimport/tiff_directory.h"

#include <algorithm>

#include "common/earlier_faxes.h"
#include "graphic_filters/framework/filter_results.h"

namespace {
constexpr int longestSide = 32768;

enum class Tag : uint16_t {
    Width = 256,
    Height = 257,
    BitsPerSample = 258,
    Compression = 259,
    Photometric = 262,
    FillOrder = 266,
    StripOffsets = 273,
    Samples = 277,
    RowsPerStrip = 278,
    XResolution = 282,
    YResolution = 283,
    Planar = 284,
    FaxOptions = 292,
    ResolutionUnit = 296,
    Predictor = 317,
    ColorMap = 320,
    TileWidth = 322,
    TileHeight = 323,
    TileOffsets = 324
};
enum class Type : uint16_t { Byte = 1, Short = 3, Long = 4, Rational = 5 };

size_t sizeOf(Type type) {
    switch (type) {
    case Type::Byte: return 1;
    case Type::Short: return 2;
    case Type::Long: return 4;
    case Type::Rational: return 8;
    }
    // Unknown types have size 0, by which `list` in apply refuses them.
    return 0;
}

bool isAmong(uint32_t value, std::initializer_list<uint32_t> known) {
    return std::ranges::find(known, value) != known.end();
}

int check(const TiffPicture& picture) {
    using P = TiffPicture;
    if (picture.offsets.empty() || picture.width < 1 || picture.height < 1) return missingData;
    if (picture.isTiled && picture.tileWidth < 1) return missingData;
    if (picture.photometric > P::Separated || picture.photometric == P::Mask) return unsupportedTag;
    if (picture.predictor == 2 && picture.bitsPerSample != 8) return unsupportedTag;
    const bool isFax = isAmong(uint32_t(picture.compression), {P::Huffman, P::Fax3, P::Fax4});
    if (isFax && picture.planeBits() != 1) return unsupportedTag;
    const bool wantsColors = picture.photometric == P::Rgb || picture.photometric == P::Separated;
    // Colours need at least three samples and all other kinds fewer, so a grey picture with 3
    // samples is refused.
    if (wantsColors != (picture.samples >= 3)) return unsupportedTag;
    if (picture.photometric == P::Separated && picture.samples != 4) return unsupportedTag;
    if (picture.photometric == P::Palette && picture.colorMap.empty()) return missingData;
    return filterDone;
}
} // namespace

// Reading a value moves `values` on, so repeated calls give the values of a list one after the
// other.
struct TiffFile::Entry {
    Tag tag{};
    Type type{};
    ByteReader values;
    uint32_t count = 0;

    uint32_t number() { return type == Type::Long ? values.u32() : type == Type::Short ? values.u16() : values.u8(); }
    double real() {
        if (type != Type::Rational) return number();
        const double over = values.u32(), under = values.u32();
        // A fraction without a denominator counts as 0 rather than infinity.
        return under == 0 ? 0 : over / under;
    }
};

TiffFile::TiffFile(std::span<const uint8_t> bytes)
    : bytes(bytes) {
    ByteReader in(bytes);
    const uint16_t order = in.u16();
    // Both marks consist of two equal bytes, so they can be read before the byte order is known.
    constexpr uint16_t little = 0x4949, big = 0x4D4D;
    isBigEndian = order == big;
    in.setBigEndian(isBigEndian);
    in.skip(2);
    next = in.u32();
    headerError = in.failed() ? int(missingData) : order != little && order != big ? int(noTiff) : 0;
    if (headerError) next = 0;
}

// Values of up to 4 bytes are stored in the entry itself.
TiffFile::Entry TiffFile::readEntry(ByteReader& in) const {
    // The braces guarantee that tag, type and count are read in this order, as they are stored;
    // arguments in parentheses wouldn't.
    Entry entry{Tag(in.u16()), Type(in.u16()), ByteReader({}), in.u32()};
    const auto field = in.bytes(4);
    // Needs 64 bits: 0x80000000 values of type Long would give 0 in 32 bits.
    const uint64_t size = uint64_t(entry.count) * sizeOf(entry.type);
    entry.values = ByteReader(field, isBigEndian);
    if (size > 4) {
        // Three values of type Short take 6 bytes, so the field holds their position instead. A
        // position behind the end of the file gives an empty reader.
        const uint32_t at = ByteReader(field, isBigEndian).u32();
        entry.values = ByteReader(at < bytes.size() ? bytes.subspan(at) : bytes.first(0), isBigEndian);
    }
    return entry;
}

int TiffFile::apply(TiffPicture& picture, const Entry& stored) const {
    // A copy, because reading moves the entry's position.
    Entry entry = stored;
    const auto number = [&](auto& field) {
        // The limit keeps large values from becoming negative in an int: 0xFFFFFFFF rows per strip
        // become INT32_MAX, which readNext lowers to the height.
        field = std::remove_reference_t<decltype(field)>(std::min<uint32_t>(entry.number(), INT32_MAX));
        return filterDone;
    };
    const auto oneOf = [&](int& field, std::initializer_list<uint32_t> known) {
        const uint32_t value = entry.number();
        field = int(value);
        return isAmong(value, known) ? filterDone : unsupportedTag;
    };
    const auto side = [&](int& field) { return number(field), field > longestSide ? pictureTooLarge : filterDone; };
    const auto flag = [&](bool& field, uint32_t on) { return field = entry.number() == on, filterDone; };
    const auto list = [&](auto& field) {
        const size_t size = sizeOf(entry.type);
        // The count is compared with the bytes that are really there before anything is added, so
        // a damaged one can't make the list grow without end.
        if (size == 0 || size > 4 || entry.count > entry.values.size() / size) return missingData;
        field.clear();
        for (uint32_t i = 0; i < entry.count; ++i)
            field.push_back(std::remove_reference_t<decltype(field[0])>(entry.number()));
        return filterDone;
    };
    switch (entry.tag) {
    case Tag::Width: return side(picture.width);
    case Tag::Height: return side(picture.height);
    case Tag::BitsPerSample: {
        const int result = oneOf(picture.bitsPerSample, {1, 4, 8});
        // There is one value per sample, and the first has been read by oneOf. The others must
        // equal it: 8, 8, 8 is accepted, 8, 8, 4 isn't.
        for (uint32_t i = 1; i < std::min<uint32_t>(entry.count, 4); ++i)
            if (int(entry.number()) != picture.bitsPerSample) return unsupportedTag;
        return result;
    }
    case Tag::Compression: return oneOf(picture.compression, {1, 2, 3, 4, 5, 32773});
    case Tag::Photometric: return number(picture.photometric);
    case Tag::FillOrder: return flag(picture.isBitReversed, 2);
    case Tag::Samples: return oneOf(picture.samples, {1, 3, 4});
    // Tiles are treated as strips of their own height, so both share a field.
    case Tag::TileHeight:
    case Tag::RowsPerStrip: return number(picture.stripRows);
    case Tag::XResolution: return picture.xResolution = entry.real(), filterDone;
    case Tag::YResolution: return picture.yResolution = entry.real(), filterDone;
    case Tag::Planar: return flag(picture.isPlanar, 2);
    case Tag::FaxOptions: return picture.isTwoDimensional = entry.number() & 1, filterDone;
    case Tag::ResolutionUnit: return oneOf(picture.unit, {1, 2, 3});
    case Tag::Predictor: return oneOf(picture.predictor, {1, 2});
    case Tag::ColorMap: return list(picture.colorMap);
    case Tag::TileWidth: return number(picture.tileWidth);
    case Tag::StripOffsets:
    case Tag::TileOffsets: picture.isTiled = entry.tag == Tag::TileOffsets; return list(picture.offsets);
    }
    // Other tags are ignored and cause no error.
    return filterDone;
}

Result<TiffPicture> TiffFile::readNext() {
    // With `next` cleared first, a failure in the following line also ends the chain.
    const uint32_t at = std::exchange(next, 0);
    if (at >= bytes.size() || std::ranges::find(visited, at) != visited.end()) return Error{missingData, {}};
    visited.push_back(at);
    ByteReader in(bytes.subspan(at), isBigEndian);
    TiffPicture picture;
    int error = 0;
    const int count = in.u16();
    for (int i = 0; i < count && !in.failed(); ++i) {
        const Entry entry = readEntry(in);
        const int result = in.failed() ? int(missingData) : apply(picture, entry);
        // The first error is kept, but the remaining entries are still read, because the position
        // of the next directory follows them. So a picture that can't be imported doesn't hide
        // those after it.
        if (!error) error = result;
    }
    if (in.failed() && !error) error = missingData;
    next = in.u32(); // 0 at the end of the file
    if (picture.samples == 1) picture.isPlanar = false;
    const auto read = [this](uint64_t place, size_t length) {
        const std::span<const uint8_t> rest = bytes.subspan(std::min<size_t>(place, bytes.size()));
        return rest.first(std::min(length, rest.size()));
    };
    if (isEarlierFax(picture.compression, at, isBigEndian, read)) picture.photometric = TiffPicture::WhiteIsZero;
    // Without a usable number of rows, the whole picture is one strip. This has to follow the
    // loop, which sets the height. Tiles keep their height even if they extend below the picture.
    if (picture.stripRows < 1) picture.stripRows = picture.height;
    if (!picture.isTiled) picture.stripRows = std::min(picture.stripRows, picture.height);
    if (!error) error = check(picture);
    if (error) return Error{error, {}};
    return picture;
}

// Walks the chain in a copy, so the position of this object stays as it is. Directories that were
// reached but gave an error are counted too.
size_t TiffFile::count() const {
    TiffFile copy(bytes);
    while (copy.hasNext())
        (void)copy.readNext();
    return copy.visited.size();
}
