// Where a drawing is read from or written to: a file by its path, a stream on one, or what a caller brought.
#pragma once

#include <memory>
#include <string>

#include "drawing/services/streams.h"

class ReplaceFile;

// Callers' headers name it first, which would hide it where sources are compiled together.
struct __attribute__((visibility("default"))) CSourceRef {
    enum Kind : uint32_t { nothing = 0, file = 1, ownStream = 2, given = 3 };
    Kind kind = nothing;
    std::string path;          // of a file
    Holder<IUnknown> contents; // an IVnxStream; when it was given perhaps an IDataObject

    void Free() { *this = {}; }
    void SetPath(const std::string& name);
    void SetStream(IUnknown* from);
    HRESULT OpenReadStream(const std::string& name);
    // A new file. It takes the place of an old one with commit() alone, which fails when anything did.
    HRESULT CreateFileStream(const std::string& name);
    HRESULT CreateFile(const std::string& name); // for those who write by the path that stands here then
    HRESULT commit();                            // of what was given there is nothing to do

private:
    std::shared_ptr<ReplaceFile> replacement;
};
