// Where a picture from the web is kept.
#pragma once

#include <string>
#include <string_view>

#include "platform/base/result.h"

enum class WebLayout {
    Flat,     // all in one folder
    ByServer, // a folder for each server
    Mirrored  // folders as on the server
};

// Below the folder that the user has chosen, without the extension. Whatever the address says, it stays below it.
std::string WebTarget(const std::string& url, WebLayout layout, std::string_view extension);

// Moves the file there. Another one of the same name stays, and this one gets a number. Gives its path.
Result<std::string> KeepWebFile(const std::string& file, const std::string& folder, const std::string& target,
                                std::string_view extension);
