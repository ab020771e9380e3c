// The platform's file dialog, with a preview of the selected file, a line of information about it, and up to three
// options.
#pragma once

#include "file_dialogs/format_lists.h"
#include "file_dialogs/preview_request.h"
#include "file_dialogs/preview_static.h"

class CKFileDialog : public CFileDialog {
public:
    CKFileDialog(Purpose purpose, HWND owner, const CFormatListSet& lists);

    bool HasKnownExtension(const std::string& name) const; // of any format that the suite opens or saves

    // Initial values, then the user's choices.
    bool preview = true;
    int password = 0, selected = 0, compressed = 0; // values of SaveOption
    std::string information;      // save: a text of the caller; "" = the dialog reads it from the selected file
    std::string shownInformation; // the text that was shown for the chosen file

private:
    const MessageMap& GetMessageMap() const override;
    void PrepareTemplate(DialogTemplate& description) override;
    bool OnInitDialog() override;
    void OnFileNameChange() override { look(); }
    void OnTypeChange() override;
    bool OnFileNameOK() override;
    bool HasExtension(const std::string& name) const override;
    std::string WithUsualExtension(const std::string& name) const override;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnDestroy();
    void OnTimer();
    Answer OnColorStatic(HDC dc, HWND control);
    void OnSize();
    void OnPreview();
    void OnOptions();

    void look();
    void placePreview();
    bool refuse(UINT text);

    const CFormatListSet& lists;
    std::string informed, previewed; // the files whose information and preview are shown
    CPreviewStatic picture;
    PreviewRequest request;
};
