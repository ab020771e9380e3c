// Options for exporting pages as a PDF file. They are kept for the next export.
#pragma once

#include "common/drawing/printing.h"
#include "interface/number_edit.h"
#include "platform/classes/dialog.h"

class CPdfSettingsDialog : public CDialog {
public:
    explicit CPdfSettingsDialog(HWND owner);
    PdfSettings GetSettings() const; // valid after OK

    struct Choices { // as in the settings; most are indexes of list items
        int texts = 0, transparency = 1;
        int photographs = 0, jpegQuality = 80, otherPictures = 0, resolution = 2, method = 3, isSmooth = 1;
        int level = 1, packsPages = 1, packsFonts = 1;
    };

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnOK() override;
    void DoDataExchange(CDataExchange& data) override;
    void OnDefaults();

    Choices choices;
    std::string title, subject, keywords, author;
    CNumberEdit quality;
};
