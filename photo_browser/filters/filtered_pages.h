// What a filter page does, done to all pages of a picture. On any thread.
#pragma once

#include "photo_browser/filters/filter_page.h"

enum class CameraData { Keep, Drop }; // with all else that isn't the picture or its colours

// A new image with what the old one knows of its file; empty when a page fails.
OwnedImage FilteredPages(const PictureChange& change, CameraData data, HIMAGE image);
bool ShowsTheSame(HIMAGE before, HIMAGE filtered);
