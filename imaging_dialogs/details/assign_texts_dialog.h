// Assigns texts, dates and keywords to many pictures. Only the checked ones are changed.
#pragma once

#include <map>

#include "imaging_dialogs/details/keyword_dialog.h"
#include "imaging_dialogs/details/text_assignment.h"
#include "platform/windows/controls/up_down.h"

#pragma GCC visibility push(default)
extern "C" {
// Returns 0 if the dialog couldn't be shown, otherwise 1. The texts are stored in this section of the user's settings;
// null: they aren't stored.
int KxlDlgsImageAssignText(HWND parent, const char** files, int fileCount, int keywordSet, const char* section);
}
#pragma GCC visibility pop

class CAssignTextDlg : public CKeywordDialog {
public:
    CAssignTextDlg(HWND owner, std::vector<std::string> files, int keywords, std::string section);
    bool PreTranslateMessage(MSG& message) override; // texts that are typed on a box go into its field

protected:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnOK() override;
    void updateButtons() override;

private:
    void OnCheck(UINT id);
    void OnReplaceKeywords();
    LRESULT OnTimeStep(NMUPDOWN& change);
    void OnTimeTyped(UINT id);

    // Returns false if the box is checked, but the time is invalid.
    bool readDate(int check, std::optional<Moment>& date);
    void loadTexts();
    void showDays();
    void saveTexts() const;

    const std::vector<std::string> files;
    const std::string section;
    std::map<int, SYSTEMTIME> firstDays; // of the first picture, by their check boxes
    TextAssignment assignment;
};
