// Where files are written that may be there already.
#pragma once

#include "photo_browser/filters/file_run.h"
#include "photo_browser/filters/target_names.h"

// With the extension of a format, or as it is where it names that format already.
std::string WithFormatExtension(const std::string& path, const std::string& extension);
std::string MakeUniqueName(const std::string& path, const FileWork::IsTaken& isTaken); // "a (1).jpg"

// Follows the policy, which the user's answer may change for the files behind this one. The others are those that are
// still to be worked on: none of them is ever overwritten.
FileAnswer ResolveTarget(HWND owner, const std::string& source, std::string& target, ExistingFiles& policy,
                         const std::vector<CThumbItem>& others, const FileWork::IsTaken& isTaken);
