// Bitmaps as metafiles store them.
#pragma once

#include "platform/graphics/metafiles/byte_writer.h"
#include "platform/graphics/metafiles/recorder.h"

// The source's own memory, without a copy, if a picture is copied as a whole and stored in the required format.
// Otherwise empty.
std::optional<PixelMemory> storedSource(const BlockCopy& block);

// Writes the header and colour table; the rows follow.
void writeDibHead(ByteWriter& out, const PixelMemory& pixels);
std::span<const uint8_t> dibRows(const PixelMemory& pixels);
