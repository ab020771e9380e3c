// A filter page on all pages of a picture.
#pragma once

#include "imaging/core/owned_image.h"

class CFilterPage;

// A new image with what the old one knows of its file; empty when a page fails.
OwnedImage FilteredPages(CFilterPage& filter, HIMAGE image);
