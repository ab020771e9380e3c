// Texts, menus, dialogs, shortcuts and pictures from resource libraries, which are data files beside the programs.
// Their source format is described in resources/README.md.
#pragma once

#include <string>

#include "platform/base/types.h"
#include "platform/windows/format_text.h"

#pragma GCC visibility push(default)

// A name without a folder means a file beside the programs, and "KPX5Res" means "KPX5Res.res". Null if the file is
// missing or damaged.
HMODULE LoadResourceLibrary(const std::string& name);
bool FreeResourceLibrary(HMODULE module);

std::string LoadString(HMODULE module, UINT id); // "" if there is no such text
// Truncated to size - 1 bytes at a character border. Returns the number of copied bytes.
int LoadString(HMODULE module, UINT id, char* buffer, int size);
template <typename... Arguments>
std::string FormatString(HMODULE module, UINT id, const Arguments&... arguments) {
    return formatText(LoadString(module, id), {FormatArgument(arguments)...});
}

HMENU LoadMenu(HMODULE module, UINT id); // the caller must destroy it
HACCEL LoadAccelerators(HMODULE module, UINT id);

// In the current colours of the theme, so load them again after a change of the theme. Pictures for toolbars have
// COLOR_3DFACE as background and 192,192,192 as mask colour. Others have 32 bits with premultiplied alpha.
HBITMAP LoadBitmap(HMODULE module, UINT id);
HBITMAP LoadBitmapInColor(HMODULE module, UINT id, COLORREF color); // for icons only
HICON LoadIcon(HMODULE module, UINT id);
HCURSOR LoadCursor(HMODULE module, UINT id); // shared: never destroy it; null if there is no such cursor

#pragma GCC visibility pop
