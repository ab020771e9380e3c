// Albums: folders with links to pictures. They are marked as read-only, and contain an icon and a small data file.
#pragma once

#include <string>

struct AlbumState {
    bool isAlbum = false;
    bool isBeingFilled = false; // a search is adding links; searches skip such albums
};
AlbumState albumState(const std::string& folder);
void setBeingFilled(const std::string& album, bool on);
bool createAlbum(const std::string& folder, bool isBeingFilled);
