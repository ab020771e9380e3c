// Drawings among the pictures. Without the drawing library no extension is theirs, and none can be opened.
#pragma once

#include <stop_token>
#include <string>

#include "platform/objects/unknown.h"

class Drawings {
public:
    static Drawings& shared();
    void bind();
    void unbind();

    // "*.kmp;*.wmf;" or however the library writes it. Doesn't change while the library is bound.
    const std::string& extensions() const { return extensionList; }
    // From any thread. Empty when it can't be opened, or was stopped.
    Holder<IUnknown> load(const std::string& path, std::stop_token stop = {});
    bool copyToClipboard(IUnknown* drawing);

private:
    std::string extensionList;
};
