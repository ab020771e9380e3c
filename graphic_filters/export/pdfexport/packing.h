// How the data of a stream are packed, as the user wants it.
#pragma once

#include <memory>
#include <string>

#include "graphic_filters/driver_support/operation.h"
#include "graphic_filters/export/encoders/encoder.h"
#include "graphic_filters/framework/export_settings.h"

struct Packing {
    std::string filter;               // its lines in the stream's dictionary; "": data stay as they are
    std::unique_ptr<Encoder> encoder; // null: the same
};

Packing contentPacking(const PdfSettings& settings);
Packing picturePacking(const PdfSettings& settings, const Cells& picture); // small ones stay as they are
