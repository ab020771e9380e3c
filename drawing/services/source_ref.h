// The source or target of a drawing: a file path, a stream on a file, or an object of the caller.
#pragma once

#include <memory>
#include <string>

#include "drawing/services/streams.h"

class ReplaceFile;

// The attribute is needed here: callers' headers declare the structure first, where it would get hidden visibility when
// sources are compiled together.
struct __attribute__((visibility("default"))) CSourceRef {
    enum Kind : uint32_t { nothing = 0, file = 1, ownStream = 2, given = 3 };
    Kind kind = nothing;
    std::string path;          // for files
    Holder<IUnknown> contents; // an IVnxStream; if `given`, maybe an IDataObject

    void Free() { *this = {}; }
    void SetPath(const std::string& name);
    void SetStream(IUnknown* from);
    HRESULT OpenReadStream(const std::string& name);
    // Writes a new file. It replaces an existing one in commit(), which fails if anything has failed before.
    HRESULT CreateFileStream(const std::string& name);
    // For filters that open `path` themselves; it is a temporary file then.
    HRESULT CreateFile(const std::string& name);
    HRESULT commit(); // does nothing for objects of the caller

private:
    std::shared_ptr<ReplaceFile> replacement;
};
