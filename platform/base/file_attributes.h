// Helpers shared by the sources that implement file.h.
#pragma once

#include <string>
#include <string_view>

#include "platform/base/file.h"

Error systemError(std::string_view doing, std::string_view path, int code);

// The attributes that setFileAttributes() has stored in an extended attribute.
DWORD storedAttributes(const std::string& path);
bool isMarkedReadOnly(const std::string& path); // for files; a read-only folder is only marked and stays writable
// "mtp", "smb-share" and the like for an open file on a phone or server that the desktop has mounted, otherwise "".
std::string desktopMount(int file);
// Copies all extended attributes that the target's volume accepts.
void copyExtendedAttributes(int from, int to);
// False for files of phones and some servers, which the desktop mounts: it shows all of them as private.
bool hasPermissions(int file, unsigned mode);
// Copies the permissions of a file or folder, if it has any. What comes from a disk that can't be written, such as a
// CD, gets the owner's write permission, since nobody has chosen to protect it.
void copyPermissions(int from, int to);

// Whether users can unplug the device. Both parameters are folders in /sys that describe a disk or a partition:
// `device` is the one in question, `ofSystem` the one that the system runs from.
bool isRemovableDevice(const std::string& device, const std::string& ofSystem);

Result<void> renameWithoutReplacing(const std::string& from, const std::string& to); // EEXIST when the target exists
// Replaces an older file. If another computer has that open for more than 2 s, this fails like ReplaceFile::commit(),
// but the new file keeps its name.
Result<void> renameReplacing(const std::string& from, const std::string& to);
// The last step of a move by copying, when the new file is complete: deletes the old file. If that fails, deletes the
// new one instead and returns the error.
Result<void> removeMoved(const std::string& from, const std::string& to);
