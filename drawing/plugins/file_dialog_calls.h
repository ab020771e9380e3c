// The suite's file dialogs for drawings: opened by name for each call, with what was chosen the last time. The result
// is IDOK or IDCANCEL; without the dialogs the user reads why, and the answer is IDCANCEL.
#pragma once

#include "common/file_dialogs.h"

enum DrawingDialogFlags : uint32_t {
    askSelected = 1, // save: these three offer a choice
    askPassword = 2,
    askCompressed = 4,
    bitmapFormats = 8, // these three tell what there is to choose from when there is no filter
    vectorFormats = 0x10,
    resourceFiles = 0x20,
    extraButton = 0x40,
};

#pragma GCC visibility push(default)
extern "C" {
// Settings are kept in the section. A title below 65536 is the id of one of the library's texts. Options: 1 when only
// the selection is wanted, plus 2 for compressed.
int FileDlgDoSaveDialog(uint32_t flags, const char* section, HWND parent, const char* title, const char* filter,
                        std::string* text, std::string& path, int* options);
int FileDlgDoOpenDialog(uint32_t flags, const char* section, HWND parent, const char* title, const char* filter,
                        std::string& path, int* options);
// They fill the record themselves. The area is in hundredths of a millimetre.
int FileDlgDoExportWmfDialog(HWND parent, const char* path, tagWMFEXPORTOPTIONS* options);
int FileDlgDoExportBmpDialog(HWND parent, const char* path, int left, int top, int right, int bottom,
                             tagBMPEXPORTOPTIONS* options);
}
#pragma GCC visibility pop
