/*
 * Gives hosts and the library translated texts, message boxes, the main window, and small helpers
 * for modules, disk space and scrolling. Texts come from the resource library in the shared
 * library state, so they exist only while the library is started. Message boxes need a host and
 * the main thread, and otherwise return 0 without being shown.
 */
#include "drawing/services/host.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <map>
#include <mutex>

#include "KVect5Res_services_ids.h"
#include "drawing/services/library_state.h"
#include "platform/base/exported.h"
#include "platform/base/file.h"
#include "platform/base/module.h"
#include "platform/base/path.h"
#include "platform/base/places.h"
#include "platform/base/text.h"
#include "platform/base/thread.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/host.h"
#include "platform/windows/resources.h"
#include "platform/windows/window.h"

using namespace KVect5Res_ids;

namespace {
// Special names in files that are translated for the user.
struct ReservedName {
    const char* name;
    uint32_t text;
};
constexpr ReservedName reservedNames[] = {{"@#!BASE_LAYER", BaseLayer}};

// For a range from 0 to 100, places up to 25 give -20, places from 75 give 20, and those between
// give 0. If the range is so narrow that both margins cover a place, the first edge wins.
int stepAt(LONG place, LONG first, LONG behind) {
    constexpr LONG margin = 25;
    constexpr int step = 20;
    return place <= first + margin ? -step : place >= behind - margin ? step : 0;
}
} // namespace

// GetActiveWindow() knows only windows of the calling thread, so other threads get null.
HWND windowInFront() { return hasHost() && isMainThread() ? GetActiveWindow() : nullptr; }

std::string libraryText(uint32_t id) {
    const HMODULE texts = libraryState().texts;
    return texts ? LoadString(texts, id) : std::string();
}

// The caller gets a copy from strdup(), which is why KmfFreeLoadedString() uses free(). An empty
// text can't be told from a missing one.
char* KmfLoadString(uint32_t id) {
    return exported([&]() -> char* {
        const std::string text = libraryText(id);
        return text.empty() ? nullptr : strdup(text.c_str());
    });
}
void KmfFreeLoadedString(void* text) { std::free(text); }

int showLibraryMessage(const std::string& text, uint32_t style) {
    if (!hasHost() || !isMainThread()) return 0;
    return MessageBox(windowInFront(), text, libraryText(DrawingCaption), style);
}

int KmfMessageBox(uint32_t textId, uint32_t style, uint32_t) {
    // Only the low 16 bits select the text: 0x107FE shows text 2046.
    return exported([&] { return showLibraryMessage(libraryText(LOWORD(textId)), style); });
}
void KmfMessageBeep() {
    if (hasHost()) exported(MessageBeep);
}

// Returns the new window, not the previous one. Setting null brings back the fallback to the
// window in front.
HWND KmfSetMainframeHwnd(HWND window) { return libraryState().mainFrame = window; }
HWND KmfGetMainframeHwndExt() {
    const HWND named = libraryState().mainFrame;
    return named ? named : windowInFront();
}
HMODULE KmfGetResourceInstExt() { return libraryState().texts; }
// The pointer leads into the library state, whose string is cleared when the library stops, so
// callers shouldn't keep it.
const char* KmfGetResourceLngExt() {
    const std::string& extension = libraryState().textsExtension;
    return extension.empty() ? nullptr : extension.c_str();
}
const char* KmfGetAppModuleName() { return "KVect5.exe"; }
int KmfIsVionexRunning() {
    return exported(
        [] { return equalNoCase(path::baseName(modulePath(nullptr)), path::baseName(KmfGetAppModuleName())); });
}

HMODULE KmfLoadLibrary(const char* path) {
    return exported([&]() -> HMODULE {
        if (!path) return nullptr;
        // Only the file name is passed on, so a folder in the path has no influence on which
        // module is loaded.
        const auto loaded = loadModule(path::fileName(path));
        return loaded ? *loaded : nullptr;
    });
}
// The result tells whether a module was given, not whether it was unloaded.
int KmfFreeLibrary(HMODULE module) {
    if (module) freeModule(module);
    return module != nullptr;
}

int KmfGetSystemDiskFreeSpaceInMB() {
    constexpr int unknown = 10;
    return exported(
        [] {
            const auto space = diskSpace(tempPath());
            // Shifting by 20 turns bytes into whole megabytes, so 5 GB give 5120. The limit keeps
            // huge disks from overflowing the int.
            return space ? int(std::min<uint64_t>(space->free >> 20, INT32_MAX)) : unknown;
        },
        unknown);
}

int KmfDetectAutoScrolling(HWND window, SIZE* step) {
    // Cleared first, because KmfDetectAutoScrollingDirect() leaves the step alone when it returns
    // false.
    if (step) *step = {};
    return exported([&] {
        RECT area;
        POINT mouse;
        GetClientRect(window, &area);
        GetCursorPos(&mouse);
        ScreenToClient(window, &mouse);
        return KmfDetectAutoScrollingDirect(&area, &mouse, step);
    });
}
int KmfDetectAutoScrollingDirect(const RECT* area, const POINT* mouse, SIZE* step) {
    if (!area || !mouse || !area->contains(*mouse)) return false;
    const SIZE found = {stepAt(mouse->x, area->left, area->right), stepAt(mouse->y, area->top, area->bottom)};
    if (found == SIZE{}) return false;
    if (step) *step = found;
    return true;
}

// The extension is checked first, so other files aren't looked up on disk at all.
bool IsNativeDocumentFile(const std::string& path) {
    if (!path::hasExtension(path, ".kmf") && !path::hasExtension(path, ".kcl")) return false;
    const auto info = fileInfo(path);
    return info && !info->isFolder() && info->size == 0;
}

HRESULT GetSpecialNameText(const char* name, const char** text) {
    if (!name || !text) return E_INVALIDARG;
    *text = nullptr;
    const auto* known = std::ranges::find_if(reservedNames, [&](auto& row) { return !std::strcmp(row.name, name); });
    if (known == std::end(reservedNames)) return S_FALSE;
    // Never freed, as callers keep the pointers. There are only a few names.
    static std::mutex lock;
    // Nodes of a map keep their addresses when others are added, so pointers given out earlier
    // stay valid.
    static auto* loaded = new std::map<uint32_t, std::string>;
    std::lock_guard guard(lock);
    std::string& kept = (*loaded)[known->text];
    // An empty entry is tried again on the next call, for example if the first came before the
    // texts were loaded. Once filled, it never changes, even if the library restarts with another
    // language.
    if (kept.empty()) kept = libraryText(known->text);
    if (!kept.empty()) *text = kept.c_str();
    return *text ? S_OK : S_FALSE;
}

// 0x82A0 becomes 0xA082. Single bytes stay as they are, otherwise 0x41 would become 0x4100.
uint16_t SwapDoubleByteChar(uint16_t code) { return code < 256 ? code : uint16_t(code << 8 | code >> 8); }
