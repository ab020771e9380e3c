// The trash that all desktops share. Files on other volumes go to the trash of their own volume.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/base/result.h"

#pragma GCC visibility push(default)

struct TrashedFile {
    std::string original; // where it was
    std::string stored;   // where it lies now
    std::string note;     // the file that tells desktops of it
};

Result<TrashedFile> moveToTrash(const std::string& path); // a link itself, never its target
// What the note of a file in the trash tells; nothing when it has none.
std::optional<TrashedFile> findInTrash(const std::string& stored);
// Back to where it was. Fails when the name is taken by now.
Result<void> restoreFromTrash(const TrashedFile& file);
// What a program kept beside it under its name and threw away with it: "photo.png.exif", "photo.wav".
void restoreWhatLayBeside(const TrashedFile& file);

// Below the user's own trash, or that of another disk: what is deleted there is gone.
bool isInTrash(const std::string& path);

#pragma GCC visibility pop

bool hasTrash(); // the user's own, which is made where other disks have one to show
// The trash of a disk that isn't the user's own, by the folder where the disk is mounted.
std::vector<std::string> disksWithTrash();
std::string trashOfDisk(const std::string& disk); // the folder with its files; "" without any
std::string diskOfTrash(const std::string& path); // that holds the path in its trash; "": none does
