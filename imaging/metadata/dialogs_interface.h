// What the imaging dialogs offer to the imaging library, which opens them by name.
#pragma once

#include <string>

#include "platform/base/types.h"

struct MSG;

// A segment of a JPEG file that may be restored.
struct JpegSegmentDescriptor {
    enum Source : int32_t { both, edited, backup };
    uint16_t marker = 0;
    uint32_t size = 0; // with marker and length
    uint64_t position = 0;
    int32_t source = both;
    int32_t keep = 1;       // the user's choice
    std::string identifier; // how its data begin, at most 31 bytes
};

struct KxlDlgsInterface {
    uint32_t cbSize = sizeof(KxlDlgsInterface);
    uint32_t version = 1; // 0: nothing is filled in
    // 1 OK, 2 cancel, 0 it wasn't shown.
    int (*ShowPropertiesDialog)(HWND parent, int fileCount, const char** files, HIMAGE* images, const char* text,
                                int keywordSet, int value) = nullptr;
    int (*Filter1)(HIMAGE image) = nullptr; // corrects it; 1 when the dialog was shown, also when it was cancelled
    // 1 OK, 3 cancel, 0 it couldn't be shown.
    int (*JpegMarkerRestoreDialog)(const char* path, JpegSegmentDescriptor* segments, int count,
                                   int* updateThumbnail) = nullptr;
    int (*ImageAssignText)(HWND parent, const char** files, int fileCount, int keywordSet, const char* text) = nullptr;
    void (*SetCallBack)(BOOL (*callback)(MSG* message)) = nullptr;
};

using KxlDlgsGetInterfaceFunction = int(KxlDlgsInterface* table);
