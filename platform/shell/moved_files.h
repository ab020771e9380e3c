// Finds the new paths of files that were moved, either by themselves or with a folder that contains them.
#pragma once

#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "platform/base/path.h"
#include "platform/shell/file_operation.h"

class MovedFiles {
public:
    explicit MovedFiles(const std::vector<MovedFile>& moved) {
        for (const MovedFile& file : moved)
            places[file.from] = file.to;
    }
    std::optional<std::string> find(const std::string& file) const {
        for (std::string part = file; !part.empty() && !path::isRoot(part); part = path::parent(part))
            if (const auto found = places.find(part); found != places.end())
                return found->second + file.substr(part.size());
        return std::nullopt;
    }

private:
    std::unordered_map<std::string, std::string> places;
};
