// Where scans, captures, downloads and copies are proposed to go.
#pragma once

#include <string>

class CBrowserWnd;

// The folder that the browser shows or, for an album or search results, that of the user's pictures.
std::string FolderForNewPictures(const CBrowserWnd& browser);
