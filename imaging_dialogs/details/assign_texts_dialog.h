// The same texts, dates and keywords for many pictures. Each goes only where its box is marked.
#pragma once

#include "imaging_dialogs/details/keyword_dialog.h"
#include "imaging_dialogs/details/text_assignment.h"
#include "platform/windows/controls/up_down.h"

#pragma GCC visibility push(default)
extern "C" {
// 1, or 0 when it couldn't be shown. Texts are remembered in this section of the user's settings; null: nowhere.
int KxlDlgsImageAssignText(HWND parent, const char** files, int fileCount, int keywordSet, const char* section);
}
#pragma GCC visibility pop

class CAssignTextDlg : public CKeywordDialog {
public:
    CAssignTextDlg(HWND owner, std::vector<std::string> files, int keywords, std::string section);

protected:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnOK() override;

private:
    void OnCheck(UINT id);
    void OnReplaceKeywords();
    void OnTimeStep(NMUPDOWN& change);
    void OnTimeTyped(UINT id);

    bool readDate(int check, std::optional<SYSTEMTIME>& date); // false: a time that is marked isn't one
    void loadTexts();
    void saveTexts() const;

    const std::vector<std::string> files;
    const std::string section;
    TextAssignment assignment;
};
