// Reads a folder: its entries, their types, and which of them pass the filter. Can be called on any thread.
#pragma once

#include <optional>
#include <stop_token>
#include <unordered_map>
#include <vector>

#include "browser_core/folders/item_filter.h"
#include "platform/base/file.h"

// The results of the previous scan for a file. Only new and changed files are opened again.
struct KnownFile {
    FileStamp stamp;
    uint8_t imageType = KpxNoImage;
    bool passes = true;     // false if it didn't pass the filter, or the filter may have changed
    std::string linkTarget; // as in ItemData
    bool isTypeByName = false;
};
using KnownFiles = std::unordered_map<std::string, KnownFile>; // by file name

struct ScanResult {
    bool isThere = false;        // false if the folder couldn't be opened; its items are removed then
    std::vector<ItemData> items; // in the order of the desktop's file manager
    KnownFiles hidden;           // files that the filter hides, although their names are those of pictures
};

// How new and changed pictures are recognised. Opening them takes seconds for hundreds on a server.
enum class NewPictures { Opened, Named };
// After a request to stop, the result is incomplete.
ScanResult scanFolder(const ItemIdList& place, const ItemFilter& filter, const KnownFiles& known = {},
                      NewPictures way = NewPictures::Opened, const std::stop_token& stop = {});
ItemData itemData(const ShellItem& item); // doesn't open the file: imageType and isAlbum aren't set
// Data for filters, for a file that comes from no ShellFolder listing. Sets no names or icons.
ItemData fileData(const std::string& path, const FileInfo& info);
bool isSystemFile(const FileInfo& info);
void lookInside(ItemData& item); // sets imageType or isAlbum
bool hidesExtensions();          // a setting of the user
