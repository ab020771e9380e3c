// The standard folders of the suite and the user. All paths except tempPath() end without "/".
#pragma once

#include <string>

#pragma GCC visibility push(default)

// Found from the address of this library, so that programs and tests get the same folder.
std::string suiteFolder();   // contains the next two folders
std::string libraryFolder(); // contains the libraries, lib<Name>.so
std::string programFolder(); // programs, resource files, skins: "beside the program"
std::string programPath();   // the executable of the running program

std::string tempPath(); // ends with "/"
// The suite's own folders for settings and for cached data; created if missing. Each test program gets new ones, which
// are deleted when it ends. For tests with several processes, the environment variable SUITE_DATA names a folder that
// contains both.
std::string configFolder();
std::string cacheFolder();
std::string homeFolder(); // the user's real one, also in tests
// The path that a user has typed: "~" is the home folder, and relative paths begin in the given folder.
std::string typedPath(std::string_view text, std::string_view folder);
std::string userDataFolder(); // shared by all programs of the user; tests get their own. It may not exist yet
bool isTestRun();

#pragma GCC visibility pop
