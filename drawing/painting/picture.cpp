/*
 * Decodes pictures for display at about the needed resolution and keeps the latest results in one
 * cache shared by the whole process. A request for pixels looks there first, then reads the stored
 * file, halves the result while it stays large enough, and caches it. Each picture has its own
 * mutex for decoding, taken before the lock of the cache. Drawing offers a photograph to a printer
 * as a file and falls back to pixels. Decoding ahead only fills the cache, so that later drawing
 * finds its pixels there.
 */
#include "drawing/painting/picture.h"

#include <cmath>
#include <list>
#include <optional>
#include <ranges>
#include <unordered_map>

#include "common/drawing/mapper.h"
#include "imaging/core/image_sources.h"
#include "platform/base/memory_use.h"
#include "platform/base/numbers.h"
#include "platform/base/parallel.h"

namespace {
using Decoded = std::shared_ptr<const KblStoredPicture>;

size_t bytesOf(const KblStoredPicture& picture) {
    return (picture.colors ? picture.colors->byteCount() : 0) + (picture.opacity ? picture.opacity->byteCount() : 0);
}

// True if another halving would fall below the request. For 300 x 200, a picture of 1000 x 800
// isn't there yet, since 500 x 400 is still enough; at 500 x 400 it is, since 250 < 300. Pictures
// without colours count as done, which also ends the halving loop in pixels().
bool isNeededSize(const KblStoredPicture& picture, SIZE atLeast) {
    if (!picture.colors) return true;
    const int width = picture.colors->width, height = picture.colors->height;
    return width / 2 < atLeast.cx || height / 2 < atLeast.cy || width < 2 || height < 2;
}
bool isLargeEnough(const KblStoredPicture& picture, SIZE atLeast) {
    return picture.colors && picture.colors->width >= atLeast.cx && picture.colors->height >= atLeast.cy;
}

// A cache of the latest displayed pictures, since large documents have more of them than fit into memory.
class Shown {
public:
    struct Entry {
        const Picture* owner;
        Decoded picture;
        // Set if the file had no larger size to offer. Such an entry answers requests of any size,
        // so the file isn't read again in vain.
        bool isWhole;
    };

    // Returns a picture with at least this size, if possible the smallest.
    std::optional<Entry> find(const Picture* owner, SIZE atLeast) {
        const std::lock_guard guard(lock);
        auto best = entries.end();
        const auto [first, last] = byOwner.equal_range(owner);
        for (const Place& entry : std::ranges::subrange(first, last) | std::views::values) {
            if (!(entry->isWhole || isLargeEnough(*entry->picture, atLeast))) continue;
            if (best == entries.end() || bytesOf(*entry->picture) < bytesOf(*best->picture)) best = entry;
        }
        if (best == entries.end()) return {};
        // Moving the node to the front marks it as the latest. Splicing keeps iterators valid, so
        // byOwner needs no update.
        entries.splice(entries.begin(), entries, best);
        return *best;
    }
    void add(Entry entry) {
        const std::lock_guard guard(lock);
        // The entry is built in a list of its own: if emplace() throws, `entries` and `bytes` are
        // unchanged. The iterator stays valid when the node moves over.
        std::list<Entry> added;
        added.push_front(std::move(entry));
        byOwner.emplace(added.front().owner, added.begin());
        entries.splice(entries.begin(), added);
        bytes += bytesOf(*entries.front().picture);
        // The newest entry stays even if it alone exceeds the limit. Dropping an entry releases
        // only the cache's share; callers keep their pixels through their own pointers.
        while (bytes > most && entries.size() > 1) {
            const Place oldest = std::prev(entries.end());
            // The index entry must go first, as finding it needs the owner from the list node. One
            // owner may have several sizes, hence the search for this very node.
            const auto [first, last] = byOwner.equal_range(oldest->owner);
            byOwner.erase(std::find_if(first, last, [&](const auto& known) { return known.second == oldest; }));
            remove(oldest);
        }
    }
    void forget(const Picture* owner) {
        const std::lock_guard guard(lock);
        const auto [first, last] = byOwner.equal_range(owner);
        for (const Place& entry : std::ranges::subrange(first, last) | std::views::values)
            remove(entry);
        byOwner.erase(first, last);
    }

    // Enough for a contact sheet or for a page of an album. For smooth edges pictures are needed at four times the
    // visible size, and decoding them again at each zoom would take a second.
    const size_t most = std::max<size_t>(160 << 20, machineMemory() / 16);

private:
    using Place = std::list<Entry>::iterator;
    void remove(Place entry) {
        bytes -= bytesOf(*entry->picture);
        entries.erase(entry);
    }

    std::mutex lock;
    std::list<Entry> entries; // the latest displayed one is the first
    // For fast access, as a page may have thousands of pictures.
    std::unordered_multimap<const Picture*, Place> byOwner;
    // The sum of bytesOf() over all entries; like both containers, changed only under the lock.
    size_t bytes = 0;
};
Shown& shown() {
    // Never deleted, so pictures destroyed while the program exits can still call forget().
    static auto* pictures = new Shown;
    return *pictures;
}

// Reduces to half the size: each pixel is the average of four.
Pixels halved(const Pixels& source) {
    // A picture without opacity stays without it.
    if (!source) return {};
    const int channels = source->bitsPerPixel / 8;
    // An odd last column or row is dropped: 5 pixels become 2. Callers halve only if both sides
    // have at least 2 pixels, so the result is never empty.
    Pixels half = createPixels({source->width / 2, source->height / 2, source->bitsPerPixel});
    if (!half) throw std::bad_alloc();
    for (int y = 0; y < half->height; ++y) {
        const uint8_t *upper = source->row(2 * y), *lower = source->row(2 * y + 1);
        uint8_t* out = half->row(y);
        // The inner loop advances by one pixel and the loop header by another, so each step skips
        // two source pixels. Adding 2 rounds to nearest: 1, 2, 2, 2 give 9 / 4 = 2.
        for (int x = 0; x < half->width; ++x, upper += channels, lower += channels)
            for (int c = 0; c < channels; ++c, ++upper, ++lower)
                *out++ = uint8_t((upper[0] + upper[channels] + lower[0] + lower[channels] + 2) / 4);
    }
    return half;
}
} // namespace

Picture::Picture(std::vector<uint8_t> file)
    : stored(std::move(file)) {}

// The cache is keyed by address. Without this, a new picture at the same address would be shown
// with the old pixels.
Picture::~Picture() { shown().forget(this); }

std::optional<StoredPhotograph> Picture::photograph() const {
    auto found = photographWithoutFile();
    if (found) found->file = stored.get();
    return found;
}

std::optional<StoredPhotograph> Picture::photographWithoutFile() const {
    // The mutex isn't recursive, so pixels() and this method mustn't call each other while holding
    // it.
    const std::lock_guard guard(decoding);
    if (!std::exchange(isExamined, true)) form = KblFindPhotograph(*stored.get());
    return form ? std::optional(StoredPhotograph{nullptr, *form}) : std::nullopt;
}

SIZE Picture::proportions() const {
    constexpr SIZE enough = {200, 200};
    if (const auto found = photographWithoutFile()) return found->uprightSize();
    const auto decoded = pixels(enough);
    return decoded->colors ? SIZE{decoded->colors->width, decoded->colors->height} : SIZE();
}

std::shared_ptr<const KblStoredPicture> Picture::pixels(SIZE atLeast) const {
    const std::lock_guard guard(decoding);
    const auto known = shown().find(this, atLeast);
    if (known && isNeededSize(*known->picture, atLeast)) return known->picture;
    KblStoredPicture picture = known ? *known->picture : KblReadStoredPicture(*stored.get(), atLeast);
    // Must be determined before halving. A picture that falls short of the request is never
    // halved, so an entry marked as whole has the full available size. An undecodable picture is
    // marked too and isn't tried again.
    const bool isWhole = !isLargeEnough(picture, atLeast); // a larger size isn't available
    // Caches the larger picture too, as the next request may need a slightly larger size.
    constexpr size_t small = 4 << 20;
    if (!known && !isNeededSize(picture, atLeast) && bytesOf(picture) < small)
        shown().add({this, std::make_shared<const KblStoredPicture>(picture), false});
    while (!isNeededSize(picture, atLeast))
        picture = {halved(picture.colors), halved(picture.opacity)};
    const auto result = std::make_shared<const KblStoredPicture>(std::move(picture));
    shown().add({this, result, isWhole});
    return result;
}

// Reduces only while both sides keep 1600 pixels: 4000 x 4000 becomes 2000 x 2000, but 8000 x 2000
// stays, since 1000 would be too low.
OwnedImage imageForFill(const Picture& picture) {
    constexpr SIZE enough = {1600, 1600};
    const auto pixels = picture.pixels(enough);
    return pixels->colors ? OwnedImage(KBLCreateImageAttach(bitmapFromPixels(pixels->colors))) : OwnedImage();
}

namespace {
// The size in visible pixels.
SIZE sizeOn(IVnxDrawContext& context, std::span<const POINT, 4> frame) {
    Holder<IVnxMapper> mapper;
    context.GetMapper(mapper.out());
    tagFPOINT corners[4];
    mapper->TransformPointsToFloat(frame.data(), corners, 4);
    // Corners 1 and 3 are the neighbours of corner 0, so these distances are width and height even
    // in a rotated frame. Rounding up avoids asking for too few pixels.
    const auto length = [&](int corner) {
        return cut(std::ceil(printedScale(context) * std::hypot(double(corners[corner].x) - corners[0].x,
                                                                double(corners[corner].y) - corners[0].y)));
    };
    return {length(1), length(3)};
}

HRESULT drawLaid(IVnxDrawContext& context, LaidPicture& drawn, SIZE size, std::span<const POINT, 4> corners,
                 const POINT* offset, const FitPicture& fit) {
    drawn.part = {0, 0, float(size.cx), float(size.cy)};
    std::ranges::copy(corners, drawn.corners);
    // Runs after the defaults are set, so that it can replace them.
    if (fit) fit(drawn);
    return context.DrawPicture(&drawn, offset);
}
} // namespace

HRESULT DrawStoredPicture(IVnxDrawContext& context, const Picture& picture, std::span<const POINT, 4> corners,
                          const POINT* offset, const FitPicture& fit) {
    DrawDevice device;
    context.GetDeviceType(&device);
    LaidPicture drawn;
    const auto photograph =
        device.outputKind() == DrawDevice::onPrinter ? picture.photograph() : std::optional<StoredPhotograph>();
    drawn.photograph = photograph ? &*photograph : nullptr;
    // If this fails, `fit` is called a second time below, with the size of the pixels instead of
    // the photograph's. It must therefore work from the part it receives.
    if (drawn.photograph && // sent as a file, without decoding
        drawLaid(context, drawn, drawn.photograph->uprightSize(), corners, offset, fit) == S_OK)
        return S_OK;
    const auto pixels = picture.pixels(sizeOn(context, corners));
    if (!pixels->colors) return S_FALSE;
    // Assigning a new value also clears the photograph and any changes by `fit`. The raw pointers
    // stay valid because `pixels` holds the picture until drawing ends, even if the cache drops
    // it.
    drawn = {.colors = pixels->colors.get(), .opacity = pixels->opacity.get()};
    return drawLaid(context, drawn, {pixels->colors->width, pixels->colors->height}, corners, offset, fit);
}

bool PhotographsAhead::add(IVnxDrawContext& context, const Picture& picture, std::span<const POINT, 4> corners) {
    const auto photograph = picture.photographWithoutFile();
    if (!photograph || std::ranges::find(needed, &picture, &Needed::picture) != needed.end()) return true;
    DrawDevice device;
    context.GetDeviceType(&device);
    // Asks with a photograph that has no file. If the printer accepts it, nothing needs decoding.
    LaidPicture asked{.photograph = &*photograph};
    if (device.outputKind() == DrawDevice::onPrinter &&
        drawLaid(context, asked, photograph->uprightSize(), corners, nullptr, {}) == S_OK)
        return true;
    const size_t most = 4 * size_t(threadsFor(SIZE_MAX, 1)); // enough work for all cores; nobody can cancel it
    const SIZE size = sizeOn(context, corners);
    constexpr double mostBytes = 3 * 4; // for each pixel: pictures are up to twice as wide and high as needed
    // Each picture may use an equal share of the cache. With 8 threads and a cache of 160 MiB that
    // is 160 / 32 = 5 MiB, or about 436,900 visible pixels: 700 x 600 is added, 700 x 700 is not.
    if (mostBytes * size.cx * size.cy > double(shown().most / most)) return false;
    // Keeps only the address, so the picture must live until decode() is done. The picture that
    // reaches the limit is still added, although false is returned.
    needed.push_back({&picture, size});
    return needed.size() < most;
}

void PhotographsAhead::decode() const {
    inParallel(int(needed.size()), threadsFor(needed.size(), 1), [this](int from, int to) {
        for (const auto& [picture, size] : std::span(needed).subspan(size_t(from), size_t(to - from))) {
            // Running out of memory skips just this picture; the loop continues with the next one.
            try {
                // Many at once need more memory than one. If there wasn't enough, drawing must try it again.
                if (!picture->pixels(size)->colors) shown().forget(picture);
            } catch (const std::bad_alloc&) { // nothing was kept
            }
        }
    });
}
