/*
 * Encodes noise with restart markers in memory, decodes it on one thread and again in bands, and
 * demands equal pixels and equal end positions. Damaged and unusual files go through the complete
 * reader instead, because there the bands may give up and the usual way must take over unnoticed.
 * The number of threads is a global setting, so each test that forces it does so through a guard
 * that resets it. The last tests cover the automatic choice of threads and stopping.
 */
#include "imaging/codecs/jpeg_bands.h"

#include <random>
#include <thread>

#include <fmt/format.h>

#include "imaging/codecs/jpeg_rows.h"
#include "imaging/codecs/test_segments.h"
#include "imaging/core/formats.h"
#include "imaging/core/test_images.h"
#include "platform/base/parallel.h"

namespace {
// The encoder is given rows in the first colour space and converts them to the second, which the
// file then has.
struct Kind {
    J_COLOR_SPACE given, kept;
    int across, down; // the size of the block of pixels that share a colour
};

// Equal arguments give equal bytes, as the random numbers begin with a fixed seed. The interval
// counts blocks in the sense of the JPEG library (MCUs), and 0 means no restart markers.
Bytes noise(const Kind& kind, SIZE size, unsigned interval, bool progressive = false) {
    MemoryStream stream;
    std::mt19937 random(1);
    JpegEncoder jpeg(stream);
    jpeg_compress_struct& info = jpeg.info;
    info.image_width = JDIMENSION(size.cx);
    info.image_height = JDIMENSION(size.cy);
    info.in_color_space = kind.given;
    info.input_components = kind.given == JCS_GRAYSCALE ? 1 : kind.given == JCS_CMYK ? 4 : 3;
    // Created outside the lambda, because an error of the library leaves it with longjmp, which
    // runs no destructors.
    std::vector<JSAMPLE> row(size_t(size.cx * info.input_components));
    jpeg.errors.run([&] {
        jpeg_set_defaults(&info);
        // Must follow the defaults and precede the sampling factors, since the library sets
        // factors of its own along with the colour space.
        jpeg_set_colorspace(&info, kind.kept);
        info.comp_info[0].h_samp_factor = kind.across;
        info.comp_info[0].v_samp_factor = kind.down;
        info.restart_interval = interval;
        if (progressive) jpeg_simple_progression(&info);
        jpeg_start_compress(&info, TRUE);
        while (info.next_scanline < info.image_height) {
            for (size_t i = 0; i < row.size(); ++i)
                row[i] = JSAMPLE((random() % 64) + i / 2 + info.next_scanline);
            JSAMPROW rows[] = {row.data()};
            jpeg_write_scanlines(&info, rows, 1);
        }
        // Writes what is still in the encoder's buffer; without it the end of the file would be
        // missing.
        jpeg_finish_compress(&info);
    });
    return stream.take();
}

const Kind halved{JCS_RGB, JCS_YCbCr, 2, 2};

// Resets the number of threads even if an assertion leaves the test early; otherwise the following
// tests would inherit it.
struct InBands {
    explicit InBands(int threads) { fixBands(threads); }
    ~InBands() { fixBands(0); }
};

// Copies only the bytes that hold pixels and leaves out any padding of the rows, which may differ
// between equal pictures. The depth must be a multiple of 8 bits.
std::vector<uint8_t> bytesOf(const PixelMemory& pixels) {
    std::vector<uint8_t> all;
    for (int y = 0; y < pixels.height; ++y)
        all.insert(all.end(), pixels.row(y), pixels.row(y) + pixels.width * pixels.bitsPerPixel / 8);
    return all;
}

struct Decoded {
    bool inBands;
    std::vector<uint8_t> pixels;
    uint64_t end;
};

// Takes the same steps as a reader: decodeInBands needs a started decoder, and if it declines, the
// same decoder continues with all rows. Then finish() sets the stream behind the picture, which
// decodeInBands does itself when it succeeds. One thread forces the usual way, and 0 leaves the
// choice to the file size.
Decoded decoded(const Bytes& file, unsigned scale, int threads) {
    const InBands fixed(threads);
    const Transfer transfer(Transfer::load);
    MemoryStream stream(file);
    JpegDecoder jpeg(stream, transfer);
    jpeg.readHeader();
    setOutput(jpeg.info, scale);
    jpeg.errors.run([&] { jpeg_start_decompress(&jpeg.info); });
    const Pixels pixels =
        newPixels(jpeg.info.output_width, jpeg.info.output_height, jpeg.info.num_components == 1 ? 8 : 24);
    const bool inBands = decodeInBands(jpeg, *pixels, transfer);
    if (!inBands) {
        decodeRows(jpeg, *pixels, 0, pixels->height);
        jpeg.finish();
    }
    return {inBands, bytesOf(*pixels), stream.position()};
}

TEST(JpegBands, GiveTheSamePicture) {
    const Kind kinds[] = {{JCS_GRAYSCALE, JCS_GRAYSCALE, 1, 1},
                          {JCS_GRAYSCALE, JCS_GRAYSCALE, 2, 1},
                          {JCS_RGB, JCS_RGB, 1, 1},
                          {JCS_RGB, JCS_YCbCr, 1, 1},
                          {JCS_RGB, JCS_YCbCr, 2, 1},
                          {JCS_RGB, JCS_YCbCr, 1, 2},
                          {JCS_RGB, JCS_YCbCr, 4, 1},
                          {JCS_CMYK, JCS_CMYK, 1, 1},
                          {JCS_CMYK, JCS_YCCK, 2, 2},
                          halved};
    // The size of 83 x 275 leaves incomplete blocks at the right and bottom edges, while 64 x 256
    // has none with any of these kinds.
    for (const Kind& kind : kinds)
        for (const SIZE size : {SIZE{83, 275}, SIZE{64, 256}}) {
            // Rounded up: 83 pixels in blocks of 16 give (83 + 15) / 16 = 6.
            const int across = (size.cx + 8 * kind.across - 1) / (8 * kind.across);
            // Intervals shorter than a row must be joined until they end with one. With 11 blocks
            // across and an interval of 2, a band is 22 blocks, or two rows. With three rows per
            // interval, a band is three rows high.
            for (const int interval : {1, 2, across, 2 * across, 3 * across}) {
                const Bytes file = noise(kind, size, unsigned(interval));
                // The scale changes the height of a band: blocks that are 16 pixels high fill 16
                // rows at full size, but only 2 at 1/8.
                for (const unsigned scale : {1u, 2u, 4u, 8u}) {
                    const Decoded inTurn = decoded(file, scale, 1), inBands = decoded(file, scale, 3);
                    const std::string what =
                        fmt::format("{} as {}, {} x {}, {} x {}, every {}, 1/{}", int(kind.given), int(kind.kept),
                                    kind.across, kind.down, size.cx, size.cy, interval, scale);
                    EXPECT_FALSE(inTurn.inBands) << what;
                    EXPECT_TRUE(inBands.inBands) << what;
                    EXPECT_TRUE(inBands.pixels == inTurn.pixels) << what;
                    EXPECT_EQ(inBands.end, inTurn.end) << what;
                }
            }
        }
}

// The position of the n-th marker in the compressed data.
size_t markerAt(const Bytes& file, int number) {
    // The number is counted down only at restart markers, thanks to the order of the conditions,
    // so 0 finds the first one. The result is 0 if there are too few.
    for (size_t i = 0; i + 1 < file.size(); ++i)
        if (file[i] == 0xFF && file[i + 1] >= 0xD0 && file[i + 1] <= 0xD7 && number-- == 0) return i;
    return 0;
}

TEST(JpegBands, LeaveStrangeFilesToTheUsualWay) {
    // There are 6 blocks across and 20 rows of them, so each row is an interval and 19 markers lie
    // between them. Number 9, counted from 0, is in the middle and has the code 0xD1, as the codes
    // repeat after 8.
    const Bytes good = noise(halved, {96, 320}, 6);
    const auto changed = [&](auto&& change) {
        Bytes file = good;
        change(file, file.begin() + ptrdiff_t(markerAt(good, 9)));
        return file;
    };
    using At = Bytes::iterator;
    // Not every file here is refused at the same point. Padding is valid JPEG, but the search for
    // markers then finds 0xFF instead of 0xD1 and gives up. With zeros, the markers are in order
    // and only decoding can notice the damage. An interval of 6 * 20 blocks is the whole picture,
    // so there is nothing to divide.
    const std::pair<const char*, Bytes> files[] = {
        {"cut", changed([](Bytes& file, At at) { file.erase(at + 40, file.end()); })},
        {"cut inside a marker", changed([](Bytes& file, At at) { file.erase(at + 1, file.end()); })},
        {"without its end", changed([](Bytes& file, At) { file.resize(file.size() - 2); })},
        {"another number", changed([](Bytes&, At at) { at[1] ^= 2; })},
        {"a missing marker", changed([](Bytes& file, At at) { file.erase(at, at + 2); })},
        {"a marker too many", changed([](Bytes& file, At at) {
             file.insert(at, {0xFF, 0xD2});
         })},
        {"padding", changed([](Bytes& file, At at) { file.insert(at, 3, 0xFF); })},
        {"a comment", changed([](Bytes& file, At at) {
             file.insert(at, {0xFF, 0xFE, 0, 3, 1});
         })},
        {"bytes in front of a marker", changed([](Bytes& file, At at) { file.insert(at, 40, 0x55); })},
        {"missing bytes", changed([](Bytes& file, At at) { file.erase(at - 60, at - 9); })},
        {"zeros", changed([](Bytes&, At at) { std::fill(at + 2, at + 90, 0); })},
        {"progressive", noise(halved, {96, 320}, 6, true)},
        {"grey with blocks in twos", noise({JCS_GRAYSCALE, JCS_GRAYSCALE, 2, 2}, {96, 330}, 12)},
        {"no markers", noise(halved, {96, 320}, 0)},
        {"one marker for all", noise(halved, {96, 320}, 6 * 20)},
    };
    for (const auto& [what, file] : files)
        for (const int width : {96, 40}) {
            // The sizes asked for are 96 x 320, which is the full size, and 40 x 133, which is
            // less than half.
            const auto read = [&](int threads) {
                const InBands fixed(threads);
                return readBack(jpegFormat, file, requestAll | requestPreview | requestDecoded, width, width * 10 / 3);
            };
            const KblLoadRequest inTurn = read(1), inBands = read(3);
            EXPECT_TRUE(bytesOf(ReadLock(inTurn.image.get()).pixels()) ==
                        bytesOf(ReadLock(inBands.image.get()).pixels()))
                << what;
            EXPECT_EQ(inTurn.formatFlags, inBands.formatFlags) << what;
        }
}

// The end must be the position behind the picture's own end marker, not the end of the file,
// although the bytes that follow look like another picture.
TEST(JpegBands, EndInFrontOfWhatFollowsThePicture) {
    Bytes file = noise(halved, {96, 320}, 6);
    const size_t end = file.size();
    file.insert(file.end(), file.begin(), file.begin() + 2000);
    const Decoded inBands = decoded(file, 2, 3);
    EXPECT_TRUE(inBands.inBands);
    EXPECT_EQ(inBands.end, end);
}

// With 0 threads, the file size decides. The small picture has a 25th of the pixels of the large
// one, too little to be worth a second thread.
TEST(JpegBands, AreForLargeFilesOfThreadsThatMayShare) {
    const Bytes large = noise(halved, {1600, 1000}, 100);
    EXPECT_EQ(decoded(large, 8, 0).inBands, std::thread::hardware_concurrency() > 1);
    EXPECT_FALSE(decoded(noise(halved, {320, 200}, 20), 8, 0).inBands);
    // From here to the end of the test, this thread counts as one that must not start others, so
    // even the large file is decoded in one go.
    const WorksAlone alone;
    EXPECT_FALSE(decoded(large, 8, 0).inBands);
}

// Other errors in a band only lead back to the usual way, but stopping must reach the caller. The
// stop is requested before reading begins, so the first check already finds it.
TEST(JpegBands, StopWhenTheyAreTold) {
    const InBands fixed(3);
    const Bytes file = noise(halved, {96, 960}, 6);
    std::stop_source stop;
    stop.request_stop();
    MemoryStream stream(file);
    KblLoadRequest request;
    request.request = requestImage;
    const Transfer transfer(Transfer::load, {.stop = stop.get_token()});
    EXPECT_EQ(errorOf([&] { findCodec(jpegFormat)->reader->read(stream, request, transfer); }), KxlError::stopped);
}
} // namespace
