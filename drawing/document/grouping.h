// Makes a group or a blend of objects.
#pragma once

#include <span>

#include "drawing/document/object_data.h"

struct tagVNXTRANSPORTHEADER;

// What a blend's record holds behind the header.
struct tagVNXBLENDDATA {
    uint32_t size = sizeof(tagVNXBLENDDATA); // with the colours
    uint32_t base = 0;                       // always 0
    uint32_t colors = 0, firstColor = 0;     // between those of the two ends: how many tagFILLSTOP, and where
    int32_t steps = 5;
    float angle = 0; // radians that the last step is turned by
};
static_assert(sizeof(tagVNXBLENDDATA) == 24);

#pragma GCC visibility push(default)

// Of objects of one page that lie in no group, in the order in which they are to lie in it: where the first one lies.
// The record is for the container's beginning and may be null.
HRESULT MakeContainer(IUnknown* document, const CLSID& kind, std::span<tagOBJECTDATA> members, tagOBJECTDATA* group,
                      const tagVNXTRANSPORTHEADER* record = nullptr);

#pragma GCC visibility pop

void swapBlendEnds(const tagOBJECTDATA& blend); // its first and its third member
