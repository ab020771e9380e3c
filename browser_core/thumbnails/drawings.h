// The drawing library, which is opened by name when it is there. Without it there are simply no drawings: no extension
// is theirs, and none can be opened.
#pragma once

#include <mutex>
#include <string>

#include "common/drawing_interfaces.h"
#include "platform/base/module.h"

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
    template <typename Work>
    auto asMainThread(Work work);
    void readExtensions();

    std::mutex lock; // around every use of the library's objects
    HMODULE module = nullptr;
    Holder<IUnknown> lifetime;
    std::string extensionList;
};
