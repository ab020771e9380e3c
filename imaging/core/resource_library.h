// The dialogs and texts of the library in the user's language.
#pragma once

#include "platform/base/types.h"

class ResourceLibrary {
public:
    ResourceLibrary();
    ~ResourceLibrary();
    ResourceLibrary(const ResourceLibrary&) = delete;
    operator HMODULE() const { return module; } // null if the resources aren't installed

private:
    HMODULE module = nullptr;
};
