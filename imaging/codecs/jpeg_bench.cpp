// Reads and writes a photograph of 12 megapixels and 4 MB with this library, and with direct calls of the JPEG library,
// using the same settings as its command-line programs.
#include <benchmark/benchmark.h>

#include <cstring>
#include <random>
#include <thread>

#include "imaging/codecs/jpeg_bands.h"
#include "imaging/codecs/jpeg_library.h"
#include "imaging/codecs/test_segments.h"
#include "imaging/core/formats.h"
#include "imaging/core/image_store.h"
#include "imaging/core/images.h"
#include "imaging/core/loading.h"
#include "imaging/core/saving.h"
#include "imaging/effects/previews.h"
#include "platform/base/bytes.h"
#include "platform/base/test_folder.h"

namespace {
// The files that the benchmarks read, made once in a temporary folder. The folder must be declared
// first, since the paths are built from it. The file at copy is scratch space: it holds the
// thumbnail during construction and is later overwritten by the encoders.
struct Photograph {
    const TestFolder folder;
    const std::string path = folder.path + "/photo.jpg", copy = folder.path + "/copy.jpg";
    const std::string withThumbnail = folder.path + "/thumbnail.jpg", withRestarts = folder.path + "/restarts.jpg";
    OwnedImage image;

    // A smooth pattern with noise that increases to the right, so that blocks differ like in a photograph.
    Photograph() {
        std::mt19937 random(1);
        const Pixels pixels = newPixels(4000, 3000, 24);
        // One row of values, three per pixel, that is carried on from row to row.
        std::vector<float> cloud(3 * 4000);
        for (int y = 0; y < 3000; ++y)
            for (size_t i = 0; i < cloud.size(); ++i) {
                const float left = i >= 3 ? cloud[i - 3] : cloud[i];
                // At this point cloud[i] is still the value from the row above, while the left one
                // already belongs to this row. The two weights add up to 0.999, just below 1, so
                // the sum can't grow without limit.
                cloud[i] = (cloud[i] + left) * 0.4995f + float(int(random() % 9) - 4) * 0.55f;
                // From nothing at the left edge to about 7 levels at the right: 8 * 11999 / 14000
                // = 6.9.
                const float grain = float(int(random() % 17) - 8) * float(i) / 14000;
                // Clamped before the conversion, as a float outside the range of a byte has no
                // defined result.
                pixels->row(y)[i] = uint8_t(std::clamp(128 + cloud[i] * 6 + grain, 0.f, 255.f));
            }
        image = createImage(pixels);
        KBLSaveImage(image.get(), path.c_str(), jpegFormat, 0, 90, nullptr);
        // Reads the file just saved, so the order matters. The small picture then goes through the
        // copy into an Exif segment, 0xE1, of the same photograph.
        const OwnedImage small(KBLLoadImagePreviewOffset(nullptr, path.c_str(), 0, 160, 120, nullptr));
        KBLSaveImage(small.get(), copy.c_str(), jpegFormat, 0, 80, nullptr);
        const Bytes exif = exifWith(*readFile(copy));
        const Bytes file = withSegments(*readFile(path), {segment(0xE1, asText(exif))});
        // Without this file, the benchmark of thumbnails would measure nothing useful, so the
        // program ends.
        if (!File::open(withThumbnail, FileMode::create)->write(asText(file))) std::abort();
        writePlainly(withRestarts, 1);
    }

    // Like cjpeg -restart.
    void writePlainly(const std::string& to, int restartRows) const {
        const ReadLock reading(image.get());
        std::FILE* file = std::fopen(to.c_str(), "wb");
        jpeg_compress_struct info;
        jpeg_error_mgr errors;
        // The library reports errors through this table, even while the structure is being
        // created, so it must be set first.
        info.err = jpeg_std_error(&errors);
        jpeg_create_compress(&info);
        jpeg_stdio_dest(&info, file);
        info.image_width = 4000;
        info.image_height = 3000;
        info.input_components = 3;
        // The rows are stored as blue, green, red and can be passed without a copy. The defaults
        // depend on this value, so it comes before them.
        info.in_color_space = JCS_EXT_BGR;
        jpeg_set_defaults(&info);
        jpeg_set_quality(&info, 90, TRUE);
        // Counted in rows of blocks: 1 puts a marker after each row, 0 writes none.
        info.restart_in_rows = restartRows;
        jpeg_start_compress(&info, TRUE);
        while (info.next_scanline < info.image_height) {
            // The library's type isn't const, but an encoder only reads the rows.
            JSAMPROW rows[] = {const_cast<JSAMPROW>(reading.pixels().row(int(info.next_scanline)))};
            jpeg_write_scanlines(&info, rows, 1);
        }
        jpeg_finish_compress(&info);
        jpeg_destroy_compress(&info);
        std::fclose(file);
    }
};
// Built at the first call and shared by all benchmarks. If several threads call at once, the
// language lets one build it while the others wait.
const Photograph& photograph() {
    static const Photograph one;
    return one;
}

void decodeHere(benchmark::State& state) {
    // Fetched before the loop, so that making the files isn't measured.
    const std::string& path = photograph().path;
    for (auto _ : state)
        KBLDeleteImage(KBLLoadImage(nullptr, path.c_str(), nullptr));
    state.counters["MB"] = double(File::open(path)->size().valueOr(0)) / 1e6;
}
BENCHMARK(decodeHere)->Name("decode, limit 1.1")->Unit(benchmark::kMillisecond);

// The rows overwrite one another in a single buffer, so this is the time of the library alone,
// without memory for a picture. The scale must be set between reading the header and starting.
void decodePlainly(const std::string& path, int scale) {
    std::FILE* file = std::fopen(path.c_str(), "rb");
    jpeg_decompress_struct info;
    jpeg_error_mgr errors;
    info.err = jpeg_std_error(&errors);
    jpeg_create_decompress(&info);
    jpeg_stdio_src(&info, file);
    jpeg_read_header(&info, TRUE);
    info.scale_num = 1;
    info.scale_denom = unsigned(scale);
    info.dct_method = JDCT_FLOAT;
    info.do_fancy_upsampling = FALSE;
    jpeg_start_decompress(&info);
    // Three bytes per pixel are enough, since the photograph is in colour and isn't CMYK.
    std::vector<uint8_t> row(size_t(info.output_width) * 3);
    JSAMPROW rows[] = {row.data()};
    while (info.output_scanline < info.output_height)
        jpeg_read_scanlines(&info, rows, 1);
    jpeg_finish_decompress(&info);
    jpeg_destroy_decompress(&info);
    std::fclose(file);
}

void decodeRival(benchmark::State& state) {
    // Makes the files before the time is taken.
    photograph();
    for (auto _ : state)
        decodePlainly(photograph().path, int(state.range(0)));
}
BENCHMARK(decodeRival)->Name("decode, as djpeg, scale 1 over")->Arg(1)->Arg(8)->Unit(benchmark::kMillisecond);

// What the viewer does when it opens a photograph. The first argument is the scale.
void reduce(benchmark::State& state) {
    // The size asked for is exactly that of the scale, for example 500 x 375 for 1/8.
    const int width = 4000 / int(state.range(0)), height = 3000 / int(state.range(0));
    fixBands(int(state.range(1)));
    for (auto _ : state)
        KBLDeleteImage(KblLoadImageAtLeast(photograph().withRestarts.c_str(), width, height));
    // The setting is global and would otherwise apply to the benchmarks that follow.
    fixBands(0);
}
void reduceRival(benchmark::State& state) {
    for (auto _ : state)
        decodePlainly(photograph().withRestarts, int(state.range(0)));
}
// Elapsed time is what counts here, because the processor time of the calling thread leaves out
// the work of the others. The second argument, 0, lets the file size and the cores decide.
BENCHMARK(reduce)
    ->Name("with restart markers, limit 1/3 on 8 cores, scale 1 over")
    ->ArgsProduct({{1, 2, 4, 8}, {0}})
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
// The same work on one thread, to show what the bands gain.
BENCHMARK(reduce)
    ->Name("with restart markers, in one go, scale 1 over")
    ->ArgsProduct({{1, 2, 4, 8}, {1}})
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
// Doubling from 1 to 8 gives the same four scales as above.
BENCHMARK(reduceRival)
    ->Name("with restart markers, as djpeg, scale 1 over")
    ->RangeMultiplier(2)
    ->Range(1, 8)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

void preview(benchmark::State& state) {
    // The argument chooses the file. The thumbnail has 160 x 120 pixels, more than the 92 x 69
    // asked for, so it can serve as the source.
    const std::string& path = state.range(0) ? photograph().withThumbnail : photograph().path;
    for (auto _ : state)
        KBLDeleteImage(KBLLoadImagePreviewOffset(nullptr, path.c_str(), 0, 92, 69, nullptr));
}
BENCHMARK(preview)->Name("preview of 92 x 69, limit 1.1 of scale 1/8")->Arg(0)->Unit(benchmark::kMillisecond);
BENCHMARK(preview)->Name("preview from the thumbnail, limit 1/20")->Arg(1)->Unit(benchmark::kMillisecond);
// Each of the 8 threads loads previews of its own, which shows whether they hinder one another.
BENCHMARK(preview)->Name("previews on 8 threads")->Arg(0)->Threads(8)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(decodeRival)
    ->Name("as djpeg on 8 threads, scale 1 over")
    ->Arg(8)
    ->Threads(8)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

void encodeHere(benchmark::State& state) {
    // The quality is the same as in writePlainly, so that both encoders have comparable work.
    const tagKxlFormatInfo settings{.format = jpegFormat, .quality = 90};
    for (auto _ : state)
        KblSaveImageToFile(photograph().copy.c_str(), photograph().image.get(), &settings, nullptr, nullptr, nullptr);
}
BENCHMARK(encodeHere)->Name("encode into a file, limit 1.1")->Unit(benchmark::kMillisecond);

void encodeRival(benchmark::State& state) {
    // No restart markers, and the same target file as above.
    for (auto _ : state)
        photograph().writePlainly(photograph().copy, 0);
}
BENCHMARK(encodeRival)->Name("encode, as cjpeg")->Unit(benchmark::kMillisecond);
} // namespace
