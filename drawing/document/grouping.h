// Makes a group or a blend of objects.
#pragma once

#include <span>

#include "drawing/document/object_data.h"

#pragma GCC visibility push(default)

// Of objects of one page that lie in no group, in the order in which they are to lie in it: where the first one lies.
HRESULT MakeContainer(IUnknown* document, const CLSID& kind, std::span<tagOBJECTDATA> members, tagOBJECTDATA* group);

#pragma GCC visibility pop
