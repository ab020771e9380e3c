// Albums: folders of links to pictures. They are marked read-only, bring an icon, and keep a small data file.
#pragma once

#include <string>

struct AlbumState {
    bool isAlbum = false;
    bool isBeingFilled = false; // by a search, which never looks into such albums
};
AlbumState albumState(const std::string& folder);
void setBeingFilled(const std::string& album, bool on);
bool createAlbum(const std::string& folder, bool isBeingFilled);

// What the suite itself keeps in folders and never lists.
bool isSideFile(std::string_view name);
