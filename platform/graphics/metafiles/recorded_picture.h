// The source of a recorded copy as a bitmap of its own, ready to be stored.
#pragma once

#include <optional>

#include "platform/graphics/metafiles/byte_writer.h"
#include "platform/graphics/metafiles/recorder.h"

struct RecordedPicture {
    Pixels pixels;
    RECT to; // logical units; a negative width or height mirrors
};

// Nothing when no pixel of the source is asked for. Only the part that exists is kept. Depth 0: as the source has it.
std::optional<RecordedPicture> pictureOf(const RecordedCopy& copy, int depth = 0, bool topDown = false);

// A header with its colours, then the rows.
void writeDibHead(ByteWriter& out, const PixelMemory& pixels);
std::span<const uint8_t> dibRows(const PixelMemory& pixels);
