// A picture from a resource library, for controls that show one.
#pragma once

#include "platform/classes/win_app.h"
#include "platform/windows/resources.h"

struct ResourcePicture {
    ResourcePicture(UINT id = 0, HMODULE module = nullptr) // null: the program's own library
        : id(id)
        , module(module) {}
    HBITMAP Load() const { return LoadBitmap(module ? module : GetResourceModule(), id); } // the caller's own

    UINT id;
    HMODULE module;
};
