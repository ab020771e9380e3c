// Updates the links in albums when the program moves or renames pictures. There is no search for pictures that other
// programs have moved: their links stay broken.
#pragma once

#include <string>
#include <vector>

#include "platform/shell/file_operation.h"

// Updates the links in these albums, in all albums below the folders, and in those of other collections: below folders
// of the same names beside and above the moved files. Also updates the names in manually arranged orders. Returns
// immediately; the work is done in the background. To be called on the owner's thread.
void followInAlbums(std::vector<std::string> albums, std::vector<std::string> folders, std::vector<MovedFile> moved);
