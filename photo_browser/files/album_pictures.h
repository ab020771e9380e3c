// Albums contain links to pictures. Folders that aren't albums get the pictures themselves, and the album keeps its
// links.
#pragma once

#include <string>
#include <string_view>
#include <vector>

bool IsAlbum(const std::string& folder);
bool IsAlbumData(std::string_view name); // true for the suite's own files in albums
// True for links in albums. Links in other folders are files like any other.
bool IsAlbumEntry(const std::string& file);

// Pictures that are copied to folders instead of albums' entries, each with its new path.
struct AlbumPictures {
    std::vector<std::string> sources, targets;
};
// Removes albums' entries from the files and returns their pictures. Does the same with whole albums if the folder is
// on another disk, and creates folders for these.
AlbumPictures TakePicturesOfAlbums(std::vector<std::string>& files, const std::string& folder);
