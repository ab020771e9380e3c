// The user's preferences as they stand in the settings.
#pragma once

#include <string>
#include <vector>

#include "platform/base/result.h"
#include "platform/base/types.h"

struct FormatChoice {
    std::string name; // of the browser core, "JPG"
    int shown = 1;
    bool operator==(const FormatChoice&) const = default;
};

// As a new program starts; LoadPreferences() has defaults of its own for what is missing in the settings.
struct Preferences {
    int DisplayAllFiles = 1, EnableHilite = 1, DisplayFolders = 1;
    std::vector<FormatChoice> formats;
    int displayOptions[4] = {1, 1, 1, 1}; // not stored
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
