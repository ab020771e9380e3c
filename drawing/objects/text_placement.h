// The position of a text object's text, read from its record. Converts between the frame's own units, which the path
// uses too, and document units.
#pragma once

#include "drawing/document/transport_record.h"
#include "drawing/geometry/matrix.h"
#include "drawing/geometry/packed_outline.h"

struct tagTEXTPLACEMENT {
    uint32_t flags = 0; // TextPlace::Flags
    const mpplMegaPack* path = nullptr;
    POINT origin, along, down;     // the frame's first corner and its two neighbours
    int32_t width = 0, height = 0; // size of the frame in its own units
};

#pragma GCC visibility push(default)
extern "C" {
// E_INVALIDARG: the record is damaged. The path points into the record.
HRESULT textPreparePlacement(tagTEXTPLACEMENT* placement, const tagVNXTRANSPORTHEADER* record);
// `scale` receives the factor for the height of letters; it may be null.
HRESULT textPrepareFrameMatrix(const tagTEXTPLACEMENT* placement, tagTRANSFORMMATRIX2D* toDocument,
                               float* scale = nullptr);
HRESULT textPrepareInvFrameMatrix(const tagTEXTPLACEMENT* placement, tagTRANSFORMMATRIX2D* fromDocument);
}
#pragma GCC visibility pop
