// A memory device context with a selected object. Both are released by the destructor.
#pragma once

#include "platform/graphics/gdi.h"

template <typename Object>
class SelectedContext {
public:
    explicit SelectedContext(Object object)
        : dc(CreateCompatibleDC(nullptr))
        , object(object)
        , before(SelectObject(dc, object)) {}
    ~SelectedContext() {
        SelectObject(dc, before);
        DeleteDC(dc);
        DeleteObject(object);
    }
    SelectedContext(const SelectedContext&) = delete;
    operator HDC() const { return dc; }

private:
    const HDC dc;
    const Object object, before;
};
