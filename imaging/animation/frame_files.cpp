// Loads animations from files and saves them.
#include <algorithm>
#include <mutex>

#include "imaging/animation/frames.h"
#include "imaging/codecs/gif_reader.h"
#include "imaging/codecs/gif_writer.h"
#include "imaging/core/formats.h"
#include "imaging/core/loading.h"
#include "imaging/core/palettes.h"
#include "imaging/core/refusals.h"
#include "imaging/core/saving.h"
#include "imaging/effects/colors/depths.h"
#include "platform/base/replace_file.h"

namespace {
constexpr int gif = 20;

// The animations that are being loaded, by their first frames, and whether KBLBreakLoadImageFrames() was called for
// them.
class RunningLoads {
public:
    // Registers a load for as long as the object lives, so that an exception or an early return in
    // loadFrames() removes it as well. A copy would remove the same load twice, hence no copying.
    class Entry {
    public:
        explicit Entry(HIMAGE first)
            : first(first) {
            std::lock_guard guard(mutex);
            loads.push_back({first, false});
        }
        ~Entry() {
            std::lock_guard guard(mutex);
            loads.erase(find(first));
        }
        Entry(const Entry&) = delete;
        // Asked by the load between frames. The search can't fail, because the entry stays in the
        // list until the destructor runs.
        bool stopped() const {
            std::lock_guard guard(mutex);
            return find(first)->stopped;
        }

    private:
        const HIMAGE first;
    };

    // A handle that isn't in the list, such as that of a finished load, is ignored.
    static void stop(HIMAGE first) {
        std::lock_guard guard(mutex);
        if (const auto load = find(first); load != loads.end()) load->stopped = true;
    }

private:
    struct Load {
        HIMAGE first;
        bool stopped;
    };
    // The caller must hold the mutex for as long as it uses the iterator, since another load may
    // be added or removed and move the elements.
    static std::vector<Load>::iterator find(HIMAGE first) { return std::ranges::find(loads, first, &Load::first); }
    static inline std::mutex mutex;
    static inline std::vector<Load> loads;
};

} // namespace

// Reads the first frame, then links each further one behind the last. There are two ways to stop:
// a progress function that returns 1 discards the load and gives kblCancelled, while
// KBLBreakLoadImageFrames() ends the loop and keeps the frames read so far.
HIMAGE loadFrames(ByteStream& from, KblFrameProgress progress, void* user) {
    GifReader reader(from, true);
    const OwnedImage first = reader.next();
    // Without a first frame there is nothing to return, so only here is damage an error.
    if (!first) throw KxlError::read;
    // The first frame's handle is the key, so a load can be stopped only once that frame exists.
    // The progress function receives this handle.
    const RunningLoads::Entry running(first.get());
    HIMAGE last = first.get();
    for (int i = 0;; ++i) {
        if (progress && progress(first.get(), i, user) == 1) return kblCancelled;
        if (running.stopped()) break;
        OwnedImage frame;
        errorOf([&] { frame = reader.next(); }); // after damage, the frames so far are kept
        if (!frame) break;
        // Taken before the move, which leaves frame empty.
        const HIMAGE handle = frame.get();
        linkFrame(first.get(), last, std::move(frame));
        last = handle;
    }
    reader.finish(first.get());
    WriteLock(first.get())->format = {.format = gif,
                                      .options = 4,
                                      .colorMode = tagKxlFormatInfo::palette,
                                      .flags = tagKxlFormatInfo::animated |
                                               (last != first.get() ? tagKxlFormatInfo::severalFrames : 0u)};
    return shareImage(first.get()).release();
}

namespace {
// A frame to be written. ownColors: its palette differs from the file's.
struct PreparedFrame {
    GifPicture picture;
    int colors;
    bool ownColors;
};

// Reduces a picture of more than 8 bits to 8 bits with a palette of its own, since a GIF frame
// stores palette indices.
Pixels withPalette(const Pixels& pixels) {
    const OwnedImage deep = createImage(pixels);
    const OwnedImage reduced = convertColors(deep.get(), 8, {.dither = Dither::floydSteinberg, .ownPalette = true});
    if (!reduced) throw KxlError::outOfMemory;
    return sharedPixels(ReadLock(reduced.get()));
}

// Collects all frames of the chain with their final palettes before anything is written, because
// the header needs to know how many colors the frames share.
std::vector<PreparedFrame> prepareFrames(HIMAGE first) {
    std::vector<PreparedFrame> frames;
    Pixels common; // the palette of the first frame, which is used for the file
    for (HIMAGE image = first; image;) {
        const ReadLock reading(image);
        if (!reading) throw KxlError::badArgument;
        PreparedFrame frame{.picture = gifPictureOf(reading)};
        if (frame.picture.pixels->bitsPerPixel > 8) frame.picture.pixels = withPalette(frame.picture.pixels);
        const PixelMemory& pixels = *frame.picture.pixels;
        // Set after the reduction, so a first frame in true color provides its new palette.
        if (!common) common = frame.picture.pixels;
        // The transparent index must lie inside the color table even if it is above the used
        // colors: 5 used colors and transparent index 7 give 8.
        frame.colors = std::max(usedColors(pixels), frame.picture.transparentIndex + 1);
        const size_t count = size_t(frame.colors);
        // Only the entries the frame needs are compared. A frame with 4 colors that match the
        // first 4 of the common palette can share it, whatever follows them. The size is checked
        // first to keep the comparison inside the common palette.
        frame.ownColors =
            count > common->colors.size() ||
            !std::equal(pixels.colors.begin(), pixels.colors.begin() + ptrdiff_t(count), common->colors.begin());
        frames.push_back(std::move(frame));
        image = reading->nextFrame.get();
    }
    return frames;
}

// Cancelling is a result and not an error, so that the caller can leave without commit().
enum class Written { all, cancelled };

// Writes the chain in two passes: prepareFrames() settles palettes and color counts, then the same
// chain is walked again for delays, titles and positions. Both walks must meet the same frames, as
// frames[i] and image advance together. first must not be null, because frames[0] is read.
Written writeFrames(ByteStream& to, HIMAGE first, int flags, KblFrameProgress progress, void* user) {
    const std::vector<PreparedFrame> frames = prepareFrames(first);
    // The file's table must serve the frame with the most colors among those that share it; frames
    // with their own colors don't count.
    int colors = 1;
    for (const PreparedFrame& frame : frames)
        if (!frame.ownColors) colors = std::max(colors, frame.colors);
    const PixelMemory& firstFrame = *frames[0].picture.pixels;
    const ReadLock original(first);
    const AnimFrameExtra whole = original->animInfo ? *original->animInfo : AnimFrameExtra();
    // An image without a screen size uses the size of its first frame, separately for width and
    // height.
    const SIZE screen{whole.screenWidth ? whole.screenWidth : firstFrame.width,
                      whole.screenHeight ? whole.screenHeight : firstFrame.height};
    const std::vector<RGBQUAD>& palette = firstFrame.colors;
    // The background index is the entry nearest to white.
    GifWriter writer(to, screen, palette, colorTableBits(colors), int(nearestColor(palette, {255, 255, 255, 0})),
                     whole.loopCount);

    const Transfer transfer(Transfer::save);
    std::string titles;
    HIMAGE image = first;
    for (size_t i = 0; i < frames.size(); ++i) {
        const ReadLock source(image);
        const AnimFrameExtra extra = source->animInfo ? *source->animInfo : AnimFrameExtra();
        writer.put({.pixels = *frames[i].picture.pixels,
                    .extra = extra,
                    .transparentIndex = frames[i].picture.transparentIndex,
                    .interlaced = (flags & 0x80) != 0,
                    .ownColors = frames[i].ownColors,
                    .codeBits = flags & 0x400 ? colorTableBits(frames[i].colors) : 0},
                   GifWriter::animated, transfer);
        // Each title is followed by a separator, even an empty one, so that titles keep their
        // places: "a", "" and "b" give "a||b|".
        titles += extra.frameTitle + "|";
        // Called after the frame has been written, with numbers from 0.
        if (progress && progress(image, int(i), user) == 1) return Written::cancelled;
        image = source->nextFrame.get();
    }
    writer.finish(titles, whole.animationText);
    to.settle();
    return Written::all;
}
} // namespace

// Only GIF files are read frame by frame; other formats go to the loader for single images.
HIMAGE KBLLoadImageFramesOffset(const char* path, int64_t offset, KblFrameProgress progress, void* user) {
    return kxlExported([&]() -> HIMAGE {
        if (!path) return 0;
        if (KBLGetFormatFileOffset(path, offset) != gif) return KBLLoadImageOffset(nullptr, path, offset, nullptr);
        FileStream stream(path, uint64_t(offset));
        return loadFrames(stream, progress, user);
    });
}

// The result 1 says only that the handle is between 1 and 0x7FFF, not that such a load was found.
int KBLBreakLoadImageFrames(HIMAGE first) {
    if (first == 0 || first > 0x7FFF) return 0;
    RunningLoads::stop(first);
    return 1;
}

// Writes all frames as a GIF file if that format is asked for or the flag 0x200 is set; otherwise
// only the given image is saved. Returns 1 when done, 0 without a path or image and -1 when
// cancelled.
int KBLSaveImageFrames(HIMAGE image, const char* path, int format, int flags, int quality, KblFrameProgress progress,
                       void* user) {
    constexpr int allFrames = 0x200;
    if (format != gif && !(flags & allFrames)) return KBLSaveImage(image, path, format, flags, quality, nullptr);
    return kxlExported([&] {
        if (!path || !image) return 0;
        Result<ReplaceFile> target = ReplaceFile::open(path);
        if (!target) throwRefused(KxlError::cannotOpen, target.error());
        FileStream stream(target->readableFile());
        // A cancelled save leaves before commit(), so the partly written content isn't committed.
        if (writeFrames(stream, image, flags, progress, user) == Written::cancelled) return -1;
        const FileAccess access(FileAccess::write);
        if (!isDone(target->commit())) throw KxlError::write;
        return 1;
    });
}
