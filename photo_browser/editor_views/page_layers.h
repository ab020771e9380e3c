// The layers of pages that the print wizard makes. The meaning of a layer depends on its number.
#pragma once

#include <string>
#include <vector>

#include "common/drawing/document.h"
#include "common/drawing/objects.h"
#include "drawing/document/draw_object.h"
#include "drawing/document/record_block.h"

namespace LayoutLayer {
enum : int {
    below = 0, // the same on all pages, like `between` and `above`
    pictures = 1,
    between = 2,
    titles = 3, // a text for each picture, in their order; the same for the descriptions
    descriptions = 4,
    header = 5, // a single text; the same for the footer
    footer = 6,
    above = 7,
    base = 8, // objects of the template on this layer aren't copied
};
}

// Returns the objects of a layer, in their order.
std::vector<tagOBJECTDATA> ObjectsOn(IVnxDocument& document, int page, int layer);

struct PageText {
    Holder<IVnxDrawObject> object;
    std::string characters;
};
std::vector<PageText> TextsOn(IVnxDocument& document, int page, int layer); // only those that aren't empty

// Gives a text other characters. It keeps its look.
RecordBlock CharactersRecord(const std::string& text);
