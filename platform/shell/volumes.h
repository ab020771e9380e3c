// What is mounted and of use to a person: disks, cards, network folders; not the system's own.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/base/file.h"

#pragma GCC visibility push(default)

struct Volume {
    std::string path; // where it is mounted
    std::string name; // for display: its label, else the name of its folder
    DriveType type = DRIVE_FIXED;
    bool readOnly = false;
};

std::vector<Volume> mountedVolumes(); // "/" first, then by path; without those that don't answer
// On a network disk or another one that may take its time. The disk itself isn't asked.
bool isFar(const std::string& path);
// On a network disk that doesn't answer: who asks for anything there waits, maybe for good. From any thread.
bool isOutOfReach(const std::string& path);
// Waits until all that was written to the file's disk has reached it. An error when the file isn't there.
Result<void> syncVolumeOf(const std::string& file);

#pragma GCC visibility pop

struct Mount {
    std::string device, path, fileSystem;
    bool readOnly = false;
};
std::vector<Mount> readMounts(std::string_view mountInfo);
std::vector<Mount> mounts(); // of this process, now
bool isForPeople(const Mount& mount);
std::vector<std::string> silentMounts(); // out of reach; it waits for them a second, and only when they are new
bool isBelowAny(const std::string& path, const std::vector<std::string>& folders); // or is one of them
