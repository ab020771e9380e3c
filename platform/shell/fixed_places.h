// Folders that stay where they are, whatever a command on files says: without them somebody loses everything at once.
#pragma once

#include <string>

#include "platform/base/result.h"

// An error for the user's home folder, the trash, all that is above them, and disks. It only answers.
Result<void> mayLeave(const std::string& path);
// While the folder around it goes piece by piece: an error where something is mounted, which may be the home folder
// once more, as in jails, and for the folder from which the home folder is mounted.
Result<void> mayTakeApart(const std::string& folder);
