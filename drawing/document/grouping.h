// Makes a group or a blend of objects.
#pragma once

#include <span>

#include "drawing/document/object_data.h"

struct tagVNXTRANSPORTHEADER;

constexpr int deepestGroup = 256; // so many may lie inside each other: readers of files refuse more

#pragma GCC visibility push(default)

// Of objects of one page that lie in no group, in the order in which they are to lie in it: where the first one lies.
// The record is for the container's beginning and may be null. E_FAIL: they hold the deepest group already.
HRESULT MakeContainer(IUnknown* document, const CLSID& kind, std::span<tagOBJECTDATA> members, tagOBJECTDATA* group,
                      const tagVNXTRANSPORTHEADER* record = nullptr);

#pragma GCC visibility pop

void swapBlendEnds(const tagOBJECTDATA& blend); // its first and its third member
