// Applies the change of a filter page to all pages of a picture. Can be called on any thread.
#pragma once

#include "photo_browser/filters/filter_page.h"

enum class CameraData { Keep, Drop }; // Drop: removes all metadata except the colour profile

// Returns a new image with the metadata and format data of the old one. Empty if the change fails for a page.
OwnedImage FilteredPages(const PictureChange& change, CameraData data, HIMAGE image);
bool ShowsTheSame(HIMAGE before, HIMAGE filtered);
