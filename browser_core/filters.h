// Filters for the items of folders and for searches.
#pragma once

#include <string>

#include "browser_core/events.h"

class ItemIdList;

// Created and changed by the functions in formats.h.
struct KpxExtFilter {
    std::string extensions; // for example "*.jpg;*.png;"
};

enum KpxFilterClass : int32_t {
    KpxVirtualItems = 1,
    KpxVirtualFolders = 2,
    KpxFolders = 4,
    KpxOtherFiles = 8,
    KpxBitmapFiles = 0x10,
    KpxDrawingFiles = 0x20,
    KpxFlicFiles = 0x40,
    KpxAllClasses = -1,
};

enum KpxDateKind : int32_t {
    KpxDateWritten = 0,
    KpxDateCreated = 1,
    KpxDateAccessed = 2,
    KpxDatePictureChanged = 3, // the date in the picture's metadata, otherwise the date of the last change of the file
    KpxDatePictureTaken = 4,   // the date in the picture's metadata, otherwise the creation date of the file
};

// Texts that are null or contain no word accept every file. Functions copy the filter, so it may be freed after the
// call.
struct KpxAdvFilter {
    const char* namePattern = nullptr; // a part of the name, or a pattern with * ? [ ]
    // Words in the metadata of the picture, joined by "and", "or" and "not". "Phrases" are quoted, and words may
    // contain * and ?.
    const char* description = nullptr;
    const char* author = nullptr;
    const char* comment = nullptr;
    const char* keywords = nullptr;
    int32_t caseSensitive = 0;
    int32_t wholeWords = 0;

    int32_t dateKind = KpxDateWritten;
    int32_t hasFrom = 0, hasTo = 0;
    FILETIME from, to; // in local time

    int32_t sizeCondition = 0; // 0: none, 1: minimum, 2: maximum
    uint64_t sizeLimit = 0;

    int32_t classMask = KpxAllClasses;
    const KpxExtFilter* extensions = nullptr;
};

struct KpxSearchCriteria {
    const ItemIdList* places = nullptr;
    int32_t count = 0;
    const char* targetFolder = nullptr; // receives a link to each file that is found
    HWND owner = nullptr;
    int32_t subFolders = 0;
    KpxAdvFilter filter;
};

using KpxSearch = struct KpxSearchTag*;

#pragma GCC visibility push(default)
extern "C" {
KpxSearch KpxSearchStart(const KpxSearchCriteria* criteria);
int KpxSearchStillRunning(KpxSearch search);
void KpxSearchStop(KpxSearch search); // must be called once for each search, also if it has finished
}
#pragma GCC visibility pop
