// Interfaces of the program's panes, independent of their classes. Galleries create panes by their kind; the module
// that implements a pane registers a factory for it.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "browser_core/folders.h"
#include "platform/objects/data_object.h"

class CAppContext;
struct MSG;

enum class PaneKind { None = 0, Tree = 1, Browser = 2, Viewer = 3, Editor = 4 };

class Pane {
public:
    virtual ~Pane() = default;
    virtual HWND PaneWindow() const = 0; // destroyed with the object
    bool HasKeys() const;                // the keyboard focus is in its window
    virtual void SaveState(const std::string& section) { (void)section; }
    virtual void LoadState(const std::string& section) { (void)section; }
};

// The folders that the tree shows.
enum NavigatorMode : int { NoFolders = 0, AllFolders, AlbumFolders, SearchResultFolders, PictureFolders };

class TreePane : public Pane {
public:
    // tell: notifies the program as if the user had selected the folder. Null removes the selection.
    virtual bool SelectFolder(KpxFolder folder, bool tell) = 0;
    virtual bool IsEditingLabel() const = 0;
    virtual int GetNavigatorMode() const = 0;
    virtual bool SetNavigatorMode(int mode) = 0;
    // Set when the user selects anything in the browser after he has chosen a folder in the tree, and when the tree
    // gives its keys to the browser. Keys pressed in the tree are then passed to the browser.
    bool keysAreForPictures = false;
};

enum class PictureStep { First, Previous, Next, Last };

class BrowserPane : public Pane {
public:
    virtual KpxFolder GetFolder() const = 0;
    virtual std::string GetFolderPath() const = 0; // "" for places without a path
    virtual std::string GetFolderDisplayName() const = 0;
    // report: selects the folder in the tree, too. focusName: the display name of the item that gets the focus, or "".
    virtual bool OpenPath(const std::string& path, const std::string& focusName, bool report) = 0;
    virtual bool OpenDuplicate(KpxFolder folder, const std::string& focusName, bool report) = 0;
    virtual bool FocusFile(const std::string& path) = 0; // focuses the file's item; in an album, the link to it
    virtual void SelectFiles(const std::vector<std::string>& paths) { (void)paths; } // adds them to the selection
    // To be called when an editor closes in which the user has gone on to other pictures. Selects the one that was
    // shown last, unless anything but the opened one is selected.
    virtual void FollowEditor(const std::string& opened, const std::string& shownLast) {
        (void)opened;
        (void)shownLast;
    }
    virtual void ShowFocusInViewer() {}
    // Runs `work`, selects the items that it has added to the folder, and takes the keyboard focus if there are any.
    virtual void SelectWhatComes(const std::function<void()>& work) { work(); }
    // Moves the focus to another picture, for windows that show only the picture. Returns false if there is none.
    virtual bool FocusPicture(PictureStep step) {
        (void)step;
        return false;
    }
    // To be called before a command that is meant for the picture in the viewer. The user may have deselected it there.
    // `alone`: other selected items can't be seen, so the command mustn't apply to them.
    virtual void SelectShown(bool alone) { (void)alone; }
    // Takes over the view settings of `other` and, if `folder` is null, its folder. Both may be null.
    virtual void CopyViewFrom(BrowserPane* other, KpxFolder folder) = 0;
    virtual bool IsEditingLabel() const = 0;
    // Returns whether a pressed key is a shortcut of the browser, also if its command isn't possible now.
    virtual bool IsShortcut(const MSG& message) const {
        (void)message;
        return false;
    }
    virtual void PrintFolder() = 0;
};

class ViewerPane : public Pane {
public:
    virtual void ShowFile(const std::string& path) = 0; // "" clears the viewer
    // Loads the file in advance, since it will probably be shown next.
    virtual void Prefetch(const std::string& path) = 0;
    virtual void ForgetFile(const std::string& path) = 0; // closes the file, also if it was only prefetched
    virtual void PauseLoading(bool pause) = 0;            // calls are counted
    virtual void TogglePage() = 0;                        // switches between picture and details
    virtual bool IsPlaying() const = 0;
    virtual void Play() = 0;
    virtual void Pause() = 0;
};

class MovedFiles;
class EditorPane : public Pane {
public:
    // If data isn't null, it contains the picture.
    virtual bool OpenFile(const std::string& path, IDataObject* data) = 0;
    virtual bool OpenDataObject(IDataObject* data) = 0;
    virtual bool OpenImage(HIMAGE image) = 0; // takes ownership of the image
    // file: where the document is already saved; "" if it is new.
    virtual bool OpenDocument(IUnknown* document, const std::string& file) = 0;
    // Whether a document can be opened here that would otherwise get an editor of its own.
    virtual bool IsFree() const { return false; }
    // To be called after the first of the functions above if the editor was created for that document. Closes the
    // editor if the document couldn't be opened.
    virtual void StayOnlyWithDocument() {}
    // The commands for the next and previous picture step through this folder, in the order in which it is shown.
    virtual void StepThrough(KpxFolder folder) { (void)folder; }
    virtual bool SetImageMode(int mode) = 0; // mode: a tool
    virtual bool IsEditingText() const = 0;
    virtual std::string GetFileName() const = 0; // "" for a new picture
    // Whether the document differs from its file.
    virtual bool HasChanges() const { return false; }
    virtual bool QueryClose() = 0; // asks the user whether to save changes; returns false if the editor stays open
    virtual void OnClosed() {}     // called when its gallery closes, after QueryClose()
    virtual void OnEndSession() {} // called when the desktop session ends and the user can't be asked any more
    virtual void SetFullScreenMode(bool on) = 0;
    virtual void FollowFile(const MovedFiles& moved) { (void)moved; } // its file may have a new name or place
};

// Creates a pane as a visible child that fills the parent.
using PaneFactory = std::function<std::unique_ptr<Pane>(HWND parent, CAppContext& context)>;
void RegisterPane(PaneKind kind, PaneFactory factory);
bool HasPane(PaneKind kind); // returns whether a factory is registered
// Creates an empty pane if no factory is registered for the kind.
std::unique_ptr<Pane> CreatePane(PaneKind kind, HWND parent, CAppContext& context);
