// An item of a folder. ItemData holds all that a scan reads from the disk, and is filled by workers; the rest of Item
// is used on the owner's thread only.
#pragma once

#include <array>
#include <string>

#include "browser_core/folders.h"
#include "platform/base/file_stamp.h"

struct ItemData {
    ItemIdList id; // relative to the folder
    std::string path;
    std::string linkTarget;                // empty if it isn't a shortcut, or one without a valid target
    std::string otherName;                 // the displayed name if it differs from the file name
    const std::string* typeName = nullptr; // shared by all items of a type; never freed
    uint64_t size = 0;
    FILETIME written, accessed, created;
    FileStamp note; // the sound file beside a picture
    int16_t icon = -1, openIcon = -1;
    uint8_t imageType = KpxNoImage;
    bool isFolder = false, hasSubFolders = false, isAlbum = false;
    bool isTypeByName = false; // true if the file wasn't opened for its imageType; later scans in the background do

    bool isShortcut() const { return !linkTarget.empty(); }
    const std::string& target() const { return isShortcut() ? linkTarget : path; }
    const char* displayName() const;
    FileStamp stamp() const { return {size, written}; }
    bool isChangedFrom(const ItemData& before) const;
    void setDisplayName(std::string name);
};

// Whether a picture contains texts and shooting data, and has a sound.
struct Indicators {
    bool text = false, shotData = false, audio = false;
};

struct Item {
    enum State : uint8_t { settled, added, changed, gone }; // other than `settled` only during a merge
    bool shows() const { return state == settled || state == changed; }

    ItemData data;
    KpxItem handle = nullptr;
    uint32_t position = 0;  // index in Folder::items()
    uint32_t shellRank = 0; // position in the order of the desktop's file manager
    int32_t userIndex = -1; // position in the order that the user has arranged; -1: none
    void* userData = nullptr;

    KpxRequest request = nullptr; // the pending request for the preview
    HIMAGE preview = 0;
    bool isVisible = false;
    bool isCacheOnly = false;   // the request uses only previews that exist already
    bool previewWanted = true;  // false after no preview could be made from the file
    bool awaitsNewName = false; // the last scan found neither the old nor the new name of an album's link
    State state = settled;
    bool indicatorsRead = false, indicatorsAsked = false;
    Indicators indicators;
};
