// The encoder of a stream, according to the user's settings.
#pragma once

#include <memory>
#include <string>

#include "graphic_filters/driver_support/operation.h"
#include "graphic_filters/export/encoders/encoder.h"
#include "graphic_filters/framework/export_settings.h"

struct Packing {
    std::string filter;               // the lines for the stream's dictionary; "" without an encoder
    std::unique_ptr<Encoder> encoder; // null: the data isn't encoded
};

Packing contentPacking(const PdfSettings& settings);
Packing picturePacking(const PdfSettings& settings, const Cells& picture); // small pictures aren't encoded
