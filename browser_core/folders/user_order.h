// The order in which the user has arranged a folder, stored in a small text file in it.
#pragma once

#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "platform/base/file_stamp.h"

// Can be called on any thread.
class UserOrder {
public:
    static std::optional<FileStamp> stamp(const std::string& folder); // nothing if no order is stored
    static std::vector<std::string> read(const std::string& folder);  // file names; empty if none is stored
    // Names that aren't in the list keep their positions: the filter may hide their files, or these may still have to
    // arrive from another computer. A very long list keeps only the names of existing files.
    static bool write(const std::string& folder, const std::vector<std::string>& names);
    static void rename(const std::string& folder, const std::unordered_map<std::string, std::string>& newNames);
    static void remove(const std::string& folder);
};
