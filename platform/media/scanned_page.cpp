/*
 * Builds one top-down bitmap from the frames of a scanned page. begin() checks a frame and, for
 * the first one, fixes the layout and allocates memory; add() collects bytes of arbitrary portions
 * into rows, which addRow() converts and stores. Separate red, green and blue frames run over the
 * same rows, each filling its own byte of the pixels. take() writes the header and palette last,
 * when the number of rows is known, and hands the block to the caller.
 */
#include "platform/media/scanned_page.h"

#include <algorithm>
#include <cerrno>

#include "platform/base/memory_block.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/pixels.h"

namespace {
constexpr int longestSide = 1 << 18;
constexpr size_t largestPage = size_t(1) << 31;
constexpr int rowsAtATime = 512; // allocated at once if the height isn't known

const Error unknownForm{EINVAL, "the scanner sends pictures in a form that isn't known here"};
const Error noMemory{ENOMEM, "there isn't enough memory for the page"};

// A single red, green or blue frame also gives 24 bits, since it fills one third of a colour
// bitmap. Grey of 16 bits is reduced to 8.
int depthOf(const ScanFrame& frame) {
    if (frame.samples != ScanFrame::Grey) return 24;
    return frame.bits == 1 ? 1 : 8;
}
int samplesIn(const ScanFrame& frame) { return frame.samples == ScanFrame::Colours ? 3 : 1; }
} // namespace

ScannedPage::~ScannedPage() { GlobalFree(block); }

Result<void> ScannedPage::begin(const ScanFrame& next, int resolution) {
    const bool isFirst = !block;
    // Rounded up to whole bytes: 9 pixels of 1 bit need 2. A negative width counts as 0 here,
    // since as a size_t it would be huge; it is refused below.
    const size_t needed = (size_t(std::max(next.width, 0)) * size_t(samplesIn(next) * next.bits) + 7) / 8;
    const bool isKnown = next.bits == 8 || next.bits == 16 || (next.bits == 1 && next.samples == ScanFrame::Grey);
    // Checked before anything is changed, so a refused frame leaves the page as it was. A negative
    // height passes and means unknown.
    if (!isKnown || next.width < 1 || next.width > longestSide || next.height == 0 || next.height > longestSide ||
        next.rowBytes < needed || next.rowBytes > largestPage || (!isFirst && next.width != frame.width))
        return unknownForm;
    frame = next;
    // Every frame starts again at the top, so a later pass lands on the pixels of the earlier
    // ones.
    row = 0;
    pending.clear();
    pending.reserve(frame.rowBytes);
    if (!isFirst) return {};
    dpi = resolution;
    depth = depthOf(frame);
    rowBytes = rowBytesFor(frame.width, depth);
    // The palette has 2 colours for 1 bit and 256 for 8 bits; 24 bits need none.
    headBytes = sizeof(BITMAPINFOHEADER) + (depth > 8 ? 0 : sizeof(RGBQUAD) << depth);
    return makeRoom(frame.height > 0 ? frame.height : rowsAtATime);
}

Result<void> ScannedPage::makeRoom(int wanted) {
    if (wanted <= rows) return {};
    const size_t size = headBytes + rowBytes * size_t(wanted);
    if (size > largestPage) return noMemory;
    // GHND clears new memory, so padding and rows that never arrive are zero. If growing fails,
    // the old block stays valid and owned by the page.
    const HGLOBAL larger = block ? GlobalReAlloc(block, size, GHND) : GlobalAlloc(GHND, size);
    if (!larger) return noMemory;
    block = larger;
    rows = wanted;
    return {};
}

// Portions needn't match rows: with rows of 4 bytes, a portion of 3 waits in pending, and the next
// one first supplies the missing byte. begin() must have succeeded before.
Result<void> ScannedPage::add(const uint8_t* bytes, size_t count) {
    while (count > 0) {
        const size_t part = std::min(count, frame.rowBytes - pending.size());
        pending.insert(pending.end(), bytes, bytes + part);
        bytes += part;
        count -= part;
        if (pending.size() < frame.rowBytes) break;
        if (auto added = addRow(); !added) return added;
        pending.clear();
    }
    return {};
}

Result<void> ScannedPage::addRow() {
    if (frame.height > 0 && row >= frame.height) return {}; // more rows than announced are ignored
    if (row >= rows)
        if (auto made = makeRoom(rows * 2); !made) return made;
    // Locked only after makeRoom(), which may move the block.
    const BlockLock lock(block);
    uint8_t* to = lock.get() + headBytes + rowBytes * size_t(row++);
    if (depth == 1) {
        // The two row lengths may differ, since the scanner and the bitmap pad their rows
        // differently.
        std::copy_n(pending.data(), std::min(rowBytes, pending.size()), to);
        return {};
    }
    // Samples of 16 bits have the byte order of the machine: the upper half is the second byte.
    const size_t step = size_t(frame.bits / 8);
    // Offset 0 for 8 bits and 1 for 16 bits, so that each step reads the upper byte.
    const uint8_t* from = pending.data() + step - 1;
    if (frame.samples == ScanFrame::Colours) {
        for (int x = 0; x < frame.width; ++x, to += 3, from += 3 * step) {
            // The scanner sends red, green, blue; bitmaps store blue first.
            to[2] = from[0];
            to[1] = from[step];
            to[0] = from[2 * step];
        }
        return {};
    }
    const size_t across = size_t(depth / 8);
    // Gives offset 0 for blue, 1 for green and 2 for red. The other two bytes of each pixel stay
    // untouched, so the passes may come in any sequence.
    if (frame.samples != ScanFrame::Grey) to += ScanFrame::Blue - frame.samples;
    for (int x = 0; x < frame.width; ++x, to += across, from += step)
        *to = *from;
    return {};
}

Result<HGLOBAL> ScannedPage::take() {
    if (!block || row == 0) return Error{EIO, "the scanner has sent no picture"};
    {
        constexpr double inchesPerMetre = 1000 / 25.4;
        // Rounded to the nearest: 300 dpi are 11811.02 dots per metre, stored as 11811.
        const auto dotsPerMetre = LONG(dpi * inchesPerMetre + 0.5);
        const BlockLock lock(block);
        *reinterpret_cast<BITMAPINFOHEADER*>(lock.get()) = {.biWidth = frame.width,
                                                            .biHeight = -row,
                                                            .biBitCount = WORD(depth),
                                                            .biXPelsPerMeter = dotsPerMetre,
                                                            .biYPelsPerMeter = dotsPerMetre};
        auto* colors = reinterpret_cast<RGBQUAD*>(lock.get() + sizeof(BITMAPINFOHEADER));
        const int count = depth > 8 ? 0 : 1 << depth;
        for (int i = 0; i < count; ++i) {
            // With 1 bit, 0 is white and 1 is black, as scanners send it; with 8 bits, each index
            // is its own grey.
            const int grey = depth == 1 ? 255 * !i : i;
            colors[i] = {BYTE(grey), BYTE(grey), BYTE(grey), 0};
        }
    }
    // Gives back unused rows. If that fails, the larger block is still valid and is returned
    // instead.
    if (const HGLOBAL smaller = GlobalReAlloc(block, headBytes + rowBytes * size_t(row), GHND)) block = smaller;
    // With no rows and no block, the next begin() starts a new page.
    rows = 0;
    return std::exchange(block, nullptr);
}
