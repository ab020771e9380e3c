// The functions of the imaging dialogs library, which the imaging library loads by name.
#pragma once

#include <string>

#include "platform/base/types.h"

struct MSG;

// A segment of a JPEG file that can be restored.
struct JpegSegmentDescriptor {
    enum Source : int32_t { both, edited, backup };
    uint16_t marker = 0;
    uint32_t size = 0; // including marker and length
    uint64_t position = 0;
    int32_t source = both;
    int32_t keep = 1;       // whether the user wants to restore it
    std::string identifier; // the beginning of its data, at most 31 bytes
};

struct KxlDlgsInterface {
    uint32_t cbSize = sizeof(KxlDlgsInterface);
    uint32_t version = 1; // 0: the other members aren't set
    // Returns 1 for OK, 2 for Cancel, 0 if it couldn't be shown.
    int (*ShowPropertiesDialog)(HWND parent, int fileCount, const char** files, HIMAGE* images, const char* text,
                                int keywordSet, int value) = nullptr;
    // Corrects the image; returns 1 if the dialog was shown, even if the user has cancelled.
    int (*Filter1)(HIMAGE image) = nullptr;
    // Returns 1 for OK, 3 for Cancel, 0 if it couldn't be shown.
    int (*JpegMarkerRestoreDialog)(const char* path, JpegSegmentDescriptor* segments, int count,
                                   int* updateThumbnail) = nullptr;
    int (*ImageAssignText)(HWND parent, const char** files, int fileCount, int keywordSet, const char* text) = nullptr;
    void (*SetCallBack)(BOOL (*callback)(MSG* message)) = nullptr;
};

using KxlDlgsGetInterfaceFunction = int(KxlDlgsInterface* table);
