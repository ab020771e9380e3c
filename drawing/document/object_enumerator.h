// Enumerates the objects of a layer. Views can't access the document as long as it exists, so release it soon.
#pragma once

#include "drawing/document/object_data.h"

#pragma GCC visibility push(default)

class IVnxEnumObjects : public IUnknown {
public:
    static constexpr IID iid = {0x99CB262F, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    virtual HRESULT Next(tagOBJECTDATA* object) = 0; // `object` may be null; S_FALSE after the last one
};

#pragma GCC visibility pop
