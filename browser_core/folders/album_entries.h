// Entries of albums follow the pictures that the program moves or renames. Nothing is ever searched for: what others do
// to a file leaves a dead entry.
#pragma once

#include <string>
#include <vector>

#include "platform/shell/file_operation.h"

// In these albums and in those below the folders; orders made by hand name the files as they are called now. Returns at
// once; on the owner's thread.
void followInAlbums(std::vector<std::string> albums, std::vector<std::string> folders, std::vector<MovedFile> moved);
