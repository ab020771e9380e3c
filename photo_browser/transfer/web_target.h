// Determines where a downloaded picture is stored.
#pragma once

#include <string>
#include <string_view>

#include "platform/base/result.h"

enum class WebLayout {
    Flat,     // all in the same folder
    ByServer, // one folder for each server
    Mirrored  // the same folders as on the server
};

// Returns a path relative to the user's folder, without the extension. It never leads out of that folder, whatever the
// address contains.
std::string WebTarget(const std::string& url, WebLayout layout, std::string_view extension);

// Moves the file there and returns its new path. If the name already exists, a number is added.
Result<std::string> KeepWebFile(const std::string& file, const std::string& folder, const std::string& target,
                                std::string_view extension);
