// The conversion step that writes a text on each picture. Placeholders like "{T}, {PT}" stand for its metadata.
#pragma once

#include "interface/image_button.h"
#include "photo_browser/filters/step_page.h"
#include "photo_browser/widgets/history_combo.h"
#include "platform/classes/gdi_objects.h"

class CTextPage : public CStepPage {
public:
    CTextPage();
    void LoadSettings() override;
    void SaveSettings() override;
    void ResetDefaults() override; // keeps the text
    void SetFileName(const std::string& path) override { fileName = path; }
    bool OnInitDialog() override;

private:
    const MessageMap& GetMessageMap() const override;
    void DoDataExchange(CDataExchange& data) override;
    Change MakeChange() override;
    void OnValueChanged(int control) override;
    void OnTextTyped() { Refresh(); }
    void fillFonts();
    void showStyles();
    void insertPlaceholder();

    std::string fileName, face;
    CHistoryCombo pattern;
    CImageButton insert;
    CFont styles[3]; // the fonts of the buttons for bold, italic and underlined
};
