// The order in which the user has arranged a folder, stored in a small text file in it.
#pragma once

#include <string>
#include <vector>

class UserOrder {
public:
    static std::vector<std::string> read(const std::string& folder); // file names; empty if none is stored
    // Names that aren't in the list keep their positions if their files exist, since the filter may hide them.
    static bool write(const std::string& folder, const std::vector<std::string>& names);
    static void remove(const std::string& folder);
};
