// The program's current skin, and functions that use it.
#include "photo_browser/base/skin.h"
#include "platform/base/path.h"
#include "platform/base/places.h"
#include "platform/classes/wnd.h"
#include "platform/windows/window.h"

namespace {
// Created on first use, so it doesn't depend on the order in which globals are constructed. Null
// until SetAppSkin() is called.
std::unique_ptr<CSkin>& appSkin() {
    static std::unique_ptr<CSkin> skin;
    return skin;
}
} // namespace

std::string GetSkinsFolder() { return path::join(path::parent(programFolder()), "Skins/"); }

CSkin* GetAppSkin() { return appSkin().get(); }
// Destroys the previous skin, so pointers obtained earlier from GetAppSkin() become invalid.
void SetAppSkin(std::unique_ptr<CSkin> skin) { appSkin() = std::move(skin); }

int GetSkinElement(int element) { return GetAppSkin() ? GetAppSkin()->GetElement(element) : 0; }

// The nearest ActiveFrame, starting with the window itself, decides. Without one, the state counts
// as active.
bool GetFrameSkinState(HWND window) {
    for (; window; window = GetParent(window))
        if (const auto* frame = dynamic_cast<const ActiveFrame*>(CWnd::FromHandle(window)))
            return frame->IsFrameActive();
    return true;
}
