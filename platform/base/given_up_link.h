// A file that is saved under another one's name takes the place of a link there, and not of the file behind it. As long
// as such an object lives, ReplaceFile::open() does so on this thread: for libraries that are only given the path.
#pragma once

#include <string>

#pragma GCC visibility push(default)

class GivenUpLink {
public:
    explicit GivenUpLink(std::string path); // "": none
    ~GivenUpLink();
    GivenUpLink(const GivenUpLink&) = delete;
    GivenUpLink& operator=(const GivenUpLink&) = delete;

    static bool isAt(const std::string& path);

private:
    const std::string path;
    const GivenUpLink* const before;
};

#pragma GCC visibility pop
