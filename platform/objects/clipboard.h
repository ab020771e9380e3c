// The clipboard, shared with other programs. Texts, pictures and files are converted to the formats of the desktop; the
// suite's own formats are passed under their registered names.
//
// For the main thread only.
#pragma once

#include <string>
#include <string_view>

#include "platform/objects/data_object.h"

#pragma GCC visibility push(default)

// Numbers from 0xC000; the same name always gives the same number, whatever its case.
UINT RegisterClipboardFormat(std::string_view name);
std::string GetClipboardFormatName(UINT format); // "" for a format that wasn't registered

bool OpenClipboard(HWND owner); // false while another window of this program has it open
bool CloseClipboard();          // offers the data that were set since it was opened
bool EmptyClipboard();
// The type of the handle depends on the format: HBITMAP for CF_BITMAP, HENHMETAFILE for CF_ENHMETAFILE, otherwise
// HGLOBAL. SetClipboardData() takes the ownership; it returns null on failure, and then the caller keeps it. Handles
// returned by GetClipboardData() belong to the clipboard and are valid until it changes, so copy the data before
// closing it.
void* SetClipboardData(UINT format, void* handle);
void* GetClipboardData(UINT format);
bool IsClipboardFormatAvailable(UINT format); // works without opening the clipboard

// Keeps a reference to the object and requests its data only when they are pasted. Null clears the clipboard.
HRESULT OleSetClipboard(IDataObject* data);
HRESULT OleGetClipboard(IDataObject** out); // an empty clipboard gives an object without formats
HRESULT OleFlushClipboard(); // renders all formats and releases the object, so that the data stay available without it

// Windows in the chain get WM_DRAWCLIPBOARD once for each change. Each must remember the next window, which this
// function returns, and pass the message on to it.
HWND SetClipboardViewer(HWND viewer);
bool ChangeClipboardChain(HWND leaving, HWND next);

#pragma GCC visibility pop
