// Files that take another one's place.
#pragma once

#include <string>

#include "platform/base/file.h"

#pragma GCC visibility push(default)

extern "C" {
// Onto a name that may exist: whoever opens it finds the old file or the new one, never none. A link there goes itself,
// and not what it leads to. The last argument chose the place of a temporary file, which is always beside the target
// now.
int KMoveFile(const char* from, const char* to, int tempBesideTarget);
int KblTransferFileTime(const char* from, const char* to);
}

enum class Brought { No, Moved, Copied };
// What can't leave its place, as on a locked card, is copied. Existing::keep: the name is free, and if another program
// takes it meanwhile, the reason is EEXIST; see KxlTakeRefusal().
Brought KxlBringFile(const std::string& from, const std::string& to, Existing existing);

#pragma GCC visibility pop
