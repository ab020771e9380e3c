// Drawings among the pictures. Without the drawing library no extension is theirs, and none can be opened.
#pragma once

#include <map>
#include <mutex>
#include <stop_token>
#include <string>

#include "platform/base/result.h"
#include "platform/objects/unknown.h"

class Drawings {
public:
    static Drawings& shared();
    void bind();
    void unbind();

    // "*.kmp;*.wmf;" or however the library writes it. Doesn't change while the library is bound.
    const std::string& extensions() const { return extensionList; }
    // These two from any thread. Empty when it can't be opened, or was stopped; then a reason may be known.
    Holder<IUnknown> load(const std::string& path, std::stop_token stop = {});
    std::string failureOf(const std::string& path) const;
    bool copyToClipboard(IUnknown* drawing);

private:
    Holder<IUnknown> open(const std::string& path, const std::stop_token& stop);
    void keepFailure(const std::string& path, const Error* failure);

    std::string extensionList;
    mutable std::mutex lock;
    std::map<std::string, std::string> failures; // of files that were opened last in vain
};
