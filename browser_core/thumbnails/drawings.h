// Drawings among the pictures. Without the drawing library no extension is theirs, and none can be opened.
#pragma once

#include <string>

#include "platform/objects/unknown.h"

class Drawings {
public:
    static Drawings& shared();
    void bind();
    void unbind();

    // "*.kmp;*.wmf;" or however the library writes it. Doesn't change while the library is bound.
    const std::string& extensions() const { return extensionList; }
    Holder<IUnknown> load(const std::string& path); // from any thread; empty when it can't be opened
    bool copyToClipboard(IUnknown* drawing);

private:
    std::string extensionList;
};
