// Dialogs to open and save files, with a preview. They remember the folder, file type and options. Each caller has its
// own section of the settings.
//
//     std::string path;
//     if (OsdDoOpenDialog(OsdBitmapFormats, "OpenSaveDlgs\\EditorOpen", *this, nullptr, 0, nullptr, path) == IDOK)
//         open(path);
#pragma once

#include "browser_core/events.h"
#include "common/file_dialogs.h"

enum OsdFlags : UINT {
    OsdAskSelected = 1, // save: these three show a check box
    OsdAskPassword = 2,
    OsdAskCompressed = 4,
    OsdBitmapFormats = 8, // these three select the offered formats if there is no filter
    OsdVectorFormats = 0x10,
    OsdResourceFiles = 0x20,
    OsdExtraButton = 0x40,      // ignored
    OsdLastFolder = 0x80,       // save: begins in the remembered folder, even if the path contains another one
    OsdLastFolderFirst = 0x100, // save: begins in the remembered folder if there is one, otherwise in that of the path
    OsdUniqueName = 0x200,      // save: proposes "photo (1).jpg" if photo.jpg exists
    OsdTypeOfName = 0x400,      // save: selects the file type by the path's extension, if it has one
};

enum OsdResult : int { OsdSelected = 1, OsdCompressed = 2 };

// A title: a text, or the id of a text in the resource module. 0: the default title.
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

// The registry key, relative to the user's settings, that contains all sections; null changes nothing.
void OsdSetRegistryRoot(const char* root);
// Sets the context that loads previews; null: no previews. Returns the context.
KpxContext OsdSetKpxContext(KpxContext context);
KpxContext OsdGetKpxContext();

// Returns IDOK or IDCANCEL. `section` null: the root key itself. `module` null: the library's own texts. If no folder
// is remembered, the dialog begins in that of `path`. Afterwards, `path` is the chosen file.
int OsdDoOpenDialog(UINT flags, const char* section, HWND parent, HMODULE module, OsdTitle title, const char* filter,
                    std::string& path, int* result = nullptr);
// `path` is the proposed file, then the chosen one. `result` gets OsdResult flags.
int OsdDoSaveDialog(UINT flags, const char* section, HWND parent, HMODULE module, OsdTitle title, const char* filter,
                    std::string* text, std::string& path, int* result = nullptr);
}
#pragma GCC visibility pop
