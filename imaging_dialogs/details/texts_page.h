// Edits title, author, copyright, description and keywords of a picture.
#pragma once

#include "imaging_dialogs/base/picture_page.h"
#include "imaging_dialogs/details/picture_texts.h"

class CTextsPage : public CPicturePage {
public:
    CTextsPage();
    void Show(EditedPicture& picture) override;
    void Clear() override;
    bool HasChanges() override { return picture && typed() != shown; }
    bool Save() override;
    void AddToReport(TextReport& report) const override;

protected:
    const MessageMap& GetMessageMap() const override;

private:
    bool OnInitDialog() override;
    void OnCopyrightPart();
    void OnChooseKeywords();
    void OnRemoveKeywords();
    void OnKeywordSelected();

    void fill(const PictureTexts& texts);
    PictureTexts typed();

    EditedPicture* picture = nullptr; // null if the page is empty
    PictureTexts shown;               // the content of the fields after the picture was loaded or saved
    std::string copyrights[2];        // of the photographer and the editor; the field shows copyrights[part]
    int part = 0;
};
