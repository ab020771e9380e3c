// Where pictures lie on a card, and which files belong to them. Names that begin with a dot count for nothing, as in
// the browser: deleted pictures lie there, and what other programs leave behind. Without windows, from any thread.
#pragma once

#include <map>
#include <stop_token>
#include <string>
#include <unordered_map>
#include <vector>

enum class SearchDepth { Folder, Tree };
// The first folder with a photograph; only without any the first with another picture, and then with a film. "": none.
// What cameras fill, "DCIM", goes before all else there.
std::string FindMediaFolder(const std::string& root, SearchDepth depth);
// On the volume: a folder that was used before and has pictures now, else a search, else the volume itself.
std::string FindCardFolder(const std::string& volume, const std::vector<std::string>& usedBefore);
bool IsCard(const std::string& folder);        // the whole of one, or of a copy: cameras keep all they make in "DCIM"
std::string FindCard();                        // where the card is mounted that was put in last; "": there is none
std::string CardOf(const std::string& folder); // on which the folder lies; "": on none
bool LiesOn(const std::string& folder, const std::string& card); // under any name

struct CardFolder {
    std::string path;
    std::vector<std::string> pictures; // photographs and films
    std::vector<std::string> notes;    // sounds beside them
    std::vector<std::string> others;   // beside this folder, which the camera filled before or after it
    std::map<std::string, int> left;   // "MP4": how many photographs and films of the card lie in none of these folders
};
CardFolder ReadCardFolder(const std::string& path, const std::stop_token& stop = {}); // looks through all of the card

std::vector<std::string> WithNotes(const std::string& picture, const CardFolder& from);

// The numbers that a folder's files have behind their names: 0 and 2 for "photo.jpg" when "photo.jpg" and
// "Photo (2).JPG" lie there.
using NumbersOfNames = std::unordered_map<std::string, std::vector<int>>;
NumbersOfNames ReadNumbers(const std::string& folder);

// The picture's copy from an earlier transfer, when it and its notes stand there byte for byte; "": none.
std::string FindCopy(const std::string& picture, const CardFolder& from, const std::string& to,
                     const NumbersOfNames& numbers, const std::stop_token& stop = {});

// Pictures with their notes, each with its new place. Those that share a name keep sharing one: where any of them is
// taken, all get the same number.
struct FileTransfer {
    std::vector<std::string> sources, targets;
};
FileTransfer PlanTransfer(const std::vector<std::string>& pictures, const CardFolder& from, const std::string& to);
