// Folders that stay where they are, whatever a command on files says: without them somebody loses everything at once.
#pragma once

#include <string>

#include "platform/base/result.h"

// An error for the user's home folder, the trash, all that is above them, and disks. It only answers.
Result<void> mayLeave(const std::string& path);
// For deletions and moves that empty a folder inside another one: an error where something is mounted, such as the home
// folder in a jail, and for the folder from which the home folder itself is mounted.
Result<void> mayTakeApart(const std::string& folder);
