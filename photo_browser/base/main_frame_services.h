// What panes and galleries ask of the main frame.
#pragma once

#include <optional>
#include <string>

#include "photo_browser/base/panes.h"

// What the program was started with.
struct StartPath {
    std::string path;               // a folder or a file
    std::vector<std::string> files; // several: they are selected in the folder of the first, which is the path
};

class MainFrameServices {
public:
    virtual HWND FrameWindow() const = 0;
    virtual CAppContext& GetContext() = 0;

    // Each gives the new pane, or null. dock: as the last one of the docked panes; else where its kind was last.
    virtual BrowserPane* NewBrowser(KpxFolder folder, bool dock) = 0;
    virtual EditorPane* OpenGallery(const std::string& path, IDataObject* data, bool dock) = 0;
    // The last editor, unless a dialog is open over it; then a new one.
    virtual EditorPane* FindGallery(const std::string& path, IDataObject* data) = 0;
    virtual void BrowsePath(const std::string& path) = 0; // a folder, or a file with its folder

    virtual bool IsLayoutDeferred() const = 0; // started to edit a file: there is no place to dock, all panes float
    virtual bool IsCreatingEditor() const = 0; // by the user's command for an empty editor
    virtual std::optional<StartPath> TakeStartPath() = 0; // once, for the first browser

    // Add what is open, or saved, to the menu of the caption.
    virtual void BuildBrowsersMenu(HMENU menu) = 0;
    virtual void BuildEditorsMenu(HMENU menu) = 0;
    virtual void BuildWorkspacesMenu(HMENU menu) = 0;

protected:
    ~MainFrameServices() = default;
};

MainFrameServices* GetMainFrame(); // null before it exists, and in tests without one
void SetMainFrame(MainFrameServices* frame);
