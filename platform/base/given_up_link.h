// While such an object exists, ReplaceFile::open() on this thread replaces a symbolic link at the path instead of the
// file that it leads to. For "Save as" with libraries that only take a path.
#pragma once

#include <string>

#pragma GCC visibility push(default)

class GivenUpLink {
public:
    explicit GivenUpLink(std::string path); // "": no effect
    ~GivenUpLink();
    GivenUpLink(const GivenUpLink&) = delete;
    GivenUpLink& operator=(const GivenUpLink&) = delete;

    static bool isAt(const std::string& path);

private:
    const std::string path;
    const GivenUpLink* const before;
};

#pragma GCC visibility pop
