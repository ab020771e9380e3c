// The parsed command line: what the program is to open.
#pragma once

#include <string>
#include <vector>

struct CommandLine {
    enum Wish { Nothing, Browse, Edit };
    Wish wish = Nothing;
    std::string path; // absolute; "" if none is given
    // Set if several files are given, which are then selected in a browser; `path` is the first one.
    std::vector<std::string> files;
    std::string silentPath; // a path on a disk that doesn't respond; if it is set, all other members are empty
    std::string browsePath; // path after the last "/BROWSE:" (not case-sensitive)

    // Accepts "/b" or "--browse" with a folder, "/e" or "--edit" with a file, or just a path: folders are browsed,
    // files are edited. Several files are selected in the folder of the first one.
    static CommandLine parse(const std::vector<std::string>& arguments);
};
