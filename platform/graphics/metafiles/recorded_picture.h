// Recorded pictures as they are stored.
#pragma once

#include "platform/graphics/metafiles/byte_writer.h"
#include "platform/graphics/metafiles/recorder.h"

// A header with its colours, then the rows.
void writeDibHead(ByteWriter& out, const PixelMemory& pixels);
std::span<const uint8_t> dibRows(const PixelMemory& pixels);
