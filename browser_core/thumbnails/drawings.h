// Drawings among the pictures. Without the drawing library no extension is theirs, and none can be opened.
#pragma once

#include <map>
#include <mutex>
#include <stop_token>
#include <string>

#include "browser_core/thumbnails/answered_progress.h"
#include "platform/base/result.h"
#include "platform/objects/unknown.h"

class Drawings {
public:
    static Drawings& shared();
    void bind();
    void unbind();

    // "*.kmp;*.wmf;" or however the library writes it. Doesn't change while the library is bound.
    const std::string& extensions() const { return extensionList; }
    // These from any thread. Empty when it can't be opened, or was stopped; then a reason may be known.
    Holder<IUnknown> load(const std::string& path, std::stop_token stop = {});
    // The same without a reason, and nobody hears how far it is.
    static Holder<IUnknown> open(const std::string& path, const GoesOn& goesOn);
    std::string failureOf(const std::string& path) const;
    int progressOf(const std::string& path) const; // in percent; -1: it isn't being loaded
    bool copyToClipboard(IUnknown* drawing);

private:
    class Advance;
    void keepFailure(const std::string& path, const std::string& failure);

    std::string extensionList;
    mutable std::mutex lock;
    std::map<std::string, std::string> failures; // of files that were opened last in vain, or in part
    std::multimap<std::string, int> advances;    // of all loads that run; two may want the same file
};
