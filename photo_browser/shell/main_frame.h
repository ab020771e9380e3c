// The main window. Its frame and caption are drawn with the skin; its panes are arranged in galleries.
#pragma once

#include "interface/modal_state.h"
#include "photo_browser/base/app_context.h"
#include "photo_browser/base/main_frame_services.h"
#include "photo_browser/base/shortcut_table.h"
#include "photo_browser/docking/gallery_site.h"
#include "photo_browser/shell/command_line.h"
#include "photo_browser/shell/main_caption.h"
#include "platform/classes/frame_wnd.h"

class CMainFrame : public CFrameWnd, public MainFrameServices, public ActiveFrame {
public:
    CMainFrame();
    ~CMainFrame() override;

    // How the program was started. Must be set before LoadFrame().
    struct Start {
        bool editOnly = false; // shows only an editor; the other panes are created when something is browsed
        bool openPath = false; // opens `path` in a browser
        StartPath path;
    };
    Start start;

    void RestorePlacement(); // restores the position of the last run and shows the window
    void OpenInitialPath();
    void OpenEditorStart(const std::string& path);
    // Returns false for files that can't be edited, which are browsed instead.
    static bool IsForEditor(const CommandLine& line);
    // Handles the command line of a later instance as if this one had been started with it. CanOpen() returns false
    // while a dialog, a menu or a slide show is open.
    bool CanOpen(const CommandLine& line) const;
    void Open(const CommandLine& line);
    void ChooseStartFolder(bool force);
    void RegisterShellExtensionOnce();
    void OnDeviceArrival(const std::string& volume);
    // Imports pictures from a volume to a folder. Set by the module that implements it.
    static inline std::function<void(const std::string& volume, const std::string& folder)> importFromDevice;
    // Name of the NamedMutex that is held while the import from a new card is open.
    static constexpr const char* importLock = "KPX card import";
    // Set by the application, which applies the preferences that concern the whole program.
    std::function<void()> preferencesClosed;
    void UpdateIdle(); // updates what floating frames show
    void OnSkinChanged();

    // ---- for commands -----------------------------------------------------------------------------------------

    GallerySite& GetGalleries() { return galleries; }
    void ShowDefaultLayout();
    // Store and restore all panes and the position of the main window in a section of the settings. All panes must be
    // closed before restoring.
    void SaveArrangement(const std::string& section);
    void RestoreArrangement(const std::string& section);
    void NewEmptyEditor();

    // ---- for the panes ----------------------------------------------------------------------------------------

    HWND FrameWindow() const override { return *this; }
    CAppContext& GetContext() override { return context; }
    BrowserPane* NewBrowser(KpxFolder folder, bool dock) override;
    EditorPane* OpenGallery(const std::string& path, IDataObject* data, bool dock) override;
    EditorPane* FindGallery(const std::string& path, IDataObject* data) override;
    void BrowsePath(const std::string& path) override;
    bool IsLayoutDeferred() const override { return start.editOnly; }
    bool IsCreatingEditor() const override { return creatingEditor; }
    std::optional<StartPath> TakeStartPath() override;
    void BuildBrowsersMenu(HMENU menu) override;
    void BuildEditorsMenu(HMENU menu) override;
    void BuildWorkspacesMenu(HMENU menu) override;
    bool IsFrameActive() const override { return active; }

    const MessageMap& GetMessageMap() const override;
    bool RouteCommand(const CommandRequest& request) override;
    bool PreTranslateMessage(MSG& message) override;

private:
    // ---- the window ----
    int OnCreate();
    void OnDestroy();
    void OnNcCalcSize(NCCALCSIZE_PARAMS& sizes);
    void OnNcPaint();
    int OnNcHitTest(POINT screen);
    void OnNcLButtonDown(int hit, POINT screen);
    void OnNcMouseMove(int hit, POINT screen);
    void OnNcLButtonUp(int hit, POINT screen);
    void OnNcLButtonDblClk(int hit, POINT screen);
    void OnLButtonDown(UINT keys, POINT point);
    void OnMouseMove(UINT keys, POINT point);
    void OnLButtonUp(UINT keys, POINT point);
    void OnSize(int kind, SIZE client);
    void OnGetMinMaxInfo(MINMAXINFO& limits);
    void OnActivate(int state);
    void OnSetFocus();
    void OnClose();
    void OnEndSession();
    void OnPaintCaptionBack(WPARAM rect, LPARAM dc);
    void OnContextChanged();
    LRESULT OnQueryModalState(WPARAM out);
    void OnOpenPath(WPARAM path);
    void OnBrowsePath(WPARAM path);
    void OnBrowsePathInNew(WPARAM path);
    void OnLaterStart(WPARAM work);
    POINT inWindow(POINT screen) const;
    void repaintFrame();

    // ---- commands ----
    void OnMinimize();
    void OnMaximize();

    // stores everything for the next start
    void save(); // what the next start shows
    void createPanes();
    void browse(const StartPath& start);
    void showDefaultPanes(KpxFolder folder = nullptr);
    void placeGallery(CGallery& gallery, bool dock);
    EditorPane* takeEmptyEditor(); // a docked one, which becomes the last editor; null if there is none
    void layOutPanes();
    bool switchPane(const MSG& message); // Tab switches between the tree and the browser

    CAppContext context;
    CShortcutTable shortcuts;
    ModalState modal;
    MainCaption caption;
    bool active = true, restoring = false, creatingEditor = false;
    bool isDefaultLayout = false;
    int editorsAskedFor = 0; // counts the calls of OpenGallery()
    // F8 was pressed at the start and hasn't been released yet, so its messages are ignored.
    bool isStartKeyDown = false;

    GallerySite galleries{context};
};
