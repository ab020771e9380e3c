// The search page for texts in pictures.
#pragma once

#include <array>

#include "interface/image_button.h"
#include "photo_browser/search/search_page.h"
#include "photo_browser/widgets/history_combo.h"

class CSearchExifPage : public CSearchPage {
public:
    CSearchExifPage(SearchQuestion& question, int keywordSet);
    int SetEnabled(bool on, bool updateTab) override;
    void Reset() override;

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange& data) override;
    void OnOK() override;
    void OnChooseKeyword();
    void OnClear();

    const int keywordSet; // handle of the imaging library
    // In the order of textFields in the .cpp; OnChooseKeyword appends to the last one.
    std::array<CHistoryCombo, 4> fields;
    CImageButton keywordButton;
    // Copies of the check boxes, moved by DoDataExchange. After a click they are out of date until
    // UpdateData(Exchange::Save), which OnOK calls first.
    bool matchCase = false, wholeWords = false;
};
