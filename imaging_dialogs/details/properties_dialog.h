// Shows the properties of picture files: file data, texts, audio note, camera data. Several files are shown one after
// the other; OK saves the current one and shows the next.
#pragma once

#include <optional>

#include "imaging/metadata/picture_exif.h"
#include "imaging_dialogs/base/picture_page.h"
#include "imaging_dialogs/details/thumbnail_button.h"
#include "interface/mass_file_frame.h"
#include "platform/base/latest_request.h"

#pragma GCC visibility push(default)
extern "C" {
// The images are previews of the files, and the caller keeps their ownership. Returns 1 for OK, 2 for Cancel, and 0 if
// the dialog couldn't be shown.
int KxlDlgsShowPropertiesDialog(HWND parent, int fileCount, const char** files, HIMAGE* images, const char* audioEditor,
                                int keywordSet, int openAllData);
}
#pragma GCC visibility pop

class CImagePropertiesDlg : public CImagingDialog {
public:
    enum class FirstPage { Texts, AllData };

    CImagePropertiesDlg(HWND owner, std::vector<CThumbItem> files, int keywords, std::string audioEditor,
                        FirstPage firstPage);

protected:
    const MessageMap& GetMessageMap() const override;
    void PrepareTemplate(DialogTemplate& description) override;
    bool OnInitDialog() override;
    bool PreTranslateMessage(MSG& message) override;
    void OnOK() override;
    void OnCancel() override;

private:
    void OnSaveNow() { save(); }
    void OnCopyReport();
    void OnFileChosen(WPARAM wParam, LPARAM chosen);

    bool hasStrip() const { return strip.list.GetCount() > 1 || strip; }
    void load(const std::string& path);
    void showFacts();
    void showPicture();
    void release();
    void focusPage();

    bool mayLeave(); // asks whether to save changes; false if the current picture must stay
    bool hasChanges() const;
    bool isBusy();
    bool save();

    CMassFileFrame strip; // has no window if there is only one file
    std::string path;
    const int keywords;
    const std::string audioEditor;
    const FirstPage firstPage;

    std::optional<KblPictureExif> exif; // empty if the data can't be read
    std::optional<EditedPicture> picture;
    std::vector<std::unique_ptr<CPicturePage>> pages;
    CPropertySheet sheet;
    CThumbnailButton thumbnail;
    LatestRequest preview;
};
