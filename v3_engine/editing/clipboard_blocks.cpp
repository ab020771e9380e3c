/*
 * Copies bytes into and out of movable global memory, the form in which the clipboard holds data.
 */
#include "v3_engine/editing/clipboard_blocks.h"

#include <algorithm>

#include "platform/base/memory_block.h"
#include "platform/objects/clipboard.h"

bool putBlock(UINT format, std::span<const uint8_t> bytes) {
    const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, bytes.size());
    if (!block) return false;
    std::ranges::copy(bytes, BlockLock(block).get());
    if (SetClipboardData(format, block)) return true;
    // The clipboard owns the block only after a success, so it is freed here.
    GlobalFree(block);
    return false;
}

std::optional<std::vector<uint8_t>> getBlock(UINT format) {
    const BlockLock block(static_cast<HGLOBAL>(GetClipboardData(format)));
    if (!block) return std::nullopt;
    // A copy, since the block still belongs to the clipboard.
    return std::vector<uint8_t>(block.get(), block.get() + block.size());
}
