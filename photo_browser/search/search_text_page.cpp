/*
 * Offers four text fields of pictures to search in, with options for case and whole words, and
 * exchanges them with a SearchQuestion. OnInitDialog fills the page from the settings and then, if
 * the question already has texts, from the question. OnOK writes the options to both and the texts
 * to the question. The table textFields ties a combo box to its history and to its member of the
 * question, so the loops use one index for the table and for `fields`. Whether the page is on
 * decides if OnOK passes on what was typed.
 */
#include "photo_browser/search/search_text_page.h"

#include <algorithm>

#include "KPX5Res_search_ids.h"
#include "imaging/core/keywords.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/widgets/tool_pictures.h"
#include "platform/base/text.h"
#include "platform/classes/gdi_objects.h"
#include "platform/windows/menu.h"

using namespace KPX5Res_ids;

namespace {
struct TextField {
    int control;
    const char* history;
    std::string SearchQuestion::*text;
};
// Indexed in parallel with CSearchExifPage::fields, so a new row also needs a larger array there.
constexpr TextField textFields[] = {
    {SearchPictureTitle, "SearchExifTitle", &SearchQuestion::title},
    {SearchAuthor, "SearchExifAuthor", &SearchQuestion::author},
    {SearchDescription, "SearchExifDesc", &SearchQuestion::description},
    {SearchKeywords, "SearchExifKeywords", &SearchQuestion::keywords},
};
// Index of the SearchKeywords row in textFields. It must follow when rows are moved, or chosen
// keywords land in another field.
constexpr size_t keywordField = 3;

// Position 0 ends the walk, so an empty set gives an empty list.
std::vector<std::string> sortedKeywords(int set) {
    std::vector<std::string> words;
    for (unsigned long at = KblGetFirstKeywordPos(set); at; at = KblGetNextKeywordPos(set, at))
        words.emplace_back(KblGetKeywordAtPos(set, at));
    std::ranges::sort(words, std::greater()); // defines the order of words that differ only in case
    // Being stable, this sort keeps the order from above for words with equal keys: "lake" stays
    // before "Lake", because the descending sort puts 'l' (0x6C) before 'L' (0x4C).
    std::ranges::stable_sort(words, {}, [](const std::string& word) { return localeKey(lowerText(word)); });
    return words;
}
} // namespace

CSearchExifPage::CSearchExifPage(SearchQuestion& question, int keywordSet)
    : CSearchPage(SearchTextPage, question)
    , keywordSet(keywordSet) {}

const MessageMap& CSearchExifPage::GetMessageMap() const {
    static const MessageMap map{CSearchPage::GetMessageMap(), command(ChooseKeyword, &CSearchExifPage::OnChooseKeyword),
                                command(ClearSearchTexts, &CSearchExifPage::OnClear)};
    return map;
}

bool CSearchExifPage::OnInitDialog() {
    SetDlgItemText(*this, ChooseKeyword, GetAppText(ChooseKeywordTip));
    keywordButton.SetImages(PlaceholderPicture, toolPictureMask);
    keywordButton.Attach(GetDlgItem(*this, ChooseKeyword));
    for (size_t i = 0; i < fields.size(); ++i) {
        fields[i].Attach(GetDlgItem(*this, textFields[i].control));
        fields[i].SubclassEdit();
        fields[i].LoadHistory(textFields[i].history);
    }
    matchCase = SettingsReadInt(text, "MatchCase", 0) != 0;
    wholeWords = SettingsReadInt(text, "MatchWhole", 0) != 0;
    // On only for a filter with such texts: those of the last search would go unseen on a page behind.
    const bool isAsked =
        std::ranges::any_of(textFields, [this](const TextField& each) { return !(question.*each.text).empty(); });
    // The question's own options replace those of the settings, since its texts were searched with
    // them.
    if (isAsked) {
        matchCase = question.conditions.caseSensitive;
        wholeWords = question.conditions.wholeWords;
    }
    CSearchPage::OnInitDialog();
    for (size_t i = 0; isAsked && i < fields.size(); ++i)
        SetWindowText(fields[i], question.*textFields[i].text);
    // Without texts in the question this switches the page off.
    SetEnabled(isAsked, true);
    return true;
}

void CSearchExifPage::DoDataExchange(CDataExchange& data) {
    DDX_Check(data, SearchMatchCase, matchCase);
    DDX_Check(data, SearchWholeWords, wholeWords);
}

int CSearchExifPage::SetEnabled(bool on, bool updateTab) {
    const int shown = CSearchPage::SetEnabled(on, updateTab);
    // Without a window there are no controls to enable, hence the test of *this.
    for (const int control : {SearchPictureTitle, SearchAuthor, SearchDescription, SearchKeywords, SearchMatchCase,
                              SearchWholeWords, ClearSearchTexts, ChooseKeyword})
        if (*this) EnableWindow(GetDlgItem(*this, control), on);
    return shown;
}

void CSearchExifPage::Reset() {
    matchCase = wholeWords = false;
    // Shows the cleared flags in the check boxes. OnOK reads the boxes back and would otherwise
    // restore the old options.
    UpdateData(Exchange::Load);
    SetEnabled(false, true);
}

void CSearchExifPage::OnOK() {
    UpdateData(Exchange::Save);
    SettingsWriteInt(text, "MatchCase", matchCase);
    SettingsWriteInt(text, "MatchWhole", wholeWords);
    question.conditions.caseSensitive = matchCase;
    question.conditions.wholeWords = wholeWords;
    for (size_t i = 0; i < fields.size(); ++i) {
        fields[i].SaveHistory();
        // A page that is off passes on empty texts, so words left in its disabled fields don't
        // filter the search.
        question.*textFields[i].text = IsOn() ? GetWindowText(fields[i]) : "";
    }
}

void CSearchExifPage::OnChooseKeyword() {
    const std::vector<std::string> words = sortedKeywords(keywordSet);
    if (words.empty()) return;
    const CMenu menu = CreatePopupMenu();
    // Ids start at 1 because TrackPopupMenu returns 0 when the menu is cancelled; the word is
    // therefore words[chosen - 1].
    for (size_t i = 0; i < words.size(); ++i)
        AppendMenu(menu, MF_STRING, i + 1, MenuText(words[i]));
    const RECT button = GetWindowRect(keywordButton);
    const auto chosen =
        size_t(TrackPopupMenu(menu, TPM_RETURNCMD | TPM_NONOTIFY | TPM_RIGHTBUTTON, button.right, button.top, *this));
    if (!chosen) return;
    CHistoryCombo& field = fields[keywordField];
    // A space separates the word from earlier ones: "lake" and the choice "sea" give "lake sea".
    field.Edit().AppendText((GetWindowText(field).empty() ? "" : " ") + words[chosen - 1]);
}

// Empties the texts but leaves both options and the page's state as they are.
void CSearchExifPage::OnClear() {
    for (const CHistoryCombo& field : fields)
        SetWindowText(field, "");
}
