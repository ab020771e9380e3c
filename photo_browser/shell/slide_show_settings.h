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
    int scope = int(SlideScope::Folder);
    bool bitmaps = true, drawings = true, films = true, sounds = true; // which files are shown
    bool hidesPointer = true;
    int advances = 0; // 0: by hand, 1: after so many seconds
    float seconds = 5;
    SlideShowParams show;

    bool Shows(int type) const; // KpxImageType
    SlideShowParams GetParams() const;
    bool Takes(SlideScope which) const { return scope == int(which); }
};

SlideShowSettings LoadSlideShowSettings();
void SaveSlideShowSettings(SlideShowSettings settings);
