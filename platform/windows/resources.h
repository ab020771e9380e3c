// Texts, menus, dialogs, shortcuts and pictures from resource libraries: plain data files beside the programs. How
// their texts are written stands in resources/README.md.
#pragma once

#include <string>

#include "platform/base/types.h"
#include "platform/windows/format_text.h"

#pragma GCC visibility push(default)

// A bare name lies beside the programs, "KPX5Res" means "KPX5Res.res". Null when the file is missing or damaged.
HMODULE LoadResourceLibrary(const std::string& name);
bool FreeResourceLibrary(HMODULE module);

std::string LoadString(HMODULE module, UINT id); // "" when it is missing
// Cut to size - 1 bytes, at the border of a character; gives the copied length.
int LoadString(HMODULE module, UINT id, char* buffer, int size);
template <typename... Arguments>
std::string FormatString(HMODULE module, UINT id, const Arguments&... arguments) {
    return formatText(LoadString(module, id), {FormatArgument(arguments)...});
}

HMENU LoadMenu(HMODULE module, UINT id); // the caller destroys it
HACCEL LoadAccelerators(HMODULE module, UINT id);

// In the colours of the theme as it is now; load them again after a change. Toolbar pictures stand on COLOR_3DFACE with
// the mask colour 192,192,192 where nothing is; the others have 32 bits with alpha, multiplied into their colours.
HBITMAP LoadBitmap(HMODULE module, UINT id);
HBITMAP LoadBitmapInColor(HMODULE module, UINT id, COLORREF color); // icons only
HICON LoadIcon(HMODULE module, UINT id);
HCURSOR LoadCursor(HMODULE module, UINT id); // kept: never destroy it; null when it is missing

#pragma GCC visibility pop
