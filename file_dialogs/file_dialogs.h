// Asks which file to open or where to save, with a preview of what is chosen. The dialogs remember folder, file type
// and options by themselves, each place of the program under a section of its own.
//
//     std::string path;
//     if (OsdDoOpenDialog(OsdBitmapFormats, "OpenSaveDlgs\\EditorOpen", *this, nullptr, 0, nullptr, path) == IDOK)
//         open(path);
#pragma once

#include "browser_core/events.h"
#include "common/file_dialogs.h"

enum OsdFlags : UINT {
    OsdAskSelected = 1, // save: these three offer an option
    OsdAskPassword = 2,
    OsdAskCompressed = 4,
    OsdBitmapFormats = 8, // these three name what there is to choose from when no filter is given
    OsdVectorFormats = 0x10,
    OsdResourceFiles = 0x20,
    OsdExtraButton = 0x40,      // has no visible effect
    OsdLastFolder = 0x80,       // save: begins in the remembered folder; else in the path's, if it has one
    OsdLastFolderFirst = 0x100, // save: the same, but in the path's while nothing is remembered
    OsdUniqueName = 0x200,      // save: "photo (1).jpg" when there is a photo.jpg
    OsdTypeOfName = 0x400,      // save: the file type is that of the path's extension, if there is one
};

enum OsdResult : int { OsdSelected = 1, OsdCompressed = 2 };

// A text, or one of the resource module's by its id. 0: the usual title.
class OsdTitle {
public:
    OsdTitle(int id)
        : id(UINT(id)) {}
    OsdTitle(const char* text)
        : text(text) {}
    std::string in(HMODULE module) const;

private:
    UINT id = 0;
    const char* text = nullptr;
};

#pragma GCC visibility push(default)
extern "C" {

// The key below the user's settings that holds all sections; null changes nothing.
void OsdSetRegistryRoot(const char* root);
// Previews come through this context; null withdraws it. Gives it back.
KpxContext OsdSetKpxContext(KpxContext context);
KpxContext OsdGetKpxContext();

// IDOK or IDCANCEL. Section null: the root itself. Module null: the library's own texts. The path: begins in its folder
// while none is remembered, and is then the chosen one.
int OsdDoOpenDialog(UINT flags, const char* section, HWND parent, HMODULE module, OsdTitle title, const char* filter,
                    std::string& path, int* result = nullptr);
// The path is proposed, and then chosen. Result: OsdResult.
int OsdDoSaveDialog(UINT flags, const char* section, HWND parent, HMODULE module, OsdTitle title, const char* filter,
                    std::string* text, std::string& path, int* result = nullptr);
}
#pragma GCC visibility pop
