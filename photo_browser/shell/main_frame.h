// The one main window: a frame and a caption that the skin draws, with all panes inside.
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

    // How the program was started. Set it before LoadFrame().
    struct Start {
        bool editOnly = false; // an editor and nothing else; the panes come when something is browsed
        bool openPath = false; // a browser for the path
        StartPath path;
    };
    Start start;

    void RestorePlacement(); // as it was at the end of the last run; shows the window
    void OpenInitialPath();
    void OpenEditorStart(const std::string& path);
    static bool IsForEditor(const CommandLine& line); // what can't be edited is browsed
    // The command line of a later start, as if this one had been started with it. Not while a dialog, a menu or
    // a slide show is open.
    bool CanOpen(const CommandLine& line) const;
    void Open(const CommandLine& line);
    void ChooseStartFolder(bool force);
    void RegisterShellExtensionOnce();
    void OnDeviceArrival(const std::string& volume);
    // Set by whoever can import pictures: from the volume to the folder.
    static inline std::function<void(const std::string& volume, const std::string& folder)> importFromDevice;
    static constexpr const char* importLock = "KPX card import"; // a NamedMutex: held while a new card's import is open
    std::function<void()> preferencesClosed; // set by the program, which follows what concerns all of it
    void UpdateIdle();                       // what floating frames show
    void OnSkinChanged();

    // ---- for commands -----------------------------------------------------------------------------------------

    GallerySite& GetGalleries() { return galleries; }
    void ShowDefaultLayout();
    // All panes and the frame's own place, in a section of the settings. Close what is open before it is restored.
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

    // ---- the panes ----
    void save(); // what the next start shows
    void createPanes();
    void browse(const StartPath& start);
    void showDefaultPanes(KpxFolder folder = nullptr);
    void placeGallery(CGallery& gallery, bool dock);
    void layOutPanes();
    bool switchPane(const MSG& message); // between the folders and their pictures

    CAppContext context;
    CShortcutTable shortcuts;
    ModalState modal;
    MainCaption caption;
    bool active = true, restoring = false, creatingEditor = false;
    bool isDefaultLayout = false;
    bool isStartKeyDown = false; // still; what it does later isn't meant

    GallerySite galleries{context};
};
