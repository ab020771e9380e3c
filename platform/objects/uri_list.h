// Lists of files as desktops exchange them: one URI per line.
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

std::string uriList(std::span<const std::string> paths, std::string_view lineEnd);
std::vector<std::string> pathsInUriList(std::string_view text); // only files on this machine
