// What the user has chosen for slide shows, as it stands in the settings.
#pragma once

#include "browser_core/events.h"
#include "photo_browser/base/slide_show_params.h"

enum class SlideScope {
    Selected = 0,
    Folder = 1,    // from the first selected file on
    SubFolders = 2 // everything below the folder as well
};

struct SlideShowSettings {
    SlideScope scope = SlideScope::Folder;
    bool bitmaps = true, drawings = true, films = true, sounds = true; // which files are shown
    SlideShowParams show;

    bool Shows(int type) const; // KpxImageType
};

SlideShowSettings LoadSlideShowSettings();
