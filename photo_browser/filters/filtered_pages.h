// Applies the change of a filter page to all pages of a picture. Can be called on any thread.
#pragma once

#include <vector>

#include "photo_browser/filters/filter_page.h"

enum class CameraData { Keep, Drop }; // Drop: removes all metadata except the colour profile

// The first page and the others, without the small copies that many cameras and scanners add.
std::vector<HIMAGE> PagesOf(HIMAGE image);
// Returns a new image with the metadata and format data of the old one. Empty if the change fails for a page.
OwnedImage FilteredPages(const PictureChange& change, CameraData data, HIMAGE image);
// Returns the new pages as one picture, without the data of the old ones. Empty if the change fails for a page.
OwnedImage ChangedPages(HIMAGE image, const PictureChange& change);
// Whether both look the same: their depths and the colours of hidden pixels don't count.
bool IsSamePage(HIMAGE page, HIMAGE other);
bool ShowsTheSame(HIMAGE before, HIMAGE filtered); // compares all pages
