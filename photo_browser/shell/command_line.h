// What the program is asked to open.
#pragma once

#include <string>
#include <vector>

struct CommandLine {
    enum Wish { Nothing, Browse, Edit };
    Wish wish = Nothing;
    std::string path;               // absolute; "" when none was given
    std::vector<std::string> files; // several, which are browsed; path is the first one
    std::string silentPath;         // on a disk that doesn't answer: nothing else is asked for then
    std::string browsePath;         // the last "/BROWSE:" in any case

    // "/b" or "--browse" and a folder, "/e" or "--edit" and a file, or a path alone: folders are browsed, files edited.
    // Several files are selected in the folder of the first.
    static CommandLine parse(const std::vector<std::string>& arguments);
};
