#include "imaging_dialogs/details/keyword_pick_dialog.h"

#include <algorithm>

#include "KXL5Res_properties_ids.h"
#include "platform/base/text.h"

namespace ids = KXL5Res_ids;

namespace {
constexpr KeywordMove keywordMoves[] = {
    {ids::ChooseKeyword, ids::KnownKeywords, ids::ChosenKeywords, ids::MoveRightSign},
    {ids::GiveKeywordBack, ids::ChosenKeywords, ids::KnownKeywords, ids::MoveLeftSign}};
}

CKeywordPickDlg::CKeywordPickDlg(HWND owner, int keywords, std::vector<std::string> chosen)
    : CKeywordDialog(ids::ChooseKeywordsDialog, owner, keywords, keywordMoves)
    , chosen(std::move(chosen)) {}

bool CKeywordPickDlg::OnInitDialog() {
    CKeywordDialog::OnInitDialog();
    std::vector<std::string> others = keywordsIn(ids::KnownKeywords);
    std::erase_if(others, [&](const std::string& other) {
        return std::ranges::any_of(chosen, [&](const std::string& each) { return equalNoCase(each, other); });
    });
    FillKeywordList(GetDlgItem(*this, ids::KnownKeywords), others);
    FillKeywordList(GetDlgItem(*this, ids::ChosenKeywords), chosen);
    SetFocus(GetDlgItem(*this, ids::NewKeyword)); // many users type at once
    return false;
}

void CKeywordPickDlg::OnOK() {
    takeTypedKeywords();
    chosen = keywordsIn(ids::ChosenKeywords);
    CKeywordDialog::OnOK();
}
