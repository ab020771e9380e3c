#include "imaging/codecs/jpeg_bands.h"

#include <atomic>
#include <cstring>
#include <mutex>
#include <numeric>
#include <thread>
#include <vector>

#include "imaging/codecs/jpeg_rows.h"
#include "platform/base/parallel.h"

namespace {
// Compressed bytes that a thread should decode at least, about 2 to 3 ms of work.
constexpr size_t worthThread = 1 << 18;
std::atomic<int> fixed = 0;

int threadsWorth(ByteStream& file) {
    if (fixed > 0) return fixed;
    return WorksAlone::isOn() || !file.isForAllThreads() ? 1 : threadsFor(file.size(), worthThread);
}

// Bands must begin at a row of blocks and at a restart interval. This is the smallest possible size.
struct Grid {
    int64_t intervals;     // of the whole picture
    int64_t bandIntervals; // of one band
    int bandHeight;        // in rows of the decoded picture

    explicit Grid(const jpeg_decompress_struct& info) {
        const int64_t interval = info.restart_interval, across = info.MCUs_per_row;
        const int64_t all = across * info.MCU_rows_in_scan, band = std::lcm(across, interval);
        intervals = (all + interval - 1) / interval;
        bandIntervals = band / interval;
        bandHeight = int(std::min<int64_t>(band / across, info.total_iMCU_rows)) * info.max_v_samp_factor *
                     info.min_DCT_scaled_size;
    }
};

class Markers {
public:
    Markers(ByteStream& file, uint64_t from)
        : file(file) {
        file.seek(from);
    }
    // Returns the code of the next marker in compressed data, or -1 at the end of the file.
    int next() {
        for (;;) {
            const void* found = std::memchr(at, 0xFF, size_t(end - at));
            at = found ? static_cast<const uint8_t*>(found) : end;
            if (end - at < 2 && !fill()) return -1;
            if (*at != 0xFF) continue;
            at += 2;
            if (at[-1] != 0) return at[-1];
        }
    }
    uint64_t position() const { return file.position() - uint64_t(end - at); } // after the marker

private:
    bool fill() {
        const size_t kept = size_t(end - at);
        if (kept) buffer[0] = *at;
        at = buffer.data();
        end = at + kept + file.read(buffer.data() + kept, buffer.size() - kept);
        return end - at >= 2;
    }

    ByteStream& file;
    std::vector<uint8_t> buffer = std::vector<uint8_t>(64 << 10);
    const uint8_t *at = buffer.data(), *end = at;
};

// Returns the positions at which the bands begin, and the end of the picture. Empty if the markers aren't in the
// expected order.
std::vector<uint64_t> bandsOf(ByteStream& file, uint64_t from, const Grid& grid, const Transfer& transfer) {
    std::vector<uint64_t> begins{from};
    Markers markers(file, from);
    for (int64_t i = 1; i < grid.intervals; ++i) {
        if (markers.next() != JPEG_RST0 + (i - 1) % 8) return {};
        if (i % grid.bandIntervals == 0) begins.push_back(markers.position());
        transfer.check(); // reading may take long on slow drives
    }
    if (markers.next() != JPEG_EOI) return {};
    begins.push_back(markers.position());
    return begins;
}

struct SharedFile {
    ByteStream& stream;
    const uint64_t size, headEnd;
    std::mutex mutex;

    size_t read(uint64_t position, uint64_t end, void* to, size_t count) {
        if (position >= end) return 0;
        const std::lock_guard guard(mutex);
        stream.seek(position);
        return stream.read(to, size_t(std::min<uint64_t>(count, end - position)));
    }
};

// Presents the file to a decoder as if it contained only this band, including the marker after it.
class BandStream final : public ByteStream {
public:
    BandStream(SharedFile& file, uint64_t begin, uint64_t end)
        : file(file)
        , begin(begin)
        , end(end) {}

private:
    size_t readAt(uint64_t position, void* to, size_t count) override {
        const size_t head = file.read(position, file.headEnd, to, count);
        const uint64_t inBand = std::max(position, file.headEnd) - file.headEnd;
        return head +
               (head < count ? file.read(begin + inBand, end, static_cast<uint8_t*>(to) + head, count - head) : 0);
    }
    void writeAt(uint64_t, const void*, size_t) override { throw KxlError::write; }
    uint64_t length() override { return file.size; } // the decoder compares it with the size of the picture

    SharedFile& file;
    const uint64_t begin, end;
};

// The markers have been checked before. Since a band can begin with any of them, the decoder must accept all numbers.
boolean passRestart(j_decompress_ptr info, int wanted) {
    if (info->unread_marker < JPEG_RST0 || info->unread_marker > JPEG_RST0 + 7)
        return jpeg_resync_to_restart(info, wanted);
    info->unread_marker = 0;
    return TRUE;
}

// Returns false if the decoder has issued any warning.
bool decodeBand(ByteStream& band, unsigned scale, PixelMemory& pixels, int top, int bottom, const Transfer& transfer) {
    JpegDecoder jpeg(band, transfer);
    jpeg.info.src->resync_to_restart = passRestart;
    jpeg.readHeader();
    const long warnings = jpeg.errors.num_warnings;
    setOutput(jpeg.info, scale);
    jpeg.errors.run([&] { jpeg_start_decompress(&jpeg.info); });
    decodeRows(jpeg, pixels, top, bottom);
    return jpeg.errors.num_warnings == warnings;
}

bool decodeAll(SharedFile& file, const std::vector<uint64_t>& begins, int bandHeight, int threads, unsigned scale,
               PixelMemory& pixels, const Transfer& transfer) {
    const std::thread::id caller = std::this_thread::get_id();
    std::atomic<bool> isWhole = true;
    std::atomic<int> rows = 0;
    inParallel(int(begins.size()) - 1, threads, [&](int from, int to) {
        if (!isWhole) return;
        const int top = from * bandHeight, bottom = std::min(to * bandHeight, pixels.height);
        const KxlError error = errorOf([&] {
            BandStream band(file, begins[size_t(from)], begins[size_t(to)]);
            if (!decodeBand(band, scale, pixels, top, bottom, transfer)) isWhole = false;
        });
        if (error == KxlError::stopped) throw error;
        if (error != KxlError::none) isWhole = false;
        rows += bottom - top;
        if (std::this_thread::get_id() == caller) transfer.report(rows, pixels.height);
    });
    return isWhole;
}
} // namespace

void fixBands(int threads) { fixed = threads; }

bool decodeInBands(JpegDecoder& jpeg, PixelMemory& pixels, const Transfer& transfer) {
    jpeg_decompress_struct& info = jpeg.info;
    if (info.restart_interval == 0 || info.arith_code || jpeg_has_multiple_scans(&info)) return false;
    if (info.comps_in_scan == 1 && info.max_v_samp_factor > 1) return false; // the last row may have fewer blocks
    ByteStream& stream = jpeg.stream();
    const int threads = threadsWorth(stream);
    const Grid grid(info);
    if (threads < 2 || grid.bandIntervals >= grid.intervals) return false;

    const uint64_t before = stream.position();
    SharedFile file{stream, stream.size(), jpeg.position(), {}};
    const std::vector<uint64_t> begins = bandsOf(stream, file.headEnd, grid, transfer);
    const bool done =
        !begins.empty() && decodeAll(file, begins, grid.bandHeight, threads, info.scale_denom, pixels, transfer);
    stream.seek(done ? begins.back() : before);
    return done;
}
