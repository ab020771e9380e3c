// What a PostScript file tells about itself in comments, and where its program lies.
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
    bool isEncapsulated = false;    // a picture for other documents, not pages for paper
    std::vector<std::string> fonts; // which it uses, as far as it says so
};

DocumentComments readComments(std::string_view program);

// Without the binary header of DOS, which has a preview for other programs beside it.
std::string_view programOf(std::span<const uint8_t> file);
bool isPdf(std::span<const uint8_t> file); // Illustrator has written such files since its version 9
