// The trash, which the suite shares with all desktops. Files on other volumes are moved to the trash of their volume.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "platform/base/result.h"

#pragma GCC visibility push(default)

struct TrashedFile {
    std::string original; // its path before
    std::string stored;   // its path in the trash
    std::string note;     // the file with the original path, by which desktops can restore it
    std::string date;     // "2026-07-31T18:30:00", so texts can be compared
    // Set by putAside(): the picture was replaced, so restoring a picture doesn't restore this file.
    bool isAlone = false;
};

Result<TrashedFile> moveToTrash(const std::string& path); // links are moved themselves, not their targets
// Whether the file can be moved to a trash. Creates the trash of its disk if it is missing.
bool hasTrashFor(const std::string& path);
// Frees the path for another file: moves the existing one to the trash, or renames it if there is no trash.
std::optional<TrashedFile> putAside(const std::string& path);
// Reads the note of a file in the trash. Returns nothing if it has none.
std::optional<TrashedFile> findInTrash(const std::string& stored);
// Moves the file back to its original path. Fails if that is taken.
Result<void> restoreFromTrash(const TrashedFile& file);

// Finds files in the trash that belong together. All files are stored side by side there, with equal names from
// different folders, so only their notes tell where they were. Create a new object for each command, because it caches
// the names.
class ThrownNames {
public:
    // The companions that were deleted together with the file: "photo.png.exif", and its sound "photo.wav" or the one
    // that it names.
    std::vector<TrashedFile> sideFiles(const TrashedFile& file);
    // All files that were in the same folder, including this one.
    std::vector<TrashedFile> fromFolderOf(const TrashedFile& file);

private:
    struct Listing {
        std::multimap<std::string, std::string> names; // the names in lower case, with the real names
        bool hasSounds = false;
    };
    const Listing& listingOf(const TrashedFile& file);
    std::vector<TrashedFile> namedLike(const TrashedFile& file, const std::string& name); // with any extension
    std::vector<TrashedFile> soundsNamedBy(const TrashedFile& file, const std::string& place);

    std::map<std::string, Listing> listings; // by the trash folder
};

// Returns the name of a picture's sound file: "" if it names none, nothing if the picture contains its sound. `place`
// is the picture's name as far as its companions are concerned: "photo.png" if the text is "photo.png.exif". Set by
// programs that can read pictures.
using SoundNameReader = std::optional<std::string> (*)(const std::string& picture, const std::string& place);
void setSoundNameReader(SoundNameReader reader);

// To be called after a file in the trash was renamed to `stored`, so that it can still be restored.
void keepNote(const TrashedFile& file, const std::string& stored);

// True for everything in the user's own trash or in that of a disk. Deleting such files is final.
bool isInTrash(const std::string& path);
bool liesInTrash(const std::string& path); // false for files in a deleted folder
// True for folders that contain a trash: the user's own one, and those of all users on other disks.
bool isTrashFolder(const std::string& path);

#pragma GCC visibility pop

bool hasTrash(); // true if the user has a trash; creates it if only other disks have one, since it shows theirs
// The mount points of disks that have a trash of their own.
std::vector<std::string> disksWithTrash();
std::string trashOfDisk(const std::string& disk); // the folder with its deleted files; "" if it has none
std::string diskOfTrash(const std::string& path); // the disk whose trash contains the path; "": none
