// The order that the user has given a folder by hand, kept in a small text file inside of it.
#pragma once

#include <string>
#include <vector>

class UserOrder {
public:
    static std::vector<std::string> read(const std::string& folder); // names; empty when there is none
    // Names that the filter hides at the moment keep their places.
    static bool write(const std::string& folder, const std::vector<std::string>& names);
    static void remove(const std::string& folder);
};
