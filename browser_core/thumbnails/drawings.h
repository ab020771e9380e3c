// Loads drawings with the drawing library. If that isn't available, the list of extensions is empty and no drawing can
// be loaded.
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

    // For example "*.kmp;*.wmf;", in the case that the library uses. Constant between bind() and unbind().
    const std::string& extensions() const { return extensionList; }
    // The functions from here on can be called on any thread. load() returns null if it fails or is stopped;
    // failureOf() may know the reason.
    Holder<IUnknown> load(const std::string& path, std::stop_token stop = {});
    // Like load(), but without recording a failure or the progress.
    static Holder<IUnknown> open(const std::string& path, const GoesOn& goesOn);
    std::string failureOf(const std::string& path) const;
    int progressOf(const std::string& path) const; // in percent; -1 if it isn't being loaded
    bool copyToClipboard(IUnknown* drawing);

private:
    class Advance;
    void keepFailure(const std::string& path, const std::string& failure);

    std::string extensionList;
    mutable std::mutex lock;
    // Messages for files whose last load has failed or was incomplete, by path.
    std::map<std::string, std::string> failures;
    // Progress of all running loads, by path; a file can be loaded twice at once.
    std::multimap<std::string, int> advances;
};
