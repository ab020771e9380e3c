#include "imaging_dialogs/details/keyword_dialog.h"

#include <algorithm>
#include <ranges>

#include "KXL5Res_properties_ids.h"
#include "imaging/core/keywords.h"
#include "platform/base/text.h"
#include "platform/windows/controls/button.h"
#include "platform/windows/controls/edit.h"
#include "platform/windows/controls/list_box.h"

namespace ids = KXL5Res_ids;

namespace {
constexpr int longestKeyword = 256;
} // namespace

KeywordSetOrOwn::KeywordSetOrOwn(int set, std::initializer_list<const char*> keywords)
    : set(set) {
    if (set) return;
    own = KblCreateKeywordSet();
    for (const char* keyword : keywords)
        KblAddKeyword(own, keyword);
}

KeywordSetOrOwn::~KeywordSetOrOwn() {
    if (own) KblDeleteKeywordSet(own);
}

std::vector<std::string> KeywordsOfSet(int set) {
    std::vector<std::string> all;
    for (unsigned long at = KblGetFirstKeywordPos(set); at != 0; at = KblGetNextKeywordPos(set, at))
        if (const char* keyword = KblGetKeywordAtPos(set, at); keyword && *keyword) all.push_back(keyword);
    return all;
}

std::vector<std::string> KeywordsInList(HWND list) {
    std::vector<std::string> all(size_t(SendMessage(list, LB_GETCOUNT)));
    for (size_t i = 0; i < all.size(); ++i)
        SendMessage(list, LB_GETTEXT, i, LPARAM(&all[i]));
    return all;
}

void FillKeywordList(HWND list, const std::vector<std::string>& keywords) {
    SendMessage(list, LB_RESETCONTENT);
    for (const std::string& keyword : keywords)
        SendMessage(list, LB_ADDSTRING, 0, LPARAM(keyword.c_str()));
}

std::vector<std::string> TakeSelectedKeywords(HWND list) {
    std::vector<std::string> taken, all = KeywordsInList(list);
    for (size_t i = all.size(); i-- > 0;) {
        if (SendMessage(list, LB_GETSEL, i) <= 0) continue;
        taken.insert(taken.begin(), std::move(all[i]));
        SendMessage(list, LB_DELETESTRING, i);
    }
    return taken;
}

CKeywordDialog::CKeywordDialog(UINT templateId, HWND owner, int keywords, std::span<const KeywordMove> moves)
    : CImagingDialog(templateId, owner)
    , keywords(keywords)
    , moves(moves)
    , buttons(moves.size()) {}

const MessageMap& CKeywordDialog::GetMessageMap() const {
    static const MessageMap map{
        CImagingDialog::GetMessageMap(),
        command(ids::MakeKeyword, &CKeywordDialog::OnMakeKeyword),
        command(ids::DeleteKeyword, &CKeywordDialog::OnDeleteKeyword),
        notice(EN_CHANGE, ids::NewKeyword, &CKeywordDialog::updateButtons),
    };
    return map;
}

bool CKeywordDialog::OnInitDialog() {
    for (size_t i = 0; i < moves.size(); ++i) {
        buttons[i].Attach(GetDlgItem(*this, moves[i].button));
        buttons[i].SetImages({moves[i].sign, ownTexts()}, RGB(192, 192, 192));
    }
    SendDlgItemMessage(*this, ids::NewKeyword, EM_LIMITTEXT, longestKeyword);
    FillKeywordList(GetDlgItem(*this, ids::KnownKeywords), KeywordsOfSet(keywords));
    updateButtons();
    return CImagingDialog::OnInitDialog();
}

Answer CKeywordDialog::OnCommand(UINT id, int code, HWND control) {
    for (const KeywordMove& each : moves) {
        if ((int(id) == each.button && code == BN_CLICKED) || (int(id) == each.from && code == LBN_DBLCLK)) {
            move(each.from, each.to);
            return 0;
        }
        if (int(id) != each.from || code != LBN_SELCHANGE) continue;
        updateButtons();
        return 0;
    }
    return CImagingDialog::OnCommand(id, code, control);
}

std::vector<std::string> CKeywordDialog::keywordsIn(int list) const { return KeywordsInList(GetDlgItem(*this, list)); }

void CKeywordDialog::move(int from, int to) {
    for (const std::string& keyword : TakeSelectedKeywords(GetDlgItem(*this, from)))
        SendDlgItemMessage(*this, to, LB_ADDSTRING, 0, LPARAM(keyword.c_str()));
    updateButtons();
}

void CKeywordDialog::updateButtons() {
    const auto hasSelection = [this](int list) {
        const HWND window = GetDlgItem(*this, list);
        return IsWindowEnabled(window) && SendMessage(window, LB_GETSELCOUNT) > 0;
    };
    // If a button with the focus is disabled, the focus moves to the list, since keyboard users would lose it
    // otherwise.
    const auto enable = [this](int button, bool on) {
        const HWND window = GetDlgItem(*this, button);
        if (!on && GetFocus() == window) SetFocus(GetDlgItem(*this, ids::KnownKeywords));
        EnableWindow(window, on);
    };
    for (const KeywordMove& each : moves)
        enable(each.button, hasSelection(each.from) && IsWindowEnabled(GetDlgItem(*this, each.to)));
    enable(ids::DeleteKeyword, hasSelection(ids::KnownKeywords));
    // If a keyword was typed, Enter adds it instead of closing the dialog.
    const bool isTyped = !GetDlgItemText(*this, ids::NewKeyword).empty();
    enable(ids::MakeKeyword, isTyped);
    SendMessage(*this, DM_SETDEFID, WPARAM(isTyped ? ids::MakeKeyword : IDOK));
}

void CKeywordDialog::OnMakeKeyword() {
    SetFocus(GetDlgItem(*this, ids::NewKeyword)); // for the next one
    takeTypedKeywords();
}

// Several keywords are separated by semicolons, as in files. A comma may belong to a keyword.
void CKeywordDialog::takeTypedKeywords() {
    const HWND field = GetDlgItem(*this, ids::NewKeyword);
    const std::string typed = GetWindowText(field);
    SetWindowText(field, "");
    for (const auto part : std::views::split(typed, ';'))
        take(std::string(trimText({part.begin(), part.end()})));
}

void CKeywordDialog::take(const std::string& keyword) {
    if (keyword.empty()) return;
    const HWND list = GetDlgItem(*this, ids::KnownKeywords);
    const auto isTyped = [&](const std::string& each) { return equalNoCase(each, keyword); };
    const auto isTaken = [&](const KeywordMove& each) {
        return each.from != ids::KnownKeywords && std::ranges::any_of(keywordsIn(each.from), isTyped);
    };
    if (std::ranges::any_of(moves, isTaken)) return;
    KblAddKeyword(keywords, keyword.c_str());
    if (std::ranges::none_of(KeywordsInList(list), isTyped))
        SendMessage(list, LB_ADDSTRING, 0, LPARAM(keyword.c_str()));
    const std::vector<std::string> all = KeywordsInList(list);
    const auto found = std::ranges::find_if(all, isTyped); // a known keyword keeps its own spelling
    SendMessage(list, LB_SETSEL, false, -1);
    SendMessage(list, LB_SETSEL, true, found - all.begin());
    move(moves.front().from, moves.front().to); // nobody types a keyword here for other pictures
}

void CKeywordDialog::OnDeleteKeyword() {
    for (const std::string& keyword : TakeSelectedKeywords(GetDlgItem(*this, ids::KnownKeywords)))
        KblRemoveKeyword(keywords, keyword.c_str());
    updateButtons();
}
