// Icon files: a picture in several sizes, each with a mask or an alpha channel.
#include <algorithm>

#include "KXL5Res_formats_ids.h"
#include "imaging/codecs/codecs.h"
#include "imaging/core/formats.h"
#include "imaging/core/masks.h"
#include "imaging/core/palettes.h"
#include "imaging/core/texts.h"
#include "imaging/core/true_color.h"
#include "platform/base/reader.h"

using namespace KXL5Res_ids;

namespace {
// Entries are read and written as raw bytes, so the order and sizes of the fields have to be those
// of the file.
struct IconEntry {
    uint8_t width = 0, height = 0; // 0 and 255: the size is stored in the picture itself
    uint8_t colors = 0, reserved = 0;
    uint16_t planes = 1, bits = 0;
    uint32_t size = 0, offset = 0;
};
static_assert(sizeof(IconEntry) == 16);

int sideOf(uint8_t stored) { return stored ? stored : 256; }

// The head contains a reserved 0, the type 1 for icons and the number of pictures. A directory
// without pictures is rejected here, so callers can use entries[0] without a check.
std::vector<IconEntry> readDirectory(ByteStream& from) {
    uint16_t head[3];
    from.seek(0);
    if (from.read(head, sizeof head) != sizeof head || head[0] != 0 || head[1] != 1) throw KxlError::wrongFormat;
    if (head[2] == 0) throw KxlError::damaged;
    std::vector<IconEntry> entries(head[2]);
    from.readExactly(entries.data(), entries.size() * sizeof(IconEntry));
    return entries;
}

// Selects the last picture that is at least as good as the previous choice in every respect. If they are equal, the one
// with more data is chosen; for larger pictures that doesn't matter, since they may be compressed better.
size_t largest(const std::vector<IconEntry>& entries) {
    // Entries of 32 x 32 at 8 bits, 48 x 48 at 4 and 48 x 48 at 8 give the third: the second is
    // larger, but has fewer bits than the first.
    size_t choice = 0;
    for (size_t i = 1; i < entries.size(); ++i) {
        const IconEntry &entry = entries[i], &best = entries[choice];
        const int width = sideOf(entry.width), height = sideOf(entry.height);
        const int bestWidth = sideOf(best.width), bestHeight = sideOf(best.height);
        // With equal sides the amount of data counts even if the depth is higher, so an entry with
        // more bits but less data isn't taken.
        const bool larger = width > bestWidth || height > bestHeight;
        if (width >= bestWidth && height >= bestHeight && entry.bits >= best.bits &&
            (larger || entry.size >= best.size))
            choice = i;
    }
    return choice;
}

// The data of a picture in PNG format; empty for bitmaps.
std::vector<uint8_t> pngOf(ByteStream& from, const IconEntry& entry) {
    constexpr std::array<uint8_t, 4> mark{0x89, 'P', 'N', 'G'};
    // Four bytes tell PNG from a bitmap, which starts with the length of its header. Callers that
    // go on with a bitmap seek to it again, so the position left here doesn't matter.
    from.seek(entry.offset);
    if (!std::ranges::equal(from.readBlock(mark.size()), mark)) return {};
    from.seek(entry.offset);
    return from.readBlock(entry.size);
}

// The header of a bitmap. Its height includes the mask.
struct IconPicture {
    int width = 0, height = 0, bits = 0;
    size_t colorBytes = 4;
    uint64_t colorsAt = 0;

    size_t maskBytes() const { return rowBytesFor(width, 1) * size_t(height); }
    size_t pixelBytes() const { return rowBytesFor(width, bits) * size_t(height); }
};

// Accepts the old header of 12 bytes, with 16-bit sides and colours of 3 bytes, and the one of 40
// bytes, with 32-bit sides and colours of 4 bytes.
IconPicture readPictureHeader(ByteStream& from, const IconEntry& entry) {
    uint8_t head[40];
    from.seek(entry.offset);
    from.readExactly(head, sizeof head);
    ByteReader reader(head);
    const uint32_t size = reader.u32();
    if (size != 12 && size != 40) throw KxlError::unsupported;
    IconPicture icon;
    icon.colorBytes = size == 12 ? 3 : 4;
    icon.colorsAt = entry.offset + size;
    const int64_t width = size == 12 ? reader.u16() : reader.i32(), height = size == 12 ? reader.u16() : reader.i32();
    reader.skip(2);
    icon.bits = reader.u16();
    // The stored height counts the rows of the pixels and of the mask, so one row needs a height
    // of 2, and twice maxSide is allowed. Negative heights count as damage.
    if (width < 1 || height < 2 || width > maxSide || height > 2 * maxSide) throw KxlError::damaged;
    icon.width = int(width);
    icon.height = int(height / 2);
    return icon;
}

// Estimates the depth from the size of the data, since some programs don't store it.
int depthBySize(const IconPicture& icon, const IconEntry& entry) {
    // For 32 x 32 pixels and a size of 2216, 2216 - 40 - 128 = 2048 bytes are left: too few for 24
    // bits (3072), but just enough for 8 bits with 256 colours (1024 + 1024). The difference is
    // signed, so a size that is too small becomes negative and leads to 1 bit.
    const int64_t room = int64_t(entry.size) - 40 - int64_t(icon.maskBytes());
    const auto needs = [&](int bits, int colors) {
        IconPicture guess = icon;
        guess.bits = bits;
        return int64_t(guess.pixelBytes() + size_t(colors) * icon.colorBytes);
    };
    // Tested from the deepest down, since the room for a deep picture often holds a shallower one
    // too. 32 bits are never guessed.
    if (room >= needs(24, 0)) return 24;
    if (room >= needs(8, entry.colors ? entry.colors : 256)) return 8;
    return room >= needs(4, entry.colors ? entry.colors : 16) ? 4 : 1;
}

// Makes transparent pixels white, for images without a mask.
void paintWhite(PixelMemory& pixels, const PixelMemory& mask) {
    const int bits = pixels.bitsPerPixel;
    const size_t white = bits <= 8 ? nearestColor(pixels.colors, {255, 255, 255, 0}) : 0;
    for (int y = 0; y < pixels.height; ++y) {
        uint8_t* row = pixels.row(y);
        for (int x = 0; x < pixels.width; ++x) {
            if (!(mask.row(y)[x / 8] & 0x80 >> x % 8)) continue;
            if (bits == 24) {
                std::fill_n(row + 3 * x, 3, uint8_t(255));
                continue;
            }
            // At 4 bits, pixel 5 lies in byte 2 with shift 8 - 4 - 4 = 0, the lower half, and
            // pixel 4 has shift 4, the upper half. kept preserves the neighbours in the same byte.
            const int shift = 8 - bits - x * bits % 8, kept = ~(((1 << bits) - 1) << shift);
            uint8_t& byte = row[x * bits / 8];
            byte = uint8_t((byte & kept) | int(white) << shift);
        }
    }
}

// Some programs leave the alpha channel empty and hide pixels with the mask alone.
void useMaskForEmptyAlpha(ByteStream& from, PixelMemory& alpha) {
    // Expects the stream directly behind the colour rows, where the mask begins. If the file ends
    // within the mask, the alpha stays as it was.
    if (!isEmptyAlpha(alpha)) return;
    const Pixels mask = newPixels(alpha.width, alpha.height, 1);
    if (from.read(mask->bits, mask->byteCount()) != mask->byteCount()) return;
    for (int y = 0; y < alpha.height; ++y)
        alphaRow(*mask, y, alpha.row(y));
}

// The depth in the directory wins over the one in the header; the estimate is used only if both
// are 0. readPicture and depthOf share this choice, so the reported depth fits the loaded image.
IconPicture pictureOf(ByteStream& from, const IconEntry& entry) {
    IconPicture icon = readPictureHeader(from, entry);
    if (entry.bits) icon.bits = entry.bits;
    if (icon.bits == 0) icon.bits = depthBySize(icon, entry);
    return icon;
}

// Reads in file order: colours, pixel rows, mask. Pictures of 32 bits are split into 24-bit pixels
// and an 8-bit alpha.
OwnedImage readPicture(ByteStream& from, const IconEntry& entry, bool keepTransparency) {
    const IconPicture icon = pictureOf(from, entry);
    const int depths[] = {1, 4, 8, 24, 32};
    if (std::ranges::find(depths, icon.bits) == std::end(depths)) throw KxlError::unsupported;
    // Comes before the pixels are created, so a header that claims more rows than the file holds
    // fails without reserving memory for them.
    if (from.size() < icon.colorsAt + icon.pixelBytes()) throw KxlError::read;

    const Pixels pixels = newPixels(icon.width, icon.height, std::min(icon.bits, 24));
    from.seek(icon.colorsAt);
    for (RGBQUAD& color : pixels->colors) {
        from.readExactly(&color, icon.colorBytes);
        color.rgbReserved = 0;
    }
    const Pixels mask = newPixels(icon.width, icon.height, icon.bits == 32 ? 8 : 1);
    if (icon.bits == 32) {
        setGreyRamp(*mask);
        std::vector<uint8_t> row(size_t(icon.width) * 4);
        // The file starts with the bottom row. Rows with 4 bytes per pixel need no padding.
        for (int y = icon.height - 1; y >= 0; --y) {
            from.readExactly(row.data(), row.size());
            for (int x = 0; x < icon.width; ++x) {
                std::copy_n(&row[size_t(x) * 4], 3, pixels->row(y) + 3 * x);
                mask->row(y)[x] = row[size_t(x) * 4 + 3];
            }
        }
        useMaskForEmptyAlpha(from, *mask);
    } else {
        from.readExactly(pixels->bits, pixels->byteCount());
        from.readExactly(mask->bits, mask->byteCount());
    }

    OwnedImage image = createImage(pixels);
    const WriteLock writing(image.get());
    // Transparency is either kept as a separate image or worked into the pixels: an alpha channel
    // is blended over white, a mask of 1 bit turns whole pixels white.
    if (keepTransparency)
        writing->alphaImage = createImage(mask);
    else if (icon.bits == 32)
        writing.setPixels(flattened(*writing, mask.get(), {255, 255, 255, 0}));
    else
        paintWhite(*pixels, *mask);
    return image;
}

// ---- writing ----------------------------------------------------------------------------------------------------

// A page in the form in which it is written.
struct IconPage {
    Pixels pixels, alpha; // if there is an alpha, pixels have 24 bits
    Pixels mask;          // 1 bit

    explicit IconPage(HIMAGE image);
    int bits() const { return alpha ? 32 : pixels->bitsPerPixel; }
    size_t pixelBytes() const { return rowBytesFor(pixels->width, bits()) * size_t(pixels->height); }
    // Has to equal what write puts out, because the offsets in the directory are added up from it.
    // 32 x 32 pixels with 256 colours give 40 + 1024 + 1024 + 128 = 2216.
    size_t size() const { return 40 + pixels->colors.size() * 4 + pixelBytes() + mask->byteCount(); }
    IconEntry entry(size_t offset) const;
    void write(ByteStream& to) const;

private:
    void setMask(const PixelMemory& transparency);
};

// An alpha image goes before transparent colours. With 8 bits it is written as alpha and also
// gives the mask; with another depth it only gives the mask, and the pixels keep their depth.
IconPage::IconPage(HIMAGE image) {
    const ReadLock reading(image);
    if (!reading) throw KxlError::badArgument;
    pixels = pixelsForWriting(reading);
    mask = newPixels(pixels->width, pixels->height, 1);
    if (const ReadLock own(reading->alphaImage.get()); own) {
        setMask(own.pixels());
        if (own.pixels().bitsPerPixel != 8) return;
        alpha = sharedPixels(own);
        if (pixels->bitsPerPixel < 24) pixels = trueColor(*pixels); // palette images can't have an alpha
    } else if (reading->transparencyCount > 0) {
        setMask(*maskOf(*reading->pixels, {reading->transparency.data(), size_t(reading->transparencyCount)}));
    }
}

void IconPage::setMask(const PixelMemory& transparency) {
    if (transparency.width != pixels->width || transparency.height != pixels->height) throw KxlError::badArgument;
    std::vector<uint8_t> opacity(size_t(pixels->width));
    for (int y = 0; y < pixels->height; ++y) {
        alphaRow(transparency, y, opacity.data());
        // Opacity below 128 counts as transparent: 127 sets the bit, 128 doesn't. Pixel 10 is bit
        // 0x20 of byte 1.
        for (int x = 0; x < pixels->width; ++x)
            if (opacity[size_t(x)] < 128) mask->row(y)[x / 8] |= uint8_t(0x80 >> x % 8);
    }
}

IconEntry IconPage::entry(size_t offset) const {
    IconEntry entry;
    // Sides from 255 up are stored as 255, which makes sizeOf look into the picture itself.
    entry.width = uint8_t(std::min(pixels->width, 255));
    entry.height = uint8_t(std::min(pixels->height, 255));
    entry.colors = uint8_t(bits() < 8 ? 1 << bits() : 0);
    entry.bits = uint16_t(bits());
    entry.size = uint32_t(size());
    entry.offset = uint32_t(offset);
    return entry;
}

// The height is doubled to include the mask; readPictureHeader halves it again.
void IconPage::write(ByteStream& to) const {
    const BITMAPINFOHEADER header{.biWidth = pixels->width,
                                  .biHeight = 2 * pixels->height,
                                  .biBitCount = WORD(bits()),
                                  .biSizeImage = DWORD(pixelBytes() + mask->byteCount())};
    to.write(&header, sizeof header);
    to.write(pixels->colors.data(), pixels->colors.size() * sizeof(RGBQUAD));
    // Stays empty without an alpha; then the inner loop does nothing and the rows go out directly
    // from the pixels.
    std::vector<uint8_t> row(alpha ? size_t(pixels->width) * 4 : 0);
    for (int y = pixels->height - 1; y >= 0; --y) {
        for (size_t x = 0; x < row.size() / 4; ++x) {
            std::copy_n(pixels->row(y) + 3 * x, 3, &row[4 * x]);
            row[4 * x + 3] = alpha->row(y)[x];
        }
        to.write(alpha ? row.data() : pixels->row(y), alpha ? row.size() : pixels->rowBytes);
    }
    to.write(mask->bits, mask->byteCount());
}

class IcoCodec final : public RowCodec, public StreamReader, public StreamWriter {
public:
    void readInfo(ByteStream& from, KblCodecHeader& header) const override {
        const std::vector<IconEntry> entries = readDirectory(from);
        const IconEntry& entry = entries[largest(entries)];
        const SIZE size = sizeOf(from, entry);
        header.description = resourceText(HeldIcon);
        header.width = size.cx;
        header.height = size.cy;
        header.bpp = depthOf(from, entry);
        header.fileSize = from.size();
    }

    void read(ByteStream& from, KblLoadRequest& request, const Transfer& transfer) const override {
        const std::vector<IconEntry> entries = readDirectory(from);
        request.count = int(entries.size());
        // An index outside the file is moved to the nearest picture. readDirectory guarantees at
        // least one, so the limits are in order.
        const size_t index =
            request.wants(requestIndex) ? size_t(std::clamp(request.index, 0, request.count - 1)) : largest(entries);
        const IconEntry& entry = entries[index];
        request.format = icoFormat;
        request.options = 1;
        request.colorMode = entries[0].bits ? tagKxlFormatInfo::palette : tagKxlFormatInfo::rgb;
        request.formatFlags = tagKxlFormatInfo::animated;
        const SIZE size = sizeOf(from, entry);
        request.width = size.cx;
        request.height = size.cy;
        request.bpp = entry.bits;
        if (!request.wants(requestImage | requestPreview)) return;
        const std::vector<uint8_t> png = pngOf(from, entry);
        request.image = png.empty() ? readPicture(from, entry, request.wants(requestTransparency))
                                    : std::move(readPng(png, request.request, transfer).image);
        // The pictures may lie in any order, so the furthest end counts. The sum has 64 bits,
        // since two 32-bit values could overflow.
        uint64_t end = 0;
        for (const IconEntry& each : entries)
            end = std::max(end, uint64_t(each.offset) + each.size);
        from.seek(end);
    }

    void write(ByteStream& to, HIMAGE image, const tagKxlFormatInfo&, const Transfer& transfer) const override {
        std::vector<IconPage> pages;
        // Has to come before first is used: the constructor of IconPage throws if the image can't
        // be locked.
        pages.emplace_back(image);
        const ReadLock first(image);
        for (const OwnedImage& page : first->pages)
            pages.emplace_back(page.get());
        const uint16_t head[] = {0, 1, uint16_t(pages.size())};
        to.write(head, sizeof head);
        // The pictures follow the head of 6 bytes and 16 bytes for each entry, so with two pages
        // the first starts at 38. The pages have to be written in the order of their entries.
        size_t offset = sizeof head + pages.size() * sizeof(IconEntry);
        for (const IconPage& page : pages) {
            const IconEntry entry = page.entry(offset);
            to.write(&entry, sizeof entry);
            offset += page.size();
        }
        for (size_t i = 0; i < pages.size(); ++i) {
            pages[i].write(to);
            transfer.report(int(i), int(pages.size()));
        }
    }

private:
    static KblLoadRequest readPng(std::span<const uint8_t> file, uint32_t bits, const Transfer& transfer) {
        MemoryStream stream(file);
        KblLoadRequest request;
        // The index selects a picture of the icon, not one within the PNG data.
        request.request = bits & ~requestIndex;
        pngReader().read(stream, request, transfer);
        return request;
    }

    // The depth of the image that is created when the picture is loaded.
    static int depthOf(ByteStream& from, const IconEntry& entry) {
        const std::vector<uint8_t> png = pngOf(from, entry);
        // Pictures of 32 bits are loaded as 24 bits with a separate alpha.
        if (png.empty()) return std::min(pictureOf(from, entry).bits, 24);
        MemoryStream stream(png);
        KblCodecHeader header;
        findCodec(pngFormat)->rows->readInfo(stream, header);
        return header.bpp;
    }

    // Pictures of 255 pixels and more store their size only in their own data.
    static SIZE sizeOf(ByteStream& from, const IconEntry& entry) {
        const auto told = [](uint8_t side) { return side > 0 && side < 255; };
        if (told(entry.width) && told(entry.height)) return {entry.width, entry.height};
        if (const std::vector<uint8_t> png = pngOf(from, entry); !png.empty()) {
            const KblLoadRequest picture = readPng(png, requestInfo, Transfer(Transfer::load));
            return {picture.width, picture.height};
        }
        const IconPicture icon = readPictureHeader(from, entry);
        // For a stored 0 the side in the header is taken, and 255 gives way to a header with 300.
        return {std::max<int>(entry.width, icon.width), std::max<int>(entry.height, icon.height)};
    }
};
const IcoCodec codec;
} // namespace

// The signature is the test of readDirectory in bytes: a 0 and a 1 of 16 bits each, lower byte
// first. The pointers stay valid because codec lives as long as the program.
FormatCodec icoCodec() {
    return {.id = icoFormat,
            .names = {{".ico", FormatIcon}},
            .abilities = {.transparency = PictureAbilities::Transparency::alpha},
            .recognises = [](const FirstBytes& bytes) { return startsWith(bytes, "\0\0\1\0"); },
            .rows = &codec,
            .reader = &codec,
            .writer = &codec};
}
