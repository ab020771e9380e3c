// Where a text object's record puts its text: between the frame's own units, in which the path is given, and the
// document's.
#pragma once

#include "drawing/document/transport_record.h"
#include "drawing/geometry/matrix.h"
#include "drawing/geometry/packed_outline.h"

struct tagTEXTPLACEMENT {
    uint32_t flags = 0; // TextPlace::Flags
    const mpplMegaPack* path = nullptr;
    POINT origin, along, down;     // the frame's first corner, and those next to it
    int32_t width = 0, height = 0; // of the frame in its own units
};

#pragma GCC visibility push(default)
extern "C" {
// S_OK, or E_INVALIDARG for a damaged record. The path is the record's own.
HRESULT textPreparePlacement(tagTEXTPLACEMENT* placement, const tagVNXTRANSPORTHEADER* record);
// The scale is how high letters become on the page; it may be null.
HRESULT textPrepareFrameMatrix(const tagTEXTPLACEMENT* placement, tagTRANSFORMMATRIX2D* toDocument,
                               float* scale = nullptr);
HRESULT textPrepareInvFrameMatrix(const tagTEXTPLACEMENT* placement, tagTRANSFORMMATRIX2D* fromDocument);
}
#pragma GCC visibility pop
