// The newest copy that "Convert…" has made of each picture. The originals stay selected, so commands that give pictures
// to other people ask which are meant: the copies may be smaller, or lack the place. Main thread only.
#pragma once

#include <string>
#include <vector>

#include "platform/shell/moved_files.h"
#include "platform/windows/window.h"

void RememberCopy(const std::string& original, const std::string& copy);
void FollowInCopies(const MovedFiles& moved);
// Returns the files, with copies in place of their originals if the user wants that. Empty: the user has cancelled.
// `targets`: the same files, but what links lead to in place of the links.
std::vector<std::string> CopiesOrOriginals(HWND owner, const std::vector<std::string>& files,
                                           const std::vector<std::string>& targets);
