// What the program knows of its panes without knowing their classes. Galleries make panes by their kind; whoever builds
// a pane registers how.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "browser_core/folders.h"
#include "platform/objects/data_object.h"

class CAppContext;

enum class PaneKind { None = 0, Tree = 1, Browser = 2, Viewer = 3, Editor = 4 };

class Pane {
public:
    virtual ~Pane() = default;
    virtual HWND PaneWindow() const = 0; // goes with the object
    virtual void SaveState(const std::string& section) { (void)section; }
    virtual void LoadState(const std::string& section) { (void)section; }
};

// What the folder tree shows.
enum NavigatorMode : int { NoFolders = 0, AllFolders, AlbumFolders, SearchResultFolders, PictureFolders };

class TreePane : public Pane {
public:
    // tell: the program follows, as if the user had chosen the folder. Null: nothing is selected.
    virtual bool SelectFolder(KpxFolder folder, bool tell) = 0;
    virtual bool IsEditingLabel() const = 0;
    virtual int GetNavigatorMode() const = 0;
    virtual bool SetNavigatorMode(int mode) = 0;
};

enum class PictureStep { First, Previous, Next, Last };

class BrowserPane : public Pane {
public:
    virtual KpxFolder GetFolder() const = 0;
    virtual std::string GetFolderPath() const = 0; // "" for places without one
    virtual std::string GetFolderDisplayName() const = 0;
    // report: the folder tree follows. focusName: the display name of the item that gets the focus, or "".
    virtual bool OpenPath(const std::string& path, const std::string& focusName, bool report) = 0;
    virtual bool OpenDuplicate(KpxFolder folder, const std::string& focusName, bool report) = 0;
    virtual bool FocusFile(const std::string& path) = 0; // where it is shown; in an album, the link to it
    virtual void SelectFiles(const std::vector<std::string>& paths) { (void)paths; } // beside what is selected
    virtual void ShowFocusInViewer() {}
    // Whoever sees only the picture goes on to another one. False: there is none.
    virtual bool FocusPicture(PictureStep step) {
        (void)step;
        return false;
    }
    // Takes over how the other one shows things, and its folder unless another one is given. Both may be null.
    virtual void CopyViewFrom(BrowserPane* other, KpxFolder folder) = 0;
    virtual bool IsEditingLabel() const = 0;
    virtual void PrintFolder() = 0;
};

class ViewerPane : public Pane {
public:
    virtual void ShowFile(const std::string& path) = 0;   // "" clears it
    virtual void Prefetch(const std::string& path) = 0;   // will probably be shown next
    virtual void ForgetFile(const std::string& path) = 0; // lets go of the file, also where it is only held ready
    virtual void PauseLoading(bool pause) = 0;            // counted
    virtual void TogglePage() = 0;                        // picture or details
    virtual bool IsPlaying() const = 0;
    virtual void Play() = 0;
    virtual void Pause() = 0;
};

class EditorPane : public Pane {
public:
    virtual bool OpenFile(const std::string& path, IDataObject* data) = 0; // with data: its picture
    virtual bool OpenDataObject(IDataObject* data) = 0;
    virtual bool OpenImage(HIMAGE image) = 0; // the editor owns it from then on
    virtual bool OpenDocument(IUnknown* document) = 0;
    // Right after the first of these: it was made for that document, and goes when it can't be opened.
    virtual void StayOnlyWithDocument() {}
    // The next and previous pictures are those of this folder, as it is shown there.
    virtual void StepThrough(KpxFolder folder) { (void)folder; }
    virtual bool SetImageMode(int mode) = 0; // a tool
    virtual bool IsEditingText() const = 0;
    virtual std::string GetFileName() const = 0; // "" for a new picture
    virtual bool QueryClose() = 0;               // asks the user about changes; false: stay open
    virtual void OnEndSession() {}               // the desktop ends, and nothing can be asked any more
    virtual void SetFullScreenMode(bool on) = 0;
};

// Makes a pane as a visible child that fills the parent.
using PaneFactory = std::function<std::unique_ptr<Pane>(HWND parent, CAppContext& context)>;
void RegisterPane(PaneKind kind, PaneFactory factory);
bool HasPane(PaneKind kind); // somebody has
// Kinds that nobody has registered get an empty pane that answers everything.
std::unique_ptr<Pane> CreatePane(PaneKind kind, HWND parent, CAppContext& context);
