// Where things lie. All folders without a "/" at the end, except tempPath().
#pragma once

#include <string>

#pragma GCC visibility push(default)

// The suite's own folder is found from this library's address, so programs and tests agree.
std::string suiteFolder();   // holds the next two
std::string libraryFolder(); // lib<Name>.so
std::string programFolder(); // programs, resource files, skins: "beside the program"
std::string programPath();   // the running program's file

std::string tempPath(); // ends with "/"
// The suite's own folders for settings and for data that can be made again. Made when missing. Test programs get fresh
// ones, which go when they end; SUITE_DATA names a folder that holds both, for tests of several processes.
std::string configFolder();
std::string cacheFolder();
std::string homeFolder(); // the user's, as tests see it too
// What somebody has typed: "~" is his home, and what isn't absolute lies in the folder.
std::string typedPath(std::string_view text, std::string_view folder);
std::string userDataFolder(); // shared by all programs of the user; tests get their own. May not exist yet
bool isTestRun();

#pragma GCC visibility pop
