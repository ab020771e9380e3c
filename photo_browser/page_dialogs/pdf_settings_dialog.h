// How pages become a PDF file. The choices are kept for the next one; title, subject and keywords for the same pages.
#pragma once

#include "common/drawing/document.h"
#include "common/drawing/printing.h"
#include "drawing/services/ui_manager.h"
#include "interface/number_edit.h"
#include "platform/classes/dialog.h"

class CPdfSettingsDialog : public CDialog {
public:
    CPdfSettingsDialog(HWND owner, IVnxDocument& document, const std::string& file); // "": they stand in none yet
    PdfSettings GetSettings() const;                                                 // after OK

    struct Choices { // as they are stored: most are the number of an item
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

    const Holder<IVnxUIManager> pages;
    const std::string file;
    Choices choices;
    std::string title, subject, keywords, author;
    CNumberEdit quality;
};
