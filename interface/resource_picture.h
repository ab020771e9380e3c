// Refers to a picture in a resource library, for controls that display it.
#pragma once

#include "platform/classes/win_app.h"
#include "platform/windows/resources.h"

struct ResourcePicture {
    ResourcePicture(UINT id = 0, HMODULE module = nullptr) // module null: the program's own resources
        : id(id)
        , module(module) {}
    // The caller owns the bitmap.
    HBITMAP Load() const { return LoadBitmap(module ? module : GetResourceModule(), id); }

    UINT id;
    HMODULE module;
};
