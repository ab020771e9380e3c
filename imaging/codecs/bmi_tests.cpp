/*
 * Writes bitmaps in the suite's own format to memory and reads them back. The first test goes
 * through the public stream functions with callbacks, with a picture, its mask and a transparent
 * colour in the middle of other data. The other two call the codec directly, in the order that it
 * needs: readInfo fills the header, then readRows delivers rows by it. They check what is left of
 * damaged data and the limit for the length of a row.
 */
#include "imaging/core/formats.h"
#include "imaging/core/images.h"
#include "imaging/core/loading.h"
#include "imaging/core/saving.h"
#include "imaging/core/test_images.h"
#include "imaging/effects/transparency.h"

namespace {
// A callback stream in memory.
struct Memory : tagSTREAMCB {
    std::vector<uint8_t> bytes;
    int64_t at = 0;
    // The callbacks capture nothing and find their object through the handle. A copy of this
    // object would therefore still work on the original.
    Memory() {
        handle = this;
        read = [](tagSTREAMCB* stream, void* to, int count) {
            auto& self = *static_cast<Memory*>(stream->handle);
            // Delivers only what is left, and nothing if the position is behind the end.
            const int part = int(std::clamp<int64_t>(int64_t(self.bytes.size()) - self.at, 0, count));
            std::copy_n(self.bytes.data() + self.at, part, static_cast<uint8_t*>(to));
            self.at += part;
            return part;
        };
        write = [](tagSTREAMCB* stream, const void* from, int count) {
            auto& self = *static_cast<Memory*>(stream->handle);
            // Only grows. The codec goes back to fill in its table, and this must not cut off what
            // follows.
            self.bytes.resize(std::max(self.bytes.size(), size_t(self.at + count)));
            std::copy_n(static_cast<const uint8_t*>(from), count, self.bytes.data() + self.at);
            self.at += count;
            return count;
        };
        seek = [](tagSTREAMCB* stream, int64_t offset, int origin) {
            auto& self = *static_cast<Memory*>(stream->handle);
            // Origin 1 counts from the current position, 2 from the end, and other values from the
            // start.
            self.at = offset + (origin == 1 ? self.at : origin == 2 ? int64_t(self.bytes.size()) : 0);
            return 0;
        };
        tell = [](tagSTREAMCB* stream) { return static_cast<Memory*>(stream->handle)->at; };
    }
};

// The picture is in the middle of a larger stream, like in drawings.
TEST(Bmi, KeepsMasksAndTransparencyInStreams) {
    const OwnedImage image = createImage(gradient(300, 90)), mask = createImage(300, 90, 1);
    // Marks a few pixels in a single byte, by which the mask is recognised after loading.
    WriteLock(mask.get()).pixels().row(5)[1] = 0x0F;
    const KblTransparencyEntry entry{.red = 1, .green = 2, .blue = 3};
    KBLSetImageTransparent(image.get(), &entry, 1);
    WriteLock(image.get())->alphaImage = shareImage(mask.get());
    Memory stream;
    // The picture starts at 100, so offsets that were counted from the start of the stream would
    // miss their blocks.
    stream.bytes.assign(100, 'x');
    stream.at = 100;
    ASSERT_EQ(KBLSaveImageStreamCB(image.get(), &stream, bmiFormat), 1);
    // Saving must end behind the mask, although the table before it was written last.
    EXPECT_EQ(stream.at, int64_t(stream.bytes.size()));
    const int64_t end = stream.at;
    // Foreign data behind the picture; loading must stop before them.
    stream.bytes.resize(stream.bytes.size() + 50);
    stream.at = 100;
    const OwnedImage back(KBLLoadImageStreamCB(&stream, nullptr));
    ASSERT_TRUE(back);
    EXPECT_EQ(stream.at, end);
    const ReadLock reading(back.get());
    EXPECT_GT(psnr(reading.pixels(), *gradient(300, 90)), 99);
    ASSERT_EQ(reading->transparencyCount, 1);
    EXPECT_EQ(reading->transparency[0], entry);
    const ReadLock readMask(reading->alphaImage.get());
    ASSERT_TRUE(readMask);
    EXPECT_EQ(readMask.pixels().row(5)[1], 0x0F);
}

// Uses the codec without an image handle. The header gets only the dimensions; the depth comes
// from the pixels.
std::vector<uint8_t> bmiOf(const PixelMemory& pixels) {
    MemoryStream stream;
    KblCodecHeader header;
    header.width = pixels.width;
    header.height = pixels.height;
    const Transfer transfer(Transfer::save);
    findCodec(bmiFormat)->rows->writeRows(stream, header, RowSource(pixels, transfer));
    return stream.take();
}

// Keeps all complete rows before the damage, and the following chunks.
TEST(Bmi, KeepsWhatIsLeftOfDamagedData) {
    const Pixels pixels = gradient(300, 90); // 20 rows per chunk
    auto file = bmiOf(*pixels);
    KblCodecHeader header;
    MemoryStream stream(file);
    const RowCodec& codec = *findCodec(bmiFormat)->rows;
    codec.readInfo(stream, header);
    // The first chunk holds 20 of the 90 rows, so an eighth of the file lies behind its start and
    // before its end.
    const size_t firstChunk = file.size() / 8;
    // The header has been read from the intact file, and only packed data are overwritten here.
    std::fill_n(file.begin() + ptrdiff_t(firstChunk), 20, 0xFF);
    MemoryStream damaged(file);
    const Pixels read = newPixels(300, 90, 24);
    const Transfer transfer(Transfer::load);
    RowSink rows(*read, transfer);
    codec.readRows(damaged, header, rows);
    // Row 0 comes before the damage and row 89 from the last chunk. Row 19 is the last one of the
    // damaged chunk, which was cleared. A row has 300 * 3 = 900 bytes.
    EXPECT_TRUE(std::equal(read->row(0), read->row(0) + 900, pixels->row(0)));
    EXPECT_TRUE(std::equal(read->row(89), read->row(89) + 900, pixels->row(89)));
    EXPECT_FALSE(std::equal(read->row(19), read->row(19) + 900, pixels->row(19)));
}

// 21845 pixels need 65535 bytes, which padding to a multiple of 4 raises to 65536, one more than
// allowed. 21844 pixels need 65532, and each of the three rows then fills a chunk of its own.
TEST(Bmi, KnowsTheLongestRow) {
    EXPECT_EQ(errorOf([] { bmiOf(*newPixels(21845, 1, 24)); }), KxlError::unsupported);
    const auto file = bmiOf(*newPixels(21844, 3, 24));
    MemoryStream stream(file);
    KblCodecHeader header;
    const RowCodec& codec = *findCodec(bmiFormat)->rows;
    codec.readInfo(stream, header);
    const Pixels read = newPixels(header.width, header.height, header.bpp);
    const Transfer transfer(Transfer::load);
    RowSink rows(*read, transfer);
    codec.readRows(stream, header, rows);
    EXPECT_EQ(header.width, 21844);
}
} // namespace
