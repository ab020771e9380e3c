// One look at a place: what is in it, what kind of files they are, and which of them pass the filter. From any thread.
#pragma once

#include <optional>
#include <unordered_map>
#include <vector>

#include "browser_core/folders/item_filter.h"
#include "platform/base/file.h"

// What the last look found out about a file, so that only new and changed ones are opened.
struct KnownFile {
    FileStamp stamp;
    uint8_t imageType = KpxNoImage;
    bool passes = true; // the same filter as now
};
using KnownFiles = std::unordered_map<std::string, KnownFile>; // by name

struct ScanResult {
    bool isThere = false;        // else everything in it has gone with it
    std::vector<ItemData> items; // in the desktop's order
};

ScanResult scanFolder(const ItemIdList& place, const ItemFilter& filter, const KnownFiles& known = {});
ItemData itemData(const ShellItem& item); // all but what is found out by opening it
// Of a file or folder that no list has told of: what a filter asks for, without names and icons.
ItemData fileData(const std::string& path, const FileInfo& info);
bool isNeverShown(std::string_view name); // what programs keep for themselves
bool isSystemFile(const FileInfo& info);
void lookInside(ItemData& item); // the type of its picture, or whether it is an album
bool hidesExtensions();          // the user's choice
