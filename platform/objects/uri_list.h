// Lists of files as desktops exchange them: one URI per line.
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

std::string uriList(std::span<const std::string> paths, std::string_view lineEnd);
// Only files on this machine. pathOf: finds those with addresses other than "file://", and returns "" for the rest.
std::vector<std::string> pathsInUriList(std::string_view text, std::string (*pathOf)(const std::string& address) = {});

// Exported by the plug-in "DesktopService" under the name "findMountedPath". Finds where the desktop has mounted a file
// on a phone or server, and doesn't access it. Without one, the path stays as it is.
using FindMountedPath = void(const std::string& address, std::string& path);
