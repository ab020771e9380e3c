// Folders that no command may delete or move, because users would lose all their files at once.
#pragma once

#include <string>

#include "platform/base/result.h"

// Returns an error for the user's home folder, the trash, all folders above these, and mounted disks. Changes nothing.
Result<void> mayLeave(const std::string& path);
// For folders within a tree that is deleted or moved. Returns an error if something is mounted there, such as the home
// folder in a sandbox, and for the folder from which the home folder itself is mounted.
Result<void> mayTakeApart(const std::string& folder);
