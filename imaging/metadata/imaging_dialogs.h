// Dialogs about image files. They live in a library that is loaded only while one is open; without it the result is 0.
#pragma once

#include "imaging/metadata/dialogs_interface.h"

#pragma GCC visibility push(default)

extern "C" {
int KxlImageProperties(HWND parent, int fileCount, const char** files, HIMAGE* images, const char* text, int keywordSet,
                       int value); // 1 OK, 2 cancel
int KblImageAssignText(HWND parent, const char** files, int fileCount, int keywordSet, const char* text);
int KblAutoCorrectImage(HWND parent, HIMAGE image); // 24 bits; changed where it stands, unless the user cancels
}

#pragma GCC visibility pop

class ImagingDialogs {
public:
    ImagingDialogs();
    ~ImagingDialogs();
    ImagingDialogs(const ImagingDialogs&) = delete;

    // A dialog of the table, or null when it isn't there.
    template <typename Function>
    Function* get(Function* KxlDlgsInterface::*dialog) const {
        return table.*dialog;
    }

private:
    HMODULE module = nullptr;
    KxlDlgsInterface table;
};
