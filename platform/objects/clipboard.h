// The clipboard, shared with other programs. Texts, pictures and files travel in the forms that the desktop knows, the
// suite's own formats under their registered names.
//
// Main thread only.
#pragma once

#include <string>
#include <string_view>

#include "platform/objects/data_object.h"

#pragma GCC visibility push(default)

UINT RegisterClipboardFormat(std::string_view name); // from 0xC000; the same number for the same name, in any case
std::string GetClipboardFormatName(UINT format);     // "" for a format that nobody registered

bool OpenClipboard(HWND owner); // false while another window of ours has it open
bool CloseClipboard();          // what was set is offered from here on
bool EmptyClipboard();
// Handles are those that the format asks for: HBITMAP for CF_BITMAP, HENHMETAFILE for CF_ENHMETAFILE, else HGLOBAL.
// What is set belongs to the clipboard from then on; null tells a failure, and the handle stays the caller's. What is
// got stays the clipboard's, until it changes: copy it before closing.
void* SetClipboardData(UINT format, void* handle);
void* GetClipboardData(UINT format);
bool IsClipboardFormatAvailable(UINT format); // also without opening

// The object is kept and asked for its data when somebody wants them; null empties the clipboard.
HRESULT OleSetClipboard(IDataObject* data);
HRESULT OleGetClipboard(IDataObject** out); // an empty clipboard gives an object without formats
HRESULT OleFlushClipboard(); // renders every format now and lets the object go, so that the data outlive it

// Windows in the chain get WM_DRAWCLIPBOARD once for each change. Each gives the next one and passes the message on.
HWND SetClipboardViewer(HWND viewer);
bool ChangeClipboardChain(HWND leaving, HWND next);

#pragma GCC visibility pop
