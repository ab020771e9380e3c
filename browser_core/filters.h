// Which items a folder shows and a search finds.
#pragma once

#include <string>

#include "browser_core/events.h"

class ItemIdList;

// Made and filled by the functions in formats.h.
struct KpxExtFilter {
    std::string extensions; // "*.jpg;*.png;"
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
    KpxDatePictureChanged = 3, // by its own data, else written
    KpxDatePictureTaken = 4,   // by its own data, else created
};

// Null texts, and those without a word, let everything pass. Copied by who gets it.
struct KpxAdvFilter {
    const char* namePattern = nullptr; // part of a name, or with * ? [ ]
    // Words in the picture's own texts, joined by "and", "or" and "not"; "phrases" in quotes; * and ? inside words.
    const char* description = nullptr;
    const char* author = nullptr;
    const char* comment = nullptr;
    const char* keywords = nullptr;
    int32_t caseSensitive = 0;
    int32_t wholeWords = 0;

    int32_t dateKind = KpxDateWritten;
    int32_t hasFrom = 0, hasTo = 0;
    FILETIME from, to; // local time

    int32_t sizeCondition = 0; // 0 none, 1 at least, 2 at most
    uint64_t sizeLimit = 0;

    int32_t classMask = KpxAllClasses;
    const KpxExtFilter* extensions = nullptr;
};

struct KpxSearchCriteria {
    const ItemIdList* places = nullptr;
    int32_t count = 0;
    const char* targetFolder = nullptr; // gets a link to each find
    HWND owner = nullptr;
    int32_t subFolders = 0;
    KpxAdvFilter filter;
};

using KpxSearch = struct KpxSearchTag*;

#pragma GCC visibility push(default)
extern "C" {
KpxSearch KpxSearchStart(const KpxSearchCriteria* criteria);
int KpxSearchStillRunning(KpxSearch search);
void KpxSearchStop(KpxSearch search); // once for each search, also when it has ended by itself
}
#pragma GCC visibility pop
