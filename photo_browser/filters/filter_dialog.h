// The dialog that changes pictures: before and after, a page with the settings, and with several files a strip of them.
// It works on files of the browser, on the editor's picture, whose result the editor takes, or asks in which format a
// picture is to be saved.
#pragma once

#include "browser_core/events.h"
#include "photo_browser/filters/file_works.h"
#include "photo_browser/previews/double_preview.h"
#include "photo_browser/previews/mass_file_view.h"

class CFilterDlg : public CDialog {
public:
    // The page is one of filter_pages.h. The previews of the strip come from the browser's cache.
    CFilterDlg(HWND owner, int pageId, KpxContext previews, const std::vector<std::string>& paths);
    CFilterDlg(HWND owner, int pageId, HIMAGE image, const std::string& path); // after OK: TakeResult()
    // Asks for the format; the record, where it names one, is the start. After OK: GetChosenFormat() and TakeResult().
    CFilterDlg(HWND owner, HIMAGE image, const tagKxlFormatInfo* start, bool formatFixed);
    ~CFilterDlg() override;

    HIMAGE TakeResult() { return result.release(); }             // the caller's
    const FilePolicies& GetPolicies() const { return policies; } // with the files that have moved
    const tagKxlFormatInfo& GetChosenFormat() const { return chosenFormat; }
    CameraData GetChosenData() const { return page->StripMetadata() ? CameraData::Drop : CameraData::Keep; }
    // Takes the image over, and shows it in 24 bits. False: there is nothing to show, and nothing can be applied.
    bool SetWorkingImage(HIMAGE image, const std::string& path);
    HIMAGE GetWorkingImage() const { return preview.GetSourceImage(); }

private:
    const MessageMap& GetMessageMap() const override;
    void PrepareTemplate(DialogTemplate& description) override;
    void DoDataExchange(CDataExchange& data) override;
    bool OnInitDialog() override;
    void OnOK() override { OnApply(); } // Enter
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

    int abovePage() const;
    void placeParts();
    void restoreSize();
    void updateTitle(const std::string& path); // also of one that can't be read
    void refresh(bool force);
    void readFile(const std::string& path);
    void showFile(const std::string& path);
    void giveResult();
    bool workOnThis(); // false: the file stays as it is, and the user knows why
    bool mayReplaceFile();

    const std::vector<std::string> paths; // of the browser
    const bool givesResult;               // to the caller; no file is touched
    std::string currentPath;              // of the picture in the preview; "" = none
    std::optional<FileStamp> stamp;       // of its file, when it was read
    OwnedImage first;                     // until there is a preview to hold it
    OwnedImage result;
    tagKxlFormatInfo chosenFormat;
    FilePolicies policies;

    const int pageId;
    std::unique_ptr<CFilterPage> page;
    bool hasHeading = false; // above the page's first row
    CDoublePreview preview;
    CMassFileView files;
    bool autoPreview = false;
};
