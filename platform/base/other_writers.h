// Other programs that write to a file while this one works on it.
#pragma once

#include <string>

#include "platform/base/result.h"

#pragma GCC visibility push(default)
// What isBeingWritten() does with files of other users, whose writers the system doesn't tell.
enum class OthersFiles {
    Awaited, // they count as finished when they haven't changed for a second, and it waits until then
    Trusted  // they always count as finished
};
// False if it is unknown, as on network disks.
bool isBeingWritten(const std::string& path, OthersFiles others = OthersFiles::Awaited);
// The reason to leave a file as it is: it isn't what was read any more. Its code is ESTALE.
Error changedMeanwhile(const std::string& path);
// The same for a file that isBeingWritten(). Its code is EBUSY.
Error stillBeingWritten(const std::string& path);
bool isAboutOtherWriters(const Error& error); // whether it is one of these two
#pragma GCC visibility pop
