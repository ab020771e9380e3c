// The user's options for slide shows, as stored in the settings.
#pragma once

#include "browser_core/events.h"
#include "photo_browser/base/slide_show_params.h"

enum class SlideScope {
    Selected = 0,
    Folder = 1,    // begins with the first selected file
    SubFolders = 2 // includes all subfolders
};

struct SlideShowSettings {
    int scope = int(SlideScope::Folder);
    bool bitmaps = true, drawings = true, films = true, sounds = true; // types of files to show
    bool hidesPointer = true;
    int advances = 0; // 0: manually, 1: after `seconds`
    float seconds = 5;
    SlideShowParams show;

    bool Shows(int type) const; // type: KpxImageType
    SlideShowParams GetParams() const;
    bool Takes(SlideScope which) const { return scope == int(which); }
};

SlideShowSettings LoadSlideShowSettings();
void SaveSlideShowSettings(SlideShowSettings settings);
