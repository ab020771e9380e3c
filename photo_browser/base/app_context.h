// Connects the panes: knows which ones are open and active, and holds the user's preferences. Setters record what has
// changed; ApplyChanges() then notifies all panes at once. Main thread only.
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
    // Writes only the values changed here, since other running programs may have changed the rest.
    void SavePreferences();

    int GetEnableHilite() const { return values.EnableHilite; }
    int GetDisplayAllFiles() const { return values.DisplayAllFiles; } // 1: shows only the formats that are checked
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
    void SetDisplayOption(int number, int value); // shows or hides the formats of class 1 to 4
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

    // The name is that of a format of the browser core, such as "JPG".
    int SetFormatShown(const std::string& name, int shown); // returns 0 if there is no such format
    // Returns 0 also for unknown names, and -1 if there are no formats at all.
    int IsFormatShown(const std::string& name) const;

    // check: if the folder is missing, recreates it first and tells the user. If that fails, returns "".
    std::string GetAlbumsFolder(bool check);
    std::string GetMyPicturesFolder(bool check);
    std::string GetSearchResultsFolder(bool check);
    void SetAlbumsFolder(const std::string& path);
    void SetMyPicturesFolder(const std::string& path);
    void SetSearchResultsFolder(const std::string& path);
    void FollowMovedFolders(const MovedFiles& moved);

    // ---- notifying the panes ----------------------------------------------------------------------------------

    // ContextChange flags; to be read while handling MSG_CONTEXT_CHANGED.
    uint32_t GetChanges() const { return changes; }
    void ClearChanges() { changes = 0; }
    void MarkCacheChanged() { changes |= ChangedCache; }
    void ApplyChanges();
    void BroadcastAll(); // reports all changes except the skin
    void RefreshPane(Pane* pane);

    // ---- panes ------------------------------------------------------------------------------------------------

    void SetTreeAndViewer(TreePane* tree, ViewerPane* viewer);
    void RemoveTree(TreePane* pane);
    void RemoveViewer(ViewerPane* pane);
    TreePane* GetTree() const { return tree; }
    ViewerPane* GetViewer() const { return viewer; }

    void AddBrowser(BrowserPane* pane);
    void AddEditor(EditorPane* pane);
    void RemoveBrowser(BrowserPane* pane); // afterwards the last browser in the list is active
    void RemoveEditor(EditorPane* pane);
    // Also selects the folder in the tree, unless it is null.
    void SetActiveBrowser(BrowserPane* pane, KpxFolder folder);
    void SetActiveEditor(EditorPane* pane);
    BrowserPane* GetActiveBrowser() const { return activeBrowser; }
    EditorPane* GetActiveEditor() const { return activeEditor; }
    EditorPane* GetLastEditor() const;
    CFlagList<BrowserPane*>& GetBrowserList() { return browsers; } // panes may close during an iteration
    CFlagList<EditorPane*>& GetEditorList() { return editors; }

    void ShowFolderInBrowser(KpxFolder folder);
    void ShowFolderInTree(KpxFolder folder);
    void SyncTreeWithBrowser();
    void ShowItemInViewer(KpxFolder folder, KpxItem item); // a null item clears the viewer
    void ForgetItemInViewer(KpxFolder folder, KpxItem item);
    void UpdateMainTitle(KpxFolder folder);

    // Starts reading a clicked photograph in the background, since a second click may open it in an editor.
    void ExpectInEditor(KpxFolder folder, KpxItem item);
    // reuse: may use an open editor. An image mode of 0 keeps the editor's current mode.
    bool OpenItemInEditor(KpxFolder folder, KpxItem item, bool reuse, int imageMode);
    bool OpenFileInEditor(const std::string& path, bool reuse, int imageMode);
    bool OpenDataObjectInEditor(IDataObject* data, bool reuse, int imageMode);
    bool OpenImageInEditor(HIMAGE image, bool reuse, int imageMode);
    bool OpenDocumentInEditor(IUnknown* document, const std::string& file, bool reuse, int imageMode);
    bool OpenFolderInNewBrowser(KpxFolder folder);

    bool IsEditingText() const; // in any pane; shortcuts are disabled meanwhile

    // Stops loading in the background and in the viewer. Calls are counted.
    void PauseBackground(bool pause);

    // ---- installed parts --------------------------------------------------------------------------------------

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

    Preferences values, stored; // `stored`: the values last read from the settings or written there
    uint32_t changes = 0;

    LatestRequest expecting;
    std::shared_ptr<ReducedPhotograph> expected; // keeps the photograph of ExpectInEditor() alive
    TreePane* tree = nullptr;
    ViewerPane* viewer = nullptr;
    KpxItem lastViewed = nullptr; // only compared, since the item may have been deleted
    CFlagList<BrowserPane*> browsers;
    CFlagList<EditorPane*> editors;
    BrowserPane* activeBrowser = nullptr;
    EditorPane* activeEditor = nullptr;
    int pauses = 0;
    bool filterSupportMissing = true;
};

// Private format of this program; its first 32 bits identify the view where the drag began.
UINT GetKpxClipboardFormat();
SIZE GetThumbnailCacheInfo(); // size of previews in screen pixels; 92 x 69 at 96 dpi if unknown
