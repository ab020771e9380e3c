// A drawing whose first page says where pictures and texts of other pages stand. Its layers are told apart by their
// place.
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
    below = 0, // this one, "between" and "above" are the same on all pages
    pictures = 1,
    between = 2,
    titles = 3, // a text for each picture in their order, as the next one
    descriptions = 4,
    header = 5, // one text, as the next one
    footer = 6,
    above = 7,
    base = 8, // what stands there is only seen in the template
};
}

using PlaceCorners = std::array<POINT, 4>; // in order around the place, in document units

// What stands on some layers of a template, for the same places of other pages.
class CopiedLayers {
public:
    bool Copy(IVnxDocument& document, std::vector<int> from);
    bool Paste(IVnxDocument& document, int page) const; // whose layers are still empty

private:
    std::vector<int> layers;
    POINT corner;                // of all that stands there
    Holder<IDataObject> objects; // null: there are none
};

class CPageTemplate {
public:
    // The page that it makes has the template's paper, layers and what is the same on all pages.
    static Result<CPageTemplate> Open(IVnxLibraryServices& services, const std::string& path,
                                      const Holder<IVnxDocument>& target);

    std::vector<PlaceCorners> places;
    CopiedLayers texts; // with the template's words
    bool hasTitles = false, hasDescriptions = false, hasHeader = false, hasFooter = false;
};

// Its first page, to look at; none when it can't be opened.
OwnedImage DrawTemplate(IVnxLibraryServices& services, const std::string& path);

// The objects of a layer, in their order.
std::vector<tagOBJECTDATA> ObjectsOn(IVnxDocument& document, int page, int layer);
