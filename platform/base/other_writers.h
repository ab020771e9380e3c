// Other programs that write to a file while this one works on it.
#pragma once

#include <string>

#include "platform/base/result.h"

#pragma GCC visibility push(default)
// False if it is unknown, as on network disks and for files of other users.
bool isBeingWritten(const std::string& path);
// The reason to leave a file as it is: it isn't what was read any more. Its code is ESTALE.
Error changedMeanwhile(const std::string& path);
// The same for a file that isBeingWritten(). Its code is EBUSY.
Error stillBeingWritten(const std::string& path);
bool isAboutOtherWriters(const Error& error); // whether it is one of these two
#pragma GCC visibility pop
