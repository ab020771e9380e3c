// The files of a slide show, as the settings choose them from a folder.
#pragma once

#include "photo_browser/browser/item_selection.h"
#include "photo_browser/shell/slide_show_settings.h"

// In the folder's order. The start index of a show of the whole folder is the first selected file's. goOn is asked
// after each item; false: it ended the collection.
bool CollectSlides(KpxFolder folder, const CItemSelection& selection, SlideShowSettings& settings, SlideList& slides,
                   const std::function<bool()>& goOn);
