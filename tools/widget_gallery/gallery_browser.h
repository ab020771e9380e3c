// A minimal browser for the folder combo box: it only stores the open folder.
#pragma once

#include <functional>

#include "photo_browser/base/panes.h"

// Owns one folder handle at a time. Both ways of opening a folder end in take(), which replaces
// the handle and reports the change.
class GalleryBrowser : public BrowserPane {
public:
    GalleryBrowser(KpxContext context, std::function<void()> changed)
        : context(context)
        , changed(std::move(changed)) {}
    ~GalleryBrowser() override { KpxFolderClose(folder, false); }

    HWND PaneWindow() const override { return nullptr; }
    KpxFolder GetFolder() const override { return folder; }
    std::string GetFolderPath() const override { return {}; }
    std::string GetFolderDisplayName() const override { return {}; }
    bool OpenPath(const std::string& path, const std::string&, bool) override {
        return take(KpxFolderOpenFromPath(context, path.c_str()));
    }
    // The caller keeps its own handle; what is stored here is the duplicate.
    bool OpenDuplicate(KpxFolder other, const std::string&, bool) override {
        return take(KpxFolderDuplicate(other, true));
    }
    bool FocusFile(const std::string&) override { return false; }
    void CopyViewFrom(BrowserPane*, KpxFolder) override {}
    bool IsEditingLabel() const override { return false; }
    void PrintFolder() override {}

private:
    // Takes over next. A null handle leaves the open folder as it is and reports nothing.
    // Otherwise the new handle is stored before changed() runs, so a callback that asks
    // GetFolder() gets the new folder.
    bool take(KpxFolder next) {
        if (!next) return false;
        KpxFolderClose(std::exchange(folder, next), false);
        changed();
        return true;
    }

    KpxContext context;
    std::function<void()> changed;
    KpxFolder folder = nullptr;
};
