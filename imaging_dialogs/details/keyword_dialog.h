// A dialog with the program's keywords in a list, where the user also makes and deletes some, and moves keywords
// between lists. The templates of all such dialogs name these controls alike.
#pragma once

#include <span>

#include "imaging_dialogs/base/imaging_dialog.h"
#include "interface/image_button.h"

// A button that moves what is selected in one list to the end of another. A double click does the same as the first
// button of its list.
struct KeywordMove {
    int button, from, to;
    UINT sign; // on the button
};

class CKeywordDialog : public CImagingDialog {
public:
    // The set is the program's, and changes at once.
    CKeywordDialog(UINT templateId, HWND owner, int keywords, std::span<const KeywordMove> moves);

protected:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    Answer OnCommand(UINT id, int code, HWND control) override;

    std::vector<std::string> keywordsIn(int list) const;
    void move(int from, int to);
    void updateButtons();

private:
    void OnMakeKeyword();
    void OnDeleteKeyword();

    const int keywords;
    const std::span<const KeywordMove> moves;
    std::vector<CImageButton> buttons; // of the moves
};

// The caller's set, or for a while one with these keywords when there is none.
class KeywordSetOrOwn {
public:
    KeywordSetOrOwn(int set, std::initializer_list<const char*> own);
    ~KeywordSetOrOwn();
    KeywordSetOrOwn(const KeywordSetOrOwn&) = delete;
    int get() const { return set ? set : own; }

private:
    const int set;
    int own = 0;
};
std::vector<std::string> KeywordsOfSet(int set);
std::vector<std::string> KeywordsInList(HWND list);
void FillKeywordList(HWND list, const std::vector<std::string>& keywords);
std::vector<std::string> TakeSelectedKeywords(HWND list); // they leave it
