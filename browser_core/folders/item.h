// What a folder lists. Everything that a look at the disk finds out stands in ItemData, which workers fill; the rest
// belongs to the owner's thread.
#pragma once

#include <array>
#include <string>

#include "browser_core/folders.h"
#include "platform/base/file_stamp.h"

struct ItemData {
    ItemIdList id; // relative to the folder
    std::string path;
    std::string linkTarget;                // of a shortcut that leads somewhere, else ""
    std::string otherName;                 // for display, when it isn't simply the end of the path
    const std::string* typeName = nullptr; // one text for all items of a type; lives for ever
    uint64_t size = 0;
    FILETIME written, accessed, created;
    FileStamp note; // of the sound beside a picture
    int16_t icon = -1, openIcon = -1;
    uint8_t imageType = KpxNoImage;
    bool isFolder = false, hasSubFolders = false, isAlbum = false;

    bool isShortcut() const { return !linkTarget.empty(); }
    const std::string& target() const { return isShortcut() ? linkTarget : path; }
    const char* displayName() const;
    FileStamp stamp() const { return {size, written}; }
    bool isChangedFrom(const ItemData& before) const;
    void setDisplayName(std::string name);
};

// What shooting data and sounds a picture has.
struct Indicators {
    bool text = false, shotData = false, audio = false;
};

struct Item {
    enum State : uint8_t { settled, added, changed, gone }; // settled, except while a merge tells what it found
    bool shows() const { return state == settled || state == changed; }

    ItemData data;
    KpxItem handle = nullptr;
    uint32_t position = 0;  // in the folder's order
    uint32_t shellRank = 0; // in the desktop's order
    int32_t userIndex = -1; // in the user's own order
    void* userData = nullptr;

    KpxRequest request = nullptr; // of the preview
    HIMAGE preview = 0;
    bool isVisible = false;
    bool isCacheOnly = false;  // the request makes nothing anew
    bool previewWanted = true; // false once the file was found to give none
    State state = settled;
    bool indicatorsRead = false, indicatorsAsked = false;
    Indicators indicators;
};
