// What the file functions share among themselves.
#pragma once

#include <string>
#include <string_view>

#include "platform/base/file.h"

Error systemError(std::string_view doing, std::string_view path, int code);

// The marks that setFileAttributes() keeps in an extended attribute.
DWORD storedAttributes(const std::string& path);
bool isMarkedReadOnly(const std::string& path); // a file; folders are only marked, never closed
// All extended attributes that the target takes.
void copyExtendedAttributes(int from, int to);

// Whether a person can take it out. Both are folders of the kernel about a disk or a partition; the second is the one
// that the system runs from.
bool isRemovableDevice(const std::string& device, const std::string& ofSystem);

Result<void> renameWithoutReplacing(const std::string& from, const std::string& to); // EEXIST when the target exists
// The end of a move whose new file is complete: the old one goes, or else the new one, and nothing was moved.
Result<void> removeMoved(const std::string& from, const std::string& to);
