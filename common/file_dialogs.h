// The dialogs of the library "FileDlg5" for callers that load it by name, like the drawing library. They store the
// settings themselves and pass them as arguments. Programs that link the library use file_dialogs/file_dialogs.h.
//
//     Result<HMODULE> library = loadModule("FileDlg5");
//     auto* open = procAddress<decltype(GetFileOpen)>(*library, "GetFileOpen");
//
// All functions return IDOK or IDCANCEL and must be called on the main thread.
#pragma once

#include <string>

#include "platform/windows/dialogs/dialog.h"

enum FileDialogFlags : UINT {
    OfferVectorFormats = 1, // the first four flags determine the offered formats if no filter is given
    OfferBitmapFormats = 2,
    OfferVectorFormatsToo = 4, // has the same effect as OfferVectorFormats
    OfferResourceFiles = 8,
    OfferAnimationFormats = 0x80,
    ProposeWithoutExtension = 0x2000, // only for saving
};

// Additional check boxes of a save dialog. The values are stored in the settings.
enum SaveOption : int { SaveOptionAbsent = 0, SaveOptionOn = 1, SaveOptionOff = 2 };

struct tagBMPEXPORTOPTIONS {
    std::string path;
    int32_t format = 0; // identifier of the bitmap format
    RECT box;           // bounds of the drawing, in hundredths of a millimetre
    int32_t posTab = 0; // index of the last shown page, 0 to 4; above 3, the dialog opens with page 0
    int32_t isSizeXY = 1, sizeX = 640, sizeY = 480, isProportion = 1;
    int32_t isSizeDPI = 0, sizeDPI = 75;
    int32_t bpp = 24;      // 1, 4, 8 or 24
    int32_t dithering = 0; // 0 to 2
    int32_t grayScale = 0; // with 8 bits: greys instead of colours
    int32_t ditherPalette = 0;
    int32_t compress = 1; // 1, 2, 4, 8 or 16, combined with the flags 0x40 and 0x80
    int32_t jpegQuality = 75;
    int32_t isSeparateColor = 0, colorSeparate = 2; // colorSeparate: the plate, 2 to 5
    int32_t antialiasing = 0, transparent = 0;
    int32_t isbkgndcolor = 0;
    COLORREF bkgndcolor = 0xFFFFFF;
    int32_t options = 1; // 1: offers to export the whole page of the drawing
};

struct tagWMFEXPORTOPTIONS {
    std::string path; // only displayed
    int32_t passedThrough[4] = {0, 0, 1, 1};
    int32_t posTab = 0; // index of the current page, 0 or 1
    int32_t passedThroughToo[2] = {};
    int32_t isPlaceableHeader = 1;
    int32_t isSeparateColor = 0, colorSeparate = 2; // colorSeparate: 2 cyan, 3 magenta, 4 yellow, 5 black
};

#pragma GCC visibility push(default)
extern "C" {

// filter: pairs of description and masks, each followed by "|"; null = determined by the flags. path: the proposed
// file, then the chosen one. folder: the initial folder, then the last one, whatever the result. The pointers at the
// end may be null; filter indices begin with 1.
int GetFileOpen(const char* filter, std::string& path, HWND parent, UINT flags, const char* title, std::string& folder,
                int* filterIndex, int* preview);
// If the filter index is negative, the type is chosen by the extension of the path, or else by the absolute value of
// the index. *text is displayed as information about the file, and receives the displayed text; null = the dialog reads
// it from the file.
int GetFileSave(const char* filter, std::string& path, std::string* text, HWND parent, UINT flags, const char* title,
                std::string& folder, int* filterIndex, int* password, int* selected, int* compressed, int* preview);

// The options for exporting a drawing to a picture or metafile. The record is changed only if the result is IDOK.
int DoDlgExportBmp(HWND parent, tagBMPEXPORTOPTIONS* record, const char* title); // title null: the default one
int DoDlgExportWmf(HWND parent, tagWMFEXPORTOPTIONS* record);
}
#pragma GCC visibility pop
