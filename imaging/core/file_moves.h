// Moves and replaces files.
#pragma once

#include <string>

#include "platform/base/file.h"

#pragma GCC visibility push(default)

extern "C" {
// Replaces an existing file `to` atomically: other programs see either the old or the new file. If `to` is a symbolic
// link, the link is replaced, not its target. tempBesideTarget is ignored.
int KMoveFile(const char* from, const char* to, int tempBesideTarget);
int KblTransferFileTime(const char* from, const char* to);
}

enum class Brought { No, Moved, Copied };
// Copies a file that can't be moved to another folder, for example from a write-protected card, but not one that
// another program changes meanwhile. Existing::keep: `to` must not exist; if another program has created it meanwhile,
// KxlTakeRefusal() returns EEXIST.
Brought KxlBringFile(const std::string& from, const std::string& to, Existing existing);

#pragma GCC visibility pop
