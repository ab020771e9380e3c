// Access to the bitmap of a scanned page, for tests.
#pragma once

#include <vector>

#include "platform/base/memory_block.h"
#include "platform/graphics/gdi.h"

// Copies the block while it is locked, so the caller may free it afterwards.
inline std::vector<uint8_t> bytesOf(HGLOBAL block) {
    const BlockLock lock(block);
    return {lock.get(), lock.get() + lock.size()};
}
// The result refers to the vector's own memory and is valid only while that is unchanged.
inline const BITMAPINFOHEADER& headOf(const std::vector<uint8_t>& page) {
    return *reinterpret_cast<const BITMAPINFOHEADER*>(page.data());
}
inline std::vector<int> pixelsOf(const std::vector<uint8_t>& page) {
    const int depth = headOf(page).biBitCount;
    // Up to 8 bits per pixel, a colour table follows the header: at 8 bits it has 256 entries of 4
    // bytes.
    const size_t head = sizeof(BITMAPINFOHEADER) + (depth > 8 ? 0 : sizeof(RGBQUAD) << depth);
    return {page.begin() + ptrdiff_t(head), page.end()};
}
