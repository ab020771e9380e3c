// The printing options that are stored in the drawing itself: the edge and the marks around each page.
#pragma once

#include "common/drawing/document.h"
#include "common/drawing/layers.h"
#include "common/drawing/printing.h"

// The constructor reads the options from the drawing; changed fields reach it only through Write.
class DocumentMarks {
public:
    explicit DocumentMarks(IVnxDocument& document) {
        document.GetVirtualLayers(layers.out());
        hasEdge = access(false, IVnxVirtualLayers::documentGeometry, IVnxVirtualLayers::printable, 0);
        hasMarks = access(false, IVnxVirtualLayers::pageDisplay, IVnxVirtualLayers::printable, 0);
        // The marks share one number with other display flags. Shifting comes before masking here,
        // so the result holds only page marks, starting at bit 0.
        marks = uint32_t(access(false, IVnxVirtualLayers::pageDisplay, IVnxVirtualLayers::displayElements, 0)) >>
                    marksOnPaper &
                allPageMarks;
    }
    void Write() const {
        constexpr int page = IVnxVirtualLayers::pageDisplay, elements = IVnxVirtualLayers::displayElements;
        access(true, IVnxVirtualLayers::documentGeometry, IVnxVirtualLayers::printable, hasEdge);
        access(true, page, IVnxVirtualLayers::printable, hasMarks);
        // Reads the number again and clears only the bits of the marks, so that the other display
        // flags keep their present state.
        const intptr_t others = access(false, page, elements, 0) & ~(intptr_t(allPageMarks) << marksOnPaper);
        access(true, page, elements, others | intptr_t(marks) << marksOnPaper);
    }

    int hasEdge = 0, hasMarks = 0; // whether they are printed around each page
    uint32_t marks = 0;            // flags: PageMark

private:
    // One variable serves both directions. Without layers, the given value comes back, which makes
    // the constructor's 0 the default.
    int access(bool set, int layer, int property, intptr_t value) const {
        if (layers) layers->AccessLayerProperties(set, layer, &property, &value, 1);
        return int(value);
    }
    Holder<IVnxVirtualLayers> layers;
};
