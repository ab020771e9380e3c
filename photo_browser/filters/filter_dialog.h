// The dialog that changes pictures: a preview before and after, a page with the settings and, for several files, a
// strip of them. It changes files of the browser, returns a changed picture to the editor, or asks for the format in
// which a picture is saved.
#pragma once

#include <set>

#include "browser_core/events.h"
#include "photo_browser/filters/file_works.h"
#include "photo_browser/previews/double_preview.h"
#include "photo_browser/previews/mass_file_view.h"

class CFilterDlg : public CDialog {
public:
    // pageId: see filter_pages.h. The strip takes its thumbnails from the browser's cache.
    CFilterDlg(HWND owner, int pageId, KpxContext previews, const std::vector<std::string>& paths);
    // After OK, TakeResult() returns the picture.
    CFilterDlg(HWND owner, int pageId, HIMAGE image, const std::string& path);
    // Asks for the format, beginning with that of `start` if it has one. After OK, call GetChosenFormat() and
    // TakeResult().
    CFilterDlg(HWND owner, HIMAGE image, const tagKxlFormatInfo* start, bool formatFixed);
    ~CFilterDlg() override;

    HIMAGE TakeResult() { return result.release(); }             // the caller takes the ownership
    const FilePolicies& GetPolicies() const { return policies; } // including the files that were moved
    std::set<std::string> GetFilesLeft() const;                  // by "Apply to all", if it has ended early
    const tagKxlFormatInfo& GetChosenFormat() const { return chosenFormat; }
    CameraData GetChosenData() const { return page->StripMetadata() ? CameraData::Drop : CameraData::Keep; }
    // Takes the ownership of the image and shows it in true colours. Returns false if there is no image.
    bool SetWorkingImage(HIMAGE image, const std::string& path);
    HIMAGE GetWorkingImage() const { return preview.GetSourceImage(); }

private:
    const MessageMap& GetMessageMap() const override;
    void PrepareTemplate(DialogTemplate& description) override;
    void DoDataExchange(CDataExchange& data) override;
    bool OnInitDialog() override;
    void OnOK() override { OnApply(); } // called for Enter
    bool PreTranslateMessage(MSG& message) override;
    void OnSize(int kind, SIZE client);
    void OnDestroy();
    void OnTimer(uintptr_t id);
    void OnAutoPreview();
    void OnPreviewNow() { refresh(true); }
    void OnDefaults() { page->ResetDefaults(); }
    void OnApply();
    void OnApplyToAll();
    void OnFileChosen(WPARAM wParam, LPARAM item);

    void letUserSee();
    void offerClosing();
    bool isTooEarly(const MSG& message); // pressed for the previous picture
    int abovePage() const;
    void placeParts();
    void restoreSize();
    void updateTitle(const std::string& path); // the path may be that of an unreadable file
    void showFolder();                         // tells where a conversion puts its files, and whether these lack dates
    void refresh(bool force);
    void readFile(const std::string& path);
    void showFile(const std::string& path);
    void giveResult();
    bool agreesToSmallerFiles(); // asks before the originals of several pictures get lost
    bool workOnThis();           // changes the current file; false if it stays unchanged and the user knows why
    bool mayReplaceFile();       // may read the file again, or take over its texts

    const std::vector<std::string> paths; // the files chosen in the browser
    const bool givesResult;               // returns the picture to the caller and writes no file
    std::string currentPath;              // of the picture in the preview; "" if there is none
    std::optional<FileStamp> stamp;       // of the current file when it was read
    OwnedImage first;                     // the first picture, until the preview exists
    OwnedImage result;
    tagKxlFormatInfo chosenFormat;
    FilePolicies policies;

    const int pageId;
    std::unique_ptr<CFilterPage> page;
    bool hasHeading = false; // whether the page begins with a heading
    CDoublePreview preview;
    CMassFileView files;
    bool autoPreview = false;
    bool hasEndedEarly = false; // "Apply to all", after it has changed some files
    bool isPictureNew = false;  // it has come up after "Apply", and the user can't have seen it yet
};
