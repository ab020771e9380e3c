// Base class of dialogs that show the program's keywords in a list. The user can create and delete keywords, and move
// them between lists. All templates use the same control IDs for this.
#pragma once

#include <span>

#include "imaging_dialogs/base/imaging_dialog.h"
#include "interface/image_button.h"

// A button that moves the selected keywords of one list to the end of another. A double click on a keyword does the
// same as the first button of its list.
struct KeywordMove {
    int button, from, to;
    UINT sign; // resource ID of the button's image
};

class CKeywordDialog : public CImagingDialog {
public:
    // `keywords` is the program's set, which is changed immediately.
    CKeywordDialog(UINT templateId, HWND owner, int keywords, std::span<const KeywordMove> moves);

protected:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    Answer OnCommand(UINT id, int code, HWND control) override;

    std::vector<std::string> keywordsIn(int list) const;
    void move(int from, int to);
    // Empties the field and chooses the keywords that were typed there. New ones also become known.
    void takeTypedKeywords();
    virtual void updateButtons();

private:
    void OnMakeKeyword();
    void OnDeleteKeyword();
    void take(const std::string& keyword);

    const int keywords;
    const std::span<const KeywordMove> moves;
    std::vector<CImageButton> buttons; // in the order of `moves`
};

// Uses the caller's keyword set. If that is 0, creates a temporary one with the given keywords.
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
std::vector<std::string> TakeSelectedKeywords(HWND list); // removes them from the list
