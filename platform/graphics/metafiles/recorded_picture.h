// Recorded pictures as they are stored.
#pragma once

#include "platform/graphics/metafiles/byte_writer.h"
#include "platform/graphics/metafiles/recorder.h"

// The source's own memory, for photographs that are copied whole and lie there as they are stored. Else nothing.
std::optional<PixelMemory> storedSource(const BlockCopy& block);

// A header with its colours, then the rows.
void writeDibHead(ByteWriter& out, const PixelMemory& pixels);
std::span<const uint8_t> dibRows(const PixelMemory& pixels);
