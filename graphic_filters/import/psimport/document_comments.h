// The information in the comments of a PostScript file, and the position of its program.
#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "graphic_filters/driver_support/operation.h"
#include "platform/geometry/outline.h"

struct DocumentComments {
    std::optional<RealBox> box; // in points
    int pages = 1;
    bool isEncapsulated = false;    // an EPS file, not pages for paper
    std::vector<std::string> fonts; // used fonts, as far as the comments list them
};

DocumentComments readComments(std::string_view program);

// The file without the binary header of EPS files with a preview.
std::string_view programOf(std::span<const uint8_t> file);
bool isPdf(std::span<const uint8_t> file); // Illustrator files are PDF files since version 9
