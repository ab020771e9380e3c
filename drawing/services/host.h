// Services for the library and its hosts: texts, message boxes, the main window, and a few system functions.
#pragma once

#include <string>

#include "platform/base/types.h"

#pragma GCC visibility push(default)
extern "C" {
char* KmfLoadString(uint32_t id); // free it with KmfFreeLoadedString(); null: no such text
void KmfFreeLoadedString(void* text);
int KmfMessageBox(uint32_t textId, uint32_t style, uint32_t help); // 0: there is no window to show it in
void KmfMessageBeep();

HWND KmfSetMainframeHwnd(HWND window);
HWND KmfGetMainframeHwndExt();      // if none was set, the foreground window
HMODULE KmfGetResourceInstExt();    // null before KmfInit
const char* KmfGetResourceLngExt(); // extension of the text library: ".res" or that of a language; null before KmfInit
const char* KmfGetAppModuleName();
int KmfIsVionexRunning(); // whether the host is the drawing application

HMODULE KmfLoadLibrary(const char* path); // loads only libraries from the suite's own folder
int KmfFreeLibrary(HMODULE module);
int KmfGetSystemDiskFreeSpaceInMB(); // of the disk for temporary files

// Returns how far to scroll if the mouse is near an edge. False: don't scroll.
int KmfDetectAutoScrolling(HWND window, SIZE* step);
int KmfDetectAutoScrollingDirect(const RECT* area, const POINT* mouse, SIZE* step);
}
std::string libraryText(uint32_t id); // text from the resource library; "" if there is none
#pragma GCC visibility pop

int showLibraryMessage(const std::string& text, uint32_t style); // like KmfMessageBox
HWND windowInFront(); // owner for message boxes; a window of this program or null

// Whether it is an empty drawing file, which opens as a new document.
bool IsNativeDocumentFile(const std::string& path);
// Translates special names, which begin with "@#!". S_FALSE: `name` is an ordinary name.
HRESULT GetSpecialNameText(const char* name, const char** text);
uint16_t SwapDoubleByteChar(uint16_t code);
