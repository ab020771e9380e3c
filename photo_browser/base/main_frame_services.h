// The functions of the main frame that panes and galleries use.
#pragma once

#include <optional>
#include <string>

#include "photo_browser/base/panes.h"

// The paths that the program was started with.
struct StartPath {
    std::string path; // a folder or a file
    // If there are several: all of them, to be selected in the folder of the first one, which is also `path`.
    std::vector<std::string> files;
};

class MainFrameServices {
public:
    virtual HWND FrameWindow() const = 0;
    virtual CAppContext& GetContext() = 0;

    // These return the new pane or null. dock: adds it behind the other docked panes; otherwise it gets the last
    // position of its kind. If the new editor would be docked, an empty docked one is returned instead, if there is
    // any.
    virtual BrowserPane* NewBrowser(KpxFolder folder, bool dock) = 0;
    virtual EditorPane* OpenGallery(const std::string& path, IDataObject* data, bool dock) = 0;
    // Returns the last editor or, if a dialog is open over that one, a new editor.
    virtual EditorPane* FindGallery(const std::string& path, IDataObject* data) = 0;
    virtual void BrowsePath(const std::string& path) = 0; // shows a folder, or the folder of a file

    // True if the program was started to edit a file: then there is no docking layout, and all panes float.
    virtual bool IsLayoutDeferred() const = 0;
    virtual bool IsCreatingEditor() const = 0;            // true while the user's command for an empty editor runs
    virtual std::optional<StartPath> TakeStartPath() = 0; // returns it only once, for the first browser

    // Add open or saved items to the menu in the caption.
    virtual void BuildBrowsersMenu(HMENU menu) = 0;
    virtual void BuildEditorsMenu(HMENU menu) = 0;
    virtual void BuildWorkspacesMenu(HMENU menu) = 0;

protected:
    ~MainFrameServices() = default;
};

MainFrameServices* GetMainFrame(); // null before it exists, and in most tests
void SetMainFrame(MainFrameServices* frame);
