// Finds the new paths of files that were moved, either by themselves or with a folder that contains them. It doesn't
// matter through which links the paths lead.
#pragma once

#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "platform/shell/file_operation.h"

#pragma GCC visibility push(default)

class MovedFiles { // for one thread
public:
    explicit MovedFiles(const std::vector<MovedFile>& moved);
    std::optional<std::string> find(const std::string& file) const;

private:
    std::string realPlace(const std::string& file) const;

    std::unordered_map<std::string, std::string> places;
    mutable std::unordered_map<std::string, std::string> realFolders; // most files are in a few folders
};

#pragma GCC visibility pop
