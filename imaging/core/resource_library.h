// The library's resources in the user's language: dialogs and texts.
#pragma once

#include "platform/base/types.h"

class ResourceLibrary {
public:
    ResourceLibrary();
    ~ResourceLibrary();
    ResourceLibrary(const ResourceLibrary&) = delete;
    operator HMODULE() const { return module; } // null: it isn't installed

private:
    HMODULE module = nullptr;
};
