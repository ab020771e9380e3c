// The trash that all desktops share. Files on other volumes go to the trash of their own volume.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "platform/base/result.h"

#pragma GCC visibility push(default)

struct TrashedFile {
    std::string original; // where it was
    std::string stored;   // where it lies now
    std::string note;     // the file that tells desktops of it
    std::string date;     // as "2026-07-31T18:30:00", so that later ones are greater
    bool isAlone = false; // by putAside(): its picture was replaced, so no picture brings it back
};

Result<TrashedFile> moveToTrash(const std::string& path); // a link itself, never its target
// Makes room for a file that gets the name: into the trash, or where there is none, under a free name beside it.
std::optional<TrashedFile> putAside(const std::string& path);
// What the note of a file in the trash tells; nothing when it has none.
std::optional<TrashedFile> findInTrash(const std::string& stored);
// Back to where it was. Fails when the name is taken by now.
Result<void> restoreFromTrash(const TrashedFile& file);

// The trash puts all names side by side, also equal ones of many folders: only the notes tell what belongs together.
// For one command, since it lists each trash once.
class ThrownNames {
public:
    // What programs kept for the file and threw away with it: "photo.png.exif", "photo.wav", or the sound that it
    // names.
    std::vector<TrashedFile> sideFiles(const TrashedFile& file);
    std::vector<TrashedFile> fromFolderOf(const TrashedFile& file); // all that lay there, the file too

private:
    struct Listing {
        std::multimap<std::string, std::string> names; // by themselves in lower case
        bool hasSounds = false;
    };
    const Listing& listingOf(const TrashedFile& file);
    std::vector<TrashedFile> namedLike(const TrashedFile& file, const std::string& name); // whatever their endings
    std::vector<TrashedFile> soundsNamedBy(const TrashedFile& file, const std::string& place);

    std::map<std::string, Listing> listings; // by their folder
};

// How a picture names its sound file: "" when it names none, nothing when it holds its sound itself. What else tells of
// it lies beside the place, "photo.png.exif" beside "photo.png". Set by the program that can read pictures.
using SoundNameReader = std::optional<std::string> (*)(const std::string& picture, const std::string& place);
void setSoundNameReader(SoundNameReader reader);

// A new name in the trash: the file can still be put back.
void keepNote(const TrashedFile& file, const std::string& stored);

// Below the user's own trash, or that of another disk: what is deleted there is gone.
bool isInTrash(const std::string& path);
bool liesInTrash(const std::string& path); // by itself, not in a folder that was thrown away

#pragma GCC visibility pop

bool hasTrash(); // the user's own, which is made where other disks have one to show
// The trash of a disk that isn't the user's own, by the folder where the disk is mounted.
std::vector<std::string> disksWithTrash();
std::string trashOfDisk(const std::string& disk); // the folder with its files; "" without any
std::string diskOfTrash(const std::string& path); // that holds the path in its trash; "": none does
