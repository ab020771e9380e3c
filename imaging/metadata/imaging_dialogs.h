// Dialogs for image files. They are in a separate library, which is loaded only while a dialog is open. If it isn't
// installed, functions return 0.
#pragma once

#include "imaging/metadata/dialogs_interface.h"

#pragma GCC visibility push(default)

extern "C" {
int KxlImageProperties(HWND parent, int fileCount, const char** files, HIMAGE* images, const char* text, int keywordSet,
                       int value); // returns 1 for OK, 2 for Cancel
int KblImageAssignText(HWND parent, const char** files, int fileCount, int keywordSet, const char* text);
int KblAutoCorrectImage(HWND parent, HIMAGE image); // for 24 bits; changes the image itself, unless the user cancels
}

#pragma GCC visibility pop

class ImagingDialogs {
public:
    ImagingDialogs();
    ~ImagingDialogs();
    ImagingDialogs(const ImagingDialogs&) = delete;

    // Returns a function of the table, or null if it isn't available.
    template <typename Function>
    Function* get(Function* KxlDlgsInterface::*dialog) const {
        return table.*dialog;
    }

private:
    HMODULE module = nullptr;
    KxlDlgsInterface table;
};
