// The mounted volumes that matter to users: disks, cards and network folders, but not those of the system itself.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/base/file.h"

#pragma GCC visibility push(default)

struct Volume {
    std::string path; // the mount point
    std::string name; // the label, or otherwise the folder's name
    DriveType type = DRIVE_FIXED;
    bool readOnly = false;
};

std::vector<Volume> mountedVolumes(); // "/" first, then sorted by path; without disks that don't answer
// True for network disks and others that may be slow, also if a link leads there, and for an album if any of its
// pictures is on a server. Doesn't access these disks.
bool isFar(const std::string& path, bool isAlbum = false);
// True if the path is on a network disk that doesn't answer. Accessing it could block the thread forever. Thread-safe.
bool isOutOfReach(const std::string& path);
// True if the path is in a place for removable disks and no disk is mounted there.
bool lacksDisk(const std::string& path);
// Mounts that don't answer; waits up to a second for those that weren't checked before.
std::vector<std::string> silentMounts();
// True if the path is one of the folders, lies in one, or leads there by links. Follows these one by one and never
// accesses the folders, which may be on disks that don't answer.
bool leadsBelowAny(const std::string& path, const std::vector<std::string>& folders);

#pragma GCC visibility pop

struct Mount {
    std::string device, path, fileSystem;
    bool readOnly = false;
};
std::vector<Mount> readMounts(std::string_view mountInfo);
std::vector<Mount> mounts(); // the current ones of this process
bool isForPeople(const Mount& mount);
bool isBelowAny(const std::string& path, const std::vector<std::string>& folders); // or is one of them
