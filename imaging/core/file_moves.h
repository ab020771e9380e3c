// Files that take another one's place.
#pragma once

#pragma GCC visibility push(default)

extern "C" {
// Onto a name that may exist: whoever opens it finds the old file or the new one, never none. The last argument chose
// the place of a temporary file, which is always beside the target now.
int KMoveFile(const char* from, const char* to, int tempBesideTarget);
int KblTransferFileTime(const char* from, const char* to);
}

#pragma GCC visibility pop
