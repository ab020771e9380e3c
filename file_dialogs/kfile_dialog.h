// The platform's file dialog with a preview of what is chosen, a line that tells about it, and up to three options.
#pragma once

#include "file_dialogs/format_lists.h"
#include "file_dialogs/preview_request.h"
#include "file_dialogs/preview_static.h"

class CKFileDialog : public CFileDialog {
public:
    CKFileDialog(Purpose purpose, HWND owner, const CFormatListSet& lists);

    bool HasKnownExtension(const std::string& name) const; // of any format that the suite opens or saves

    // Asked, and then answered.
    bool preview = true;
    int password = 0, selected = 0, compressed = 0; // SaveOption
    std::string information;                        // save: the caller's; "" = the dialog looks into the files
    std::string shownInformation;                   // what stood there for the accepted file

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
    std::string informed, previewed; // the files that the line and the picture belong to
    CPreviewStatic picture;
    PreviewRequest request;
};
