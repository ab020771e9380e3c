// The dialogs of the library "FileDlg5" for those who open it by name, as the drawing library does: they keep the
// settings themselves and hand them over here. Programs that link the library use file_dialogs/file_dialogs.h.
//
//     Result<HMODULE> library = loadModule("FileDlg5");
//     auto* open = procAddress<decltype(GetFileOpen)>(*library, "GetFileOpen");
//
// All of them give IDOK or IDCANCEL, and run on the thread of the windows.
#pragma once

#include <string>

#include "platform/windows/dialogs/dialog.h"

enum FileDialogFlags : UINT {
    OfferVectorFormats = 1, // these four name what there is to choose from when no filter is given
    OfferBitmapFormats = 2,
    OfferVectorFormatsToo = 4, // the same as 1
    OfferResourceFiles = 8,
    OfferAnimationFormats = 0x80,
    ProposeWithoutExtension = 0x2000, // save only
};

// What a save dialog asks besides the name. Stored in settings.
enum SaveOption : int { SaveOptionAbsent = 0, SaveOptionOn = 1, SaveOptionOff = 2 };

struct tagBMPEXPORTOPTIONS {
    std::string path;
    int32_t format = 0; // the bitmap format's identifier
    RECT box;           // of the drawing, in hundredths of a millimetre
    int32_t posTab = 0; // the page that is shown, 0 to 4; above 3 begins with 0
    int32_t isSizeXY = 1, sizeX = 640, sizeY = 480, isProportion = 1;
    int32_t isSizeDPI = 0, sizeDPI = 75;
    int32_t bpp = 24;      // 1, 4, 8 or 24
    int32_t dithering = 0; // 0 to 2
    int32_t grayScale = 0; // 8 bits as greys
    int32_t ditherPalette = 0;
    int32_t compress = 1; // 1, 2, 4, 8 or 16, and the switches 0x40 and 0x80
    int32_t jpegQuality = 75;
    int32_t isSeparateColor = 0, colorSeparate = 2; // the plate, 2 to 5
    int32_t antialiasing = 0, transparent = 0;
    int32_t isbkgndcolor = 0;
    COLORREF bkgndcolor = 0xFFFFFF;
    int32_t options = 1; // 1: offers the page of the drawing
};

struct tagWMFEXPORTOPTIONS {
    std::string path; // only shown
    int32_t passedThrough[4] = {0, 0, 1, 1};
    int32_t posTab = 0; // 0 or 1
    int32_t passedThroughToo[2] = {};
    int32_t isPlaceableHeader = 1;
    int32_t isSeparateColor = 0, colorSeparate = 2; // the plate: 2 cyan, 3 magenta, 4 yellow, 5 black
};

#pragma GCC visibility push(default)
extern "C" {

// The filter: pairs of description and masks, "|" behind each; null = what the flags name. The path is proposed, and
// then chosen; the folder is where the dialog begins, and then where it ended, whatever the result. The pointers at the
// end may be null; the filter index counts from 1.
int GetFileOpen(const char* filter, std::string& path, HWND parent, UINT flags, const char* title, std::string& folder,
                int* filterIndex, int* preview);
// A negative filter index: the type that the path's extension has, or else that index. The text is shown as the
// information about the file, and gets what stood there; null = the dialog looks into the file.
int GetFileSave(const char* filter, std::string& path, std::string* text, HWND parent, UINT flags, const char* title,
                std::string& folder, int* filterIndex, int* password, int* selected, int* compressed, int* preview);

// How a drawing becomes a picture or a metafile. The record changes only with IDOK.
int DoDlgExportBmp(HWND parent, tagBMPEXPORTOPTIONS* record, const char* title); // null: the usual title
int DoDlgExportWmf(HWND parent, tagWMFEXPORTOPTIONS* record);
}
#pragma GCC visibility pop
