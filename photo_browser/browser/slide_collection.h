// Collects the files of a folder for a slide show, according to the settings.
#pragma once

#include "photo_browser/browser/item_selection.h"
#include "photo_browser/shell/slide_show_settings.h"

// In the folder's order. If the whole folder is shown, the start index is that of the first selected file. goOn is
// called after each item; if it returns false, this function ends and returns false.
bool CollectSlides(KpxFolder folder, const CItemSelection& selection, SlideShowSettings& settings, SlideList& slides,
                   const std::function<bool()>& goOn);
