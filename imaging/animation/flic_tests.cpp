/*
 * Builds small FLIC files byte by byte, plays them through the exported functions and compares
 * each picture as a text of digits. The helpers nest: chunk() puts a size and a type before its
 * data, frame() wraps chunks into a frame block, and Flics::write() places such blocks after a
 * file header. The tests then open the file, step through it and read the pixels back through an
 * image of the same size.
 */
#include "imaging/animation/flic.h"

#include "imaging/core/test_images.h"
#include "platform/base/file.h"
#include "platform/base/test_folder.h"

namespace {
using Bytes = std::vector<uint8_t>;

// Writes the lowest bytes of each value, low byte first: 128 with size 4 becomes 128, 0, 0, 0.
void append(Bytes& to, std::initializer_list<uint32_t> values, int size) {
    for (uint32_t value : values)
        for (int i = 0; i < size; ++i)
            to.push_back(uint8_t(value >> 8 * i));
}

Bytes chunk(int type, const Bytes& data) {
    Bytes all;
    // The size counts its own four bytes and the two of the type, so ten bytes of data give 16.
    append(all, {uint32_t(data.size() + 6)}, 4);
    append(all, {uint32_t(type)}, 2);
    all.insert(all.end(), data.begin(), data.end());
    return all;
}

Bytes frame(std::initializer_list<Bytes> chunks) {
    // The number of chunks and eight zero bytes, which with the six from chunk() make a frame
    // header of 16 bytes.
    Bytes data = {uint8_t(chunks.size()), 0, 0, 0, 0, 0, 0, 0, 0, 0};
    for (const Bytes& each : chunks)
        data.insert(data.end(), each.begin(), each.end());
    return chunk(0xF1FA, data);
}

struct Flics : testing::Test {
    // Writes an animation of 4 x 3 pixels.
    void write(int magic, int speed, std::initializer_list<Bytes> frames, int frameCount) {
        Bytes file;
        // The size of the file stays 0, so opening must not depend on it.
        append(file, {0}, 4);
        append(file, {uint32_t(magic), uint32_t(frameCount), 4, 3, 8, 0}, 2);
        append(file, {uint32_t(speed)}, 4);
        file.resize(80);
        // Byte 80 holds the position of the first frame, which is right behind the 128 bytes of
        // the header.
        append(file, {128}, 4);
        file.resize(128);
        for (const Bytes& each : frames)
            file.insert(file.end(), each.begin(), each.end());
        ASSERT_TRUE(File::open(path, FileMode::create)->write(file.data(), file.size()));
    }
    // Gives one digit per pixel and a space between rows, so the test data keep to palette indices
    // from 0 to 9.
    std::string pixels(FLICSTREAM* flic) {
        EXPECT_EQ(FLICStreamFillImage8(flic, image.get(), 0), 0);
        const ReadLock reading(image.get());
        std::string all;
        for (int y = 0; y < 3; ++y) {
            for (int x = 0; x < 4; ++x)
                all += char('0' + reading.pixels().row(y)[x]);
            all += y < 2 ? " " : "";
        }
        return all;
    }
    const TestFolder folder;
    const std::string path = folder.path + "/in.flc";
    const OwnedImage image = createImage(4, 3, 8);
    FLICSTREAM* flic = nullptr;
};

TEST_F(Flics, PlayEveryKindOfFrame) {
    // Each row starts with a packet count. 4, 1 repeats 1 four times; 0xFE is -2 and copies 2 and
    // 3 as they are, then 2, 4 repeats 4 twice, which gives 2344.
    const Bytes runs = {1, 4, 1, 9, 0xFE, 2, 3, 2, 4, 0, 0xFC, 5, 6, 7, 8}; // the wrong number of packets is ignored
    // Two rows are changed. 0xFFFF skips one row, and 0x8009 sets the last pixel of the next to 9;
    // its one packet then writes 1, 2, so 2344 becomes 1249. In the last row, two pixels are
    // skipped and 0xFF repeats the pair 3, 4 once: 5634.
    const Bytes words = {2, 0, 0xFF, 0xFF, 9, 0x80, 1, 0, 0, 1, 1, 2, 1, 0, 2, 0xFF, 3, 4};
    // Starts at row 1 and changes one row with two packets: 0xFE repeats 7 twice, then one pixel
    // is skipped and 8 is copied, so 1249 becomes 7748.
    const Bytes bytes = {1, 0, 1, 0, 2, 0, 0xFE, 7, 1, 1, 8};
    // Covers blocks to be skipped, of types 0xF100 and 99, and a palette block that starts at
    // entry 250 and announces ten colors, more than fit below 256. Four frames are written but
    // three are counted, since the last one leads back to the first.
    write(0xAF12, 0,
          {chunk(0xF100, {1, 2, 3, 4, 5, 6, 7, 8, 9, 10}),
           frame({chunk(11, {1, 0, 250, 10, 63, 0, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 5, 5, 5, 9, 9, 9}),
                  chunk(15, runs), chunk(99, {1})}),
           frame({chunk(7, words)}), frame({chunk(12, bytes)}), frame({chunk(13, {})})},
          3);
    ASSERT_EQ(FLICFileOpen(&flic, path.c_str()), 0);
    EXPECT_EQ(flic->delay, 20u);
    EXPECT_EQ(flic->frameCount, 3);
    EXPECT_EQ(FLICStreamGetNextFrame(flic), 0);
    EXPECT_TRUE(flic->paletteChanged);
    EXPECT_EQ(pixels(flic), "1111 2344 5678");
    // The file's color parts have 6 bits and are multiplied by 4, so red 63 becomes 252 and blue 1
    // becomes 4.
    EXPECT_EQ(ReadLock(image.get()).pixels().colors[250], (RGBQUAD{4, 0, 252, 0}));
    EXPECT_EQ(FLICStreamGetNextFrame(flic), 0);
    EXPECT_FALSE(flic->paletteChanged);
    EXPECT_EQ(pixels(flic), "1111 1249 5634");
    EXPECT_EQ(FLICStreamGetNextFrame(flic), 0);
    EXPECT_EQ(pixels(flic), "1111 7748 5634");
    EXPECT_EQ(FLICStreamGetNextFrame(flic), 0) << "leads back to the first";
    EXPECT_EQ(flic->currentFrame, 1);
    EXPECT_EQ(pixels(flic), "0000 0000 0000");
    // The second frame holds only changes, so on the black picture it leaves 0 wherever it writes
    // nothing.
    EXPECT_EQ(FLICStreamGetNextFrame(flic), 0);
    EXPECT_EQ(flic->currentFrame, 2);
    EXPECT_EQ(pixels(flic), "0000 1209 0034");
    EXPECT_EQ(FLICStreamSetCurFrame(flic), 0);
    EXPECT_EQ(FLICStreamGetNextFrame(flic), 0);
    EXPECT_EQ(pixels(flic), "1111 2344 5678");
    EXPECT_EQ(FLICStreamFillImage8(flic, createImage(3, 4, 8).get(), 0), -1);
    FLICFileRelease(flic);
}

TEST_F(Flics, EndWithTheirData) {
    const Bytes plain = frame({chunk(16, {1, 2, 3, 4, 5, 6, 7, 8, 9, 1, 2, 3})});
    write(0xAF11, 5, {plain, plain}, 2);
    ASSERT_EQ(FLICFileOpen(&flic, path.c_str()), 0);
    // Files with 0xAF11 count in 1/70 second: 5 * 1000 / 70 is 71 when cut off.
    EXPECT_EQ(flic->delay, 71u);
    // Without data that change the picture back to the first frame, the animation starts again.
    for (int frame : {1, 2, 1, 2}) {
        EXPECT_EQ(FLICStreamGetNextFrame(flic), 0);
        EXPECT_EQ(flic->currentFrame, frame);
        EXPECT_EQ(pixels(flic), "1234 5678 9123");
    }
    FLICFileRelease(flic);

    write(0xAF12, 5, {Bytes{0, 0, 0, 0, 0, 0xF1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}}, 2);
    ASSERT_EQ(FLICFileOpen(&flic, path.c_str()), 0);
    // Opening succeeds, as the damage lies behind the header; a size of 0 would otherwise keep the
    // reader at the same place.
    EXPECT_EQ(FLICStreamGetNextFrame(flic), 1) << "a block without a size";
    FLICFileRelease(flic);
    write(0xAF13, 5, {plain}, 1);
    EXPECT_EQ(FLICFileOpen(&flic, path.c_str()), 1);
    // The variable still held the released animation, so this shows that a failed call resets it.
    EXPECT_EQ(flic, nullptr);
    EXPECT_EQ(FLICFileOpen(&flic, "/none"), -1);
    EXPECT_EQ(FLICFileRelease(nullptr), 0);
}
} // namespace
