// The suite's file dialogs for drawings. Their library is loaded for each call; the last settings are restored. The
// result is IDOK or IDCANCEL. If the library is missing, an error message is shown and the result is IDCANCEL.
#pragma once

#include "common/file_dialogs.h"

enum DrawingDialogFlags : uint32_t {
    askSelected = 1, // save dialog: this and the next two show an option
    askPassword = 2,
    askCompressed = 4,
    bitmapFormats = 8, // this and the next two select the file types if `filter` is null
    vectorFormats = 0x10,
    resourceFiles = 0x20,
    extraButton = 0x40,
};

#pragma GCC visibility push(default)
extern "C" {
// Settings are stored in `section`. A title below 65536 is the id of a text of the library. *options: 1 for only the
// selection, plus 2 for compressed.
int FileDlgDoSaveDialog(uint32_t flags, const char* section, HWND parent, const char* title, const char* filter,
                        std::string* text, std::string& path, int* options);
int FileDlgDoOpenDialog(uint32_t flags, const char* section, HWND parent, const char* title, const char* filter,
                        std::string& path, int* options);
// These two return the options in the record. The area is in hundredths of a millimetre.
int FileDlgDoExportWmfDialog(HWND parent, const char* path, tagWMFEXPORTOPTIONS* options);
int FileDlgDoExportBmpDialog(HWND parent, const char* path, int left, int top, int right, int bottom,
                             tagBMPEXPORTOPTIONS* options);
}
#pragma GCC visibility pop
