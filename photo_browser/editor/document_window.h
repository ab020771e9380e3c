// A window that shows one document and a status bar. It opens, saves and closes the document, follows its file on the
// disk, and goes on to the other pictures of the folder.
//
// All functions that replace the document first ask about unsaved changes. None of them replaces it while a dialog is
// open over the window, since the dialog works on the shown document.
#pragma once

#include "imaging/core/owned_image.h"
#include "interface/status_bar_ex.h"
#include "photo_browser/base/app_context.h"
#include "photo_browser/base/reduced_photograph.h"
#include "photo_browser/editor/edited_folder.h"
#include "photo_browser/editor/file_watch.h"
#include "photo_browser/editor_views/editor_view.h"
#include "platform/classes/frame_wnd.h"
#include "platform/objects/drag_drop.h"

class CKpxEditorViewVect;
class IVnxDocument;

class DocumentWindow : public CFrameWnd, public EditorPane, public EditorHost {
public:
    bool Attach(KpxContext core, CAppContext& newContext); // to be called once, after Create()

    // ---- documents; functions return false if the user has cancelled or was told of an error

    bool OpenFile(const std::string& file, IDataObject* data) override;
    void StepThrough(KpxFolder shown) override { folder.Open(path, shown); }
    bool OpenDataObject(IDataObject* data) override;
    bool OpenImage(HIMAGE image) override;
    bool OpenDocument(IUnknown* document, const std::string& file) override;
    bool IsFree() const override;
    void StayOnlyWithDocument() override;
    bool QueryClose() override;
    void OnClosed() override;
    void OnEndSession() override;
    void FollowFile(const MovedFiles& moved) override;
    bool CloseDocument();
    bool Save();
    bool SaveAs(bool selectionOnly);
    void StopReading(); // cancels reading a file and shows the previous document again
    void OpenAgain();
    bool CanOpenAgain() const;
    void GoTo(PictureStep step);
    bool CanGoTo(PictureStep step) { return folder.CanStep(step, original, copy()); }
    void DeleteFile();

    CKpxEditorView* GetView() const { return view.get(); } // null if there is no document
    CKpxEditorViewVect* GetPages() const;                  // null if it isn't a drawing
    void EditPages();                                      // also makes read-only drawings editable
    bool IsCommandEnabled(ViewCommand number) const { return view && view->IsCommandEnabled(number); }
    bool IsToolAvailable(int number) const { return view && view->IsToolAvailable(number); }
    float GetZoom() const { return zoom; }

    // ---- for the view

    HWND HostWindow() const override { return *this; }
    CAppContext& GetAppContext() const override { return *context; }
    const std::string& GetPath() const override { return path; }
    const std::string& GetTitle() const override { return title; }
    bool IsSeen() const override { return isSeen; }
    void SetModified(bool on) override;
    void SetStatusText(int pane, const std::string& text) override;
    void SetZoomValue(float factor) override { zoom = factor; }
    int GetSelectedTool() const override { return view ? view->GetCurrentTool() : int(NoTool); }
    void OnFileRead() override;
    void OnReadingCancelled() override;

    // ---- for its gallery

    HWND PaneWindow() const override { return *this; }
    std::string GetFileName() const override { return path; }
    bool HasChanges() const override { return unsaved != Unsaved::Nothing; }
    void SetFullScreenMode(bool on) override;

protected:
    // The derived class destroys the window in its destructor, since that still calls the functions below.
    DocumentWindow() = default;
    const MessageMap& GetMessageMap() const override;
    bool PreCreateWindow(CREATESTRUCT& create) override;

private:
    // ---- what the derived class adds around the document ----
    virtual int placeTools(int width) = 0; // above the document; returns their height
    virtual void finishTyping() = 0;       // applies a number that is being typed there
    virtual void onViewChanged() = 0;      // there is another view or none, or its pages can be edited now

    enum class Unsaved {
        Nothing,
        Changes,   // none are left if the user takes all of them back
        Everything // the file can't be read any more, so the document has to be saved in any case
    };
    // Decides what happens if the document can't be read.
    enum class Opening {
        ByUser,
        WithWindow, // the window was created for this document, and closes without it
        ByStep      // the user is leafing through the folder, and no message interrupts him
    };
    struct Step; // to another picture
    struct Place {
        std::string path, original; // as those of the shown document, below
    };

    // ---- opening and closing ----
    bool loadFile(const std::string& file);
    bool show(std::unique_ptr<CKpxEditorView> next, const std::function<bool()>& load);
    bool showNew(std::unique_ptr<CKpxEditorView> next, const std::function<bool()>& load);
    std::optional<bool> showInPlace(const std::string& file);
    void finishOpening();
    void tellMissing(IVnxDocument& document, bool isQuiet); // isQuiet: only in the status bar
    void readAgain();
    void undoReading();
    void openFormer();
    void takeScan();
    bool finishEdits(); // false if the user wants to continue editing
    void dropDocument();

    // ---- the file ----
    bool save(SaveRequest request);
    bool mayReplaceFile();
    void setPath(const std::string& file);

    // ---- other pictures ----
    bool isBehindOriginal() const;
    std::string copy() const { return path == original ? "" : path; }
    std::string find(PictureStep step); // "" if there is no such picture
    void readNeighbours();

    // ---- the window ----
    int OnCreate();
    void OnSize();
    void OnPaint();
    void OnSetFocus();
    void OnKillFocus();
    void OnContextChanged();
    void OnTimer(uintptr_t id);
    void OnDestroy();
    void OnImageScanned(WPARAM, LPARAM block);
    void setUnsaved(Unsaved what);
    void updateTitle();
    UINT unnamed() const; // id of the name for new documents
    int ask(UINT question, UINT buttons) const;

    CAppContext* context = nullptr;
    CStatusBarEx statusBar;
    Holder<IDropTarget> dropTarget;
    bool isSeen = false;
    float zoom = -1;

    std::unique_ptr<CKpxEditorView> view;
    std::string path, title; // path: "" for a new document
    // The picture from which the user goes on to others. Differs from `path` while a copy of it is shown, after "Save
    // as".
    std::string original;
    Unsaved unsaved = Unsaved::Nothing;
    Opening opening = Opening::ByUser;
    FileWatch watch;
    Place former; // of the document that was closed last
    // What was shown before the file was read again. It is restored if that fails.
    struct Shown {
        std::unique_ptr<CKpxEditorView> view;
        FileWatch watch;
        Place place;
        std::vector<CStatusBar::Pane> texts;
        float zoom = -1;
    } before;
    OwnedImage scanned; // waits until dialogs are closed

    EditedFolder folder;
    std::string opened;      // the file that the user has opened, before any steps through its folder
    bool hasStepped = false; // since then
    Step* currentStep = nullptr;
    std::vector<std::shared_ptr<ReducedPhotograph>> neighbours; // next, previous and current picture in reduced size
};
