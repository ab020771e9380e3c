// Makes a group or a blend of objects.
#pragma once

#include <span>

#include "drawing/document/object_data.h"

struct tagVNXTRANSPORTHEADER;

constexpr int deepestGroup = 256; // maximum nesting depth; readers of files refuse deeper groups

#pragma GCC visibility push(default)

// Makes a group of objects of one page that aren't in a group. Members are stored in the given order, at the position
// of the first one. The record initializes the container's beginning and may be null. E_FAIL: the nesting would be too
// deep.
HRESULT MakeContainer(IUnknown* document, const CLSID& kind, std::span<tagOBJECTDATA> members, tagOBJECTDATA* group,
                      const tagVNXTRANSPORTHEADER* record = nullptr);

#pragma GCC visibility pop

void swapBlendEnds(const tagOBJECTDATA& blend); // exchanges its first and its third member
