// What the library and its hosts share: texts, message boxes, the main window, a few services of the system.
#pragma once

#include <string>

#include "platform/base/types.h"

#pragma GCC visibility push(default)
extern "C" {
char* KmfLoadString(uint32_t id); // null when there is none; for KmfFreeLoadedString
void KmfFreeLoadedString(void* text);
int KmfMessageBox(uint32_t textId, uint32_t style, uint32_t help); // 0: there is no window to show it with
void KmfMessageBeep();

HWND KmfSetMainframeHwnd(HWND window);
HWND KmfGetMainframeHwndExt();      // until somebody names it, the window in front
HMODULE KmfGetResourceInstExt();    // null before KmfInit
const char* KmfGetResourceLngExt(); // ".res" or that of a language; null before KmfInit
const char* KmfGetAppModuleName();
int KmfIsVionexRunning(); // the drawing application is the host

HMODULE KmfLoadLibrary(const char* path); // only the suite's own, from its folder
int KmfFreeLibrary(HMODULE module);
int KmfGetSystemDiskFreeSpaceInMB(); // where temporary files go

// How far to scroll while the mouse is near an edge. False = not at all.
int KmfDetectAutoScrolling(HWND window, SIZE* step);
int KmfDetectAutoScrollingDirect(const RECT* area, const POINT* mouse, SIZE* step);
}
std::string libraryText(uint32_t id); // of the resource library; "" when there is none
#pragma GCC visibility pop

int showLibraryMessage(const std::string& text, uint32_t style); // as KmfMessageBox
HWND windowInFront(); // to which questions belong; of this program, and null without one

bool IsNativeDocumentFile(const std::string& path); // an empty file that stands for a new document
// Names that begin with "@#!" are shown as texts of the user's language. S_FALSE for any other name.
HRESULT GetSpecialNameText(const char* name, const char** text);
uint16_t SwapDoubleByteChar(uint16_t code);
