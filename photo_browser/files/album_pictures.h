// Albums contain links to pictures. Folders that aren't albums get the pictures themselves, and the album keeps its
// links.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/base/types.h"

class CAppContext;
enum class FileAction;

bool IsAlbum(const std::string& folder);
// True for links in albums. Links in other folders are files like any other.
bool IsAlbumEntry(const std::string& file);
// The suite's own folders for albums and for search results.
std::vector<std::string> FoldersOfAlbums(CAppContext& context);
// True for albums, for the suite's own folders for them, and for everything inside these.
bool HoldsAlbums(CAppContext& context, const std::string& folder);
// The text to show before these files are deleted: that a folder among the albums holds the pictures themselves, or
// that albums show any of the files, or pictures in folders among them. A single picture is only searched for if it
// lies beside the albums and looks like a copy: pictures are sorted out every day. 0 for none, nothing if the user has
// cancelled.
std::optional<UINT> WarningFromAlbums(CAppContext& context, HWND owner, const std::vector<std::string>& files);
// True if this is the folder of the albums itself, and any of the files is a picture from elsewhere. Whoever tidies up
// there would delete the originals, so these should stay where they are, except for those in the trash, which are being
// restored.
bool WantsOnlyCopies(CAppContext& context, const std::string& folder, const std::vector<std::string>& files);

// Pictures that are copied to folders instead of albums' entries, each with its new path.
struct AlbumPictures {
    std::vector<std::string> sources, targets;
    std::vector<std::string> outOfReach; // files that are, or lead to, a disk that doesn't answer
};
// Removes albums' entries from the files and returns their pictures. Does the same with folders that hold albums if
// `folder` is on another disk, and creates folders for these. Also does so for copies to other folders that don't
// hold albums: these may be synchronised with other computers or sent there, where links would lead nowhere. For the
// same reason, copies of symbolic links to files are the files. Also removes files that are out of reach.
AlbumPictures TakePicturesOfAlbums(CAppContext& context, std::vector<std::string>& files, const std::string& folder,
                                   FileAction action);
