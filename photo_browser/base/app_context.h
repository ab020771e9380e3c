// The hub between the panes: which ones are open and active, and the user's preferences. Setters note what has changed;
// ApplyChanges() tells all panes at once. Main thread only.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "photo_browser/base/panes.h"
#include "photo_browser/base/preferences.h"
#include "platform/base/guarded_list.h"
#include "platform/base/latest_request.h"
#include "platform/shell/moved_files.h"

enum ContextChange : uint32_t {
    ChangedHilite = 0x1,
    ChangedFormats = 0x2, // which files are shown
    ChangedSkin = 0x4,
    ChangedThumbSkin = 0x8,
    ChangedEditorImageMode = 0x10,
    ChangedEditorBkColor = 0x20,
    ChangedAlbumsFolder = 0x40,
    ChangedMyPicturesFolder = 0x80,
    ChangedSearchResultsFolder = 0x100,
    ChangedCache = 0x400,
    ChangedAllButSkin = 0xFFFFFFFB,
};

class ReducedPhotograph;

class CAppContext {
public:
    CAppContext();
    CAppContext(const CAppContext&) = delete;
    CAppContext& operator=(const CAppContext&) = delete;

    // ---- preferences ------------------------------------------------------------------------------------------

    void LoadPreferences();
    void SavePreferences(); // only what was changed here, since other programs may run

    int GetEnableHilite() const { return values.EnableHilite; }
    int GetDisplayAllFiles() const { return values.DisplayAllFiles; } // 1: only the formats that are checked
    int GetDisplayFolders() const { return values.DisplayFolders; }
    const std::string& GetCachePath() const { return values.CachePath; }
    const std::string& GetSkin() const { return values.Skin; }
    int GetThumbSkin() const { return values.ThumbSkin; }
    int GetThumbnailSize() const { return values.ThumbnailSize; }
    const std::string& GetAudioEditorPath() const { return values.AudioEditorPathName; }
    int GetDefaultJpegQuality() const { return values.DefaultJPEGQuality; }
    int GetExifKeepMakerNote() const { return values.ExifKeepMakerNote; }
    int GetTransformTrim() const { return values.TransformTrim; }
    int GetEditorImageMode() const { return values.EditorImageMode; }
    COLORREF GetEditorBkColor() const { return COLORREF(values.EditorBkColor); }
    int GetEditorSaveAsPreferRegPath() const { return values.EditorSaveAsPreferRegPath; }
    int GetDeviceChangeNotify() const { return values.DeviceChangeNotify; }

    void SetEnableHilite(int value);
    void SetDisplayAllFiles(int value);
    void SetDisplayFolders(int value);
    void SetDisplayOption(int number, int value); // 1 to 4: all formats of a class
    void SetCachePath(const std::string& path) { values.CachePath = path; }
    void SetSkin(const std::string& name);
    void SetThumbSkin(int value);
    void SetAudioEditorPath(const std::string& path) { values.AudioEditorPathName = path; }
    void SetDefaultJpegQuality(int value) { values.DefaultJPEGQuality = value; }
    void SetExifKeepMakerNote(int value) { values.ExifKeepMakerNote = value; }
    void SetTransformTrim(int value) { values.TransformTrim = value; }
    void SetEditorImageMode(int value);
    void SetEditorBkColor(COLORREF color);
    void SetEditorSaveAsPreferRegPath(int value);
    void SetDeviceChangeNotify(int value) { values.DeviceChangeNotify = value; }

    // By the name of a format of the browser core, "JPG".
    int SetFormatShown(const std::string& name, int shown); // 0: no such format
    int IsFormatShown(const std::string& name) const;       // 0 also for unknown names; -1: there is no table

    // check: missing folders are made again first, and the user is told.
    std::string GetAlbumsFolder(bool check);
    std::string GetMyPicturesFolder(bool check);
    std::string GetSearchResultsFolder(bool check);
    void SetAlbumsFolder(const std::string& path);
    void SetMyPicturesFolder(const std::string& path);
    void SetSearchResultsFolder(const std::string& path);
    void FollowMovedFolders(const MovedFiles& moved);

    // ---- telling the panes ------------------------------------------------------------------------------------

    uint32_t GetChanges() const { return changes; } // ContextChange; read it while MSG_CONTEXT_CHANGED is handled
    void ClearChanges() { changes = 0; }
    void MarkCacheChanged() { changes |= ChangedCache; }
    void ApplyChanges();
    void BroadcastAll(); // everything but the skin
    void RefreshPane(Pane* pane);

    // ---- panes ------------------------------------------------------------------------------------------------

    void SetTreeAndViewer(TreePane* tree, ViewerPane* viewer);
    void RemoveTree(TreePane* pane);
    void RemoveViewer(ViewerPane* pane);
    TreePane* GetTree() const { return tree; }
    ViewerPane* GetViewer() const { return viewer; }

    void AddBrowser(BrowserPane* pane);
    void AddEditor(EditorPane* pane);
    void RemoveBrowser(BrowserPane* pane); // the last one that is left becomes active
    void RemoveEditor(EditorPane* pane);
    void SetActiveBrowser(BrowserPane* pane, KpxFolder folder); // the tree selects the folder, if any
    void SetActiveEditor(EditorPane* pane);
    BrowserPane* GetActiveBrowser() const { return activeBrowser; }
    EditorPane* GetActiveEditor() const { return activeEditor; }
    EditorPane* GetLastEditor() const;
    CFlagList<BrowserPane*>& GetBrowserList() { return browsers; } // panes may close while it is walked
    CFlagList<EditorPane*>& GetEditorList() { return editors; }

    void ShowFolderInBrowser(KpxFolder folder);
    void ShowFolderInTree(KpxFolder folder);
    void SyncTreeWithBrowser();
    void ShowItemInViewer(KpxFolder folder, KpxItem item); // no item clears it
    void ForgetItemInViewer(KpxFolder folder, KpxItem item);
    void UpdateMainTitle(KpxFolder folder);

    // A second click may follow the first: by then the photograph has been read.
    void ExpectInEditor(KpxFolder folder, KpxItem item);
    // reuse: an open editor may take it. An image mode of 0 leaves the editor's own.
    bool OpenItemInEditor(KpxFolder folder, KpxItem item, bool reuse, int imageMode);
    bool OpenFileInEditor(const std::string& path, bool reuse, int imageMode);
    bool OpenDataObjectInEditor(IDataObject* data, bool reuse, int imageMode);
    bool OpenImageInEditor(HIMAGE image, bool reuse, int imageMode);
    bool OpenDocumentInEditor(IUnknown* document, bool reuse, int imageMode);
    bool OpenFolderInNewBrowser(KpxFolder folder);

    bool IsEditingText() const; // somewhere in a pane: shortcuts must not fire

    // Counted: loading in the background and in the viewer stands still meanwhile.
    void PauseBackground(bool pause);

    // ---- what the program has ---------------------------------------------------------------------------------

    void CheckFilterSupport();
    bool IsFilterSupportMissing() const { return filterSupportMissing; }

    bool hasTransferClientFS = false, hasTransferClientFL = false;

private:
    EditorPane* editorFor(bool reuse);
    bool openInEditor(bool reuse, int imageMode, const std::function<bool(EditorPane&)>& open);
    std::string checkedFolder(std::string Preferences::*folder, bool check);
    void recreateFolders();
    void change(int Preferences::*member, int value, uint32_t bit);
    void changeTruth(int Preferences::*member, int value, uint32_t bit);

    Preferences values, stored; // stored: as the settings have them, as far as we know
    uint32_t changes = 0;

    LatestRequest expecting;
    std::shared_ptr<ReducedPhotograph> expected; // in an editor
    TreePane* tree = nullptr;
    ViewerPane* viewer = nullptr;
    KpxItem lastViewed = nullptr; // may have gone
    CFlagList<BrowserPane*> browsers;
    CFlagList<EditorPane*> editors;
    BrowserPane* activeBrowser = nullptr;
    EditorPane* activeEditor = nullptr;
    int pauses = 0;
    bool filterSupportMissing = true;
};

UINT GetKpxClipboardFormat(); // the program's own; its first word tells whose drag it is
SIZE GetThumbnailCacheInfo(); // of previews, in pixels of the screen: 92 x 69 at 96 dpi when nobody knows
