// Finds the folders with pictures on a memory card, and the files that belong to a picture. Names that begin with a dot
// are ignored, as in the browser: they are deleted pictures and files of other systems. Doesn't use windows, so it can
// be called on any thread.
#pragma once

#include <map>
#include <set>
#include <stop_token>
#include <string>
#include <unordered_map>
#include <vector>

enum class SearchDepth { Folder, Tree };
// Returns the first folder with a photograph or, if there is none, with another picture or a film; "" if there is
// nothing. Folders in "DCIM", the standard folder of cameras, are searched first.
std::string FindMediaFolder(const std::string& root, SearchDepth depth);
// Returns a folder of the volume that was used before and contains pictures now. If there is none, searches the volume;
// without a result, returns the volume itself.
std::string FindCardFolder(const std::string& volume, const std::vector<std::string>& usedBefore);
bool IsCard(const std::string& folder); // whether it is the root of a card or of a copy, which has a folder "DCIM"
std::string FindCard();                 // mount point of the card, preferring cards of cameras; "" if there is none
std::string FindCameraOnCable();        // the same for cameras and phones that the desktop has mounted for its programs
std::string CardOf(const std::string& folder); // the card that contains the folder; "" if it isn't on a card
// The same for cards of cameras and for telephones that are connected now; "" also for copies of a card.
std::string CameraWith(const std::string& folder);
bool LiesOn(const std::string& folder, const std::string& card); // also detects it through links

struct CardFolder {
    std::string path;
    std::vector<std::string> pictures; // photographs and films
    std::vector<std::string> notes;    // sounds in the same folder
    std::vector<std::string> others;   // the camera's folders beside this one, and other cards with pictures
    // Counts the photographs and films that the import doesn't offer by extension, for example "MP4". On telephones,
    // those in `others` are missing, since asking for each file takes long there.
    std::map<std::string, int> left;
    std::map<std::string, uint64_t> sizes; // of the pictures by path, without links
    bool isOnCard = false;                 // false for telephones and other slow disks, too
};
// Also searches the rest of the card, but on phones and other slow disks only the folder "DCIM".
CardFolder ReadCardFolder(const std::string& path, const std::stop_token& stop = {});
// The camera's next folder whose pictures weren't imported, as "101CANON" after "100CANON"; "" if there is none. Cards
// are emptied after the import, so all their folders count. Telephones keep their pictures: there, only those behind
// this one count. Folders without a number are never returned.
enum class CameraFolders { All, Behind };
std::string NextFolderOfCamera(const CardFolder& card, const std::set<std::string>& imported, CameraFolders which);
// Whether another card has taken the place of this one since: there are pictures with the same names, but none of them
// has its size.
bool WasExchanged(const CardFolder& card, const std::stop_token& stop = {});

// Pictures with their notes, except notes that belong to some of the others, too.
std::set<std::string> WithNotes(const std::vector<std::string>& pictures, const std::vector<std::string>& others,
                                const CardFolder& from);

// The numbers that are appended to each name in a folder: 0 and 2 for "photo.jpg" if the folder contains "photo.jpg"
// and "Photo (2).JPG".
using NumbersOfNames = std::unordered_map<std::string, std::vector<int>>;
NumbersOfNames ReadNumbers(const std::string& folder);

// What a copy has in common with its original. A JPEG file that has got a title still has the same picture.
enum class CopyHas { SamePicture, SameContent };
// Returns the picture's copy from an earlier import, or "" if there is none. Its notes must have equal copies.
std::string FindCopy(const std::string& picture, const CardFolder& from, const std::string& to,
                     const NumbersOfNames& numbers, CopyHas wanted, const std::stop_token& stop = {});

// Pictures and their notes with their new paths. Files with the same base name keep a common name: if it is already
// used, all get the same number.
struct FileTransfer {
    std::vector<std::string> sources, targets;
};
FileTransfer PlanTransfer(const std::vector<std::string>& pictures, const CardFolder& from, const std::string& to);
