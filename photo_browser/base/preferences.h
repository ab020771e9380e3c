// The user's preferences as stored in the settings.
#pragma once

#include <string>
#include <vector>

#include "platform/base/result.h"
#include "platform/base/types.h"

struct FormatChoice {
    std::string name; // name of a format in the browser core, such as "JPG"
    int shown = 1;
    bool operator==(const FormatChoice&) const = default;
};

// The initial values of a new object. For values that are missing in the settings, LoadPreferences() has defaults of
// its own.
struct Preferences {
    int DisplayAllFiles = 1, EnableHilite = 1, DisplayFolders = 1;
    std::vector<FormatChoice> formats;
    int displayOptions[4] = {1, 1, 1, 1}; // not stored in the settings
    std::string CachePath, Skin;
    int ThumbSkin = 0, ThumbnailSize = 0;
    std::string AudioEditorPathName;
    int DefaultJPEGQuality = 80, TransformTrim = 0, ExifKeepMakerNote = 0, DeviceChangeNotify = 0;
    int EditorImageMode = 1, EditorBkColor = 0x808080, EditorSaveAsPreferRegPath = 0;
    std::string AlbumsFolder, MyPicturesFolder, SearchResultsFolder;
    int Shell = 1;

    void Load();
    Result<void> SaveWhatDiffers(const Preferences& from) const;
};
