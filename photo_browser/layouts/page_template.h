// Reads page templates: drawings whose first page contains the places for pictures and texts. The meaning of a layer
// depends on its number.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "common/drawing/document.h"
#include "common/drawing/files.h"
#include "common/drawing/library.h"
#include "imaging/core/owned_image.h"
#include "platform/base/result.h"
#include "platform/objects/data_object.h"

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

using PlaceCorners = std::array<POINT, 4>; // going around the place, in document units

// Copies the objects of some layers from a template to the same positions on other pages.
class CopiedLayers {
public:
    bool Copy(IVnxDocument& document, std::vector<int> from);
    bool Paste(IVnxDocument& document, int page) const; // these layers of the page must be empty

private:
    std::vector<int> layers;
    POINT corner;                // top left corner of the objects
    Holder<IDataObject> objects; // null if there are none
};

class CPageTemplate {
public:
    // Gives `target` the paper size and layers of the template, and copies what is the same on all pages to its master
    // page.
    static Result<CPageTemplate> Open(IVnxLibraryServices& services, const std::string& path,
                                      const Holder<IVnxDocument>& target);

    std::vector<PlaceCorners> places;
    CopiedLayers texts; // with the example texts of the template
    bool hasTitles = false, hasDescriptions = false, hasHeader = false, hasFooter = false;
};

// Draws the first page of the template for a preview. Empty if it can't be opened.
OwnedImage DrawTemplate(IVnxLibraryServices& services, const std::string& path);

// Returns the objects of a layer, in their order.
std::vector<tagOBJECTDATA> ObjectsOn(IVnxDocument& document, int page, int layer);
